#pragma once

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/furnishing/FurnishedEditor.h"

namespace app {

inline constexpr char kChair[] = "781", kBed[] = "801", kTable[] = "761", kLamp[] = "845", kPendant[] = "421",
                      kPicture[] = "083", kWindow[] = "011", kDoor[] = "582", kCube[] = "1496", kCurtains[] = "221",
                      kRug[] = "029", kBase[] = "h90-w61-d61-base-door", kUpper[] = "h76-w61-d38-wall-door";

// The furnished editor, and a hand that works on the selection. The first room's floor reaches from 0.1 to 3.9.
class SelectionEditor : public FurnishedEditor {
protected:
    static AbstractPlain& Floor() { return *RoomNumber().Floor(); }

    void Select(const Ref<DomainObject>& object, const Ref<IDomainController>& controller = nullptr) {
        Session().selection->Set(object, controller);
        driver.Seconds(.5f);
        before = Text();
    }
    // A button of the menu beside the selection.
    testing::AssertionResult Choose(const std::string& caption, float seconds = 1) {
        if (!ContextToolbar::IsShown()) ContextToolbar::Show(), driver.Seconds(1);
        before = Text();
        auto result = driver.Tap(caption);
        driver.Seconds(seconds);
        return result;
    }

    // All since the selection, or the last choice or drag, is one step: there and back.
    void ExpectOneStep() {
        ASSERT_TRUE(Session().History().TransactionClosed());
        const std::string after = Text();
        EXPECT_TRUE(after != before) << "nothing changed";
        Session().History().Undo();
        EXPECT_TRUE(Text() == before) << "undo";
        Session().History().Redo();
        EXPECT_TRUE(Text() == after) << "redo";
        driver.Frames(3);
        before = after;
    }

    std::string before;
};

}  // namespace app
