/*
 * Makes a material from a finish and the slot of the model that wears it, and puts it on
 * renderers. Create is the centre: it looks for a shared material by a key of finish and slot, has
 * Build make one if none is alive, and hands out a copy where the caller wants to adjust it. A
 * picture that has to be fetched leaves its places in a waiting list and is shown on them once it
 * is in the cache. Both the shared materials and that list refer to materials weakly, so neither
 * keeps one alive.
 */
#include "app/editor/materials/MaterialUtils.h"

#include <algorithm>
#include <map>
#include <unordered_map>

#include "document/catalog/MaterialCatalog.h"
#include "document/core/CacheProvider.h"
#include "document/core/ErrorHelper.h"
#include "document/core/ResourcesHelper.h"
#include "document/core/TextureUtils.h"
#include "document/storage/Backward.h"
#include "document/storage/CustomImages.h"
#include "engine/base/PerRun.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

// ---- What a slot of a model keeps, whatever finish it wears ----

// A model whose texture coordinates don't count metres tells by how much they are off, in hundredths.
float TextureScaleOf(const FurnitureVariationInfo* variation, const Ref<Bundle>& assets) {
    // The figure stands in a text asset beside the model: for "a/b/chair.fbx" it is "chair_ao",
    // and a text of "250" gives 2.5. A missing or unreadable text counts as 100, which is 1.
    if (!variation || !assets) return 1;
    const std::string& path = variation->item->path;
    const size_t name = path.rfind('/') + 1;
    const auto text = assets->Find<TextAsset>(path.substr(name, path.rfind('.') - name) + "_ao");
    return text ? ParseFloat(Trimmed(text->text)).value_or(100) / 100 : 1;
}

// WriteTo leaves on each new material what Of reads back, so the name, alpha and glow survive any
// number of repaints. The texture scale and `isWall` are not written; whoever makes the slot has
// to set them.
struct Slot {
    std::string name;
    float alpha = 1;  // a curtain stays a little see-through
    float glow = 0;   // a lampshade shines, as a share of its own colour
    float textureScale = 1;
    bool isWall = false;

    // From the model's own material, or from one that was put in its place.
    static Slot Of(const Material& material) {
        const Color color = material.MainColor(), light = material.GetColor("_EmissionColor", {0, 0, 0});
        // Brightest channel against brightest channel: a light of .4 on a colour of .8 is a glow
        // of .5. The .01 keeps black from dividing by zero.
        const float glow = std::max({light.r, light.g, light.b}) / std::max({color.r, color.g, color.b, .01f});
        // A material that WriteTo has marked answers with its stored values, since its present
        // colour is that of a finish and no longer the model's.
        return {material.name.substr(0, material.name.find(" (Instance)")), material.GetFloat("_SlotAlpha", color.a),
                material.GetFloat("_SlotGlow", material.HasKeyword("_EMISSION") ? glow : 0)};
    }
    void WriteTo(Material& material) const {
        material.name = name;
        material.SetFloat("_SlotAlpha", alpha);
        material.SetFloat("_SlotGlow", glow);
    }
};

// ---- One material for each look, while somebody wears it ----

// Everything that decides how the finish looks.
std::string KeyOf(const MaterialData& finish, const Slot& slot) {
    // The bars keep neighbouring values apart, so that 1 and 23 don't read like 12 and 3. A
    // property of the finish or slot that Build starts to use must be added here, or finishes that
    // differ only in it would share one material.
    const auto color = [](Color c) { return Concat(c.r, ",", c.g, ",", c.b, ",", c.a); };
    const std::string numbers = Concat(finish.width, "|", finish.height, "|", finish.Tiling().x, "|", finish.Tiling().y,
                                       "|", finish.Offset().x, "|", finish.Offset().y, "|", finish.modelBumpHTiling,
                                       "|", finish.modelBumpVTiling, "|", finish.shininess, "|");
    return Concat(numbers, finish.rotation, "|", finish.noTiling, "|", finish.renderQueue.value_or(-1), "|",
                  finish.mode ? int(*finish.mode) : -1, "|", finish.color ? color(*finish.color) : "", "|",
                  color(finish.textureRecolor), "|", TextOf(finish.texturePath), "|", TextOf(finish.bumpPath), "|",
                  TextOf(finish.modelBumpPath), "|", TextOf(finish.materialName), "|", TextOf(finish.shaderName), "|",
                  slot.name, "|", slot.alpha, "|", slot.glow, "|", slot.textureScale, "|", slot.isWall);
}

