/*
 * Carries an object from its last use to the release of its memory. Destroy marks it, runs
 * OnDestroy and ends its subscriptions; the loss of the last Ref leads through the same steps and
 * then either frees it or, while a Graveyard scope is open, puts it on a shared list that the
 * outermost scope empties.
 */
#include "engine/base/Object.h"

#include <cxxabi.h>

#include <cstdlib>
#include <unordered_map>

#include "engine/base/Event.h"

namespace engine {

namespace {

int openScopes = 0;

std::vector<Object*>& Buried() {
    static auto* buried = new std::vector<Object*>();
    return *buried;
}

}  // namespace

Object::~Object() {
    if (!tracker_) return;
    // WeakRefs may still look at the tracker, so it outlives the object until the last of them
    // deletes it.
    tracker_->object = nullptr;
    if (tracker_->watchers == 0) delete tracker_;
}

void Object::Destroy() {
    if (destroyed_) return;
    // Set first, so that a Destroy called from OnDestroy returns at once.
    destroyed_ = true;
    Retain();  // what dies with it may let go of the last Ref
    OnDestroy();
    auto owned = std::move(owned_);
    owned.clear();
    Release();
}

void Object::Own(Subscription subscription) {
    if (destroyed_) return;
    // Looks for ended subscriptions only when the vector is full, which keeps it from growing for
    // dead entries without a search on each call.
    if (owned_.size() == owned_.capacity()) std::erase_if(owned_, [](const auto& each) { return !each.IsActive(); });
    owned_.push_back(std::move(subscription));
}

void Object::LastRefGone() {
    if (buried_) return;
    if (!destroyed_) {
        Destroy();  // comes back here when its own guard goes
        return;
    }
    buried_ = true;
    if (!Graveyard::Bury(this)) Free();
}

void Object::Free() { delete this; }

Object::Tracker* Object::Track() {
    if (!tracker_) tracker_ = new Tracker{this, 0};
    return tracker_;
}

bool Graveyard::Bury(Object* object) {
    if (openScopes == 0) return false;
    Buried().push_back(object);
    return true;
}

Graveyard::Scope::Scope() { ++openScopes; }

Graveyard::Scope::~Scope() {
    if (openScopes > 1) {
        --openScopes;
        return;
    }
    // What one object held may die with it and join the list.
    auto& buried = Buried();
    while (!buried.empty()) {
        auto batch = std::move(buried);
        buried.clear();
        for (Object* object : batch) {
            // A Ref taken while it lay buried keeps the object alive; with the flag cleared, it
            // can be buried again later.
            object->buried_ = false;
            if (object->references_ == 0) object->Free();
        }
    }
    // Lowered only after the loop, so that objects dying in it join the list instead of being
    // freed while the batch may still point to them.
    --openScopes;
}

std::string ClassName(const std::type_info& type) {
    static auto* names = new std::unordered_map<const char*, std::string>();
    auto [entry, isNew] = names->try_emplace(type.name());
    if (!isNew) return entry->second;
    int status = 0;
    char* readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = status == 0 ? readable : type.name();
    std::free(readable);
    // Cut before the search for the colon, which could otherwise find one inside the template
    // arguments.
    name = name.substr(0, name.find('<'));
    const size_t colon = name.rfind(':');
    if (colon != std::string::npos) name = name.substr(colon + 1);
    return entry->second = name;
}

}  // namespace engine
