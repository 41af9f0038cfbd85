/*
 * Draws one face of a wall and tells where it lies, what it opens to and which room it looks into.
 * An update gathers what the mesh depends on and rebuilds it if that differs from what was drawn
 * last; strips, finish, street and the items on the face follow. In the face's frame x runs to the
 * right as seen from in front, y up and z into the wall; ProjectTo3D and ProjectTo2D lead out of
 * it and back. NextInLine joins the faces of several walls, and pictures, panels and extents build
 * on it.
 */
#include "app/editor/walls/WallSideController.h"

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/RoomController.h"
#include "app/editor/scene/SceneTools.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditorHelper.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/physics/Primitives.h"

namespace app {

namespace {

Vec2 InPlan(Vec3 world) { return {world.x, world.z}; }

constexpr float kLongestStep = .25f, kBehind = .001f;  // metres; half of the thickest wall can cover a step

// As it is seen from the opposite face.
WallHole Mirrored(const WallHole& hole) { return {-hole.right, -hole.left, hole.foot, hole.top}; }

// The tops are not compared: a pair of openings that differ in height alone still counts as one
// hole.
bool IsSameHole(const WallHole& a, const WallHole& b) {
    return std::abs(a.left - b.left) < .01f && std::abs(a.right - b.right) < .01f && std::abs(a.foot - b.foot) < .01f;
}

// First those on the right, then those on the left, on each side from the nearest outwards.
std::vector<WallSideController*> OthersInLine(const WallSideController& face) {
    std::vector<WallSideController*> others;
    for (const bool isRight : {true, false})
        for (auto* next = face.NextInLine(isRight); next; next = next->NextInLine(isRight)) others.push_back(next);
    return others;
}

}  // namespace

// ---- Life ------------------------------------------------------------------------------------------------------

void WallSideController::Build(AbstractController* parent) {
    BasePlainController::Build(parent);
    frontSide_ = SceneObject::Create("FRONT_SIDE", &Owner());
    AddMeshParts(*frontSide_, Layers::Wall3D);
    Place();

    openings_ = std::make_unique<CollectionController>(Plain().Openings(), Shown::Opening, *this);
    furniture_ = std::make_unique<CollectionController>(Plain().Furniture(), Shown::WallFurniture, *this);
    WatchOpenings();
    // The flag makes the next update place the items even if the face itself has stayed the same.
    furniture_->CollectionChanged.Subscribe(*this,
                                            [this](const CollectionChange&) { hasOtherItems_ = true, SetDirty(); });
    // The subscriptions to single openings are made anew here, as one that has just come has none
    // yet.
    openings_->CollectionChanged.Subscribe(*this, [this](const CollectionChange&) {
        hasOtherItems_ = true;
        WatchOpenings();
        OpeningsChanged();
        // With its last opening a face loses its street; when a step is replayed, that comes back by itself.
        const Ref<Project> project = EditorHelper::OpenProject();
        if (Plain().Openings().Count() == 0 && project && !project->history->IsLocked()) Side().SetView(nullptr);
    });
}

void WallSideController::Dispose() {
    if (IsDisposed()) return;
    // The subscriptions go first, so that nothing that happens to the openings from here on sets
    // the face dirty through them.
    openingChanges_.clear();
    openings_ = nullptr, furniture_ = nullptr;
    if (plinth_) plinth_->Dispose();
    if (molding_) molding_->Dispose();
    BasePlainController::Dispose();
}

void WallSideController::WatchOpenings() {
    // Dropping the former ones first keeps it at one subscription for each opening, however often
    // the list changes.
    openingChanges_.clear();
    for (Opening* opening : Plain().Openings())
        openingChanges_.push_back(
            opening->PropertyChanged.Subscribe([this](DomainObject&, const PropertyChange&) { OpeningsChanged(); }));
}

void WallSideController::OpeningsChanged() {
    SetDirty();
    // The opposite face cuts these openings too, mirrored, so its mesh is just as outdated.
    if (Opposite()) Opposite()->SetDirty();
}

// ---- Drawing ---------------------------------------------------------------------------------------------------

void WallSideController::Place() {
    // The normal of the side points into the wall, so turning z along it gives the frame in which
    // WallMeshes builds.
    const Vec2 center = Side().Center();
    Owner().SetLocalPosition({center.x, 0, center.y});
    Owner().SetLocalRotation(LookRotation(Side().Normal()));
}

void WallSideController::DomainUpdate() {
    BasePlainController::DomainUpdate();
    Place();

    const Vec3 middle = ProjectTo3D({0, 0}), right = ProjectTo3D({1, 0}) - middle;
    const auto& finish = Side().Material();
    // Whatever changes the look of the mesh or of the strips has to be in here, or a change of it
    // would not be drawn.
    Drawn next{.height = Side().Height(), .thickness = Side().Thickness()};
    const bool isPicture = finish && finish->noTiling, wasPicture = bool(drawn_.picture);
    const WallFootprint& shape = ParentWall()->Footprint();
    // The mesh of the face does not use the angles, but the strips are cut by them and are redrawn
    // when this record differs.
    next.turns = {shape.frontStartTurn, shape.frontEndTurn, shape.backStartTurn, shape.backEndTurn};
    if (IsFront() || IsBack()) {
        next.extent = ExtentOf(shape), next.holes = Holes();
        next.showsStreet = !next.holes.empty() && IsInnerSideOfExternalWall();
        next.hasOwnStreet = next.showsStreet && Side().View();
        // Takes the place of the face's middle along its own direction. With middles at 1 and 4,
        // the corner at 2.5 is x = 1.5 on one face and -1.5 on the other, and both give 2.5.
        next.textureX = glm::dot(middle, right);  // so that a pattern runs on over all walls of one line
        if (isPicture) {
            const auto& [left, right] = PictureEnds();
            // The ends may lie on other walls, so the picture can be wider than this face, which
            // then shows its part of it.
            next.picture = {ProjectTo2D(left).X, ProjectTo2D(right).X};
        }
    } else {
        next.line = EndLine();
        float width = 0;
        // The cut end may have a bend, so its width is the length of the whole line, with x = 0 in
        // the middle.
        for (size_t i = 1; i < next.line.size(); i++) width += glm::distance(next.line[i - 1], next.line[i]);
        next.extent = {-width / 2, width / 2};
        if (isPicture) next.picture = next.extent;
    }
    const bool isSame = next == drawn_;
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project || project->history->TransactionClosed()) fragments_.KeepLocks();
    if (!isSame) {
        const auto mesh = next.line.empty()
                              ? WallMeshes::Face(next.extent, next.height, next.holes, next.textureX, next.picture)
                              : WallMeshes::Upright(next.line, next.height, isPicture);
        SetMesh(*frontSide_, mesh);
        SetInitialBounds(GetColliderBounds(*frontSide_));
        // Needs the former holes, so it has to come before `drawn_` is replaced.
        if (next.holes != drawn_.holes)
            ParentWall()->UpdateVisibleState();  // the foot of a wall that is cut away has gaps for doors
        // A panel is cut by the holes of all faces in its line, so those that hang on the others
        // have to be redrawn too.
        for (const auto* other : OthersInLine(*this))
            for (auto* item : other->Furniture().All())
                if (const auto* kind = item->Domain<class Furniture>().Info(); kind && kind->IsWallPanel())
                    item->SetDirty();
        // From here on `drawn_` describes the new state and `next` is used up; what has changed is
        // known from `isSame` alone.
        drawn_ = std::move(next);
    }
    // That of a covered step can lie in the face of the wall that covers it: then one sees the other one.
    const bool isStep = (IsFront() || IsBack()) && ParentWall()->GetWall().Length() < kLongestStep;
    // The stretch from 0 to 1 merely stands for something to be seen, so that longer walls and end
    // faces stay in place.
    const WallStretch seen = isStep ? Extent(WallMap::Hidden::Counted) : WallStretch{0, 1};
    frontSide_->SetLocalPosition({0, 0, seen.left < seen.right ? 0 : kBehind});
    UpdateStrip(plinth_, Side().Plinth(), !isSame);
    UpdateStrip(molding_, Side().CeilingMolding(), !isSame);
    const bool isBare = frontSide_->Get<MeshRenderer>()->SharedMaterials().empty();
    const bool isFinishNew = finish != drawnFinish_;
    // A picture is scaled to its size, so its material depends on the mesh as well and is made
    // anew with it.
    if (isBare || isFinishNew || (!isSame && drawn_.picture)) {
        drawnFinish_ = finish;
        if (IsFront() && !ParentWall()->IsFullHeight()) ParentWall()->UpdateTopSideMaterial();
        MaterialUtils::Adjust fit;
        if (drawn_.picture)
            fit = [&](Material& material) {
                MaterialUtils::ScaleMaterialByObject(material, *finish,
                                                     {drawn_.picture->right - drawn_.picture->left, drawn_.height});
            };
        MaterialUtils::SetWallMaterial(*frontSide_, finish ? finish : MaterialUtils::White(), fit);
    }
    // A picture runs over several faces, so the neighbours have to find its ends again, also when
    // it has just been taken away. This dies out at the first face whose record stays the same.
    if ((!isSame || isFinishNew) && (isPicture || wasPicture))
        for (const bool isRight : {true, false})
            if (auto* neighbour = NextInLine(isRight)) neighbour->SetDirty();
    street_.Update();
    UpdateHidden();
    // Niches and arches wear the face's finish. Otherwise what hangs here moves along with the face. What came while a
    // step was taken back may have found the wall elsewhere.
    const bool areToBePlaced = std::exchange(hasOtherItems_, false) || !isSame;
    // A new finish alone concerns the openings, as their reveals may wear it; furniture waits for
    // a change of the face or a new item. The flag was cleared above in either case, since it is
    // read first.
    if (areToBePlaced || isFinishNew)
        for (auto* item : openings_->All()) item->OnDomainUpdate();
    if (areToBePlaced)
        for (auto* item : furniture_->All()) item->OnDomainUpdate();
}

