/*
 * Gets an asset its pictures in two stages: quick ones are drawn here, then the final ones are
 * ordered from the service. An order carries the asset's XML and leaves the status at
 * ThumbnailsAwaited; the finished task later brings the pictures and ends in Ready or
 * ThumbnailsError. The status is also how the routines notice that a new model has replaced
 * theirs: they look at it again after waiting and stop, so as not to overwrite it. Sending the
 * definition alone and ordering only the shadow go through the same sending step.
 */
#include "app/asset_editor/import/ThumbnailRenderer.h"

#include <algorithm>

#include "app/asset_editor/model/Answer.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/asset_editor/viewer/AssetCapturer.h"
#include "app/server/assets/ImportServiceApi.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/TextureUtils.h"
#include "document/storage/CustomImages.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

using Ids = std::vector<std::string>;

constexpr Vec3 kAngle{15, 215, 0};

// Another model was uploaded meanwhile, and is being converted. It gets pictures of its own.
bool IsOvertaken(const Asset& asset) { return asset.GetStatus() <= AssetStatus::BundleError; }

// Null for an asset in another kind of storage; the callers use that as their test.
BuiltinAssetStorage* BuiltinStorageOf(Asset& asset) { return dynamic_cast<BuiltinAssetStorage*>(&asset.Storage()); }

void OnThumbnailRendered(const Ref<Asset>& asset, const std::string& variationId) {
    Log::Info("Thumbnail Rendered: " + asset->id + " >> " + variationId);
    ThumbnailRenderer::ThumbnailRendered.Raise(asset, variationId);
}

// Nothing depends on them: a failure is only logged.
Routine MakeTemporaryThumbnails(Ref<Asset> asset, std::vector<Ref<AssetVariation>> variations) {
    // Without a path or running graphics there are no quick pictures, and the caller goes on to
    // the order.
    if (asset->Path().empty() || !Graphics::IsRunning()) co_return;
    // Its destructor removes the capturer on every way out of the routine, an exception included.
    struct Rig {
        Ref<AssetCapturer> capturer = AssetCapturer::Create(false);
        ~Rig() {
            if (capturer) capturer->Owner().Destroy();
        }
    } rig;
    try {
        for (const auto& variation : variations) {
            if (!variation->info) continue;
            const auto shown = PreviewController::Create(*variation->info);
            co_await PreviewController::WaitForModel(shown);
            // Both are tested after the wait, since either may have gone in the meantime; the
            // capturer is tested once more after the next one.
            if (!shown || !rig.capturer) throw AssetFailure("the model of " + asset->id + " wasn't loaded");
            co_await rig.capturer->Initialize(shown, kAngle, false);
            const auto picture = rig.capturer ? rig.capturer->TakePicture() : nullptr;
            // Before the check of the picture, so the preview is also disposed of when none was
            // taken.
            if (shown) shown->Dispose();
            if (!picture) throw AssetFailure("no picture was taken");
            co_await asset->Storage().SaveTempThumbnail(variation, TextureUtils::SaveAsJpeg(picture));
            // Saved after each variation, so pictures made before a failure stay. The failure ends
            // the loop, and the remaining variations get no quick picture.
            asset->Storage().SaveXml();
            OnThumbnailRendered(asset, variation->id);
        }
    } catch (const std::exception& error) {
        Log::Warning(Concat("Temporary thumbnails render failed: ", error.what()));
    }
}

// For the id "a/chair" the number is read from "Model/chair_ao.txt" beside the asset's XML. If the
// file is missing or holds no number, the scale stays.
void TrySetAoScale(Asset& asset) {
    if (!asset.IsBuiltin()) return;
    const Path file =
        Path(asset.Storage().XmlPath()).parent_path() / "Model" / (Path(asset.id).filename().string() + "_ao.txt");
    if (const auto scale = ParseInt(ReadFile(file).value_or(""))) asset.modelTextureScale = *scale;
}

// With the person's own pictures, which go first.
Routine Send(Ref<Asset> asset, ImportServiceApi::Definition definition, std::string failure) {
    // Must come before ToXml, or the order would carry the old scale.
    TrySetAoScale(*asset);
    const auto xml = asset->ToXml(false);
    if (!xml) throw AssetFailure("The item can't be written");
    definition.xml = *xml;
    definition.serverId = asset->metaInfo->serverId;
    // The quotes are part of the search, so only a whole value is replaced: "a.png" is, the end of
    // "sofa.png" isn't.
    for (const std::string& name : asset->metaInfo->customImages)
        definition.xml = Replaced(definition.xml, '"' + name + '"', '"' + CustomImages::PathOf(name) + '"');

    // Searched after the replacement, in the very text that is sent, so the upload covers what the
    // order refers to.
    const Ids images = CustomImages::FindCustomImages(definition.xml);
    for (const std::string& name : images) CustomImages::MarkAsPermanent(name);
    std::string error;
    if (!images.empty())
        co_await ImagesApi::UploadCustomImages(images, [&](const std::string& text, const auto&) { error = text; });
    if (!error.empty()) throw AssetFailure("UploadCustomImages failed on RequestThumbnailsRender");

    const Answer<std::optional<ConversionTask>> task;
    ImportServiceApi::SubmitUpdateDefinitionTask(definition, task.Callback());
    co_await task.Wait();
    if (!*task) throw AssetFailure(failure);
    // The first order of an asset without a server id gives it one. The test uses the id from
    // before the waits; if a new model was uploaded since, its id must not be replaced by this
    // one.
    if (definition.serverId.empty() && !IsOvertaken(*asset)) asset->Storage().UpdateServerId((*task)->id);
    UserAssetEntityStorage::MarkAsFetched((*task)->definition);
}

