/*
 * Brings values read from older documents up to today's form: picture paths, material colour and
 * shine, wall faces and plan pictures. Each repair changes the given element in place, and most
 * test for the outdated value first, so that what is already current stays as it is. The plan
 * picture is the exception: its scale is divided without such a test, so it may be repaired only
 * once.
 */
#include "document/storage/Backward.h"

#include "document/model/Blueprint.h"
#include "document/model/MaterialData.h"
#include "document/model/Project.h"
#include "document/model/WallSide.h"
#include "document/storage/Elements.h"
#include "engine/base/Text.h"

namespace document {

void Backward::FixMaterialData(MaterialData& material) {
    material.shininess = std::max(material.shininess, 0.f);
    if (material.HasTexture()) {
        std::string path = Replaced(*material.texturePath, "\\", "/");
        if (path == "Textures/decoration/Magazine") path += "/vibe.jpg";
        // Only a picture directly in that folder moves. One already in "open" fails the test, so a
        // second run changes nothing.
        if (path.substr(0, path.rfind('/')).ends_with("decoration/books"))
            path = Replaced(path, "decoration/books/", "decoration/books/open/");
        material.texturePath = Replaced(path, "furniture/countertop/", "floor/tile/");
    }
}

void Backward::FixDefaultColor(MaterialData& material, pugi::xml_node node) {
    if (material.color != MaterialData::DefaultMaterialColor()) return;
    // A missing Revision counts as 1, so such a project is treated as old. Without a Project root
    // the colour stays.
    const auto project = node.root().child("Project");
    if (project && DeserializeProperty(project, "Revision", 1) < Project::kCurrentRevision) material.color.reset();
}

void Backward::FixWallSide(WallSide& side) {
    if (!side.Plinth()) side.TogglePlinth(false);
    if (!side.CeilingMolding()) side.ToggleMolding(false);
    if (side.Plinth()) FixPlinthMaterial(*side.Plinth());
    if (side.CeilingMolding()) FixPlinthMaterial(*side.CeilingMolding());
}

void Backward::FixPlinthMaterial(Plinth& plinth) {
    const auto& material = plinth.Material();
    if (material && !material->HasTexture() && material->shininess == 1) material->shininess = 0;
}

void Backward::FixBlueprint(Blueprint& blueprint, pugi::xml_node node) {
    if (const auto corner = node.child("Shape").child("Vector2")) {
        // A corner at (3, -2) gives 42 by 28. At a stored scale of 1, divided by 7 below, that
        // shows as 6 by 4: twice the corner's distances.
        const Vec2 point = DeserializeProperty(corner, "", Vec2(0));
        blueprint.SetWidth(std::abs(point.x) * 14);
        blueprint.SetDepth(std::abs(point.y) * 14);
    }
    blueprint.SetScale(blueprint.Scale() / 7.f);
    blueprint.SetHeight(0.01f);
    if (const auto& material = blueprint.Material()) material->SetTiling(material->Tiling() / 7.f);
    pugi::xml_document placeholder;
    placeholder.append_child("Info").append_attribute("FurnitureId") = "-dummyfurniture-";
    elements::ReadInfo(blueprint, placeholder.first_child());
}

}  // namespace document
