/*
 * Puts a shop's poster or rug into a project by giving a plain catalog model the product's size
 * and photo. MakeEntity picks the model and lays out the axes. Later AddImageToProject sends the
 * cached photo through AdjustImage, which crops it and, by way of AdjustDimensions, also changes
 * the item's sizes; a callback then sets the stored picture as material. The token in the item's
 * path is what TryGetCategoryInfo looks for when a project is read back. Whether `plainRug_` is
 * set decides between rug and poster throughout.
 */
#include "document/retail/HouzzPictureOrCarpetVariationInfo.h"

#include <algorithm>
#include <cmath>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityStorage.h"
#include "document/core/CacheProvider.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Regex.h"

namespace document {

namespace {

constexpr float kThickest = 10;       // centimetres
constexpr int kStoredHeight = 512;    // pixels
constexpr float kWidestPicture = 16;  // times its height

// The difference relative to `wanted`, decimals cut off: 2 against 1.5 is 25. The cap keeps the
// conversion to int in range when `wanted` is tiny.
int Percent(float wanted, float is) { return int(std::min(std::abs(wanted - is) / wanted * 100, 1e9f)); }

Ref<Texture> TurnedByAQuarter(const Texture& picture) {
    const auto turned = TextureUtils::CreateTexture({}, picture.Height(), picture.Width());
    turned->hasAlpha = picture.hasAlpha;
    // Width and height change places. In a picture 4 pixels wide, pixel (3, 0) lands at (0, 0) and
    // pixel (0, 0) at (0, 3).
    for (int y = 0; y < picture.Height(); y++)
        for (int x = 0; x < picture.Width(); x++) turned->SetPixel(y, picture.Width() - 1 - x, picture.PixelAt(x, y));
    return turned;
}

}  // namespace

using Self = HouzzPictureOrCarpetVariationInfo;

// ---- Making one ----

Ref<Self> Self::Create(HouzzFurniture furniture, bool isPicture) {
    // A rug has to stop here without its plain model, because an object with no `plainRug_`
    // behaves as a poster.
    const Ref<Entity> plainRug = isPicture ? nullptr : EntityStorage::Instance().Get("029");
    return isPicture || plainRug ? Make<Self>(std::move(furniture), plainRug) : nullptr;
}

// The base is built before the members, so `plainRug` is still set when the category is chosen and
// is moved only afterwards.
Self::HouzzPictureOrCarpetVariationInfo(HouzzFurniture furniture, Ref<Entity> plainRug)
    : HouzzFurnitureVariationInfo(std::move(furniture), plainRug ? CarpetsCategory() : PicturesCategory()),
      plainRug_(std::move(plainRug)) {}

void Self::Init() {
    HouzzFurnitureVariationInfo::Init();
    const auto& photos = Product().additional.largeImages;
    // Must follow the base's Init, which sets the thumbnail too. This is also the photo that
    // AddImageToProject later lays on the rug.
    if (!IsPicture() && !photos.empty()) thumbnail = photos.front();
}

Ref<Entity> Self::MakeEntity() {
    const Ref<Entity> source = CreateEntity(IsPicture() ? 3 : 1);
    auto& attributes = source->attributes;
    const auto read = [&](const char* name) { return ParseFloat(attributes.Get(name)).value_or(1); };
    const Vec2 face{read("Width"), read("Height")};
    const float thickness = std::min(read("Depth"), kThickest);
    // A picture stands, a rug lies: its thickness becomes the height, and its face is turned so
    // that the second size runs along the width. A rug of 80 x 150, 1 thick, gets Width 150,
    // Height 1, Depth 80. FaceWidth and FaceHeight rely on this layout.
    const Vec3 size = IsPicture() ? Vec3(face, thickness) : Vec3(face.y, thickness, face.x);
    attributes.Set("Width", ToText(size.x));
    attributes.Set("Height", ToText(size.y));
    attributes.Set("Depth", ToText(size.z));
    attributes.Set("Model", IsPicture() ? "Model/082.fbx" : plainRug_->attributes.Get("Model"));
    attributes.Set("MaterialName", IsPicture() ? "2" : "glass");
    source->tags = {BrandTagName, IsPicture() ? "Painting" : "Carpet",
                    IsPicture() ? UserAvatarFurnitureVariationInfo::GetPictureSizeTag(face) : GetCarpetSizeTag(face)};
    if (IsPicture()) source->tags.push_back("AbstractPicture");  // else its model keeps the plain picture's size
    // The model's path, the token, then the product's id, whose slashes would otherwise add levels
    // to the path: "a/b" ends as "-houzz-a-b".
    source->path = (IsPicture() ? "Models/decor.paintings/082/082" : plainRug_->path) + PathToken +
                   Replaced(Replaced(Product().id, "/", "-"), "\\", "-");
    return source;
}

std::string Self::GetCarpetSizeTag(Vec2 size) {
    // In square centimetres, each limit belonging to the larger size: 80 x 150 is 12000 and small,
    // 160 x 230 is 36800 and medium.
    const float area = size.x * size.y;
    return area < 15000    ? "SmallSize"
           : area < 45000  ? "MediumSize"
           : area < 80000  ? "LargeSize"
           : area < 110000 ? "XLargeSize"
                           : "2XLargeSize";
}

const Ref<CategoryInfo>& Self::PicturesCategory() {
    // Made once and shared, as TryDeserialize tells posters from rugs by comparing with this very
    // object.
    static const auto* category =
        new Ref(Make<CategoryInfo>("Pictures", "Arts & Entertainment > Hobbies & Creative Arts > Artwork > Posters"));
    return *category;
}

const Ref<CategoryInfo>& Self::CarpetsCategory() {
    static const auto* category = new Ref(Make<CategoryInfo>("Rugs", "Home & Garden > Decor > Rugs"));
    return *category;
}

Ref<CategoryInfo> Self::TryGetCategoryInfo(std::string_view furnitureId) {
    if (!Contains(furnitureId, PathToken)) return nullptr;
    // Only what precedes the token is searched, so a product's id can't decide the category. A
    // plain rug's path has to contain "carpets", or its stored items are not recognised.
    const std::string_view model = furnitureId.substr(0, furnitureId.find(PathToken));
    return Contains(model, "decor.paintings") ? PicturesCategory()
           : Contains(model, "carpets")       ? CarpetsCategory()
                                              : nullptr;
}

Ref<FurnitureVariationInfo> Self::TryDeserialize(pugi::xml_node node) {
    const auto category = TryGetCategoryInfo(node.attribute("FurnitureId").value());
    auto product = category ? HouzzFurniture::Deserialize(node) : std::nullopt;
    const auto variation = product ? Create(std::move(*product), category == PicturesCategory()) : nullptr;
    if (variation) variation->MaterialSlots().Deserialize(node);
    return variation;
}

// ---- The photo ----

Ref<Texture> Self::AdjustImage(const Texture& texture, int targetHeight) const {
    const TextureParsingInfo found = TextureUtils::GetTextureParsingInfo(texture, true);
    const Vec2 whole{texture.Width(), texture.Height()};
    // Margins to cut off, measured inwards from the top left and the bottom right corner. A photo
    // of 1000 x 800 with margins (100, 50) and (100, 150) leaves 800 x 600.
    Vec2 near = found.CropTopLeft, far = found.CropBottomRight;
    const Vec2 inner = whole - near - far;
    // With nothing left inside the margins the photo is returned whole, at its own height, and the
    // item keeps its sizes.
    if (inner.x < 1 || inner.y < 1) return TextureUtils::GetClone(const_cast<Texture*>(&texture));
    const auto widthFor = [&](float shape) {
        return std::max(1, Round(std::min(shape, kWidestPicture) * float(targetHeight)));
    };
    // Only tells the listeners; the photo is still processed.
    const auto doubt = [&](const char* before, const char* behind = "") {
        PhotoDoubted.Raise(Product(), Concat(before, IsPicture() ? "picture" : "carpet", behind));
    };

    const float ratio = inner.x / inner.y;
    if (found.RotationAngle != 0) {
        const float angle = glm::radians(std::abs(found.RotationAngle));
        // A rectangle of height h and width ratio * h, turned by the angle, fills a box h * (sin +
        // ratio * cos) wide. Solved for h, this gives the upright height, and the margins grow by
        // half the surplus. A box of 600 x 600 at 10 degrees gives about 518, so 41 pixels more on
        // each side.
        const float upright = inner.x / (std::sin(angle) + ratio * std::cos(angle));
        const Vec2 inwards = Vec2(inner.x - ratio * upright, inner.y - upright) / 2.f;
        near += inwards, far += inwards;
    }
    int targetWidth = widthFor(ratio);
    // This may turn or widen the item, so FaceWidth and FaceHeight below already hold the new
    // sizes.
    const int diff = AdjustDimensions(targetWidth, targetHeight);
    if (diff > 5 && ratio > 10 && found.PerspectiveAngle < 3) doubt("wrong ", " ratio");
    if (std::abs(found.RotationAngle) > 5) doubt("rotated ");

    if ((diff > 25 && diff < 50) || found.PerspectiveAngle > 3) {
        doubt("perspective ");
        // Keeps the band between the upper 25% and the lower 5%, then narrows it to the item's
        // shape, taking more from the left. For 1000 x 1000 pixels and a face of 80 x 100, the
        // band is 700 high and needs 560 of width. Of the 440 to cut, 271 go left and 169 right. A
        // band already too narrow loses nothing.
        const float height = .7f * inner.y, cut = std::max(0.f, inner.x - FaceWidth() * height / FaceHeight());
        near += Vec2(cut * 8 / 13, .25f * inner.y), far += Vec2(cut * 5 / 13, .05f * inner.y);
        targetWidth = widthFor((inner.x - cut) / height);
    }
    const float scale = float(targetHeight) / std::max(1.f, whole.y - near.y - far.y);
    // Rounding the corner up keeps a partly covered row or column of background out of the result.
    return TextureUtils::ResampleAndCrop(texture, targetWidth, targetHeight, int(std::ceil(near.x)),
                                         int(std::ceil(near.y)), scale, found.RotationAngle);
}

int Self::AdjustDimensions(int textureWidth, int textureHeight) const {
    float &width = FaceWidth(), &height = FaceHeight();
    const float photo = float(textureWidth) / float(textureHeight);
    const int turnedDiff = Percent(height / width, photo);
    // Turning is considered when one shape is wide and the other tall, and the turned item fits
    // better. Below 10 percent it happens at once, so `diff` is measured on the turned item;
    // otherwise it waits for the check for panels.
    bool isToTurn = (photo - 1) * (width - height) < 0 && turnedDiff < Percent(width / height, photo);
    if (isToTurn && turnedDiff < 10) std::swap(width, height), isToTurn = false;

    const float face = (photo < 1) != (width < height) ? height / width : width / height;
    const int diff = Percent(face, photo);
    // How many panels of the item's size, side by side or stacked, make up the photo's shape. For
    // a 40 x 100 picture and a photo of ratio 1.2, `face` is 2.5, `diff` is 52 and `panels` is 3,
    // so the item becomes 120 x 100. The added .1 lets 1.9 count as two.
    const float panels = photo < 1 ? 1 / (photo * face) : photo * face;
    if (IsPicture() && diff > 30 && panels + .1f >= 2) {
        height = std::max(width, height);
        width = photo * height;
    } else if (isToTurn) {
        std::swap(width, height);
    }
    return diff;
}

void Self::AddImageToProject() {
    const auto bytes = CacheProvider::GetItem(thumbnail);
    const Ref<Texture> photo = bytes ? TextureUtils::LoadFromBytes(*bytes) : nullptr;
    // Without a readable photo the item keeps its sizes and material.
    if (!photo || photo->Width() == 0) return;
    // Holds a reference to the variation, so it lives until the callback has run. An empty path
    // leaves the material as it was.
    const auto show = [self = Ref(this)](const std::string& path) {
        if (path.empty()) return;
        self->MaterialInfo().Materials().Set(self->item->entity->attributes.Get("MaterialName"),
                                             Make<MaterialData>(path, 0.f, 0.f));
    };
    static const auto* unfitForFiles = new Regex("[^A-Za-z0-9_-]");
    const Ref<Texture> upright = AdjustImage(*photo, kStoredHeight);
    // The photo's rows run along the rug's depth, but the model lays those of a picture along its width.
    CatalogServices::Instance().addCustomPicture(IsPicture() ? upright : TurnedByAQuarter(*upright),
                                                 unfitForFiles->Replace(id, "-"), show);
}

}  // namespace document
