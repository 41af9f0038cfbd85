/*
 * Learns from the beginning of a project's document how its picture was taken, then fills the card
 * with a badge, a caption and its age. Load() does this and starts the routine that renews the
 * age; LoadContent() asks for the picture, which may come much later.
 */
#include "app/gallery/cards/MyProjectsGalleryItem.h"

#include <cstdlib>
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
std::string BeginningOf(const ProjectData& record) {
    // A file that can't be read gives an empty string: then no view name is found and the numbers
    // below are 0.
    std::string beginning(1024, '\0');
    std::ifstream file(record.GetProjectPath(), std::ios::binary);
    file.read(beginning.data(), std::streamsize(beginning.size()));
    beginning.resize(size_t(file.gcount()));
    return beginning;
}

float NumberIn(const std::string& beginning, std::string_view name) {
    // The leading space keeps a longer name with the same ending from matching. The 3 skips that
    // space, the equals sign and the quote; atof stops at the closing quote.
    const size_t place = beginning.find(Concat(' ', name, "=\""));
    return place == std::string::npos ? 0 : float(std::atof(beginning.c_str() + place + name.size() + 3));
}

// It looks down on the rooms, or at them from so far outside that they are in the picture's middle.
bool ShowsRoomsInItsMiddle(const std::string& beginning) {
    return NumberIn(beginning, "VerticalAngle") > 45 ||
           (Contains(beginning, "ViewName=\"PanoramaView\"") && NumberIn(beginning, "ZoomDistanceOffset") < -.2f);
}

}  // namespace

std::string MyProjectsGalleryItem::ItemTemplateName() const {
    return project->IsPhoto() ? "Projects/snapshot-project-item" : "Projects/my-project-item";
}

Vec2 MyProjectsGalleryItem::Size() const {
    return project->IsPhoto() || AppHooks::CurrentViewName() == "ProfileView" ? ImageOnlySize() : Vec2(284, 249);
}

void MyProjectsGalleryItem::Load(Rectangle* itemTemplate) {
    // Both flags are set before the base class loads, so that IsPlan() and IsFromOutside() already
    // answer for this document.
    const std::string beginning = BeginningOf(*project);
    isPlan_ = Contains(beginning, "ViewName=\"Plan2DView\"");
    isFromOutside_ = isPlan_ || ShowsRoomsInItsMiddle(beginning);
    ProjectGalleryItem::Load(itemTemplate);
    if (!ItemTemplate()) return;
    UpdateGraphicInfo();
    UpdateCaption();
    // The routine of an earlier cell may still be waiting; a second one beside it would do the
    // same work twice.
    if (!aging_.IsRunning()) aging_ = StartRoutine(*this, Aging());
    if (!IsFullScreen()) return;
    // Nothing of the card is left but its picture.
    parts::Show(Part("Texts"), false), parts::Show(Part("Glow"), false);
    if (Rectangle* place = Rectangle::Of(Part("Place"))) place->Fill();
    for (Mask* mask : ItemTemplate()->Owner().GetAllBelow<Mask>()) mask->SetRadius(0);
}

void MyProjectsGalleryItem::LoadContent() {
    ProjectGalleryItem::LoadContent();
    // By the time the picture comes, the card may be gone, unloaded or in another cell. Weak
    // references and the comparison of cells drop such a late answer.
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
    // A panorama in FullHD gets no badge, but one in UltraHD does.
    const char* badge = quality == RenderQualityType::UltraHD                         ? "other/4k@2x.png"
                        : quality == RenderQualityType::FullHD && !IsPanoramaRender() ? "other/fullhd@2x.png"
                                                                                      : nullptr;
    if (badge) parts::SetIcon(Part("2-Graphic"), badge);
    parts::Show(Part("Badge"), badge && !IsFullScreen());
}

Routine MyProjectsGalleryItem::Aging() {
    while (true) {
        co_await Seconds(15);
        // The cell may have been left during the wait, and this is where the routine then ends.
        if (!ItemTemplate()) co_return;
        UpdateCaption();
    }
}

void MyProjectsGalleryItem::UpdateCaption() {
    parts::SetText(Part("Text"), caption.Text());
    parts::Show(Part("Text"), !caption.IsEmpty());
    parts::SetText(Part("Note"), DateTimeHelper::GetRelativeDate(Clock::ToLocal(project->updated)));
}

}  // namespace app
