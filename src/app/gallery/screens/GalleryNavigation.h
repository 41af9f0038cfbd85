#pragma once

#include <string>

// Short ways to a photo. Each goes on from the present screen, or from the home screen while there is none.
namespace app {

// Over the whole screen, whether it lies on this device or on the server.
void NavigatePhoto(const std::string& projectId, bool showCommentOnOpen = false);
// As a card, with its likes and comments.
void NavigatePhotoInStream(const std::string& projectId, bool showCommentOnOpen = false);
void NavigateMyPhotos();

}  // namespace app
