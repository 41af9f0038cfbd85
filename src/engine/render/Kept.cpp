/*
 * Keeps the scene's mirrors in step with their objects before anything is drawn. Changed() and
 * Moved() enter a mirror in the old set, which UpdateAll() drains, while Of() refreshes a single
 * one on the spot. Use() notes a dependency on both sides, so that a dying mirror can mark those
 * that used it for a full update.
 */
#include "engine/render/Kept.h"

#include <algorithm>
#include <utility>

#include "engine/render/Gpu.h"

namespace engine {

namespace {

std::unordered_set<Kept*>& Everything() {
    static auto* all = new std::unordered_set<Kept*>();
    return *all;
}

std::unordered_set<Kept*>& Old() {
    static auto* old = new std::unordered_set<Kept*>();
    return *old;
}

}  // namespace

Kept::Kept(MirrorSlot& slot) : slot_(slot) {
    Everything().insert(this);
    Changed();
}

Kept::~Kept() {
    UseNothing();
    TellUsers();
    for (Kept* user : users_) user->used_.erase(this);
    Everything().erase(this);
    Old().erase(this);
}

void Kept::MarkOld() {
    if (!std::exchange(isOld_, true)) Old().insert(this);
}

void Kept::UpdateIfOld() {
    if (std::exchange(isOld_, false)) Update(!std::exchange(isReplaced_, false));
}

void Kept::UpdateAll() {
    // Updates can mark further mirrors, so rounds go on until none is left. A skipped one keeps
    // isOld_, and Of() refreshes it once somebody asks.
    while (!Old().empty())
        for (Kept* each : std::exchange(Old(), {}))
            if (each->HasUsers() || !each->OnlyServes()) each->UpdateIfOld();
    Gpu::EmptyRubbish();
}

void Kept::ForgetAll() {
    while (!Everything().empty()) (*Everything().begin())->slot_.Set(nullptr);
}

void Kept::ForgetUnused() {
    std::vector<Kept*> unused;
    std::ranges::copy_if(Everything(), std::back_inserter(unused),
                         [](const Kept* each) { return each->OnlyServes() && !each->HasUsers(); });
    for (Kept* each : unused) each->slot_.Set(nullptr);
}

void Kept::TellUsers() {
    for (Kept* user : users_) user->Changed();
}

void Kept::Use(Kept& other) {
    other.users_.insert(this);
    used_.insert(&other);
}

void Kept::UseNothing() {
    for (Kept* other : std::exchange(used_, {})) other->users_.erase(this);
}

}  // namespace engine
