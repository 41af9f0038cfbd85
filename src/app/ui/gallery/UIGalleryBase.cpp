/*
 * Shows a long list through a small, moving set of cells. New contents or a new size lead to a
 * layout: the derived class places the items, search tables are built from their places, and cells
 * are made or destroyed to suit the scroll position. The step at the end of a frame notices
 * scrolling and resizing, refreshes the cells and raises the events for progress and for the next
 * page. Taps come from the cells' buttons, may wait for a second tap, and end in the selection
 * event. Keys of the cell map must remain valid indices of the contents, so cells are cleared
 * before a list that doesn't continue the old one replaces it.
 */
#include "app/ui/gallery/UIGalleryBase.h"

#include <algorithm>

#include "app/ui/toolbars/ButtonController.h"
#include "document/core/Device.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

constexpr float kDoubleTap = 0.32f;  // seconds between its taps

// Fingers scroll without it; a mouse has to catch it.
void WidenForMouse(SceneObject& bar) {
    constexpr float kCaught = 14, kSeen = 7;
    // An upright bar is widened in x, a flat one in y.
    const int across = bar.Get<ScrollBar>()->GetDirection() >= Direction::BottomToTop ? 0 : 1;
    const auto widen = [across](Rectangle& part, float width) {
        Vec2 size = part.SizeDelta();
        size[across] = width;
        part.SetSizeDelta(size);
    };
    SceneObject& line = *bar.Find("Line");
    widen(*Rectangle::Of(&bar), kCaught);
    widen(*Rectangle::Of(&line), kSeen);
    line.Get<Image>()->SetCornerRadius(kSeen / 2);
}

}  // namespace

// ---- Form ----

SceneObject& UIGalleryBase::Instantiate(SceneObject& parent) {
    const auto object = Templates::Instantiate("zelGallery", &parent);
    object->SetAsFirstSibling();
    auto* scroll = object->Add<ScrollView>();
    scroll->SetContent(PartBelow<Rectangle>("Content"));
    scroll->SetViewport(PartBelow<Rectangle>("View"));
    // Now: later, a cell may hold a gallery with bars of the same names.
    scroll->SetVerticalBar(object->Find("Bar")->Get<ScrollBar>());
    scroll->SetHorizontalBar(object->Find("BarBelow")->Get<ScrollBar>());
    if (document::Device::IsDesktop())
        for (const char* bar : {"Bar", "BarBelow"}) WidenForMouse(*object->Find(bar));
    return *object;
}

void UIGalleryBase::SetForm(const GalleryForm& form) {
    form_ = form;
    Area().Fill(0, 0, 0, form.top);
    Scroll().SetAxes(form.scrolls && !form.isVertical, form.scrolls && form.isVertical);
    LayOut();
}

void UIGalleryBase::Dispose() {
    // Taken out first, so that nothing after `Destroy` reads a member of this object.
    const Ref<ToolbarButton> button = std::exchange(emptyItemsButton, nullptr);
    Owner().Destroy();
    if (button && button->GetCommand()) button->GetCommand()->Dispose();
}

void UIGalleryBase::Destroyed() {
    // The items outlive the gallery, so they are unloaded here while the contents can still be
    // reached by index.
    Clear();
    CanvasPart::Destroyed();
}

// ---- Items ----

void UIGalleryBase::SetContents(ItemList items) {
    const bool hasOtherCount = items.size() != contents_.size();
    // True unless the old list is the beginning of the new one: from [a, b] to [a, b, c] the cells
    // stay, to [a] or [a, c] they go. This has to come before the assignment, because unloading
    // looks the items up in the old list.
    if (std::ranges::mismatch(contents_, items).in1 != contents_.end()) Clear();
    contents_ = std::move(items);
    ShowEmptyState();
    LayOut();
    // An equal count raises nothing here, so a listener that answers with a list of the same
    // length starts no loop.
    if (hasOtherCount) CheckEnd();
}

void UIGalleryBase::Refresh() {
    Clear();
    LayOut();
}

void UIGalleryBase::SetSelectionIndex(int index) {
    SelectionChange.Raise(std::exchange(selectionIndex_, index), index);
}

