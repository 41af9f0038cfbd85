/*
 * Builds a sheet with one row per level and switches all rows between a list and a form for
 * renaming. The chosen step lives in step_; SwitchTo sets it and adjusts the rows, while the
 * buttons ask for it themselves. Adding or removing a level leads to LevelsChanged, which makes
 * all rows anew or closes the sheet. The functions given to buttons and commands hold weak
 * references where the level or the sheet may be gone by the time they run.
 */
#include "app/editor/plan2d/LevelsPopup.h"

#include "app/editor/plan2d/AddLevel.h"
#include "app/editor/plan2d/LevelCommands.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Templates.h"

namespace app {

void LevelsPopup::Create(Step step) {
    if (!ProjectController::Instance()) return;
    // Comes before the new sheet is made, which would otherwise be among those hidden.
    Dialog::HideAllPopups();
    Make<LevelsPopup>(step);
}

LevelsPopup::LevelsPopup(Step step)
    : BottomSheetPopup({.width = Device::IsPortraitPhone() ? GuiUtils::ScreenSize().x : PreferredWidth}), step_(step) {}

void LevelsPopup::Init() {
    BottomSheetPopup::Init();
    SetFromTop(true);
    if (!EditorHelper::IsVisitRoomMode()) AddButtons();
    CreateLevelsList();
    Show(Behind::Dimmed);
}

// It has no button that closes it.
Toolbar& LevelsPopup::InitializeToolbar() {
    Toolbar& bar = Toolbar::Create(*Instance());
    bar.SetOffsets(false, false);
    return bar;
}

void LevelsPopup::AddButtons() {
    const auto add = [this](ToolbarCanvasController& bar, Ref<Command> command, const char* caption, Step step) {
        // Reads step_ whenever it is asked, so one button is seen in each step without SwitchTo
        // having to know the buttons.
        command->visibilityCommand = Make<VisibilityCommand>([this, step] { return step_ == step; });
        const auto button = Make<ToolbarButton>(command, caption);
        button->color = Colors::kAccent;
        bar.AddButton(button);
    };
    add(GetToolbar().Right(), Make<CustomActionCommand>([this] { SwitchTo(Step::Rename); }, "SwitchToSecondStep"),
        "Rename", Step::List);
    add(GetToolbar().Right(), Make<CustomActionCommand>([this] { SwitchTo(Step::List); }, "SwitchToFirstStep"), "Done",
        Step::Rename);
    // The sheet may have closed before the level is added. Then a new one is opened to show the
    // result.
    add(GetToolbar().Left(), Make<AddLevel>([self = WeakRef(this)] {
            if (self && self->Instance() && !self->IsClosing()) self->LevelsChanged();
            else Create(Step::List);
        }),
        "Add", Step::List);
}

void LevelsPopup::CreateLevelsList() {
    // The old rows leave rows_ before they are destroyed, so the list holds only the new ones.
    for (const auto& row : std::exchange(rows_, {})) row->Destroy();
    for (const Level* level : EditorHelper::OpenProject()->building->Levels()) {
        const auto row = Templates::Instantiate("Dialogs/levels-dialog/levels-dialog-item", &ContentContainer());
        auto* shown = AbstractController::For<LevelController>(level);
        if (!row || !shown) continue;
        // Each row goes above those before it: levels 0, 1, 2 are seen as 2, 1, 0, while rows_
        // keeps them as 0, 1, 2.
        row->SetSiblingIndex(0);
        rows_.push_back(row);
        InitLevelItem(*row, *shown);
    }
    // Must follow the loop, since the new rows still need the look of the current step and the
    // remove buttons depend on how many rows there are.
    SwitchTo(step_);
}

void LevelsPopup::InitLevelItem(SceneObject& row, LevelController& shown) {
    const WeakRef<LevelController> level(&shown);
    row.SetName(Concat("level-", shown.LevelIndex()));
    row.Find("Mark")->SetActive(&shown == BaseEditorView::ViewLevel());
    auto* text = row.Find("StaticText")->Get<Label>();
    auto* input = row.Find("InputField")->Get<InputField>();
    text->SetText(I18n::Drawn(shown.Title()));
    input->SetTextSilently(ToReadingOrder(shown.Title()));
    input->SetSelectsOnEntry(true);

    row.Get<Button>()->Clicked.Subscribe(*this, [this, level] {
        // While renaming, a tap on the row neither changes the view nor closes the sheet.
        if (step_ == Step::Rename) return;
        if (level) BaseEditorView::SetViewLevel(*level);
        Dispose();
    });
    input->EditEnded.Subscribe(*this, [level, text, input](const std::string& title) {
        if (!level) return;
        level->SetTitle(title);
        // Both show the title read back from the level, not the typed text, so they agree with
        // what it holds.
        text->SetText(I18n::Drawn(level->Title()));
        input->SetTextSilently(ToReadingOrder(level->Title()));
    });
    row.Find("RemoveButton")->Get<Button>()->Clicked.Subscribe(*this, [self = WeakRef(this), level] {
        // The index is asked for at the tap, because it may have changed since the row was made.
        if (level)
            RemoveLevel::StaticClick(level->LevelIndex(), [self] {
                if (self && self->Instance()) self->LevelsChanged();
            });
    });
}

void LevelsPopup::SwitchTo(Step step) {
    step_ = step;
    const bool isList = step == Step::List;
    InitTitle(I18n::Translate(isList ? "#FloorsTitle" : "Rename"));
    for (const auto& row : rows_) {
        const auto input = row->Find("InputField");
        // Editing ends before the field's object is switched off.
        if (isList) input->Get<InputField>()->Deactivate();
        input->SetActive(!isList);
        row->Find("StaticText")->SetActive(isList);
        row->Find("ImageContainer")->SetActive(isList);
        // The last level gets no remove button; the removal itself would refuse it as well.
        row->Find("RemoveButtonContainer")->SetActive(isList && rows_.size() > 1 && !EditorHelper::IsVisitRoomMode());
    }
}

void LevelsPopup::LevelsChanged() {
    // A single level leaves nothing to choose from, and the command that opens this sheet is
    // hidden then too.
    if (EditorHelper::OpenProject()->building->Levels().Count() < 2) return Dispose();
    CreateLevelsList();
    UpdateSize();
}

}  // namespace app
