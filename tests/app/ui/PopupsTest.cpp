/*
 * Opens message boxes, input boxes, notices, prompts, sheets and the wait indicator on simulated
 * screens and drives them with taps, strokes, keys and passing time. kKinds feeds Look, which
 * saves pictures and checks nothing. The tests after it check behaviour: Answers makes buttons
 * that write down which was pressed and with what text, and OpenPopups lists what the manager
 * still holds. Popups are reached through static calls and take time to come and go, so a test
 * makes its OnScreen first, opens something, lets it settle, acts, and looks at the outcome.
 */
#include <gtest/gtest.h>

#include "app/ui/AppHooks.h"
#include "app/ui/Screens.h"
#include "app/ui/popups/BottomSheetPopup.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/popups/PopupController.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Layout.h"
#include "engine/scene/Camera.h"

using namespace app;

namespace {

// A sheet with a title and three rows, used for the pictures and for the tests of sheets. Make
// runs Init, which fills in the content and shows it at the end, so making one is enough to open
// it.
class PropertiesPopup final : public BottomSheetPopup {
public:
    using BottomSheetPopup::BottomSheetPopup;
    void Init() override {
        BottomSheetPopup::Init();
        InitTitle(I18n::Translate("#Properties"));
        for (const auto& [name, value] : {std::pair("Size", "210 cm"), {"Color", "92 cm"}, {"Height", "82 cm"}}) {
            auto* row = Rectangle::Create(name, &ContentContainer());
            // Row and label are both mirrored, so that in such a language caption and value change
            // sides together.
            if (Templates::IsMirrored()) row->Mirror();
            row->Owner().Add<LayoutElement>()->SetPreferredHeight(52);
            auto* group = row->Owner().Add<HorizontalGroup>();
            group->SetExpand(true, true);
            for (const char* text : {name, value}) {
                auto* label = Rectangle::Create(text, &row->Owner())->Owner().Add<Label>();
                if (Templates::IsMirrored()) label->Area().Mirror();
                label->SetText(I18n::Translate(text));
                // This compares pointers, not letters. It works because text is a copy of either
                // name or value from the same pair, and those point to different literals.
                label->SetAlignment(text == name ? Align::Left : Align::Right);
                if (text == value) label->SetColor(Colors::kAccent);
            }
        }
        Show(Behind::Dimmed);
    }
};

// What there is to see, one after the other.
const std::pair<const char*, void (*)()> kKinds[] = {
    {"message",
     [] {
         // The table holds plain function pointers, so its lambdas can't capture anything and each
         // builds its own parameters.
         DialogParameters parameters{.title = "#RecoverProject", .text = "#ProjectRevisionError"};
         parameters.buttons = {DialogButton("Recover"), DialogButton("Delete")};
         parameters.buttons[1].isDelete = true;
         MessageBox::Show(parameters);
     }},
    {"question",
     [] {
         DialogParameters parameters{.title = "#RecoverProject", .cancelButton = DialogButton("Cancel")};
         parameters.buttons = {DialogButton("Recover")};
         // Where there is a cancel button it has the number 0, so 1 is Recover.
         parameters.activeButton = 1;
         MessageBox::Show(parameters);
     }},
    {"input",
     [] {
         InputBoxParameters parameters;
         parameters.title = "Rename", parameters.inputValue = "Loft", parameters.activeButton = 1;
         parameters.cancelButton = DialogButton("Cancel");
         parameters.buttons = {DialogButton("OK")};
         InputBox::Show(parameters);
     }},
    {"notice", [] { NotificationBox::Show("#MyPhotosTab"); }},
    {"error", [] { NotificationBox::Show("#BrokenTexture", true); }},
    {"news", [] { NotificationBox::Tell("#NoDesignsOfKind"); }},
    {"prompt",
     [] {
         DialogParameters parameters{.title = "#RecoverProject", .cancelButton = DialogButton("Cancel")};
         parameters.buttons = {DialogButton("Recover"), DialogButton("Delete")};
         parameters.activeButton = 1;
         NotificationPrompt::Show(parameters);
     }},
    {"sheet", [] { Make<PropertiesPopup>(); }},
    {"wait", [] { PleaseWaitPopup::Begin(true); }},
};

}  // namespace

