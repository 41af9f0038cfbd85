#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Routine.h"
#include "engine/scene/Texture.h"

namespace document {
class ProjectData;
}

namespace app {

using namespace engine;

class ExportPlanGalleryItem;
class PagesCommand;

// One kind of picture that a project can export, such as the walls of its kitchen: a slot for each picture, and the way
// to fill them.
class ExportItem final : public Object {
public:
    // Draws the pictures. It is called once in a frame until it answers, so it can spread many over several frames.
    using Loader = std::function<std::optional<std::vector<Ref<Texture>>>()>;
    using Records = std::vector<Ref<document::ProjectData>>;
    // Both are empty until it is made, and when it couldn't be. Fifty whole pictures would take half a gigabyte.
    struct Picture {
        std::string png;  // on white
        Ref<Texture> preview;
    };

    // Titles are translated; `room` may be empty.
    ExportItem(std::string filter, std::string room, std::string title, int slots, Loader loader);
    // The pictures of finished renders.
    ExportItem(std::string filter, std::string title, Records projects);
    ~ExportItem() override;

    const std::string filter;  // its key, which its cells carry too
    const std::string room, translatedTitle;
    // "Kitchen: Walls", or with a number above 0 "Kitchen: Walls 2".
    std::string PdfTitle(int number = 0) const;

    const std::vector<Picture>& Pictures() const { return pictures_; }
    // All are, but those whose cell was unticked.
    bool GetWantToExport(int slot) const;
    int WantedCount() const;

    // Its cells get the pictures, now or when they come.
    void SetCommand(const Ref<PagesCommand>& command);
    // Begins to fill the slots, unless that has begun: draws once all models have come, and packs on another core.
    void LoadTextures();
    // No more pictures will come.
    bool IsLoaded() const { return state_ == State::Loaded; }

private:
    enum class State { Waiting, Loading, Loaded };

    static Routine Loading(WeakRef<ExportItem> item);
    static Routine Packing(WeakRef<ExportItem> item, size_t slot, Ref<Texture> texture);
    ExportPlanGalleryItem* Cell(size_t slot) const;

    std::vector<Picture> pictures_;
    Loader loader_;
    Records projects_;
    WeakRef<PagesCommand> command_;
    State state_ = State::Waiting;
};

// What belongs to a room, or under the title "all" to the whole plan.
struct ExportEntry {
    std::string title;
    std::vector<Ref<ExportItem>> items;
};
using ExportList = std::vector<ExportEntry>;

std::vector<Ref<ExportItem>> ItemsOf(const ExportList& list);

}  // namespace app
