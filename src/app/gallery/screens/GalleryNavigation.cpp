/*
 * Turns a photo's id, or the wish to see one's own photos, into a navigation to the details or
 * home screen. Plain values travel in the path, while objects such as a list go in the parameters
 * beside it.
 */
#include "app/gallery/screens/GalleryNavigation.h"

#include "app/gallery/data/OnlineProjectList.h"
#include "app/shell/App.h"
#include "app/shell/Screens.h"
#include "app/social/notifications/NotificationPolls.h"
#include "app/ui/popups/PleaseWaitPopup.h"

namespace app {

namespace {

Parameters With(std::initializer_list<Parameters::element_type::value_type> values) {
    return std::make_shared<Parameters::element_type>(values);
}

// With no current screen the home page is put in front, so the path still has a screen to start
// from.
std::string PathOf(const std::string& screen, App::Query query, bool showComment) {
    if (showComment) query.emplace_back("showComment", "True");
    return (App::CurrentScreen() ? "" : Concat(App::HomePage, "/")) + App::AddParametersString(screen, query);
}

}  // namespace

void NavigatePhoto(const std::string& projectId, bool showCommentOnOpen) {
    if (App::IsNavigating()) return;  // nothing would end the wait
    PleaseWaitPopup::Begin(true);
    RenderingNotificationController::ResetTimer();
    App::Navigate(PathOf(Screens::Details, {{"id", projectId}}, showCommentOnOpen));
}

void NavigatePhotoInStream(const std::string& projectId, bool showCommentOnOpen) {
    // The list is wrapped as Ref<Object> because views ask for "command" by exactly that type.
    App::Navigate(PathOf(Screens::Home, {{"ScreenView", "PublishedProjectsView"}}, showCommentOnOpen),
                  With({{"command", Ref<Object>(Make<OnlineProjectList>(std::vector{projectId}))}}));
}

void NavigateMyPhotos() {
    App::Navigate(Screens::Home, With({{"ScreenView", std::string("MyPhotosView")}, {"no_tabs", std::string("true")}}));
}

}  // namespace app
