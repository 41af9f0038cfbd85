/*
 * Turns a finish into a gallery tile: a picture, or failing that a flat colour, with a tint, a
 * caption and a mark. LoadContent makes the texture and needs no cell; Load then fills the cell
 * that the gallery hands over. Both depend on PictureOf, whose null means "use the colour". A
 * picture that arrives late is set and goes through ApplyTexture once more. SetImageMaterial takes
 * the same steps for an image outside a gallery.
 */
#include "app/editor/finishes/MaterialListItem.h"

#include <algorithm>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/AbstractController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/gallery/TileParts.h"
#include "document/core/ResourcesHelper.h"
#include "document/core/TextureUtils.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"

namespace app {

namespace {

constexpr Color kNoTint{1, 1, 1, 1};

bool HasPicture(const MaterialData& finish) { return finish.HasTexture() || finish.sourceMaterial; }

// Tries the shown model's own assets first, then the packaged picture, then the main texture of a
// material made from the finish. A plain colour gives null, and so does an empty texture, so
// callers need just one test before they fall back.
Ref<Texture> PictureOf(const Ref<MaterialData>& finish) {
    // An imported model carries its pictures itself.
    if (const std::string& path = TextOf(finish->texturePath); Contains(path, "/Model/") && EditorHelper::Selection())
        if (const auto shown = EditorHelper::Selection()->ActiveController().As<AbstractController>())
            if (const auto own = ResourcesHelper::LoadFromModelAssets(path, shown->Assets())) return own;
    if (!HasPicture(*finish)) return nullptr;
    // A whole material would bring its relief along.
    Ref<Texture> picture = finish->HasTexture() ? Pictures::Packaged(*finish->texturePath) : nullptr;
    // Reached when the packaged picture isn't found, and also by a finish that has a source
    // material but no texture path.
    if (!picture) picture = MaterialUtils::CreateMaterial(finish)->MainTexture();
    return picture && !picture->IsEmpty() ? picture : nullptr;
}

// One of the user's pictures may still be on the server.
void WhenFetched(const MaterialData& finish, std::function<void()> show) {
    // For any other path `show` is never called, so the caller must have drawn its fallback
    // before. As `show` may run much later, it should hold its target weakly.
    if (CustomImages::IsCustomImagePath(TextOf(finish.texturePath)))
        MaterialUtils::FetchPicture(*finish.texturePath, std::move(show));
}

// A pale sheen from corner to corner.
Ref<Texture> MirrorPicture() {
    constexpr int kSide = 16;
    ImageMatrix picture{kSide, kSide, 3, std::vector<uint8_t>(kSide * kSide * 3)};
    for (int y = 0; y < kSide; y++)
        for (int x = 0; x < kSide; x++) {
            // Zero along x + y = 13, which gives 244, 248, 252. The farthest corner, 15 and 15,
            // has 3 * 17 = 51 and gives 193, 206, 218, so no channel leaves the range of a byte.
            const int dark = 3 * std::abs(x + y - kSide + 3);
            uint8_t* pixel = picture.At(x, y);
            pixel[0] = uint8_t(244 - dark), pixel[1] = uint8_t(248 - dark * 5 / 6),
            pixel[2] = uint8_t(252 - dark * 2 / 3);
        }
    return TextureUtils::MatToTexture(picture);
}

// Of its picture. A swatch that is all colour has it already.
Color TintOf(const MaterialData& finish) {
    const bool isTinted = finish.HasTexture() || (finish.sourceMaterial && finish.sourceMaterial->MainTexture());
    const Color tint = finish.color && isTinted ? finish.color->WithAlpha(1) : kNoTint;
    // Mesh without a colour, or with a white one, becomes light grey; a tint of its own is kept.
    return tint == kNoTint && finish.materialName == "mtl_mesh" ? Color::Bytes(210, 210, 210) : tint;
}

}  // namespace

MaterialListItem::MaterialListItem(Ref<MaterialData> material) {
    // The id is read before the material is moved away. The material must not be null here.
    id = material->Id();
    SetMaterialData(std::move(material));
}

// The tag is what follows the last slash: "a/b/oak" gives "oak". Without a slash, npos + 1 wraps
// to 0 and the whole path is the tag. An empty collection leaves the tags as they were, and the id
// isn't touched.
void MaterialListItem::SetMaterialData(Ref<MaterialData> material) {
    material_ = std::move(material);
    caption = Caption::Key(TextOf(material_->caption));
    // The collection of a catalog's finish begins with that finish's own id.
    if (const std::string& path = TextOf(material_->collection); !path.empty())
        tags = {path.substr(path.rfind('/') + 1)};
}

std::string MaterialListItem::ItemTemplateName() const {
    const std::string name = GalleryItem::ItemTemplateName();
    return name.empty() ? "Galleries/furniture-texture-gallery-item" : name;
}

bool MaterialListItem::IsWhite() const {
    if (!material_ || HasPicture(*material_) || Contains(ItemTemplateName(), "furniture-part-texture-gallery-item"))
        return false;
    // The weights add up to 1, so a grey of .97 gives .97 and isn't white, while 1 is. Alpha plays
    // no part.
    const Color color = ThumbnailColor();
    return .299f * color.r + .587f * color.g + .114f * color.b > .98f;
}

// ---- The swatch ----

void MaterialListItem::LoadContent() {
    GalleryItem::LoadContent();
    // A texture that is there already is kept, so loading again doesn't replace it.
    if (GetTexture() || !material_) return;
    if (const auto picture = PictureOf(material_)) return SetTexture(picture);
    // The fallback is set at once, so the tile has something to show while a picture is fetched.
    // One pixel is enough for a flat colour.
    SetTexture(material_->IsMirror() ? MirrorPicture() : TextureUtils::CreateTexture(ThumbnailColor(), 1, 1));
    // By the time the picture comes the tile may be gone or unloaded, and then nothing happens.
    // The material is read from the tile at that moment, not remembered from the request.
    WhenFetched(*material_, [tile = WeakRef(this)] {
        if (const auto picture = tile && tile->IsLoaded() ? PictureOf(tile->material_) : nullptr)
            tile->SetTexture(picture), tile->ApplyTexture();
    });
}

Rect MaterialListItem::TextureRect() const {
    const auto has = [this](const char* tag) { return std::ranges::find(tags, tag) != tags.end(); };
    // The smallest of the four sizes is tested because two of them are divisors below; one zero is
    // enough to show the whole picture.
    if (has("PhotoWallpaper") || std::min({material_->width, material_->height, textureDim.x, textureDim.y}) <= 0)
        return {0, 0, 1, 1};
    const float zoom = has("Other") || has("Fabric") ? 2 : 1;  // a weave is too fine to be told otherwise
    // With 50 cm shown of a finish 200 wide and 100 high, the shares are .25 and .5. For a fabric
    // they are halved to .125 and .25, which enlarges the weave. A finish smaller than 50 cm gives
    // a share above 1.
    return {0, 0, textureDim.x / material_->width / zoom, textureDim.y / material_->height / zoom};
}

void MaterialListItem::ApplyTexture() const {
    Graphic* swatch = Swatch();
    if (!swatch || !material_) return;
    swatch->Owner().SetActive(!material_->IsEmpty());
    swatch->SetColor(TintOf(*material_));
    // Only a raw image can be given a part of the texture. An Image gets a sprite of the whole
    // picture, so the real scale is lost there. The cast below relies on Swatch returning one of
    // these two kinds.
    if (auto* raw = dynamic_cast<RawImage*>(swatch)) {
        raw->SetTexture(GetTexture());
        raw->SetUvRect(TextureRect());
    } else {
        static_cast<Image*>(swatch)->SetSprite(GetTexture() ? Make<Sprite>(GetTexture()) : nullptr);
    }
}

void MaterialListItem::SetImageMaterial(Image& image, const Ref<MaterialData>& material) {
    // True means that nothing is left to fetch: the image is gone, a picture was found, or there
    // is no material. A mirror counts as having its picture.
    const auto show = [image = WeakRef(&image), material] {
        if (!image) return true;
        auto picture = material ? PictureOf(material) : nullptr;
        if (!picture && material && material->IsMirror()) picture = MirrorPicture();
        image->SetSprite(picture ? Make<Sprite>(picture) : nullptr);
        image->SetColor(!material ? kNoTint : picture ? TintOf(*material) : material->ThumbnailColor());
        return picture || !material;
    };
    // False comes only with a material, so it can be dereferenced here.
    if (!show()) WhenFetched(*material, show);
}

// ---- The cell ----

SceneObject* MaterialListItem::Part(std::string_view name) const {
    return ItemTemplate() ? ItemTemplate()->Owner().Find(name).Get() : nullptr;
}

Graphic* MaterialListItem::Swatch() const {
    if (!ItemTemplate()) return nullptr;
    if (auto* raw = ItemTemplate()->Owner().GetBelow<RawImage>(true)) return raw;
    return Part("image") ? Part("image")->Get<Image>() : nullptr;
}

Label* MaterialListItem::CaptionLabel() const {
    if (!ItemTemplate()) return nullptr;
    // From the most specific holder to the whole cell; the first label found wins.
    for (const SceneObject* holder : {Part("text-container"), Part("text"), &ItemTemplate()->Owner()})
        if (Label* label = holder ? holder->GetBelow<Label>(true) : nullptr) return label;
    return nullptr;
}

void MaterialListItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    ApplyTexture();
    // The caption comes before SelectItem, because some overrides of that set the caption
    // themselves and must have the last word.
    UpdateText(showCaption || IsSelected());
    SelectItem(IsSelected());
    ShowLabel(*itemTemplate, "InStock", "#InStock", material_ && !TextOf(material_->url).empty());
}

