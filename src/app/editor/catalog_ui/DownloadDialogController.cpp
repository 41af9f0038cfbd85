/*
 * Shows a banner with a percentage while something loads. ProcessDownloading creates it, updates
 * it once a frame and lets it go at the end of its block, where the destructor removes it from the
 * scene. Should the template be missing, the other methods do nothing.
 */
#include "app/editor/catalog_ui/DownloadDialogController.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "document/core/AppAnalytics.h"

namespace app {

DownloadDialogController::DownloadDialogController(SceneObject& parent)
    : instance_(Templates::Instantiate("Popup/download-banner", &parent)) {
    if (!instance_) return;
    Rectangle& area = *Rectangle::Of(instance_.Get());
    area.SetAnchors({.5f, 1}, {.5f, 1});
    area.SetPivot({.5f, 1});
    area.SetAnchoredPosition({0, -float(GuiUtils::TopMenuHeight())});
    UpdateProgressText(StartPercents);
}

DownloadDialogController::~DownloadDialogController() {
    if (instance_) instance_->Destroy();
}

void DownloadDialogController::UpdateProgressText(int percent) {
    if (Label* label = instance_ ? instance_->GetBelow<Label>() : nullptr)
        label->SetText(I18n::Translate("#FurnitureDownloading", {std::to_string(percent)}));
}

Routine DownloadDialogController::ProcessDownloading(WeakRef<SceneObject> parent, std::string actionName,
                                                     std::function<int()> count, std::function<bool()> stop,
                                                     std::function<void()> complete) {
    if (!stop) stop = [] { return false; };
    if (const int total = count(); total > 0 && parent) {
        DownloadDialogController banner(*parent);
        const double start = Frame::Now();
        for (int left = total; left > 0 && !stop(); left = count()) {
            // The share of the first count: with 6 of 8 left it is 25. At the start, or if more is
            // added than was there, it stays at 10.
            banner.UpdateProgressText(std::max(int(float(total - left) * 100 / float(total)), StartPercents));
            co_await NextFrame();
        }
        // Whole seconds, so 1.9 counts as 1 and isn't reported.
        const int seconds = int(Frame::Now() - start);
        if (seconds > 1 && !stop() && !actionName.empty())
            AppAnalytics::LogEvent("ProjectLoad", actionName, std::to_string(seconds));
    }
    // Runs also when there was nothing to load, it was stopped or the parent is gone.
    if (complete) complete();
}

}  // namespace app
