#pragma once

#include <string>
#include <vector>

#include <pugixml.hpp>

#include "document/catalog/Entity.h"
#include "document/model/MaterialData.h"

namespace document {

class FurnitureVariationInfo;
class XmlWriter;

// The finishes of one variation by material slot of its model ("1", "2", ...). They are made from the catalog when
// first asked for, or read from a project.
class VariationMaterialInfo {
public:
    using MaterialMap = OrderedMap<Ref<MaterialData>>;

    explicit VariationMaterialInfo(const FurnitureVariationInfo& variation) : variation_(variation) {}
    VariationMaterialInfo(const VariationMaterialInfo&) = delete;
    VariationMaterialInfo& operator=(const VariationMaterialInfo&) = delete;

    // Takes over which slots the entity and all below it are for; a slot that is taken stays as it is. `group`: the
    // attributes of the variations group that holds the entity.
    void Load(const Entity& entity, const OrderedMap<std::string>* group = nullptr);
    bool HasSlots() const { return !materialEntities_.IsEmpty(); }
    // May be changed in place on a variation of one's own.
    MaterialMap& Materials();
    bool HasRandomMaterials() const { return !randomMaterials_.empty(); }
    // With `exceptRandom` the target keeps its own finish in the slots that were filled by chance.
    void CopyTo(VariationMaterialInfo& target, bool exceptRandom) const;
    // The same finishes; slots filled by chance don't count.
    bool ContentEquals(VariationMaterialInfo& other);

    void SerializeInner(XmlWriter& writer);
    void Deserialize(pugi::xml_node variation);
    static MaterialMap GetMaterialFromNode(pugi::xml_node variation);

private:
    Ref<MaterialData> CreateMaterial(const Entity& slot) const;

    OrderedMap<Ref<Entity>> materialEntities_;  // what each slot's finish is made from
    std::vector<std::string> randomMaterials_;
    const FurnitureVariationInfo& variation_;
    MaterialMap materials_;
};

}  // namespace document
