/*
 * Gives a face of a wall its default measures and its plinth and ceiling molding, and shows or
 * hides these two. Both constructors take the measures from the bare one, which leaves the two
 * pieces out; the toggles make a piece when it is first needed.
 */
#include "document/model/WallSide.h"

#include "document/model/ModelServices.h"
#include "document/model/ModelSettings.h"

namespace document {

namespace {

// A white one. None when the catalog lacks the item.
Ref<Plinth> MakePlinth(const char* catalogId) {
    const auto plinth = ModelServices::Instance().createFurniture(catalogId).As<Plinth>();
    if (plinth) plinth->SetMaterial(Make<MaterialData>(Color()));
    return plinth;
}

}  // namespace

WallSide::WallSide() : WallSide(Bare()) {
    plinth_ = MakePlinth(ModelSettings::PlinthId);
    ceilingMolding_ = MakePlinth(ModelSettings::CeilingMoldingId);
}

WallSide::WallSide(Bare)
    : height_(ModelSettings::DefaultCeilingHeight()), thickness_(ModelSettings::DefaultWallThickness()) {}

// A missing plinth is made even when it is to be hidden. Hiding keeps the object, so its material
// is still there when it is shown again. The second check is for a catalog without the item.
void WallSide::TogglePlinth(bool show) {
    if (!plinth_) SetPlinth(MakePlinth(ModelSettings::PlinthId));
    if (plinth_) plinth_->SetIsHidden(!show);
}

void WallSide::ToggleMolding(bool show) {
    if (!ceilingMolding_) SetCeilingMolding(MakePlinth(ModelSettings::CeilingMoldingId));
    if (ceilingMolding_) ceilingMolding_->SetIsHidden(!show);
}

Outline WallSide::Shape() const {
    const float x = Length() / 2;
    return {{-x, 0}, {x, 0}, {x, height_}, {-x, height_}};
}

const PropertyList& WallSide::Properties() const {
    // Built at the first call and never destroyed, so the reference stays valid until the program
    // ends.
    static const auto* list = new PropertyList(
        AbstractPlain::Properties(),
        {Recorded<&WallSide::start_>("Start"), Recorded<&WallSide::end_>("End"), Recorded<&WallSide::height_>("Height"),
         Recorded<&WallSide::thickness_>("Thickness"), Recorded<&WallSide::ceilingMolding_>("CeiliningMolding"),
         Recorded<&WallSide::plinth_>("Plinth"), Recorded<&WallSide::view_>("View"),
         Recorded<&WallSide::typedLength_>("TypedLength")});
    return *list;
}

}  // namespace document
