/*
 * Lets cards fill templates that differ in their parts: Find gives null for a missing part and the
 * others accept null, so calls can be nested without checks.
 */
#include "app/gallery/cards/CardParts.h"

#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/canvas/Button.h"

namespace app::parts {

SceneObject* Find(SceneObject* parent, std::string_view name) { return parent ? parent->Find(name).Get() : nullptr; }

void Show(SceneObject* part, bool isShown) {
    if (part) part->SetActive(isShown);
}

void SetText(SceneObject* part, const std::string& text, std::optional<Color> color) {
    Label* label = part ? part->GetBelow<Label>() : nullptr;
    if (!label) return;
    label->SetText(document::I18n::Drawn(text));
    // Without a colour the label keeps the one it has.
    if (color) label->SetColor(*color);
}

void SetIcon(SceneObject* part, const std::string& iconPath, std::optional<Color> color) {
    if (Image* image = part ? part->GetBelow<Image>() : nullptr) GuiUtils::SetIcon(*image, iconPath, color);
}

void OnClick(SceneObject* part, Object& owner, std::function<void()> action) {
    Button* button = part ? part->GetBelow<Button>() : nullptr;
    if (!button) return;
    // Cards are filled repeatedly; without this, earlier actions would run too.
    button->Clicked.Clear();
    button->Clicked.Subscribe(*button, [owner = WeakRef(&owner), action = std::move(action)] {
        // Holding the owner keeps it alive until the action ends.
        if (const Ref<Object> alive = owner.Lock()) action();
    });
}

}  // namespace app::parts
