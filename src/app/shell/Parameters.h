#pragma once

#include <any>
#include <map>
#include <memory>
#include <string>

namespace app {

// What a screen is opened with: texts from its path, and anything that code hands over. The screen and whoever prepares
// it share one map.
using Parameters = std::shared_ptr<std::map<std::string, std::any>>;

// The value of that name; a default one when there is none or it is something else.
template <class T>
T GetValue(const Parameters& parameters, const std::string& name) {
    const auto found = parameters ? parameters->find(name) : std::map<std::string, std::any>::iterator();
    const bool isThere = parameters && found != parameters->end();
    const T* value = isThere ? std::any_cast<T>(&found->second) : nullptr;
    return value ? *value : T();
}
inline std::string GetText(const Parameters& parameters, const std::string& name) {
    return GetValue<std::string>(parameters, name);
}

}  // namespace app
