#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/base/Object.h"
#include "engine/base/OrderedMap.h"

namespace document {

using namespace engine;

class Entity;
using EntityList = std::vector<Ref<Entity>>;

// One group of variations of an entity: written out, or the entities below the path `source`. The attributes of the
// group's element are defaults for its items.
struct EntityVariations {
    OrderedMap<std::string> attributes;
    EntityList items;
    std::string source;

    // None when the group neither lists items nor names a source.
    std::optional<EntityList> Items() const;
};

// One node of the catalog's definition files: an item, a material, a module of modular furniture or a folder of them.
// Lengths are metres, angles degrees.
class Entity : public Object {
public:
    enum class Kind { Item, Module, Include, Select };

    explicit Entity(Kind kind = Kind::Item) : kind(kind) {}

    Kind kind;
    // The file name without extension; empty for folders and for what stands inside a file.
    std::string id;
    // The key in the EntityStorage, such as "Models/sofas/021/021"; empty for what stands inside a file.
    std::string path;
    OrderedMap<std::string> attributes;
    std::vector<EntityVariations> variations;
    // How an item looks when it hangs on a wall.
    Ref<Entity> onWall;
    WeakRef<Entity> parent;

    std::vector<std::string> tags;
    std::string caption;
    Vec3 position{0}, rotation{0}, scale{1};
    Vec2 tiling{0}, offset{0};

    // Those of a folder are sorted by path, whatever was read first; those inside a file stand as written.
    const EntityList& Children() const { return children_; }
    void AddChild(const Ref<Entity>& child);
    // Refused while this one keeps a list of what is below it.
    bool RemoveChild(const Entity& child);
    bool HasTag(std::string_view tag) const;
    void AddTag(std::string_view tag);

    bool IsItem() const { return kind == Kind::Item; }
    bool IsMaterialOrFurniture() const;
    // All materials and furniture below this one: its children first, then theirs. Found once, then kept.
    const EntityList& FindMaterialOrFurniture();
    // A child before anything deeper.
    Ref<Entity> FindEntityById(std::string_view id) const;
    // A resource path from one that is written relative to this entity's file. Addresses stay as they are.
    std::string ResolveFilePath(const std::string& path) const;

private:
    EntityList children_;
    std::optional<EntityList> materialOrFurniture_;
};

}  // namespace document
