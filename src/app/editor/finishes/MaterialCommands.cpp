/*
 * Reads single properties of a finish and writes them back through one path, EditedFinish::Change.
 * Each setter passes it a function that edits a copy and answers whether the copy is worth
 * writing, so a refused value leaves no undo step. EditedFinish also decides where the finish
 * lives: in a list, on a given object or on the clicked one. Sizes are stored in centimetres,
 * while the size commands speak in metres.
 */
#include "app/editor/finishes/MaterialCommands.h"

#include "app/editor/dimensions/ShowSizePicker.h"
#include "app/editor/finishes/SurfaceMaterialLists.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/state/EditStep.h"
#include "app/state/SelectionManager.h"
#include "document/core/ColorUtils.h"
#include "document/storage/CustomImages.h"

namespace app {

// ---- EditedFinish ----

Ref<DomainObject> EditedFinish::Object() const {
    // A living list comes first, then the given object, then the clicked one. A list that has been
    // disposed of is passed over, so the command falls back to the other two.
    if (list && !list->IsDisposed()) return list->Target();
    if (object) return object;
    return EditorHelper::Selection() ? EditorHelper::Selection()->GetClicked() : nullptr;
}

Ref<MaterialData> EditedFinish::Get() const {
    if (list && !list->IsDisposed()) return list->EditedValue();
    return FurnitureMaterialHelper::GetMaterial(Object().Get(), category ? &*category : nullptr);
}

void EditedFinish::Change(const std::function<bool(MaterialData&)>& change) const {
    // Working on a clone keeps the worn record as it is until the change is accepted; that record
    // may also be the one a tile holds.
    const auto copy = Clone(Get());
    if (!copy || !change(*copy)) return;
    // Taking the colour from a plain finish can leave nothing at all, so such a copy gets a
    // default colour before it is written.
    if (copy->IsEmpty()) copy->color = Color();
    // Lives until the function returns, so that painting along and setting the finish fall into
    // the same undo step. It starts only after the change was accepted.
    const EditStep step;
    if (list && !list->IsDisposed()) return list->Apply(copy);
    const Ref<DomainObject> edited = Object();
    ReplaceWallMaterial::PaintAlong(edited, copy);
    FurnitureMaterialHelper::SetMaterial(edited, category ? &*category : nullptr, copy);
}

// ---- The size ----

bool TextureScale::IsCustomTexture() const {
    const auto finish = finish_.Get();
    return finish && CustomImages::IsCustomImagePath(TextOf(finish->texturePath));
}

bool TextureScale::Enabled() const {
    const auto finish = finish_.Get();
    if (!finish || finish->noTiling) return false;
    // Without the force a size is required; with it a texture will do, since
    // ChangeTextureDimension can give a first size to a finish that has none.
    return (forceEnabled_ ? finish->HasTexture() : finish->width > 0 && finish->height > 0) && Command::Enabled();
}

void TextureScale::Click() {
    const Ref<DomainObject> object = finish_.Object();
    const bool liesFlat = object.As<Floor>() || object.As<Ceiling>();
    const SizePickerTab tab{"",
                            {Make<ChangeTextureDimension>(0, "Width", finish_),
                             Make<ChangeTextureDimension>(1, liesFlat ? "Length" : "Height", finish_)}};
    RunAsync(
        [tab] {
            // The call runs later, when the project may already be closed.
            if (!EditorHelper::OpenProject()) return;
            ShowSizePicker::Open("#TextureScale", {tab},
                                 {.isBesideSelection = !ProjectHelper::ReplaceFurnitureInAssetEditor});
        },
        0, true);
}

float ChangeTextureDimension::Value() const {
    const auto finish = finish_.Get();
    // A stored width of 250 reads as 2.5 metres.
    return finish ? (dim_ == 0 ? finish->width : finish->height) / 100 : 0;
}

void ChangeTextureDimension::SetValue(float metres) {
    // Rejects infinity and NaN as well as sizes near zero, which the tiling below would divide by.
    if (!std::isfinite(metres) || metres < kSame) return;
    finish_.Change([&](MaterialData& finish) {
        // Meanwhile a plain colour may have taken the pattern's place.
        if (finish.width < kSame && finish.height < kSame && !finish.HasTexture()) return false;
        (dim_ == 0 ? finish.width : finish.height) = metres * 100;
        // A side without a size takes the same value, which also keeps the next division from
        // meeting zero: 0.5 metres on an unsized texture gives 50 by 50.
        if (float& other = dim_ == 0 ? finish.height : finish.width; other < kSame) other = metres * 100;
        // The tiling counts repeats per metre, so a side of 50 gives 2.
        finish.SetTiling({100 / finish.width, 100 / finish.height});
        return true;
    });
}

// ---- Turn and colour ----

int RotateMaterial::Value() const {
    const auto finish = finish_.Get();
    return finish ? finish->rotation : 0;
}

void RotateMaterial::SetValue(int degrees) {
    finish_.Change(
        [&](MaterialData& finish) { return std::exchange(finish.rotation, degrees) % 360 != degrees % 360; });
}

std::string SetHexColor::Value() const {
    const auto finish = finish_.Get();
    return finish && finish->color ? ColorUtils::ToHtmlRGBWithHash(*finish->color) : "";
}

void SetHexColor::SetValue(const std::string& text) {
    finish_.Change([&](MaterialData& finish) {
        // Clear black is the answer to what is no colour; it would darken a texture for good.
        const Color color = ColorUtils::ParseHtmlStringToColor(text);
        if (!text.empty() && color == Color(0, 0, 0, 0)) return false;
        finish.sourceMaterial = nullptr;
        finish.color = text.empty() ? std::nullopt : std::optional(color);
        // No longer the paint of that name. A cabinet's front, which is in no collection, keeps that of its shape.
        if (finish.collection && !finish.HasTexture()) finish.caption.reset(), finish.url.reset();
        return true;
    });
}

Color SetHexColor::DefaultColor() const {
    const auto finish = finish_.Get();
    return finish ? finish->ColorOrMaterialDefaults() : Color(0, 0, 0, 0);
}

// ---- Kind and texture ----

namespace {

std::optional<std::string> KindOf(const std::string& id) { return id.empty() ? std::nullopt : std::optional(id); }

}  // namespace

std::vector<Ref<MaterialListItem>> SetMaterialName::GetItems() const {
    const auto finish = finish_.Get();
    std::vector<Ref<MaterialListItem>> tiles;
    if (!finish) return tiles;
    for (const auto& [kind, caption] : PossibleMaterials) {
        // Each tile shows its own clone in another kind, while its `data` keeps the finish as it
        // is worn.
        const auto sample = Clone(finish);
        sample->materialName = KindOf(kind);
        const auto& tile = tiles.emplace_back(Make<MaterialListItem>(sample));
        tile->id = kind, tile->data = finish, tile->caption = I18n::Translate(caption);
        tile->SetSize(Vec2(100));
    }
    return tiles;
}

Ref<MaterialListItem> SetMaterialName::Selection() const {
    const auto finish = finish_.Get();
    const auto tile = Make<MaterialListItem>();
    // This kind has no tile of its own, so the one for metal is marked instead.
    if (finish) tile->id = finish->materialName == "mtl_steel_android" ? "mtl_steel" : TextOf(finish->materialName);
    return tile;
}

void SetMaterialName::SetSelection(const GalleryItem& tile) {
    // The comma makes the answer true whatever was assigned, so a choice is written even if the
    // kind stays the same.
    finish_.Change([&](MaterialData& finish) { return finish.materialName = KindOf(tile.id), true; });
}

std::optional<std::string> SetMaterialTexture::Value() const {
    const auto finish = finish_.Get();
    return finish ? finish->texturePath : std::nullopt;
}

bool SetMaterialTexture::IsSeeThrough() const {
    const auto finish = finish_.Get();
    // A finish with a source material counts as opaque here. For others a material is built just
    // to ask how it blends.
    return finish && !finish->sourceMaterial &&
           MaterialUtils::CreateMaterial(finish)->BlendMode() != Material::Blend::Opaque;
}

void SetMaterialTexture::ReplaceTexture(std::optional<std::string> path, int width, int height) {
    finish_.Change([&](MaterialData& finish) {
        finish.sourceMaterial = nullptr;
        finish.texturePath = path;
        finish.bumpPath.reset();
        // A picture of 800 by 600 pixels becomes 100 wide and 75 high. A finish that has both
        // sizes keeps them, and so does a call with zeros, as from SetValue.
        if (width != 0 && height != 0 && (finish.width == 0 || finish.height == 0))
            finish.width = 100, finish.height = 100 * float(height) / float(width);
        return true;
    });
}

}  // namespace app