// A face may get its plinth later. One at the end of a wall has it only where no other wall follows.
void WallSideController::UpdateStrip(Ref<AbstractController>& strip, const Ref<Plinth>& plinth, bool redraw) {
    const WallFootprint& shape = ParentWall()->Footprint();
    const bool isAtStart = &Side() == ParentWall()->GetWall().Right();
    // An angle of 360 or more means that the wall ends free. At 90, say, another wall covers the
    // end and the strip is not wanted.
    const bool isWanted = IsFront() || IsBack() || (isAtStart ? shape.frontStartTurn : shape.frontEndTurn) >= 360;
    // A strip is bound to its own plinth, so another plinth needs another strip.
    if (strip && (!isWanted || strip->Domain() != plinth)) strip->Dispose();
    if (strip && redraw) strip->OnDomainUpdate();
    if (!strip && isWanted && plinth) strip = Controllers::Create(Shown::Plinth, plinth, &Owner(), this);
}

void WallSideController::UpdateHidden() {
    const Wall& wall = ParentWall()->GetWall();
    // The face should be active exactly when the wall is not hidden, so equal values mean that the
    // wall has just been hidden or shown. The costly updates below run at that moment alone.
    if (frontSide_->IsActive() == wall.IsHidden()) {
        frontSide_->SetActive(!wall.IsHidden());
        // They draw nothing on a hidden wall and have to find out that this has changed.
        for (const auto& strip : {plinth_, molding_})
            if (strip) strip->OnDomainUpdate();
        UpdateVisibleState();
        for (const auto* items : {openings_.get(), furniture_.get()})
            for (auto* item : items->All()) item->UpdateVisibleState();
        SceneUpdates::UpdateAllVisibilityLater();  // for what stands on these
    }
    // A hidden outer wall leaves a pale panel, made for the face that looks into the room.
    const bool isWanted = wall.IsHidden() && IsInnerSideOfExternalWall();
    if (!isWanted && panel_) panel_->Destroy();
    if (!isWanted) return;
    if (!panel_) {
        panel_ = CreatePrimitive(Primitive::Quad, "HiddenWallView", &Owner(),
                                 MaterialUtils::CreateMaterial(MaterialUtils::White(), nullptr, [](Material& white) {
                                     white.SetShader("Standard");  // from outside one looks through it
                                 }));
        panel_->SetLayer(Layers::Wall3D);
    }
    // Half the thickness along z puts the panel in the middle of the wall. It is set again at each
    // update, as the wall may have changed its size.
    panel_->SetLocalPosition({0, wall.Height() / 2, Side().Thickness() / 2});
    panel_->SetLocalScale({wall.Length(), wall.Height(), 1});
    UpdateVisibleState();
}

