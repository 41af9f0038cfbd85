#pragma once

#include <string>
#include <string_view>

#include "engine/scene/SceneObject.h"

// Filling the named parts of a template. A part that it lacks is skipped.
namespace app {

using namespace engine;

// The component of the part of that name; none without either.
template <class T>
T* Part(const SceneObject& root, std::string_view name) {
    const auto part = root.Find(name);
    return part ? part->Get<T>() : nullptr;
}

void ShowPart(const SceneObject& root, std::string_view name, bool isShown);
// Into the first label at or below the part, which is hidden while the text is empty.
void ShowText(SceneObject* part, const std::string& text);
void ShowText(const SceneObject& root, std::string_view name, const std::string& text);

}  // namespace app