TEST(Popups, Look) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"})
            for (const auto& [name, show] : kKinds) {
                // A new screen for each kind, so that one popup doesn't get into the picture of
                // the next.
                OnScreen on(screen, language);
                auto* ground = Rectangle::Create("Ground", &Canvas::BackgroundLayer().Owner());
                ground->Fill();
                ground->Owner().Add<Image>()->SetColor(Colors::kCanvas);
                show();
                on.driver.Seconds(0.6f);
                on.SavePicture(std::string("popup-") + name);
                // Needed after the wait kind, which begins the indicator and leaves it open.
                PleaseWaitPopup::End();
            }
}

// ---- What they do ----

namespace {

// Indexes into kScreens.
constexpr int kDesktop = 0, kPhone = 3;

// Collects the answers of its buttons in the order they come, as in "OK(Attic) Cancel() ". The
// buttons keep a pointer to it, so it has to stay in place for as long as one of them can still be
// pressed.
struct Answers {
    std::string all;
    DialogButton Button(const char* caption) {
        // The inner brackets make a string first. caption and "(" are both character pointers,
        // which can't be added to each other.
        return DialogButton(caption,
                            [this, caption](const std::string& text) { all += caption + ("(" + text + ") "); });
    }
};

std::string OpenPopups() {
    std::string names;
    // Answering false each time keeps Any going, so that it visits all open popups, the one opened
    // first at the front.
    PopupsManager::Any([&](IPopup& popup) {
        names += popup.Instance()->Name() + " ";
        return false;
    });
    return names;
}

}  // namespace

TEST(MessageBoxes, PutTheButtonThatStandsOutWherePeopleExpectIt) {
    struct Case {
        int screen, buttons;
        bool hasCancel;
        // With a cancel button, that one is 0 and the others count from 1; without it they count
        // from 0. So 1 means "1" in the second case but "2" in the fourth. 7 is no button's number
        // and falls back to the first.
        int active;
        // The captions in the order in which the driver reads them, which isn't the same on
        // desktop and phone. The boxes have no title or message that would add to them.
        const char* texts;
        const char* answer;
        Key key = Key::Return;
    };
    for (const Case& c : {
             Case{kDesktop, 1, true, 0, "Cancel 1", "Cancel"},
             Case{kDesktop, 1, true, 1, "Cancel 1", "1"},
             Case{kDesktop, 1, true, 1, "Cancel 1", "1", Key::PadEnter},
             Case{kDesktop, 2, false, 1, "2 1", "2"},
             Case{kDesktop, 2, true, 2, "1 2 Cancel", "2"},
             Case{kPhone, 1, true, 0, "1 Cancel", "Cancel"},
             Case{kPhone, 2, false, 7, "1 2", "1"},
         }) {
        OnScreen on(kScreens[c.screen], "en");
        Answers answers;
        DialogParameters parameters{.activeButton = c.active};
        for (int i = 0; i < c.buttons; ++i) parameters.buttons.push_back(answers.Button(i ? "2" : "1"));
        if (c.hasCancel) parameters.cancelButton = answers.Button("Cancel");
        MessageBox::Show(parameters);
        on.driver.Seconds(0.6f);
        EXPECT_TRUE(Dialog::IsShownModal());
        EXPECT_EQ(Join(on.driver.Texts(), " "), c.texts);
        on.driver.Press(c.key);
        // A message box hands the caption to the callback as its text, so the caption appears
        // twice, as in "Cancel(Cancel) ".
        EXPECT_EQ(answers.all, std::string(c.answer) + "(" + c.answer + ") ");
        EXPECT_FALSE(Dialog::IsShown());
    }
}

