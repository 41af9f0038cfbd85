#pragma once

#include <functional>
#include <string>

#include "app/ui/popups/TopNotice.h"
#include "document/core/Caption.h"

namespace app {

// Tells something in a line or two.
class NotificationBox : public TopNotice {
public:
    static constexpr float kSeconds = 4;  // longer where there is more to read

    // That something worked or went wrong. `closeCallback` runs when it has gone. `timeout` in seconds; 0: as usual.
    static void Show(document::Caption text, bool isError = false, std::function<void()> closeCallback = nullptr,
                     float timeout = 0);
    // What is neither, such as that there is nothing yet.
    static void Tell(document::Caption text, std::function<void()> closeCallback = nullptr, float timeout = 0);
    static bool IsShown();

protected:
    NotificationBox(document::Caption text, std::string icon, std::function<void()> closeCallback)
        : text_(std::move(text)), icon_(std::move(icon)), closeCallback_(std::move(closeCallback)) {}
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    // The one before makes room.
    void Open(const std::string& templateName, float seconds = 0);
    void Fill(SceneObject& panel) override;

private:
    void Gone() override {
        if (closeCallback_) closeCallback_();
    }

    document::Caption text_;
    std::string icon_;
    std::function<void()> closeCallback_;
};

// Praise: a picture, a line, and a second one where there is more to say. Both are shown as they stand.
class NotificationBoxEmoji final : public NotificationBox {
public:
    static void Show(const std::string& text1, const std::string& text2, const std::string& emojiPath);

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    NotificationBoxEmoji(std::string text1, std::string text2, std::string emojiPath)
        : NotificationBox("", "", nullptr),
          text1_(std::move(text1)),
          text2_(std::move(text2)),
          emojiPath_(std::move(emojiPath)) {}
    void Fill(SceneObject& panel) override;

    std::string text1_, text2_, emojiPath_;
};

// Tells about a picture, and does something when it is tapped. Popups cover it.
class NotificationButton final : public TopNotice {
public:
    // `text` may have markup. `picture`: PNG or JPEG, or none. Without `autoHide` it stays until it is tapped or swiped
    // away.
    static void Show(document::Caption text, const std::string& picture = "", std::function<void()> action = nullptr,
                     bool autoHide = true);

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    NotificationButton(document::Caption text, std::string picture, std::function<void()> action)
        : text_(std::move(text)), picture_(std::move(picture)), action_(std::move(action)) {}
    void Fill(SceneObject& panel) override;

    document::Caption text_;
    std::string picture_;
    std::function<void()> action_;
};

}  // namespace app