// The cut end of the wall in the face's frame, from left to right.
std::vector<Vec2> WallSideController::EndLine() const {
    const WallFootprint& shape = ParentWall()->Footprint();
    std::vector<Vec2> line;
    for (const FootprintPoint point : &Side() == ParentWall()->GetWall().Right() ? shape.start : shape.end) {
        // The face's x runs against the side's vector, hence the minus; the share along the normal
        // is the depth in the wall.
        const Vec2 way = Vec2(ToWall(point)) - Side().Center();
        line.emplace_back(-glm::dot(way, Side().Vector()), glm::dot(way, {Side().Normal().x, Side().Normal().z}));
    }
    // Upright shows its surface from where the points run from left to right, and the footprint
    // has them the other way round.
    std::reverse(line.begin(), line.end());
    return line;
}

// A part of the item's own that lies in the face's frame, moved by `shift`.
Ref<SceneObject> WallSideController::PartOf(AbstractController& item, const char* name, Vec3 shift) const {
    // A part is found again by its name, so repeated updates reuse it instead of piling up new
    // ones.
    Ref<SceneObject> part = item.Owner().Find(name);
    if (!part) part = SceneObject::Create(name, &item.Owner());
    AddMeshParts(*part, Layers::Wall3D);
    part->SetPosition(Owner().ToWorld(shift));
    part->SetRotation(Owner().Rotation());
    // Cancels the scale of the item, as the meshes of parts are already in metres: an item scaled
    // by 2 gets a part scaled by .5.
    part->SetLocalScale(Vec3(1) / item.Owner().WorldScale());
    return part;
}

