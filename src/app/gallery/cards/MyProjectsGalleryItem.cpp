#include "app/gallery/cards/MyProjectsGalleryItem.h"

#include <cstdlib>
#include <cstring>
#include <fstream>

#include "app/gallery/cards/CardParts.h"
#include "app/ui/AppHooks.h"
#include "document/core/DateTimeHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

constexpr float kLargeFrom = 370;  // a cell that wide shows more than a thumbnail holds

// The camera as it was left, which is that of its picture, stands at the document's beginning.
bool WasLeftAbove(const ProjectData& record) {
    char beginning[1024] = {};
    std::ifstream(record.GetProjectPath(), std::ios::binary).read(beginning, sizeof beginning - 1);
    constexpr std::string_view kTilt = "VerticalAngle=\"";
    const char* tilt = std::strstr(beginning, kTilt.data());
    return Contains(beginning, "ViewName=\"Plan2DView\"") || (tilt && std::atof(tilt + kTilt.size()) > 45);
}

}  // namespace

std::string MyProjectsGalleryItem::ItemTemplateName() const {
    return project->IsPhoto() ? "Projects/snapshot-project-item" : "Projects/my-project-item";
}

Vec2 MyProjectsGalleryItem::Size() const {
    return project->IsPhoto() || AppHooks::CurrentViewName() == "ProfileView" ? ImageOnlySize() : Vec2(284, 249);
}

void MyProjectsGalleryItem::Load(Rectangle* itemTemplate) {
    isFromAbove_ = WasLeftAbove(*project);
    ProjectGalleryItem::Load(itemTemplate);
    if (!ItemTemplate()) return;
    UpdateGraphicInfo();
    UpdateCaption();
    if (!IsFullScreen()) return;
    // Nothing of the card is left but its picture.
    parts::Show(Part("Texts"), false), parts::Show(Part("Glow"), false);
    if (Rectangle* place = Rectangle::Of(Part("Place"))) place->Fill();
    for (Mask* mask : ItemTemplate()->Owner().GetAllBelow<Mask>()) mask->SetRadius(0);
}

void MyProjectsGalleryItem::LoadContent() {
    ProjectGalleryItem::LoadContent();
    LoadTextureAsync([card = WeakRef(this), cell = WeakRef(ItemTemplate())](const Ref<Texture>& picture) {
        if (card && card->IsLoaded() && cell == card->ItemTemplate() && picture && !picture->IsEmpty())
            card->SetTexture(picture);
    });
}

void MyProjectsGalleryItem::LoadTextureAsync(IProjectData::PictureCallback callback) {
    if (GetTexture()) return;
    loadedInFullScreen = IsFullScreen() || (ItemTemplate() && ItemTemplate()->Width() >= kLargeFrom);
    project->LoadTextureAsync(std::move(callback), loadedInFullScreen, false);
}

void MyProjectsGalleryItem::UpdateGraphicInfo() {
    const RenderQualityType quality = project->renderQuality;
    const char* badge = quality == RenderQualityType::UltraHD                         ? "other/4k@2x.png"
                        : quality == RenderQualityType::FullHD && !IsPanoramaRender() ? "other/fullhd@2x.png"
                                                                                      : nullptr;
    if (badge) parts::SetIcon(Part("2-Graphic"), badge);
    parts::Show(Part("Badge"), badge && !IsFullScreen());
}

void MyProjectsGalleryItem::UpdateCaption() {
    parts::SetText(Part("Text"), caption.Text());
    parts::Show(Part("Text"), !caption.IsEmpty());
    parts::SetText(Part("Note"), DateTimeHelper::GetRelativeDate(Clock::ToLocal(project->updated)));
}

}  // namespace app
