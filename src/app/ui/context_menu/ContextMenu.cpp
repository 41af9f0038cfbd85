/*
 * Places a menu of command buttons on the screen beside an object. Show() tries the main buttons
 * as a ring, at several widths, and falls back to one bar when no ring fits; the row of further
 * buttons comes last. A list of covered rectangles passes through these steps, so that later parts
 * can avoid earlier ones. buttons_ holds the main buttons until Dispose(), while SetForm() sets
 * them up in the panel anew when the form changes. Places are in interface units with y down until
 * Put() turns them into the canvas's y up.
 */
#include "app/ui/context_menu/ContextMenu.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "document/core/AppSettingsController.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace ContextToolbarPositioning;

namespace {

bool HasCaptions() { return AppSettingsController::AppSettingsData().showContextToolbarCaptions; }
bool IsVisible(const Ref<ToolbarButton>& button) { return button->GetCommand() && button->GetCommand()->Visible(); }

Rect Grown(const Rect& area, float by) { return {area.x - by, area.y - by, area.width + 2 * by, area.height + 2 * by}; }

bool IsWithin(const Rect& area, const Rect& outer) {
    return area.x >= outer.x && area.y >= outer.y && area.Right() <= outer.Right() && area.Top() <= outer.Top();
}

// Tries first to keep clear of the texts as well. That place is taken when it overlaps none of the
// listed areas and its centre is at most 150 from the wanted one, or its edge less than 60 from
// the object. Else the texts are ignored, and if a ground then still pushes the place more than
// 150 away, so is the ground.
Rect Placed(const Rect& wanted, const ContextMenu::Target& target, const std::vector<Rect>& taken) {
    constexpr float kFar = 150, kClose = 60;
    const auto isFar = [&](const Rect& place) { return glm::distance(place.Center(), wanted.Center()) > kFar; };
    // Also on its other side.
    const auto isAtObject = [&](const Rect& place) {
        // The gap between two rectangles: centres 100 apart in x, with widths of 60 and 80, leave
        // 100 - 70 = 30. An axis on which they overlap counts 0.
        const Vec2 apart = glm::abs(place.Center() - target.object.Center());
        return glm::length(glm::max(apart - (place.Size() + target.object.Size()) / 2.f, Vec2(0))) < kClose;
    };
    std::vector<Rect> all = taken;
    all.insert(all.end(), target.texts.begin(), target.texts.end());
    const Rect clear = KeepClear(wanted, target.isGround ? Rect() : target.object, all);
    const bool isClear = std::ranges::none_of(all, [&](const Rect& each) { return each.Overlaps(clear); });
    if (!target.texts.empty() && isClear && (!isFar(clear) || isAtObject(clear))) return clear;
    const Rect beside = KeepClear(wanted, target.object, taken);
    return target.isGround && isFar(beside) ? KeepClear(wanted, {}, taken) : beside;
}

// From its parent's upper left corner.
void Put(SceneObject& element, const Rect& place) {
    Rectangle& area = *Rectangle::Of(&element);
    area.SetAnchors({0, 1}, {0, 1});
    area.SetPivot({0, 1});
    area.SetSizeDelta(place.Size());
    // An anchored position has y up from the upper left corner, so a y of 40 becomes -40.
    area.SetAnchoredPosition({std::round(place.x), -std::round(place.y)});
}

// As large as its buttons want; on a narrow screen they move together.
Vec2 SizeOf(SceneObject& card) {
    return glm::min(glm::ceil(Layout::PreferredSize(*Rectangle::Of(&card))), SafeScreen().Size());
}

}  // namespace

// Screen pixels have y up, so the top edge gives the new y: with a screen height of 1000, a scale
// of 2 and a rectangle at y 300 that is 100 high, it is (1000 - 400) / 2 = 300.
Rect ContextMenu::PlaceOf(const SceneObject& element) {
    const Rect pixels = Rectangle::Of(&element)->ScreenRect();
    const float scale = Canvas::Scale();
    return {pixels.x / scale, (float(Device::Height()) - pixels.Top()) / scale, pixels.width / scale,
            pixels.height / scale};
}

void ContextMenu::Init() {
    panel_ = Templates::Instantiate("ContextToolbar", &Canvas::PopupLayer().Owner());
    panel_->SetName("ContextToolbar");
    row_ = Templates::Instantiate("ContextHorizontalToolbar", &Canvas::ToolbarLayer().Owner());
    row_->SetName("ContextHorizontalToolbar");
    Hide();
}

void ContextMenu::Dispose() {
    // The list is emptied before its buttons are disposed of, so a second call finds none.
    for (const ButtonInfo& info : std::exchange(buttons_, {})) info.button->Dispose();
    if (row_) ToolbarCanvasController::Create(*row_).Dispose(), row_->Destroy();
    if (panel_) panel_->Destroy();
}

