/*
 * Looks up the remote id of a card's project afresh on every call.
 */
#include "app/social/comments/ICommentedCard.h"

#include "app/gallery/data/OnlineProjectData.h"

namespace app {

std::string CardRef::RemoteId() const {
    const auto project = card_->OnlineData();
    return project ? project->RemoteId() : "";
}

}  // namespace app
