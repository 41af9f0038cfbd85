#pragma once

#include "document/model/Furniture.h"

namespace document {

// A door, window or arch in a face of a wall. Along its face it spans Position.X +- Width * |Scale.x| / 2.
class Opening final : public Furniture {
public:
    using Furniture::Furniture;

    const Ref<Furniture>& Curtain() const { return curtain_; }
    void SetCurtain(Ref<Furniture> value) { SetProperty("Curtain", curtain_, std::move(value)); }
    bool OpenOutside() const { return openOutside_; }
    void SetOpenOutside(bool value) { SetProperty("OpenOutside", openOutside_, value); }
    // The street that is seen through it.
    const Ref<MaterialData>& View() const { return view_; }
    void SetView(Ref<MaterialData> value) { SetProperty("View", view_, std::move(value)); }
    // The finish of its reveals.
    const Ref<MaterialData>& SlopesMaterial() const { return slopesMaterial_; }
    void SetSlopesMaterial(Ref<MaterialData> value) {
        SetProperty("SlopesMaterial", slopesMaterial_, std::move(value));
    }
    // The piece of wall on that side keeps its length.
    bool LockedLeft() const { return lockedLeft_; }
    void SetLockedLeft(bool value) { SetProperty("LockedLeft", lockedLeft_, value); }
    bool LockedRight() const { return lockedRight_; }
    void SetLockedRight(bool value) { SetProperty("LockedRight", lockedRight_, value); }
    // Keeps its own width.
    bool Locked() const { return locked_; }
    void SetLocked(bool value) { SetProperty("Locked", locked_, value); }

    // Both faces of a wall show a door or window, each with an opening of its own; this is the same for the two,
    // whatever becomes of them. It isn't stored.
    const Opening& Door() const { return door_ ? *door_ : *this; }
    bool IsImage() const { return bool(door_); }
    void SetImageOf(const Opening& other) { door_ = &other.Door(); }

    // x may be negative: mirrored.
    void SetScale(Vec3 value) override;

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override;

    Owned<Furniture> curtain_;
    bool openOutside_ = false;
    Owned<MaterialData> view_, slopesMaterial_;
    bool lockedLeft_ = false, lockedRight_ = false, locked_ = false;
    Ref<const Opening> door_;  // none for the first of the two
};

}  // namespace document