void WallSideController::UpdateReveal(AbstractController& controller) const {
    const auto& opening = controller.Domain<Opening>();
    const FurnitureInfo* item = CatalogItemOf(opening);
    constexpr char kName[] = "reveal";
    // These get no reveal from here, and one left from before is removed.
    if (item && (item->HasSlopes() || item->IsArch())) {
        if (const auto reveal = controller.Owner().Find(kName)) reveal->Destroy();
        return;
    }
    WallHole hole = HoleOf(opening);
    const bool isNiche = item && item->IsNiche();
    // When both faces have the opening, each draws one half of what lies between them.
    const Opening* twin = isNiche ? nullptr : TwinOf(hole, Plain().Openings().IndexOf(&opening), Behind());
    const float wall = Side().Thickness();
    // In a wall .2 thick, an opening that both faces have gets .1 from each, and one that a single
    // face has gets the whole .2 from there. A niche ends at its own depth, but at the back of the
    // wall at the latest.
    const float depth = isNiche ? std::min(opening.Depth() * std::abs(opening.Scale().z), wall)
                        : twin  ? wall / 2
                                : wall;
    hole.top = std::min(hole.top, ParentWall()->GetWall().Height() - .001f);  // or the wall's top would flicker
    // The mesh is built in the face's frame with the hole at its true place, so the part is not
    // moved.
    const auto reveal = PartOf(controller, kName, Vec3(0));
    SetMesh(*reveal, WallMeshes::Reveal(hole, depth));
    MaterialUtils::SetMaterial(*reveal, RevealFinish(opening));
}

Ref<MaterialData> WallSideController::RevealFinish(const Opening& opening) const {
    const FurnitureInfo* item = CatalogItemOf(opening);
    // Found in the same way as in UpdateReveal, so that both halves of a hole agree.
    const Opening* twin =
        item && item->IsNiche() ? nullptr : TwinOf(HoleOf(opening), Plain().Openings().IndexOf(&opening), Behind());
    Ref<MaterialData> finish = opening.SlopesMaterial();
    // The opening's own finish goes first, then that of its twin, then for a gap that of the face,
    // and white if there is none.
    if (!finish && twin) finish = twin->SlopesMaterial();
    if (!finish && item && item->IsGap()) finish = Side().Material();
    return finish ? finish : MaterialUtils::White();
}

void WallSideController::UpdatePanel(AbstractController& controller, Point place, float offset) const {
    const auto& panel = controller.Domain<class Furniture>();
    // A mirrored item has a negative scale, so the sizes are taken without sign.
    const Vec3 size = glm::abs(Vec3(panel.Width(), panel.Height(), 1) * panel.Scale());
    std::vector<WallHole> holes;
    const auto cutOut = [&](const WallSideController& face) {
        // Moves holes from the other face's frame into one that begins at the middle of the
        // panel's foot. For this face the shift is -place.X: with the panel at 2, a door from -.5
        // to .5 lies at -2.5 to -1.5.
        const float shift = ProjectTo2D(face.ProjectTo3D({0, 0})).X - place.X;
        for (const WallHole& hole : face.Holes())
            holes.push_back({hole.left + shift, hole.right + shift, hole.foot - place.Y, hole.top - place.Y});
    };
    cutOut(*this);
    for (const auto* other : OthersInLine(*this)) cutOut(*other);
    // Negative z is in front of the face; at least 2 mm keep the two surfaces from flickering.
    const auto part = PartOf(controller, "panel", {place.X, place.Y, -std::max(offset, .002f)});
    // The texture begins where the face has it at that place, so that patterns on panels in one
    // line fit together.
    SetMesh(*part, WallMeshes::Face(PartInLine(place.X, size.x), size.y, holes, drawn_.textureX + place.X));
    Ref<MaterialData> finish = panel.Info() ? panel.Info()->MaterialInfo().Materials().Get("1") : nullptr;
    if (!finish || finish->IsEmpty()) finish = panel.Material();
    MaterialUtils::SetMaterial(*part, finish ? finish : MaterialUtils::White());
    // The part takes the place of the model. Where that is the owner itself, it stays active, as
    // the part hangs on it.
    if (controller.Asset() && controller.Asset() != &controller.Owner()) controller.Asset()->SetActive(false);
}

// ---- What is seen ----------------------------------------------------------------------------------------------

Ref<DomainObject> WallSideController::SelectedByClick() const { return ParentWall()->Domain(); }

bool WallSideController::IsShownIn2D() const {
    if (!BasePlainController::IsShownIn2D()) return false;
    // A plan shows the faces of all walls that are not hidden; a view of one wall shows just the
    // face that is being looked at.
    return EditorHelper::IsFloor2D() ? !ParentWall()->GetWall().IsHidden() : EditorHelper::ViewedWallSide() == Domain();
}

