/*
 * Asks the system for one file: builds the question from translated texts, then shows the dialog
 * from a routine that keeps the interface's scale frozen until the frame ends.
 */
#include "app/ui/FileDialog.h"

#include "app/ui/popups/NotificationBox.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/RunAsync.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/native/Native.h"

namespace app {

using namespace document;

void FileDialog::Open(const std::string& title, const std::string& kind, const std::vector<std::string>& extensions,
                      std::function<void(const Path&)> chosen) {
    FileQuestion question{ToReadingOrder(I18n::Translate(title)), {{ToReadingOrder(I18n::Translate(kind)), {}}}};
    // Patterns are added in both cases, for systems that tell them apart: png gives *.png and
    // *.PNG.
    for (const std::string& extension : extensions)
        for (const std::string& written : {extension, ToUpper(extension)})
            question.kinds[0].patterns.push_back("*." + written);
    Input::SkipSecondPress();  // it would ask once more
    StartRoutine(RoutineHost(), DebugFixEditorResolutionChange([=] {
                     const auto picked = [chosen](const std::vector<Path>& files) {
                         if (!files.empty()) chosen(files[0]);
                     };
                     if (!Native::Get().PickFiles(question, picked))
                         NotificationBox::Show(I18n::Translate("#NoFileDialog"), true);
                 }));
}

Routine FileDialog::DebugFixEditorResolutionChange(std::function<void()> method) {
    // Lives in the routine's frame, so its destructor clears the flag only after the wait for the
    // frame's end, or when method throws.
    struct Frozen {
        Frozen() { DebugIgnoreEditorResolutionChange = true; }
        ~Frozen() { DebugIgnoreEditorResolutionChange = false; }
    } const frozen;
    method();
    co_await EndOfFrame();
}

}  // namespace app
