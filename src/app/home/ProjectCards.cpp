/*
 * Fills the cards of the home galleries from a shared template whose parts are found by name.
 * Constructors only set fields such as the caption, symbol and command; Load copies most of them
 * into the template, LoadContent fetches pictures, and UpdateImage decides between picture and
 * symbol. A card can be without a template, so state is kept in the fields and the parts are
 * touched only after a check for one.
 */
#include "app/home/ProjectCards.h"

#include "app/ui/TemplateParts.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Files.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"

namespace app {

namespace {

// The middle of the picture covers its place; what is too much is cut off.
void Cover(RawImage& picture, Vec2 place) {
    // `share` is the place's aspect ratio divided by the texture's. A square texture in a 200 by
    // 100 place gives 2, so the middle half of its height is shown, from .25 to .75; a 200 by 100
    // texture in a square place gives .5, and the sides are cut instead. The picture must have its
    // texture set already, and neither it nor the place may be empty.
    const Texture& texture = *picture.GetTexture();
    const float share = place.x / place.y * float(texture.Height()) / float(texture.Width());
    picture.SetUvRect(share < 1 ? Rect{(1 - share) / 2, 0, share, 1} : Rect{0, (1 - 1 / share) / 2, 1, 1 / share});
}

}  // namespace

// ---- CardGalleryItem ---------------------------------------------------------------------------------------------

SceneObject* CardGalleryItem::Part(const char* name) const {
    // Null without a template or a part of that name. Callers use most parts unchecked, so they
    // test ItemTemplate() first, and the template has to contain every part they name.
    return ItemTemplate() ? ItemTemplate()->Owner().Find(name).Get() : nullptr;
}

void CardGalleryItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    if (!ItemTemplate()) return;
    ShowText(Part("Text"), caption.Text());
    ShowText(Part("Note"), note);
    Part("Plus")->SetActive(hasPlus);
    if (ground) Part("Ground")->Get<Image>()->SetColor(*ground);
}

void CardGalleryItem::UpdateImage() {
    if (!ItemTemplate()) return;
    const Ref<Texture> texture = GetTexture();
    const bool hasPicture = texture && !texture->IsEmpty();
    SceneObject* symbolPart = Part("Symbol");
    // The symbol needs both a missing picture and a name; with neither picture nor symbol the
    // ground stays bare.
    symbolPart->SetActive(!hasPicture && !symbol.empty());
    if (symbolPart->IsActive()) symbolPart->Get<Image>()->SetSprite(Sprite::Load(symbol));
    Part("Picture")->SetActive(hasPicture);
    if (!hasPicture) return;
    auto* picture = Part("Picture")->Get<RawImage>();
    picture->SetTexture(texture);
    const Rectangle& frame = *Part("Ground")->Get<Rectangle>();
    const Vec2 place = frame.Size();
    const float ratio = float(texture->Width()) / float(texture->Height());
    if (showsWholePicture) {
        // Leaves at least 12 on every side and keeps the picture's proportions. In a frame of 224
        // by 174, a picture twice as wide as high gets min(300, 200) = 200 by 100, so the margins
        // are 12 and 37.
        const float height = place.y - 24, width = std::min(height * ratio, place.x - 24);
        const Vec2 margin = (place - Vec2(width, width / ratio)) * .5f;
        picture->Area().SetOffsets(frame.OffsetMin() + margin, frame.OffsetMax() - margin);
        picture->SetCorners({});
    } else {
        Cover(*picture, place);
    }
}

void CardGalleryItem::Dispose() {
    // The card disposes of its command along with itself, so a command shouldn't be shared with
    // something that outlives the card.
    if (command) command->Dispose();
    ImageGalleryItem::Dispose();
}

// ---- The kinds of cards ------------------------------------------------------------------------------------------

CreateProjectGalleryItem::CreateProjectGalleryItem(Ref<Command> create, Caption title) {
    id = "CreateProjectGalleryItem";
    caption = std::move(title);
    command = std::move(create);
    symbol = "icon:add";
}

void CreateProjectGalleryItem::SetIsSelectableMode(bool on) {
    // Remembered even without a template; Load applies it again once there is one.
    isSelectableMode_ = on;
    if (!ItemTemplate()) return;
    auto* group = ItemTemplate()->Owner().GetOrAdd<TransparencyGroup>();
    group->SetAlpha(on ? .32f : 1), group->SetTakesTouches(!on);
}

void CreateProjectGalleryItem::Load(Rectangle* itemTemplate) {
    CardGalleryItem::Load(itemTemplate);
    SetIsSelectableMode(isSelectableMode_);
}

