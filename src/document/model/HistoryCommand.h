#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <source_location>
#include <span>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

#include "document/model/DomainObject.h"

namespace document {

// One recorded change of a domain object's property, or of a collection.
struct PropertyChangeInfo {
    Ref<Object> object;
    std::variant<PropertyChange, CollectionChange> change;
    friend bool operator==(const PropertyChangeInfo&, const PropertyChangeInfo&) = default;
};

// One undo step: what was recorded while a transaction was open. It keeps replaced objects alive, to put them back.
class HistoryCommand {
public:
    // Remembers what the user has clicked, to select it again when this step is undone.
    HistoryCommand();

    // Changes of one property become one change, from the first old value to the last new one.
    void Add(PropertyChangeInfo info);
    // What happened right after it.
    void Add(const HistoryCommand& next);
    bool IsEmpty() const { return count_ == 0; }
    // What has made all that it records, for who can make it again. None once something else is added.
    const Ref<Object>& Origin() const { return origin_; }
    void SetOrigin(Ref<Object> origin) { origin_ = std::move(origin); }
    // Whatever was changed was changed back.
    bool ChangesNothing() const;
    // In the order of recording. A change that was merged into a later one leaves an entry without an object.
    const std::deque<PropertyChangeInfo>& Changes() const { return changes_; }

    void Do();
    void Undo();

    // What it recorded of that property, before and after each change.
    void Correct(const Object& object, std::string_view property, const std::function<void(PropertyValue&)>& correct);

    // Undoes and forgets everything.
    void Cancel();

    // Of changes that depend on no other one. None is kept without it.
    using IsKept = std::function<bool(const PropertyChangeInfo& info)>;
    // Undoes other steps, given from the newest on, and records that. What one of them had taken back itself isn't gone
    // through once more.
    void TakeBack(std::span<const std::shared_ptr<HistoryCommand>> steps, const IsKept& isKept);

    // What is added later isn't merged with what is there now.
    int Mark();
    bool HasChangesSince(int mark) const { return int(changes_.size()) > mark; }
    // Undoes and forgets what was added since.
    void UndoTo(int mark, const IsKept& isKept = {});

    // Who opened and closed the transactions, for the log.
    std::vector<std::source_location> whereOpen, whereCommit;

private:
    struct Key {
        const Object* object;
        std::string_view name;
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct KeyHash {
        size_t operator()(const Key& key) const {
            return std::hash<const void*>()(key.object) ^ std::hash<std::string_view>()(key.name);
        }
    };

    template <class Action>
    void KeepingSelection(Action&& replay);

    std::deque<PropertyChangeInfo> changes_;
    int count_ = 0;
    std::unordered_map<Key, size_t, KeyHash> lastOfProperty_;
    Ref<DomainObject> selected_;
    Ref<Object> origin_;
};

}  // namespace document
