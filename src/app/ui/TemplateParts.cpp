/*
 * Finds template parts by name to switch or fill them, passing over those that are missing.
 */
#include "app/ui/TemplateParts.h"

#include "engine/canvas/Label.h"

namespace app {

void ShowPart(const SceneObject& root, std::string_view name, bool isShown) {
    if (const auto part = root.Find(name)) part->SetActive(isShown);
}

void ShowText(SceneObject* part, const std::string& text) {
    if (!part) return;
    // Comes before the label is looked for, so a part without one hides too.
    part->SetActive(!text.empty());
    if (Label* label = part->GetBelow<Label>()) label->SetText(text);
}

void ShowText(const SceneObject& root, std::string_view name, const std::string& text) {
    ShowText(root.Find(name).Get(), text);
}

}  // namespace app
