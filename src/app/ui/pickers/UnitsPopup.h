#pragma once

#include "app/ui/pickers/BaseUnitsPopup.h"
#include "app/ui/toolbars/TabCanvasController.h"

namespace app {

// Chooses the unit of the whole application. The plain sheet has a tab for each family, which takes effect at once; its
// button "Custom" leads on to the other, with a wheel of that family's precisions.
class UnitsPopup final : public BaseUnitsPopup {
public:
    // `onClosed` runs once, when the last of the two goes.
    explicit UnitsPopup(bool isCustomPopup = false, std::function<void()> onClosed = nullptr)
        : isCustom_(isCustomPopup), onClosed_(std::move(onClosed)) {}

    void Dispose() override;
    void DestroyPopup() override;

private:
    void Init() override;
    void OnApply() override;
    void AddTabs();
    void TellClosed();

    bool isCustom_;
    std::function<void()> onClosed_;
    Ref<TabCanvasController> tabs_;
};

// "Units" in a menu.
class ChangeInchCm final : public Command, public ICaptionCommand {
public:
    // "Units: Metres", or only "Units".
    explicit ChangeInchCm(bool showCurrentInCaption) : showsCurrent_(showCurrentInCaption) {}
    document::Caption Caption() const override;
    void Click() override { Make<UnitsPopup>(); }

private:
    bool showsCurrent_;
};

}  // namespace app
