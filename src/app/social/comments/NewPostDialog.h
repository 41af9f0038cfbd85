#pragma once

#include "app/social/comments/PublishPhoto.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// Before a photo is published: its picture, a description, and whether others may edit the design. After a failure it
// stays, with what was typed.
class NewPostDialog final : public BottomSheetPopup {
public:
    // One that is open turns to this project instead. Without `texture` the project's picture is loaded.
    static void Create(const Ref<document::IProjectData>& projectData, const Ref<Texture>& texture,
                       std::function<void()> onProjectPublished);

    NewPostDialog() : BottomSheetPopup({.width = 480}) {}

protected:
    void Init() override;
    Toolbar& InitializeToolbar() override;

private:
    void Update(const Ref<document::IProjectData>& projectData, const Ref<Texture>& texture);
    void ShowPicture(const Ref<Texture>& picture) const;
    void OnPublished();

    Ref<PublishPhoto> publishPhotoCommand_;
    std::function<void()> onProjectPublished_;
};

}  // namespace app