TEST(MessageBoxes, ClosedOtherwiseAreCancelled) {
    // A tap beside the box, a call from the program and the box's own Close each have to give the
    // cancel button's answer, and give it once.
    for (const auto& close : std::initializer_list<std::function<void(Driver&)>>{
             [](Driver& driver) {
                 driver.TapAt({5, 5});
             },
             [](Driver&) { Dialog::HideAll(true); }, [](Driver& driver) { EXPECT_TRUE(driver.Tap("Close")); }}) {
        OnScreen on(kScreens[kDesktop], "en");
        Answers answers;
        MessageBox::Show(
            {.title = "Sure?", .buttons = {answers.Button("OK")}, .cancelButton = answers.Button("Cancel")});
        on.driver.TapAt({5, 5});  // the second of a double click that opened it
        on.driver.Seconds(0.6f);
        // The box ignores taps beside it only while it is new: after the .6 seconds the very same
        // tap, in the first of the three ways, cancels it.
        EXPECT_EQ(answers.all, "");
        close(on.driver);
        on.driver.Frames(2);
        EXPECT_EQ(answers.all, "Cancel(Cancel) ");
        EXPECT_TRUE(on.driver.Texts().empty());
    }
}

TEST(MessageBoxes, TheSecondOfTwoQuickPressesDoesntAnswerTheNextOne) {
    for (const bool isInput : {false, true}) {
        OnScreen on(kScreens[kDesktop], "en");
        int deleted = 0;
        // The answer asks the same question again, so a new box with the same button opens right
        // under the pointer. The callback refers to ask and to deleted, so both have to outlive
        // the boxes.
        const std::function<void()> ask = [&] {
            InputBoxParameters question;
            question.title = "Sure?", question.cancelButton = DialogButton("Delete", [&] { deleted++, ask(); });
            if (isInput) InputBox::Show(question);
            else MessageBox::Show(question);
        };
        ask();
        // Two taps in one place with no pause between them count once. The second round shows that
        // the new box does answer after .6 seconds, so deleted goes to 1 and then to 2.
        for (const int expected : {1, 2}) {
            on.driver.Seconds(.6f);
            const Vec2 button = Rectangle::Of(on.driver.Find("Delete"))->ScreenRect().Center();
            on.driver.TapAt(button), on.driver.TapAt(button);
            EXPECT_EQ(deleted, expected) << isInput;
        }
    }
}

TEST(MessageBoxes, TurnWithTheScreenAndScrollWhatIsTooLong) {
    OnScreen on(kScreens[kPhone], "en");
    std::string text;
    // About 3,500 characters, so that the text has to be scrolled.
    for (int i = 0; i < 60; ++i) text += "Walls that stand on nothing are moved to the floor below. ";
    MessageBox::Show("Walls", text);
    for (const Vec2 size : {Vec2(1170, 2532), Vec2(2532, 1170)}) {
        // The box is open already when the screen turns from portrait to landscape, so it has to
        // be laid out again. Its edges must then lie inside the new size.
        Camera::SetScreenSize(size);
        on.driver.Seconds(0.6f);
        const Rect box = Rectangle::Of(on.driver.Find("MessageBox"))->ScreenRect();
        EXPECT_TRUE(box.x > 0 && box.y > 0 && box.Right() < size.x && box.Top() < size.y) << size.x;
        // No button was given, so this OK is the box's own. It has to stay in sight beside all
        // that text.
        EXPECT_TRUE(on.driver.Shows("OK"));
    }
}

