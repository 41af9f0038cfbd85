#pragma once

#include <array>

#include "document/model/Furniture.h"
#include "document/model/WallSide.h"

namespace document {

// A straight wall of a level. Its two end points are the truth: width (the length), position (the middle) and rotation
// are computed from them, and setting one of the three moves them. Depth is the thickness.
class Wall final : public Furniture {
public:
    // A metre or a yard long.
    Wall();
    // Each face gets its own copy of the material.
    Wall(float width, float height, float depth, const MaterialData* material = nullptr);
    // Without any face.
    explicit Wall(Bare);

    // The middle line, in the plan.
    Vec2 Start() const { return start_; }
    void SetStart(Vec2 value) { SetProperty("Start", start_, value); }
    Vec2 End() const { return end_; }
    void SetEnd(Vec2 value) { SetProperty("End", end_, value); }
    // Nobody sees one new point with one old.
    void SetStartEnd(Vec2 start, Vec2 end);

    // Front and back run along the wall, left crosses its end, right its start.
    const Ref<WallSide>& Front() const { return front_; }
    void SetFront(Ref<WallSide> value) { SetProperty("Front", front_, std::move(value)); }
    const Ref<WallSide>& Back() const { return back_; }
    void SetBack(Ref<WallSide> value) { SetProperty("Back", back_, std::move(value)); }
    const Ref<WallSide>& Left() const { return left_; }
    void SetLeft(Ref<WallSide> value) { SetProperty("Left", left_, std::move(value)); }
    const Ref<WallSide>& Right() const { return right_; }
    void SetRight(Ref<WallSide> value) { SetProperty("Right", right_, std::move(value)); }
    // Front, right, back, left.
    std::array<WallSide*, 4> Sides() const { return {front_.Get(), right_.Get(), back_.Get(), left_.Get()}; }

    bool IsHidden() const { return isHidden_; }
    void SetIsHidden(bool value) { SetProperty("IsHidden", isHidden_, value); }
    // Its size may not change.
    bool Locked() const { return locked_; }
    void SetLocked(bool value) { SetProperty("Locked", locked_, value); }
    // Typed sizes have parted two walls here that were in one line.
    bool IsTypedStep() const { return isTypedStep_; }
    void SetIsTypedStep(bool value) { SetProperty("IsTypedStep", isTypedStep_, value); }

    // Another wall met it there from behind and was removed: the one that goes on in its line is still the same wall.
    bool HasSeamAtStart() const { return hasSeamAtStart_; }
    void SetSeamAtStart(bool value) { SetProperty("SeamAtStart", hasSeamAtStart_, value); }
    bool HasSeamAtEnd() const { return hasSeamAtEnd_; }
    void SetSeamAtEnd(bool value) { SetProperty("SeamAtEnd", hasSeamAtEnd_, value); }

    // So far have typed sizes moved it off its place in the picture that is traced.
    Vec2 OffPicture() const { return offPicture_; }
    void SetOffPicture(Vec2 value) { SetProperty("OffPicture", offPicture_, value); }

    float Length() const { return glm::distance(start_, end_); }
    Vec2 Center() const { return (start_ + end_) * .5f; }
    // From start to end.
    Vec2 Vector() const { return Normalized(end_ - start_); }
    // To the left of that direction; the front face is the one on this side.
    Vec2 Normal() const { return {-Vector().y, Vector().x}; }

    float Width() const override { return Length(); }
    void SetWidth(float value) override;
    void SetHeight(float value) override;
    void SetDepth(float value) override;
    Point Position() const override { return Center(); }
    void SetPosition(Point value) override;
    // From end to start, clockwise from +x, in [0, 360).
    float Rotation() const override;
    void SetRotation(float value) override;

    // Lays the faces out around the middle line. Runs by itself whenever the wall's size changes.
    void UpdateWallSize();

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Wall(*this); }
    void OnPropertyChanged(std::string_view name) override;
    void Place(float width, Vec2 center, float rotation);

    Owned<WallSide> back_, front_, left_, right_;
    Vec2 start_{0}, end_{0}, offPicture_{0};
    bool isHidden_ = false, locked_ = false, isTypedStep_ = false, hasSeamAtStart_ = false, hasSeamAtEnd_ = false;
};

}  // namespace document
