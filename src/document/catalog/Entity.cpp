/*
 * Keeps the children of a catalog entity in order, searches the tree below it and turns relative
 * file paths into resource paths. FindMaterialOrFurniture collects recursively and keeps its
 * result in the entity, and from then on RemoveChild refuses. EntityVariations uses the same list
 * when its items come from a source.
 */
#include "document/catalog/Entity.h"

#include <algorithm>

#include "document/catalog/EntityStorage.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

std::optional<EntityList> EntityVariations::Items() const {
    // Written items win over the source. An unknown source gives an empty list, which is not the
    // same as none.
    if (!items.empty()) return items;
    if (source.empty()) return {};
    const Ref<Entity> entity = EntityStorage::Instance().Get(source);
    return entity ? entity->FindMaterialOrFurniture() : EntityList();
}

void Entity::AddChild(const Ref<Entity>& child) {
    const auto byPath = [](const Ref<Entity>& a, const Ref<Entity>& b) { return a->path < b->path; };
    // A child goes behind those of equal path. What stands inside a file has an empty path, so it
    // keeps the order in which it was read.
    children_.insert(std::upper_bound(children_.begin(), children_.end(), child, byPath), child);
    child->parent = this;
}

bool Entity::RemoveChild(const Entity& child) {
    // The kept list would go on holding the removed child.
    if (materialOrFurniture_) return false;
    std::erase_if(children_, [&](const Ref<Entity>& each) { return each.Get() == &child; });
    return true;
}

bool Entity::HasTag(std::string_view tag) const { return std::find(tags.begin(), tags.end(), tag) != tags.end(); }

void Entity::AddTag(std::string_view tag) {
    if (!HasTag(tag)) tags.emplace_back(tag);
}

bool Entity::IsMaterialOrFurniture() const {
    // With several children, or one that is no module, this is a list, and its children are looked
    // at instead.
    const bool isSingle = children_.empty() || (children_.size() == 1 && children_[0]->kind == Kind::Module);
    if (!IsItem() || !isSingle) return false;
    // Folders are of the kind Item too; they fail here because they have no attributes.
    for (const char* name : {"Model", "Source", "Material", "SourceBump", "Color", "Tags"})
        if (attributes.Has(name)) return true;
    return false;
}

const EntityList& Entity::FindMaterialOrFurniture() {
    if (!materialOrFurniture_) {
        EntityList found;
        std::copy_if(children_.begin(), children_.end(), std::back_inserter(found),
                     [](const Ref<Entity>& child) { return child->IsMaterialOrFurniture(); });
        for (const Ref<Entity>& child : children_) {
            // Every level keeps its own list, so one question to a folder makes all entities now
            // below it refuse RemoveChild.
            const EntityList& deeper = child->FindMaterialOrFurniture();
            found.insert(found.end(), deeper.begin(), deeper.end());
        }
        materialOrFurniture_ = std::move(found);
    }
    return *materialOrFurniture_;
}

Ref<Entity> Entity::FindEntityById(std::string_view id) const {
    for (const Ref<Entity>& child : children_)
        if (child->id == id) return child;
    for (const Ref<Entity>& child : children_)
        if (Ref<Entity> found = child->FindEntityById(id)) return found;
    return {};
}

std::string Entity::ResolveFilePath(const std::string& path) const {
    // What stands inside a file has no path and borrows that of its parent, one level up and no
    // further.
    const std::string& base = !this->path.empty() || !parent ? this->path : parent->path;
    if (path.empty() || EqualIgnoringCase(std::string_view(path).substr(0, 4), "http") || base.empty()) return path;
    constexpr std::string_view kRoot = "Assets/Resources/";
    if (path.starts_with(kRoot)) return path;
    // Every item of a project that opens comes through here: no paths, only texts.
    const auto parentOf = [](std::string_view folder) {
        return folder.substr(0, folder.rfind('/') + 1);
    };  // with its "/"
    // For the base "Models/sofas/021/021" the folder is "Models/sofas/021/". The path "../a.png"
    // takes one step up, which gives "Assets/Resources/Models/sofas/a.png". Steps beyond the top
    // leave the folder empty.
    std::string_view folder = parentOf(base), rest = path;
    for (; rest.starts_with("../"); rest.remove_prefix(3))
        folder = parentOf(folder.substr(0, folder.size() - !folder.empty()));
    return Concat(kRoot, folder, rest);
}

}  // namespace document
