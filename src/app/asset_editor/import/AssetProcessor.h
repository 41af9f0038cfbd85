#pragma once

#include "app/asset_editor/model/Asset.h"
#include "app/server/assets/ConversionTask.h"
#include "engine/base/Routine.h"
#include "engine/scene/Component.h"

namespace app {

// Keeps the assets in step with the import service: once a minute, and when the account's list has changed, it asks for
// the tasks of those that await something and moves each on. It is a component of the main object, in debug mode only.
class AssetProcessor final : public Component {
public:
    static constexpr int TimeoutMinutes = 1200;  // for a running task, since the asset was last saved

    // From any step of any import. A listener that fails is logged.
    static inline auto& StatusChanged = *new Event<const Ref<Asset>&>();
    // Polls change this very object instead of a copy of what was saved, for as long as somebody else holds it.
    static void SetEditingAsset(const Ref<Asset>& asset);

    int checkModelsPeriodInSeconds = 60;

    void Created() override;
    void Step() override;

private:
    Routine Poll();

    double modelCheckedTime_ = 0;
    bool forceProcessTasks_ = false;
    RunningRoutine poll_;
};

}  // namespace app
