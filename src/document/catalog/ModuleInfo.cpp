/*
 * Builds the tree of modules from catalog entities or from a project's XML, and resolves its nodes
 * to furniture variations. Load and Deserialize fill the tree; GetVariation then asks
 * FurnitureCatalog and keeps an unfiltered answer in variation_, which the layout, the copies and
 * the XML use. A module's name is its key in the parent's map, so nameless children are dropped on
 * both ways in. The root may be nameless, and then it merely holds modules.
 */
#include "document/catalog/ModuleInfo.h"

#include <algorithm>

#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/ErrorHelper.h"
#include "document/core/SerializationHelper.h"
#include "engine/base/Log.h"

namespace document {

namespace {

bool IsModule(const Ref<Entity>& entity) { return entity->kind == Entity::Kind::Module; }

}  // namespace

// An entity that isn't a module stands for its first child, if that is one. Further modules are
// ignored apart from the debug line, and without a module in front this object stays unchanged.
void ModuleInfo::Load(const Entity& entity) {
    if (entity.kind == Entity::Kind::Module) return LoadModule(entity);
    const auto& children = entity.Children();
    if (!children.empty() && IsModule(children[0])) LoadModule(*children[0]);
    if (std::count_if(children.begin(), children.end(), IsModule) > 1) Log::Debug("Too many modules within variation");
}

void ModuleInfo::LoadModule(const Entity& module) {
    name = module.attributes.Get("name");
    listTags = Split(module.attributes.Get("list"), ",", false);
    furnitureId = module.attributes.Get("furnitureId");
    variationId = module.attributes.Get("variationId");
    position = module.position;
    rotation = module.rotation;
    scale = module.scale;
    // Nameless modules that are an only child are mere wrappers: the walk goes through them and
    // takes the children of the last. So a module around a nameless one that holds "left" and
    // "right" gets these two directly; the wrapper's own attributes are not read.
    const Entity* parent = &module;
    while (parent->Children().size() == 1 && IsModule(parent->Children()[0]) &&
           parent->Children()[0]->attributes.Get("name").empty())
        parent = parent->Children()[0].Get();
    for (const Ref<Entity>& child : parent->Children()) {
        const auto loaded = Make<ModuleInfo>();
        loaded->Load(*child);
        if (loaded->name.empty()) Log::Debug("Entity Module.Name is empty.");
        else modules.Set(loaded->name, loaded);
    }
}

Ref<FurnitureVariationInfo> ModuleInfo::GetVariation(const VariationFilters* filters) {
    if (furnitureId.empty()) {
        if (listTags.empty()) return {};
        // For a choice the first item with a fitting variation supplies it. The result isn't
        // cached, so the module stays open until SetVariation.
        for (const auto& item : FurnitureCatalog::GetFurniture(listTags, false))
            if (const auto variations = item->GetVariations(filters); !variations.empty()) return variations.front();
        ErrorHelper::LogError(Concat("Unable to find furniture variations by tags: [", Join(listTags, ", "), "]"));
        return {};
    }
    const std::string& wanted = variationId.empty() ? furnitureId : variationId;
    // Comparing the ids makes the cache void once variationId or furnitureId has been changed from
    // outside. With filters the cache is passed over, as it may hold a variation that they
    // exclude.
    if (!filters && variation_ && variation_->id == wanted) return variation_;
    const Ref<FurnitureInfo> item = FurnitureCatalog::GetFurnitureById(furnitureId);
    if (!item) return {};

    // Without filters from the caller, and if the item's tags support it, the item is asked for
    // just the wanted variation. Otherwise the caller's filters, or none, apply and the id is
    // searched in the result.
    const VariationFilters own = {VariationFilter(item->Tags(), "#" + wanted)};
    const bool usesOwn = !filters && VariationFilter::Supports(item->Tags());
    const auto variations = item->GetVariations(usesOwn ? &own : filters);
    const auto same =
        std::find_if(variations.begin(), variations.end(), [&](const auto& v) { return v->id == wanted; });
    Ref<FurnitureVariationInfo> found = same == variations.end() ? nullptr : *same;
    // The default stands in only when the module names no variation. A named one that isn't found
    // gives none rather than a different one.
    if (!found && variationId.empty()) {
        Log::Error(Concat("Module referenced FurnitureId='", furnitureId, "', but not mentioned VariationId"));
        found = item->DefaultVariation();
    }
    // A filtered result depends on the question, so it must not become the module's own variation.
    if (!filters) variation_ = found;
    return found;
}

// Sets the variation and its id together, or else GetVariation would discard the cached one. It
// leaves furnitureId alone, so whoever picks a variation of another item has to set that first.
// Null is logged and changes nothing.
void ModuleInfo::SetVariation(const Ref<FurnitureVariationInfo>& variation) {
    if (!variation) return Log::Error("Variation shouldn't be null");
    variation_ = variation;
    variationId = variation->id;
}

std::vector<Ref<FurnitureVariationInfo>> ModuleInfo::GetModuleLayout() {
    std::vector<Ref<FurnitureVariationInfo>> layout;
    AddLayout(layout);
    return layout;
}

// Adds this module's variation, then the modules inside that variation, then the module's own
// children. A choice without a furnitureId adds nothing for itself, but its children are still
// visited.
void ModuleInfo::AddLayout(std::vector<Ref<FurnitureVariationInfo>>& layout) {
    if (!furnitureId.empty()) {
        if (const auto variation = variation_ ? variation_ : GetVariation()) {
            layout.push_back(variation);
            for (const auto& [name, module] : variation->moduleInfo->modules) module->AddLayout(layout);
        } else if (const auto item = FurnitureCatalog::GetFurnitureById(furnitureId)) {
            // The item exists but the variation doesn't: a bare record with the wanted id keeps
            // the part in the layout.
            const auto plain = Make<FurnitureVariationInfo>(item);
            if (!variationId.empty()) plain->id = variationId;
            layout.push_back(plain);
        }
    }
    for (const auto& [name, module] : modules) module->AddLayout(layout);
}

// Clones the variation and each child, so that changing the target leaves the source alone. The
// target also keeps its own furnitureId, variationId and listTags.
void ModuleInfo::CopyTo(ModuleInfo& target) const {
    target.name = name;
    target.variation_ = Clone(variation_);
    OrderedMap<Ref<ModuleInfo>> copies;
    for (const auto& [key, module] : modules) copies.Set(key, Clone(module));
    target.modules = std::move(copies);
}

SerializableObjectBase* ModuleInfo::MakeCopy() const {
    // The copy constructor takes over the plain fields but shares the referenced objects; CopyTo
    // then replaces those with clones.
    auto* copy = new ModuleInfo(*this);
    CopyTo(*copy);
    return copy;
}

void ModuleInfo::SerializeInner(XmlWriter& writer) const {
    const auto text = [&](const char* element, const std::string& value) {
        if (value.empty()) return;
        writer.Begin(element);
        writer.Text(value);
        writer.End();
    };
    // A nameless module, such as a plain root, writes nothing but its children. Deserialize reads
    // the place under the same condition.
    if (!name.empty()) {
        text("name", name);
        text("furnitureId", furnitureId);
        text("variationId", variationId);
        text("list", Join(listTags, ","));
        SerializeProperty(writer, "Info", variation_);
        // The XML holds centimetres: 0.38 is written as 38, and Deserialize divides by 100 again.
        // Both sides have to change together.
        SerializeProperty(writer, "Position", position * 100.f);
        SerializeProperty(writer, "Rotation", rotation);
        SerializeProperty(writer, "Scale", scale);
    }
    if (modules.IsEmpty()) return;
    writer.Begin("Modules");
    for (const auto& [key, module] : modules) module->Serialize(writer, "Module");
    writer.End();
}

bool ModuleInfo::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    name = DeserializeProperty(node, "name", "");
    furnitureId = DeserializeProperty(node, "furnitureId", "");
    variationId = DeserializeProperty(node, "variationId", "");
    if (const auto info = node.child("Info"); info && !furnitureId.empty())
        variation_ = FurnitureVariationInfo::Read(info);
    listTags = Split(DeserializeProperty(node, "list", ""), ",", false);
    if (!name.empty()) {
        position = DeserializeProperty(node, "Position", Vec3(0)) / 100.f;
        rotation = DeserializeProperty(node, "Rotation", Vec3(0));
        // A missing Scale reads as 1, unlike the field's initial 0.
        scale = DeserializeProperty(node, "Scale", Vec3(1));
    }
    for (const auto child : node.child("Modules").children("Module")) {
        const auto module = Make<ModuleInfo>();
        module->Deserialize(child);
        if (module->name.empty()) Log::Debug("Module.Name is empty");
        else modules.Set(module->name, module);
    }
    return true;
}

}  // namespace document
