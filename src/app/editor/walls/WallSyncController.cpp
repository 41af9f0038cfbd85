/*
 * Pairs the openings of a wall's two long faces by rank, which is an opening's place in its list
 * with niches left out. The constructor subscribes to both lists and to the openings in them,
 * links what is already there and fills the gaps. After that, list changes arrive in
 * OpeningsChanged and property changes in OpeningChanged, and both write to the other face. While
 * they write, isMirroring_ is set, so the events raised by those writes are not mirrored back.
 */
#include "app/editor/walls/WallSyncController.h"

#include <algorithm>

#include "app/editor/walls/StreetView.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

namespace {

// An opening whose variation or item is unknown counts as no niche, so it takes part in the
// mirroring.
bool IsNiche(const Furniture& opening) {
    const auto* variation = opening.Info();
    return variation && variation->item && variation->item->IsNiche();
}

// How many openings before that index have a mirror image.
int RankAt(const WallSide& face, int index) {
    int rank = 0;
    for (int i = 0; i < index; i++) rank += !IsNiche(*face.Openings()[i]);
    return rank;
}

// Where the opening of that rank is; the end of the list when there is none.
int IndexOf(const WallSide& face, int rank) {
    // The rank is only counted down at openings that aren't niches. In window, niche, door, rank 1
    // passes the window, skips the niche and stops at index 2; RankAt for index 2 gives 1 again.
    int index = 0;
    for (; index < face.Openings().Count(); index++)
        if (!IsNiche(*face.Openings()[index]) && rank-- == 0) break;
    return index;
}

// The same place on the wall, seen from the other face.
Point Mirrored(Point place, const WallSide& from, const WallSide& to) {
    // X runs against the face's Vector, from its centre. With a common centre and opposite unit
    // vectors, X = 0.5 becomes -0.5; when the centres differ, their offset along the wall is taken
    // in as well.
    const Vec2 inWall = from.Center() - from.Vector() * place.X;
    return {-glm::dot(inWall - to.Center(), to.Vector()), place.Y};
}

void CopyProperty(std::string_view name, const Opening& opening, const WallSide& face, Opening& mirror,
                  const WallSide& other) {
    // These mean the same from both sides and are copied as they are. A name that is neither here
    // nor in a branch below is ignored, so a new property stays unsynchronised until it is added.
    static constexpr std::string_view kSame[] = {"Width",       "Height", "Depth",      "Rotation",
                                                 "PlaneOffset", "Locked", "OpenOutside"};
    if (name == "Position") mirror.SetPosition(Mirrored(opening.Position(), face, other));
    else if (name == "Scale") mirror.SetScale(opening.Scale() * Vec3(-1, 1, 1));
    else if (name == "LockedLeft") mirror.SetLockedRight(opening.LockedLeft());
    else if (name == "LockedRight") mirror.SetLockedLeft(opening.LockedRight());
    else if (name == "View") mirror.SetView(Clone(opening.View()));
    else if (name == "SlopesMaterial") mirror.SetSlopesMaterial(Clone(opening.SlopesMaterial()));
    else if (name == "Material") mirror.SetMaterial(Clone(opening.Material()));
    else if (std::find(std::begin(kSame), std::end(kSame), name) != std::end(kSame)) {
        const Property& property = *opening.Properties().Find(name);
        property.set(mirror, name, property.get(opening));
    }
}

// Sets the flag for one scope, early returns included. It ends at false rather than at the former
// value, so it may only be made after IsLocked has returned false.
struct Flag {
    bool& value;
    explicit Flag(bool& flag) : value(flag) { value = true; }
    ~Flag() { value = false; }
};

}  // namespace

