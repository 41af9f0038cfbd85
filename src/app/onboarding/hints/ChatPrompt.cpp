/*
 * Keeps the one question panel and decides when it is seen. Show builds the panel if there is none
 * and refills it otherwise, Hide merely sets a flag, and Dispose destroys it, so that the next
 * Show builds a new one. OnUpdate combines the flag with the state of the editor and of whatever
 * may cover the panel, and sets its visibility and place. The panel is held weakly, so it may also
 * vanish with its parent, and Instance is then null.
 */
#include "app/onboarding/hints/ChatPrompt.h"

#include "app/onboarding/flow/TutorialActions.h"
#include "app/state/EditorHelper.h"
#include "app/ui/AppHooks.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/PopupsManager.h"
#include "engine/base/Text.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

constexpr float kWidth = 440, kMargin = 12;
constexpr Color kButtonDisabledColor{1, 1, 1, .36f};

struct State {
    WeakRef<SceneObject> panel;
    bool isHidden = false;
};

// Created at first use and not deleted, so nothing is torn down when the program exits.
State& Now() {
    static auto* state = new State();
    return *state;
}

// Needs a living panel that has a part of this name: neither is tested.
SceneObject& Part(const char* name) { return *Now().panel->Find(name); }

void Leaf(void (*move)()) {
    move();
    TutorialActions::StartCurrentHint();
}

bool CreatePanel() {
    const auto panel = Templates::Instantiate("Dialogs/shadow-progressbar-prompt", &Canvas::ToolbarLayer().Owner());
    if (!panel) return false;
    // Part looks in the stored panel, so this has to come before the first use of it. The arrows
    // are subscribed once here, since they mean the same for every question.
    Now().panel = panel;
    panel->SetName("shadow-progressbar-prompt");
    Part("PrevButton").Get<Button>()->Clicked.Subscribe(*panel, [] { Leaf(TutorialActions::MovePrev); });
    Part("NextButton").Get<Button>()->Clicked.Subscribe(*panel, [] { Leaf(TutorialActions::MoveNext); });
    Part("Card").Get<Animator>()->ShowClosed();
    Part("Card").Get<Animator>()->Open();
    return true;
}

void InitProgressItems(bool isSingle) {
    const int index = TutorialActions::tutorialSelectedIndex, count = TutorialActions::TutorialProgressCount();
    Part("Numbers").Get<Label>()->SetText(isSingle ? "" : Concat(index + 1, " / ", count));
    Part("Steps").SetActive(!isSingle);
    // At either end the arrow is merely dimmed; its subscription stays.
    Part("PrevButton").Find("Image")->Get<Image>()->SetColor(index == 0 ? kButtonDisabledColor : Color());
    Part("NextButton").Find("Image")->Get<Image>()->SetColor(ChatPrompt::IsLastItem() ? kButtonDisabledColor : Color());
    // A single question or an empty list fills the line, which also avoids dividing by zero. The
    // first of four gives .25: the line runs from 0 to .25, or from .75 to 1 when mirrored.
    const float done = isSingle || count == 0 ? 1 : float(index + 1) / float(count);
    const float start = Templates::IsMirrored() ? 1 - done : 0;
    Rectangle::Of(&Part("ProgressLine"))->SetAnchors({start, 0}, {start + done, 1});
}

}  // namespace

SceneObject* ChatPrompt::Instance() { return Now().panel.Get(); }

// The index counts from 0: with four questions, 3 is the last, as 3 + 1 >= 4. An empty list counts
// as being at its end.
bool ChatPrompt::IsLastItem() {
    return TutorialActions::tutorialSelectedIndex + 1 >= TutorialActions::TutorialProgressCount();
}

void ChatPrompt::Show(DialogParameters parameters, bool isSingle) {
    // Raised before the panel is looked for, so listeners also hear it ahead of the first
    // question.
    Leaving.Raise();
    if (!Instance() && !CreatePanel()) return;
    Part("Title").Get<Label>()->SetText(Trimmed(parameters.title.Text() + " " + parameters.text.Text()));
    InitProgressItems(isSingle);
    // Answers are matched to buttons by position, so the button for skipping all is appended last.
    auto buttons = Part("Panel").GetAllBelow<Button>();
    buttons.push_back(Part("SkipAllButton").Get<Button>());
    for (size_t i = 0; i < buttons.size(); i++) {
        // The panel is reused, and without this a click would also give the answer to the question
        // before. Buttons beyond the given answers are hidden and stay without a subscription.
        buttons[i]->Clicked.Clear();
        buttons[i]->Owner().SetActive(i < parameters.buttons.size());
        if (i >= parameters.buttons.size()) continue;
        buttons[i]->Owner().GetBelow<Label>()->SetText(parameters.buttons[i].caption.Text());
        buttons[i]->Clicked.Subscribe(*buttons[i],
                                      [answer = parameters.buttons[i]] { answer.Click(answer.caption.Text()); });
    }
    // Undoes an earlier Hide, and OnUpdate applies it at once instead of a frame later.
    Now().isHidden = false;
    OnUpdate();
}

void ChatPrompt::Hide() {
    Now().isHidden = true;
    OnUpdate();
}

void ChatPrompt::Dispose() {
    Leaving.Raise();
    if (Instance()) Instance()->Destroy();
}

void ChatPrompt::OnUpdate() {
    if (!Instance()) return;
    // The questions concern the open project, so the panel goes with the session.
    if (!EditorHelper::Session()) return Dispose();
    const bool isCovered = PopupsManager::IsAnyActive() || Dialog::IsShownModal() || AppHooks::IsContextToolbarShown();
    Instance()->SetActive(!Now().isHidden && EditorHelper::Is3D() && !EditorHelper::RenderMode() && !isCovered);
    // Where the screen is low, it takes the free middle of the top bar.
    Rectangle& place = *Rectangle::Of(Instance());
    // On a screen 400 wide this gives 376, which leaves the margin on both sides; from 464 on it
    // stays at 440.
    place.SetWidth(std::min(kWidth, GuiUtils::ScreenSize().x - 2 * kMargin));
    place.SetAnchoredPosition(
        {0, -float(Device::IsLandscapePhone() ? Device::TopOffset() + 6 : GuiUtils::TopMenuHeight())});
}

}  // namespace app
