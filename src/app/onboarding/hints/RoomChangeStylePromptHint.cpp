/*
 * Adds a gallery of room styles to the chat prompt that the base class shows. ShowPrompt turns on
 * the prompt's image block and fills it, and DisposeItem takes the gallery down again, either when
 * the prompt leaves or when this item is destroyed. Since both can happen, DisposeItem has to bear
 * a second call.
 */
#include "app/onboarding/hints/RoomChangeStylePromptHint.h"

#include "app/gallery/filters/RoomStylesList.h"
#include "app/onboarding/hints/ChatPrompt.h"
#include "app/state/EditorHelper.h"
#include "app/ui/gallery/UITileGallery.h"
#include "document/core/AppAnalytics.h"

namespace app {

namespace {

std::string ViewedType() { return RoomBuilderStorage::GetRoomTypeInfo(EditorHelper::ViewedRoom()->RoomType()).type; }

}  // namespace

bool RoomChangeStylePromptHint::IsActive() {
    // The room is tested before ViewedType, which dereferences it.
    return MaterialChangePromptHint::IsActive() && EditorHelper::ViewedRoom() &&
           RoomStylesList::IsAvailableType(ViewedType());
}

void RoomChangeStylePromptHint::ShowPrompt() {
    MaterialChangePromptHint::ShowPrompt();
    if (!ChatPrompt::Instance() || !EditorHelper::ViewedRoom()) return;
    const auto block = ChatPrompt::Instance()->Find("ImageBlock");
    block->SetActive(true);
    // The block was only just turned on; this lays it out before the gallery is built in it.
    Layout::Now();
    gallery_ = UIGalleryBase::Create<UITileGallery>(*block, {.scrolls = false});
    const auto styles = Make<RoomStylesList>(ViewedType());
    styles->SetStartPadding(0), styles->SetRowCellMargin(0);
    controller_ = Make<GalleryController>(*gallery_, styles);
    leaving_ = ChatPrompt::Leaving.Subscribe([this] { DisposeItem(); });
}

void RoomChangeStylePromptHint::DisposeItem() {
    leaving_.End();
    // Emptied first, so a second call skips this part. The command is reached through the
    // controller and goes before it.
    if (const auto controller = std::exchange(controller_, nullptr)) {
        controller->Command()->Dispose();
        controller->Dispose();
    }
    // The gallery is held weakly and may have gone already. Its parent is reached through it, so
    // hiding comes before disposal.
    if (!gallery_) return;
    gallery_->Owner().Parent()->SetActive(false);
    gallery_->Dispose();
}

// Only reports the project's first style, and nothing if it has none.
void RoomChangeStylePromptHint::YesFunc() {
    const auto& styles = EditorHelper::OpenProject()->styles;
    if (!styles.empty()) AppAnalytics::LogEvent(ViewedType(), "RoomStyle", JoinStyles({styles.front()}));
}

}  // namespace app
