#pragma once

#include "app/ui/commands/ListCommand.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/SlidesNavigatorController.h"
#include "app/ui/popups/Popup.h"

namespace app {

// Example photos, one for each kind of room of which the package has one; the given kind comes first.
class HelpRenderSlides final : public ListCommand {
public:
    explicit HelpRenderSlides(std::string currentRoomType) : roomType_(std::move(currentRoomType)) {}

protected:
    void Init() override;

private:
    std::string roomType_;
};

// Explains render mode: the slides, a sentence, and one or two buttons. Texts are keys.
class HelpRenderPhoto final : public Popup {
public:
    struct Choice {
        std::string text;
        std::function<void()> action;  // runs when the dialog is gone; without one there is no button
    };
    static void Show(const std::string& roomType, const std::string& text, Choice cancel, Choice proceed = {});

    HelpRenderPhoto() : Popup("Render/HelpRenderPhoto") {}
    void DestroyPopup() override;

private:
    void InitButton(const char* name, const Choice& choice);
    void SetPanelSizes();

    Ref<ListCommand> slides_;
    Ref<GalleryController> controller_;
    Ref<SlidesNavigatorController> navigator_;
};

}  // namespace app
