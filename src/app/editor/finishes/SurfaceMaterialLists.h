#pragma once

#include "app/editor/finishes/MaterialList.h"

// The finishes of the building.
namespace app {

// The finishes for a wall's face. With `applyToAll`, for all that go with it; for the edited room's when no face is
// clicked.
class ReplaceWallMaterial final : public MaterialList {
public:
    explicit ReplaceWallMaterial(bool applyToAll, Ref<DomainObject> domain = nullptr);

    document::Caption Caption() const override { return "Wall Color"; }
    // Never anything but a wall or a face.
    Ref<DomainObject> Target() const override;
    Ref<MaterialData> Value() override;
    void SetValue(Ref<MaterialData> value) override;

    // Before that face, plinth or moulding gets a finish: what it goes on as gets it, too. Who is in the room takes for
    // one wall what others meet from behind, and no short piece in a corner for a wall, where thick and thin ones part.
    // A wall that somebody has cut is two.
    static void PaintAlong(const Ref<DomainObject>& painted, const Ref<MaterialData>& finish);

private:
    ItemList CreateTextureItems() override { return CreateWallTextureItems(false); }
    MaterialFilters::Kinds GetFilterItems() const override { return MaterialFilters::ForWall(true); }
    void OnPlanChanged() override;

    bool applyToAll_;
    Ref<MaterialData> lastSelectedMaterial_;
};

class ReplaceFloorMaterial final : public MaterialList {
public:
    explicit ReplaceFloorMaterial(Ref<DomainObject> domain = nullptr);
    document::Caption Caption() const override { return "Change Floor"; }

private:
    ItemList CreateTextureItems() override { return CreateFloorTextureItems(false); }
    MaterialFilters::Kinds GetFilterItems() const override { return MaterialFilters::ForFloor(); }
    bool IsOffered() const override;
};

class ReplaceCeilingMaterial final : public MaterialList {
public:
    explicit ReplaceCeilingMaterial(Ref<DomainObject> domain = nullptr) : MaterialList(std::move(domain)) {}
    document::Caption Caption() const override { return "Change Ceiling"; }

private:
    ItemList CreateTextureItems() override { return CreateCeilingTextureItems(false); }
    bool IsOffered() const override;
};

// The finishes for the clicked plinth or moulding; with `applyToAll` also for the others in the room.
class ReplacePlinthOrCeilingMoldingMaterial final : public MaterialList {
public:
    explicit ReplacePlinthOrCeilingMoldingMaterial(bool applyToAll) : applyToAll_(applyToAll) {}
    void SetValue(Ref<MaterialData> value) override;

private:
    ItemList CreateTextureItems() override { return CreateFloorTextureItems(false); }
    MaterialFilters::Kinds GetFilterItems() const override { return MaterialFilters::ForFloor(); }
    bool IsOffered() const override;

    bool applyToAll_;
};

// The finishes for all plinths, or all mouldings, of the viewed level.
class LevelStripsMaterial : public MaterialList {
public:
    Ref<MaterialData> Value() override;
    void SetValue(Ref<MaterialData> value) override;

protected:
    explicit LevelStripsMaterial(bool arePlinths) : arePlinths_(arePlinths) {}

private:
    ItemList CreateTextureItems() override;
    MaterialFilters::Kinds GetFilterItems() const override { return {}; }
    bool IsOffered() const override;
    std::vector<Ref<DomainObject>> Strips() const;

    bool arePlinths_;
};

class ReplacePlinthMaterial final : public LevelStripsMaterial {
public:
    ReplacePlinthMaterial() : LevelStripsMaterial(true) {}
};

class ReplaceCeilingMoldingMaterial final : public LevelStripsMaterial {
public:
    ReplaceCeilingMoldingMaterial() : LevelStripsMaterial(false) {}
};

}  // namespace app