// `ids`: none for all of it.
Routine RequestThumbnailsRender(Ref<Asset> asset, std::optional<Ids> ids) {
    const auto* builtin = BuiltinStorageOf(*asset);
    if (!builtin && asset->metaInfo->bundlePath.empty()) throw AssetFailure("Unable to draw thumbnails");
    ImportServiceApi::Definition order{.variationIdsToRender = ids};
    // Only a partial order for a builtin asset without a server id takes pictures along. With
    // variations A, B, C and only B ordered, the files of A and C go with it. A temporary or
    // unreadable one is sent as an empty text.
    if (ids && builtin && asset->metaInfo->serverId.empty()) {
        order.keptThumbnails.emplace();
        for (const auto& variation : asset->variations)
            if (std::ranges::count(*ids, variation->id) == 0)
                order.keptThumbnails->Set(variation->id,
                                          builtin->HasTempThumbnail(*variation)
                                              ? ""
                                              : ReadFile(builtin->ThumbnailFile(*variation)).value_or(""));
        // The shadow goes along in the same way unless it is itself ordered.
        if (std::ranges::count(*ids, ImportServiceApi::ShadowKey) == 0)
            order.keptShadow = ReadFile(builtin->ShadowPath()).value_or("");
    }
    co_await Send(asset, std::move(order), "Unable to draw thumbnails");
    // Checked before the status is set, which would otherwise hide that the newer model is still
    // being converted.
    if (IsOvertaken(*asset)) co_return;
    asset->SetStatus(AssetStatus::ThumbnailsAwaited);
    asset->Storage().SaveXml();
    ThumbnailRenderer::StatusChanged.Raise(asset);
}

Routine RenderShadow(Ref<Asset> asset) {
    co_await RequestThumbnailsRender(asset, Ids{ImportServiceApi::ShadowKey});
    // Only after the order: if that throws, the old shadow stays.
    if (auto* builtin = BuiltinStorageOf(*asset)) builtin->DeleteShadow();
}

}  // namespace

// Without a usable model nothing is due. Otherwise a variation is due when it is marked, has no
// picture, or names one that is neither an address on the web nor a resource at hand.
std::vector<Ref<AssetVariation>> ThumbnailRenderer::Due(const Asset& asset) {
    std::vector<Ref<AssetVariation>> due;
    if (asset.GetStatus() <= AssetStatus::BundleError) return due;
    for (const auto& variation : asset.variations) {
        const std::string& path = variation->thumbnail;
        if (variation->isThumbnailDirty || path.empty() || !(UrlHelper::IsUrl(path) || Resources::Has(path)))
            due.push_back(variation);
    }
    return due;
}

Routine ThumbnailRenderer::MakeThumbnails(Ref<Asset> asset) {
    const auto due = Due(*asset);
    if (due.empty()) co_return;
    Ids ids;
    for (const auto& variation : due) ids.push_back(variation->id);
    Log::Info("Making thumbs for " + asset->id + ": " + Join(ids, ","));
    asset->OnPropertyChanged();
    // Before the order: a quick picture that came after the service's would take its place.
    co_await MakeTemporaryThumbnails(asset, due);
    if (IsOvertaken(*asset)) co_return;
    // With all variations due, the order names none, which stands for the whole asset with its
    // shadow; that is why the builtin shadow is deleted below. If two of three are due, their ids
    // are sent and the shadow stays.
    const bool isAll = due.size() == asset->variations.size();
    co_await RequestThumbnailsRender(asset, isAll ? std::nullopt : std::optional(ids));
    if (auto* builtin = BuiltinStorageOf(*asset); builtin && isAll) builtin->DeleteShadow();
    // Cleared after the order, so if that throws, the same variations are due again next time.
    for (const auto& variation : due) variation->isThumbnailDirty = false;
}

// Asks for no pictures and leaves the status alone.
Routine ThumbnailRenderer::SendDefinition(Ref<Asset> asset) {
    return Send(std::move(asset), {.renderThumbnails = false}, "The service didn't take the item");
}

void ThumbnailRenderer::RequestShadowRender(const Ref<Asset>& asset, AbstractAssetStorage::Done onSuccess,
                                            AbstractAssetStorage::Failed onError) {
    asset->Storage().Start(RenderShadow(asset), std::move(onSuccess), std::move(onError));
}

Routine ThumbnailRenderer::ProcessRenderingComplete(Ref<Asset> asset, ConversionTask task) {
    AbstractAssetStorage& storage = asset->Storage();
    try {
        // Thrown so that a failed rendering and a failure to store the pictures end in the same
        // handler, as ThumbnailsError.
        if (task.status == TaskStatus::error) throw AssetFailure(task.error);
        co_await storage.SaveThumbnailsAndShadow(task.thumbs, task.shadow, std::bind_front(OnThumbnailRendered, asset));
        if (IsOvertaken(*asset)) co_return;
        asset->SetStatus(AssetStatus::Ready);
        storage.SaveXml();
    } catch (const std::exception& failure) {
        // The same check as after success: an old task's failure must not replace the status of a
        // newer model.
        if (IsOvertaken(*asset)) co_return;
        asset->SetStatus(AssetStatus::ThumbnailsError, failure.what());
        Guarded("Saving a failed import", [&] { storage.SaveXml(); });
    }
    StatusChanged.Raise(asset);
    auto* own = dynamic_cast<UserAssetStorage*>(&storage);
    try {
        // Only a user's asset that has just become Ready is submitted. If the service refuses, a
        // notice is shown and the asset stays Ready, since its pictures are already stored.
        if (own && asset->GetStatus() == AssetStatus::Ready) co_await own->Submit();
    } catch (const AssetFailure& failure) {
        NotificationBox::Show(Concat("Unable to update model status: ", failure.what()), true);
    }
}

}  // namespace app