TEST(InputBoxes, AskUntilTheTextWillDo) {
    OnScreen on(kScreens[kDesktop], "en");
    Answers answers;
    InputBoxParameters parameters;
    parameters.title = "Rename", parameters.inputValue = "Loft", parameters.activeButton = 1;
    parameters.buttons = {answers.Button("OK")}, parameters.cancelButton = answers.Button("Cancel");
    parameters.validate = [](const std::string& text) { return text != "x"; };
    parameters.validationErrorMessage = "Not x";
    InputBox::Show(parameters);
    on.driver.Seconds(0.6f);
    on.driver.Type("x");  // in place of the old name, which is selected
    // Return presses OK, the active button. The text is refused, so the error message comes up and
    // the button's callback isn't run.
    on.driver.Press(Key::Return);
    on.driver.Seconds(0.6f);
    EXPECT_TRUE(on.driver.Shows("Not x"));
    EXPECT_EQ(answers.all, "");
    // This OK belongs to the error message. After it the input box is back with the refused text,
    // selected once more, which is why Attic replaces it and doesn't follow the x.
    EXPECT_TRUE(on.driver.Tap("OK"));
    on.driver.Seconds(0.6f);
    EXPECT_TRUE(on.driver.Shows("x"));
    on.driver.Type("Attic");
    EXPECT_TRUE(on.driver.Tap("OK"));
    on.driver.Frames(2);
    EXPECT_EQ(answers.all, "OK(Attic) ");

    parameters.inputStyle = InputStyle::SecureTextInput;
    InputBox::Show(parameters);
    on.driver.Seconds(0.6f);
    // Loft is the value again, but a secret text mustn't be readable on the screen.
    EXPECT_FALSE(on.driver.Shows("Loft"));
    EXPECT_TRUE(on.driver.Tap("Cancel"));
    on.driver.Frames(2);
    // Cancel hands on an empty text, not what the field holds.
    EXPECT_EQ(answers.all, "OK(Attic) Cancel() ");
}

TEST(InputBoxes, WhoTurnsThePhoneWhileTypingGoesOn) {
    OnScreen on(kScreens[kPhone], "en");
    InputBoxParameters parameters;
    parameters.title = "Rename", parameters.inputValue = "Loft";
    InputBox::Show(parameters);
    on.driver.Seconds(0.6f);
    // Takes the place of Loft, which is selected when the box opens.
    on.driver.Type("Att");
    Camera::SetScreenSize({2532, 1170});
    on.driver.Seconds(0.6f);
    // These letters follow the others only if the turn keeps the text, the focus and the cursor.
    // If the text were selected anew, "ic" alone would be left.
    on.driver.Type("ic");
    EXPECT_EQ(on.driver.Find("InputField")->Get<InputField>()->Text(), "Attic");
}

TEST(Notices, LeaveByThemselvesOrWhenSwipedUp) {
    for (const bool isSwiped : {false, true}) {
        OnScreen on(kScreens[kPhone], "en");
        int gone = 0;
        NotificationBox::Show("Saved", false, [&] { ++gone; });
        on.driver.Seconds(0.5f);
        // What Dialog counts as a notification is not this box, so the answer is false although
        // the notice is open.
        EXPECT_FALSE(Dialog::IsNotificationShown());
        if (isSwiped) EXPECT_TRUE(on.driver.Drag("Saved", Vec2(0, 200)));
        // Left alone, the notice is still there after 3.8 seconds in all and has gone a second
        // later. Swiped up, it has gone within half a second.
        on.driver.Seconds(isSwiped ? 0.5f : 3.3f);
        EXPECT_EQ(on.driver.Texts().empty(), isSwiped);
        on.driver.Seconds(1);
        // The callback runs once, whichever way the notice left.
        EXPECT_EQ(gone, 1);
        EXPECT_FALSE(NotificationBox::IsShown());
    }
}

TEST(Notices, StayLongerWhereThereIsMoreToRead) {
    OnScreen on(kScreens[kPhone], "en");
    std::string names = "Some furniture no longer fits: Corner sofa";
    // Six more names make the text long enough to keep the notice beyond twice kSeconds; after
    // five times that it must have gone.
    for (int i = 0; i < 6; i++) names += ", Wardrobe with mirrors";
    NotificationBox::Show(Caption(names), true);
    on.driver.Seconds(2 * NotificationBox::kSeconds);
    EXPECT_TRUE(on.driver.Shows(names));
    on.driver.Seconds(3 * NotificationBox::kSeconds);
    EXPECT_FALSE(NotificationBox::IsShown());
}

