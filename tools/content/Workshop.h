#pragma once

#include <string>
#include <vector>

#include "content/CatalogFiles.h"
#include "content/Shelf.h"

namespace document {
class ModuleInfo;
}

namespace content {

// Makes the package's files. Each step puts its own on the shelf; what was made before comes from there.
class Workshop {
public:
    // `source` holds the recipes and this code. Throws a RecipeError when a recipe can't be read.
    Workshop(Path source, Path package, Path cache);

    void MakeFinishes();
    void MakeColors();
    void MakeItems();

    // How many pictures of items nobody took so far. They need the mounted package with its finishes and
    // indexes.
    int MissingPictures() const;
    // Takes one in `of` of them, with a display, into the cache only: several processes share the work.
    void TakePictures(int part, int of) const;
    // From the cache into the package.
    void PutPictures();

    // Call it last. False when anything couldn't be made.
    bool Finish();

    // Changes with the recipes and the code in a folder. A package has its own in the file "Complete".
    static std::string MarkOfSources(const Path& source);

private:
    struct Piece {
        const ItemRecipe* item;
        size_t look;
        Vec3 at;
        float turn = 0;
    };
    struct Picture {
        const ItemRecipe* item;  // or
        const PhotoRecipe* photo;
        std::string path, key;
        std::vector<Piece> pieces;
    };

    std::string VersionOf(std::initializer_list<const char*> files) const;
    const std::map<std::string, Shape>& SlotsOf(const ItemRecipe& item) const;
    std::string MarkOf(const ItemRecipe& item, size_t look) const;
    const std::string& MarkOfFinish(const std::string& name) const;
    std::vector<Picture> Pictures() const;
    void AddParts(document::ModuleInfo& modules, Vec3 at, float turn, std::vector<Piece>& pieces) const;
    std::vector<Piece> PiecesOf(const PhotoRecipe& photo) const;
    std::vector<std::pair<std::string, std::vector<Piece>>> LayoutsOf(const ItemRecipe& item) const;

    Path source_, package_;
    RecipeBook recipes_;
    FinishBook finishes_;
    Shelf shelf_;
    mutable std::map<std::string, std::map<std::string, Shape>> slots_;  // by item
    mutable std::map<std::string, std::string> marks_;                   // of finishes
};

}  // namespace content
