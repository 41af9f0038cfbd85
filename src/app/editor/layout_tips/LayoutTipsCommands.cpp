/*
 * Decides which tip commands are offered and what a click does, from two flags of the viewed
 * room's controller. Before tips are active, only the command that turns them on can show;
 * afterwards come the one for more tips and the eye, and while tips are hidden just the eye. Each
 * derived Visible() asks the base first, which makes sure that Tips() isn't null.
 */
#include "app/editor/layout_tips/LayoutTipsCommands.h"

#include "app/editor/layout_tips/LayoutTipButtons.h"
#include "app/state/EditorHelper.h"

namespace app {

namespace {

// Viewed() makes the room's controller if there is none yet, so even asking for visibility can
// start the wait for similar rooms.
LayoutTipsController* Tips() { return LayoutTipButtons::AllowLayoutTips() ? LayoutTipsController::Viewed() : nullptr; }

}  // namespace

bool LayoutTipsBaseCommand::Visible() const {
    return Command::Visible() && Tips() && Tips()->SimilarProjectsCount() > 0 && !EditorHelper::RenderMode() &&
           !EditorHelper::EditRoomModeStrict() && !EditorHelper::IsMeasuringMode() &&
           (!EditorHelper::IsNewProject() || EditorHelper::Session()->skipAllHints);
}

bool ShowLayoutTips::Visible() const {
    return LayoutTipsBaseCommand::Visible() && !Tips()->isActiveTips && Tips()->isVisibleTips;
}

void ShowLayoutTips::Click() {
    if (!Tips()) return;
    Tips()->isActiveTips = true;
    LayoutTipButtons::LoadNext(true, true);
}

bool MoreTips::Visible() const {
    return LayoutTipsBaseCommand::Visible() && Tips()->isActiveTips && Tips()->isVisibleTips;
}

void MoreTips::Click() { LayoutTipButtons::LoadNext(true, true); }

bool HideShowLayoutTips::Visible() const { return LayoutTipsBaseCommand::Visible() && Tips()->isActiveTips; }

std::string HideShowLayoutTips::Icon() const {
    return Tips() && !Tips()->isVisibleTips ? "icon_3d_editor/eye_close@2x.png" : "icon_3d_editor/eye@2x.png";
}

void HideShowLayoutTips::Click() {
    if (!Tips()) return;
    Tips()->isVisibleTips = !Tips()->isVisibleTips;
    // The buttons stay in existence while hidden, so showing them needs no new load.
    LayoutTipButtons::UpdateVisibility(Tips()->isVisibleTips);
}

}  // namespace app