class MaterialCache {
public:
    static Ref<Material> Find(const std::string& key) {
        const auto found = All().find(key);
        // An entry may outlive its material. It then gives null like an unknown key, and the
        // material that Create builds instead takes its place.
        return found == All().end() ? nullptr : found->second.Lock();
    }
    static void Add(const std::string& key, const Ref<Material>& material) {
        // Dead entries are swept only when the limit is reached, and the limit then becomes twice
        // what is left: 300 survivors make it 600. So the sweeps stay rare however many materials
        // are in use.
        if (All().size() >= limit_) {
            std::erase_if(All(), [](const auto& entry) { return !entry.second; });
            limit_ = std::max<size_t>(256, All().size() * 2);
        }
        All()[key] = material;
    }

private:
    static std::unordered_map<std::string, WeakRef<Material>>& All() {
        // Never freed, so that it can still be used while other statics are destroyed at exit.
        static auto* all = new std::unordered_map<std::string, WeakRef<Material>>();
        return *all;
    }
    static inline size_t limit_ = 256;
};

// ---- Pictures ----

constexpr char kPicture[] = "_MainTex", kRelief[] = "_BumpMap", kModelRelief[] = "_DetailNormalMap";

// Where a picture is to be shown.
struct Place {
    WeakRef<Material> material;
    std::string property;

    void Show(const Ref<Texture>& texture) const {
        // The material may be gone by the time its picture arrives. Without a texture, whatever is
        // shown already stays.
        if (!material || !texture) return;
        material->SetTexture(property, texture);
        if (property != kPicture) material->SetKeyword("_NORMALMAP", true);
    }
};

// The places that wait for a picture, by its path.
PerRun<std::map<std::string, std::vector<Place>>> awaitedPictures;

Ref<Texture> FromCache(const std::string& path) {
    const auto bytes = CacheProvider::GetItem(path);
    return bytes ? TextureUtils::LoadFromBytes(*bytes, path) : nullptr;
}

void PictureArrived(const std::string& path) {
    const auto texture = FromCache(path);
    // The list is taken out and its entry erased even if the cache still has no picture. Otherwise
    // the next Await for this path would find others waiting and never fetch.
    const auto waiting = std::exchange((*awaitedPictures)[path], {});
    awaitedPictures->erase(path);
    for (const Place& place : waiting) place.Show(texture);
}

// A finish of the catalog that moved to another folder keeps its file's name.
Ref<Texture> FindMoved(const std::string& path) {
    // A match whose picture can't be loaded from the package is passed over, and the search goes
    // on.
    for (const auto& finish : MaterialCatalog::GetMaterials("Textures"))
        if (finish->texturePath != path && MaterialData::TexturePathEquals(finish->texturePath, path))
            if (auto texture = Pictures::Packaged(*finish->texturePath)) return texture;
    return nullptr;
}

// `path`: that of a picture which the backend keeps.
void Await(const Place& place, const std::string& path) {
    auto& waiting = (*awaitedPictures)[path];
    waiting.push_back(place);
    // Only the first place starts a fetch; later ones just join the list. The place is added
    // beforehand because the callback may run at once, and `waiting` must not be used after this
    // call because the callback erases it.
    if (waiting.size() == 1) MaterialUtils::FetchPicture(path, [path] { PictureArrived(path); });
}

// Those that a package may hold as raw bytes, or only in a small copy.
bool SupportTextureThumbnails(const std::string& path) {
    // With the slash added, a path that ends in one of these folders counts as well: "x/029"
    // becomes "x/029/".
    const std::string folders = Replaced(path, "\\", "/") + "/";
    return folders.starts_with("Assets/Resources/Textures") || folders.starts_with("Textures/") ||
           std::ranges::any_of(std::array{"/029/", "/082/", "/1497/", "/1498/"},
                               [&](const char* model) { return Contains(folders, model); });
}

