#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/catalog/ConfigStorage.h"
#include "document/catalog/Entity.h"
#include "document/catalog/VariationFilter.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"

namespace document {

// One catalog item: a piece of furniture, a door, a wall, a lamp. What it is follows from its tags. Lengths are metres,
// angles degrees. Items that the FurnitureCatalog hands out are shared: read them, and change only those you made.
class FurnitureInfo : public Object {
public:
    // Two items can take each other's place when these are equal.
    enum FurnitureType { Floor = 1, WallSide = 2, Opening = 4, Ceiling = 8, Wall = 16 };

    FurnitureInfo();
    explicit FurnitureInfo(Vec3 size);
    // Throws when a size or date in the entity can't be read.
    explicit FurnitureInfo(Ref<Entity> entity);
    ~FurnitureInfo() override;

    // What it was made from; none for items that no definition file describes.
    const Ref<Entity> entity;
    std::string id;    // the entity's path: "Models/sofas/021/021"
    std::string path;  // of the model: "Assets/Resources/Models/sofas/021/Model/021.glb"; empty without one
    float width = 0, height = 0, depth = 0;
    Vec3 position{0}, rotation{0}, scale{1};  // of the model
    std::string wallMaterial;                 // the slot of an opening that shows the finish of the wall around it
    std::string animator;
    std::optional<Vec2> groundSize;
    bool isModelTemp = false;                       // a placeholder stands in for the model
    int64_t dateAdded = Clock::Join({2015, 1, 1});  // ticks, local time
    OrderedMap<std::string> description;

    Vec3 Size() const { return {width, height, depth}; }
    // An own item that has no model yet is a box, here and in rooms.
    static constexpr Vec3 BoxSize{.5f};
    bool IsBox() const { return IsUserAsset() && Size() == BoxSize; }
    // Of one that was placed as a box: an axis that somebody resized keeps its length, the others get the model's.
    Vec3 ScaleAfterBox(Vec3 scale) const;
    const std::vector<std::string>& Tags() const { return tags_; }
    void SetTags(std::vector<std::string> tags);
    // Without those for collections and brands.
    std::vector<std::string> SearchTags() const;
    bool IsNew() const;

    // ---- Variations ----
    Ref<FurnitureVariationInfo> DefaultVariation() const;
    void SetDefaultVariation(const Ref<FurnitureVariationInfo>& variation);
    bool IsDefaultVariation(const FurnitureVariationInfo& variation) const;
    std::string DefaultCaption() const;
    std::string DefaultCollection() const;
    // All that the first filter for this item leaves. Never fails: when the item's data are damaged, that is logged and
    // the default variation ends the list. Modular furniture without filters shows the user's present styles.
    std::vector<Ref<FurnitureVariationInfo>> GetVariations(const VariationFilters* filters = nullptr) const;
    // For an item without entity.
    void SetVariations(const std::vector<Ref<FurnitureVariationInfo>>& variations);
    // Gives a variation one of each group of finishes that the item offers, by chance where there is a choice.
    void LoadDefaultMaterials(FurnitureVariationInfo& variation) const;

    // ---- Where it goes ----
    int GetFurnitureType() const;
    bool IsFloorFurniture() const;
    bool IsWallFurniture() const { return Has("Wall") || Is(TagGroup::WallFurniture); }
    bool IsCeilingFurniture() const { return Is(TagGroup::CeilingFurniture); }
    bool IsOpening() const { return Is(TagGroup::OpeningFurniture); }
    bool IsWall() const { return Is(TagGroup::InteriorWallFurniture); }
    bool IsMultiPlane() const { return IsWallFurniture() && (IsFloorFurniture() || IsCeilingFurniture()); }
    bool IsTableTopFurniture() const;
    bool IsTablePlaneFurniture() const { return Is(TagGroup::TablePlaneFurniture); }

    // ---- How it behaves ----
    bool IsSwappableFurniture() const { return Is(TagGroup::SwappableFurniture); }
    bool IsRotatableWallFurniture() const;
    bool IsFullDragOnPlanes() const { return Has("FullDragOnPlanes"); }
    bool SupportsAutoRotate() const { return Is(TagGroup::SupportsAutorotate); }
    bool SupportsAutorotateVerticalToHorizontal() const { return Is(TagGroup::AutorotateVerticalToHorizontal); }
    bool SupportsTiltByAxisX() const { return Is(TagGroup::SupportsTiltX); }
    bool SupportsTiltByAxisZ() const { return Is(TagGroup::SupportsTiltZ); }
    bool SupportsTilt() const { return SupportsTiltByAxisX() || SupportsTiltByAxisZ(); }
    bool RequiresProportionalResize() const;
    bool AllowFlip() const { return HasAny({"CornerSofa", "AllowFlip", "Objects2D"}); }
    bool CanAddCurtains() const { return HasAny({"Window", "Door", "Arch"}); }

    // ---- How it is shown ----
    bool IsAlwaysVisibleIn3dFurniture() const { return Is(TagGroup::AlwaysVisibleIn3dFurniture); }
    bool IsRounded() const { return Is(TagGroup::Rounded); }
    bool ShouldHaveShadow() const;
    bool IsNotStretchedTexture() const;
    bool WithGlass() const { return Has("WithGlass"); }
    bool HasSlopes() const { return Has("HasSlopes"); }
    // Each layout of its modules has a thumbnail.
    bool HasModularThumbnails() const { return IsBaseCabinet() || IsWallCabinet() || IsModularSofa(); }