// ---- Buttons ----

void ContextMenu::AddButton(Ref<ToolbarButton> button, HorizontalAlign align, VerticalAlign vAlign,
                            std::optional<bool> showCaption) {
    const bool isRed = align == HorizontalAlign::Left && vAlign == VerticalAlign::Bottom;
    if (!showCaption.value_or(HasCaptions())) button->caption = {};
    if (isRed) button->color = Colors::kDanger;
    button->iconColor = isRed ? Colors::kDanger : Colors::kIcon;
    const std::string barTemplate = std::string(isRed ? "Buttons/ContextMenuRedButton" : "Buttons/ContextMenuButton") +
                                    (button->caption.IsEmpty() ? "" : "WithCaption");
    buttons_.push_back({std::move(button), align, vAlign, barTemplate});
    // Makes the next SetForm() rebuild the panel; with an unchanged form the new button would not
    // get into it.
    form_ = Form::None;
}

void ContextMenu::AddToolbarButton(Ref<ToolbarButton> button) {
    auto& row = ToolbarCanvasController::Create(*row_);
    for (const auto& other : std::vector(row.ToolbarButtons()))
        if (other->caption == button->caption && ClassName(other->GetCommand()) == ClassName(button->GetCommand()))
            row.RemoveButton(other);
    button->SetItemTemplateName("Buttons/ContextMenuToolbarButton");
    row.AddButton(std::move(button));
}

bool ContextMenu::HasButtons() const {
    return std::ranges::any_of(buttons_, IsVisible, &ButtonInfo::button) ||
           std::ranges::any_of(ToolbarCanvasController::Create(*row_).ToolbarButtons(), IsVisible);
}

void ContextMenu::SetForm(Form form) {
    if (std::exchange(form_, form) != form) {
        ToolbarCanvasController::Create(*panel_).Dispose(false);
        // A group left from a bar would arrange the ring's buttons; ArrangeBar() adds one where it
        // is needed.
        if (auto* group = panel_->Get<LinearGroup>()) group->Destroy();
        for (const ButtonInfo& info : buttons_) {
            info.button->SetItemTemplateName(form == Form::Bar ? info.barTemplate : "Buttons/ContextMenuRingButton");
            ToolbarCanvasController::Create(*panel_).AddButton(info.button);
        }
        // The buttons were set up anew, so a running pause is applied again for the time left:
        // until 12.5 at 12.2 leaves 0.3 seconds.
        SuspendInteraction(float(suspendedUntil_ - Frame::Now()));
    }
    ToolbarCanvasController::Create(*panel_).Step();
    // The shared background belongs to the bar; in a ring the buttons stand apart.
    panel_->Get<Image>()->SetEnabled(form == Form::Bar &&
                                     std::ranges::any_of(buttons_, IsVisible, &ButtonInfo::button));
}

void ContextMenu::SuspendInteraction(float seconds) {
    suspendedUntil_ = Frame::Now() + double(seconds);
    for (SceneObject* part : {panel_.Get(), row_.Get()})
        ToolbarCanvasController::Create(*part).SuspendInteraction(seconds);
}

// ---- Places ----

void ContextMenu::Show(const Target& target, const std::vector<Rect>& taken) {
    auto& rowButtons = ToolbarCanvasController::Create(*row_);
    const bool hasRow = std::ranges::any_of(rowButtons.ToolbarButtons(), IsVisible);
    panel_->SetActive(true);
    row_->SetActive(hasRow);
    rowButtons.Step();
    const Vec2 row = hasRow ? SizeOf(*row_) : Vec2(0);

    // A copy that the main buttons add to, so that the row, placed last, avoids them too.
    std::vector<Rect> covered = taken;
    auto rowPlace = target.ring ? PlaceRing(target, row, covered) : std::nullopt;
    if (!rowPlace) rowPlace = PlaceBar(target, row, covered);
    if (hasRow) Put(*row_, Placed(*rowPlace, target, covered));
}

void ContextMenu::Hide() {
    if (panel_) panel_->SetActive(false);
    if (row_) row_->SetActive(false);
}

bool ContextMenu::Covers(Vec2 pixels) const {
    return std::ranges::any_of(EventSystem::HitsAt(pixels), [this](const PointerHit& hit) {
        return hit.object->IsBelow(*panel_) || hit.object->IsBelow(*row_);
    });
}