// A small copy is shown until the picture itself has come from the backend.
bool ShowPackagedBytes(const Place& place, const std::string& path) {
    if (const auto bytes = Resources::Read(path + ".bytes"))
        return place.Show(TextureUtils::LoadFromBytes(*bytes, path)), true;
    const auto thumbnail = Resources::Read(path + ".thumb.bytes");
    if (!thumbnail) return false;
    // The whole picture goes by its file name alone, in the folder of custom images, and is both
    // cached and fetched under that path.
    const std::string full = CustomImages::PathOf(Path(path).filename().string());
    const auto cached = FromCache(full);
    place.Show(cached ? cached : TextureUtils::LoadFromBytes(*thumbnail, path));
    if (!cached) Await(place, full);
    return true;
}

void ShowPicture(const Place& place, const std::string& path, const Ref<Bundle>& assets) {
    if (path.empty()) return;
    auto texture = ResourcesHelper::LoadFromModelAssets(path, assets);
    if (!texture) texture = FromCache(path);
    // Waiting ends the search: the place stays as it is until the picture arrives. Further down,
    // only the main picture is looked for in the package and reported when missing; a missing
    // relief is passed over silently.
    if (!texture && CustomImages::IsCustomImagePath(path)) return Await(place, path);
    if (!texture && place.property == kPicture) {
        if (SupportTextureThumbnails(path) && ShowPackagedBytes(place, path)) return;
        texture = FindMoved(path);
        if (!texture) ErrorHelper::LogError(Concat("Unable to find material:'", path, "'"));
    }
    place.Show(texture);
}

// ---- Looks ----

// Kinds of surfaces that a colour alone doesn't describe.
void SetKind(Material& material, const MaterialData& finish) {
    const std::string kind(finish.MaterialName());
    const auto shine = [&](float usual) {
        // A negative shininess means that the finish gives none. Build has put .1 there by then,
        // which this replaces with what is usual for the kind.
        if (finish.shininess < 0) material.SetFloat("_Glossiness", usual);
    };
    if (kind == "mtl_mirror") {
        material.SetShader("FX/MirrorReflection");
    } else if (kind.starts_with("mtl_steel") || kind.starts_with("mtl_metal")) {
        material.SetFloat("_Metallic", 1);
        shine(kind == "mtl_metal-cast-iron" ? .3f : .6f);
    } else if (kind == "mtl_glass") {
        // Has to be set here: Build decides on transparency by the colour it had before the line
        // below changes it, and that may be fully opaque.
        material.SetBlendMode(Material::Blend::Transparent);
        // Else a window is all white from where the sun stands.
        material.SetMainColor(material.MainColor() * Color(.7f, .7f, .7f, .4f));
        material.SetColor("_SpecColor", {.08f, .08f, .08f});
        shine(.9f);
    } else if (kind == "mtl_mesh" || kind == "mtl_mesh_colored") {
        material.SetBlendMode(Material::Blend::Cutout);
    } else if (kind == "mtl_plastic" || kind == "mtl_semi_gloss") {
        shine(.45f);
    } else if (kind == "mtl_fabric") {
        shine(.04f);
    } else if (!kind.empty()) {
        ErrorHelper::LogError(Concat("newMaterial is null in CreateMaterial, name:'", kind, "'"));
    }
}

