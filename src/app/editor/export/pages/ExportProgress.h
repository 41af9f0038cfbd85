#pragma once

#include "app/editor/export/pages/ExportItem.h"
#include "app/ui/popups/Popup.h"

namespace app {

// Waits until the pictures of an export are made, and shows how far they are. Closing it, or the project, gives the
// export up.
class ExportProgress final : public Popup {
public:
    struct Page {
        std::string heading, png;
    };
    using Done = std::function<void(std::vector<Page>)>;

    // Those that are wanted now, in their order. `done` isn't called without any; the person is told of those that
    // couldn't be made.
    static void Gather(const std::vector<Ref<ExportItem>>& items, Done done);

    ExportProgress() : Popup("Popup/export-progress") {}
    void Show(int made, int count);

protected:
    void Init() override;
};

}  // namespace app