    // ---- What it is ----
    bool IsDoor() const { return HasAny({"Door", "GarageDoor"}); }
    bool IsGarageDoor() const { return Has("GarageDoor"); }
    bool IsDoorWithDirection() const { return IsDoor() && !IsGarageDoor() && !Has("Window"); }
    bool IsDoorOrArch() const { return IsDoor() || IsArch(); }
    bool IsWindow() const { return Has("Window") && !IsDoor(); }
    bool IsArch() const { return Has("Arch"); }
    bool IsGap() const { return Has("Gap"); }
    bool IsNiche() const { return Has("Niche"); }
    bool IsCurtains() const { return Has("Curtains"); }
    bool IsPlinth() const { return Has("Plinth"); }
    bool IsPlinthOrCeilingMolding() const { return HasAny({"Plinth", "CeilingMolding"}); }
    bool IsModuleFurniture() const { return Is(TagGroup::ModuleFurniture); }
    bool IsModularSofa() const { return Has("CollectionVallentuna") && !IsModuleFurniture(); }
    bool IsBaseCabinet() const { return HasAny({"BaseCabinet", "HighCabinet"}); }
    bool IsWallCabinet() const { return Has("WallCabinet"); }
    // Carries a worktop.
    bool IsCountertop() const { return HasAny({"BaseCabinet", "KitchenIsland", "Dishwasher"}); }
    bool IsCookerHood() const { return Has("CookerHood"); }
    bool IsCookerHoodIsland() const { return Has("CookerHoodIsland"); }
    bool IsAbstractPicture() const { return Is(TagGroup::AbstractPicture); }
    bool IsPainting() const { return Has("Painting"); }
    bool IsCarpet() const { return Has("Carpet"); }
    // Its variations are products of their own.
    bool IsMultiproductVariation() const { return HasAny({"Carpet", "CeilingBeams"}) || IsAbstractPicture(); }
    bool IsDecorationFurniture() const { return Is(TagGroup::DecorationFurniture); }
    bool IsFireplace() const { return Has("Fireplace"); }
    bool IsFences() const { return Has("Fences"); }
    bool IsParasol() const { return Has("Umbrella"); }
    bool IsNightstand() const { return Has("Nightstand"); }
    bool IsRadiator() const { return Has("Radiator"); }
    bool IsCeilingLamp() const { return Has("CeilingLamp"); }
    bool IsWallElectricity() const { return HasAny({"WallSwitch", "WallOutlet", "WallSconces"}); }
    bool IsAlive() const { return HasAny({"People", "Dog", "Cat"}) && !Has("AnimalFurniture"); }
    bool IsPrimitive() const { return Has("Primitives"); }
    bool IsCube() const { return Has("Cube"); }
    bool IsCorner() const { return Has("Corner"); }
    bool IsPillar() const { return IsPrimitive() && Has("Pillar"); }
    bool IsCeilingBeam() const { return Has("CeilingBeams"); }
    bool IsSloppedCeiling() const { return Has("SloppedCeiling"); }
    bool IsAsset() const { return !path.empty(); }         // has a model
    bool IsDraft() const { return Has("Debug"); }          // not published
    bool IsUserAsset() const { return Has("UserAsset"); }  // made with the asset editor
    // Kept for older projects, never offered: others have taken their place.
    bool IsOldCabinet() const { return Contains(id, "!old") && (IsBaseCabinet() || IsWallCabinet()); }
    bool IsOldPrimitive() const {
        return (IsCube() && Contains(id, "1018")) || (IsSloppedCeiling() && Contains(id, "1019"));
    }

private:
    friend class FurnitureCatalog;

    bool Has(std::string_view tag) const;
    bool HasAny(std::initializer_list<std::string_view> tags) const;
    bool Is(TagGroup group) const;

    Ref<FurnitureInfo> Self() const { return const_cast<FurnitureInfo*>(this); }
    // The group that lists the item's variations; the others offer finishes for its slots.
    static const EntityVariations* OwnVariations(const Entity& entity);
    const VariationFilter* ActiveFilter(const VariationFilters* filters) const;
    // `styles`: what the modules of a layout may be.
    std::vector<Ref<FurnitureVariationInfo>> MakeVariations(const VariationFilters* filters,
                                                            const VariationFilters* styles) const;

    std::vector<std::string> tags_;
    mutable std::optional<uint32_t> groups_;
    // Variations hold their item, so it must not hold them. Only the items of the catalog do, until it forgets them.
    mutable WeakRef<FurnitureVariationInfo> defaultVariation_;
    mutable std::vector<WeakRef<FurnitureVariationInfo>> variations_;
    mutable std::optional<VariationFilters> styles_;  // in which these were made
    bool isShared_ = false;
    mutable Ref<FurnitureVariationInfo> keptDefault_;
    mutable std::vector<Ref<FurnitureVariationInfo>> kept_;
};

}  // namespace document