std::vector<UIGalleryBase::VisibleItem> UIGalleryBase::VisibleItems() const {
    std::vector<VisibleItem> visible;
    const float from = ScrollPos(), to = from + ViewLength();
    const auto [first, last] = Between(from, to);
    for (int i = first; i < last; i++) {
        const auto& item = contents_[size_t(i)];
        // The range only bounds the candidates. Where items lie side by side or differ in length,
        // some inside it can still be out of view; one that just touches an edge doesn't count.
        if (StartOf(*item) + LengthOf(*item) <= from || StartOf(*item) >= to) continue;
        Rect place = item->rect;
        (form_.isVertical ? place.y : place.x) -= from;
        visible.push_back({item, i, place});
    }
    return visible;
}

void UIGalleryBase::LayOut() {
    Layout::Now();
    // Read before the content is resized and set again below, where it is clamped to the new
    // length.
    const float position = ScrollPos();
    measuredSize_ = Area().Size();
    length_ = contents_.empty() ? 0 : PlaceItems();

    const size_t count = contents_.size();
    reached_.resize(count), ahead_.resize(count);
    longest_ = 0;
    for (size_t i = 0; i < count; i++) {
        const GalleryItem& item = *contents_[i];
        longest_ = std::max(longest_, LengthOf(item));
        // A running maximum here and a running minimum from the end below keep both tables sorted,
        // even if the items' places are not. Items at 0–100, 0–40, 50–90 and 110–150 give 100,
        // 100, 100, 150 and 0, 0, 50, 110, so `Between` can search them by halves.
        reached_[i] = std::max(i ? reached_[i - 1] : 0, StartOf(item) + LengthOf(item));
    }
    for (size_t i = count; i-- > 0;)
        ahead_[i] = std::min(i + 1 < count ? ahead_[i + 1] : length_, StartOf(*contents_[i]));

    const bool isFilled = length_ > ViewLength();
    // Applies to flat galleries: the content hangs at the middle, the right or the left edge.
    const float side = centersFewItems && !isFilled ? 0.5f : Area().IsMirrored() ? 1 : 0;
    Rectangle& content = ContentRect();
    if (form_.isVertical) content.SetAnchors({0, 1}, {1, 1}), content.SetPivot({0.5f, 1});
    else content.SetAnchors({side, 0}, {side, 1}), content.SetPivot({side, 0.5f});
    content.SetSizeDelta(form_.isVertical ? Vec2(0, length_) : Vec2(length_, 0));
    for (ScrollBar* bar : Owner().GetAllBelow<ScrollBar>()) {
        // Bars deeper down belong to galleries inside cells and are left alone.
        if (bar->Owner().Parent() != &Owner()) continue;
        const bool isUpright = bar->GetDirection() >= Direction::BottomToTop;
        bar->Owner().SetActive(form_.hasHandle && form_.scrolls && isFilled && isUpright == form_.isVertical);
        if (isUpright == form_.isVertical) handle_ = bar->Owner().Get<TransparencyGroup>();
    }
    SetScrollPos(position);
    // Cells that were kept hold their old places until now; `Populate` then drops those that are
    // too far away.
    for (const auto& [index, cell] : cells_)
        if (cell) PlaceCell(*cell, contents_[size_t(index)]->rect);
    Populate();
}

// ---- Scrolling ----

float UIGalleryBase::ScrollPos() const {
    const Vec2 position = ContentRect().AnchoredPosition();
    // Upright content moves up by a positive y, flat content left by a negative x, mirrored
    // content right by a positive one. A pull beyond the beginning counts as 0.
    return std::max(0.f, form_.isVertical || Area().IsMirrored() ? position[Axis()] : -position.x);
}

void UIGalleryBase::SetScrollPos(float position) {
    // A length of 500 in a view of 300 allows 0 to 200; content shorter than the view stays at 0.
    position = std::clamp(position, 0.f, std::max(0.f, length_ - ViewLength()));
    ContentRect().SetAnchoredPosition(form_.isVertical      ? Vec2(0, position)
                                      : Area().IsMirrored() ? Vec2(position, 0)
                                                            : Vec2(-position, 0));
}