std::optional<Rect> ContextMenu::PlaceRing(const Target& target, Vec2 row, std::vector<Rect>& taken) {
    SetForm(Form::Ring);
    // With the panel at the corner and without size, the buttons below it can be placed in screen
    // coordinates.
    Put(*panel_, {});
    const Rect ring = RingRect(*target.ring);
    const bool isEllipse = IsEllipse(ring.Size());
    // As near as there is room: long names and the object's handles need a wider ring.
    std::vector<Rect> rings;
    if (const auto bare = target.ringWithoutMarkers; bare && !isEllipse && std::min(ring.width, ring.height) > 60) {
        // The bare ring gets the same extra room: a ring 120 wide for a target of 100 turns a bare
        // 80 into 100. The least is 50.
        const Vec2 size = glm::max(Vec2(50), ring.Size() + bare->Size() - target.ring->Size());
        const Rect close{ring.x + bare->x - target.ring->x, ring.y + bare->y - target.ring->y, size.x, size.y};
        rings = {close, Grown(close, 4), Grown(close, 8)};
    }
    rings.insert(rings.end(), {ring, Grown(ring, 4), Grown(ring, 8)});

    for (const Rect& around : rings) {
        // Each attempt works on its own copy, so a ring that fails leaves the caller's list as it
        // was.
        std::vector<Rect> seen = taken;
        bool fits = true;
        for (const auto& [button, align, vAlign, barTemplate] : buttons_) {
            if (!IsVisible(button)) continue;
            SceneObject& object = button->ItemTemplate()->Owner();
            const Vec2 size = button->ItemTemplate()->Size();
            Put(object, isEllipse ? PositionToEllipse(align, vAlign, around, size)
                                  : PositionToCorners(align, vAlign, around, size, HasCaptions()));
            object.Find("Text Bg")->SetActive(!button->caption.IsEmpty());
            // Laid out at once, or PlaceOf() below could measure the places from before.
            Layout::Now(*button->ItemTemplate());
            // Parts added from here on belong to the same button and may overlap each other.
            const size_t others = seen.size();
            for (const char* name : {"Background", "Text Bg"}) {
                const auto part = object.Find(name);
                if (!part->IsActive()) continue;
                const Rect place = Grown(PlaceOf(*part), -2);  // their corners are round
                // Shrunk by 2 and then by 3, a part may reach up to 5 units into the object.
                fits = fits && IsWithin(place, SafeScreen()) && !Grown(place, -3).Overlaps(target.object) &&
                       std::none_of(seen.begin(), seen.begin() + ptrdiff_t(others),
                                    [&](const Rect& other) { return other.Overlaps(place); });
                seen.push_back(place);
            }
        }
        if (!fits) continue;
        taken = std::move(seen);
        return PositionRowAtRing(row, around, HasCaptions());
    }
    return {};
}

Vec2 ContextMenu::ArrangeBar(bool isHorizontal) {
    auto* group = panel_->Get<LinearGroup>();
    if (!group || isHorizontal != bool(dynamic_cast<HorizontalGroup*>(group))) {
        if (group) group->Destroy();
        group = isHorizontal ? static_cast<LinearGroup*>(panel_->Add<HorizontalGroup>()) : panel_->Add<VerticalGroup>();
        group->SetPadding({4, 4, 4, 4});
        group->SetExpand(true, true);
    }
    return glm::ceil(Layout::PreferredSize(*Rectangle::Of(panel_.Get())));
}

Rect ContextMenu::PlaceBar(const Target& target, Vec2 row, std::vector<Rect>& taken) {
    SetForm(Form::Bar);
    const float turn = std::abs(target.angle);
    // Both limits count as lying: 45 and -135 do, while 44 and 170 stand upright.
    bool isHorizontal = turn >= 45 && turn <= 135;
    Vec2 size = ArrangeBar(isHorizontal);
    // Too long for this side of the screen, it lies along the other one.
    if (const int axis = isHorizontal ? 0 : 1; size[axis] > SafeScreen().Size()[axis])
        size = glm::min(ArrangeBar(isHorizontal = !isHorizontal), SafeScreen().Size());

    // The side comes from the angle even when the bar was turned for lack of room: one meant to
    // lie at 90 then stands as it would at 180.
    const Rect bar = Placed(isHorizontal ? PositionHorizontally(size, target.object, target.angle < 0, target.isClose)
                                         : PositionVertically(size, target.object, turn < 45, HasCaptions()),
                            target, taken);
    Put(*panel_, bar);
    taken.push_back(bar);
    if (!isHorizontal) return PositionRowAtScreenBottom(row);
    const bool isOnGround = target.isGround && bar.Overlaps(target.object);
    // A smaller y is higher up, so this tells the row whether the bar is above the object; a bar
    // standing on a ground doesn't count as above.
    return PositionRowAtBar(row, bar, bar.Center().y < target.object.Center().y && !isOnGround);
}

}  // namespace app
