#pragma once

#include <string>
#include <string_view>

#include "engine/canvas/Rectangle.h"
#include "engine/canvas/Sprite.h"

// Filling the named parts of the catalog's templates. A part that a template lacks is skipped.
namespace app {

using namespace engine;

void ShowPart(const SceneObject& root, std::string_view name, bool isShown);
// Each is hidden while there is nothing to show. The text goes into the part's first label.
void ShowText(const SceneObject& root, std::string_view name, const std::string& text);
void ShowPicture(const SceneObject& root, std::string_view name, const Ref<Sprite>& picture);
// A pill in the corner of a tile, with a text or its key.
void ShowLabel(Rectangle& cell, std::string_view name, const std::string& text, bool condition);

// The product in its photo, without most of the white around it. None for none.
Ref<Sprite> ProductIn(const Ref<Texture>& photo);

}  // namespace app
