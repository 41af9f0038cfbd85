/*
 * Shows short notices at the top of the screen: a line with an icon, praise with an emoji, or a
 * button with a picture. Each Show makes an object and opens it through TopNotice, and Fill puts
 * its content into the panel. Boxes and emoji notices share one Open, which removes the notice
 * before, works out the time and registers the new one with PopupsManager. A NotificationButton
 * goes to the toolbar layer and isn't registered here.
 */
#include "app/ui/popups/NotificationBox.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "app/ui/TemplateParts.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"

namespace app {

namespace {

constexpr float kMostSeconds = 12;
constexpr float kReadInASecond = 12;  // letters, by somebody who takes their time

}  // namespace

// ---- NotificationBox ----

void NotificationBox::Show(Caption text, bool isError, std::function<void()> closeCallback, float timeout) {
    const char* icon = isError ? "icon_3d_editor/icon/error@2x.png" : "icon_3d_editor/icon/ok@2x.png";
    Make<NotificationBox>(std::move(text), icon, std::move(closeCallback))->Open("NotificationBox", timeout);
}

void NotificationBox::Tell(Caption text, std::function<void()> closeCallback, float timeout) {
    Make<NotificationBox>(std::move(text), "icon_3d_editor/menu/menu_info", std::move(closeCallback))
        ->Open("NotificationBox", timeout);
}

bool NotificationBox::IsShown() { return bool(Canvas::PopupLayer().Owner().Find("NotificationBox")); }

void NotificationBox::Open(const std::string& templateName, float seconds) {
    PopupsManager::DisposePopup<NotificationBox>();
    if (seconds <= 0) {
        // Characters from U+2E80 on count as three letters. So 120 Latin letters give 120 / 12 =
        // 10 seconds; 24 give 2, raised to kSeconds, which is 4; and 240 give 20, cut to 12.
        float letters = 0;
        for (const char32_t each : ToCharacters(text_.Text()))
            letters += each < U'\u2e80' ? 1 : 3;  // a word in Chinese
        seconds = std::clamp(letters / kReadInASecond, kSeconds, kMostSeconds);
    }
    TopNotice::Open(Canvas::PopupLayer(), templateName, "NotificationBox", seconds);
    // Without a panel there is nothing to register or to tap.
    if (!Instance()) return;
    PopupsManager::AddPopup(this);
    if (auto* button = Instance()->Get<Button>()) button->Clicked.Subscribe(*button, [this] { Hide(); });
}

void NotificationBox::Fill(SceneObject& panel) {
    ShowText(panel, "Text", text_.Text());
    if (auto* image = Part<Image>(panel, "Image")) GuiUtils::SetIcon(*image, icon_);
}

// ---- NotificationBoxEmoji ----

void NotificationBoxEmoji::Show(const std::string& text1, const std::string& text2, const std::string& emojiPath) {
    // text_ is empty in this class, so the time comes out as the shortest, kSeconds, however long
    // the two lines are.
    Make<NotificationBoxEmoji>(text1, text2, emojiPath)->Open("NotificationBoxEmoji");
}

void NotificationBoxEmoji::Fill(SceneObject& panel) {
    ShowText(panel, "FirstLineText", text1_);
    ShowText(panel, "SecondLine", text2_);
    if (auto* image = Part<Image>(panel, "Emoji")) GuiUtils::SetIcon(*image, emojiPath_);
}

// ---- NotificationButton ----

void NotificationButton::Show(Caption text, const std::string& picture, std::function<void()> action, bool autoHide) {
    Make<NotificationButton>(std::move(text), picture, std::move(action))
        ->Open(Canvas::ToolbarLayer(), "NotificationButton", "NotificationButton",
               autoHide ? NotificationBox::kSeconds : 0);
}

void NotificationButton::Fill(SceneObject& panel) {
    if (auto* label = Part<Label>(panel, "Text")) label->SetMarkup(text_.Text());
    const auto texture = picture_.empty() ? nullptr : TextureUtils::LoadFromBytes(picture_);
    // With no picture, or one that yields no image, the mask is hidden as well, so no empty frame
    // is left.
    const bool hasPicture = texture && !texture->IsEmpty();
    if (const auto mask = panel.Find("MaskImage")) mask->SetActive(hasPicture);
    if (auto* image = hasPicture ? Part<Image>(panel, "Image") : nullptr) GuiUtils::SetIcon(*image, texture);
    if (auto* close = Part<Button>(panel, "Close")) close->Clicked.Subscribe(*close, [this] { Hide(); });
    if (auto* button = panel.Get<Button>())
        button->Clicked.Subscribe(*button, [this] {
            // A tap while the notice is already on its way out must not run the action again.
            if (IsHiding()) return;
            Hide();
            if (action_) action_();
        });
}

}  // namespace app