void UIGalleryBase::LateStep() {
    if (Area().Size() != measuredSize_) {
        // The screen was turned, or a panel grew: what stood at the beginning of the view stays there.
        const auto visible = VisibleItems();
        // If the first visible item starts at 400 and the view at 430, 30 is kept; should the item
        // start at 600 after the layout, the view goes to 630. At the very beginning nothing is
        // restored, so the start padding stays in view.
        const float before = ScrollPos(), into = visible.empty() ? 0 : before - StartOf(*visible[0].item);
        LayOut();
        if (!visible.empty() && before > 0) SetScrollPos(StartOf(*visible[0].item) + into);
    }
    const bool isMoving = glm::length(Scroll().Velocity()) >= 1;
    const float position = ScrollPos(), step = position - lastPosition_;
    lastPosition_ = position;
    if (position != populatedAt_) Populate();  // new items and a choice among them may have taken it there and back
    // Goes through a copy, since the items' callbacks could change the cells; for the same reason
    // the index is checked again.
    for (const auto& [index, cell] : std::map(cells_)) {
        const Ref<GalleryItem> item = index < int(contents_.size()) ? contents_[size_t(index)] : nullptr;
        if (!item) continue;
        // Told only when movement starts or stops. Cells made in between learn of it in
        // `LoadCell`.
        if (isMoving != isMoving_) item->SuspendTransition(isMoving);
        if (step != 0) item->OnScrollGallery(form_.isVertical ? Vec2(0, step) : Vec2(step, 0), Scroll().Sensitivity());
    }
    isMoving_ = isMoving;
    FadeHandle();
    if (step == 0) return;
    lastMove_ = Frame::Now();
    CheckEnd();
    ScrollProgress.Raise();
}

void UIGalleryBase::FadeHandle() {
    if (!handle_) return;
    // Fingers need no handle: it only tells where one is.
    const bool isSeen = document::Device::IsDesktop() || Frame::Now() - lastMove_ < 0.7;
    // Appears within an eighth of a second and fades within a quarter, whatever the frame rate.
    const float alpha = handle_->Alpha() + (isSeen ? 8 : -4) * Frame::Time();
    handle_->SetAlpha(std::clamp(alpha, 0.f, 1.f));
}

void UIGalleryBase::CheckEnd() {
    // With the default factor of 2 the next page is asked for once less than 1800 units remain
    // behind the view; a short list meets this at once.
    if (length_ - (ScrollPos() + ViewLength()) < VisibilityFactor() * 600 + 600) ScrollToNewItems.Raise();
}

// ---- Cells ----

std::pair<int, int> UIGalleryBase::Between(float from, float to) const {
    // First comes the first index up to which something reaches beyond `from`, then the first from
    // which nothing begins before `to`.
    return {int(std::ranges::upper_bound(reached_, from) - reached_.begin()),
            int(std::ranges::lower_bound(ahead_, to) - ahead_.begin())};
}

bool UIGalleryBase::IsNear(const GalleryItem& item, float position) const {
    const float start = StartOf(item) - position, length = LengthOf(item);
    // A view without length gets no cells. With the default reach of 2 and 4, an item 100 long in
    // a view of 600 is near while it starts between -200 and 1000, both excluded.
    return ViewLength() > 0 && start > -length * CellReach().before &&
           start < ViewLength() + length * CellReach().behind;
}

void UIGalleryBase::Populate() {
    const float position = populatedAt_ = ScrollPos();
    // Collected first, because unloading erases from the map that is being walked.
    std::vector<int> gone;
    for (const auto& [index, cell] : cells_)
        if (!KeepsCells() && !IsNear(*contents_[size_t(index)], position)) gone.push_back(index);
    for (const int index : gone) UnloadCell(index);
    // The reach is counted in each item's own length, so the search is widened by the longest one
    // and `IsNear` then decides exactly.
    const auto [first, last] =
        Between(position - longest_ * CellReach().before, position + ViewLength() + longest_ * CellReach().behind);
    for (int i = first; i < std::min(last, int(contents_.size())); i++)
        if (!cells_.contains(i) && IsNear(*contents_[size_t(i)], position)) LoadCell(i);
}

void UIGalleryBase::LoadCell(int index) {
    const Ref<GalleryItem> item = contents_[size_t(index)];
    Rectangle* cell = CreateGalleryItemInstance(index);
    // A missing template is entered as null: the item is still loaded and isn't tried again at
    // every step. The cell is placed before `Load`, so the item finds it at its final size.
    cells_[index] = cell;
    if (cell) PlaceCell(*cell, item->rect);
    item->Load(cell);
    if (isMoving_) item->SuspendTransition(true);
}

