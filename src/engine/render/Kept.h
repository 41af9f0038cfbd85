#pragma once

#include <unordered_set>
#include <vector>

#include "engine/scene/Mirror.h"

namespace engine {

// What is kept in graphics memory for one object of the scene: made when the object is first drawn, brought up to date
// before drawing if it changed, gone with the object. Something kept may use others (an object its mesh, a material its
// textures); it is brought up to date too when one of those was replaced.
class Kept : public Mirror {
public:
    ~Kept() override;

    void Changed() final { isReplaced_ = true, MarkOld(); }
    void Moved() final { MarkOld(); }

    // Before drawing.
    static void UpdateAll();
    static void ForgetAll();
    // What only serves others, and has none left.
    static void ForgetUnused();

    // The mirror of `object`, made when it has none, and up to date.
    template <class Mirror, class Object>
    static Mirror& Of(Object& object) {
        if (!object.mirror.Get()) object.mirror.Set(std::make_unique<Mirror>(object));
        auto& kept = static_cast<Mirror&>(*object.mirror.Get());
        kept.UpdateIfOld();
        return kept;
    }

protected:
    explicit Kept(MirrorSlot& slot);

    // `isOnlyMoved`: nothing changed but the place in the scene.
    virtual void Update(bool isOnlyMoved) = 0;
    // Whether it only serves others here: then it isn't brought up to date for nobody.
    virtual bool OnlyServes() const { return false; }
    bool HasUsers() const { return !users_.empty(); }
    // Others look again at what they took from this one.
    void TellUsers();
    void Use(Kept& other);
    void UseNothing();

private:
    void MarkOld();
    void UpdateIfOld();

    MirrorSlot& slot_;
    bool isOld_ = false, isReplaced_ = false;
    std::unordered_set<Kept*> users_, used_;
};

}  // namespace engine
