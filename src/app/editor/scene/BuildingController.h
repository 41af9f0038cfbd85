#pragma once

#include "app/editor/scene/CollectionController.h"
#include "document/model/Project.h"

namespace app {

// The root of an open project's scene; it makes the levels, and they make everything else.
//
// What the editor session does, in this order:
//     RegisterControllers();                              once, at start-up
//     EditorHelper::OpenProject, Selection, ... .Set()    so that controllers find the project that they belong to
//     building = BuildingController::Open(*project);      the whole scene stands when it returns; models load meanwhile
//     history->TransactionsFinished -> SceneUpdates::DomainUpdate(), then the session's own event
//     building->Dispose(); MaterialCache::Reset();        at the end, while the hooks still answer
// The views raise EditorHelper::CameraMoved; what is seen follows in the same frame.
class BuildingController final : public AbstractController {
public:
    static Ref<BuildingController> Open(const Project& project);

    CollectionController& Levels() const { return *levels_; }
    // What the level is called while it has no name: "Ground floor", "Floor 2", counted as people do where the user is.
    std::string GetLevelTitleByIndex(int index) const;

    void DomainUpdate() override;
    void Dispose() override;

protected:
    void Build(AbstractController* parent) override;

private:
    std::unique_ptr<CollectionController> levels_;
    Subscription changes_;
};

}  // namespace app
