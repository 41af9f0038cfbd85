/*
 * Keeps the ids of similar projects for one room, fetches and caches those projects, and makes
 * tips of their furniture. A change of the viewed room or of this room's data leads to
 * OnChangeRoom(), which waits and then runs Preload(); the tip buttons can also call Preload() at
 * once. lastRoomInfo_ holds what the list was asked for, and a room that no longer matches it
 * loses the list. The list changes only through SetSimilarProjects(), which tells the listeners.
 */
#include "app/editor/layout_tips/LayoutTipsController.h"

#include <nlohmann/json.hpp>
#include <set>

#include "app/editor/catalog_ui/AddFurnitureByTip.h"
#include "app/editor/scene/BasePlainController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/server/api/ServerApi.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/ErrorHelper.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/storage/ProjectStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"

namespace app {

namespace {

constexpr float kDelay = 5;  // seconds

}  // namespace

LayoutTipsController& LayoutTipsController::Of(AbstractRoomController& room) {
    auto* existing = room.Owner().Get<LayoutTipsController>();
    return existing ? *existing : *room.Owner().Add<LayoutTipsController>(room);
}

LayoutTipsController* LayoutTipsController::Viewed() {
    AbstractRoomController* room = BaseEditorView::ViewRoom();
    return room ? &Of(*room) : nullptr;
}

void LayoutTipsController::Created() {
    BaseEditorView::ViewRoomChanged.Subscribe(*this, [this] { OnChangeRoom(); });
    EditorHelper::OpenProject()->history->TransactionsFinished.Subscribe(*this, [this] { OnTransactionsFinished(); });
    OnChangeRoom();
}

// ---- Following the room ------------------------------------------------------------------------------------------

RoomTemplateInfo LayoutTipsController::RoomInfo() const {
    const float area = room_.GetArea();
    return {area, LevelFurniture::GetRoomShapeIndex(room_.ParentLevel()->GetLevel(), room_.GetRoom(), area),
            room_.Info().type};
}

bool LayoutTipsController::IsViewed() const { return BaseEditorView::ViewRoom() == &room_; }

void LayoutTipsController::SetSimilarProjects(std::optional<std::vector<std::string>> ids) {
    // Quiet only if there was no list and still is none. A room out of view changes silently,
    // since the event speaks of the viewed one.
    const bool isOther = ids || similarProjects_;
    similarProjects_ = std::move(ids);
    if (isOther && IsViewed()) CollectionChanged.Raise();
}

void LayoutTipsController::OnChangeRoom() {
    // Stopping first makes the wait start anew, so several changes within five seconds of each
    // other lead to one request, after the last.
    pending_.Stop();
    if (IsViewed() && !IsLoaded() && !room_.IsLevel() && !room_.Info().type.empty() && ServerApi::HasBackend())
        pending_ = StartRoutine(*this, LoadingWithDelay());
}

void LayoutTipsController::OnTransactionsFinished() {
    // Edits that leave area, shape and type alone keep the list. Without a record, as before the
    // first request or after a failed one, any edit passes.
    if (room_.IsLevel() || (lastRoomInfo_ && *lastRoomInfo_ == RoomInfo())) return;
    lastRoomInfo_.reset();
    lastLoadedProjectId_.clear();
    // The braces give an optional without a value, meaning not loaded. An empty vector would mean
    // loaded with nothing found, and OnChangeRoom() wouldn't ask again.
    SetSimilarProjects({});
    OnChangeRoom();
}

Routine LayoutTipsController::LoadingWithDelay() {
    co_await Seconds(kDelay);
    if (IsViewed()) co_await Preload();
}

// ---- Loading -----------------------------------------------------------------------------------------------------

Routine LayoutTipsController::Preload() {
    if (IsLoaded()) co_return;
    co_await LoadSimilarProjects();
    if (SimilarProjectsCount() > 0) co_await LoadProject(similarProjects_->front());
}

Routine LayoutTipsController::LoadSimilarProjects() {
    const RoomTemplateInfo asked = RoomInfo();
    lastRoomInfo_ = asked;
    std::vector<std::string> ids;
    bool hasFailed = false;
    const auto collect = [&](const Json& answer) {
        hasFailed = !answer.is_array();
        if (hasFailed) return;
        for (const Json& entry : answer)
            if (std::string id = JsonText(entry, "id"); !id.empty()) ids.push_back(std::move(id));
    };
    // A room without a shape index isn't asked about: ids stays empty and is stored as such, so
    // the room counts as loaded.
    if (!asked.shapeIndex.empty()) {
        const std::string url = ServerApi::GetSimilarProjectsUrl(asked.area, asked.shapeIndex, asked.type);
        co_await ServerApi::SendFormRequest(url, collect);
        Log::Debug(Concat("similarCount:", ids.size(), ", similarUrl:", url));
    }
    if (lastRoomInfo_ != asked) co_return;           // the room has changed meanwhile
    if (hasFailed) co_return lastRoomInfo_.reset();  // the next change asks again
    // Shuffled once, here. LoadNextTemplate() goes on from the place of the last id, so the order
    // must stay as it is afterwards.
    Random::Shuffle(ids);
    SetSimilarProjects(std::move(ids));
}

Routine LayoutTipsController::LoadNextTemplate(Ref<Project>& loaded) {
    if (SimilarProjectsCount() == 0) co_return;
    const auto& ids = *similarProjects_;
    const auto last = std::ranges::find(ids, lastLoadedProjectId_);
    // With 3 ids and the last one at index 2, end - last is 1 and the front is taken; from index 0
    // it is 3, which leads to index 1. An id that isn't found gives 0, so again the front. The
    // choice is noted before the fetch, so a failing project is passed over next time.
    const std::string id = lastLoadedProjectId_ = ids.end() - last <= 1 ? ids.front() : *(last + 1);
    co_await LoadProject(id);
    loaded = projectsCache_[id];
}

Routine LayoutTipsController::LoadProject(std::string id) {
    // The lookup leaves an empty entry, which counts as not fetched: a project that failed or was
    // too new is requested again when its turn returns.
    if (projectsCache_[id]) co_return;
    const auto request = WebRequest::Get(ServerApi::GetProjectUrl(id));
    co_await request->Send();
    if (!request->IsOk()) ErrorHelper::ProcessWebError(*request, "Invalid load project");
    else if (!ProjectStorage::IsTooNew(request->Answer()))
        projectsCache_[id] = ProjectStorage::OpenProjectFromXml(request->Answer(), request->url, id);
}

// ---- Tips --------------------------------------------------------------------------------------------------------

std::vector<Ref<AddFurnitureByTip>> LayoutTipsController::ParseTemplate(const Project& project) const {
    std::vector<Ref<AddFurnitureByTip>> tips;
    // What the room has already isn't offered again.
    std::multiset<std::string> there;
    // One entry for each item, duplicates kept, as one entry cancels one offer: with one chair in
    // the room and three in the template, two are offered.
    const auto note = [&](const AbstractPlain& surface) {
        for (const Furniture* item : surface.Furniture())
            if (const auto* variation = item->Info(); variation && variation->item)
                if (const auto category = FurnitureCategoriesStorage::GetCategoryByTags(variation->item->Tags()))
                    there.insert(category->name);
    };
    note(*room_.GetRoom().Floor()), note(*room_.GetRoom().Ceiling());
    for (const auto& side : room_.WallSides()) note(*side);
    for (const auto& item : RoomTemplateParser::Parse(project, room_.ParentLevel()->GetLevel(), room_.GetRoom())) {
        auto* plain = AbstractController::For<BasePlainController>(item.plain.Get());
        if (!plain || item.furniture->IsAlive()) continue;
        const auto tip = Make<AddFurnitureByTip>(item.furniture, plain, item.position, item.rotation, item.offset);
        const auto own = there.find(tip->category);
        if (own != there.end()) there.erase(own);
        if (own != there.end() || tip->caption.empty()) tip->Dispose();
        else tips.push_back(tip);
    }
    const auto& usual = room_.Info().furniture;
    // The usual category is compared first and the volume only on a tie: a usual item of volume
    // 0.1 comes before an unusual one of 2. This order decides which button wins where two
    // overlap.
    std::ranges::stable_sort(tips, std::greater(), [&](const auto& tip) {
        const Vec3 size = tip->item->Size();
        return std::pair(std::ranges::count(usual, tip->category, &RoomTypeInfo::RoomFurnitureInfo::category) > 0,
                         size.x * size.y * size.z);
    });
    return tips;
}

}  // namespace app
