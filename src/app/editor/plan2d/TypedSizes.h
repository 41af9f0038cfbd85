#pragma once

#include "app/editor/scene/LevelController.h"

namespace app {

using namespace document;

// The sizes that somebody has typed one after the other. Who types one of them again has mistyped it: then the plan
// becomes what it would be if the right one had been typed in its place. Once the home is furnished that may be another
// wish, for which only what must moves. The steps of the history know their sizes.
class TypedSizes final : public Object {
public:
    struct Size {
        Ref<Object> of;  // a room, a wall or a face
        int which;       // of its sizes
        float metres;
        // Both are also asked later, when walls may have gone.
        std::function<bool(Ref<Room>& against)> set;
        std::function<float()> now;
        bool isLength = true;  // else a height or a thickness, which leaves all other sizes as they are
        float before = 0;      // what it was when it was typed first
        Ref<WallSide> at{};    // the face at which it was typed, which holds it, too
    };

    // One step of the history or a part of the open one; after a false nothing has changed. `against`: the room whose
    // typed size is why.
    static bool Try(LevelController& level, const Size& size, Ref<Room>& against);
    // It was typed since the last other change of the walls: once more, it is corrected.
    static bool IsTyped(const LevelController& level, const Ref<Object>& of, int which);

private:
    struct Steps;

    TypedSizes(const Level& level, std::vector<Size> sizes) : level_(&level), sizes_(std::move(sizes)) {}
    static bool Type(LevelController& level, const Size& size, Ref<Room>& against);
    static bool TypeInstead(LevelController& level, const Size& size, Ref<Room>& against);
    // `finish`: the last size, which isn't one of these.
    static bool Correct(LevelController& level, const Steps& steps, std::vector<Size>& sizes, const Size& size,
                        const std::function<bool()>& finish = {});

    const Level* level_;  // only to compare
    std::vector<Size> sizes_;
};

}  // namespace app
