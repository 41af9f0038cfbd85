#pragma once

#include <string>
#include <string_view>

#include "app/ui/TemplateParts.h"
#include "document/core/Caption.h"
#include "engine/canvas/Rectangle.h"
#include "engine/canvas/Sprite.h"

// Filling the named parts of the catalog's templates. A part that a template lacks is skipped.
namespace app {

using namespace engine;

// The part is hidden while there is none.
void ShowPicture(const SceneObject& root, std::string_view name, const Ref<Sprite>& picture);
// A pill in the corner of a tile, with a text.
void ShowLabel(Rectangle& cell, std::string_view name, const document::Caption& text, bool condition);

// The product in its photo, without most of the white around it. None for none.
Ref<Sprite> ProductIn(const Ref<Texture>& photo);

}  // namespace app
