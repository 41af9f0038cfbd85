#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "content/Expression.h"
#include "content/Shape.h"
#include "engine/base/Files.h"
#include "engine/base/OrderedMap.h"

namespace content {

// One colouring of an item: for each material slot the id of a finish.
struct Look {
    std::string caption;
    std::string id;  // for parts of others: the same in all that go together; else it follows from the item's
    OrderedMap<std::string> finishes;  // as the recipe lists them: the main part first
};

// Where an item is held, and so where its model's origin lies.
enum class Place {
    Floor,    // stands on y = 0, its middle at x = z = 0
    Wall,     // its back at z = 0, its foot at y = 0
    Ceiling,  // hangs from y = 0
    Opening,  // a door or window: its foot at y = 0, the middle of its depth at z = 0
    Curtain,  // hangs from y = 0, in front of z = 0
    Middle    // around its middle
};

// Another item that this one is put together from: a certain one, or any that has all these tags.
struct Module {
    std::string name, item;
    std::vector<std::string> tags;
    Vec3 at{0};      // centimetres
    float turn = 0;  // degrees about the upright axis
};

// One step of a recipe: a shape, a piece, or a number with a name.
struct RecipeLine {
    std::string place;  // "sofas.txt:12"
    std::vector<std::string> words;
};

// An item of the catalog as its recipe describes it. README.md tells how recipes are written.
struct ItemRecipe {
    std::string id;     // "701", "082-200x140"
    std::string group;  // the folder above, such as "decor.paintings"
    std::string caption;
    std::string file;    // "sofas" when its recipe stands in sofas.txt
    std::string folder;  // when it isn't called like the item
    Vec3 size{0};        // width, height, depth in centimetres
    Place place = Place::Floor;
    std::vector<std::string> tags, words;
    std::map<std::string, std::string> attributes;  // written into the catalog as they stand
    std::vector<Look> looks;
    std::vector<RecipeLine> shapes;
    std::vector<Module> modules;  // instead of shapes of its own
    // The ids of the ways to put it together. In each, a certain part wears its look with that id, else its first.
    std::vector<std::string> variations;

    // Holds one model, so only items that are made from the same one share it.
    std::string Folder() const { return !folder.empty() ? folder : id; }
    bool HasTag(std::string_view tag) const { return std::find(tags.begin(), tags.end(), tag) != tags.end(); }
    bool IsColoredPart() const { return HasTag("KitchenCabinetFacade") || HasTag("SofaModule"); }
};

// A picture of several items that stand together: see-through around them when it is a PNG file.
struct PhotoRecipe {
    std::string path;  // in the package
    glm::ivec2 size{0};
    std::vector<Module> things;  // each named by its look, or by the id of its fronts
};

// All recipes of a folder.
class RecipeBook {
public:
    // Throws a RecipeError that names the file and line.
    explicit RecipeBook(const Path& folder);

    const std::vector<ItemRecipe>& Items() const { return items_; }
    const std::vector<PhotoRecipe>& Photos() const { return photos_; }
    const ItemRecipe* Find(std::string_view id) const;
    // The first item that may be that part.
    const ItemRecipe& Find(const Module& module) const;
    // False for an item in another one's folder: it is that one in another size.
    bool OwnsModel(const ItemRecipe& item) const;
    // The item's surfaces, by material slot, in centimetres. They fill its size exactly; a recipe that misses it by
    // more than a tenth is refused.
    std::map<std::string, Shape> Build(const ItemRecipe& item) const;

private:
    struct Piece {
        std::vector<std::pair<std::string, std::string>> parameters;  // with what they are when the caller says nothing
        std::vector<RecipeLine> lines;
    };
    struct Work;

    void ReadFile(const Path& path);
    void ReadAbout(ItemRecipe& item, const RecipeLine& line);
    void AddSharedLooks(ItemRecipe& item, const std::vector<std::string>& words) const;
    void Run(const std::vector<RecipeLine>& lines, Values values, const std::string& slot, Work& work) const;
    void RunLine(const RecipeLine& line, const Values& values, const std::string& slot, Work& work) const;

    std::vector<ItemRecipe> items_;
    std::vector<PhotoRecipe> photos_;
    std::map<std::string, Piece, std::less<>> pieces_;
    std::map<std::string, std::vector<Look>> looks_;
};

}  // namespace content
