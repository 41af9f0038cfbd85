#pragma once

#include "app/editor/scene/CollectionController.h"
#include "document/model/Project.h"

namespace app {

// The root of an open project's scene; it makes the levels, and they make everything else.
//
// ProjectController opens it: the whole scene stands when Open() returns, while models still load. After each change it
// calls SceneUpdates::DomainUpdate() before it tells anybody else. The views raise EditorHelper::CameraMoved; what is
// seen follows in the same frame.
class BuildingController final : public AbstractController {
public:
    static Ref<BuildingController> Open(const Project& project);

    CollectionController& Levels() const { return *levels_; }
    // The number of levels below the ground floor.
    int GroundIndex() const;
    // What the level is called while it has no name: "Ground floor", "Floor 2", counted as people do where the user is.
    std::string GetLevelTitleByIndex(int index) const;
    // `ground`: the index of the ground floor.
    static std::string GetLevelTitle(int index, int ground);

    void DomainUpdate() override;
    void Dispose() override;

protected:
    void Build(AbstractController* parent) override;

private:
    std::unique_ptr<CollectionController> levels_;
    Subscription changes_;
};

}  // namespace app