void MaterialListItem::UpdateText(bool isShown) const {
    Label* label = CaptionLabel();
    if (!label) return;
    // An empty caption hides its container too, so no bare ground is left behind.
    isShown &= !caption.IsEmpty();
    label->Owner().SetActive(isShown);
    if (SceneObject* holder = Part("text-container")) holder->SetActive(isShown);
    label->SetText(caption.Text());
    label->SetFontSize(ItemTemplate()->Width() < 120 ? 10 : 14);
}

void MaterialListItem::SetSelected(bool selected) {
    GalleryItem::SetSelected(selected);
    // Without a cell only the state is kept; Load shows it when a cell comes.
    if (ItemTemplate()) SelectItem(selected);
}

void MaterialListItem::ShowMark(bool isSelected, Color color) const {
    SceneObject* mark = Part("selected-mark");
    if (!mark) return;
    mark->SetActive(isSelected);
    if (const auto check = mark->Find("check")) check->Get<Image>()->SetColor(color);
}

void MaterialListItem::SelectItem(bool isSelected) {
    ShowMark(isSelected, selectedMarkColor);
    // The outline depends on the finish alone, so it is the same whether the tile is chosen or
    // not.
    if (SceneObject* outline = Part("outline")) outline->SetActive(IsWhite());
}

}  // namespace app
