/*
 * Chooses the folder for exported files, reports a failed write and fills the time into file
 * names.
 */
#include "app/editor/export/share/ExportFolder.h"

#include "app/ui/popups/NotificationBox.h"
#include "document/core/I18n.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/native/Native.h"

namespace app {

Path ExportFolder::Get() {
    const Path pictures = Native::Get().PicturesFolder();
    return pictures.empty() ? DataFolder() : pictures / Name;
}

void ExportFolder::ShowError(const Path& folder) {
    NotificationBox::Show(document::I18n::Translate("#ExportSaveError", {folder.string()}), true);
}

std::string ExportFolder::Now(std::string pattern) {
    const DateParts now = Clock::Split(Clock::LocalNow());
    // Longer names come first, or yy would fill yyyy twice. For hh, hour 0 gives 11 % 12 + 1 = 12
    // and hour 13 gives 24 % 12 + 1 = 1.
    const std::pair<std::string_view, int> fields[] = {
        {"yyyy", now.year}, {"yy", now.year % 100},           {"MM", now.month},  {"dd", now.day},
        {"HH", now.hour},   {"hh", (now.hour + 11) % 12 + 1}, {"mm", now.minute}, {"ss", now.second}};
    for (const auto& [name, value] : fields)
        pattern = Replaced(pattern, name, (value < 10 ? "0" : "") + std::to_string(value));
    return pattern;
}

}  // namespace app