bool WallSideController::IsShownIn3D() const {
    const auto& sides = ParentWall()->Sides();
    // The flags in Faces() have the order of Sides(), so the place in one list serves for the
    // other. A face not yet in the list follows the general rule alone.
    const auto index = size_t(std::find(sides.begin(), sides.end(), this) - sides.begin());
    return BasePlainController::IsShownIn3D() && (index >= sides.size() || ParentWall()->Faces()[index]);
}

void WallSideController::SetVisible(bool visible) {
    BasePlainController::SetVisible(visible);
    street_.UpdateVisible();
    if (panel_) {
        // It has only the side that looks into the room, so it is never in the way.
        HideShowObject(*panel_, EditorHelper::Is3D() && BasePlainController::IsShownIn3D());
        // From a garden or terrace one sees the sky.
        const auto isOutdoors = [](const auto& each) { return each.room->RoomType() == RoomTypes::Outdoor; };
        const bool isIndoors = std::ranges::none_of(ParentLevel()->Plan().Around(&Side()), isOutdoors);
        // Switches the renderer instead of the object, whose own state the line above the test has
        // already settled.
        panel_->Get<MeshRenderer>()->SetEnabled(isIndoors);
    }
    // The strips ask whether their face is visible, so they come after it.
    for (const auto& strip : {plinth_, molding_})
        if (strip) strip->UpdateVisibleState();
}

// ---- Where it lies ---------------------------------------------------------------------------------------------

WallController* WallSideController::ParentWall() const { return static_cast<WallController*>(Parent()); }

Vec3 WallSideController::Normal() const {
    // A quarter turn of the direction to the right: (1, 0, 0) gives (0, 0, 1), which points into
    // the wall.
    const Vec3 right = ProjectTo3D({1, 0}) - ProjectTo3D({0, 0});
    return {-right.z, 0, right.x};
}

// Both from the plan itself, which may be ahead of what is drawn.
Vec3 WallSideController::ProjectTo3D(Point point) const {
    // The side's vector runs to the left as seen from in front, so x is taken off along it.
    const Vec2 place =
        WallFrame(ParentWall()->GetWall()).ToPlan(WallPoint(Side().Center() - Side().Vector() * point.X));
    return {place.x, ParentLevel()->GetAltitude() + point.Y, place.y};
}

Point WallSideController::ProjectTo2D(Vec3 world) const {
    // The way back from ProjectTo3D. How far the point lies in front of or behind the face is
    // lost.
    const Vec2 place(WallFrame(ParentWall()->GetWall()).ToWall(InPlan(world)));
    return {-glm::dot(place - Side().Center(), Side().Vector()), world.y - ParentLevel()->GetAltitude()};
}

std::vector<Vec3> WallSideController::Shape() const {
    // Takes the full length of the side, without what corners cut off, from the lower right over
    // the lower left to the upper right.
    const float half = Side().Length() / 2, height = Side().Height();
    return {ProjectTo3D({half, 0}), ProjectTo3D({-half, 0}), ProjectTo3D({-half, height}), ProjectTo3D({half, height})};
}

WallStretch WallSideController::Extent(WallMap::Hidden hidden) const {
    // An end face is not cut by corners, so it reaches half its length to both sides.
    if (!IsFront() && !IsBack()) return {-Side().Length() / 2, Side().Length() / 2};
    return ExtentOf(hidden == WallMap::Hidden::Counted ? ParentWall()->Measured()
                                                       : ParentWall()->Map().FootprintOf(ParentWall()->GetWall()));
}

WallStretch WallSideController::ExtentOf(const WallFootprint& shape) const {
    // Along the wall the front is measured from start to end, but seen from in front it runs the
    // other way: from -2 to 1.9 becomes -1.9 to 2.
    return IsFront() ? WallStretch{-shape.front.to, -shape.front.from} : WallStretch{shape.back.from, shape.back.to};
}

WallStretch WallSideController::ExtentInLine(WallMap::Hidden hidden) const {
    // Walks outwards on both sides, and the last face reached sets the end. Without neighbours it
    // remains the face's own extent.
    WallStretch line = Extent(hidden);
    for (const bool isRight : {true, false})
        for (const auto* next = NextInLine(isRight); next; next = next->NextInLine(isRight))
            (isRight ? line.right : line.left) = PlaceOfEnd(*next, isRight, hidden);
    return line;
}

WallStretch WallSideController::PartInLine(float middle, float width) const {
    // The result counts from `middle`: in a line from -2 to 3 a part 2 wide around 2.5 gets -1 to
    // .5.
    const WallStretch line = ExtentInLine();
    return {std::max(-width / 2, line.left - middle), std::min(width / 2, line.right - middle)};
}

