/*
 * Draws a data source into the parts of a sheet and owns what it makes for that. Initialize first
 * disposes everything from the previous filling, then sets texts, buttons, description, photos and
 * rows of tiles. The galleries are kept together with their controllers, through which Dispose
 * reaches the list commands. The description is the one part that changes later by itself: a
 * routine unfolds it over several frames after a tap, and Dispose stops that routine.
 */
#include "app/editor/catalog_ui/FurnitureInfoDialogUIController.h"

#include "app/editor/catalog_ui/FurnitureInfoDatasource.h"
#include "app/retail/FurnitureReviews.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/RectTools.h"
#include "app/ui/gallery/TileParts.h"
#include "app/ui/gallery/UISlideShow.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/toolbars/ButtonController.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"
#include "engine/base/Text.h"

namespace app {

namespace {

constexpr int kSide = 20;  // where the sheet's texts begin
constexpr float kPhotoHeight = 220;
constexpr float kFoldedHeight = 75;  // of a long description
constexpr float kUnfoldingRate = 5;  // times the rest of the way, in a second

}  // namespace

FurnitureInfoDialogUIController::FurnitureInfoDialogUIController(SceneObject& sheet) : sheet_(&sheet) {
    Button& more = *sheet.Find("MoreInformation")->Get<Button>();
    // Further taps while the text unfolds are ignored; otherwise two routines would set the same
    // height.
    more.Clicked.Subscribe(more, [this] {
        if (!unfolding_.IsRunning()) unfolding_ = StartRoutine(*sheet_, UnfoldingDescription());
    });
}

void FurnitureInfoDialogUIController::Dispose() {
    // The navigator was made from the dots and the slide show, so it goes before both.
    if (navigator_) std::exchange(navigator_, nullptr)->Dispose();
    if (dots_) dots_->Dispose();
    for (const auto& [gallery, controller] : std::exchange(galleries_, {})) {
        // The controller lets go first, then its command, then the gallery that both served. The
        // member is emptied beforehand, so a second call finds no rows.
        controller->Dispose();
        controller->Command()->Dispose();
        if (gallery) gallery->Dispose();
    }
    for (const auto& button : std::exchange(buttons_, {}))
        if (button) button->Destroy();
    // A routine still running would go on setting the height of a description that belongs to the
    // next variation.
    unfolding_.Stop();
}

void FurnitureInfoDialogUIController::Initialize(const FurnitureInfoDatasource& source) {
    Dispose();
    // The sheet is held weakly; once it is gone there is nothing to fill.
    if (!sheet_) return;
    ShowTexts(source);
    const auto add = source.CreateAddToRoom();
    LoadButton("AddToRoom", "AddToRoomButton", add);
    LoadButton("Buy", "BuyNowButton", source.CreateBuyNowCommand());
    // Shown only with an add button and from the fifth added item on: a count of 4 gives no
    // notice, 5 does.
    const bool tellsOfPoints = add && Settings::AddedFurnitureCount() > 4;
    ShowText(*sheet_, "AddToRoomNotice", tellsOfPoints ? I18n::Translate("#GetNSkills", {"5"}) : "");
    FurnitureReviews::ShowRating(*sheet_->Find("Rating"), source.Rating(), source.RatingCount());
    FurnitureReviews::ShowReviews(*sheet_->Find("Reviews"), source.Reviews());
    // Takes out the blank line after a bold heading: "<b>Care</b>\n\nWipe" becomes
    // "<b>Care</b>\nWipe".
    const std::string description = Replaced(Trimmed(source.DescriptionText()), "</b>\n\n", "</b>\n");
    ShowPart(*sheet_, "Description", !description.empty());
    sheet_->Find("Description")->GetBelow<Label>()->SetMarkup(description);
    // Must follow SetMarkup, since the label's height decides about folding. Without an add button
    // the text is shown whole at once.
    ShowDescription(!add);

    ShowPhotos(source.CreateImageSlidesCommand());
    ShowRow<UITileGallery>("Colors", I18n::Translate("Color"), source.CreateColorItemsCommand(), 0);
    ShowRow<UIResizableTileGallery>("Sizes", I18n::Translate("Size"), source.CreateSizeListCommand(), 8);
    const auto directions = source.CreateDirectionListCommand();
    // A cast of none gives none, so one check covers both a missing list and a list without a
    // caption.
    const auto* named = dynamic_cast<const ICaptionCommand*>(directions.Get());
    ShowRow<UIResizableTileGallery>("Directions", named ? named->Caption().Text() : "", directions, 8);
    ShowRow<UITileGallery>("Similar", I18n::Translate("#FurnitureInfo_MoreCategory", {source.SimilarCategoryName()}),
                           source.CreateSimilarItemsCommand(false), 12);
    ShowRow<UITileGallery>("Series", I18n::Translate("#FurnitureInfo_MoreSeries", {source.SerieName()}),
                           source.CreateSerieItemsCommand(), 12);
    SetPosY(*sheet_->Find("View")->Get<ScrollView>()->Content(), 0);
}

void FurnitureInfoDialogUIController::ShowTexts(const FurnitureInfoDatasource& source) {
    const std::string number = source.ArticleNumber();
    ShowText(*sheet_, "Subtitle", source.Subtitle());
    // Without a number the whole text is empty, so that the words "Article Number:" do not stand
    // alone.
    ShowText(*sheet_, "ArticleNumber", number.empty() ? "" : I18n::Concat({"Article Number", ":", " ", number}));
    ShowText(*sheet_, "Price", FurnitureInfoDatasource::GetUIPriceText(source.PriceText()));
    ShowText(*sheet_, "Stock", source.IsInStock() ? I18n::Translate("#InStock") : "");
    ShowText(*sheet_, "ShippingPrice", source.ShippingPrice());
    ShowText(*sheet_, "DeliveryHint", source.DeliveryHint());
    ShowPart(*sheet_, "Delivery", !source.ShippingPrice().empty() || !source.DeliveryHint().empty());
    ShowPicture(*sheet_, "BrandLogo", source.BrandTexture());
}

void FurnitureInfoDialogUIController::LoadButton(const char* part, const char* button, const Ref<Command>& command) {
    ShowPart(*sheet_, part, bool(command));
    // The controller is kept so that Dispose can destroy it. The reference is weak, as it may be
    // gone before that.
    if (command) buttons_.push_back(ButtonController::Create(*sheet_->Find(button), command));
}

Routine FurnitureInfoDialogUIController::UnfoldingDescription() {
    const Ref<SceneObject> description = sheet_->Find("Description");
    const float whole =
        description->GetBelow<Label>()->PreferredHeight(Rectangle::Of(sheet_.Get())->Width() - 2 * kSide);
    // Each frame goes a share of what is left, so the motion slows towards the end. From 75 to 175
    // with frames of 0.02 s the share is 0.1: 85, then 94. The share is capped at 1, so a long
    // frame cannot overshoot. As the rest never quite reaches zero, the loop ends within 1 of the
    // goal.
    for (float height = kFoldedHeight; whole - height > 1; co_await NextFrame()) {
        height += (whole - height) * std::min(1.f, kUnfoldingRate * Frame::Time());
        description->GetBelow<LayoutElement>()->SetPreferredHeight(height);
    }
    // Frees the height again, so that the label's own size counts, and hides the button.
    ShowDescription(true);
}

void FurnitureInfoDialogUIController::ShowDescription(bool isExpanded) {
    SceneObject& description = *sheet_->Find("Description");
    const float width = Rectangle::Of(sheet_.Get())->Width() - 2 * kSide;
    // A text of exactly 75 is not folded; only a taller one gets the button.
    const bool isFolded = !isExpanded && description.GetBelow<Label>()->PreferredHeight(width) > kFoldedHeight;
    description.GetBelow<LayoutElement>()->SetPreferredHeight(isFolded ? kFoldedHeight : LayoutElement::kUnset);
    ShowPart(*sheet_, "MoreInformation", isFolded);
}

template <class Gallery>
void FurnitureInfoDialogUIController::ShowRow(const char* name, const std::string& title, const Ref<ListCommand>& list,
                                              int cellMargin) {
    SceneObject& section = *sheet_->Find(name);
    if (list) list->Shown();
    const bool isShown = list && list->Visible() && !list->Items().empty();
    section.SetActive(isShown);
    // A list that is not shown never gets into galleries_, where Dispose would find it, so it is
    // disposed here.
    if (!isShown) return list ? list->Dispose() : void();
    ShowText(section, "Header", title);
    ShowText(section, "Count", I18n::Translate("#ItemsCount", {ToText(list->Items().size())}));
    list->SetRowsPattern({{1}});
    list->SetRowsPadding(0), list->SetCellMargin(cellMargin);
    // Tiles without a margin begin at 10, the others at 20 in line with the texts.
    list->SetStartPadding(cellMargin == 0 ? kSide / 2 : kSide), list->SetEndPadding(kSide);
    auto* gallery = UIGalleryBase::Create<Gallery>(*section.Find("Gallery"),
                                                   {.isVertical = false, .scrolls = list->Items().size() > 1});
    // From here on the list belongs to this entry and is disposed through its controller.
    galleries_.push_back({gallery, Make<GalleryController>(*gallery, list)});
}

void FurnitureInfoDialogUIController::ShowPhotos(const Ref<ListCommand>& slides) {
    ShowPart(*sheet_, "Photos", bool(slides));
    if (!slides) return;
    // At most a third of the screen's height: 200 on a screen of 600, but 220 on one of 900.
    sheet_->Find("Photos")->Get<LayoutElement>()->SetPreferredHeight(
        std::min(kPhotoHeight, GuiUtils::ScreenSize().y / 3));
    auto* show = UIGalleryBase::Create<UISlideShow>(*sheet_->Find("Slides"));
    show->isScrollDisabled = slides->Items().size() == 1;
    galleries_.push_back({show, Make<GalleryController>(*show, slides)});
    // A single photo neither scrolls nor needs dots.
    if (show->isScrollDisabled) return;
    dots_ = UIGalleryBase::Create<UITileGallery>(*sheet_->Find("Navigator"), {.isVertical = false});
    navigator_ = Make<SlidesNavigatorController>(*dots_, *show, true);
}

}  // namespace app
