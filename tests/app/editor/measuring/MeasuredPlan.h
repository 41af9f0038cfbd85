/*
 * Drives the plan editor the way a finger and a keyboard would, with positions given in metres of
 * the plan. Plan points become screen pixels through the main camera, gestures go to the input and
 * the driver, and results are read back from the dimension markers that show a text. Gestures end
 * with a wait, so that what they started has run before a test looks at it. Unit, popups and
 * editing modes are global, so the destructor puts them back.
 */
#pragma once

#include <algorithm>

#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/plan2d/MarkersController.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/toolbars/Toolbar.h"
#include "document/core/Distance.h"
#include "engine/canvas/Button.h"

namespace app {

// The plan, read and touched in metres.
class MeasuredPlan : public FurnishedEditor {
protected:
    MeasuredPlan() { Use("m"); }
    ~MeasuredPlan() override {
        PopupsManager::DestroyAll();
        EditorHelper::isDesignProject2D = false;
        EditorHelper::SetEditRoomMode(false);
        Use("m");
    }
    static void Use(const char* unit, int index = 0) { GuiUtils::SetUsedUnit(UnitsList::GetUnit(unit, index)); }

    // The plan's y is the world's z; the ground lies at height 0.
    static Vec2 Pixels(Vec2 plan) { return Main::MainCamera().WorldToScreen({plan.x, 0, plan.y}); }
    static Vec2 PlaceOf(const DimensionMarker& marker) {
        return {marker.Owner().Position().x, marker.Owner().Position().z};
    }
    // Those whose text is seen.
    static std::vector<DimensionMarker*> Measures() {
        std::vector<DimensionMarker*> seen;
        for (DimensionMarker* marker : DimensionMarker::All())
            if (marker->Text().IsActive()) seen.push_back(marker);
        return seen;
    }
    // Sorted: "1.50 3.80 3.80".
    static std::string Lengths() {
        std::vector<std::string> texts;
        // Two decimals are cut off, not rounded, so .004 is added first: 3.7999 becomes 3.8039 and
        // reads "3.80". Sorting goes by text, which puts "10.00" before "2.00".
        for (const DimensionMarker* marker : Measures()) texts.push_back(std::to_string(marker->Length() + .004f));
        for (std::string& text : texts) text.resize(text.find('.') + 3);
        std::ranges::sort(texts);
        return Join(texts, " ");
    }
    static DimensionMarker& MeasureNear(Vec2 plan) {
        // The minimum of an empty range is undefined, so a test without markers fails with a
        // message instead.
        if (Measures().empty()) throw std::logic_error("no length is shown");
        return *std::ranges::min(Measures(), {}, [&](auto* each) { return glm::distance(PlaceOf(*each), plan); });
    }

    void Tap(Vec2 plan) { driver.TapAt(Pixels(plan)), driver.Seconds(.7f); }
    void Tap(const char* what) {
        // A failed ASSERT leaves this helper but not the test that called it.
        ASSERT_TRUE(driver.Tap(what));
        driver.Seconds(.7f);
    }
    void OpenMenu() {
        for (const Button* button : Main::TopToolbar().Owner().GetAllBelow<Button>(false))
            if (const std::string name = button->Owner().Name(); name.ends_with("NavigateMainMenu"))
                return Tap(name.c_str());
        FAIL() << "no menu button";
    }
    void Choose(const char* entry) { OpenMenu(), Tap(entry); }
    // The finger stays down.
    void Pull(Vec2 from, Vec2 to) {
        const Vec2 first = Pixels(from), last = Pixels(to);
        Input::MouseMove(first);
        Input::MouseDown(MouseButton::Left);
        driver.Frames();
        // The moves grow from 2% of the way to the whole of it, with a frame after each one so
        // that the editor sees the positions in between.
        for (const float share : {.02f, .05f, .1f, .5f, 1.f})
            Input::MouseMove(glm::mix(first, last, share)), driver.Frames();
        driver.Frames();
    }
    void Lift() { Input::MouseUp(MouseButton::Left), driver.Seconds(.7f); }
    void Drag(Vec2 from, Vec2 to) { Pull(from, to), Lift(); }
    void Enter(const std::string& text) {
        // The keypad has to be open already. An empty text presses Return on what it shows.
        ASSERT_TRUE(PopupsManager::IsShown<NumericKeypadPopup>());
        driver.Type(text);
        driver.Press(Key::Return);
        driver.Seconds(1.2f);
    }
    void Retype(Vec2 near, const std::string& text) { Tap(PlaceOf(MeasureNear(near))), Enter(text); }

    // That point in the middle of the screen, which shows twice `zoom` metres from its bottom to its top.
    void LookAt(Vec2 plan, float zoom = 0) {
        auto& view = dynamic_cast<Plan2DView&>(*BaseEditorView::Current());
        Input::MouseMove(Camera::ScreenSize() / 2.f), driver.Frames();
        // Pinches in steps of 20 until the zoom is within 5% of the wanted one, or gives up after
        // 500 steps. A zoom of 0 leaves it as it is. The position is set afterwards, so it holds
        // whatever the pinching did to it.
        for (int i = 0; i < 500 && zoom > 0 && std::abs(view.Zoom() / zoom - 1) > .05f; i++)
            view.OnPinch({.delta = view.Zoom() > zoom ? 20.f : -20.f});
        if (zoom > 0) driver.Seconds(1);
        view.position = {plan.x, view.position.y, plan.y};
        view.MoveCamera(false);
        driver.Frames(3);
    }
};

}  // namespace app
