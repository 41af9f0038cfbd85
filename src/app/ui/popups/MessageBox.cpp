/*
 * Builds a modal box from a template, waits for one answer and runs the chosen button's handler
 * after the frame. Open registers the box, dims the screen and calls Build, which runs again
 * whenever the resolution changes. Buttons, the close button, the back key and a tap on the
 * background all end in Answer. That hides the box first and then passes a copy of the button to a
 * routine. A living panel_ is the sign that the box is still open.
 */
#include "app/ui/popups/MessageBox.h"

#include <algorithm>

#include "app/ui/ContentView.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/ErrorHelper.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// Those that are open.
std::vector<Ref<MessageBoxCanvas>>& Boxes() {
    // Made once and never freed, so no box is destroyed by static cleanup at exit.
    static auto* boxes = new std::vector<Ref<MessageBoxCanvas>>();
    return *boxes;
}

// Both parameters are taken by value: the routine outlives the call, and the box that owned the
// button may be gone by the end of the frame.
Routine ClickAtEnd(DialogButton button, std::string text) {
    co_await EndOfFrame();
    button.Click(text);
}

// A second press isn't meant for what lies behind, nor for the next question.
void OnPress(Button& button, std::function<void()> action) {
    button.Clicked.Subscribe(button, [action = std::move(action)] { Input::SkipSecondPress(), action(); });
}

// Shows a text, or leaves its place to others.
Label* SetText(const SceneObject& panel, const char* part, const std::string& text) {
    const auto object = panel.Find(part);
    auto* label = object ? object->Get<Label>() : nullptr;
    if (label) label->SetText(text), object->SetActive(!text.empty());
    return label;
}

}  // namespace

// ---- MessageBox ----

void MessageBox::Show(DialogParameters parameters, bool forceVertcialLayout) {
    const size_t count = parameters.buttons.size() + (parameters.cancelButton ? 1 : 0);
    // Index 0 is valid as soon as there is one button, be it the cancel button or the first of the
    // others. A box without buttons has no active one and is no error.
    if (!parameters.ActiveButton() && count > 0) {
        ErrorHelper::LogError("Invalid ActiveButton index");
        parameters.activeButton = 0;
    }
    if (parameters.hidePopups) Dialog::HideAllPopups();
    MessageBoxCanvas::Show(std::move(parameters), false, "", false, forceVertcialLayout || count > 2);
}

void MessageBox::Show(Caption title, Caption message, std::function<void()> action, bool hidePopups) {
    Show({.title = std::move(title),
          .text = std::move(message),
          .cancelButton = DialogButton("OK", std::move(action)),
          .hidePopups = hidePopups});
}

bool MessageBox::IsDialogShown() { return MessageBoxCanvas::IsShown(); }

// ---- The box ----

bool MessageBoxCanvas::IsShown() {
    // panel_ is weak, so a box whose panel was destroyed from elsewhere is dropped here rather
    // than counted as open.
    std::erase_if(Boxes(), [](const auto& box) { return !box->panel_; });
    return !Boxes().empty();
}

void MessageBoxCanvas::Show(DialogParameters parameters, bool noCancelCallbackOnClose, const std::string& templateName,
                            bool isGreenButtons, bool forceVertcialLayout) {
    const auto box =
        Make<MessageBoxCanvas>(std::move(parameters), templateName.empty() ? "BuyDialog/message-box" : templateName);
    box->parameters_.isVertical |= forceVertcialLayout;
    box->cancelsOnClose_ = !noCancelCallbackOnClose, box->isGreen_ = isGreenButtons;
    box->Open();
}

void MessageBoxCanvas::Open() {
    Input::SkipSecondPress();  // it isn't meant for the button that comes there
    parameters_.SplitTitle();
    // This reference keeps the box alive once the caller has let go of its own; Hide removes it.
    Boxes().push_back(this);
    background_ = Background::Show(0.25f);
    background_->OnTap([this] { Close(); });
    Build();
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) {
        // Keep comes first, because Build destroys the old panel together with what was typed in
        // it.
        if (panel_) Keep(*panel_), Build();
    });
}

void MessageBoxCanvas::Build() {
    // On a rebuild the old panel and its key registration have to go, or two would answer.
    if (panel_) panel_->Destroy();
    if (backKey_) backKey_->Unregister();
    const auto panel = Templates::Instantiate(templateName_, &Canvas::PopupLayer().Owner());
    if (!panel) return Hide();  // rather none than one that can't be closed
    panel_ = panel;
    panel->SetName("MessageBox");
    if (const auto close = panel->Find("Close"))
        if (auto* button = close->Get<Button>()) OnPress(*button, [this] { Close(); });
    Fill(*panel);

    const bool isVertical = parameters_.isVertical || Device::IsPortraitPhone() || parameters_.buttons.size() > 3;
    Rectangle& area = *Rectangle::Of(panel.Get());
    const float room = GuiUtils::ScreenSize().x - 32;
    // On a screen 360 wide the room is 328, so a column gets 320 and a row 328 instead of 440.
    area.SetWidth(std::min(room, isVertical ? 320.f : 440.f));
    if (auto* title = SetText(*panel, "Title", parameters_.title.Text()))
        GuiUtils::BalanceLines(*title, area.Width() - 72);
    if (auto* text = SetText(*panel, "Text", parameters_.text.Text())) GuiUtils::BalanceLines(*text, area.Width() - 40);
    BuildButtons(*panel, isVertical);
    // A long text scrolls where the screen is too low for it.
    if (const auto view = panel->Find("Panel")) {
        view->SetActive(!parameters_.text.IsEmpty());
        view->GetOrAdd<ContentView>()->FitInto(
            area, GuiUtils::ScreenSize().y - float(Device::TopOffset() + Device::BottomOffset()) - 32);
    }
    if (auto* animator = panel->Get<Animator>()) animator->ShowClosed(), animator->Open();
    backKey_ = CloseOnEscOrBackPopup::Register(
        *panel, [this] { Close(); }, false,
        [this] {
            if (!TakesReturn()) Answer(parameters_.ActiveButton());
        });
}

