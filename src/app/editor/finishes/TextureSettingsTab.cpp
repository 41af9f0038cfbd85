/*
 * Builds the form that edits the kind, colour, texture and turn of a finish, and keeps it up to
 * date. Each field works through callbacks on a command object that reads and writes the finish.
 * Events from the selection and the history just set flags, and Step() does the refreshing later.
 * A slide of the turn is one transaction: Turn() opens it at the first change, and Step() commits
 * it once no pointer is down. While isSettingSlider_ is set, Turn() ignores the slider, so that a
 * value set by the code isn't taken for the user's.
 */
#include "app/editor/finishes/TextureSettingsTab.h"

#include "app/editor/finishes/FormControls.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/widgets/RotationSliderController.h"
#include "document/core/AppAnalytics.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Templates.h"

namespace app {

TextureSettingsTab& TextureSettingsTab::Create(SceneObject& parent, float top, EditedFinish finish) {
    const auto view = Templates::Instantiate("Dialogs/material-properties", &parent);
    view->SetAsFirstSibling();
    Rectangle::Of(view.Get())->Fill(0, 0, 0, top);
    auto& tab = *view->Add<TextureSettingsTab>();
    // Must be set before the Init methods, which hand copies of it to their commands.
    tab.finish_ = std::move(finish);

    SceneObject& column = *view->Find("MaterialProperties");
    tab.InitMaterialList(column);
    tab.InitColorField(column);
    tab.InitTextureField(column);
    tab.InitRotationSlider(column);

    // Several events before the next Step() cost one refresh. A new selection renews the fields,
    // while a finished transaction renews the slider as well.
    ProjectController::SelectionChanged.Subscribe(tab, [&tab](const SelectionChange&) { tab.areFieldsOld_ = true; });
    if (const auto project = EditorHelper::OpenProject())
        project->history->TransactionsFinished.Subscribe(tab, [&tab] { tab.areFieldsOld_ = tab.isSliderOld_ = true; });
    return tab;
}

void TextureSettingsTab::InitMaterialList(SceneObject& column) {
    // The callbacks share this one command, and their copies of the Ref keep it alive after the
    // method has returned.
    const auto kind = Make<SetMaterialName>(finish_);
    MaterialListController::Create(column, "Material",
                                   {.items = [kind] { return kind->GetItems(); },
                                    .selection = [kind] { return kind->Selection(); },
                                    .select = [kind](const auto& tile) { kind->SetSelection(*tile); }});
}

void TextureSettingsTab::InitColorField(SceneObject& column) {
    const auto color = Make<SetHexColor>(finish_);
    InputFieldControllerColor::Create(column, "Color", "Hex Color",
                                      {.text = [color] { return color->Value(); },
                                       .setText = [color](const std::string& text) { color->SetValue(text); },
                                       .color = [color] { return color->DefaultColor(); }});
}

void TextureSettingsTab::InitTextureField(SceneObject& column) {
    const auto texture = Make<SetMaterialTexture>(finish_);
    // No texture reads as empty text, which also hides the button for removing it.
    const auto path = [texture] { return texture->Value().value_or(""); };
    const auto setPicture = [texture, finish = finish_](const std::string& picture, int width, int height) {
        texture->ReplaceTexture(picture, width, height);
        // A new picture may repeat at another size, so the command for the size follows at once if
        // it is enabled.
        if (const auto scale = Make<TextureScale>(finish); scale->Enabled()) scale->Click();
    };
    TextureButton& field =
        TextureButton::Create(column, "Texture", {path, setPicture, [texture] { return texture->IsSeeThrough(); }});
    field.AddButton("#TextureScaleBtn", Make<TextureScale>(finish_, true));

    const auto remove = Make<CustomActionCommand>([texture] { texture->SetValue(std::nullopt); }, "RemoveTexture");
    remove->visibilityCommand = Make<VisibilityCommand>([path] { return !path().empty(); });
    field.AddButton("Remove", remove);
}

// ---- The turn ----

void TextureSettingsTab::InitRotationSlider(SceneObject& column) {
    rotate_ = Make<RotateMaterial>(finish_);
    // The slider is made with a start value, and a call of Turn() for that must not open a
    // transaction.
    isSettingSlider_ = true;
    slider_ = Make<RotationSliderController>(
                  column, [this](int degrees) { Turn(degrees); }, Angle())
                  ->Instance();
    isSettingSlider_ = false;
}

// In C++ the remainder keeps the sign, so 360 is added before the second one: -90 gives 270, 450
// gives 90 and 360 gives 0.
float TextureSettingsTab::Angle() const { return float((rotate_->Value() % 360 + 360) % 360); }

void TextureSettingsTab::Turn(int degrees) {
    if (isSettingSlider_) return;
    // The first change of a slide gets here and later ones find sliding_ set. Without an open
    // project the finish is set with no transaction.
    if (!sliding_ && EditorHelper::OpenProject()) {
        sliding_ = EditorHelper::OpenProject()->history;
        sliding_->OpenTransaction(true);  // the surface turns as the finger moves
    }
    rotate_->SetValue(degrees);
    AppAnalytics::LogEvent(GuiUtils::GetEventCategory(Owner()), rotate_->GetLogEventId(), ToText(degrees));
}

void TextureSettingsTab::EndSlide() {
    // Clearing sliding_ first makes a second call harmless. If something else has closed the
    // transaction meanwhile, there is nothing left to commit.
    const auto history = std::exchange(sliding_, nullptr);
    if (history && !history->TransactionClosed()) history->CommitTransaction();
}

void TextureSettingsTab::Step() {
    // As long as the finger is down nothing is refreshed, so the slider isn't moved under it. The
    // flags stay set until the slide is over.
    if (sliding_ && EventSystem::PointersDown() > 0) return;
    EndSlide();
    // The flag is cleared before the work, so an event raised by a refresh counts for the next
    // Step().
    if (std::exchange(areFieldsOld_, false))
        for (auto* field : Owner().GetAllBelow<ICanRefreshValue>()) field->RefreshValue();
    if (std::exchange(isSliderOld_, false)) {
        isSettingSlider_ = true;
        slider_->GetBelow<Slider>()->SetValue(Angle());
        isSettingSlider_ = false;
    }
}

void TextureSettingsTab::Destroyed() {
    // The tab can go in the middle of a slide, and its transaction must not stay open in the
    // history.
    EndSlide();
    Component::Destroyed();
}

}  // namespace app
