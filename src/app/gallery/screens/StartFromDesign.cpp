#include "app/gallery/screens/StartFromDesign.h"

#include "app/gallery/data/OnlineProjectList.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/home/ProjectCommands.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/App.h"
#include "app/shell/LateAnswer.h"
#include "app/shell/Screens.h"
#include "app/ui/popups/NotificationBox.h"

namespace app {

namespace {

constexpr double kPatience = 5;  // seconds, real ones like those of the network

Routine WaitingForDesigns(Ref<OnlineProjectList> list) {
    const auto answer = LateAnswer::Await();
    for (const double end = Clock::Steady() + kPatience;
         answer->IsAwaited() && list->IsLoading() && Clock::Steady() < end;)
        co_await NextFrame();
    if (answer->IsAwaited() && !list->Items().empty())
        co_return answer->Open([list] {
            App::Navigate(Screens::OnlineProjects, std::make_shared<Parameters::element_type>(
                                                       Parameters::element_type{{"command", Ref<Object>(list)}}));
        });
    const bool hasAnswered = list->LoadStatus() == OnlineProjectList::LoadStatusTypes::Ready;
    list->Dispose();
    if (!answer->Take()) co_return;
    // Unless the person has gone somewhere else meanwhile.
    const auto fallBack = [from = App::Path()] {
        if (App::Path() == from) Make<BlankProject>()->Click();
    };
    // There are none of that kind, or a new backend is still taking their photos: the connection is sound.
    if (hasAnswered) NotificationBox::Tell("#NoDesignsOfKind", fallBack, 2);
    else NotificationBox::Show("#CheckInternetConnectionAndTryAgain", true, fallBack, 2);
}

}  // namespace

void StartFromDesign(const std::string& roomType) {
    RoomBuilderState::Reset(roomType);
    RoomBuilderState::Current().Filter().SetUseRecentlyDesign(false);
    RoomBuilderState::Current().isEditableRoomCreate = true;
    const auto list = Make<OnlineProjectList>();
    list->allowShowLoading = list->isIdeasList = false;
    list->RestartGallery();
    StartRoutine(ServerApi::Host(), WaitingForDesigns(list));
}

}  // namespace app
