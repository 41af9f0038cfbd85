/*
 * Turns recipes of finishes and items into the XML definitions that the catalog reads, and the
 * same recipes into materials, a scene object and a shadow texture; nothing is saved here, the
 * results are returned. An item's definition and its model both ask FinishIn what a slot wears, so
 * that they agree. LookId likewise gives a look one id wherever it is named. The first look is the
 * base: it lists the slots, and other looks need to name only what differs. Unknown finishes end
 * in a RecipeError.
 */
#include "content/CatalogFiles.h"

#include <algorithm>
#include <pugixml.hpp>
#include <set>
#include <sstream>

#include "content/ColorFamily.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/scene/ContactShadow.h"
#include "engine/scene/Renderers.h"

namespace content {

namespace {

std::string TextOf(const pugi::xml_document& document) {
    std::ostringstream text;
    document.save(text, "  ", pugi::format_indent | pugi::format_no_declaration);
    return text.str();
}

// Nothing is written for an empty value: the catalog reads an empty attribute as one empty tag.
void Set(pugi::xml_node node, const char* name, const std::string& value) {
    if (!value.empty()) node.append_attribute(name) = value.c_str();
}

bool IsColor(std::string_view finish) { return finish.starts_with('#'); }

std::string HexOf(Vec3 color) {
    std::string hex = "#";
    for (int i = 0; i < 3; i++) {
        // Adding .5 rounds to the nearest: .5 gives 127.5 + .5 = 128, written as "80". Clamping
        // first keeps both digits within the sixteen.
        const int byte = int(std::clamp(color[i], 0.f, 1.f) * 255 + .5f);
        hex += "0123456789ABCDEF"[byte / 16], hex += "0123456789ABCDEF"[byte % 16];
    }
    return hex;
}

// "cushion-back" is shown as "Cushion back".
std::string TitleOf(const std::string& slot) { return UpperFirst(Replaced(slot, "-", " ")); }

void AddLayouts(pugi::xml_node root, const ItemRecipe& item, const RecipeBook& recipes) {
    const auto addThree = [](pugi::xml_node to, const char* name, Vec3 value) {
        auto element = to.append_child(name);
        Set(element, "x", ToText(value.x)), Set(element, "y", ToText(value.y)), Set(element, "z", ToText(value.z));
    };
    auto group = root.append_child("Variations");
    // An item that lists no variations gets one layout, under its own id. Each layout repeats all
    // modules; what differs is the look that they wear.
    for (const std::string& id : item.variations.empty() ? std::vector{item.id} : item.variations) {
        // Without a caption, so that a filter for the colour of its fronts lets it pass.
        auto variation = group.append_child("Item");
        Set(variation, "Id", id);
        auto parts = variation.append_child("Module");
        for (const Module& module : item.modules) {
            auto part = parts.append_child("Module");
            Set(part, "name", module.name);
            Set(part, "list", Join(module.tags, ","));
            Set(part, "furnitureId", module.item);
            if (!module.item.empty()) {
                const ItemRecipe& certain = recipes.Find(module);
                // A module wears the look named like the layout if its item has one, else that
                // item's first look: in a layout "white", an item without a "white" look still
                // gets a valid id.
                const bool hasLook = std::ranges::count(certain.looks, id, &Look::id) > 0;
                Set(part, "variationId", hasLook ? id : LookId(certain, 0));
            }
            addThree(part, "Position", module.at);
            if (module.turn != 0) addThree(part, "Rotation", {0, module.turn, 0});
        }
    }
}

// The item's slots in the order that suits a look, for the catalog shows a look by the first: one whose finish no other
// look has, and the one by which most looks can be told apart.
std::vector<std::string> SlotsByDifference(const ItemRecipe& item, size_t look) {
    // The first look has to exist and to name every slot that counts. With seats of red, blue and
    // green and legs of oak, oak and steel, the first look gives seats (alone, 3) and legs (not
    // alone, 2), so seats lead. In the third look both are alone and 3 beats 2. Slots that tie
    // keep the order of the first look, as the sort is stable.
    std::vector<std::string> slots;
    for (const auto& [slot, finish] : item.looks[0].finishes) slots.push_back(slot);
    std::ranges::stable_sort(slots, std::greater(), [&](const std::string& slot) {
        std::vector<std::string> finishes;
        for (size_t each = 0; each < item.looks.size(); each++) finishes.push_back(FinishIn(item, each, slot));
        const bool isAlone = std::ranges::count(finishes, finishes[look]) == 1;
        return std::pair(isAlone, std::set(finishes.begin(), finishes.end()).size());
    });
    return slots;
}

// What it is made of, by the folders of its finishes: "Fabric, wood". Nothing where that doesn't tell of its main part:
// a white wardrobe isn't made of metal.
std::string MaterialsOf(const ItemRecipe& item, const FinishBook& finishes) {
    std::vector<std::string> kinds;
    for (const auto& [slot, name] : item.looks[0].finishes) {
        const FinishRecipe* finish = finishes.Find(name);
        for (const char* kind : {"wood", "metal", "glass", "fabric", "leather", "stone", "wickerwork"})
            if (finish && Contains(finish->folder, kind) && std::ranges::count(kinds, kind) == 0) kinds.push_back(kind);
        // Can only be true after the first slot, which thus counts as the main part. A finish from
        // a "wood" folder followed by paint gives "Wood"; paint first gives nothing.
        if (kinds.empty()) return "";
    }
    return UpperFirst(Join(kinds, ", "));
}

}  // namespace

// ---- Finishes ------------------------------------------------------------------------------------------------------

std::string PathOf(const FinishRecipe& finish) { return Concat("Textures/", finish.folder, "/", finish.id); }

std::string DefinitionOf(const FinishRecipe& finish, const FinishBook& finishes) {
    pugi::xml_document document;
    auto item = document.append_child("Item");
    Set(item, "Id", finish.Option("name", finish.id));
    Set(item, "Caption", finish.caption);
    Set(item, "Tags", finish.Option("tags"));
    if (const FinishRecipe* picture = finishes.PictureOf(finish)) {
        const std::string folder =
            picture->folder == finish.folder ? "" : Concat("Assets/Resources/Textures/", picture->folder, "/");
        // A path from the root counts only when it begins with the folder of this file, so others go up and down again.
        std::string up;
        if (!folder.empty()) {
            // For a finish in "floor/wood" with a picture in "fabric" this gives "../../fabric/":
            // a step up for each part of the finish's folder, then down to the picture's.
            for (size_t i = 0; i < Split(finish.folder, "/").size(); i++) up += "../";
            up += picture->folder + "/";
        }
        Set(item, "Source", Concat(up, picture->id, HasHoles(*picture) ? ".png" : ".jpg"));
        if (picture->Number("depth", 0) > 0) Set(item, "SourceBump", Concat(up, picture->id, "_relief.jpg"));
        Set(item, "Width", ToText(finish.repeat.x));
        Set(item, "Height", ToText(finish.repeat.y));
    }
    // The alpha is added as it is written, so it has to be hex digits: "80" makes "#D8C9AE80".
    // MaterialOf goes by another option, "opacity", which is a number with 1 for opaque.
    if (const std::string color = finish.Option("color"); !color.empty())
        Set(item, "Color", HexOf(ColorOf(color)) + finish.Option("alpha"));
    Set(item, "Material", finish.Option("kind"));
    Set(item, "Mode", finish.Option("mode"));
    // The .15 is also what MaterialOf assumes, so both have to change together.
    Set(item, "Shininess", ToText(finish.Number("gloss", .15f)));
    Set(item, "Collection", finish.Option("collection"));
    Set(item, "NoTiling", finish.Option("whole") == "yes" ? "True" : "");
    Set(item, "Hidden", finish.Option("hidden") == "yes" ? "true" : "");
    return TextOf(document);
}

std::string ColorList(std::string_view lines) {
    pugi::xml_document document;
    auto list = document.append_child("Items");
    for (const std::string& line : Split(lines, "\n", false)) {
        if (line.starts_with("#")) continue;
        const auto words = WordsOf(line);
        if (words.size() != 3) throw RecipeError(Concat("\"", line, "\" should be: family, \"name\", colour"));
        auto color = list.append_child("Item");
        Set(color, "Id", words[1]);
        Set(color, "Caption", words[1]);
        Set(color, "Color", HexOf(ColorOf(words[2])));
        Set(color, "Collection", words[0]);
        Set(color, "Shininess", "0.05");
    }
    return TextOf(document);
}

Ref<Material> MaterialOf(std::string_view name, const FinishBook& finishes, std::string slot) {
    auto material = Make<Material>("StandardDoubleSide");
    material->name = std::move(slot);
    if (IsColor(name)) {
        const Vec3 color = ColorOf(name);
        material->SetMainColor({color.r, color.g, color.b});
        // DefinitionOf writes the same .3 for an item's plain colour, so that model and catalog
        // agree.
        material->SetFloat("_Glossiness", .3f);
        return material;
    }
    const FinishRecipe* finish = finishes.Find(name);
    if (!finish) throw RecipeError(Concat("there is no finish ", name));
    const Vec3 color = ColorOf(finish->Option("color", "#ffffff"));
    const float alpha = finish->Number("opacity", 1);
    material->SetMainColor({color.r, color.g, color.b, alpha});
    // Set before the picture is looked at: for a finish that is see-through and has holes, Cutout
    // is asked for last.
    if (alpha < 1) material->SetBlendMode(Material::Blend::Transparent);
    material->SetFloat("_Glossiness", finish->Number("gloss", .15f));
    material->SetFloat("_Metallic", finish->Number("metal", 0));
    if (const float glow = finish->Number("glow", 0); glow > 0) {
        material->SetColor("_EmissionColor", {color.r * glow, color.g * glow, color.b * glow});
        material->SetKeyword("_EMISSION", true);
    }
    if (const FinishRecipe* picture = finishes.PictureOf(*finish)) {
        const auto show = [&](const char* property, const std::string& path) {
            auto texture = Make<Texture>();
            texture->name = path;
            material->SetTexture(property, texture);
            // The smaller the repeat, the more often the picture is shown: 50 by 25 gives a scale
            // of 2 by 4.
            material->SetTextureScale(property, Vec2(100) / finish->repeat);
        };
        show("_MainTex", PathOf(*picture));
        if (HasHoles(*picture)) material->SetBlendMode(Material::Blend::Cutout);
        if (picture->Number("depth", 0) > 0)
            show("_BumpMap", PathOf(*picture) + "_relief"), material->SetKeyword("_NORMALMAP", true);
    }
    return material;
}

// ---- Items ---------------------------------------------------------------------------------------------------------

std::string FolderOf(const ItemRecipe& item) { return Concat("Models/", item.group, "/", item.Folder()); }

std::string LookId(const ItemRecipe& item, size_t look) {
    if (look < item.looks.size() && !item.looks[look].id.empty()) return item.looks[look].id;
    // Numbers count from 1, so the second look of "701" is "701-2". A look without an id of its
    // own is called by its place, and its id changes when another look is put in before it.
    return look == 0 ? item.id : Concat(item.id, "-", look + 1);
}

std::string FinishIn(const ItemRecipe& item, size_t look, const std::string& slot) {
    // The look itself is asked first, then the first look. If look 0 has oak legs and a red seat
    // and look 1 only a blue seat, the legs of look 1 are oak.
    for (const size_t wearer : {look, size_t(0)})
        if (const std::string* finish = wearer < item.looks.size() ? item.looks[wearer].finishes.Find(slot) : nullptr)
            return *finish;
    if (item.looks.empty() && item.attributes.contains("Model")) return "plaster";  // only for its picture
    throw RecipeError(Concat("item ", item.id, ": its first look has no finish for ", slot));
}

std::string DefinitionOf(const ItemRecipe& item, const std::map<std::string, Shape>& slots, const RecipeBook& recipes,
                         const FinishBook& finishes) {
    pugi::xml_document document;
    auto root = document.append_child("Item");
    Set(root, "Tags", Join(item.tags, ","));
    Set(root, "Caption", item.caption);
    if (!item.words.empty()) Set(root, "Words", Join(item.words, " "));  // to be found by
    // A model given as an attribute is written by the loop over the attributes below, and an item
    // put together from modules names no file here.
    const bool hasModel = !item.attributes.contains("Model") && item.modules.empty();
    if (hasModel) Set(root, "Model", Concat("Model/", recipes.OwnsModel(item) ? item.id : item.folder, ".glb"));
    Set(root, "Width", ToText(item.size.x));
    // A Height among the attributes takes the place of the size's; pugixml would append a second
    // attribute of that name.
    if (!item.attributes.contains("Height")) Set(root, "Height", ToText(item.size.y));
    Set(root, "Depth", ToText(item.size.z));
    for (const auto& [name, value] : item.attributes) Set(root, name.c_str(), value);
    if (!item.modules.empty()) AddLayouts(root, item, recipes);
    // The rest reads the first look, so an item without looks has to end here.
    if (item.looks.empty()) return TextOf(document);
    Set(root, "DescriptionMaterials", MaterialsOf(item, finishes));

    // A finish beginning with # is written out as a colour; any other has to be in the book, so a
    // misspelt name stops the definition instead of reaching the catalog.
    const auto add = [&](pugi::xml_node to, const std::string& slot, const std::string& finish) {
        auto material = to.append_child("Item");
        Set(material, "For", slot);
        if (IsColor(finish)) Set(material, "Color", HexOf(ColorOf(finish))), Set(material, "Shininess", "0.3");
        else if (finishes.Find(finish)) Set(material, "Texture", finish);
        else throw RecipeError(Concat("item ", item.id, ": there is no finish ", finish));
    };
    const std::string largest = LargestSlot(slots);
    auto group = root.append_child("Variations");
    for (size_t look = 0; look < item.looks.size(); look++) {
        auto variation = group.append_child("Item");
        Set(variation, "Id", LookId(item, look));
        Set(variation, "Caption", item.looks[look].caption);
        // Parts with colours are only put together with others of the same look.
        if (item.IsColoredPart() || !item.group.ends_with(".parts"))
            Set(variation, "Colors", ColorFamilyOf(FinishIn(item, look, largest), finishes));
        for (const std::string& slot : SlotsByDifference(item, look)) add(variation, slot, FinishIn(item, look, slot));
    }
    // A group for each slot names the part that a person may recolour, the main one first, and gives its ordinary
    // finish. The looks stand before them: the catalog takes the first group with captions for the item's own.
    for (const auto& [slot, finish] : item.looks[0].finishes) {
        auto part = root.append_child("Variations");
        Set(part, "Caption", TitleOf(slot));
        Set(part, "For", slot);
        add(part, slot, finish);
        // The group already says which slot it is for, so the mark that `add` puts on the item is
        // taken off again. That item is the group's first child, for the caption and the mark are
        // attributes, not nodes.
        part.first_child().remove_attribute("For");
    }
    return TextOf(document);
}

Ref<SceneObject> ModelOf(const ItemRecipe& item, const std::map<std::string, Shape>& slots, const FinishBook& finishes,
                         size_t look) {
    auto root = SceneObject::Create(item.id);
    for (const auto& [slot, shape] : slots) {
        // Part, mesh and material all bear the slot's name, the same that the definition writes as
        // "For".
        auto part = SceneObject::Create(slot, root.Get());
        auto mesh = ToMesh(shape);
        mesh->name = slot;
        part->Add<MeshRenderer>(mesh, MaterialOf(FinishIn(item, look, slot), finishes, slot));
    }
    return root;
}

Ref<Texture> ContactShadow(const std::map<std::string, Shape>& slots) {
    // Triangles are unrolled into plain corners, three for each, over all slots: a point that two
    // triangles share comes twice.
    std::vector<Vec3> corners;
    for (const auto& [slot, shape] : slots)
        for (const uint32_t corner : shape.triangles) corners.push_back(shape.points[corner]);
    // Needs its namespace: without it the name would mean the function that stands here.
    return engine::ContactShadow(corners);
}

}  // namespace content