// The first face of a wall that asks after a change finds them for all of its pieces.
const std::array<Vec3, 2>& WallSideController::PictureEnds() {
    const int now = SceneUpdates::Changes();
    // The mark is set before the search, so within one state of changes the ends are sought once
    // and then taken from here.
    if (std::exchange(pictureKnownSince_, now) == now) return pictureEnds_;
    // Needs a finish on this face, which the caller has made sure of by asking for pictures alone.
    const auto isAlike = [this](const WallSideController& piece) {
        const auto& finish = piece.Side().Material();
        return finish && finish->Equals(*Side().Material());
    };
    // A strip shows the end of what its neighbour wears, and has no say in where that ends.
    const bool isStrip = IsStrip();
    for (const bool isRight : {true, false})
        if (auto* next = isStrip ? NextInLine(isRight) : nullptr; next && !next->IsStrip() && isAlike(*next))
            return pictureEnds_ = next->PictureEnds();
    std::vector<WallSideController*> pieces{this};
    // Left first, then right, so that `isRight` serves as the index below. They are kept as points
    // in the world, because each piece has its own frame.
    std::array ends{ProjectTo3D({Extent().left, 0}), ProjectTo3D({Extent().right, 0})};
    for (const bool isRight : {true, false})
        for (auto* piece : RestOfWall(isRight)) {
            // The picture ends at the first piece that wears something else, even if the same
            // finish comes back further on.
            if (!isAlike(*piece)) break;
            const WallStretch own = piece->Extent();
            ends[isRight] = piece->ProjectTo3D({isRight ? own.right : own.left, 0});
            // Strips count for the ends but are not told the result: they ask for themselves, and
            // a strip must not decide for a wider face.
            if (!isStrip && !piece->IsStrip()) pieces.push_back(piece);
        }
    for (auto* piece : pieces) {
        // Marked as known, the other pieces do not repeat the search. Those with new ends are set
        // dirty, as their texture has moved.
        piece->pictureKnownSince_ = now;
        if (std::exchange(piece->pictureEnds_, ends) != ends) piece->SetDirty();
    }
    return pictureEnds_;
}

WallStretch WallSideController::ExtentToCorner() const {
    const Wall& wall = ParentWall()->GetWall();
    const WallStretch own = Extent(), line = ExtentInLine();
    WallStretch measured = Extent(WallMap::Hidden::Counted);
    // A rest of the line shorter than the wall is thick is added as part of the corner: with a
    // depth of .2 a rest of .1 counts, while one of .3 does not.
    if (own.left - line.left < wall.Depth()) measured.left += line.left - own.left;
    if (line.right - own.right < wall.Depth()) measured.right += line.right - own.right;
    return measured;
}

float WallSideController::PlaceOfEnd(const WallSideController& other, bool isRight, WallMap::Hidden hidden) const {
    // Goes through the world, as the two faces have different middles and perhaps walls of
    // different direction.
    const WallStretch extent = other.Extent(hidden);
    return ProjectTo2D(other.ProjectTo3D({isRight ? extent.right : extent.left, 0})).X;
}

Vec2 WallSideController::CornerAt(bool isRight) const {
    const Wall& wall = ParentWall()->GetWall();
    // Seen from in front, the front has the wall's start on its right and the back has it on its
    // left; one comparison covers all four cases.
    return IsFront() == isRight ? wall.Start() : wall.End();
}

bool WallSideController::HasSeam(bool isRight) const {
    const Wall& wall = ParentWall()->GetWall();
    return IsFront() == isRight ? wall.HasSeamAtStart() : wall.HasSeamAtEnd();
}

bool WallSideController::IsCutFrom(const WallSideController& next, bool isRight) const {
    const auto others = ParentWall()->Map().EndingAt(CornerAt(isRight), &ParentWall()->GetWall());
    // A cut needs exactly these two walls at the corner: a third one that ends there prevents it.
    // So does a seam, if both walls have it.
    return others == std::vector{&next.ParentWall()->GetWall()} && !(HasSeam(isRight) && next.HasSeam(!isRight));
}

bool WallSideController::IsStrip() const {
    constexpr float kWidest = .2f;  // metres
    const WallStretch extent = Extent();
    return extent.right - extent.left <= kWidest;
}

std::vector<WallSideController*> WallSideController::RestOfWall(bool isRight) const {
    std::vector<WallSideController*> rest;
    bool isCut = true;  // at both ends of a strip
    // Strips are taken in without a condition. At a wider face the walk stops if all joints since
    // the last wide one were cuts, or if it belongs to another room. So two wide faces with a
    // strip between them stay together as soon as one end of the strip is no cut.
    for (auto* last = this; auto* next = last->NextInLine(isRight); last = next) {
        isCut &= last->IsCutFrom(*next, isRight);
        // The exchange sets the mark back for the next wide face, and it has to run before the
        // rooms are compared.
        if (!next->IsStrip() && (std::exchange(isCut, true) || next->ParentRoom() != ParentRoom())) break;
        rest.push_back(next);
    }
    return rest;
}

