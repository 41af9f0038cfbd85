#pragma once

#include <functional>
#include <map>
#include <optional>

#include "app/editor/layout_tips/RoomTemplateParser.h"
#include "engine/base/Routine.h"
#include "engine/scene/Component.h"

namespace app {

class AbstractRoomController;
class AddFurnitureByTip;

// Finds published rooms like one of ours, and makes tips of them, one room after the other. It asks the backend five
// seconds after the room was last changed in size, shape or kind, while it is the viewed one.
class LayoutTipsController final : public Component {
public:
    // The room's own, made on the first call; it ends with the room.
    static LayoutTipsController& Of(AbstractRoomController& room);
    // That of the viewed room, or none.
    static LayoutTipsController* Viewed();
    // The viewed room has another list of similar projects, or none any more.
    static inline auto& CollectionChanged = *new Event<>();

    bool isActiveTips = false;  // the person has turned them on
    bool isVisibleTips = true;

    bool IsLoaded() const { return similarProjects_.has_value(); }
    // None while they aren't loaded, as after the room has changed.
    const std::optional<std::vector<std::string>>& SimilarProjects() const { return similarProjects_; }
    int SimilarProjectsCount() const { return IsLoaded() ? int(similarProjects_->size()) : 0; }

    // Fetches the list and its first project, unless that is done.
    Routine Preload();
    // Fetches the list's next project, after the last one the first. None when there is none, or it can't be had.
    Routine LoadNextTemplate(Ref<Project>& loaded);
    // What such a room usually has comes first, then the largest.
    std::vector<Ref<AddFurnitureByTip>> ParseTemplate(const Project& project) const;

    explicit LayoutTipsController(AbstractRoomController& room) : room_(room) {}
    void Created() override;

private:
    RoomTemplateInfo RoomInfo() const;
    bool IsViewed() const;
    void SetSimilarProjects(std::optional<std::vector<std::string>> ids);
    void OnChangeRoom();
    void OnTransactionsFinished();
    Routine LoadingWithDelay();
    Routine LoadSimilarProjects();
    // Into the cache, unless it is there.
    Routine LoadProject(std::string id);

    AbstractRoomController& room_;
    std::optional<std::vector<std::string>> similarProjects_;  // shuffled
    std::map<std::string, Ref<Project>> projectsCache_;
    std::string lastLoadedProjectId_;
    std::optional<RoomTemplateInfo> lastRoomInfo_;  // as it was asked about
    RunningRoutine pending_;
};

}  // namespace app
