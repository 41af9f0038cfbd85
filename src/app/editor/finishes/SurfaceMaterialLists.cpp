/*
 * Supplies the targets and tiles of the lists for walls, floors, ceilings and strips, and writes a
 * chosen finish into the plan. Each SetValue() here ignores null and holds one EditStep over all
 * changes of a choice. For a wall or a strip, PaintAlong() first carries the finish on to the
 * neighbouring pieces, then the base class sets it on the target itself. LevelStripsMaterial has
 * no single target and writes to each strip of the viewed level.
 */
#include "app/editor/finishes/SurfaceMaterialLists.h"

#include <algorithm>

#include "app/editor/finishes/ApplyMaterialToAll.h"
#include "app/editor/walls/WallPlinthController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditStep.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/UsageStatsStorage.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

UsageStatsStorage* WallUsage() {
    // Made at the first call and not deleted, so the lists for walls share it until the program
    // ends.
    static auto* usage = new UsageStatsStorage("ReplaceWallMaterial");
    return usage;
}

UsageStatsStorage* FloorUsage() {
    static auto* usage = new UsageStatsStorage("ReplaceFloorMaterial");
    return usage;
}

bool AreAlike(const Ref<MaterialData>& one, const Ref<MaterialData>& other) {
    // Two nulls are alike, so bare pieces go together; null and a finish are not.
    return one == other || (one && other && one->Equals(*other));
}

}  // namespace

// ---- Walls ----

ReplaceWallMaterial::ReplaceWallMaterial(bool applyToAll, Ref<DomainObject> domain)
    : MaterialList(std::move(domain), WallUsage()), applyToAll_(applyToAll) {}

Ref<DomainObject> ReplaceWallMaterial::Target() const {
    const Ref<DomainObject> target = MaterialList::Target();
    // If something else is selected, such as an item, the answer is null, and SetValue() then
    // leaves that object alone.
    return target.As<WallSide>() || target.As<Wall>() ? target : nullptr;
}

Ref<MaterialData> ReplaceWallMaterial::Value() {
    const auto worn = MaterialList::Value();
    // With no face to ask, the finish chosen last is shown as the current one.
    return worn ? worn : lastSelectedMaterial_;
}

void ReplaceWallMaterial::OnPlanChanged() {
    const Ref<Level> level = EditorHelper::ViewedLevel();
    const auto wearsIt = [this](const auto& face) {
        return face->Material() && face->Material()->Equals(*lastSelectedMaterial_);
    };
    // Forgets that finish once no face of the level wears it, for instance after an undo. The test
    // for null comes first because wearsIt dereferences it. All this precedes the base class, so
    // that Value() is right by then.
    if (lastSelectedMaterial_ && (!level || std::ranges::none_of(level->GetAllWalls(), wearsIt)))
        lastSelectedMaterial_ = nullptr;
    MaterialList::OnPlanChanged();
}

void ReplaceWallMaterial::PaintAlong(const Ref<DomainObject>& painted, const Ref<MaterialData>& finish) {
    const auto* strip = AbstractController::For<WallPlinthController>(painted.Get());
    const auto* face = strip ? &strip->Face() : AbstractController::For<WallSideController>(painted.Get());
    if (!face) return;
    // Finds on a neighbouring face the same sort of part as the painted one. It is null where that
    // face has no plinth or moulding.
    const auto partOf = [&](WallSide& side) -> Ref<DomainObject> {
        if (!strip) return &side;
        return strip->IsMolding() ? side.CeilingMolding() : side.Plinth();
    };
    // Pieces are compared with the old finish, so this must run before the painted part gets its
    // new one.
    const Ref<MaterialData> worn = painted->Material();
    // The break ends one direction only. If a white face has white, green and white pieces at its
    // right, the first is painted, green stops the walk and the last stays, while the left is
    // still walked.
    for (const bool isRight : {true, false})
        for (auto* piece : face->RestOfWall(isRight)) {
            const Ref<DomainObject> part = partOf(piece->Side());
            if (!part) continue;
            // A strip is painted whatever it wears and doesn't stop the walk.
            if (!piece->IsStrip() && !AreAlike(worn, part->Material())) break;
            part->SetMaterial(Clone(finish));
        }
}

void ReplaceWallMaterial::SetValue(Ref<MaterialData> value) {
    if (!value) return;
    const EditStep step;
    lastSelectedMaterial_ = value;
    if (applyToAll_) Make<ApplyMaterialToAllWalls>(value, Target().As<WallSide>())->Click();
    PaintAlong(Target(), value);
    // Without a target the base class isn't called, so the choice has to be announced here.
    if (Target()) MaterialList::SetValue(value);
    else if (applyToAll_) Chosen.Raise(*this);
}

// ---- Floors and ceilings ----

ReplaceFloorMaterial::ReplaceFloorMaterial(Ref<DomainObject> domain) : MaterialList(std::move(domain), FloorUsage()) {}

bool ReplaceFloorMaterial::IsOffered() const { return bool(Target().As<Floor>()); }
bool ReplaceCeilingMaterial::IsOffered() const { return bool(Target().As<Ceiling>()); }

// ---- Plinths and mouldings ----

bool ReplacePlinthOrCeilingMoldingMaterial::IsOffered() const { return bool(Target().As<Plinth>()); }

void ReplacePlinthOrCeilingMoldingMaterial::SetValue(Ref<MaterialData> value) {
    if (!value) return;
    const EditStep step;
    // Needs `value` before the next line moves it away.
    ReplaceWallMaterial::PaintAlong(Target(), value);
    MaterialList::SetValue(std::move(value));
    // The command isn't told the finish, so it runs after the clicked strip has got it.
    if (applyToAll_) Make<ApplyMaterialToPlinthOrCeilingMolding>()->Click();
}

ListCommand::ItemList LevelStripsMaterial::CreateTextureItems() {
    ItemList items = arePlinths_ ? GetItems("Textures/floor") : ItemList();
    for (const auto& tile : GetItems("Textures/colors/whiteprioritycolors")) items.push_back(tile);
    return items;
}

bool LevelStripsMaterial::IsOffered() const {
    const auto strip = SelectedObject().As<Plinth>();
    // The list is for one sort of strip: with arePlinths_ false, a moulding passes because
    // IsPlinth() is false as well.
    return strip && CatalogItemOf(*strip) && CatalogItemOf(*strip)->IsPlinth() == arePlinths_;
}

std::vector<Ref<DomainObject>> LevelStripsMaterial::Strips() const {
    std::vector<Ref<DomainObject>> strips;
    if (const Ref<Level> level = EditorHelper::ViewedLevel())
        for (const auto& side : level->GetAllWalls())
            if (const auto& strip = arePlinths_ ? side->Plinth() : side->CeilingMolding()) strips.push_back(strip);
    return strips;
}

Ref<MaterialData> LevelStripsMaterial::Value() {
    const auto strips = Strips();
    // The first strip speaks for the whole level, even if others differ.
    return strips.empty() ? nullptr : strips[0]->Material();
}

void LevelStripsMaterial::SetValue(Ref<MaterialData> value) {
    if (!value) return;
    const EditStep step;
    for (const auto& strip : Strips()) strip->SetMaterial(value);
}

}  // namespace app
