#pragma once

#include <array>

#include "app/editor/scene/BasePlainController.h"
#include "app/editor/scene/CollectionController.h"
#include "app/editor/scene/IChangeLengthController.h"
#include "app/editor/walls/StreetView.h"
#include "app/editor/walls/WallFragmentsController.h"
#include "app/editor/walls/WallMap.h"
#include "app/editor/walls/WallMeshes.h"
#include "document/model/ModelSettings.h"
#include "document/model/Wall.h"

namespace app {

struct WallFootprint;
class WallController;

// Shows one face of a wall, with holes for its doors and windows, its plinth and moulding, and carries what hangs on
// it.
//
// A point on the face is (X, Y): X from its middle to the right as seen from the room, Y up from the floor. The wrapper
// has the same frame: x to the right, y up, z into the wall.
//
// The face is cut anew when the plan has settled after a change of an opening. Whoever moves one by hand calls
// OnDomainUpdate().
class WallSideController final : public BasePlainController, public IChangeLengthController {
public:
    WallSide& Side() const { return Domain<WallSide>(); }
    WallController* ParentWall() const;
    // Of the long faces the other one; the front of one at an end.
    WallSideController* Opposite() const;
    // The same door or window on the other face of its wall, or none.
    Opening* OpeningBehind(const Opening& opening) const;
    bool IsFront() const;
    bool IsBack() const;
    // The first room that it looks into, else the one where the wall stands, else the level.
    AbstractRoomController* ParentRoom() const override;

    CollectionController& Openings() const { return *openings_; }
    CollectionController& Furniture() const { return *furniture_; }

    // ---- Where it lies, in the world ----
    Vec3 Normal() const override;
    Point ProjectTo2D(Vec3 world) const override;
    Vec3 ProjectTo3D(Point point) const override;
    std::vector<Vec3> Shape() const override;
    Vec3 Center3() const override { return ProjectTo3D({0, Side().Height() / 2}); }
    Vec3 Start3() const { return ProjectTo3D({Side().Length() / 2, 0}); }
    Vec3 End3() const { return ProjectTo3D({-Side().Length() / 2, 0}); }
    // Where X grows.
    Vec3 Right() const { return {Normal().z, 0, -Normal().x}; }
    // The rotation of an item that stands with its back to the face, degrees in [0, 360).
    float Angle() const { return WrapDegrees(ToDegrees(std::atan2(-Normal().x, -Normal().z))); }
    // What can be seen of it between the corners, along X.
    WallStretch Extent(WallMap::Hidden hidden = WallMap::Hidden::Ignored) const;
    // Also of the faces that continue it, up to the next wall or edge.
    WallStretch ExtentInLine(WallMap::Hidden hidden = WallMap::Hidden::Ignored) const;
    // What another wall leaves of a panel there, from its middle.
    WallStretch PartInLine(float middle, float width) const;
    // To the corner that the person in the room sees: where thick and thin walls part, the face goes on there in strips
    // that nobody takes for a wall. At a hidden wall it ends as the floor does.
    WallStretch ExtentToCorner() const;
    // The face that continues it where X grows, or at its other end.
    WallSideController* NextInLine(bool isRight) const;
    // Those that follow there and are the same wall to the person in the room: other walls end behind them, or did so
    // before they were removed. Where somebody has cut it, another one begins.
    std::vector<WallSideController*> RestOfWall(bool isRight) const;
    // Nobody takes it for a wall.
    bool IsStrip() const;
    // One that also depends on the walls beside it: it goes on over the rest of the wall.
    bool HasPicture() const { return bool(drawn_.picture); }
    // Where a door or window can be: its hole goes through the wall, so it must fit between the corners of both faces.
    WallStretch HoleExtent() const;

