#pragma once

#include "app/ui/popups/BottomSheetPopup.h"
#include "document/core/Settings.h"

namespace app {

// The interface's languages, each under its own name. A choice shows the home screen anew in it, and lasts.
class LanguagePopup final : public BottomSheetPopup {
public:
    // Empty: the system's.
    static constexpr document::Setting<std::string> Chosen{"InterfaceLanguage"};

    static std::string CurrentName();
    // At a start, unless the command line has named one.
    static void UseChosen();

private:
    void Init() override;
};

}  // namespace app
