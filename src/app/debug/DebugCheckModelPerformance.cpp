/*
 * Places several copies of each catalog item, waits, reads the frame rate and removes them again.
 * Click() asks for a starting text and runs Measure() as a routine of the open project. The lines
 * gather in one report, which is sent at intervals and once more at the end, while the command
 * stays disabled.
 */
#include "app/debug/DebugCheckModelPerformance.h"

#include "app/debug/DebugCheckModelBase.h"
#include "app/editor/session/ProjectController.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/Main.h"
#include "app/ui/popups/PleaseWaitPopup.h"

namespace app {

void DebugCheckModelPerformance::Click() {
    DebugCheckModelBase::AskForStart([self = Ref(this)](const std::string& start) {
        if (ProjectController* session = ProjectController::Instance()) StartRoutine(*session, Measure(self, start));
    });
}

Routine DebugCheckModelPerformance::Measure(Ref<DebugCheckModelPerformance> check, std::string start) {
    const auto send = [](const std::string& text) {
        PleaseWaitPopup::Show("SendFeedback " + ToText(int(text.size())), ServerApi::SendFeedback(text), nullptr, true);
    };
    check->SetEnabled(false);
    const auto items = DebugCheckModelBase::WholeCatalog();
    std::string report;
    for (int i = 0; i < std::ssize(items); i++) {
        const FurnitureInfo& item = *items[size_t(i)];
        if (Contains(ToLower(item.id), "curtains") || !Contains(ToLower(item.id), start)) continue;
        // Once the first match is found the text is emptied, and since every id contains an empty
        // text, all later items pass.
        start.clear();
        std::vector<Ref<Furniture>> copies;
        // Stops at the first copy that couldn't be placed, instead of logging the same failure for
        // each one.
        while (std::ssize(copies) < check->count && (copies.empty() || copies.back()))
            copies.push_back(DebugCheckModelBase::Place(item));
        co_await EndOfFrame();
        if (check->frameTimeout >= 1) {
            co_await EndOfFrame();
            co_await Seconds(check->frameTimeout);
        }
        const std::string line =
            Concat(item.id, ";W:", item.width, ";H:", item.height, ";D:", item.depth, " => ", Main::Fps(), " FPS");
        Log::Info(line);
        report += line + "\n";
        // Counts catalog positions, not measured items: with 50 it is due at 0, 50 and 100, unless
        // that item was skipped. The report isn't cleared, so each one repeats the earlier lines.
        // A count of 0 turns interim reports off.
        if (check->reportCount != 0 && i % check->reportCount == 0)
            send(Concat("In-process (", i + 1, "/", items.size(), "):\r\n", report));
        for (const auto& copy : copies) DebugCheckModelBase::Remove(copy);
    }
    send(report);
    check->SetEnabled(true);
}

}  // namespace app
