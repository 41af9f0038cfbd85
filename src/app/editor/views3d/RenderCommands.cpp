/*
 * Runs render mode from its buttons: going in and out, choosing a quality, adjusting brightness
 * and ordering the picture. The buttons share one order, RenderController::RenderState, so a
 * choice made by one shows in the captions and visibility of the others. Clicks only set the mode
 * in EditorHelper; FollowMode reacts to the change by resetting the order and making or removing
 * the picker of photo and panorama. An order is answered later, when the mode may have been left
 * already, and a count of entries tells the cases apart.
 */
#include "app/editor/views3d/RenderCommands.h"

#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/editor/export/MakeScreenshot.h"
#include "app/editor/export/RenderController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/views3d/BrightnessPopup.h"
#include "app/editor/views3d/HelpRenderPhoto.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/editor/views3d/RenderModeUIController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/model/RoomTypes.h"
#include "engine/input/Input.h"

namespace app {

namespace {

ExportParameters& Order() { return RenderController::RenderState; }

// MakePhoto::Click remembers this count, so that a late answer doesn't end a mode that was entered
// anew.
int framings = 0;  // how often the mode was entered

bool IsIn3D() { return !EditorHelper::SimplifiedUI() && EditorHelper::IsLoaded() && EditorHelper::Is3D(); }

// Empty when no room is viewed.
std::string ViewedRoomType() { return EditorHelper::ViewedRoom() ? EditorHelper::ViewedRoom()->RoomType() : ""; }

// The picture is taken after the flash, and is to show what one saw before it.
void HoldStill() {
    // Other views than the panorama view are left as they are.
    if (auto* view = dynamic_cast<PanoramaView*>(BaseEditorView::Current())) view->HoldStill();
}

void OpenCatalog() {
    const auto command = Make<AddFurniture>();
    AppAnalytics::LogEvent("Render", command->GetLogEventId());
    command->Click();
    command->Dispose();
}

// Also runs as the answer to a popup, when the 3D view may be gone by then; hence the check here
// too.
void Enter() {
    if (!IsIn3D()) return;
    EditorHelper::SetRenderMode(true);
    RenderModeState::Entered.Raise();
    if (!Settings::HelpRenderPhotoShown())
        HelpRenderPhoto::Show(ViewedRoomType(), "#HelpRenderCreatePhotoText", {"#GotIt", [] {}});
}

void Leave() {
    if (!EditorHelper::IsLoaded()) return;
    Dialog::HideAllPopups();
    EditorHelper::SetRenderMode(false);
}

}  // namespace

// ---- The mode ----

bool RenderModeState::Visible() const { return Command::Visible() && IsIn3D() && EditorHelper::RenderMode() != state_; }

// Leaving needs no more than a loaded editor. Entering without a backend address takes a
// screenshot instead and never sets the mode. Otherwise the mode starts at once, or a popup first
// offers the catalog beside it.
void RenderModeState::Click() {
    Input::SkipSecondPress();  // the way out of the editor, or what shares, has the same place
    if (!state_) return Leave();
    if (!EditorHelper::IsLoaded()) return;
    if (AppSettingsController::BackendUrl().empty()) {  // nobody takes better ones
        HoldStill();
        return MakeScreenshot::KeepView();
    }
    Dialog::HideAllPopups();
    const auto level = EditorHelper::ViewedLevel();
    // One earlier render is enough to skip the hint, whatever the level holds.
    if (Settings::RenderedProjectCount() > 0 ||
        ProjectHelper::FurnitureLimitReached(level.Get(), FurnitureAddedRichedToShowRenderHint()))
        return Enter();
    HelpRenderPhoto::Show(ViewedRoomType(), "#HelpRenderMakePhotoText", {"#HelpRenderMakePhotoButton", OpenCatalog},
                          {"#HQImage", Enter});
}

// Acts on changes only: false to true makes the picker, and a second true returns early. The
// previous value is static, so it is shared by all callers and outlives any one editor.
void RenderModeState::FollowMode() {
    static bool wasOn = false;
    const bool isOn = EditorHelper::RenderMode();
    if (std::exchange(wasOn, isOn) == isOn) return;
    // Comes before the picker is made, because Create writes its own choice into the order.
    RenderController::InitRenderState();
    if (isOn) return framings++, RenderModeUIController::Create();
    Order().renderQualityType = RenderQualityType::HD;
    RenderModeUIController::Dispose();
}

// A hall, or no viewed room at all, asks for 4 items, a bedroom for 6.
int RenderModeState::FurnitureAddedRichedToShowRenderHint() {
    const std::string type = ViewedRoomType();
    return !EditorHelper::ViewedRoom() || type == "bathroom" || type == "garage" || type == "hall" ? 4 : 6;
}

// ---- The order ----

bool MakePhoto::Visible() const { return EditorHelper::RenderMode() && IsIn3D(); }

// HD goes without a quality in its name; the higher ones put theirs into the text.
Caption MakePhoto::Caption() const {
    const bool isPanorama = Order().isPanoramaRender;
    if (Order().renderQualityType == RenderQualityType::HD) return isPanorama ? "#HQPanorama" : "#HQImage";
    return I18n::Translate(isPanorama ? "#HDPanorama" : "#HDImage",
                           {RenderController::GetQualityStr(Order().renderQualityType, isPanorama)});
}

// Disabled until the answer comes, so a second tap can't order twice. The callback holds a Ref to
// keep this command alive until then. Ordered at count 3, left and entered again, the count is 4
// and the answer leaves the mode alone.
void MakePhoto::Click() {
    SetEnabled(false);
    HoldStill();
    Ordered.Raise();
    RenderController::StartRender([self = Ref(this), framing = framings](bool) {
        self->SetEnabled(true);
        if (EditorHelper::RenderMode() && framing == framings) Leave();  // else they are at something else
    });
}

// With a command for each quality, only the one that matches the order shows, so a choice in the
// dialog swaps the buttons.
bool RenderQualityState::Visible() const {
    return Command::Visible() && EditorHelper::RenderMode() && Order().renderQualityType == state_;
}

Caption RenderQualityState::Caption() const {
    return I18n::Translate("#QualityState", {RenderController::GetQualityStr(state_, Order().isPanoramaRender)});
}

// Qualities for which GetQualityStr gives an empty label for the present kind of picture aren't
// offered. A choice only writes to the order.
void RenderQualityState::Click() {
    DialogParameters question{.title = "#Quality", .cancelButton = DialogButton("Cancel"), .isVertical = true};
    for (const auto quality : {RenderQualityType::HD, RenderQualityType::FullHD, RenderQualityType::UltraHD})
        if (const auto label = RenderController::GetQualityStr(quality, Order().isPanoramaRender); !label.empty())
            question.buttons.emplace_back(label, [quality] { Order().renderQualityType = quality; });
    MessageBox::Show(std::move(question));
}

bool AdjustBrightness::Visible() const { return EditorHelper::RenderMode() && IsIn3D(); }

void AdjustBrightness::Click() { Make<BrightnessPopup>(); }

}  // namespace app
