/*
 * Makes a controller for a new piece of furniture without a parent, and waits frame by frame until
 * its placeholder object has been replaced by the model.
 */
#include "app/asset_editor/viewer/PreviewController.h"

#include "app/editor/scene/SceneObjectFactory.h"

namespace app {

Ref<PreviewController> PreviewController::Create(FurnitureVariationInfo& variation, const Loaded& loaded) {
    return AbstractController::Create(FactoryOf<PreviewController>(), variation.CreateFurniture(), nullptr, nullptr,
                                      loaded)
        .As<PreviewController>();
}

Routine PreviewController::WaitForModel(Ref<PreviewController> controller) {
    const auto isWaiting = [&] {
        return controller && controller->Asset()->Name() == SceneObjectFactory::TempObjectName;
    };
    while (isWaiting() && SceneObjectFactory::AllLoadingAssetObjectsCount() > 0) co_await NextFrame();
    // Nothing is loading any more but the placeholder still stands there, so the model won't come.
    if (isWaiting()) controller->Dispose();
}

}  // namespace app
