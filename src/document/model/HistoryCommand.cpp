/*
 * Holds the changes of one undo step in order and replays them, forwards in Do and backwards in
 * Undo. Add collects them and merges repeated changes of a property; Mark and UndoTo allow just
 * the tail of the list to be taken back. A change that was merged into a later one leaves an empty
 * slot without an object in changes_, so that positions and marks stay valid, and count_ leaves
 * such slots out.
 */
#include "document/model/HistoryCommand.h"

#include <algorithm>
#include <ranges>
#include <stdexcept>

#include "document/model/ModelServices.h"

namespace document {

namespace {

void Set(Object& object, std::string_view name, const PropertyValue& value) {
    auto& changed = static_cast<DomainObject&>(object);
    const Property* property = changed.Properties().Find(name);
    if (!property) throw std::logic_error(Concat(ClassName(object), " has no property ", name));
    property->set(changed, name, value);
}

void Remove(DomainCollectionBase& collection, const CollectionChange& change) {
    for (const auto& item : change.items) {
        // The index stays the same for each item, since the next one moves into the gap. With a
        // negative index there is no place to go by, so the item itself is removed.
        if (change.index >= 0) collection.RemoveAt(change.index);
        else collection.RemoveItem(item.Raw());
    }
}

void Insert(DomainCollectionBase& collection, const CollectionChange& change) {
    int index = change.index;
    for (const auto& item : change.items) {
        if (index >= 0) collection.InsertItem(index++, item);
        else collection.AddItem(item);
    }
}

void Replay(const PropertyChangeInfo& info, bool isForward) {
    if (!info.object) return;
    if (const auto* property = std::get_if<PropertyChange>(&info.change)) {
        Set(*info.object, property->name, isForward ? property->newValue : property->oldValue);
    } else {
        const auto& change = std::get<CollectionChange>(info.change);
        auto& collection = static_cast<DomainCollectionBase&>(*info.object);
        // Undoing a removal inserts, just as redoing an addition does.
        if (change.isAddition == isForward) Insert(collection, change);
        else Remove(collection, change);
    }
}

// Others in the collection may have come or gone since.
void FindPlace(PropertyChangeInfo& info) {
    auto* change = std::get_if<CollectionChange>(&info.change);
    if (!change || change->items.size() != 1 || (change->isAddition && change->index < 0)) return;
    const auto& collection = static_cast<const DomainCollectionBase&>(*info.object);
    // An addition recorded at 5 goes to 3, the end, when the collection now has three items; a
    // removal looks up where its item stands now.
    change->index = change->isAddition ? std::min(change->index, collection.Count())
                                       : collection.IndexOf(change->items.front().Raw());
}

PropertyChangeInfo Reversed(PropertyChangeInfo info) {
    if (auto* change = std::get_if<PropertyChange>(&info.change)) std::swap(change->oldValue, change->newValue);
    else std::get<CollectionChange>(info.change).isAddition ^= true;
    return info;
}

void Show(const std::deque<PropertyChangeInfo>& changes) {
    std::unordered_set<const Object*> changed;
    for (const PropertyChangeInfo& info : changes) {
        if (info.object) changed.insert(info.object.Raw());
        if (const auto* change = std::get_if<CollectionChange>(&info.change))
            for (const auto& item : change->items) changed.insert(item.Raw());
    }
    ModelServices::Instance().showChanged(changed);
}

}  // namespace

HistoryCommand::HistoryCommand() : selected_(ModelServices::Instance().clickedObject()) {}

void HistoryCommand::Add(PropertyChangeInfo info) {
    origin_ = nullptr;
    if (auto* change = std::get_if<PropertyChange>(&info.change)) {
        const auto [last, isFirst] = lastOfProperty_.try_emplace({info.object.Raw(), change->name}, changes_.size());
        if (!isFirst) {
            // Width from 1 to 2 and then from 2 to 3 becomes one entry from 1 to 3 at the end of
            // the list, and the earlier slot is emptied.
            PropertyChangeInfo& merged = changes_[last->second];
            change->oldValue = std::move(std::get<PropertyChange>(merged.change).oldValue);
            merged = {};
            last->second = changes_.size();
            --count_;
        }
    }
    changes_.push_back(std::move(info));
    ++count_;
}

void HistoryCommand::Add(const HistoryCommand& next) {
    // Keeps the incoming changes from merging with those already here.
    Mark();
    for (const auto& info : next.changes_)
        if (info.object) Add(info);
}

bool HistoryCommand::ChangesNothing() const {
    std::unordered_map<Key, std::pair<const PropertyValue*, const PropertyValue*>, KeyHash> ends;
    for (const auto& [object, what] : changes_) {
        if (!object) continue;
        const auto* change = std::get_if<PropertyChange>(&what);
        if (!change) return false;
        // The first old value stays and the new value is overwritten each time: 1 to 2 and, after
        // a Mark, 2 to 1 ends where it began. A command without changes also counts as changing
        // nothing.
        ends.try_emplace({object.Raw(), change->name}, &change->oldValue, nullptr).first->second.second =
            &change->newValue;
    }
    return std::ranges::all_of(ends, [](const auto& each) { return *each.second.first == *each.second.second; });
}

int HistoryCommand::Mark() {
    // Later changes then get entries of their own; merged with one from before the mark, they
    // would make UndoTo take back too much.
    lastOfProperty_.clear();
    return int(changes_.size());
}

void HistoryCommand::TakeBack(std::span<const std::shared_ptr<HistoryCommand>> steps, const IsKept& isKept) {
    std::vector<PropertyChangeInfo> back;
    for (const auto& step : steps)
        for (const PropertyChangeInfo& info : step->changes_ | std::views::reverse) {
            if (!info.object || (isKept && isKept(info))) continue;
            // A reversal followed by its opposite cancels out: going back over 2 to 1 puts 1 to 2
            // into the list, and an older 1 to 2 then takes it out again.
            if (!back.empty() && back.back() == info) back.pop_back();
            else back.push_back(Reversed(info));
        }
    Mark();
    for (PropertyChangeInfo& info : back) {
        if (isKept) FindPlace(info);
        Replay(info, true);
        changes_.push_back(std::move(info));
        ++count_;
    }
    origin_ = nullptr;
}

void HistoryCommand::UndoTo(int mark, const IsKept& isKept) {
    origin_ = nullptr;
    lastOfProperty_.clear();
    std::vector<PropertyChangeInfo> kept;
    // Kept changes are undone as well, since older ones have to be undone from the state they
    // left. They are then redone, oldest first, at a place found anew.
    while (int(changes_.size()) > mark) {
        PropertyChangeInfo info = std::move(changes_.back());
        changes_.pop_back();
        if (info.object) --count_;
        Replay(info, false);
        if (info.object && isKept && isKept(info)) kept.push_back(std::move(info));
    }
    for (PropertyChangeInfo& info : kept | std::views::reverse) {
        FindPlace(info);
        Replay(info, true);
        changes_.push_back(std::move(info));
        ++count_;
    }
}

void HistoryCommand::Do() {
    KeepingSelection([&] {
        for (const auto& info : changes_) Replay(info, true);
        Show(changes_);
    });
}

void HistoryCommand::Undo() {
    KeepingSelection([&] {
        for (auto info = changes_.rbegin(); info != changes_.rend(); ++info) Replay(*info, false);
        Show(changes_);
    });
}

void HistoryCommand::Correct(const Object& object, std::string_view property,
                             const std::function<void(PropertyValue&)>& correct) {
    // Both ends are rewritten in the record only; nothing is replayed.
    for (PropertyChangeInfo& info : changes_)
        if (auto* change = std::get_if<PropertyChange>(&info.change);
            info.object == &object && change->name == property)
            correct(change->oldValue), correct(change->newValue);
}

void HistoryCommand::Cancel() {
    KeepingSelection([&] { UndoTo(0); });
}

template <class Action>
void HistoryCommand::KeepingSelection(Action&& replay) {
    auto& services = ModelServices::Instance();
    Ref<DomainObject> clicked = services.clickedObject();
    replay();
    // The stored selection and the present one change places, so Undo brings back the earlier one
    // and the next Do the later. It follows the replay, which may first have to bring the object
    // back. When select fails, none is remembered.
    if (!services.select(selected_)) clicked = nullptr;
    selected_ = std::move(clicked);
}

}  // namespace document
