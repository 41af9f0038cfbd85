/*
 * Sends a zipped model to the conversion service and later takes the converted bundle into the
 * asset. The upload leaves the service's task id in the asset and the status at BundleAwaited.
 * When that task is done, its bundle is loaded, checked and copied, and only then are materials,
 * size and polygon counts written. The id ties both halves together: if it has changed by the time
 * the bundle is loaded, the result is dropped. Steps fail by throwing, each half has one place
 * that turns this into a status or a notice, and StatusChanged tells the listeners.
 */
#include "app/asset_editor/import/ModelUploader.h"

#include <nlohmann/json.hpp>

#include "app/asset_editor/model/AbstractAssetStorage.h"
#include "app/asset_editor/model/Answer.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/server/assets/ImportServiceApi.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/ResourcesHelper.h"
#include "document/core/Settings.h"

namespace app {

namespace {

constexpr char kUnableToProcess[] = "Unable to process model";

// The status is set first, so that the saved file and the listeners both get the error.
void OnFatalError(const Ref<Asset>& asset, const std::string& error) {
    asset->SetStatus(AssetStatus::BundleError, error);
    Guarded("Saving a failed import", [&] { asset->Storage().SaveXml(); });
    if (Settings::IsDebug()) Log::Warning(error);
    ModelUploader::StatusChanged.Raise(asset);
}

// `isAccepted` is shared with the error handler in UploadModel. It turns true as soon as the
// service has taken the task, because the asset's server id then belongs to the new model and a
// later failure can't leave the asset as it was. The parameters are held by value, so they last
// while the routine waits.
Routine Uploading(Ref<Asset> asset, Path path, std::shared_ptr<bool> isAccepted) {
    AbstractAssetStorage& storage = asset->Storage();
    const auto archive = storage.Zip(path);
    if (!archive) throw AssetFailure("Unable to zip model");
    Log::Info(Concat("Uploading bytes... ", path.string(), ", bytes ", archive->size()));
    const Answer<std::optional<ConversionTask>> answer;
    ImportServiceApi::SubmitCreateBundleTask(*archive, answer.Callback());
    co_await answer.Wait();
    const auto& task = *answer;
    if (!task) throw AssetFailure(kUnableToProcess);
    if (task->status != TaskStatus::new_task)
        throw AssetFailure(Concat("Model processing failed (", NameOf(task->status), "). ", task->error));

    *isAccepted = true;
    storage.UpdateServerId(task->id);
    asset->SetStatus(AssetStatus::BundleAwaited);
    try {
        // StatusChanged waits for the save. If that fails, the handler in UploadModel sets
        // BundleError and raises the event instead, so listeners aren't told of BundleAwaited
        // first.
        co_await storage.Saving();
    } catch (const std::exception& failure) {
        throw AssetFailure(Concat("Unable to save: ", failure.what()));
    }
    Log::Info(Concat("File uploaded:", task->id));
    ModelUploader::StatusChanged.Raise(asset);
}

// ---- What the service says of the model, in the bundle's text "materials" ----

float NumberIn(const Json& slot, const char* key) {
    const Json& value = JsonMember(slot, key);
    return value.is_number() ? value.get<float>() : 0;
}

// Diffuse and bump are read independently, so a slot may have either, both or none. With none the
// result is a plain new material.
Ref<MaterialData> MaterialOf(const Json& slots, const Entity& entity) {
    const auto material = Make<MaterialData>();
    const auto pathOf = [&](const Json& slot) { return entity.ResolveFilePath("Model/" + JsonText(slot, "filename")); };
    if (const Json& diffuse = JsonMember(slots, "diffuse"); !JsonText(diffuse, "filename").empty()) {
        // The comma puts both assignments under the condition: without opacity, name and type stay
        // as they were made.
        if (JsonBool(diffuse, "opacity")) material->materialName = "mtl_mesh_colored", material->SetType("mtl_mesh");
        material->texturePath = pathOf(diffuse);
        material->SetTiling({NumberIn(diffuse, "u_tiling"), NumberIn(diffuse, "v_tiling")});
        material->SetOffset({NumberIn(diffuse, "u_offset"), NumberIn(diffuse, "v_offset")});
    }
    if (const Json& bump = JsonMember(slots, "bump"); !JsonText(bump, "filename").empty()) {
        material->modelBumpPath = pathOf(bump);
        material->modelBumpHTiling = NumberIn(bump, "u_tiling");
        material->modelBumpVTiling = NumberIn(bump, "v_tiling");
    }
    return material;
}

// What somebody chose for a slot stays. What came with the model before goes with that.
Ref<MaterialData> KeepChoice(const Asset& asset, const AssetVariation& variation, const std::string& slot,
                             const Ref<MaterialData>& own) {
    // Only the first serializable entry of this slot decides. Without one, for a slot that is new
    // in this model, the model's own material is used.
    for (const AssetMaterial& old : variation.materialsData) {
        if (old.materialName != slot || !old.AllowSerialize()) continue;
        const std::string& picture = TextOf(old.materialData->texturePath);
        // A picture in the folder "Model" belongs to the model that is being replaced, unless its
        // file name is among the custom images. So ".../Model/wood.jpg" is given up for the new
        // model's material, but kept if the person added wood.jpg.
        if (Contains(picture, "/Model/") &&
            !std::ranges::count(asset.metaInfo->customImages, Path(picture).filename().string()))
            break;
        // The choice is changed on a copy, which leaves the old entry untouched. Its bump picture
        // came with the old model and is cleared before the new model's own material is brought
        // in.
        const auto chosen = Clone(old.materialData);
        chosen->modelBumpPath.reset();
        return FurnitureMaterialHelper::RestoreModelGeometryTextures(chosen, own, true);
    }
    return own;
}

// A converted task may still carry a text in `error`; here it is the first warning. Empty lines
// are removed, so a model without complaints gives an empty status text.
std::string WarningsOf(const ConversionTask& task, const Json& report) {
    std::vector<std::string> lines = {task.error};
    if (JsonBool(report, "max_compressed"))
        lines.push_back(
            I18n::Translate("#WarningHighPolyModelCompressed", {ToText(JsonInt(report, "max_polycount", -1))}));
    if (JsonBool(report, "fbx_compressed"))
        lines.push_back(
            I18n::Translate("#WarningLowPolyModelCompressed", {ToText(JsonInt(report, "fbx_polycount", -1))}));
    std::string libraries;
    for (const Json& name : JsonMember(report, "_missingLibs"))
        if (name.is_string()) libraries += "\n" + name.get<std::string>();
    if (!libraries.empty()) lines.push_back(I18n::Translate("#WarningMissingDLLs", {libraries}));
    std::erase(lines, "");
    return Join(lines, "\n");
}

// Materials are rebuilt for each variation in the order of `slots`, so a slot that the new model
// lacks disappears. The size is rounded to one decimal: a side of 0.8046 at scale 1 becomes 804.6,
// then 805, then 80.5. A negative scale counts by its amount, and a size of zero leaves the old
// one.
void AddBundleInfoToAsset(Asset& asset, const SceneObject& model, const Box& bounds, const Json& report) {
    // It comes first because the pictures' paths are resolved through the entity in
    // `furnitureInfo`. If there is none, the routine stops before a variation is changed.
    asset.OnPropertyChanged();
    if (!asset.furnitureInfo) throw AssetFailure("The item can't be written");
    const auto slots = FurnitureMaterialHelper::GetMaterialNamesSortedByVolume(model, {});
    for (const auto& variation : asset.variations) {
        std::vector<AssetMaterial> materials;
        for (const std::string& slot : slots) {
            // Made anew for each variation, so that no two of them share one material object.
            const auto own =
                MaterialOf(JsonMember(JsonMember(report, "materials"), slot), *asset.furnitureInfo->entity);
            materials.push_back({slot, KeepChoice(asset, *variation, slot, own)});
        }
        variation->materialsData = std::move(materials);
        variation->SetThumbnailDirty();
    }
    if (const std::string expected = Path(asset.id).filename(); model.Name() != expected)
        Log::Error(
            Concat("DEBUG (", asset.id, "): Bundle contains ", model.Name(), ".glb, but expected ", expected, ".glb"));
    // A name that differs is only logged. An asset that isn't builtin then follows the name found
    // in the bundle; a builtin one keeps its path.
    if (!asset.IsBuiltin()) asset.model = "Model/" + model.Name() + ".glb";
    // The scale that the asset was given stays, so its size is that of the scaled model.
    if (const Vec3 size = glm::roundEven(bounds.Size() * glm::abs(asset.scale) * 1000.f) / 10.f; size != Vec3(0))
        asset.width = size.x, asset.height = size.y, asset.depth = size.z;
    asset.metaInfo->maxPolyCount = JsonInt(report, "max_polycount", -1);
    asset.metaInfo->fbxPolyCount = JsonInt(report, "fbx_polycount", -1);
}

Routine TakingOver(Ref<Asset> asset, ConversionTask task) {
    if (task.status == TaskStatus::error) throw AssetFailure(task.error.empty() ? kUnableToProcess : task.error);
    const std::string url = FurnitureAssetHelper::CreateBundlePath(asset->metaInfo->serverId);
    Ref<Bundle> bundle;
    co_await ResourcesHelper::LoadAssetsAtUrl(url, [&](Ref<Bundle> loaded) { bundle = std::move(loaded); });
    // The id is compared after the load because it can change during that wait. Up to here nothing
    // has been written to the asset.
    if (asset->metaInfo->serverId != task.id) co_return;  // another model was uploaded meanwhile

    const auto model = bundle ? bundle->Find<SceneObject>() : nullptr;
    const auto text = bundle ? bundle->Find<TextAsset>("materials") : nullptr;
    const Json report = text ? ParseJson(text->text) : Json();
    Box bounds;
    if (model)
        for (const Renderer* renderer : model->GetAllBelow<Renderer>()) bounds.Grow(renderer->WorldBounds());
    // One check for three cases: no bundle, no model in it, or a model without renderers all leave
    // the box empty.
    if (bounds.IsEmpty()) throw AssetFailure("Bundle was not loaded. It holds no model.");
    if (report.is_null()) throw AssetFailure("Bundle was not loaded. It doesn't tell its materials.");

    // The files are taken over before the asset's fields change, so a failure here leaves
    // materials and size as they were.
    co_await asset->Storage().TakeModel(url, task.source);
    AddBundleInfoToAsset(*asset, *model, bounds, report);
    asset->metaInfo->bundlePath = url;
    asset->SetStatus(AssetStatus::BundleReady, WarningsOf(task, report));
    asset->Storage().SaveXml();
    // Raised once when the model is in place and again when it is saved, so a listener must cope
    // with two calls for the same status.
    ModelUploader::StatusChanged.Raise(asset);
    co_await asset->Storage().Saving();
    ModelUploader::StatusChanged.Raise(asset);
}

}  // namespace

void ModelUploader::UploadModel(const Ref<Asset>& asset, const Path& path,
                                std::function<void(const std::string&)> callback) {
    // An empty function would throw when called, and both ways out below call it.
    if (!callback) callback = [](const std::string&) {};
    const auto isAccepted = std::make_shared<bool>(false);
    asset->Storage().Start(Uploading(asset, path, isAccepted), std::bind_front(callback, ""),
                           [=](const std::string& error) {
                               // This relies on the order of the AssetStatus values: up to
                               // BundleError there is no model to fall back on. A Ready asset
                               // whose upload is turned down only shows a notice; if the service
                               // took the model and saving failed, it goes to BundleError.
                               if (*isAccepted || asset->GetStatus() <= AssetStatus::BundleError)
                                   OnFatalError(asset, error);
                               else NotificationBox::Show(Caption::Key(error), true);
                               callback(error);
                           });
}

Routine ModelUploader::ProcessBundleComplete(Ref<Asset> asset, ConversionTask task) {
    // Copied because `task` is moved away below, and the handler still needs the id.
    const std::string id = task.id;
    try {
        co_await TakingOver(asset, std::move(task));
    } catch (const std::exception& failure) {
        // The failure of a task that is no longer the asset's own is dropped, so it can't spoil
        // the status of the newer upload.
        if (asset->metaInfo->serverId == id) OnFatalError(asset, failure.what());
    }
}

}  // namespace app