// As after a picture of a large home.
TEST(Notices, AreSeenAlsoWhenTheFrameThatOpensThemTakesLong) {
    OnScreen on(kScreens[kPhone], "en");
    NotificationBox::Show("Saved");
    // One single frame that is longer than the notice's usual time. If it counted in full, the
    // notice would be over before anybody had seen it.
    Frame::Run(NotificationBox::kSeconds + 1);
    on.driver.Seconds(2);
    EXPECT_TRUE(on.driver.Shows("Saved"));
}

TEST(Prompts, AnswerWithTheirButtons) {
    OnScreen on(kScreens[kDesktop], "en");
    Answers answers;
    // When cancelButton has the caption of one of the buttons, that button is the way to refuse
    // and no Close is shown. With a caption of its own, Close is there.
    for (const char* cancel : {"No", "Cancel"}) {
        NotificationPrompt::Show({.title = "Nice?",
                                  .buttons = {answers.Button("Yes"), answers.Button("No")},
                                  .cancelButton = answers.Button(cancel)});
        on.driver.Seconds(0.6f);
        EXPECT_EQ(on.driver.Find("Close") != nullptr, std::string(cancel) == "Cancel");
        EXPECT_TRUE(on.driver.Tap("No"));
        on.driver.Frames(2);
        EXPECT_FALSE(NotificationPrompt::IsShown());
    }
    // One answer from each round, also from the first, where a button and cancelButton are both
    // called No. Prompts hand on an empty text.
    EXPECT_EQ(answers.all, "No() No() ");
}

namespace {

// Fails by throwing once the time is over, so the error comes out of the coroutine while the
// indicator is showing.
Routine Work(float seconds, bool fails) {
    co_await Seconds(seconds);
    if (fails) throw std::runtime_error("no connection");
}

}  // namespace

TEST(WaitIndicator, StaysForTheLastOfSeveralKindsOfWork) {
    OnScreen on(kScreens[kDesktop], "en");
    LogCapture log;
    std::string done;
    PleaseWaitPopup::Show(
        "save", Work(1, false), [&] { done += "saved "; }, true);
    // The first "save" is still running, so this one under the same name isn't taken on and its
    // callback never runs. Of the others, "save" ends after 1 second and "load" fails after 2.
    PleaseWaitPopup::Show("save", Work(1, false), [&] { done += "again "; });
    PleaseWaitPopup::Show("load", Work(2, true), [&] { done += "loaded "; });
    on.driver.Seconds(1.5f);
    EXPECT_EQ(done, "saved ");
    // "load" is still at work, so this mustn't take the indicator away.
    PleaseWaitPopup::End();
    EXPECT_TRUE(PleaseWaitPopup::IsShown());
    on.driver.Seconds(1);
    EXPECT_FALSE(PleaseWaitPopup::IsShown()) << "also after a failure";
    // The callback is for success only: the failed "load" is written to the log and adds nothing
    // here.
    EXPECT_EQ(done, "saved ");
    EXPECT_TRUE(log.Contains("no connection"));
}

TEST(Backgrounds, ThatSomebodyForgotGoAway) {
    OnScreen on(kScreens[kDesktop], "en");
    PleaseWaitPopup::Begin(true);
    // Nobody calls End in the meantime. The background is still there after 13 seconds and has
    // gone by itself after 15.
    on.driver.Seconds(13);
    EXPECT_TRUE(Dialog::IsShownModal());
    on.driver.Seconds(2);
    EXPECT_FALSE(Dialog::IsShownModal());
    // Matches the Begin above, which the background's going away doesn't do.
    PleaseWaitPopup::End();
}