WallSideController* WallSideController::NextInLine(bool isRight) const {
    const Wall& wall = ParentWall()->GetWall();
    if ((!IsFront() && !IsBack()) || wall.IsHidden()) return nullptr;
    // Corners cut the faces, so the faces are matched by where they really end; the wall's end
    // point merely yields the candidates.
    const float end = isRight ? Extent().right : Extent().left;
    for (const Wall* other : ParentWall()->Map().EndingNear(CornerAt(isRight), wall)) {
        // A wall may have no controller yet.
        const auto* shown = For<WallController>(other);
        if (!shown || other->IsHidden()) continue;
        for (auto* each : {shown->Front(), shown->Back()}) {
            // The face has to look the same way and lie in the same plane to within 1 mm.
            if (!each || !AlmostEqual(each->Normal(), Normal()) ||
                std::abs(glm::dot(each->Start3() - Start3(), Normal())) >= .001f)
                continue;
            if (std::abs(PlaceOfEnd(*each, !isRight) - end) > .001f) continue;
            // The next face has to go on beyond this end. One that a corner leaves nothing of is
            // passed over, and walks along the line get further with each step, so they come to an
            // end.
            const float beyond = PlaceOfEnd(*each, isRight) - end;
            if (isRight ? beyond > 1e-4f : beyond < -1e-4f) return each;
        }
    }
    return nullptr;
}

WallStretch WallSideController::HoleExtent() const {
    const WallStretch own = Extent();
    if (!Opposite() || (!IsFront() && !IsBack())) return own;
    const WallStretch other = Opposite()->Extent();
    // The part that both faces have, with the other one mirrored: own -2 to 2 and other -1.8 to
    // 2.1, which is -2.1 to 1.8 from here, give -2 to 1.8.
    return {std::max(own.left, -other.right), std::min(own.right, -other.left)};
}

// ---- Doors and windows -----------------------------------------------------------------------------------------

WallHole WallSideController::HoleOf(const Opening& opening) {
    // A mirrored opening has a negative scale, which would swap left and right.
    const Vec3 scale = glm::abs(opening.Scale());
    const float half = opening.Width() * scale.x / 2, height = opening.Height() * scale.y;
    const FurnitureInfo* item = CatalogItemOf(opening);
    const float foot = opening.Position().Y - (item && item->IsGap() ? height / 2 : 0);  // a gap's place is its middle
    return {opening.Position().X - half, opening.Position().X + half, foot, foot + height};
}

std::vector<WallHole> WallSideController::Holes() const {
    std::vector<WallHole> holes;
    for (const Opening* opening : Plain().Openings()) holes.push_back(HoleOf(*opening));
    if (!Behind()) return holes;
    for (int i = 0; i < Behind()->Openings().Count(); i++) {
        const Opening& opening = *Behind()->Openings()[i];
        const bool isNiche = CatalogItemOf(opening) && CatalogItemOf(opening)->IsNiche();
        // An opening that has its twin here is in the list already and must not come twice. A
        // niche behind does not reach this face.
        if (!isNiche && !TwinOf(HoleOf(opening), i, &Side())) holes.push_back(Mirrored(HoleOf(opening)));
    }
    return holes;
}

const Opening* WallSideController::TwinOf(const WallHole& hole, int index, const WallSide* behind) {
    const int count = behind ? behind->Openings().Count() : 0;
    // Both lists have the same order, so the search seldom goes far.
    for (int i = 0; i < count; i++) {
        // Begins at the same place in the other list and goes around: index 1 of 3 tries 1, 2, 0.
        // An index of -1, for an opening not found, begins at 0.
        const Opening* other = behind->Openings()[(std::max(index, 0) + i) % count];
        if (IsSameHole(Mirrored(HoleOf(*other)), hole)) return other;
    }
    return nullptr;
}

float WallSideController::AreaOf(bool windows, bool doors) const {
    float area = 0;
    for (const Opening* opening : Plain().Openings()) {
        const FurnitureInfo* item = CatalogItemOf(*opening);
        const WallHole hole = HoleOf(*opening);
        // With both flags every opening counts, even one without a catalogue item, which with a
        // single flag is left out.
        if ((windows && doors) || (item && (windows ? item->IsWindow() : item->IsDoor())))
            area += (hole.right - hole.left) * (hole.top - hole.foot);
    }
    return area;
}

int WallSideController::WindowCount() const {
    // Counts what belongs to this face; openings that just the other face has are not included.
    return int(Plain()
                   .Openings()
                   .FindAll([](const Opening& each) { return CatalogItemOf(each) && CatalogItemOf(each)->IsWindow(); })
                   .size());
}