Ref<Material> Build(const MaterialData& finish, const Slot& slot, const Ref<Bundle>& assets) {
    // A recolour with an alpha above .001 takes the place of the picture, which then isn't loaded
    // at all.
    const bool hasPicture = finish.HasTexture() && finish.textureRecolor.a <= .001f;
    const bool hasKind = !TextOf(finish.materialName).empty();
    Color color = finish.color || !hasPicture ? finish.ColorOrMaterialDefaults() : Color();
    // The slot's alpha counts only for an opaque colour; one that was chosen with an alpha of .5
    // keeps it.
    if (finish.color && color.a == 1) color.a = slot.alpha;
    const bool isPaint = !hasPicture && !hasKind && !finish.CalculatedShader().starts_with("Unlit");
    // White comes out as .95. Unlit shaders are left out and show the colour as it was given.
    if (isPaint) color = color * MaterialUtils::WhitestPaint;

    auto material = Make<Material>(std::string(MaterialData::KnownShader(finish.CalculatedShader())));
    material->SetMainColor(color);
    material->SetFloat("_Glossiness", finish.shininess < 0 ? .1f : std::min(finish.shininess, 1.f));
    SetKind(*material, finish);
    if (material->Shader() == "FX/MirrorReflection") material->SetFloat("_ReflectionBlend", color.a);
    else if (color.a < 1) material->SetBlendMode(Material::Blend::Transparent);
    // Comes after the kind and the colour have chosen a blend mode, so that the finish's own mode
    // wins.
    if (finish.mode) material->SetBlendMode(Material::Blend(int(*finish.mode)));
    if (finish.renderQueue) material->SetRenderQueue(*finish.renderQueue);
    if (finish.rotation != 0) material->SetFloat("_Rotation", float(finish.rotation));
    if (slot.glow > 0) {
        material->SetKeyword("_EMISSION", true);
        // A share of the new colour: a glow of .5 on a red of .8 shines with .4, so a repainted
        // lampshade shines in its new colour.
        material->SetColor("_EmissionColor", {color.r * slot.glow, color.g * slot.glow, color.b * slot.glow});
    }

    if (hasPicture) ShowPicture({material, kPicture}, *finish.texturePath, assets);
    // Texture coordinates count metres and the finish counts centimetres: a picture 50 wide and 25
    // high repeats 2 times across and 4 times up each metre. The check also keeps out a size of
    // zero, by which this would divide.
    if (std::abs(finish.width * finish.height) >= .01f)
        material->SetTextureScale("_MainTex", Vec2(100 * slot.textureScale) / Vec2(finish.width, finish.height));
    // A tiling of the finish's own replaces the one worked out from its size.
    if (glm::length(finish.Tiling()) > 0) {
        material->SetTextureScale("_MainTex", finish.Tiling());
        material->SetTextureOffset("_MainTex", finish.Offset());
    }
    ShowPicture({material, kRelief}, TextOf(finish.bumpPath), assets);
    ShowPicture({material, kModelRelief}, TextOf(finish.modelBumpPath), assets);
    // The tiling of the model's relief is kept under another property than its picture, which is
    // at kModelRelief.
    if (finish.modelBumpHTiling > 0 && finish.modelBumpVTiling > 0)
        material->SetTextureScale("_DetailAlbedoMap", {finish.modelBumpHTiling, finish.modelBumpVTiling});
    // Must come before the slot's name is written, because it looks for "mirror" and "glass" in
    // the material's name.
    MaterialUtils::AssetMaterialBackward(*material, &finish);
    // Replaces even a shininess that the finish gives.
    if (slot.isWall && !finish.HasTexture() && !hasKind) material->SetFloat("_Glossiness", MaterialUtils::WallGloss);
    slot.WriteTo(*material);  // last: a finish looks the same whatever its slot is called
    return material;
}

Ref<Material> Create(const Ref<MaterialData>& finish, const Slot& slot, const Ref<Bundle>& assets,
                     const MaterialUtils::Adjust& adjust) {
    if (!finish) return nullptr;
    // Such a finish is copied each time and never enters the cache. Without a named slot, as for a
    // wall or a single object, the source's own name, alpha and glow are kept.
    if (finish->sourceMaterial) {
        const Ref<Material> copy = finish->sourceMaterial->Copy();
        (slot.name.empty() ? Slot::Of(*finish->sourceMaterial) : slot).WriteTo(*copy);
        if (adjust) adjust(*copy);
        return copy;
    }
    const std::string key = KeyOf(*finish, slot);
    Ref<Material> material = MaterialCache::Find(key);
    if (!material) MaterialCache::Add(key, material = Build(*finish, slot, assets));
    if (!adjust) return material;
    const Ref<Material> own = material->Copy();
    // A picture still on its way would reach only the shared material, so the copy joins the
    // places that wait for it. It needs no Await, as the fetch is already running.
    for (const auto& [path, property] : {std::pair(finish->texturePath, kPicture), std::pair(finish->bumpPath, kRelief),
                                         std::pair(finish->modelBumpPath, kModelRelief)})
        if (const auto awaited = awaitedPictures->find(TextOf(path)); awaited != awaitedPictures->end())
            awaited->second.push_back({own, property});
    adjust(*own);
    return own;
}

}  // namespace

