#pragma once

#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

class ExportPlanController;

// The sheet with every picture that the viewed level can export. One ticks those that are wanted, and takes them as a
// PDF or as pictures. It is made anew for another size of the screen.
class ExportPlanPopup final : public BottomSheetPopup {
public:
    // Interface units. Above its content stay a gap and its bar.
    static constexpr float PreferredWidth = 400, TopOffset = 50, MainMenuHeight = 44;

    static void Create();

    ExportPlanPopup();
    ~ExportPlanPopup() override;
    void Dispose() override;
    void DestroyPopup() override;

protected:
    void Init() override;
    Toolbar& InitializeToolbar() override;

private:
    void OnExportSelectionChanged();
    void Release();
    static Routine Rebuilding(WeakRef<ExportPlanPopup> sheet);

    Ref<ExportPlanController> groups_;
    std::vector<Subscription> listening_;
    RunningRoutine rebuilding_;
};

}  // namespace app
