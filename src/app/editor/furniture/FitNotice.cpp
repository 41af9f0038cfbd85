/*
 * Tells the user by name which furniture a change has left without room. Each possible conflict is
 * an item paired with a test, which compares the state at the time of the change with a later one.
 * ShowLater() gathers such pairs from several calls, runs their tests together in one deferred
 * step and hands what remains to Show().
 */
#include "app/editor/furniture/FitNotice.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/drag/DragSurfaces.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/RunAsync.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/model/Opening.h"
#include "engine/base/PerRun.h"

namespace app {

void FitNotice::Show(const std::vector<Ref<Furniture>>& items) {
    std::vector<std::string> names;
    for (const auto& item : items) {
        // Without a catalog entry there is no name to show.
        if (!item->Info() || !item->Info()->item) continue;
        const BriefText text = item->Info()->GetBriefText(false);
        // What follows a cabinet's title are its doors.
        const std::string name = item->Info()->moduleInfo->IsEmpty() ? text.GetCaption(false) : text.title;
        if (std::ranges::find(names, name) == names.end()) names.push_back(name);
    }
    if (!names.empty())
        NotificationBox::Show(I18n::Translate("#FurnitureNoLongerFits", {JoinInReadingOrder(names, ", ")}), true);
}

void FitNotice::ShowLater(std::vector<Conflict> conflicts) {
    if (conflicts.empty()) return;
    static PerRun<std::vector<Conflict>> waiting;
    // Only the call that finds the list empty schedules the step; later ones just add to it. The
    // step empties the list before it runs the tests, so a conflict added after that schedules a
    // new one.
    const bool isFirst = waiting->empty();
    waiting->insert(waiting->end(), conflicts.begin(), conflicts.end());
    if (!isFirst) return;
    RunAsync([] {
        std::vector<Ref<Furniture>> items;
        for (const Conflict& each : std::exchange(*waiting, {}))
            if (each.lasts()) items.push_back(each.item);
        Show(items);
    });
}

FitNotice::Conflict FitNotice::Gone(const Ref<Furniture>& item, const Level& level) {
    // The test holds references to both item and level, so they live until it has run.
    return {item, [=, from = Ref<const Level>(&level)] { return !LevelFurniture::FindSurface(*item, *from); }};
}

FitNotice::Conflict FitNotice::Narrower(const Ref<Furniture>& opening) {
    const auto width = [](const Furniture& item) { return item.Width() * std::abs(item.Scale().x); };
    // Locked meanwhile: that width was typed.
    const auto isLocked = [](const Furniture& item) {
        const auto* hole = dynamic_cast<const Opening*>(&item);
        return hole && hole->Locked();
    };
    // Width and lock are captured now. From 0.90 m, 0.88 counts as narrower but 0.895 doesn't.
    return {opening, [=, before = width(*opening), wasLocked = isLocked(*opening)] {
                return width(*opening) < before - .01f && isLocked(*opening) <= wasLocked;
            }};
}

FitNotice::Conflict FitNotice::TooLarge(const Ref<Furniture>& item) {
    return {item, [=] {
                const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
                // An item that is no longer shown has no conflict.
                return shown && !DragSurfaces::HasRoomFor(*shown);
            }};
}

}  // namespace app
