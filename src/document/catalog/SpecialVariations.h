#pragma once

#include <string>
#include <vector>

#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/scene/Texture.h"

namespace document {

// Variations that no definition file describes. Each brings an item of its own.

// A neutral board of 1 m x 1 m, for plan pictures.
class DummyFurnitureVariationInfo final : public FurnitureVariationInfo {
public:
    static constexpr char PathToken[] = "-dummyfurniture-";

protected:
    void Init() override;

private:
    SerializableObjectBase* MakeCopy() const override { return new DummyFurnitureVariationInfo(*this); }
};

// A variation whose picture belongs to no model: the project has to bring its own copy.
class IProcessImage {
public:
    virtual ~IProcessImage() = default;
    // The picture in the shape that this variation shows.
    virtual Ref<Texture> AdjustImage(const Texture& texture, int targetHeight) const = 0;
    // Keeps the picture among the user's own and shows that copy.
    virtual void AddImageToProject() = 0;
};

// The signed-in user's picture, to hang on a wall.
class UserAvatarFurnitureVariationInfo final : public FurnitureVariationInfo, public IProcessImage {
public:
    static constexpr char PathToken[] = "-fbavatar-";

    Ref<Texture> AdjustImage(const Texture& texture, int targetHeight) const override;
    void AddImageToProject() override;
    // "SmallSize" to "2XLargeSize", by the area; centimetres.
    static std::string GetPictureSizeTag(Vec2 size);

protected:
    void Init() override;

private:
    SerializableObjectBase* MakeCopy() const override { return new UserAvatarFurnitureVariationInfo(*this); }
};

// A thin panel that carries a floor, wall or ceiling finish. `category`: "FloorRegion", "WallRegion" or
// "CeilingRegion".
class MaterialRegionVariationInfo final : public FurnitureVariationInfo {
public:
    static constexpr char PathToken[] = "-region-";

    MaterialRegionVariationInfo(Ref<MaterialData> material, std::string category);

    Ref<Furniture> CreateFurniture() override;
    void SerializeInner(XmlWriter& writer) const override;
    // The category's title, else its name.
    static std::string GetCaption(const std::string& category);

protected:
    void Init() override;

private:
    SerializableObjectBase* MakeCopy() const override { return new MaterialRegionVariationInfo(*this); }

    Ref<MaterialData> material_;
    std::string category_;
};

// Which surface a panel is for.
class MaterialRegionHelper {
public:
    static std::string GetCategoryByTags(const std::vector<std::string>& tags);
    static std::vector<std::string> GetTagsByCategory(std::string_view category);
    static bool IsFloor(std::string_view category) { return category == "FloorRegion"; }
    static bool IsWall(std::string_view category) { return category == "WallRegion"; }
    static bool IsCeiling(std::string_view category) { return category == "CeilingRegion"; }
    static bool IsFloorRegion(const FurnitureVariationInfo* variation) { return IsFloor(CategoryOf(variation)); }
    static bool IsWallRegion(const FurnitureVariationInfo* variation) { return IsWall(CategoryOf(variation)); }
    static bool IsCeilingRegion(const FurnitureVariationInfo* variation) { return IsCeiling(CategoryOf(variation)); }
    // Whether the item stands in the catalog for a whole category of panels.
    static bool IsRegion(const FurnitureInfo& item);
    // The catalog item whose model all panels share.
    static std::string GetFurnitureId() { return "1018"; }

private:
    // Empty for what is no panel.
    static std::string CategoryOf(const FurnitureVariationInfo* variation);
};

// One of these kinds from its stored element; none for any other element.
Ref<FurnitureVariationInfo> ReadSpecialVariation(pugi::xml_node node);

}  // namespace document
