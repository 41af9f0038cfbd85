#pragma once

#include "document/model/Furniture.h"
#include "engine/base/Event.h"

// Each asks for a photo and makes an item of it, in place of `toReplace` if there is one.
namespace app {

using namespace document;

// Any of them has become an item of the plan.
inline auto& CustomPictureAdded = *new Event<>();

// A framed picture on the wall.
void AddCustomPicture(const Ref<Furniture>& toReplace = nullptr);

void AddCustomRug(const Ref<Furniture>& toReplace);

// A flat, standing figure. Its background can be taken away first; its size is asked for afterwards.
void AddCustomObjects2D(const Ref<Furniture>& toReplace);

}  // namespace app
