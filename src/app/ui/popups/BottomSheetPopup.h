#pragma once

#include <optional>
#include <string>

#include "app/ui/popups/Background.h"
#include "app/ui/popups/PopupsManager.h"
#include "app/ui/toolbars/Toolbar.h"

namespace app {

// The base of all sheets that slide up from the screen's lower edge: a bar with a title and buttons over the content. A
// sheet closes by its button, the back key, a tap beside it, or a stroke down on its bar.
//
//     class PropertiesPopup final : public BottomSheetPopup {
//         void Init() override {
//             BottomSheetPopup::Init();
//             InitTitle(I18n::Translate("#Properties"));
//             Templates::Instantiate("Popup/properties", &ContentContainer());
//             Show();
//         }
//     };
//     Make<PropertiesPopup>();
class BottomSheetPopup : public IPopup {
public:
    SceneObject* Instance() const override { return sheet_.Get(); }
    // Slides out. Its parts are gone when it has.
    void Dispose() override;
    void DestroyPopup() override;
    // The editor's toolbars stay away while it is open, whatever other sheet closes meanwhile.
    virtual bool HidesEditorToolbars() const { return false; }

protected:
    struct Options {
        SceneObject* parent = nullptr;  // none: the popup layer
        bool isFullScreen = false;
        bool destroyLastPopup = false;  // the one opened last makes room
        float width = 420;              // interface units, where the screen is wider
        std::string itemTemplate = "Popup/bottom-sheet-popup";
    };
    explicit BottomSheetPopup(Options options) : options_(std::move(options)) {}
    BottomSheetPopup() : BottomSheetPopup(Options()) {}

    // Makes the empty sheet, out of sight.
    void Init() override;
    // By default a bar with a close button.
    virtual Toolbar& InitializeToolbar();
    Toolbar& GetToolbar() const { return *toolbar_; }
    // Already translated.
    void InitTitle(const std::string& title) { toolbar_->SetTitle(title); }
    // A column. What doesn't fit the screen scrolls.
    SceneObject& ContentContainer() const { return *content_; }

    // It hangs from the screen's upper edge instead, and goes back there. Before Show().
    bool FromTop() const { return isFromTop_; }
    void SetFromTop(bool fromTop);
    // It is a panel along one side of the screen instead, from top to bottom, and slides in from there.
    enum class Side { Left, Right };
    void SetAtSide(Side side);
    // It fades in as a balloon instead, beside the target: pixels, y from the top. Before Show().
    void PlaceAsBalloon(std::optional<Rect> target);

    enum class Behind {
        Open,     // what is behind the sheet can be used
        Covered,  // it is only seen
        Dimmed
    };
    void Show(Behind behind = Behind::Covered, bool closeOnTapOutside = true);
    // Out of sight and of reach, with its background, while it stays open.
    void StepAside(bool isAside);
    // After the content has grown or shrunk beyond what the sheet follows by itself.
    virtual void UpdateSize();
    // From out of sight.
    void SlideIn() { SlideFrom(HiddenPosition(), true); }
    virtual void OnTapOutside() { Leave(); }
    bool IsClosing() const { return isClosing_; }
    static void RestoreEditorToolbars();

private:
    void FollowDrag();
    // Where it stands while it is out of sight.
    Vec2 HiddenPosition() const;
    void SlideFrom(Vec2 position, bool open);

    Options options_;
    WeakRef<SceneObject> sheet_, content_;
    WeakRef<Toolbar> toolbar_;
    Ref<Background> background_;
    std::optional<Side> side_;
    bool isClosing_ = false, isFromTop_ = false, isBalloon_ = false;
};

}  // namespace app
