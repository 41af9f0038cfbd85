/*
 * Polls the import service and moves waiting assets on to their next status. Step decides when a
 * poll starts and lets one run at a time; Poll refreshes the account's assets, asks for the tasks
 * of those that await a bundle or thumbnails, and passes the answers to Handle. Handle chooses by
 * the task's status and the asset's, and leaves the actual step to ModelUploader or
 * ThumbnailRenderer. Their events come back through the subscriptions made in Created and go on to
 * this class's listeners and to the lists. Assets are looked up again after each wait, because
 * they can be replaced or saved meanwhile.
 */
#include "app/asset_editor/import/AssetProcessor.h"

#include <algorithm>

#include "app/asset_editor/import/ModelUploader.h"
#include "app/asset_editor/import/ThumbnailRenderer.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/server/account/UserProfile.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/server/assets/ImportServiceApi.h"
#include "document/catalog/AssetSettings.h"

namespace app {

namespace {

using enum AssetStatus;

// Weak, so an editor that lets go of its asset ends the substitution by itself. The holder is
// never destroyed, so it stays usable while other statics are torn down.
WeakRef<Asset>& EditingAsset() {
    static auto* asset = new WeakRef<Asset>();
    return *asset;
}

void TellLists(const Ref<Asset>& asset) {
    if (asset->furnitureInfo) FurnitureAssetHelper::ItemChanged.Raise(asset->furnitureInfo);
}

void OnStatusChanged(const Ref<Asset>& asset) {
    // The guard keeps a failing listener from stopping the lists' notice below.
    Guarded("AssetProcessor.StatusChanged", [&] { AssetProcessor::StatusChanged.Raise(asset); });
    TellLists(asset);
}

// As they are now: one may have been opened or saved while a request was on its way.
std::vector<Ref<Asset>> Unprocessed() {
    auto assets = UserAssetStorage::GetAssets(true);
    std::ranges::copy(BuiltinAssetStorage::GetAssets(true), std::back_inserter(assets));
    for (Ref<Asset>& asset : assets)
        if (EditingAsset() && EditingAsset()->id == asset->id) asset = EditingAsset().Lock();
    return assets;
}

Ref<Asset> AssetOf(const ConversionTask& task) {
    for (const auto& asset : Unprocessed())
        if (asset->metaInfo->serverId == task.id) return asset;
    return nullptr;
}

// The error states count as awaiting too, so a failed asset can still take a result, although Poll
// doesn't ask about it.
bool AwaitsBundle(const Asset& asset) { return asset.GetStatus() == BundleAwaited || asset.GetStatus() == BundleError; }
bool AwaitsThumbnails(const Asset& asset) {
    return asset.GetStatus() == ThumbnailsAwaited || asset.GetStatus() == ThumbnailsError;
}

// Asset and task are taken by value because this coroutine can outlive the caller's variables. The
// error travels inside the task to whichever step the asset was waiting for; with no asset, or one
// that awaits nothing, it is just logged.
Routine Fail(Ref<Asset> asset, ConversionTask task, std::string error) {
    task.status = TaskStatus::error;
    task.error = std::move(error);
    if (asset && AwaitsThumbnails(*asset)) co_await ThumbnailRenderer::ProcessRenderingComplete(asset, task);
    else if (asset && AwaitsBundle(*asset)) co_await ModelUploader::ProcessBundleComplete(asset, task);
    else Log::Error(Concat("Error tasks:\n", asset ? "" : "Unable to find asset - ", task.id, " : ", task.error));
}

Routine Refuse(const Ref<Asset>& asset, const ConversionTask& task, AssetStatus wanted) {
    const std::string error = Concat("Can't change status from ", NameOf(asset->GetStatus()), " to ", NameOf(wanted));
    Log::Error(error);
    return Fail(asset, task, error);
}

Routine Complete(const Ref<Asset>& asset, ConversionTask task) {
    if (AwaitsThumbnails(*asset)) return ThumbnailRenderer::ProcessRenderingComplete(asset, task);
    if (!AwaitsBundle(*asset)) return Refuse(asset, task, Ready);
    // The task is finished but the asset still lacks its bundle, so the bundle step is taken first
    // and the skipped state is noted in the task.
    task.error += Concat("Incorrect status change from ", NameOf(asset->GetStatus()),
                         " to Ready. Force set to BundleReady first.");
    Log::Warning(task.error);
    return ModelUploader::ProcessBundleComplete(asset, task);
}

Routine CheckRunning(const Ref<Asset>& asset, const ConversionTask& task) {
    const AbstractAssetStorage& storage = asset->Storage();
    if (asset->GetStatus() == ThumbnailsAwaited && storage.AllThumbnailsRendered() && asset->furnitureInfo &&
        asset->furnitureInfo->ShouldHaveShadow() && storage.ShadowRendered())
        return ThumbnailRenderer::ProcessRenderingComplete(asset, task);
    constexpr int kMinutes = AssetProcessor::TimeoutMinutes;
    // 1200 minutes are 72,000 seconds, or 20 hours, turned into the clock's ticks. Saving the
    // asset again restarts the count.
    const bool isOverdue = Clock::LocalNow() - asset->metaInfo->lastEdited > kMinutes * 60 * Clock::kTicksPerSecond;
    return isOverdue ? Fail(asset, task, Concat("Timeout after ", kMinutes, " min")) : Routine();
}

Routine Handle(const ConversionTask& task) {
    const auto asset = AssetOf(task);
    // Comes before the test for a missing asset, so that an error without an owner still gets
    // logged.
    if (task.status == TaskStatus::error) return Fail(asset, task, task.error);
    if (!asset) return {};
    if (task.status == TaskStatus::complete) return Complete(asset, task);
    if (task.status == TaskStatus::running) return CheckRunning(asset, task);
    return AwaitsBundle(*asset) ? ModelUploader::ProcessBundleComplete(asset, task) : Refuse(asset, task, BundleReady);
}

}  // namespace

void AssetProcessor::SetEditingAsset(const Ref<Asset>& asset) { EditingAsset() = asset; }

void AssetProcessor::Created() {
    // The first timed poll thus waits a full period; a change of the account's assets brings it
    // forward.
    modelCheckedTime_ = Frame::Now();
    UserProfile::UserAssetsChanged.Subscribe(*this, [this] { forceProcessTasks_ = true; });
    ModelUploader::StatusChanged.Subscribe(*this, OnStatusChanged);
    ThumbnailRenderer::StatusChanged.Subscribe(*this, OnStatusChanged);
    ThumbnailRenderer::ThumbnailRendered.Subscribe(
        *this, [](const Ref<Asset>& asset, const std::string&) { TellLists(asset); });
}

void AssetProcessor::Step() {
    // Moving the time along during a poll makes the period count from its end, not its start.
    if (poll_.IsRunning()) modelCheckedTime_ = Frame::Now();
    if (poll_.IsRunning() || !AssetSettings::IsSupported() || !ServerApi::HasBackend()) return;
    // The flag is cleared only when a poll can really start. A change reported during a poll
    // therefore stays pending and starts another one right after it.
    if (!std::exchange(forceProcessTasks_, false) && Frame::Now() - modelCheckedTime_ <= checkModelsPeriodInSeconds)
        return;
    modelCheckedTime_ = Frame::Now();
    poll_ = StartRoutine(*this, Poll());
}

Routine AssetProcessor::Poll() {
    co_await UserAssetEntityStorage::DownloadUserAssets(UserProfile::Current().assets, true);
    // The loop runs over a copy, so the account's table may change during it.
    for (const auto& [id, info] : AssetTable(UserProfile::Current().assets))
        if (info->status >= BundleReady && UserProfile::Current().IsAuthenticated())
            UserAssetStorage::DeleteReplaced(info);  // it may have failed before
    std::vector<std::string> ids;
    std::map<std::string, int64_t> askedAt;
    for (const auto& asset : Unprocessed()) {
        if (asset->GetStatus() != BundleAwaited && asset->GetStatus() != ThumbnailsAwaited) continue;
        // The time of the last save is remembered with the request, to recognise an answer that
        // has been overtaken. Without a server id no task could ever be matched, so such an asset
        // fails at once.
        if (const std::string& id = asset->metaInfo->serverId; !id.empty())
            ids.push_back(id), askedAt[id] = asset->metaInfo->lastEdited;
        else
            co_await Fail(
                asset, {},
                Concat("Invalid asset state (", NameOf(asset->GetStatus()), "/", asset->id, "): ServerId is empty"));
    }
    std::vector<ConversionTask> tasks;
    co_await ImportServiceApi::RequestTasks(ids, [&](const auto& answer) {
        // A request that failed counts as an empty answer, and the assets simply wait for the next
        // poll.
        for (const auto& [id, task] : answer.value_or(ImportServiceApi::Tasks())) tasks.push_back(task);
    });
    // Of an asset that was saved meanwhile, the answer may be older than its latest order.
    std::erase_if(tasks, [&](const ConversionTask& task) {
        const auto asset = AssetOf(task);
        // A task without an asset is kept, since Handle still reports its error.
        return asset && asset->metaInfo->lastEdited != askedAt[task.id];
    });
    // Handled by status, not in the order of arrival: errors first, running tasks last. A task
    // with another status is left alone until a later poll.
    for (const TaskStatus status :
         {TaskStatus::error, TaskStatus::bundle_complete, TaskStatus::complete, TaskStatus::running})
        for (const ConversionTask& task : tasks)
            if (task.status == status) co_await Handle(task);
}

}  // namespace app