TEST(Sheets, CloseByTheirBarOrBesideThem) {
    struct Case {
        Vec2 stroke;
        bool closes;
    };
    // Down by 300 closes the sheet, up by 300 doesn't, and 20 down is too short.
    for (const auto& [stroke, closes] : {Case{{0, -300}, true}, Case{{0, 300}, false}, Case{{0, -20}, false}}) {
        OnScreen on(kScreens[kPhone], "en");
        Make<PropertiesPopup>();
        on.driver.Seconds(0.5f);
        // Measured once the sheet has opened, to see that after a stroke that doesn't close it the
        // sheet returns to exactly this place.
        const Rect before = Rectangle::Of(on.driver.Find("PropertiesPopup"))->ScreenRect();
        EXPECT_TRUE(on.driver.Drag("Properties", stroke));
        on.driver.Seconds(0.5f);
        EXPECT_EQ(OpenPopups(), closes ? "" : "PropertiesPopup ");
        // A closed sheet can't be found or tapped beside any more, so the rest is for those that
        // stayed.
        if (closes) continue;
        EXPECT_EQ(Rectangle::Of(on.driver.Find("PropertiesPopup"))->ScreenRect(), before);
        on.driver.TapAt({600, 2000});
        on.driver.Seconds(0.5f);
        EXPECT_TRUE(on.driver.Texts().empty());
    }
}

TEST(Sheets, ComeFromTheirSideOfTheScreenAndGoBackThere) {
    class SidePanel final : public BottomSheetPopup {
    public:
        // The side has to be known before Init uses it, and Make runs Init only after the
        // constructor.
        explicit SidePanel(bool isLeft) : isLeft_(isLeft) {}
        void Init() override {
            BottomSheetPopup::Init();
            SetAtSide(isLeft_ ? Side::Left : Side::Right);
            Show();
        }

    private:
        bool isLeft_;
    };
    for (const char* language : {"en", "ar"})
        for (const bool isLeft : {true, false}) {
            SCOPED_TRACE(testing::Message() << language << (isLeft ? ", left" : ", right"));
            OnScreen on(kScreens[kDesktop], language);
            const auto panel = Make<SidePanel>(isLeft);
            // True while the panel lies across its own edge of the screen, which is 1280 wide. At
            // rest it doesn't, so this shows that it is sliding. The language makes no difference:
            // left stays left in Arabic too.
            const auto isPartlyOut = [&] {
                const Rect area = Rectangle::Of(panel->Instance())->ScreenRect();
                return isLeft ? area.x < 0 && area.Right() > 0 : area.x < 1280 && area.Right() > 1280;
            };
            on.driver.Seconds(.1f);
            EXPECT_TRUE(isPartlyOut());
            on.driver.Seconds(1);
            // This only starts the way back. The panel's object is still there to be measured .1
            // seconds later.
            panel->Dispose();
            on.driver.Seconds(.1f);
            EXPECT_TRUE(isPartlyOut());
        }
}

TEST(Popups, CloseFromTheLastToTheFirst) {
    OnScreen on(kScreens[kDesktop], "en");
    Dialog::HideAllPopups();  // of the tests before
    int shown = 0;
    // Counts the calls whatever they ask for. Opening the sheet and the notice and closing both
    // has to give a single one.
    AppHooks::ShowEditorToolbars.Set([&](bool) { ++shown; });
    Make<PropertiesPopup>();
    NotificationBox::Show("Saved");
    on.driver.Seconds(0.5f);
    EXPECT_EQ(OpenPopups(), "PropertiesPopup NotificationBox ");
    // Closes only what was opened last, here the notice; the same call further down then takes the
    // sheet.
    Dialog::HideAll(true);
    EXPECT_EQ(OpenPopups(), "PropertiesPopup ");
    Dialog::HideAll(true);
    EXPECT_EQ(OpenPopups(), "");
    on.driver.Seconds(0.5f);
    EXPECT_EQ(shown, 1);
    const auto sheet = Make<PropertiesPopup>();
    sheet->Instance()->Destroy();
    // The object is gone already, but the popup has yet to sign off: the hook is called a second
    // time and Dialog no longer counts it.
    sheet->DestroyPopup();
    EXPECT_EQ(shown, 2) << "also when its object was taken away";
    EXPECT_FALSE(Dialog::IsShown());
    // The hook refers to shown, which ends with this test.
    AppHooks::ShowEditorToolbars.Reset();

    // What is destroyed from outside is forgotten.
    Make<PropertiesPopup>();
    on.driver.Seconds(0.5f);
    on.driver.Find("PropertiesPopup")->Destroy();
    EXPECT_FALSE(PopupsManager::IsAnyActive());
}