WallSyncController::WallSyncController(Ref<WallSide> front, Ref<WallSide> back)
    : faces_{std::move(front), std::move(back)} {
    for (int face = 0; face < 2; face++) {
        // Subscribing comes first, so that mirrors inserted further down pass through
        // OpeningsChanged and are watched too.
        auto& openings = faces_[size_t(face)]->Openings();
        for (Opening* opening : openings) Watch(opening);
        lists_[size_t(face)] = openings.CollectionChanged.Subscribe(
            [this, face](DomainCollectionBase&, const CollectionChange& change) { OpeningsChanged(face, change); });
    }
    // Those of a stored home.
    const auto countOf = [](const WallSide& face) { return RankAt(face, face.Openings().Count()); };
    for (int rank = 0; rank < std::min(countOf(*faces_[0]), countOf(*faces_[1])); rank++) {
        const auto at = [&](const WallSide& face) { return face.Openings()[IndexOf(face, rank)]; };
        Opening &opening = *at(*faces_[0]), &image = *at(*faces_[1]);
        if (!opening.IsImage() && !image.IsImage()) image.SetImageOf(opening);
    }
    // While the history is locked the pairs are still linked and watched; only adding openings is
    // left out.
    if (IsLocked()) return;
    const Flag mirroring(isMirroring_);
    for (int face = 0; face < 2; face++) {
        const WallSide &own = *faces_[size_t(face)], &other = *faces_[size_t(1 - face)];
        // Ranks below this number have a partner. With three windows in front and one at the back,
        // the first pass starts at the second front window and adds two; the second pass then
        // finds three on each side and adds nothing.
        const int mirrored = RankAt(other, other.Openings().Count());
        for (int i = IndexOf(own, mirrored); i < own.Openings().Count(); i++) AddMirror(face, *own.Openings()[i]);
    }
}

void WallSyncController::Watch(Opening* opening) {
    openings_[opening] =
        opening->PropertyChanged.Subscribe([this](DomainObject& changed, const PropertyChange& change) {
            OpeningChanged(static_cast<const Opening&>(changed), change.name);
        });
}

bool WallSyncController::IsLocked() const {
    const auto project = EditorHelper::OpenProject();
    return isMirroring_ || (project && project->history->IsLocked());
}

void WallSyncController::OpeningsChanged(int face, const CollectionChange& change) {
    // Done before the lock is asked, because openings that come or go during a replay or through
    // mirroring need their subscription made or dropped as well.
    for (const auto& item : change.items) {
        if (change.isAddition) Watch(static_cast<Opening*>(item.Raw()));
        else openings_.erase(item.Raw());
    }
    if (IsLocked()) return;
    const Flag mirroring(isMirroring_);
    if (change.isAddition) {
        for (const auto& item : change.items) AddMirror(face, static_cast<const Opening&>(*item));
        return;
    }
    const WallSide& other = *faces_[size_t(1 - face)];
    // The removed openings are gone already, but those before them still give their rank. It
    // serves for each item: when B and C go from A, B, C, D, rank 1 first finds the image of B,
    // and then that of C, which has moved up.
    const int rank = RankAt(*faces_[size_t(face)], std::max(change.index, 0));
    for (const auto& item : change.items)
        if (const int index = IndexOf(other, rank);
            !IsNiche(static_cast<const Opening&>(*item)) && other.Openings()[index])
            other.Openings().RemoveAt(index);
    // With its last window a face forgets the street.
    for (const auto& each : faces_)
        if (each->View() && each->Openings().FindAll(StreetView::IsGeneralView).empty()) each->SetView(nullptr);
}

void WallSyncController::AddMirror(int face, const Opening& opening) {
    if (IsNiche(opening)) return;
    const WallSide &own = *faces_[size_t(face)], &other = *faces_[size_t(1 - face)];
    const auto mirror = Clone(opening);
    mirror->SetImageOf(opening);
    // The clone brings everything along, so what must differ is put right before the insertion: no
    // curtain, and the four properties below as seen from the other side.
    mirror->SetCurtain(nullptr);
    for (const std::string_view property : {"Position", "Scale", "LockedLeft", "LockedRight"})
        CopyProperty(property, opening, own, *mirror, other);
    other.Openings().Insert(IndexOf(other, RankAt(own, own.Openings().IndexOf(&opening))), mirror);
}

void WallSyncController::OpeningChanged(const Opening& opening, std::string_view property) {
    if (IsLocked() || IsNiche(opening)) return;
    // Gives 0 for the first face; whatever is not in its list is taken to be on the second.
    const int face = faces_[0]->Openings().IndexOf(&opening) < 0;
    const WallSide &own = *faces_[size_t(face)], &other = *faces_[size_t(1 - face)];
    const Flag mirroring(isMirroring_);
    // Without a partner this is the count of the other list, where a null entry is expected; the
    // opening then gets its mirror now.
    const int index = IndexOf(other, RankAt(own, own.Openings().IndexOf(&opening)));
    if (Opening* mirror = other.Openings()[index]) CopyProperty(property, opening, own, *mirror, other);
    else AddMirror(face, opening);
}

}  // namespace app