    // ---- Doors and windows ----
    static WallHole HoleOf(const Opening& opening);
    // Also those of the opposite face, unless they are only niches there.
    std::vector<WallHole> Holes() const;
    // For moving them by typed values, and for locked distances.
    WallFragmentsController& Fragments() { return fragments_; }
    // Draws the inner sides of the opening's hole, as part of the opening. Its controller calls it once it has its
    // place. Models that bring them along need none.
    void UpdateReveal(AbstractController& opening) const;
    Ref<MaterialData> RevealFinish(const Opening& opening) const;
    // Draws a flat panel, a piece of another finish on the wall, with the holes that the wall has there.
    void UpdatePanel(AbstractController& panel, Point place, float offset) const;
    // Square metres. The whole face between its corners, with doors and windows.
    float Area() const override { return GetLength(Length) * Side().Height(); }
    float OpeningArea() const { return AreaOf(true, true); }
    float WindowArea() const { return AreaOf(true, false); }
    float DoorArea() const { return AreaOf(false, true); }
    int WindowCount() const;
    int DoorCount() const;

    // ---- Which room it looks into ----
    // No room lies behind it, seen from a room that it belongs to.
    bool IsInnerSide() const;
    bool IsExternalWallSide() const;         // the outside of the house
    bool IsInnerSideOfExternalWall() const;  // where windows show the street
    bool InActiveRoom() const;
    // A length typed for the wall means that of this face.
    bool IsPrimaryLength() const;

    // ---- Sizes ----
    float GetLength(Dimension which) const override;
    float GetMinLength(Dimension which) const override;
    float GetMaxLength(Dimension which) const override;
    bool SetLength(float metres, Dimension which) override;

    Ref<DomainObject> SelectedByClick() const override;  // its wall
    // The user hid the wall, or shows it again: a plain surface keeps the outline of the house.
    void UpdateHidden();
    void DomainUpdate() override;
    void Dispose() override;
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override;
    bool AsksOnlyViewpoint() const override { return true; }
    void SetVisible(bool visible) override;

protected:
    void Build(AbstractController* parent) override;

private:
    struct Drawn {
        WallStretch extent{};
        float height = -1, thickness = 0, textureX = 0;
        std::vector<WallHole> holes;
        std::vector<Vec2> line;
        std::array<float, 4> turns{};        // to the faces that follow: its plinth is cut there
        std::optional<WallStretch> picture;  // that is stretched over the face, or over more than that
        bool showsStreet = false, hasOwnStreet = false;
        friend bool operator==(const Drawn&, const Drawn&) = default;
    };
    void Place();
    void WatchOpenings();
    void OpeningsChanged();
    // Left and right, in the world, of the picture that it wears, which goes on over the rest of the wall.
    const std::array<Vec3, 2>& PictureEnds();
    void UpdateStrip(Ref<AbstractController>& strip, const Ref<Plinth>& plinth, bool redraw);
    // None for a face at an end.
    const WallSide* Behind() const;
    // The same door or window, as the opposite face has it; `index` is its place in this face's list.
    static const Opening* TwinOf(const WallHole& hole, int index, const WallSide* behind);
    std::vector<Vec2> EndLine() const;
    WallStretch ExtentOf(const WallFootprint& shape) const;
    // Of another face in its line.
    float PlaceOfEnd(const WallSideController& other, bool isRight,
                     WallMap::Hidden hidden = WallMap::Hidden::Ignored) const;
    Vec2 CornerAt(bool isRight) const;
    bool HasSeam(bool isRight) const;
    // Nothing but a hand has parted it from that one.
    bool IsCutFrom(const WallSideController& next, bool isRight) const;
    Ref<SceneObject> PartOf(AbstractController& item, const char* name, Vec3 shift) const;
    float AreaOf(bool windows, bool doors) const;

    std::unique_ptr<CollectionController> openings_, furniture_;
    std::vector<Subscription> openingChanges_;
    WallFragmentsController fragments_{*this};
    StreetView street_{*this};
    Ref<AbstractController> plinth_, molding_;
    Ref<SceneObject> panel_;  // in place of a hidden wall
    Drawn drawn_;
    std::array<Vec3, 2> pictureEnds_{};
    int pictureKnownSince_ = -1;  // that change of the plan
    bool hasOtherItems_ = false;  // than when it was drawn
    Ref<MaterialData> drawnFinish_;
};

}  // namespace app
