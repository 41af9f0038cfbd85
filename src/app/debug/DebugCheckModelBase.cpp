/*
 * Walks through a sorted list of catalog items, placing one at a time in the open project. Start()
 * builds the list and the toolbar buttons, and Step() starts the Stepping() routine, which removes
 * the previous item, places the next, waits for its model and calls FurnitureAdded(). That result
 * decides whether the routine goes on or ends and leaves the next move to the buttons or Reload().
 * Close() clears the shared Running() reference, takes out the last item and lets the derived
 * check restore its settings.
 */
#include "app/debug/DebugCheckModelBase.h"

#include <climits>
#include <set>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/AppScreen.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/base/Numbers.h"

namespace app {

namespace {

// The one walk that is active, shared by all checks. It is weak, so a walk that was destroyed
// doesn't block the next one. The reference itself is never freed.
WeakRef<DebugCheckModelBase>& Running() {
    static auto* walk = new WeakRef<DebugCheckModelBase>();
    return *walk;
}

// The last folder in the id: "chairs/120/oak" gives "120".
std::string FolderOf(const FurnitureInfo& item) { return Path(item.id).parent_path().filename(); }

// As one undo step.
void Change(const std::string& failure, const std::function<void()>& change) {
    // Without a project the change isn't run at all, so Place() returns null.
    const auto project = EditorHelper::OpenProject();
    if (!project) return;
    project->history->OpenTransaction();
    try {
        change();
    } catch (const std::exception& error) {
        Log::Error(failure + error.what());
    }
    // Reached after a caught exception too, so a failed change can't leave the transaction open.
    project->history->CommitTransaction();
}

}  // namespace

DebugCheckModelBase::DebugCheckModelBase() = default;
DebugCheckModelBase::~DebugCheckModelBase() = default;

void DebugCheckModelBase::AskForStart(std::function<void(const std::string&)> start) {
    InputBoxParameters box;
    box.title = "Enter model ID to start from or leave empty:", box.cancelButton = DialogButton("Cancel"),
    box.activeButton = 1;
    box.inputStyle = InputStyle::TextArea;
    // The ids are compared in lower case, so the text is brought into the same form here.
    box.buttons.emplace_back("Start", [start](const std::string& text) { start(ToLower(Trimmed(text))); });
    InputBox::Show(std::move(box));
}

std::vector<Ref<FurnitureInfo>> DebugCheckModelBase::WholeCatalog() {
    return FurnitureCatalog::GetFurniture(*Make<SearchInfo>());
}

Ref<Furniture> DebugCheckModelBase::Place(const FurnitureInfo& item) {
    Ref<Furniture> placed;
    // Only the first variation stands for the item. One without variations gives null and logs
    // nothing here.
    if (const auto variations = item.GetVariations(); !variations.empty())
        Change("Error on " + item.id + ": ",
               [&] { placed = ProjectHelper::AddFurniture(variations[0]->CreateFurniture()); });
    return placed;
}

void DebugCheckModelBase::Remove(const Ref<Furniture>& furniture) {
    const auto* shown = AbstractController::For<AbstractController>(furniture.Get());
    if (const LevelController* level = shown ? shown->ParentLevel() : nullptr)  // else it was undone
        Change(furniture->Info()->item->id + " error: ",
               [&] { ProjectHelper::ReplaceFurnitureInProject(furniture, nullptr, level->GetLevel()); });
}

bool DebugCheckModelBase::Visible() const { return DebugCommand::Visible() && !Running(); }

void DebugCheckModelBase::Click() {
    AskForStart([self = Ref(this)](const std::string& text) { self->Start(text); });
}

bool DebugCheckModelBase::SkipFurniture(const FurnitureInfo& item) const {
    return item.isModelTemp || item.IsCarpet() || item.IsAbstractPicture() || item.IsWall() || item.IsCurtains() ||
           item.IsModuleFurniture() || item.IsModularSofa();
}

void DebugCheckModelBase::ListFurniture() {
    items_.clear();
    std::set<std::string> names;
    for (const auto& item : WholeCatalog()) {
        if (SkipFurniture(*item)) continue;
        // Only the last part of the id counts: after "12/chair", "40/chair" is a duplicate and the
        // error names its folder, 40.
        if (!names.insert(Path(item->id).filename()).second) Log::Error("Duplicate furniture, id:" + FolderOf(*item));
        else items_.push_back(item);
    }
    // Folders compare as numbers, so 9 comes before 10. A name that isn't a number sorts as
    // INT_MAX, and the stable sort keeps the catalog's order among equals.
    std::ranges::stable_sort(items_, {}, [](const auto& item) { return ParseInt(FolderOf(*item)).value_or(INT_MAX); });
}

void DebugCheckModelBase::Start(const std::string& text) {
    if (Running()) return;
    Dialog::HideAllPopups();
    // Called before the list is made and before Is3D() picks the class of the buttons, so changes
    // made by the hook count for both.
    SetSettingsBeforeStart();
    Running() = this;
    ListFurniture();
    const Ref<DebugCheckModelBase> self = this;  // the buttons keep it, also when its menu is gone
    const auto make = [](const char* name, std::function<void()> click,
                         std::function<void()> disposed = nullptr) -> Ref<ToolbarButton> {
        const auto command = Make<CustomActionCommand>(click, name, disposed);
        if (EditorHelper::Is3D()) return Make<WhiteToolbarButton>(command, name, "");
        return Make<ToolbarButton>(command, name);
    };
    buttons_ = {make("PrevFurniture", [self] { self->Step(-1); }), make("NextFurniture", [self] { self->Step(1); }),
                make(
                    "CloseCheckModelMode", [self] { self->Close(true); }, [self] { self->Close(false); })};
    for (const auto& button : buttons_) AppScreen::RightToolbar().AddButton(button);
    const auto first =
        std::ranges::find_if(items_, [&](const auto& item) { return Contains(ToLower(item->id), text); });
    // One before the target, as Step(1) moves first. A match at 5 gives 4 and then 5. Without a
    // match among 10 items it gives 9, and the step past the end lands on 0.
    index_ = int(first - items_.begin()) - 1;
    Step(1);
}

void DebugCheckModelBase::Step(int direction) {
    // Ends a step that still waits for its model, so that quick clicks don't place two items at
    // once. The item already placed stays in lastFurniture_ for the next routine to remove.
    stepping_.Stop();
    direction_ = direction;
    if (Running() == this && !items_.empty()) stepping_ = StartRoutine(*this, Stepping());
}

Routine DebugCheckModelBase::Stepping() {
    const auto isItem = [this](int index) { return index >= 0 && index < std::ssize(items_); };
    for (bool goesOn = true; goesOn && ProjectController::Instance();) {
        Remove(std::exchange(lastFurniture_, nullptr));
        // Leaving the list at either end leads to the first item: going back from 0 stays at 0,
        // going on from the last starts over.
        index_ = isItem(index_ + direction_) ? index_ + direction_ : 0;
        const auto item = items_[size_t(index_)];
        lastFurniture_ = Place(*item);
        if (lastFurniture_) Log::Info("Added furniture: " + item->id);
        else Log::Error("Error on create furniture: " + item->id);

        // Waits for at least one end of frame, so that loading has a chance to begin before the
        // count is read.
        do co_await EndOfFrame();
        while (SceneObjectFactory::AllLoadingAssetObjectsCount() > 0);
        // The project may have been closed during the wait, so it is fetched again.
        ProjectController* session = ProjectController::Instance();
        if (!session) co_return;
        session->selection->Set(lastFurniture_);
        const auto controller = session->selection->ActiveController().As<AbstractController>();
        // An item without a controller is passed over without a check. The routine follows
        // direction_, so after a step back it also goes on backwards, and it stops at the list's
        // end instead of wrapping.
        goesOn = (!controller || FurnitureAdded(*controller)) && isItem(index_ + direction_);
    }
}

void DebugCheckModelBase::Reload(bool goesOn) {
    if (Running() != this) return;
    // Swaps in the catalog's present entry, so that a later visit sees the edited item. If the id
    // is no longer found, the old entry stays.
    if (const auto saved = FurnitureCatalog::GetFurnitureById(items_[size_t(index_)]->id))
        items_[size_t(index_)] = saved;
    if (goesOn && index_ + 1 < std::ssize(items_)) Step(1);
}

void DebugCheckModelBase::Close(bool removeFromToolbar) {
    if (Running() != this) return;
    const Ref<DebugCheckModelBase> self = this;
    // Cleared before the buttons go: should removing them call Close() again, it returns at the
    // first test. The local reference keeps the object alive, as the buttons that held it are
    // dropped below.
    Running() = nullptr;
    stepping_.Stop();
    Remove(std::exchange(lastFurniture_, nullptr));
    for (const auto& button : std::exchange(buttons_, {}))
        if (removeFromToolbar) AppScreen::RightToolbar().RemoveButton(button);
    RestoreSettingsAfterClose();
}

}  // namespace app
