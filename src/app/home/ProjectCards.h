#pragma once

#include "app/gallery/cards/MyProjectsGalleryItem.h"
#include "app/ui/commands/ProjectList.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "document/model/RoomTypes.h"
#include "document/storage/ProjectData.h"

namespace app {

using namespace document;

// A picture with a title and a second line, as large as its gallery makes it.
class CardGalleryItem : public ImageGalleryItem {
public:
    std::string note;
    std::string symbol;  // an icon in the middle, where there is no picture
    bool hasPlus = false;
    std::optional<Color> ground;     // under the picture, which is see-through around what it shows
    bool showsWholePicture = false;  // else it covers its place, and what is too much is cut off
    Ref<Command> command;            // what a tap does, where the list doesn't say it

    std::string ItemTemplateName() const override { return "Projects/project-card"; }
    Vec2 Size() const override { return {284, 249}; }
    void Load(Rectangle* itemTemplate) override;
    void Dispose() override;

protected:
    void UpdateImage() override;
    SceneObject* Part(const char* name) const;
};

// The first card of a list of projects: begins a new one.
class CreateProjectGalleryItem final : public CardGalleryItem {
public:
    CreateProjectGalleryItem(Ref<Command> command, document::Caption caption);
    // While projects are ticked it is dimmed, and takes no taps.
    void SetIsSelectableMode(bool on);
    void Load(Rectangle* itemTemplate) override;

private:
    bool isSelectableMode_ = false;
};

// A kind of room: leads to its projects, or begins the first one.
class CreateProjectByTypeGalleryItem final : public CardGalleryItem {
public:
    // `thumbnails`: files of its projects, the newest first; up to four are shown.
    CreateProjectByTypeGalleryItem(const RoomTypeInfo& type, Ref<Command> command, document::Caption caption,
                                   std::vector<std::string> thumbnails, int64_t updated);
    const int64_t updated;  // when a project of that type was last saved; 0 without one

protected:
    void LoadContent() override;

private:
    void ShowThumbnail(size_t index, size_t count, const Ref<Texture>& texture);

    std::string photo_;
    std::vector<std::string> thumbnails_;
};

// A shape that a new room can have.
class NewProjectsGalleryItem final : public CardGalleryItem {
public:
    explicit NewProjectsGalleryItem(Ref<ProjectData> project);
    const Ref<ProjectData> project;
    Vec2 Size() const override;

protected:
    void LoadContent() override;
};

}  // namespace app