Ref<Material> MaterialUtils::CreateMaterial(const Ref<MaterialData>& finish, const Ref<Bundle>& assets,
                                            const Adjust& adjust) {
    return Create(finish, {}, assets, adjust);
}

void MaterialUtils::AssetMaterialBackward(Material& material, const MaterialData* source) {
    // SetKind has given these their look.
    if (source && !TextOf(source->materialName).empty()) return;
    // The finish is asked first because Build has already made the material with the known shader;
    // asking the material would hide that an older one was meant.
    std::string shader = source ? source->CalculatedShader() : material.Shader();
    if (ContainsIgnoringCase(material.name, "mirror") && !Contains(material.name, "MirrorReflection"))
        shader = "Legacy Shaders/Reflective/Parallax Diffuse";
    const std::string known(MaterialData::KnownShader(shader));
    // A shader that is known as it stands ends it here, so "glass" in the name alone doesn't make
    // a material transparent.
    if (known == shader) return;
    material.SetShader(known);
    if (ContainsIgnoringCase(shader, "reflective")) {
        material.SetFloat("_Glossiness", 1);
        material.SetMainColor({.5f, .5f, .5f});
        material.SetColor("_SpecColor", {.65f, .65f, .65f});
    }
    // May follow the branch above: a reflective shader on a material named "glass" ends with a
    // gloss of .7, not 1.
    if (!ContainsIgnoringCase(shader, "standard") &&
        (ContainsIgnoringCase(shader, "transparent") || ContainsIgnoringCase(material.name, "glass"))) {
        material.SetFloat("_Glossiness", .7f);
        material.SetBlendMode(Material::Blend::Transparent);
    }
}

void MaterialUtils::SetWallMaterial(SceneObject& face, const Ref<MaterialData>& finish, const Adjust& adjust) {
    auto* renderer = face.Get<MeshRenderer>();
    // `isWall` is part of the key, so a wall never shares its material, and with it its gloss,
    // with other things of the same finish.
    if (renderer && finish) renderer->SetSharedMaterial(Create(finish, {.isWall = true}, nullptr, adjust));
}

const Ref<MaterialData>& MaterialUtils::White() {
    static auto* white = new Ref<MaterialData>(Make<MaterialData>(Color()));
    return *white;
}

void MaterialUtils::SetMaterial(SceneObject& object, const Ref<MaterialData>& finish, const Ref<Bundle>& assets,
                                const Adjust& adjust) {
    auto* renderer = object.Get<MeshRenderer>();
    if (renderer && finish) renderer->SetSharedMaterial(CreateMaterial(finish, assets, adjust));
}

std::string MaterialUtils::GetShadowName(const FurnitureVariationInfo& variation) {
    // The variation must have its item; the caller below checks that first.
    const FurnitureInfo& item = *variation.item;
    return (item.entity ? item.entity->id : item.id) + "_shadow";
}

