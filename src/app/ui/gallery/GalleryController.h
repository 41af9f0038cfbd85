#pragma once

#include "app/ui/commands/ListCommand.h"
#include "app/ui/gallery/UIGalleryBase.h"

namespace app {

// Binds a list to the gallery that shows it: items, texts and arrangement go to the gallery; what a person chooses, the
// end of the list and items that are dragged out go to the list. Whoever made the three disposes them.
class GalleryController : public Object {
public:
    GalleryController(UIGalleryBase& gallery, Ref<ListCommand> command);

    const Ref<ListCommand>& Command() const { return command_; }
    int Height() const { return gallery_ ? int(gallery_->Area().Height()) : 0; }
    // Lets go of both.
    void Dispose();

protected:
    void Init() override;
    void OnDestroy() override { Dispose(); }

private:
    void UpdateItems();
    void UpdateSelection();
    void SelectionChanged(int index);
    void DragOut(Vec2 pixels, int index);
    void LogChoice(const SceneObject& place, const Ref<GalleryItem>& item) const;

    Ref<UIGalleryBase> gallery_;
    Ref<ListCommand> command_;
    bool isUpdatingSelection_ = false;
    std::vector<Subscription> listening_;
};

}  // namespace app
