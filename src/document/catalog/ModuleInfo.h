#pragma once

#include <string>
#include <vector>

#include "document/catalog/VariationFilter.h"
#include "document/core/SerializableObjectBase.h"
#include "engine/base/Maths.h"
#include "engine/base/OrderedMap.h"

namespace document {

// The parts of modular furniture as a tree: cabinets with their doors and handles, sofas with their seats. A module is
// either fixed (it names an item and a variation) or a choice (any variation of the items with all `listTags` may fill
// it). Ordinary furniture has an empty one.
class ModuleInfo final : public SerializableObjectBase {
public:
    std::string name;  // its key among its parent's modules
    std::vector<std::string> listTags;
    std::string furnitureId, variationId;
    Vec3 position{0}, rotation{0}, scale{0};  // in its parent; metres, degrees
    OrderedMap<Ref<ModuleInfo>> modules;

    bool IsEmpty() const { return name.empty() && modules.IsEmpty(); }

    // From an item, a variation or a module of the catalog.
    void Load(const Entity& entity);
    // The variation that stands in this place; none when the catalog has none that fits the filters.
    Ref<FurnitureVariationInfo> GetVariation(const VariationFilters* filters = nullptr);
    const Ref<FurnitureVariationInfo>& GetCachedVariation() const { return variation_; }
    void SetVariation(const Ref<FurnitureVariationInfo>& variation);
    // All parts, each before those that stand in it.
    std::vector<Ref<FurnitureVariationInfo>> GetModuleLayout();
    // Name, variation and modules; the place stays the target's own.
    void CopyTo(ModuleInfo& target) const;

    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override;
    void LoadModule(const Entity& module);
    void AddLayout(std::vector<Ref<FurnitureVariationInfo>>& layout);

    Ref<FurnitureVariationInfo> variation_;
};

}  // namespace document