TEST(InputBoxes, InATextAreaReturnBeginsALine) {
    OnScreen on(kScreens[kDesktop], "en");
    InputBoxParameters parameters;
    parameters.title = "Rename", parameters.inputStyle = InputStyle::TextArea, parameters.activeButton = 1;
    parameters.buttons = {DialogButton("OK")}, parameters.cancelButton = DialogButton("Cancel");
    InputBox::Show(parameters);
    on.driver.Seconds(0.6f);
    // OK is the active button, and in a field of one line Return would press it. Here it goes into
    // the text and the box stays open.
    on.driver.Type("a"), on.driver.Press(Key::Return), on.driver.Type("b");
    ASSERT_TRUE(MessageBox::IsDialogShown());
    EXPECT_EQ(on.driver.Find("InputField")->Get<InputField>()->Text(), "a\nb");
    EXPECT_LT(on.driver.Find("OK")->Position().x, on.driver.Find("Cancel")->Position().x);
    EXPECT_TRUE(on.driver.Tap("Cancel"));
}

TEST(SmallNotices, HaveTheirIconBesideTheTextAndMayStay) {
    OnScreen on(kScreens[kDesktop], "en");
    // The last argument is how long the notice stays, and with 0 it stays until it is disposed.
    // The first uses the default and has gone within 3 seconds.
    const auto passing = PopupController::Create("+5", "add"), staying = PopupController::Create("+10", "add", .35f, 0);
    EXPECT_TRUE(staying->Owner().Find("Image")->Get<Image>()->ShownSprite());
    on.driver.Seconds(3);
    // The reference turns false by itself once its notice has gone.
    EXPECT_FALSE(passing);
    EXPECT_TRUE(on.driver.Shows("+10"));
    staying->Dispose();
    EXPECT_FALSE(on.driver.Shows("+10"));
}

TEST(Popups, ATapBesideWhatIsClosingAlreadyDoesNothing) {
    OnScreen on(kScreens[kDesktop], "en");
    int taps = 0;
    const auto behind = Background::Show(0);
    behind->OnTap([&] { taps++; });
    // The first round taps an open background, which counts. The second taps two frames into a
    // closing that takes .2 seconds and must add nothing, so 1 is right both times.
    for (const float seconds : {0.f, .2f}) {
        on.driver.Seconds(.5f);
        if (seconds > 0) behind->Hide(seconds);
        on.driver.Frames(2);
        on.driver.TapAt({5, 5});
        EXPECT_EQ(taps, 1);
    }
}

TEST(Popups, TheSecondOfTwoQuickTapsBesideABoxReachesNothingBehindIt) {
    OnScreen on(kScreens[kDesktop], "en");
    int behind = 0;
    // near is shown after far and so lies over it.
    const auto far = Background::Show(0), near = Background::Show(0);
    far->OnTap([&] { behind++; });
    near->OnTap([&] { near->Hide(0); });
    on.driver.Seconds(.5f);
    on.driver.TapAt({5, 5});
    // near was hidden by the first tap and with no time for closing, yet the second tap mustn't
    // fall through to far.
    on.driver.TapAt({5, 5});
    EXPECT_EQ(behind, 0);
    on.driver.Seconds(.5f);
    // Half a second later the same tap does reach far, so the 0 above wasn't because far can't be
    // tapped.
    on.driver.TapAt({5, 5});
    EXPECT_EQ(behind, 1);
}
