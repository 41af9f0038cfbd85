#pragma once

#include "document/model/Furniture.h"

namespace document {

// A picture of a floor plan that lies under a level, to be traced. Its material's texture is the picture; width and
// depth are its extent on the plan.
class Blueprint final : public Furniture {
public:
    using Furniture::Furniture;

    // The segment that the user lays over a known length, in the world.
    Vec3 SizeSegmentStart() const { return sizeSegmentStart_; }
    void SetSizeSegmentStart(Vec3 value) { SetProperty("SizeSegmentStart", sizeSegmentStart_, value); }
    Vec3 SizeSegmentEnd() const { return sizeSegmentEnd_; }
    void SetSizeSegmentEnd(Vec3 value) { SetProperty("SizeSegmentEnd", sizeSegmentEnd_, value); }
    Vec3 SizeSegmentRotation() const { return sizeSegmentRotation_; }
    void SetSizeSegmentRotation(Vec3 value) { SetProperty("SizeSegmentRotation", sizeSegmentRotation_, value); }
    bool SizeStructureInitialized() const { return sizeStructureInitialized_; }
    void SetSizeStructureInitialized(bool value) {
        SetProperty("SizeStructureInitialized", sizeStructureInitialized_, value);
    }

    bool Visible() const { return visible_; }
    void SetVisible(bool value) { SetProperty("Visible", visible_, value); }
    // Not stored in files.
    bool Transparent() const { return transparent_; }
    void SetTransparent(bool value) { SetProperty("Transparent", transparent_, value); }

    // Around its own centre.
    Outline Shape() const;
    Outline CornersInPlan() const;
    // With the segment that lies on it.
    void MoveBy(Vec2 way);

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Blueprint(*this); }

    Vec3 sizeSegmentStart_{0}, sizeSegmentEnd_{0}, sizeSegmentRotation_{0};
    bool sizeStructureInitialized_ = false, visible_ = true, transparent_ = false;
};

}  // namespace document
