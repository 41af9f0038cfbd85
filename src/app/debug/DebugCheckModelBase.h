#pragma once

#include "app/debug/DebugCommands.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/model/Furniture.h"

namespace app {

using namespace document;

class AbstractController;
class ToolbarButton;

// A walk through the catalog: one item at a time stands in the open project, and a check looks at it. Three buttons in
// the screen's bar step through the items and end the walk. One runs at a time.
class DebugCheckModelBase : public DebugCommand {
public:
    ~DebugCheckModelBase() override;
    bool Visible() const override;
    void Click() override;
    // At the first item whose id holds the text, else at the very first.
    void Start(const std::string& text);
    void Close(bool removeFromToolbar);
    // It waits for the person.
    bool IsWaiting() const { return !stepping_.IsRunning(); }
    // By the numbers of their folders. Those in other folders come last; one whose name is taken is logged and left
    // out.
    const std::vector<Ref<FurnitureInfo>>& AllFurniture() const { return items_; }

    // ---- For all that put the catalog's items into the project. Failures are logged ----
    static void AskForStart(std::function<void(const std::string&)> start);
    static std::vector<Ref<FurnitureInfo>> WholeCatalog();
    static Ref<Furniture> Place(const FurnitureInfo& item);
    static void Remove(const Ref<Furniture>& furniture);

protected:
    DebugCheckModelBase();
    virtual bool SkipFurniture(const FurnitureInfo& item) const;
    virtual void SetSettingsBeforeStart() {}
    virtual void RestoreSettingsAfterClose() {}
    // Its model is loaded. True goes on to the next item, as far as there is one.
    virtual bool FurnitureAdded(AbstractController& controller) = 0;
    // The present item was edited.
    void Reload(bool goesOn);

private:
    void ListFurniture();
    void Step(int direction);
    Routine Stepping();

    std::vector<Ref<FurnitureInfo>> items_;
    std::vector<Ref<ToolbarButton>> buttons_;
    Ref<Furniture> lastFurniture_;
    int index_ = -1, direction_ = 1;
    RunningRoutine stepping_;
};

}  // namespace app
