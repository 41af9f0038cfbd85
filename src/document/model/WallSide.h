#pragma once

#include "document/model/AbstractPlain.h"
#include "document/model/Plinth.h"

namespace document {

// Makes an object without what the catalog adds to a new one, for readers that bring their own.
struct Bare {};

// One face of a wall, with the furniture and openings on it. Its wall keeps its ends, height and thickness up to date.
class WallSide final : public AbstractPlain {
public:
    // With a plinth and a ceiling moulding, when the catalog has them.
    WallSide();
    explicit WallSide(Bare);

    // In the wall's frame: its origin is the middle of the wall, x runs from the wall's end to its start.
    Vec2 Start() const { return start_; }
    void SetStart(Vec2 value) { SetProperty("Start", start_, value); }
    Vec2 End() const { return end_; }
    void SetEnd(Vec2 value) { SetProperty("End", end_, value); }
    float Height() const { return height_; }
    void SetHeight(float value) { SetProperty("Height", height_, value); }
    // Between its corners, as a person has typed it; 0: never. It may have become another one since.
    float TypedLength() const { return typedLength_; }
    void SetTypedLength(float value) { SetProperty("TypedLength", typedLength_, value); }
    // Of the wall behind the face.
    float Thickness() const { return thickness_; }
    void SetThickness(float value) { SetProperty("Thickness", thickness_, value); }

    const Ref<class Plinth>& Plinth() const { return plinth_; }
    void SetPlinth(Ref<class Plinth> value) { SetProperty("Plinth", plinth_, std::move(value)); }
    const Ref<class Plinth>& CeilingMolding() const { return ceilingMolding_; }
    void SetCeilingMolding(Ref<class Plinth> value) {
        SetProperty("CeiliningMolding", ceilingMolding_, std::move(value));
    }
    // Made when it is missing, then shown or hidden.
    void TogglePlinth(bool show);
    void ToggleMolding(bool show);
    // The street that is seen through this face's windows.
    const Ref<MaterialData>& View() const { return view_; }
    void SetView(Ref<MaterialData> value) { SetProperty("View", view_, std::move(value)); }

    float Length() const { return glm::distance(start_, end_); }
    Vec2 Center() const override { return (start_ + end_) * .5f; }
    document::Size Size() const override { return {Length(), height_}; }
    // As seen from the front: x along the face from its middle, y up.
    Outline Shape() const override;
    // From start to end.
    Vec2 Vector() const { return Normalized(end_ - start_); }
    // Into the wall.
    Vec3 Normal() const { return {Vector().y, 0, -Vector().x}; }

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new WallSide(*this); }

    Owned<class Plinth> ceilingMolding_;
    Vec2 end_{0};
    float height_;
    Owned<class Plinth> plinth_;
    Vec2 start_{0};
    float thickness_;
    float typedLength_ = 0;
    Owned<MaterialData> view_;
};

}  // namespace document
