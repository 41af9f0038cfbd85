/*
 * Holds the finish of one style, reads it from the furniture that the current request covers and
 * writes it by replacing that furniture. Questions about the present finish pass through
 * InitMaterial, which decides whether the remembered one still stands or the furniture must be
 * read again. SetMaterialData stores the new finish first and then goes item by item:
 * GetColorVariation looks for a catalog variation with the same modules in that finish, and
 * ApplyMaterial paints a copy where none fits. The flags in request_ steer all this, so calls
 * belong inside Request.
 */
#include "app/editor/styles/BaseModularStyleController.h"

#include <algorithm>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "document/model/OneStep.h"

namespace app {

namespace {

using Style = BaseModularStyleController;

// It stands among the cabinets but has no fronts.
constexpr char kSkipFurniture[] = "h90-w61-d61-us-base-dishwasher";

// Gives a value for as long as it lives.
template <class T>
class Meanwhile {
public:
    Meanwhile(T& place, T value) : place_(place), before_(std::exchange(place, value)) {}
    ~Meanwhile() { place_ = before_; }

private:
    T& place_;
    T before_;
};

int Replays() { return EditorHelper::OpenProject() ? EditorHelper::OpenProject()->history->Replays() : 0; }

std::string Describe(const VariationFilters& filters) {
    std::string text;
    for (const VariationFilter& filter : filters) text += filter.ToString();
    return text;
}

}  // namespace

void Style::Request(const std::function<void()>& action, bool applyToAll, bool forceUseBuiltInVariation) {
    // The whole set of flags is replaced, and put back when the action ends, also by an exception.
    // A nested request inherits nothing: within one that forces built-in variations, an inner
    // Request(action, true) runs without forcing.
    const Meanwhile asked(request_, Asked{true, applyToAll, forceUseBuiltInVariation});
    action();
}

void Style::CheckRequestPermissions() const {
    if (Settings::IsDebug() && !request_.isWrapped)
        Log::Debug("No request permissions. Please wrap code usage with Request() method");
}

Ref<Furniture> Style::Selected() {
    return EditorHelper::Selection() ? EditorHelper::Selection()->Get().As<Furniture>() : nullptr;
}

// ---- What it is now ----

void Style::InitMaterial() {
    CheckRequestPermissions();
    // For the selected item nothing counts as known, as the selection may have moved since. While
    // SetMaterialData is applying, NoCache() is false and the finish just set stands.
    const bool isKnown = !NoCache() && (variationCaption_ || material_);
    // While all rooms are viewed it stays that of the last one.
    const Ref<Room> viewed = EditorHelper::ViewedRoom();
    const bool isOther = viewed && !viewed.As<Level>() && room_ != viewed;
    if (isKnown && replays_ == Replays() && !isOther) return;
    replays_ = Replays();
    if (isOther) room_ = viewed;
    if (!isKnown) material_ = nullptr;
    const auto items = GetAllFurniture();
    if (!items) return;
    Materials worn;
    for (const auto& item : *items)
        if (auto material = GetFurnitureMaterial(*item)) worn.push_back(std::move(material));
    // When Replays() has moved on, the old finish stays as long as one item still wears it: with
    // oak remembered, {white, oak} keeps oak and {white, white} gives white. In another room the
    // first finish found wins, even if oak is there too. material_ is tested before this runs, so
    // it isn't null here.
    const auto isKept = [&](const auto& each) { return !isOther && each->Equals(*material_); };
    if (material_ && (worn.empty() || std::ranges::any_of(worn, isKept))) return;
    material_ = worn.empty() ? nullptr : worn[0];
    if (const Materials& offered = GetVariationMaterials(); !material_ && !offered.empty()) {
        const auto usual = std::ranges::find(offered, traits.defaultVariationCaption,
                                             [](const auto& each) { return TextOf(each->caption); });
        material_ = usual == offered.end() ? offered[0] : *usual;
    }
    if (material_) variationCaption_ = TextOf(material_->caption);
}

Ref<MaterialData> Style::GetMaterialData() { return InitMaterial(), material_; }

std::string Style::VariationCaption() { return InitMaterial(), TextOf(variationCaption_); }

bool Style::HasCustomColor() {
    // Asked first, because it refreshes material_, which the comparison below reads. Without a
    // material the caption alone decides.
    const std::string caption = VariationCaption();
    // One that was scaled or tinted has kept the catalog's name.
    return std::ranges::none_of(GetVariationMaterials(), [&](const auto& each) {
        return each->caption == caption && (!material_ || each->Equals(*material_));
    });
}

void Style::SetMaterialData(const Ref<MaterialData>& material) {
    if (!material) return;
    // While this is set, the caption that GetColorVariation asks for is the new one. Otherwise a
    // request for the selected item would clear material_ and read the old finish back from
    // furniture not yet replaced.
    const Meanwhile applying(isApplying_, true);
    material_ = material;
    variationCaption_ = TextOf(material->caption);
    // Noted before applying, so that InitMaterial sees neither a newer history nor another room
    // and leaves the new finish alone. It is kept even if there is no furniture to put it on.
    replays_ = Replays(), room_ = EditorHelper::ViewedRoom();
    const auto items = GetAllFurniture();
    if (!items || items->empty() || !EditorHelper::OpenProject()) return;
    const OneStep step(*EditorHelper::OpenProject()->history);
    for (const auto& item : *items) ApplyMaterial(item, material);
}

void Style::ApplyMaterial(const Ref<Furniture>& furniture, const Ref<MaterialData>& material) {
    auto variation = GetColorVariation(*furniture);
    // The catalog knows its finishes by name; one that was scaled or tinted has kept the name but is another one.
    const auto isOffered = [&](const auto& each) {
        return each->caption == material->caption && each->Equals(*material);
    };
    if (!variation ||
        (!request_.forceUseBuiltInVariation && std::ranges::none_of(GetVariationMaterials(), isOffered))) {
        const FurnitureMaterialCategory part{.forKeys = traits.materialNames};
        // The first false keeps SetMaterial from handing the finish back to the style, which could
        // lead into SetMaterialData and here again without end.
        return FurnitureMaterialHelper::SetMaterial(furniture, material, false, &part, false);
    }
    if (variation->item->IsCountertop()) {
        // The match comes from the catalog, so the top is written to a copy. A countertop finish
        // found on the old item goes over to the new one; without it the session's countertop
        // style supplies one.
        variation = Clone(variation);
        if (const auto own = CountertopStyleController::GetCountertopMaterial(*furniture->Info()))
            CountertopStyleController::KeepCountertopMaterial(*variation, own);
        else ModularFurnitureController::OfSession()->countertop.ApplyMaterial(*variation);
    }
    ProjectHelper::ReplaceFurniture(furniture, variation->CreateFurniture());
}

std::string Style::TranslateMaterialCaption(const std::string& materialCaption) {
    // The caption is translated as a whole and then word by word, each looked up with a capital
    // and small letters. Where no translation changes it, "smooth oak" is looked up as "Smooth"
    // and "Oak" and ends as "SMOOTH Oak".
    auto words = Split(ToReadingOrder(I18n::Translate(materialCaption)), " ");
    for (std::string& word : words) word = I18n::Translate(UpperFirst(ToLower(word)));
    if (!words.empty()) words[0] = ToUpper(words[0]);
    return JoinInReadingOrder(words, " ");
}

// ---- What the catalog offers ----

std::vector<Ref<FurnitureVariationInfo>> Style::GetVariations() const {
    std::vector<Ref<FurnitureVariationInfo>> all;
    for (const auto& item : FurnitureCatalog::GetFurniture(traits.allVariationsSearchTag, false))
        for (auto& variation : item->GetVariations()) all.push_back(std::move(variation));
    return all;
}

Ref<MaterialData> Style::GetVariationMaterial(const FurnitureVariationInfo& variation) const {
    for (const std::string& key : traits.materialNames) {
        // A copy, because the caption and the stock flags below are written to it and mustn't
        // reach the catalog's finish.
        const auto material = Clone(variation.MaterialInfo().Materials().Get(key));
        if (!material) continue;
        material->caption = variation.caption;
        material->inStock = variation.InStock();
        material->isNew = variation.item->IsNew();
        return material;
    }
    return {};
}

Style::Materials Style::LoadVariationMaterials() const {
    Materials materials;
    for (const auto& variation : GetVariations())
        if (auto material = GetVariationMaterial(*variation)) materials.push_back(std::move(material));
    return materials;
}

const Style::Materials& Style::GetVariationMaterials() {
    if (!variationMaterials_) variationMaterials_ = LoadVariationMaterials();
    return *variationMaterials_;
}

// ---- Furniture ----

bool Style::IsModule(const FurnitureVariationInfo& part) const {
    return std::ranges::count(part.item->Tags(), traits.moduleSearchTag);
}

bool Style::Supports(const FurnitureVariationInfo& variation) const {
    const auto layout = variation.moduleInfo->GetModuleLayout();
    if (layout.empty()) return bool(GetVariationMaterial(variation));
    return std::ranges::any_of(layout, [&](const auto& part) { return IsModule(*part); });
}

std::optional<Style::Items> Style::GetAllFurniture() {
    const LevelController* level = BaseEditorView::ViewLevel();
    if (!level) return {};
    CheckRequestPermissions();
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    Items items = !request_.applyToAll          ? Items{Selected()}
                  : room && !room->IsDisposed() ? ProjectHelper::FindAllFurniture(room)
                                                : ProjectHelper::FindAllFurniture(level->GetLevel());
    // Selected() may give null, so a request without a selection ends as an empty list, which
    // differs from none. Later steps rely on Info() being there.
    std::erase_if(items, [&](const auto& item) { return !item || !item->Info() || !Supports(*item->Info()); });
    return items;
}

Ref<MaterialData> Style::GetFurnitureMaterial(const Furniture& furniture, bool isBackward) {
    const FurnitureVariationInfo* variation = furniture.Info();
    if (!variation) return {};
    if (!variation->moduleInfo->modules.IsEmpty()) {
        for (const auto& part : variation->moduleInfo->GetModuleLayout())
            if (IsModule(*part)) return GetVariationMaterial(*part);
        return {};
    }
    const auto own = GetVariationMaterial(*variation);
    if (!own) return {};
    for (const auto& offered : GetVariationMaterials()) {
        // Normally the whole finish must be equal. For an old cabinet the texture's file name is
        // enough, or the colour if it has no texture.
        const bool isSame = !isBackward         ? offered->Equals(*own)
                            : own->HasTexture() ? own->TextureFileNameEquals(*offered)
                                                : own->color == offered->color;
        if (isSame) return own->caption = offered->caption, own;
    }
    return own;
}

void Style::SetFurnitureMaterial(FurnitureVariationInfo& variation, const Ref<MaterialData>& value,
                                 const FurnitureMaterialCategory* category) const {
    for (const auto& [name, module] : variation.moduleInfo->modules) {
        // A cached variation comes first, as it may hold finishes given earlier. Copying before
        // painting keeps the change from others that share the module.
        const auto part = Clone(module->GetCachedVariation() ? module->GetCachedVariation() : module->GetVariation());
        if (!part) continue;
        if (IsModule(*part)) FurnitureMaterialHelper::SetCustomMaterial(*part, value, category, nullptr);
        SetFurnitureMaterial(*part, value, category);
        module->SetVariation(part);
    }
}

// ---- Filters ----

VariationFilters Style::GetFurnitureModuleFilter(ModuleInfo& modules) {
    VariationFilters filters;
    for (const auto& part : modules.GetModuleLayout()) {
        if (!VariationFilter::Supports(*part)) continue;
        std::string& value = filters.emplace_back(*part).value;
        value = value.substr(0, value.find(';'));
    }
    SetFilterMaterial(filters);
    return filters;
}

void Style::SetFilterMaterial(VariationFilters& filters, const MaterialData* material) {
    const std::string caption = material ? TextOf(material->caption) : VariationCaption();
    for (const std::string& tag : traits.variationFilterSearchTags) {
        // The present filters for the tag go first, so that one is left for it, with the wanted
        // caption. It is added even if no module had one.
        std::erase_if(filters, [&](const VariationFilter& filter) { return std::ranges::count(filter.tags, tag); });
        filters.emplace_back(Tags{tag}, caption);
    }
}

Ref<FurnitureVariationInfo> Style::GetColorVariation(const Furniture& furniture) {
    const FurnitureVariationInfo& variation = *furniture.Info();
    const VariationFilters source = GetFurnitureModuleFilter(*variation.moduleInfo);
    VariationFilters kept = source;
    const auto isCustom = [](const auto& filter) {
        return filter.value == Concat("#", FurnitureVariationInfo::CustomId);
    };
    // A module with a finish of its own can't be looked up by it in the catalog. Unforced, the
    // answer is none and ApplyMaterial paints a copy; forced, its filter is dropped, so it no
    // longer narrows the search and the module may lose that finish.
    if (std::erase_if(kept, isCustom) && !request_.forceUseBuiltInVariation) return {};

    // An empty caption would leave every variation, and stands for a finish that the catalog hasn't.
    const auto matches =
        VariationCaption().empty() ? FurnitureCatalog::Variations() : variation.item->GetVariations(&kept);
    if (matches.empty() && variation.id != FurnitureVariationInfo::CustomId && !HasCustomColor() &&
        !Contains(variation.item->id, kSkipFurniture))
        ErrorHelper::LogError(
            Concat("Unable to match color variation for ", variation.item->id, " by ", Describe(kept)));
    if (matches.size() > 1 && Settings::IsDebug()) {
        Log::Debug("------------ Few variations matched"), Log::Debug("FILTER:");
        for (const VariationFilter& filter : source) Log::Debug("       - " + filter.ToString());
        for (const auto& match : matches) Log::Debug(match->UniqueId());
    }
    // Several matches are too vague to choose from unless built-in variations are forced; then the
    // first is taken. With no match the result is null either way.
    return matches.size() == 1 || (matches.size() > 1 && request_.forceUseBuiltInVariation) ? matches[0] : nullptr;
}

}  // namespace app
