/*
 * Turns one photo into a short list of background-removal results and weeds out those that are of
 * no use. Each item runs the filter when its picture is first asked for and keeps the outcome, so
 * the corner test, the blank test, the thumbnail and the popup's preview share one run. The list
 * has to be initialised before it is questioned, because the item that answers for the boldest
 * setting is made there.
 */
#include "app/editor/finishes/BackgroundRemovalFiltersList.h"

#include "document/core/CustomFilters.h"
#include "document/core/I18n.h"
#include "engine/base/Numbers.h"
#include "engine/canvas/Label.h"

namespace app {

using namespace document;

// ---- BackgroundRemovalGalleryItem ----

const Ref<Texture>& BackgroundRemovalGalleryItem::Picture() {
    if (picture_) return picture_;
    // Both numbers at 0 share the photo itself, so the filter isn't run for the original.
    if (threshold_ == 0 && border_ == 0) return picture_ = photo_;
    const auto opaque = TextureUtils::IsPng(photo_) ? TextureUtils::ConvertToRGB(photo_) : photo_;
    return picture_ =
               TextureUtils::MatToTexture(CustomFilters::BR3(TextureUtils::TextureToMat(opaque), threshold_, border_));
}

bool BackgroundRemovalGalleryItem::HasAlphaPixel() {
    const Texture& picture = *Picture();
    if (picture.IsEmpty()) return false;
    // Only corners are looked at: for 100 by 80 pixels these are (0,0), (0,79), (99,0) and
    // (99,79). The test for an empty picture has to come first, since a width of 0 would ask for x
    // = -1.
    for (const int x : {0, picture.Width() - 1})
        for (const int y : {0, picture.Height() - 1})
            if (picture.PixelAt(x, y).a == 0) return true;
    return false;
}

bool BackgroundRemovalGalleryItem::IsBlank() {
    const std::vector<uint8_t>& pixels = Picture()->Pixels();
    // A pixel takes four bytes with alpha last, so this visits bytes 3, 7, 11 and so on. A picture
    // without pixels counts as blank.
    for (size_t alpha = 3; alpha < pixels.size(); alpha += 4)
        if (pixels[alpha] != 0) return false;
    return true;
}

void BackgroundRemovalGalleryItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    const SceneObject& cell = itemTemplate->Owner();
    cell.Find("Text")->Get<Label>()->SetText(caption.Text());
    cell.Find("Image")->Get<Image>()->SetSprite(Make<Sprite>(Picture()));
    ShowSquares(*cell.Find("Background")->Get<RawImage>());
    // A newly loaded cell doesn't show the selection yet, so the current state is applied to it
    // once more.
    SetSelected(IsSelected());
}

void BackgroundRemovalGalleryItem::SetSelected(bool selected) {
    GalleryItem::SetSelected(selected);
    // Without a cell there is nothing to restyle; Load catches up later.
    if (!ItemTemplate()) return;
    const SceneObject& cell = ItemTemplate()->Owner();
    cell.Find("Text")->Get<Label>()->SetWeight(selected ? FontWeight::Semibold : FontWeight::Regular);
    cell.Find("ActiveMark")->SetActive(selected);
}

void BackgroundRemovalGalleryItem::ShowSquares(RawImage& backdrop) {
    constexpr int kSquare = 10;  // units, and pixels of the picture
    const auto squares = Make<Texture>(2 * kSquare, 2 * kSquare);
    squares->hasMipmaps = false;
    for (int y = 0; y < 2 * kSquare; y++)
        for (int x = 0; x < 2 * kSquare; x++)
            squares->SetPixel(x, y,
                              x / kSquare == y / kSquare ? Color::Bytes(222, 225, 230) : Color::Bytes(244, 245, 247));
    // One texture is 20 units wide, so a backdrop of 134 units shows 6.7 repeats. The count is
    // fixed here and has to be worked out anew for another size.
    const Vec2 repeats = backdrop.Area().Size() / float(2 * kSquare);
    backdrop.SetTexture(squares);
    backdrop.SetUvRect({0, 0, repeats.x, repeats.y});
}

// ---- BackgroundRemovalFiltersList ----

void BackgroundRemovalFiltersList::Init() {
    ListCommand::Init();
    SetRowsPattern({{1}});
    SetStartPadding(20), SetColCellMargin(12);
    const auto option = [this](int threshold, int border) {
        return Make<BackgroundRemovalGalleryItem>(photo_, threshold, border);
    };
    // This is the same object as the one in the list, so a check of it makes one picture only,
    // which the gallery then reuses. The untouched photo has to stay first, as the code below
    // relies on index 0.
    boldest_ = option(200, 0);
    SetItems({option(0, 0), option(240, 0), boldest_, option(250, 0), option(245, 5)});
    SetCaptions();
    SetSelectedItem(Items()[0]);
}

void BackgroundRemovalFiltersList::SetCaptions() {
    for (int i = 0; const auto& item : Items()) {
        item->caption = i == 0 ? I18n::Translate("#Original") : I18n::Translate("#Option", {ToText(i)});
        i++;
    }
}

bool BackgroundRemovalFiltersList::CheckFiltersIsWork() const { return boldest_->HasAlphaPixel(); }

void BackgroundRemovalFiltersList::SetWorkedFilters() {
    ItemList useless;
    // Starts at 1 because the original stays even though it may have no transparent corner. The
    // items are collected first, since removing them in the loop would shift the indexes.
    for (size_t i = 1; i < Items().size(); i++)
        if (const auto item = Items()[i].As<BackgroundRemovalGalleryItem>(); !item->HasAlphaPixel() || item->IsBlank())
            useless.push_back(item);
    RemoveItems(useless);
    // Numbers the remaining options without gaps: if the second of four goes, the others become 1,
    // 2 and 3.
    SetCaptions();
    SetSelectedItem(Items()[0]);
}

Ref<Texture> BackgroundRemovalFiltersList::GetSelectedTexture() {
    const auto item = SelectedItem().As<BackgroundRemovalGalleryItem>();
    return item ? item->Picture() : nullptr;
}

}  // namespace app
