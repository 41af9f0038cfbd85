#pragma once

#include <memory>

namespace engine {

// What the renderer keeps of an object of the scene: told of changes instead of looking for them, and gone with it.
class Mirror {
public:
    virtual ~Mirror() = default;
    virtual void Changed() = 0;
    // Only the place in the scene, or the layer, is another one.
    virtual void Moved() { Changed(); }
};

// An object's place for its mirror, empty until it is drawn.
class MirrorSlot {
public:
    Mirror* Get() const { return mirror_.get(); }
    void Set(std::unique_ptr<Mirror> mirror) { mirror_ = std::move(mirror); }
    void Changed() const {
        if (mirror_) mirror_->Changed();
    }

private:
    std::unique_ptr<Mirror> mirror_;
};

}  // namespace engine
