/*
 * Leads from a command to pictures of the plan or of the viewed room. The plan commands only
 * decide whether they are visible and open a popup of styles, passing on isShare; the picture is
 * taken from there. The debug exports draw at once through ScreenshotController and hand their
 * textures to WriteAndShow, which encodes them and writes them out.
 */
#include "app/editor/export/FloorPlanCommands.h"

#include <map>

#include "app/editor/export/ExportPictureUtils.h"
#include "app/editor/export/FloorPlanSnapshotPopup.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Device.h"
#include "engine/base/Files.h"
#include "engine/native/Native.h"

namespace app {

namespace {

// By the names of their files. Nothing is opened where there is no picture.
void WriteAndShow(const std::map<std::string, Ref<Texture>>& pictures) {
    // Turns true only after a successful write, so an empty map, or one with nothing but null
    // pictures, ends without a folder or an error.
    bool isAnyWritten = false;
    for (const auto& [name, picture] : pictures) {
        if (!picture) continue;
        // The first failed write ends the loop: later pictures are skipped and the folder stays
        // closed, but files already written remain.
        if (!WriteFile(CacheFolder() / (name + ".png"), ExportPictureUtils::GetTextureBytes(picture, false, true)))
            return NotificationBox::Show("Error", true);
        isAnyWritten = true;
    }
    if (isAnyWritten && Device::IsDesktop()) Native::Get().OpenFolder(CacheFolder());
}

}  // namespace

bool ShareFloorplanFromEditor::Visible() const {
    return Command::Visible() && ProjectController::Instance() && !EditorHelper::SimplifiedUI() &&
           !EditorHelper::EditRoomModeStrict();
}

void ShareFloorplanFromEditor::Click() {
    Dialog::HideAllPopups();
    FloorPlanSnapshotPopup::Create(Make<FloorPlanTypesList>(isShare));
}

bool MakePhoto2D::Visible() const {
    return !EditorHelper::IsOpeningBlueprint() && EditorHelper::IsFloor2D() && ShareFloorplanFromEditor::Visible();
}

void ExportScreenshotAllWalls::Click() {
    Dialog::HideAll(false);
    const Ref<Room> room = EditorHelper::ViewedRoom();
    if (!room) return;
    std::map<std::string, Ref<Texture>> pictures;
    // The size before insertion is the name: the first picture becomes "0", the next "1". A null
    // picture takes a number too, so later ones keep their place in the sequence.
    for (const auto& picture : ScreenshotController::GetAllWallsScreenshot(*room, showOnlyElectricity_))
        pictures.emplace(std::to_string(pictures.size()), picture);
    WriteAndShow(pictures);
}

void ExportScreenshotCeiling::Click() {
    Dialog::HideAll(false);
    if (const Ref<Room> room = EditorHelper::ViewedRoom())
        WriteAndShow({{"ceiling", ScreenshotController::GetCeilingScreenshot(*room)}});
}

void ExportScreenshotFloor::Click() {
    Dialog::HideAll(false);
    WriteAndShow({{"floor", ScreenshotController::GetFloorPlan2DScreenshot()}});
}

void ExportScreenshotFloorPlan::Click() {
    WriteAndShow({{"floorplan", ScreenshotController::GetFloorPlan3DScreenshot()}});
}

}  // namespace app
