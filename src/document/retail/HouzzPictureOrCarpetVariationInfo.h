#pragma once

#include "document/catalog/SpecialVariations.h"
#include "document/retail/HouzzFurnitureVariationInfo.h"
#include "engine/base/Event.h"

namespace document {

// A shop's poster or rug that can stand in a project: the catalog's plain picture or rug in the product's size, with
// the product's photo on it. A project file holds its whole record, so it comes back without the shop.
class HouzzPictureOrCarpetVariationInfo final : public HouzzFurnitureVariationInfo, public IProcessImage {
public:
    // None for a rug where the catalog lacks the plain one.
    static Ref<HouzzPictureOrCarpetVariationInfo> Create(HouzzFurniture furniture, bool isPicture);
    // From a placed item's stored element. None for any other element, and for a damaged one.
    static Ref<FurnitureVariationInfo> TryDeserialize(pugi::xml_node node);

    static const Ref<CategoryInfo>& PicturesCategory();
    static const Ref<CategoryInfo>& CarpetsCategory();
    // One of these two for the id of such an item, else none.
    static Ref<CategoryInfo> TryGetCategoryInfo(std::string_view furnitureId);

    // The product alone, cut out of its photo and set straight. Its item takes the photo's shape.
    Ref<Texture> AdjustImage(const Texture& texture, int targetHeight) const override;
    // Needs the photo in the cache, where its tile has put it.
    void AddImageToProject() override;
    // Turns the item to fit a photo, or widens it to one of several panels. By how many percent the shapes differed.
    int AdjustDimensions(int textureWidth, int textureHeight) const;
    // The photo doesn't show the product flat from the front.
    static inline auto& PhotoDoubted = *new Event<const HouzzFurniture&, const std::string& /* reason */>();

    // "SmallSize" to "2XLargeSize", by the area; centimetres.
    static std::string GetCarpetSizeTag(Vec2 size);

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    // `plainRug` is none for a poster.
    HouzzPictureOrCarpetVariationInfo(HouzzFurniture furniture, Ref<Entity> plainRug);
    void Init() override;
    Ref<Entity> MakeEntity() override;
    SerializableObjectBase* MakeCopy() const override { return new HouzzPictureOrCarpetVariationInfo(*this); }

    bool IsPicture() const { return !plainRug_; }
    // The sizes of its item along the photo's sides.
    float& FaceWidth() const { return IsPicture() ? item->width : item->depth; }
    float& FaceHeight() const { return IsPicture() ? item->height : item->width; }

    Ref<Entity> plainRug_;
};

}  // namespace document