void MessageBoxCanvas::BuildButtons(SceneObject& panel, bool isVertical) {
    // The click handlers below hold pointers into parameters_, so its buttons must not be changed
    // while the panel is there.
    const DialogButton* active = parameters_.ActiveButton();
    const DialogButton* cancel = parameters_.cancelButton ? &*parameters_.cancelButton : nullptr;
    std::vector<const DialogButton*> buttons;
    for (const DialogButton& button : parameters_.buttons) buttons.push_back(&button);
    // The cancel button ends a column but starts a row. With A, B and cancel C a row reads C, A,
    // B.
    if (cancel) buttons.insert(isVertical ? buttons.end() : buttons.begin(), cancel);
    // Brings the active button to the front and leaves the others in order. With B active, C, A, B
    // becomes B, C, A if isActiveFirst_ is set; a row of A and B without a cancel button becomes
    // B, A.
    if (isActiveFirst_ || (!cancel && !isVertical))
        std::ranges::stable_partition(buttons, [&](auto* button) { return button == active; });

    // The template's one button serves as the pattern for the clones and is destroyed after the
    // loop. A template without it gets no buttons.
    const auto first = panel.Find("Button");
    if (!first) return;
    SceneObject& row = *first->Parent();
    Ref<SceneObject> cancelling;
    for (const DialogButton* button : buttons) {
        const auto object = first->Clone(&row);
        if (button == cancel) cancelling = object;
        const bool isActive = button == active;
        const Color color = button->isDelete       ? Colors::kDanger
                            : isActive && isGreen_ ? Colors::kSuccess
                                                   : Colors::kAccent;
        if (auto* ground = object->Get<Image>()) {
            ground->SetColor(isActive ? color : Colors::kWhite);
            ground->SetOutline(isActive ? 0 : 1, color);
        }
        if (auto* label = object->GetBelow<Label>()) {
            label->SetText(button->caption.Text());
            label->SetColor(isActive ? Colors::kWhite : color);
        }
        if (auto* control = object->GetBelow<Button>()) OnPress(*control, [this, button] { Answer(button); });
    }
    first->Destroy();

    // Side by side while all captions fit.
    auto* column = row.Get<VerticalGroup>();
    if (isVertical || !column || buttons.size() < 2) return;
    // The clones are new, so the layout has to be worked out before widths can be read.
    Layout::Now();
    // What a caption may take up in a row: with two buttons, a width of 400 and a spacing of 10 it
    // is (400 - 10) / 2 - 32 = 163. One wider caption is enough to keep the column.
    const float width = (row.Get<VerticalGroup>()->Area().Width() - column->Spacing()) / float(buttons.size()) - 32;
    if (std::ranges::any_of(row.GetAllBelow<Label>(), [&](auto* label) { return label->PreferredWidth() > width; })) {
        if (cancelling) cancelling->SetSiblingIndex(int(row.Children().size()) - 1);  // in a column it comes last
        return;
    }
    // Read before the column is destroyed, so that the row can take the spacing over.
    const float spacing = column->Spacing();
    column->Destroy();
    auto* group = row.Add<HorizontalGroup>();
    group->SetSpacing(spacing);
    group->SetExpand(true, false);
}

// ---- The answer ----

void MessageBoxCanvas::Close() {
    // Without a cancel button, or when cancelsOnClose_ is off, the answer is null: the box goes
    // and no handler runs.
    Answer(cancelsOnClose_ && parameters_.cancelButton ? &*parameters_.cancelButton : nullptr);
}

void MessageBoxCanvas::Answer(const DialogButton* button) {
    if (!panel_) return;
    // Hide drops the reference in Boxes, which may be the last one. The button lies in
    // parameters_, so the box must live until ClickLater has copied it.
    const Ref<MessageBoxCanvas> self = this;
    Hide();
    if (button) ClickLater(*button, button->caption.Text());
}

void MessageBoxCanvas::ClickLater(const DialogButton& button, std::string text) {
    StartRoutine(RoutineHost(), ClickAtEnd(button, std::move(text)));
}

void MessageBoxCanvas::Hide() {
    const Ref<MessageBoxCanvas> self = this;
    std::erase(Boxes(), self);
    if (backKey_) backKey_->Unregister();
    if (background_) background_->Hide();
    if (panel_) panel_->Destroy();
    // From here on a further Answer returns at once, so a box is answered no more than once.
    panel_ = nullptr;
}

}  // namespace app
