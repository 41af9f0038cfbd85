#pragma once

#include <optional>

#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// The base of the sheets in which a finish is chosen: one row of a list's tiles. The editor's toolbars make room while
// one is open. The list does the work; the sheet changes nothing.
class MaterialsPopupBase : public BottomSheetPopup {
public:
    // ---- Buttons at the left of its bar, which then owns the command. Before it is shown ----
    void AddApplyToAll(Ref<Command> command);
    void AddRemoveButton(Ref<Command> command);
    // An arrow that points out of the sheet, with the text of that key if there is one.
    void AddBackButton(const document::Caption& caption, Ref<Command> command);

    bool HidesEditorToolbars() const override { return true; }
    void Dispose() override;
    // Also the list that was shown last.
    void DestroyPopup() override;

protected:
    explicit MaterialsPopupBase(Options options) : BottomSheetPopup(std::move(options)) {}
    explicit MaterialsPopupBase(bool destroyActivePopup)
        : BottomSheetPopup({.destroyLastPopup = destroyActivePopup, .width = 720}) {}
    void Init() override;

    // Gives `galleryArea_` its height.
    virtual void SetSize();
    // Shows the list in place of the one before, which stays alive. Textures keep a gap between them, colours none.
    virtual void LoadGalleryTab(const Ref<ListCommand>& command, bool isTexture);
    virtual void DisposeGallery();
    void ShowBesideSelection();
    // From the top or from the bottom, whichever hides less of what is selected.
    void LeaveSelectionInSight();
    // Pixels, y from the top. None when nothing is selected.
    static std::optional<Rect> SelectionOnScreen();

    WeakRef<SceneObject> galleryArea_;  // in the content
    Ref<ListCommand> command_;
    WeakRef<UITileGallery> gallery_;
    Ref<GalleryController> galleryController_;
};

}  // namespace app
