/*
 * Runs the downloads for a document as a routine of their own and waits beside it with a progress
 * dialog, for a limited time.
 */
#include "app/editor/catalog_ui/MissingParts.h"

#include "app/editor/catalog_ui/DownloadDialogController.h"
#include "app/server/api/ServerApi.h"
#include "app/server/assets/UserAssetEntityStorage.h"
#include "app/server/downloads/ImagesApi.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"

namespace app {

using namespace document;

Routine FetchMissingParts(std::string document, bool permanent) {
    constexpr double kPatienceSeconds = 8;
    // Captures nothing and takes its arguments by value, so the routine owns what it needs after
    // each wait.
    const auto fetch = [](std::string xml, bool permanent) -> Routine {
        co_await UserAssetEntityStorage::DownloadUserAssets(UserAssetEntityStorage::FindUserAssets(xml), true,
                                                            permanent);
        if (ServerApi::HasBackend())
            co_await ImagesApi::DownloadCustomImages(CustomImages::FindCustomImages(xml), true, permanent);
    };
    // Started on the server's host, apart from this routine, so that it can go on when the waiting
    // below ends.
    const RunningRoutine fetching = StartRoutine(ServerApi::Host(), fetch(std::move(document), permanent));
    if (!ServerApi::HasBackend()) co_return;  // the cache has given what it has
    // While fetching runs the count is at least 1, even when no picture is loading, for instance
    // during the models; 0 means that it is done.
    co_await DownloadDialogController::ProcessDownloading(
        &Canvas::PopupLayer().Owner(), "ImagesLoadedTime",
        [&] { return fetching.IsRunning() ? std::max(1, ImagesApi::AllLoadingImagesCount()) : 0; },
        [until = Clock::Steady() + kPatienceSeconds] { return Clock::Steady() > until; });
}

}  // namespace app
