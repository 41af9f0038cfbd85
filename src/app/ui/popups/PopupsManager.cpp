/*
 * Keeps the open popups in one list, oldest first, and closes them singly or together. The queries
 * first drop entries whose root is gone. Loops run over copies, because closing a popup changes
 * the list.
 */
#include "app/ui/popups/PopupsManager.h"

#include <algorithm>

namespace app {

namespace {

std::vector<Ref<IPopup>>& All() {
    static auto* popups = new std::vector<Ref<IPopup>>();
    return *popups;
}

void DropDestroyed() {
    // DisposeAll asks the predicate only about popups that still have an instance, so a constant
    // no leaves just the rootless ones to be closed.
    PopupsManager::DisposeAll([](IPopup&) { return false; });
}

}  // namespace

void PopupsManager::AddPopup(Ref<IPopup> popup) { All().push_back(std::move(popup)); }

void PopupsManager::RemovePopup(const IPopup& popup) {
    const auto found = std::ranges::find_if(All(), [&](const auto& each) { return each.Raw() == &popup; });
    if (found == All().end()) return;
    const Ref<IPopup> removed = std::move(*found);  // it may be the last one who knows it
    All().erase(found);
}

void PopupsManager::DisposeAll(const Predicate& predicate) {
    const auto popups = All();  // closing one changes the list
    for (const auto& popup : popups) {
        if (popup && popup->Instance() && predicate && !predicate(*popup)) continue;
        if (popup) popup->Dispose();
        // Does nothing if the popup has already removed itself; one that closes by a routine may
        // still be listed.
        RemovePopup(*popup);
    }
}

bool PopupsManager::IsAnyActive() {
    DropDestroyed();
    return !All().empty();
}

bool PopupsManager::Any(const Predicate& predicate) {
    DropDestroyed();
    const auto popups = All();
    return std::ranges::any_of(popups, [&](const auto& popup) { return predicate(*popup); });
}

Ref<IPopup> PopupsManager::GetActivePopup() {
    DropDestroyed();
    return All().empty() ? nullptr : All().back();
}

void PopupsManager::DestroyAll() {
    const auto popups = All();
    for (const auto& popup : popups) popup->DestroyPopup();
    All().clear();
}

void PopupsManager::DestroyLast() {
    if (const auto popup = GetActivePopup()) {
        // Off the list first, so the popup's own RemovePopup finds nothing; the local reference
        // keeps it alive.
        RemovePopup(*popup);
        popup->DestroyPopup();
    }
}

}  // namespace app
