/*
 * Registers hooks as they are built and destroyed, and lists the names of the unfilled ones.
 */
#include "engine/base/Event.h"

#include <algorithm>

namespace engine {

namespace {

// Made on first use, since static hooks elsewhere may register before this file's own statics
// exist.
std::vector<const HookBase*>& AllHooks() {
    static auto* hooks = new std::vector<const HookBase*>();
    return *hooks;
}

}  // namespace

HookBase::HookBase(const char* name) : name_(name) { AllHooks().push_back(this); }

HookBase::~HookBase() { std::erase(AllHooks(), this); }

std::vector<std::string> HookBase::Empty() {
    std::vector<std::string> names;
    for (const HookBase* hook : AllHooks())
        if (!hook->isFilled_) names.push_back(hook->name_);
    std::ranges::sort(names);
    return names;
}

}  // namespace engine
