#include "app/gallery/filters/RoomSizeSliderController.h"

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/ui/GuiUtils.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Distance.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

RoomFilterInfo& Filter() { return RoomBuilderState::Current().Filter(); }
float UsualMaximum() { return RoomBuilderState::Current().RoomType().MaxAreaSizeUI(); }

std::string Rounded(float area) {
    return ToFixedText(area * (GuiUtils::UseInches() ? Distance::FeetPerMeter * Distance::FeetPerMeter : 1), 0);
}

// `share`: where along the track. `side`: which part of the text stands there, 0 its beginning and 1 its end.
void Show(SceneObject& label, const std::string& text, float share, float side) {
    label.Get<Label>()->SetText(text);
    if (Templates::IsMirrored()) share = 1 - share, side = 1 - side;
    Rectangle& area = *Rectangle::Of(&label);
    area.SetAnchors({share, .5f}, {share, .5f});
    area.SetPivot({side, .5f});
    area.SetAnchoredPosition({0, 0});
}

}  // namespace

RoomSizeSliderController& RoomSizeSliderController::Create(SceneObject& parent) {
    const auto object = Templates::Instantiate("room-size-slider", &parent);
    object->SetName("room-size-slider");
    auto& slider = *object->Add<RoomSizeSliderController>();
    slider.LoadValue(false);
    slider.Listen();
    return slider;
}

void RoomSizeSliderController::Listen() {
    RoomBuilderState::RoomTypeChanged.Subscribe(*this, [this] { LoadValue(true); });
    RoomBuilderState::Current().FilterChange.Subscribe(*this, [this] {
        if (!isHeld_ && applied_ != Vec2(Filter().AreaFrom(), Filter().AreaTo())) LoadValue(false);
    });
    GuiUtils::UseInchesChanged.Subscribe(*this, [this] { ShowTexts(Slider().LowerValue(), Slider().UpperValue()); });
    Slider().Pressed.Subscribe(*this, [this] { isHeld_ = true; });
    Slider().ValueChanged.Subscribe(*this, [this](float min, float max) { ShowTexts(min, max); });
    Slider().Released.Subscribe(*this, [this](float min, float max) {
        isHeld_ = false;
        ApplyValue(min, max);
    });
}

void RoomSizeSliderController::LoadValue(bool isReset) {
    const float to = Filter().AreaTo();
    const bool grows = !isReset && to > UsualMaximum() && to < RoomFilterInfo::MaxAreaSize;
    Slider().SetMinMax(0, grows ? std::min(RoomFilterInfo::MaxAreaSize, to * 1.1f) : UsualMaximum());
    ShowValue(Filter().AreaFrom(), to);
}

void RoomSizeSliderController::ApplyValue(float min, float max) {
    if (max > Slider().MaxValue()) Slider().SetMinMax(0, max * 1.1f);
    ShowValue(min, max);
    const std::string category = GuiUtils::GetEventCategory(Owner());
    AppAnalytics::LogEvent(category, "filterAreaFrom", ToGeneralText(min, 7));
    AppAnalytics::LogEvent(category, "filterAreaTo", ToGeneralText(max, 7));
    Filter().SetAreaFrom(min);
    Filter().SetAreaTo(IsAnySizeMaximum(max) ? RoomFilterInfo::MaxAreaSize : max);
    RoomBuilderState::Current().SetRoomSizeFilter("");  // it is of no class now
    applied_ = Vec2(Filter().AreaFrom(), Filter().AreaTo());
}

void RoomSizeSliderController::Reset() {
    Slider().SetMinMax(0, UsualMaximum());
    ApplyValue(0, UsualMaximum());
}

bool RoomSizeSliderController::IsAnySizeMaximum(float max) const { return max >= Slider().MaxValue() * (1 - 1e-6f); }

void RoomSizeSliderController::ShowValue(float min, float max) {
    Slider().SetValue(min, max, false);
    ShowTexts(min, max);
}

void RoomSizeSliderController::ShowTexts(float min, float max) {
    const std::string unit = I18n::Drawn(ToReadingOrder(I18n::Translate(GuiUtils::UseInches() ? "ft" : "m")) + "²");
    const auto withUnit = [&](const std::string& text) { return I18n::Concat({text, " ", unit}); };
    const bool isAtStart = min <= Slider().MinValue(), isAtEnd = IsAnySizeMaximum(max);
    std::string lower = "0", upper;
    if (!isAtStart) lower = withUnit(isAtEnd ? I18n::Translate("#AndGreater", {Rounded(min)}) : Rounded(min));
    if (!isAtEnd) upper = withUnit(isAtStart ? I18n::Translate("#UpTo", {Rounded(max)}) : Rounded(max));
    else if (isAtStart) upper = I18n::Translate("#AnySize");

    // Near an end a text leans inwards; where the handles are close, the two lean apart.
    const float from = Slider().ShareOf(Slider().LowerValue()), to = Slider().ShareOf(Slider().UpperValue());
    const bool areClose = to - from < .3f && !upper.empty();
    Show(*Owner().Find("MinText"), lower, from, areClose && !isAtStart ? 1 : isAtStart ? .5f : from);
    Show(*Owner().Find("MaxText"), upper, to, areClose ? 0 : to * .75f);
}

}  // namespace app
