#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/scene/SceneObject.h"

// Filling the parts of a card's template. Each does nothing for a part that isn't there.
namespace app::parts {

using namespace engine;

// At or below `parent`.
SceneObject* Find(SceneObject* parent, std::string_view name);
void Show(SceneObject* part, bool isShown);
// Into the first label at or below the part, as plain text.
void SetText(SceneObject* part, const std::string& text, std::optional<Color> color = {});
// Into the first image at or below the part.
void SetIcon(SceneObject* part, const std::string& iconPath, std::optional<Color> color = {});
// The only thing that the first button at or below the part does, while `owner` lives.
void OnClick(SceneObject* part, Object& owner, std::function<void()> action);

}  // namespace app::parts