int WallSideController::DoorCount() const {
    return int(Plain()
                   .Openings()
                   .FindAll([](const Opening& each) { return CatalogItemOf(each) && CatalogItemOf(each)->IsDoor(); })
                   .size());
}

// ---- Which room it looks into ----------------------------------------------------------------------------------

const WallSide* WallSideController::Behind() const {
    const Wall& wall = ParentWall()->GetWall();
    // An end face has nothing behind it, and so its holes are its own alone.
    return IsFront() ? wall.Back().Get() : IsBack() ? wall.Front().Get() : nullptr;
}
WallSideController* WallSideController::Opposite() const {
    // Whatever is not the front gets the front, an end face too, so HoleExtent asks first which
    // face it is.
    return IsFront() ? ParentWall()->Back() : ParentWall()->Front();
}

Opening* WallSideController::OpeningBehind(const Opening& opening) const {
    const WallSideController* other = Opposite();
    if (!other) return nullptr;
    // The frames of the two faces are mirrored, so the position goes through the world. The
    // thickness of the wall drops out on the way back.
    const Point there = other->ProjectTo2D(ProjectTo3D(opening.Position()));
    for (Opening* each : other->Side().Openings())
        if (Point::Distance(each->Position(), there) < .001f) return each;
    return nullptr;
}

bool WallSideController::IsFront() const { return Domain() == ParentWall()->GetWall().Front(); }
bool WallSideController::IsBack() const { return Domain() == ParentWall()->GetWall().Back(); }

AbstractRoomController* WallSideController::ParentRoom() const {
    // The room that the face borders goes first. A wall that stands free borders none and gets the
    // room around its middle, or the level if it stands outside of all rooms.
    for (const auto& each : ParentLevel()->Plan().Around(&Side()))
        if (!each.isBehind) return For<RoomController>(each.room.Get());
    auto* around = For<RoomController>(ParentLevel()->Plan().RoomAt(InPlan(ProjectTo3D({0, 0}))).Get());
    return around ? static_cast<AbstractRoomController*>(around) : ParentLevel();
}

bool WallSideController::IsInnerSide() const {
    const auto& rooms = ParentLevel()->Plan().Around(&Side());
    // One room behind the face is enough to say no, and so is having no room at all.
    return !rooms.empty() && std::none_of(rooms.begin(), rooms.end(), [](const auto& each) { return each.isBehind; });
}

bool WallSideController::IsExternalWallSide() const { return ParentWall()->IsExteriorWall() && !IsInnerSide(); }
bool WallSideController::IsInnerSideOfExternalWall() const { return ParentWall()->IsExteriorWall() && IsInnerSide(); }

bool WallSideController::InActiveRoom() const {
    const auto& rooms = ParentLevel()->Plan().Around(&Side());
    // If the viewed room borders the wall, its side alone decides. Otherwise the face counts just
    // for a separate wall without rooms, and then as the wall does.
    for (const auto& each : rooms)
        if (each.room == EditorHelper::ViewedRoom()) return !each.isBehind;
    return rooms.empty() && ParentWall()->IsSeparateWall() && ParentWall()->InActiveRoom();
}

bool WallSideController::IsPrimaryLength() const {
    const auto& rooms = ParentLevel()->Plan().Around(&Side());
    // With a single room the face that looks into it is the primary one.
    if (rooms.size() == 1) return !rooms[0].isBehind;
    const WallSideController* back = ParentWall()->Back();
    // With two rooms or none, the back has the primary length if it lies in the active room or if
    // the wall does not; otherwise the front has it. So it is never both.
    const bool isBackPrimary = !ParentWall()->InActiveRoom() || (back && back->InActiveRoom());
    return IsBack() == isBackPrimary;
}

// ---- Sizes: those of the wall, its length measured along this face ----------------------------------------------

float WallSideController::GetLength(Dimension which) const {
    // The wall keeps two lengths, and a face that is not primary asks for the second one. Height
    // and depth are the same for both.
    return ParentWall()->GetLength(which == Length && !IsPrimaryLength() ? SecondaryLength : which);
}

float WallSideController::GetMinLength(Dimension which) const { return ParentWall()->GetMinLength(which); }

float WallSideController::GetMaxLength(Dimension which) const { return ParentWall()->GetMaxLength(which); }

bool WallSideController::SetLength(float metres, Dimension which) {
    // The height of a room's walls is that of its level.
    const bool isLevelHeight = which == Height && ParentWall()->IsFullHeight() && !ParentWall()->IsSeparateWall();
    // This changes the height of the whole level and with it more than this wall.
    if (isLevelHeight) return ParentLevel()->TypeHeight(metres);
    // Has to choose between the two lengths as GetLength does, or one would type a value and read
    // back another.
    return ParentWall()->SetLength(metres, which == Length && !IsPrimaryLength() ? SecondaryLength : which);
}

}  // namespace app
