/*
 * Keeps the scene objects of one wall in step with the plan and answers for its sizes. Build
 * enters the wall in the level's WallMap, whose footprints give the outline of top, foot and beam;
 * DomainUpdate compares the new footprint with the drawn one and redraws what differs. Visibility
 * goes another way: IsShownIn2D or IsShownIn3D stores the faces to show in faces_, then SetVisible
 * reads them and chooses between the whole wall and its cut-away frame. Lengths are read through
 * Measured, and typed sizes enter through SetLength.
 */
#include "app/editor/walls/WallController.h"

#include <algorithm>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/Controllers.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/SceneTools.h"
#include "app/editor/scene/SelectionView.h"
#include "app/editor/scene/Viewpoint.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"
#include "document/model/OneStep.h"

namespace app {

namespace {

// What is left of a wall that is cut away, metres.
constexpr float kFootHeight = .07f, kBeamHeight = .1f;
// SetLength raises shorter lengths to this many metres, so a typed 0.05 becomes 0.105. Height and
// depth don't use it.
constexpr float kLeastTypedLength = .105f;
constexpr Color kViewedRoomMark = Color::Bytes(255, 235, 4);

Ref<SceneObject> CreatePart(const char* name, SceneObject& wall) {
    auto part = SceneObject::Create(name, &wall);
    AddMeshParts(*part, Layers::Wall3D);
    MaterialUtils::SetMaterial(*part, MaterialUtils::White());
    return part;
}

std::vector<Vec2> InWallFrame(const std::vector<FootprintPoint>& outline) {
    std::vector<Vec2> points;
    for (const FootprintPoint point : outline) points.emplace_back(ToWall(point));
    return points;
}

bool MeetAt(Vec2 point, const Wall& wall) {
    return VectorUtils::Equal(point, wall.Start()) || VectorUtils::Equal(point, wall.End());
}

// Short walls at right angles beside a face may lie within others: there only the floor of its room tells which part of
// it one sees.
WallFootprint::Span SeenPart(const WallSideController& face, const Wall& wall, WallFootprint::Span span) {
    constexpr float kShort = .5f, kSame = .001f;  // metres
    LevelPlan& plan = face.ParentLevel()->Plan();
    const auto& around = plan.Around(&face.Side());
    // The neighbours of a face may include the room behind it. Only the one before it has a floor
    // that bounds what is seen of the face; without such a room the span stays as it is.
    const auto own = std::ranges::find(around, false, &LevelPlan::Neighbour::isBehind);
    if (own == around.end()) return span;
    const LevelPlan::RoomWalls& room = plan.Of(*own->room);
    const auto& walls = room.shape.walls;
    const auto& faces = room.shape.wallSides;
    // Walls and faces of the shape run in parallel, so the index of the face is also that of its
    // wall. The walls beside it are found round the ring: of four walls, 0 lies between 3 and 1.
    const size_t count = walls.size(),
                 at = size_t(std::ranges::find(faces, &face.Side(), &Ref<WallSide>::Get) - faces.begin());
    if (at >= count || count < 3) return span;
    const std::array beside{walls[(at + count - 1) % count], walls[(at + 1) % count]};
    // The product of the two directions is near 0 at a right angle and near 1 for parallel walls.
    // One at 45 degrees gives 0.71 and counts as slanted.
    const auto isSlanted = [&](const Ref<Wall>& each) {
        const float alike = std::abs(glm::dot(each->Vector(), wall.Vector()));
        return alike > .001f && alike < .999f;
    };
    // The span is only looked into when a wall beside the face is shorter than 0.5 m and neither
    // of the two is slanted.
    if (std::ranges::none_of(beside, [](const Ref<Wall>& each) { return each->Length() < kShort; }) ||
        std::ranges::any_of(beside, isSlanted))
        return span;

    // The plan may be ahead of what is drawn.
    std::vector<Vec2> outline;
    // Corner i is the end that wall i shares with the one before it, whichever way either of them
    // runs. Where they share none, the ring isn't closed and the span is returned unchanged.
    for (size_t i = 0; i < count; i++) {
        const Wall &before = *walls[(i + count - 1) % count], &next = *walls[i];
        outline.push_back(MeetAt(next.Start(), before) ? next.Start() : next.End());
        if (!MeetAt(outline.back(), before)) return span;
    }
    const std::vector<Vec2> floor = FloorOutline(outline, DepthsOf(walls)).Corners();
    // Into the wall's own axes: x along it from its middle, y towards its normal. The spans are
    // measured along the same x.
    const auto place = [&](Vec2 corner) {
        const Vec2 there = corner - wall.Center();
        return Vec2(glm::dot(there, wall.Vector()), glm::dot(there, wall.Normal()));
    };
    // Whether another wall ends at this corner with its front among the room's innerFaces. Such a
    // wall holds the span at that end.
    const auto endsAtFreeWall = [&](Vec2 corner) {
        return std::ranges::any_of(face.ParentWall()->Map().EndingAt(corner, &wall), [&](const Wall* each) {
            return std::ranges::find(room.innerFaces, each->Front()) != room.innerFaces.end();
        });
    };
    // The face lies half the depth off the centre line: for a depth of 0.2 at y = 0.1 in front and
    // at -0.1 behind.
    const float side = (face.IsFront() ? .5f : -.5f) * wall.Depth();
    for (size_t i = 0; i < floor.size(); i++) {
        const Vec2 one = place(floor[i]), other = place(floor[(i + 1) % floor.size()]);
        WallFootprint::Span seen{std::min(one.x, other.x), std::max(one.x, other.x)};
        // An edge of the floor runs along this face when both its ends lie in the plane of the
        // face, within a millimetre, and it overlaps the span by at least as much.
        if (std::abs(one.y - side) > kSame || std::abs(other.y - side) > kSame || seen.from > span.to - kSame ||
            seen.to < span.from + kSame)
            continue;
        bool isHeldAtStart = endsAtFreeWall(wall.Start()), isHeldAtEnd = endsAtFreeWall(wall.End());
        // A parallel wall of the room goes on from this one when its face is flush with it. With
        // this face at 0.1 and a depth of 0.3 there, its middle must lie at 0.25 or -0.05. The
        // sign of x tells at which end it goes on.
        for (const Ref<Wall>& next : walls) {
            const Vec2 middle = place(next->Center());
            const bool goesOn = next != &wall && std::abs(glm::dot(next->Vector(), wall.Vector())) > .999f &&
                                std::abs(std::abs(side - middle.y) - next->Depth() / 2) < kSame;
            if (goesOn) (middle.x < 0 ? isHeldAtStart : isHeldAtEnd) = true;
        }
        // At a held end the floor's edge can only shorten the span, as what lies beyond belongs to
        // the next wall. A free end takes the floor's edge even where that is longer. A span from
        // -1 to 1, held at its start, and an edge from -1.4 to 0.8 give -1 to 0.8.
        if (isHeldAtStart) seen.from = std::max(seen.from, span.from);
        if (isHeldAtEnd) seen.to = std::min(seen.to, span.to);
        // Within a millimetre the original span is returned, so that rounding doesn't change the
        // measured length.
        return std::abs(seen.from - span.from) < kSame && std::abs(seen.to - span.to) < kSame ? span : seen;
    }
    // No edge of the floor runs along the face. A short wall then counts as covered as a whole,
    // with length 0; from 0.5 m on it keeps its span.
    return floor.empty() || wall.Length() >= kShort ? span : WallFootprint::Span{0, 0};
}

}  // namespace

// ---- Life ------------------------------------------------------------------------------------------------------

void WallController::Build(AbstractController* parent) {
    FurnitureController::Build(parent);
    // The map, the altitude and the plan all come from the level, and the methods below use it
    // without checking again.
    if (!ParentLevel()) throw std::invalid_argument("a wall belongs to a level");
    map_ = WallMap::Of(ParentLevel()->GetLevel(), [](Wall& wall) {
        if (auto* controller = For<WallController>(&wall)) controller->SetDirty();
    });
    // Added first, so that the footprint is taken with this wall already in the map.
    map_->Add(GetWall());
    footprint_ = map_->FootprintOf(GetWall());
    Measure();
    sizes_ = GetWall().PropertyChanged.Subscribe([this](DomainObject&, const PropertyChange&) { Measure(); });
    Place();  // what the sides carry finds its own place in the world at once
    top_ = CreatePart("topSide", Owner());
    const auto sides = GetWall().Sides();
    for (size_t i = 0; i < sides.size(); i++)
        if (sides[i])
            sides_[i] = Controllers::Create(Shown::WallSide, sides[i], &Owner(), this).As<WallSideController>();
    if (Front() && Back()) openings_ = std::make_unique<WallSyncController>(GetWall().Front(), GetWall().Back());
    // Its scene object hangs beside the wall's, not under it, so the scale that UpdateSymbol sets
    // on the wall doesn't reach it.
    inPlan_ = Controllers::Create(Shown::WallInPlan, Domain(), Owner().Parent(), this);
}

void WallController::Dispose() {
    if (IsDisposed()) return;
    // Goes before the sides, since it works on both faces.
    openings_ = nullptr;
    sizes_.End();
    if (inPlan_) inPlan_->Dispose();
    // The array is emptied before the first side is disposed, so whatever is called meanwhile
    // finds no half-disposed sides here.
    for (const auto& side : std::exchange(sides_, {}))
        if (side) side->Dispose();
    // There is no map if Build threw before it got one.
    if (map_) map_->Remove(GetWall());
    map_ = nullptr;
    FurnitureController::Dispose();
}

// ---- Following the plan ----------------------------------------------------------------------------------------

void WallController::DomainUpdate() {
    AbstractController::DomainUpdate();
    Place();
    const Wall& wall = GetWall();
    WallFootprint footprint = map_->FootprintOf(wall);
    // The meshes depend on nothing but footprint and height, so these two decide about redrawing.
    // Both must be compared before the new values are stored.
    const bool isSame = footprint == footprint_ && wall.Height() == drawnHeight_;
    const std::array ends{wall.Start(), wall.End()};
    // The footprint is in the wall's own frame: a free-standing wall shifted by a metre keeps it,
    // and only the ends tell that it has moved.
    const bool isMoved = std::exchange(drawnEnds_, ends) != ends;
    footprint_ = std::move(footprint), drawnHeight_ = wall.Height();
    if (!isSame) {
        DrawTop();
        // Foot and beam are made and removed together, so checking one of them is enough.
        if (foot_) foot_->Destroy(), beam_->Destroy();
    }
    top_->SetActive(!wall.IsHidden());
    UpdateVisibleState();
    // A side is updated in full when the wall has changed or moved, or when it has a picture;
    // otherwise only what is hidden on it is refreshed.
    for (const auto& side : sides_)
        if (side) isSame && !isMoved && !side->HasPicture() ? side->UpdateHidden() : side->OnDomainUpdate();
    if (inPlan_ && !isSame) inPlan_->OnDomainUpdate();
    // It may stand in another room now.
    if (isMoved && (!IsFullHeight() || IsSeparateWall())) ParentLevel()->Plan().Changed();
    if (NeedShowMarkers()) UpdateMarkersLater();
}

// The wall's origin is at its foot, so the box is centred at half the height. Runs on each
// property change as well, through the subscription made in Build.
void WallController::Measure() {
    const Vec3 size = GetUserDimensions();
    SetInitialBounds(Box::Around({0, size.y / 2, 0}, size));
}

void WallController::Place() {
    const Vec2 center = GetWall().Center();
    // The plan's second coordinate is the scene's z; the height comes from the level alone.
    Owner().SetPosition({center.x, ParentLevel()->GetAltitude(), center.y});
    Owner().SetLocalEuler({0, GetWall().Rotation(), 0});
}

void WallController::DrawTop() {
    // The mesh is flat, and the part as a whole is raised to the wall's height.
    top_->SetLocalPosition({0, GetWall().Height(), 0});
    top_->SetLayer(IsFullHeight() ? Layers::Wall3D : Layers::FloorFurniture);
    SetMesh(*top_, MeshUtils::CreateMeshFromVertices(InWallFrame(footprint_.Outline())));
    UpdateTopSideMaterial();
}

// A low wall continues the finish of its front on top: that of the ceiling molding if there is a
// visible one, else that of the face. White remains for full-height walls and where no finish is
// set.
Ref<MaterialData> WallController::GetTopSideMaterial() const {
    Ref<MaterialData> finish;
    if (const auto& front = GetWall().Front(); front && !IsFullHeight()) {
        const auto& molding = front->CeilingMolding();
        finish = molding && !molding->IsHidden() ? molding->Material() : front->Material();
    }
    return finish ? finish : MaterialUtils::White();
}

void WallController::UpdateTopSideMaterial() {
    // Dark, as in the plan: from above, white walls would melt into each other and into the ground.
    MaterialUtils::SetMaterial(*top_,
                               IsFullHeight() ? Make<MaterialData>(Color::Bytes(118, 127, 137)) : GetTopSideMaterial());
}

// The foot of a wall that is cut away, with gaps where one walks through, and its upper edge.
void WallController::DrawFrames() {
    std::vector<WallHole> holes;
    // The front measures its holes in the opposite direction to the wall's frame, so the ends swap
    // as well as change sign: a hole from 0.5 to 1.3 becomes -1.3 to -0.5, and left stays below
    // right.
    if (Front())
        for (const WallHole& hole : Front()->Holes()) holes.push_back({-hole.right, -hole.left, hole.foot, hole.top});
    // Comparing the holes is enough, because DomainUpdate removes the foot when outline or height
    // change.
    if (foot_ && holes == footHoles_) return;
    if (foot_) foot_->Destroy(), beam_->Destroy();
    footHoles_ = holes;
    const float half = GetWall().Depth() / 2;
    // The two faces can differ in length at a corner; the stretches have to cover the longer one
    // at each end.
    const WallStretch whole{std::min(footprint_.front.from, footprint_.back.from),
                            std::max(footprint_.front.to, footprint_.back.to)};
    auto foot = Make<Mesh>();
    for (const WallStretch& stretch : StretchesBeside(whole, holes, kFootHeight)) {
        // The outer ends keep the shape they have in the footprint, while an end at a gap is cut
        // square. The points go round the piece: for a stretch from -2 to 0.5 cut at both ends,
        // with half = 0.1, they are (-2, -0.1), (-2, 0.1), (0.5, 0.1), (0.5, -0.1).
        std::vector<FootprintPoint> piece = footprint_.start, end = footprint_.end;
        if (stretch.left != whole.left) piece = {{stretch.left, -half}, {stretch.left, half}};
        if (stretch.right != whole.right) end = {{stretch.right, half}, {stretch.right, -half}};
        piece.insert(piece.end(), end.begin(), end.end());
        foot->Append(*WallMeshes::Block(InWallFrame(piece), 0, kFootHeight), Mat4(1));
    }
    foot->Changed();
    foot_ = CreatePart("frameBottom", Owner());
    SetMesh(*foot_, foot);
    beam_ = CreatePart("frameTop", Owner());
    // Unlike the foot, the beam runs on over the openings. On a wall of 2.7 m it reaches from 2.6
    // to 2.7.
    SetMesh(*beam_,
            WallMeshes::Block(InWallFrame(footprint_.Outline()), GetWall().Height() - kBeamHeight, GetWall().Height()));
}

// ---- What is seen ----------------------------------------------------------------------------------------------

bool WallController::IsShownIn2D() const {
    // The question has a side effect: it resets faces_, which SetVisible reads afterwards. Without
    // this, the faces last found in 3D would still apply in the plan.
    faces_ = {};
    return AbstractController::IsShownIn2D();
}

bool WallController::IsShownIn3D() const {
    // Must be up to date before SetVisible runs, which takes the cut and the top from it and
    // doesn't work them out itself.
    faces_ = WallFaces::Of(*this);
    return AbstractController::IsShownIn3D();
}

void WallController::SetIsSelected(bool selected) {
    // Full-height walls can't be selected in 2D, but deselecting passes in every view, so a wall
    // selected in 3D can still be released after a switch.
    if (!selected || !EditorHelper::Is2D() || !IsFullHeight()) AbstractController::SetIsSelected(selected);
}

void WallController::SetVisible(bool visible) {
    AbstractController::SetVisible(visible);
    // A hidden wall is never drawn as cut, so neither foot nor beam gives it away.
    const bool isCut = IsShown() && faces_.IsCutAway() && !GetWall().IsHidden();
    if (isCut) DrawFrames();
    AbstractController::HideShowObject(*top_, IsShown() && !isCut && faces_.top);
    if (foot_) foot_->SetActive(isCut), beam_->SetActive(isCut && faces_.top);
    // Before the early return, because the viewed room or the height of the viewpoint may change
    // while the faces stay the same.
    UpdateHighlight();
    // Stores the new faces in any case, and goes on to the sides only if they differ from those
    // shown last.
    if (std::exchange(shownFaces_, faces_) == faces_) return;
    for (const auto& side : sides_)
        if (side) side->UpdateVisibleState();
}

// Of several rooms, the one that is viewed is marked by the upper edges of its walls. From below these aren't seen, and
// their outline would show through the walls.
void WallController::UpdateHighlight() {
    // The viewed room can be the level itself, which gets no mark; nor does the only room of a
    // level.
    const Ref<Room> room = EditorHelper::ViewedRoom();
    const bool isMarked = EditorHelper::Is3D() && IsShown() && faces_.top && !faces_.IsCutAway() && room &&
                          !room.As<Level>() && ParentLevel()->GetLevel().Rooms().Count() > 1 && IsFullHeight() &&
                          InActiveRoom() && Viewpoint::IsAbove(top_->Position().y);
    // The outline itself records whether the wall is marked, so repeated calls neither add a
    // second one nor destroy one twice.
    auto* outline = top_->Get<engine::Outline>();
    if (isMarked && !outline) top_->Add<engine::Outline>()->color = kViewedRoomMark;
    if (!isMarked && outline) outline->Destroy();
}

// ---- As a piece of furniture -----------------------------------------------------------------------------------

BasePlainController* WallController::ParentPlain() const { return ParentLevel() ? ParentLevel()->Floor() : nullptr; }

// Only walls that reach the ceiling are joined at corners.
bool WallController::IsRotatable() const {
    // A disposed wall has no map to ask.
    if (IsDisposed()) return false;
    const auto isJoinedAt = [&](Vec2 end) {
        return std::ranges::any_of(map_->EndingAt(end, &GetWall()),
                                   [&](const Wall* other) { return IsFullHeight(*other, ParentLevel()->GetRoom()); });
    };
    return !IsFullHeight() || (!isJoinedAt(GetWall().Start()) && !isJoinedAt(GetWall().End()));
}

// Null means that a wall reaching the ceiling isn't dragged as furniture is.
Drag* WallController::GetDrag() const { return IsFullHeight() ? nullptr : FurnitureController::GetDrag(); }

bool WallController::NeedShowMarkers(AbstractMarkers::Kind kind) const {
    if (kind == AbstractMarkers::Move) return FurnitureController::NeedShowMarkers(kind);
    return EditorHelper::Is2D() && !EditorHelper::IsWall2D() && !IsFullHeight();
}

void WallController::ShowPlacement(const ItemPlacement& place) {
    FurnitureController::ShowPlacement(place);
    UpdateSymbol();
}

void WallController::UpdateSymbol() {
    Owner().SetLocalScale(DomainScale());
    if (inPlan_) inPlan_->UpdateMarkers();
}

void WallController::UpdateMarkers() {
    FurnitureController::UpdateMarkers();
    if (inPlan_ && IsRotatable()) UpdateSymbol();  // it may be seen turning
}

void WallController::ShowSelection() {
    if (!EditorHelper::IsFloor2D()) SelectionView::Show(Owner(), SelectionType::ConstantWithFade);
    if (inPlan_) inPlan_->UpdateMarkers();
    UpdateMarkersLater();
}

void WallController::HideSelection() {
    // Not tied to the view, unlike showing it: the view may have changed since the wall was
    // selected.
    SelectionView::Hide(Owner());
    if (inPlan_) inPlan_->UpdateMarkers();
    UpdateMarkersLater();
}

// ---- What kind of wall -----------------------------------------------------------------------------------------

WallController* WallController::FindIn(IDomainController* controller) {
    // Besides the wall's own controller, those of its sides and of its symbol in the plan lead
    // here, as their domain object is a side or the wall and their parent is the wall's
    // controller. For an opening the result is null; callers pass its parent instead.
    if (auto* wall = dynamic_cast<WallController*>(controller)) return wall;
    auto* part = dynamic_cast<AbstractController*>(controller);
    const bool isPartOfWall = part && (part->Domain().As<Wall>() || part->Domain().As<WallSide>());
    return isPartOfWall ? dynamic_cast<WallController*>(part->Parent()) : nullptr;
}

bool WallController::IsFullHeight() const { return IsFullHeight(GetWall(), ParentLevel()->GetRoom()); }

bool WallController::IsEditable() const { return !IsFullHeight() || EditorHelper::EditRoomMode(); }

bool WallController::IsSeparateWall() const { return ParentLevel()->Plan().IsSeparateWall(GetWall()); }
bool WallController::IsExteriorWall() const { return ParentLevel()->Plan().IsExteriorWall(GetWall()); }
bool WallController::IsSeparateWallWithoutSiblings() const {
    return IsSeparateWall() && map_->Touching(GetWall()).empty();
}

bool WallController::IsWallInExteriorContour() const {
    LevelPlan& plan = ParentLevel()->Plan();
    const auto &front = plan.Around(GetWall().Front().Raw()), &back = plan.Around(GetWall().Back().Raw());
    // A single inscribed room on either side is enough to rule the wall out.
    for (const auto* neighbours : {&front, &back})
        for (const auto& each : *neighbours)
            if (plan.IsInscribed(*each.room)) return false;
    // Both faces must exist, and one of them must have exactly one room around it without being an
    // inner side.
    return Front() && Back() &&
           ((front.size() == 1 && !Front()->IsInnerSide()) || (back.size() == 1 && !Back()->IsInnerSide()));
}

bool WallController::InActiveRoom() const {
    const Ref<Room> viewed = EditorHelper::ViewedRoom();
    if (!viewed) return false;
    LevelPlan& plan = ParentLevel()->Plan();
    // A separate wall bounds no room, so the floor under its middle decides. Where no room lies
    // there, it belongs to the level's own room and is active while that is viewed.
    if (IsSeparateWall()) {
        const Ref<Room> around = plan.RoomAt(GetWall().Center());
        return viewed == (around ? around : Ref<Room>(&ParentLevel()->GetRoom()));
    }
    // Asking about the front is enough, since the neighbours of a face include the room behind it.
    for (const auto& each : plan.Around(GetWall().Front().Raw()))
        if (each.room == viewed) return true;
    return false;
}

WallSideController* WallController::SideIn(const Ref<Room>& room) const {
    for (const auto& side : sides_)
        if (side)
            for (const auto& each : ParentLevel()->Plan().Around(&side->Side()))
                if (!each.isBehind && each.room == room) return side.Get();
    return nullptr;
}

WallSideController* WallController::ActiveRoomSide() const {
    // A separate wall has the same room on both sides, so its front is taken by convention.
    return !InActiveRoom() ? nullptr : IsSeparateWall() ? Front() : SideIn(EditorHelper::ViewedRoom());
}

bool WallController::HasSecondaryLength() const {
    // Lengths that differ by a centimetre or less count as one.
    return InActiveRoom() && IsSeparateWall() && std::abs(GetLength(Length) - GetLength(SecondaryLength)) > .01f;
}

// ---- Sizes -----------------------------------------------------------------------------------------------------

WallFootprint WallController::Measured() const {
    // Hidden walls count here, which DomainUpdate doesn't ask for, so the measured faces can
    // differ from the drawn footprint_.
    WallFootprint footprint = map_->FootprintOf(GetWall(), WallMap::Hidden::Counted);
    if (Front()) footprint.front = SeenPart(*Front(), GetWall(), footprint.front);
    if (Back()) footprint.back = SeenPart(*Back(), GetWall(), footprint.back);
    return footprint;
}

float WallController::GetLength(Dimension which) const {
    if (IsDisposed()) return LogDisposedError("GetLength"), 0;
    if (which == Height) return GetWall().Height();
    if (which != Length && which != SecondaryLength) return GetWall().Depth();
    const bool isFrontPrimary = !Front() || Front()->IsPrimaryLength();
    const WallFootprint now = Measured();
    // Length belongs to the primary face and SecondaryLength to the other. If the back is primary,
    // Length gives false == true and so the back, SecondaryLength false == false and so the front.
    const auto& face = isFrontPrimary == (which == Length) ? now.front : now.back;
    return std::max(0.f, face.to - face.from);  // that of a step can lie within the next wall as a whole
}

float WallController::GetMaxLength(Dimension which) const {
    return which == Length || which == SecondaryLength ? float(ModelSettings::WallMaxLength())
           : which == Height                           ? float(ModelSettings::CeilingMaxHeight())
                                                       : ModelSettings::WallMaxThickness();
}

bool WallController::SetLength(float metres, Dimension which) {
    if (IsDisposed()) return false;
    if (which == Height) {
        // A full-height wall that isn't separate shares the level's height, so the level has to
        // agree; for others only their own openings set a limit.
        const bool isLevels = IsFullHeight() && !IsSeparateWall();
        if (!(isLevels ? ParentLevel()->AllowsHeight(metres) : Allows(metres, which))) return false;
        SetDimensions({GetWall().Width(), std::max(metres, GetMinLength(which)), GetWall().Depth()});
        return true;
    }
    const bool isAlong = which == Length || which == SecondaryLength;
    Ref<Room> against;
    // Along the wall, `against` receives the room that stands in the way, for the message below.
    // For a depth it stays empty.
    const bool isDone =
        isAlong ? TrySetLength(Domain().As<Wall>(), std::max(metres, kLeastTypedLength), which == Length, &against)
                : TrySetDepth(Domain().As<Wall>(), metres);
    if (!isDone) AbstractRoomController::TellRefused("#CannotChangeWallLength", against);
    return isDone;
}

Vec3 WallController::GetUserDimensions() const { return {GetWall().Width(), GetWall().Height(), GetWall().Depth()}; }

float WallController::OpeningsTop() const {
    // Stays 0 without a front or without openings, and then sets no lower limit.
    float top = 0;
    for (const WallHole& hole : Front() ? Front()->Holes() : std::vector<WallHole>()) top = std::max(top, hole.top);
    return top;
}

bool WallController::Allows(float metres, Dimension which) const {
    // The tenth of a millimetre lets a height equal to the top of an opening pass in spite of
    // rounding.
    const bool isAllowed = which != Height || OpeningsTop() <= metres + 1e-4f;
    if (!isAllowed) NotificationBox::Show("#OpeningsAreHigher", true);
    return isAllowed;
}

void WallController::SetDimensions(Vec3 size) {
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project || IsDisposed()) return;
    const Ref<Wall> wall = &GetWall();
    // The room's height is the upper limit, but the openings have the last word. With a room of
    // 2.5 and an opening up to 2.1, a height of 3 becomes 2.5, and 1 becomes 2.1.
    const float height =
        std::max(std::min(size.y, RoomSearch::GetRoomByController(this)->GetRoom().Height()), OpeningsTop());
    // Taken before anything changes, as the last lines compare it with the state afterwards.
    const bool wasFullHeight = IsFullHeight();
    // Lives to the end of the method, so width, depth, height and the closing of a room all fall
    // within it.
    const OneStep step(*project->history);
    // The level is asked before the wall is touched: if it refuses, width and depth stay as they
    // were too.
    if (wasFullHeight && !IsSeparateWall() && !ParentLevel()->TypeHeight(height)) return;
    if (size.x != wall->Width()) wall->SetWidth(size.x);
    wall->SetDepth(size.z);
    wall->SetHeight(height);
    // It may close a room now.
    if (!wasFullHeight && IsFullHeight()) AbstractRoomController::TryMoveWall(wall, Vec2(0));
}

}  // namespace app
