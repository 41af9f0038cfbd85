/*
 * Builds a bar from named panels, which Panel finds or creates on demand, and lays out the row
 * inside "Parts" with BarGroup. UpdateOffsets turns the device's insets into heights, margins and,
 * at the lower edge, a position; it runs on creation, on each change of resolution and after
 * PutAtBottom or SetOffsets. isAtBottom_ steers both UpdateOffsets and SetGround, so it has to be
 * set before either runs.
 */
#include "app/ui/toolbars/Toolbar.h"

#include <algorithm>

#include "document/core/Device.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

namespace {

// Three parts in a row: the first and the last keep to their ends, the one between stands in the middle of the whole as
// long as there is room for that.
class BarGroup final : public LayoutGroup {
    // Along the row the widths add up, across it the tallest part counts: parts of 40, 120 and 60
    // want a width of 220.
    Wanted Measure(int axis) const override {
        Wanted all;
        for (const Rectangle* part : Arranged()) {
            const float wanted = part->WantedAlong(axis).preferred;
            all.preferred = axis == 0 ? all.preferred + wanted : std::max(all.preferred, wanted);
        }
        return all;
    }

    // Room goes to the last part first, then to the first, and the middle gets what remains, so
    // the bounds of the clamp can't cross. In a width of 400 with parts of 180, 100 and 50, the
    // centred middle would start at 150; the range 180 to 250 moves it to 180.
    void Arrange(int axis) override {
        const auto parts = Arranged();
        const float size = Area().Size()[axis];
        if (axis == 1)
            for (Rectangle* part : parts) Place(*part, axis, 0, size);
        if (axis == 1 || parts.size() != 3) return;
        const float last = std::min(size, parts[2]->WantedAlong(0).preferred),
                    first = std::min(size - last, parts[0]->WantedAlong(0).preferred),
                    middle = std::min(size - first - last, parts[1]->WantedAlong(0).preferred);
        Place(*parts[0], 0, 0, first);
        Place(*parts[1], 0, std::clamp((size - middle) / 2, first, size - last - middle), middle);
        Place(*parts[2], 0, size - last, last);
    }
};

}  // namespace

// Slowly at both ends.
Ref<Sprite> Toolbar::Gradient() {
    // Made on first use and then shared. The pointer is not deleted, so no static destructor
    // releases the sprite when the program ends.
    static auto* sprite = new Ref<Sprite>();
    if (*sprite) return *sprite;
    const auto texture = Make<Texture>(1, 64);
    texture->hasMipmaps = false, texture->wrap = Texture::Wrap::Clamp;
    for (int y = 0; y < 64; ++y) {
        // Runs from 0 in the bottom row to 1 in the top one, so the alpha goes from clear to
        // opaque; a share of 0.25 gives 0.0625 * 2.5, about 0.16.
        const float share = float(y) / 63;
        texture->SetPixel(0, y, Color(1, 1, 1, share * share * (3 - 2 * share)));
    }
    return *sprite = Make<Sprite>(texture);
}

Toolbar& Toolbar::Create(SceneObject& parent, const std::string& name) {
    Ref<SceneObject> object = Templates::Instantiate("Toolbar", &parent);
    // Without a template the bar starts as a bare rectangle, and its panels are created as they
    // are asked for.
    if (!object) object = &Rectangle::Create(name, &parent)->Owner();
    object->SetName(name);
    return *object->Add<Toolbar>();
}

void Toolbar::Created() {
    Component::Created();
    Panel("Parts").GetOrAdd<BarGroup>();
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) { UpdateOffsets(); });
    UpdateOffsets();
}

// Never fails: an unknown name adds a new, empty child, so a mistyped one shows up as an extra
// panel and not as an error.
SceneObject& Toolbar::Panel(const std::string& name) const {
    const auto panel = Owner().Find(name);
    return panel ? *panel : Rectangle::Create(name, &Owner())->Owner();
}

Label* Toolbar::Title() const { return Panel("ViewTitle").Get<Label>(); }

void Toolbar::SetTitle(const std::string& title) {
    if (Label* label = Title()) {
        label->SetText(title);
        label->Owner().SetActive(!title.empty());
    }
}

