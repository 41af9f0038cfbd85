#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "document/catalog/VariationFilter.h"

namespace app {

// A style: the finish that one kind of module shares, such as the fronts of all base cabinets. It is read from the
// furniture in the room, and written by replacing that furniture.
//
// Ask and change it within a request, which says whether the selected item is meant or all in the viewed room:
//
//     style.Request([&] { style.SetMaterialData(oak); }, true);
//
// For the selected item it is read anew each time. For all, what was last read or set stands, unless an undo has taken
// it off all furniture.
class BaseModularStyleController {
public:
    using Tags = std::vector<std::string>;
    using Materials = std::vector<Ref<MaterialData>>;
    using Items = std::vector<Ref<Furniture>>;

    // How the catalog knows it.
    struct Traits {
        std::vector<std::string> materialNames = {"fasad", "facade", "wood-ash-light"};  // the slots that show it
        std::string defaultVariationCaption = "Bodbyn gray";
        std::string moduleSearchTag = "KitchenCabinetFacade", furnitureSearchTag = "Cabinet";
        Tags thumbnailSearchTags = {furnitureSearchTag, "Depth38"};  // of the item whose pictures show its choices
        Tags allVariationsSearchTag = {moduleSearchTag};             // of the modules that come in all its choices
        Tags variationFilterSearchTags = {moduleSearchTag};          // whose filters it sets
    };
    const Traits traits;
    // Cabinets for a special purpose: no plain ones of a style.
    static Tags RequiredTags() { return {"KitchenSink", "Ovens", "Corner", "Cooktop"}; }

    virtual ~BaseModularStyleController() = default;
    BaseModularStyleController(const BaseModularStyleController&) = delete;

    // ---- Requests; they nest ----
    // `forceUseBuiltInVariation`: modules lose finishes of their own rather than stay out of the catalog.
    void Request(const std::function<void()>& action, bool applyToAll, bool forceUseBuiltInVariation = false);
    template <class Function>
    auto RequestValue(const Function& function, bool applyToAll) {
        decltype(function()) result{};
        Request([&] { result = function(); }, applyToAll);
        return result;
    }

    // ---- What it is now ----
    Ref<MaterialData> GetMaterialData();
    // Puts it on the furniture, in one undo step.
    void SetMaterialData(const Ref<MaterialData>& material);
    // Of the catalog's variation that the finish comes from: "Bodbyn gray".
    std::string VariationCaption();
    // The catalog doesn't offer it for this style.
    bool HasCustomColor();
    // "SMOOTH Oak", in the person's language.
    static std::string TranslateMaterialCaption(const std::string& materialCaption);

    // ---- What the catalog offers ----
    std::vector<Ref<FurnitureVariationInfo>> GetVariations() const;
    // A copy with the variation's caption; none when it has no slot of this style.
    Ref<MaterialData> GetVariationMaterial(const FurnitureVariationInfo& variation) const;
    const Materials& GetVariationMaterials();

    // ---- Furniture ----
    virtual bool Supports(const FurnitureVariationInfo& variation) const;
    // What the request is about; none while no project is shown.
    virtual std::optional<Items> GetAllFurniture();
    // What the item shows of this style, or none. `isBackward`: an old cabinet's finish counts as the catalog's when
    // it has the same picture or colour.
    Ref<MaterialData> GetFurnitureMaterial(const Furniture& furniture, bool isBackward = false);
    // Into the modules of a variation of one's own.
    void SetFurnitureMaterial(FurnitureVariationInfo& variation, const Ref<MaterialData>& value,
                              const FurnitureMaterialCategory* category) const;

    // ---- Filters that find variations in this style ----
    // The same modules, those of this style in its present finish.
    VariationFilters GetFurnitureModuleFilter(ModuleInfo& modules);
    // Without a material, for the present one.
    void SetFilterMaterial(VariationFilters& filters, const MaterialData* material = nullptr);
    // The catalog's variation that is this item in the present finish, or none.
    Ref<FurnitureVariationInfo> GetColorVariation(const Furniture& furniture);

protected:
    explicit BaseModularStyleController(Traits traits, bool applyToAll = false)
        : traits(std::move(traits)), request_{.applyToAll = applyToAll} {}

    virtual Materials LoadVariationMaterials() const;
    virtual void ApplyMaterial(const Ref<Furniture>& furniture, const Ref<MaterialData>& material);
    static Ref<Furniture> Selected();

private:
    void CheckRequestPermissions() const;
    bool NoCache() const { return !request_.applyToAll && !isApplying_; }
    void InitMaterial();
    bool IsModule(const FurnitureVariationInfo& part) const;

    struct Asked {
        bool isWrapped = false, applyToAll = false, forceUseBuiltInVariation = false;
    } request_;
    bool isApplying_ = false;
    // When it was last read: the history's, and the room whose furniture it was read from.
    int replays_ = 0;
    WeakRef<Room> room_;
    Ref<MaterialData> material_;
    std::optional<std::string> variationCaption_;
    std::optional<Materials> variationMaterials_;
};

}  // namespace app