void MaterialUtils::SetMaterial(SceneObject& object, const Furniture& item, const Ref<Bundle>& assets,
                                const Adjust& adjust) {
    const auto* variation = item.Info();
    const std::string shadow = variation && variation->item ? MaterialUtils::GetShadowName(*variation) : "";
    const bool isWhole = item.Material() && !item.Material()->IsEmpty();
    const auto slots = variation ? variation->MaterialInfo().Materials() : VariationMaterialInfo::MaterialMap();
    if (!isWhole && slots.IsEmpty()) return;

    const float textureScale = TextureScaleOf(variation, assets);
    std::vector<std::string> known;
    for (MeshRenderer* renderer : object.GetAllBelow<MeshRenderer>(false)) {
        if (renderer->Owner().Name() == shadow) continue;
        auto materials = renderer->SharedMaterials();
        for (Ref<Material>& material : materials) {
            if (!material) continue;
            // Read from what the renderer wears now, which may be a material made here earlier.
            Slot slot = Slot::Of(*material);
            slot.textureScale = textureScale;
            const auto chosen = std::find_if(slots.begin(), slots.end(), [&](const auto& entry) {
                return EqualIgnoringCase(entry.first, slot.name);
            });
            // Kept as the finish map spells it, because the check at the end compares exactly
            // while this search ignores case.
            if (chosen != slots.end()) known.push_back(chosen->first);
            // The slot's own finish goes before that of the whole item. An empty one counts as
            // none, and with neither the material stays as it is.
            const Ref<MaterialData> finish = chosen != slots.end() && chosen->second && !chosen->second->IsEmpty()
                                                 ? chosen->second
                                             : isWhole ? item.Material()
                                                       : nullptr;
            if (finish) material = Create(finish, slot, assets, adjust);
        }
        renderer->SetSharedMaterials(std::move(materials));
    }
    // Reports chosen slots that the model lacks, unless they are known to be renamed or no slot
    // matched at all. Without a variation there are no slots, so it is set wherever the body runs.
    for (const auto& [slot, finish] : slots)
        if (std::find(known.begin(), known.end(), slot) == known.end() && !known.empty() &&
            !Backward::IsRenamedMaterial(slot, variation->item->id.substr(variation->item->id.rfind('/') + 1)))
            ErrorHelper::LogError(Concat("Unable to find material '", slot, "' in ('", Join(known, "', '"), "') for ",
                                         variation->item->id, ". May be the project is old."));
}

bool MaterialUtils::IsPrint(const MaterialData& finish) {
    return Contains(TextOf(finish.texturePath), "/decoration/pictures/");
}

void MaterialUtils::ScaleMaterialByObject(Material& material, const MaterialData& picture, Vec2 surface) {
    if (surface.y == 0 || picture.height == 0 || picture.width == 0) return;
    const float shape = std::abs(surface.x / surface.y), pictureShape = picture.width / picture.height;
    // A picture of 200 by 100 on a square has shapes 2 and 1: the scale is (.5, 1) and the offset
    // (.25, 0), which shows its middle half. On a surface wider than the picture, height is cut
    // instead.
    const Vec2 scale = pictureShape >= shape ? Vec2(shape / pictureShape, 1) : Vec2(1, pictureShape / shape);
    material.SetTextureScale("_MainTex", scale);
    material.SetTextureOffset("_MainTex", (Vec2(1) - scale) * .5f);
}

void MaterialUtils::AdjustLightness(Material& material, float factor) {
    const Color light = material.GetColor("_EmissionColor", {0, 0, 0});
    material.SetColor("_EmissionColor", {light.r * factor, light.g * factor, light.b * factor});
    // Gathers the factors of repeated calls: 2 and then 3 leave 6.
    material.SetFloat("_Brightened", factor * material.GetFloat("_Brightened", 1));
}

std::optional<Color> MaterialUtils::GetAverageColor(const Ref<MaterialData>& finish) {
    if (!finish) return {};
    if (!finish->HasTexture()) return finish->color;
    static auto* known = new std::map<std::string, Color>();
    if (const auto found = known->find(*finish->texturePath); found != known->end()) return found->second;
    // The material is dropped right away, but a fetch that it started still fills the cache, so a
    // later call can find the picture. Until then nothing is remembered for this path.
    const auto texture = CreateMaterial(finish)->MainTexture();
    if (!texture || texture->IsEmpty()) return {};  // it may be on its way
    return (*known)[*finish->texturePath] = TextureUtils::GetTextureAverageColor(texture);
}

}  // namespace app