void Toolbar::SetSubtitle(const std::string& subtitle) {
    SceneObject& middle = Panel("MiddleToolbar");
    Ref<SceneObject> line = middle.Find("ViewSubtitle");
    if (!Title() || (!line && subtitle.empty())) return;
    // The layout group is exchanged only when the second line comes or goes; a mere change of its
    // text skips this. The middle panel must already have a LinearGroup.
    if (!line || subtitle.empty()) {  // the middle is a column while there are two lines, else a row
        middle.Get<LinearGroup>()->Destroy();
        LinearGroup* group =
            line ? static_cast<LinearGroup*>(middle.Add<HorizontalGroup>()) : middle.Add<VerticalGroup>();
        group->SetAlignment(Align::Center), group->SetSpacing(line ? 4 : 0);
    }
    if (subtitle.empty()) return line->Destroy();
    // The copy takes over the title's look, of which size, weight and colour are replaced below.
    // It is switched on explicitly because an empty title is hidden, and its copy would be too.
    if (!line) line = Title()->Owner().Clone(&middle);
    line->SetName("ViewSubtitle"), line->SetActive(true);
    Label& label = *line->Get<Label>();
    label.SetFontSize(13), label.SetWeight(FontWeight::Regular), label.SetColor(Color::Bytes(141, 141, 141));
    label.SetText(subtitle);
}

void Toolbar::SetGround(Ground ground, Color color) {
    auto* image = Panel("Ground").GetOrAdd<Image>();
    image->SetEnabled(ground != Ground::None);
    image->SetColor(color);
    image->SetSprite(ground == Ground::Gradient ? Gradient() : nullptr);
    // It reaches further than the buttons, so that it fades out softly; at the lower edge upwards.
    const float reach = ground == Ground::Gradient ? -kHeight : 0;
    // At the lower edge the ground also fills the gap under the bar: standing 46 above the edge,
    // it reaches down by 46. The half turn below then puts the opaque end of the gradient at the
    // bottom.
    if (isAtBottom_) image->Area().Fill(0, -Rectangle::Of(&Owner())->AnchoredPosition().y, 0, reach);
    else image->Area().Fill(0, reach, 0, 0);
    image->Owner().SetLocalEuler({0, 0, isAtBottom_ ? 180.f : 0.f});
    image->SetCatchesTouches(ground == Ground::Plain);
    Panel("Line").SetActive(ground == Ground::Plain);
}

void Toolbar::PutAtBottom(float extraOffset) {
    isAtBottom_ = true, extraOffset_ = extraOffset;
    SetGround(Ground::None);
    for (const char* panel : {"LeftToolbar", "MiddleToolbar", "RightToolbar"})
        if (auto* row = Panel(panel).Get<HorizontalGroup>()) row->SetSpacing(8);  // each button is a card of its own
    UpdateOffsets();
}

void Toolbar::SetOffsets(bool top, bool sides) {
    usesTop_ = top, usesSides_ = sides;
    UpdateOffsets();
}

void Toolbar::UpdateOffsets() {
    const float top = usesTop_ && !isAtBottom_ ? float(Device::TopOffset()) : 0,
                left = usesSides_ ? float(Device::LeftOffset()) : 0,
                right = usesSides_ ? float(Device::RightOffset()) : 0;
    // The bar grows by the inset while "Parts" is kept out of it: with 47 on top the bar is 103
    // high and the buttons still have 56.
    Panel("Bar").GetOrAdd<LayoutElement>()->SetPreferredHeight(kHeight + top);
    Rectangle::Of(&Panel("Parts"))->Fill(left, 0, right, top);
    if (!isAtBottom_) return;
    Rectangle& area = *Rectangle::Of(&Owner());
    area.SetAnchors({0, 0}, {1, 0});
    area.SetPivot({.5f, 0});
    const float bottom = float(Device::BottomOffset());
    // In landscape the larger distance is enough, in portrait they add up: 12 and 34 give 34 or
    // 46.
    area.SetAnchoredPosition({0, Device::IsLandscape() ? std::max(extraOffset_, bottom) : extraOffset_ + bottom});
}

void Toolbar::Dispose() {
    // The buttons go first, while the objects they sit on still exist.
    for (auto* buttons : Owner().GetAllBelow<ToolbarCanvasController>()) buttons->Dispose();
    Owner().Destroy();
}

}  // namespace app