CreateProjectByTypeGalleryItem::CreateProjectByTypeGalleryItem(const RoomTypeInfo& type, Ref<Command> open,
                                                               Caption title, std::vector<std::string> thumbnails,
                                                               int64_t updated)
    : updated(updated), photo_(type.photoIcon), thumbnails_(std::move(thumbnails)) {
    id = type.type;
    caption = std::move(title);
    command = std::move(open);
    // Judged by the list as it was handed over, before LoadContent drops files that no longer
    // exist.
    hasPlus = thumbnails_.empty();
    symbol = "icon:chair";
    thumbnails_.resize(std::min<size_t>(thumbnails_.size(), 4));
}

// One fills the picture's place, two stand side by side; from the third on, the right half and then the left one is
// parted.
void CreateProjectByTypeGalleryItem::ShowThumbnail(size_t index, size_t count, const Ref<Texture>& texture) {
    if (!ItemTemplate() || !texture || texture->IsEmpty()) return;
    // The order runs clockwise from the upper left. Of three, the first keeps the whole left half,
    // the second is at the upper right and the third below it; a fourth parts the left half and
    // takes its lower piece.
    const bool isRight = count > 1 && (index == 1 || index == 2), isParted = count >= (isRight ? 3u : 4u);
    const bool isLower = index >= 2;
    const Vec2 low(isRight ? .5f : 0, isParted && !isLower ? .5f : 0),
        high(isRight || count == 1 ? 1 : .5f, isLower ? .5f : 1);
    Rectangle& area = *Rectangle::Create("Thumbnail", Part("Ground"));
    area.SetAnchors(low, high);
    // An inner edge at .5 moves by 1 and an outer edge not at all, which leaves 2 between
    // neighbours and nothing at the rim.
    area.SetOffsets(low * 2.f, (high - 1.f) * 2.f);  // a gap between two
    auto* picture = area.Owner().Add<RawImage>();
    picture->SetTexture(texture), picture->SetCatchesTouches(false);
    // Only the upper outer corners are rounded, with the ground's own radius.
    picture->SetCorners({Part("Ground")->Get<Image>()->GetCorners().radius, low.x == 0 && !isLower,
                         high.x == 1 && !isLower, false, false});
    // Needs the final size, so it comes after the anchors and offsets.
    Cover(*picture, area.Size());
    Part("Symbol")->SetActive(false);
}

void CreateProjectByTypeGalleryItem::LoadContent() {
    CardGalleryItem::LoadContent();
    // Done before anything is placed, since the number of files that are left decides the layout.
    std::erase_if(thumbnails_, [](const std::string& file) { return !FileExists(file); });
    showsWholePicture = thumbnails_.empty();
    if (showsWholePicture) {
        static constexpr Color kGrounds[] = {Color::Bytes(230, 238, 240), Color::Bytes(244, 236, 226),
                                             Color::Bytes(237, 240, 236), Color::Bytes(246, 237, 221),
                                             Color::Bytes(235, 240, 245), Color::Bytes(243, 234, 229)};
        // The hash of the id picks the colour, so a kind of room keeps it for as long as the app
        // runs.
        ground = kGrounds[std::hash<std::string>()(id) % std::size(kGrounds)];
        if (ItemTemplate()) Part("Ground")->Get<Image>()->SetColor(*ground);
        // The symbol comes only if there is no photo.
        const std::string instead = std::exchange(symbol, "");
        return LoadImageFromCacheAsync(photo_, [this, instead] { symbol = instead, UpdateImage(); });
    }
    for (size_t i = 0; i < thumbnails_.size(); i++)
        TextureUtils::LoadTextureAsync(thumbnails_[i], [item = WeakRef(this), i](const Ref<Texture>& texture) {
            // A texture can arrive after the card is gone or unloaded, and is dropped then.
            if (item && item->IsLoaded()) item->ShowThumbnail(i, item->thumbnails_.size(), texture);
        });
}

NewProjectsGalleryItem::NewProjectsGalleryItem(Ref<ProjectData> data) : project(std::move(data)) {
    id = project->remoteId;
    // The shape's name is part of the translation key, so each shape needs a text of its own under
    // "#RoomShape".
    caption = I18n::Translate("#RoomShape" + project->remoteId);
    symbol = "icon:edit";
    showsWholePicture = true;
}

// Narrow columns leave the picture room only in a taller card.
Vec2 NewProjectsGalleryItem::Size() const {
    return Device::IsPhone() ? Vec2(100, Device::IsPortrait() ? 155 : 105) : CardGalleryItem::Size();
}

void NewProjectsGalleryItem::LoadContent() {
    CardGalleryItem::LoadContent();
    SetTexture(TextureUtils::LoadFromAssets(project->GetScreenshotPath3x()));
}

}  // namespace app