void UIGalleryBase::UnloadCell(int index) {
    const Ref<Rectangle> cell = cells_[index];
    // The entry goes first, while the local reference keeps hold of the cell; the item is unloaded
    // after its cell was destroyed.
    cells_.erase(index);
    if (cell) cell->Owner().Destroy();
    contents_[size_t(index)]->Unload();
}

void UIGalleryBase::Clear() {
    while (!cells_.empty()) UnloadCell(cells_.begin()->first);
}

Rectangle* UIGalleryBase::CreateGalleryItemInstance(int index) {
    const GalleryItem& item = *contents_[size_t(index)];
    const std::string name = item.ItemTemplateName();
    const auto object = Templates::Instantiate(name.empty() ? "zelSquareButton" : name, &ContentRect().Owner());
    if (!object) return nullptr;
    const std::string clone = "(Clone)";
    // The ending is cut off and the caption's name or the index added: "zelSquareButton(Clone)"
    // without a caption at index 3 becomes "zelSquareButton 3".
    object->SetName(object->Name().substr(0, object->Name().size() - clone.size()) + " " +
                    (item.caption.IsEmpty() ? std::to_string(index) : item.caption.Name()));
    if (auto* button = object->GetBelow<Button>())
        button->Clicked.Subscribe(*button, [this, index] { tapSupport ? Tapped(index) : OnClickListener(index); });
    return Rectangle::Of(object.Get());
}

void UIGalleryBase::PlaceCell(Rectangle& cell, const Rect& place) const {
    const float side = Area().IsMirrored() ? 1 : 0;
    cell.SetAnchors({side, 1}, {side, 1});
    cell.SetPivot({side, 1});
    cell.SetSizeDelta(place.Size());
    // Places count y downwards, the canvas upwards; in a mirrored gallery x counts from the right
    // edge.
    cell.SetAnchoredPosition({side ? -place.x : place.x, -place.y});
}

void UIGalleryBase::Tapped(int index) {
    choosing_.Stop();  // nothing is chosen yet when the second tap of two comes
    // After a tap at 0 s the choice falls at 0.32 s. A second one at 0.2 s has just stopped it,
    // and further taps on this item are ignored until 1.32 s. A tap on another item replaces the
    // waiting one.
    if (index == tapped_ && Frame::Now() - lastTap_ < kDoubleTap + 1) return;
    tapped_ = index, lastTap_ = Frame::Now();
    choosing_ = StartRoutine(*this, ChooseLater(this, index));
}

void UIGalleryBase::Choose(const GalleryItem& item) {
    const auto found = std::ranges::find(contents_, &item, &Ref<GalleryItem>::Get);
    if (found == contents_.end()) return;
    choosing_.Stop();
    // Noted like a tap, so one that follows right away on the same item doesn't choose it again.
    tapped_ = int(found - contents_.begin()), lastTap_ = Frame::Now();
    OnClickListener(tapped_);
}

Routine UIGalleryBase::ChooseLater(WeakRef<UIGalleryBase> gallery, int index) {
    co_await Seconds(kDoubleTap);
    // The gallery may have gone or its list become shorter during the wait.
    if (gallery && index < int(gallery->contents_.size())) gallery->OnClickListener(index);
}

// ---- Nothing to show ----

void UIGalleryBase::ShowEmptyState() {
    const auto show = [&](const char* part, const std::string& text) -> Label* {
        const auto object = Owner().Find(part);
        if (!object) return nullptr;
        // A part without text is hidden even when the gallery is empty, and then no label is
        // returned.
        const bool isShown = contents_.empty() && !text.empty();
        object->SetActive(isShown);
        Label* label = isShown ? object->GetBelow<Label>() : nullptr;
        if (label) label->SetText(text);
        return label;
    };
    if (Label* title = show("EmptyItemsTitle", emptyItemsTitle))
        title->SetWeight(emptyItemsMessage.empty() ? FontWeight::Regular : FontWeight::Semibold);
    show("EmptyItemsMessage", emptyItemsMessage);
    // Removed at each change of contents, so an old button neither remains over items nor stands
    // beside a new one.
    if (emptyButton_) emptyButton_->Owner().Destroy();
    const auto container = emptyItemsButton && contents_.empty() ? Owner().Find("EmptyContainer") : nullptr;
    if (container) emptyButton_ = ButtonController::Create(*container, emptyItemsButton, true);
}

}  // namespace app
