/*
 * Builds the XML text of a render scene from the building of the open project. ExportAsXml makes
 * one SceneWriter, which walks from the levels to rooms and walls and on to faces and openings,
 * appending nodes to a single pugixml document. Two helpers are shared by the whole walk: seen_ is
 * asked what may be written and what counts as visible, and lights_ is handed to each furniture
 * node. The lights are balanced once the last level is done, then the camera is added and the
 * document is turned into text.
 */
#include "app/editor/export/Export3dsScene.h"

#include "app/editor/export/RenderSceneLights.h"
#include "app/editor/export/RenderSceneNodes.h"
#include "app/editor/export/RenderSceneVisibility.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/Main.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Settings.h"

namespace app {

namespace {

using Nodes = RenderSceneNodes;
using pugi::xml_node;

constexpr Color kGround = Color::Bytes(245, 245, 245), kWallTop = Color::Bytes(150, 150, 150),
                kWhiteOutside = Color::Bytes(204, 204, 204);
// Only decides the log level in debug mode: a longer text is logged as an error, yet still
// returned.
constexpr size_t kLargeScene = 205823;  // characters

// A part that the controller has drawn below itself, while it is there to be seen.
const SceneObject* PartOf(const AbstractController& controller, std::string_view name, bool evenInactive = false) {
    // Looks at direct children only and takes the first match by name. Inactive children are
    // passed over unless `evenInactive` is set, and the null for no match is tested by the
    // callers.
    for (const auto& child : controller.Owner().Children())
        if (child && child->Name() == name && (evenInactive || child->IsActive())) return child.Get();
    return nullptr;
}

// One walk through the scene.
class SceneWriter {
public:
    SceneWriter(const Camera& camera, const Export3dsScene::Options& options)
        : camera_(camera),
          brightness_(options.brightness),
          seen_(camera, options.optimizeScene),
          lights_(options.brightness, options.nightMode) {}

    std::string Write(const BuildingController& building) {
        pugi::xml_document document;
        auto scene = document.append_child("Scene");
        scene.append_attribute("Version") = "3";
        for (auto* level : building.Levels().All<LevelController>())
            if (level->Visible()) WriteLevel(scene, *level);
        // Waits for the last level, since until then furniture nodes are still being created with
        // lights_.
        lights_.BalanceLights();
        // The Brightness attribute appears only if the value differs from the default in Options:
        // 50 leaves it out, 70 is written as 70.
        auto camera = scene.append_child("Camera");
        // The lights have it too, for a renderer that goes by them.
        if (brightness_ != Export3dsScene::Options().brightness) camera.append_attribute("Brightness") = brightness_;
        WriteCamera(camera);
        return Nodes::Text(document);
    }

private:
    void Write(xml_node parent, const Nodes::Thing& thing) { Nodes::CreateFurnitureNode(parent, thing, lights_); }

    // Also used for the side test of the street picture in WriteFace, so both work from the same
    // position, with the origin in place of NaN.
    Vec3 Eye() const { return ErrorHelper::FixNaN(camera_.Owner().Position(), Vec3(0), "camera position is nan"); }

    void WriteCamera(xml_node element) const {
        const Vec3 eye = Eye();
        // At the origin the length would be 0 and the target would coincide with the eye, leaving
        // no direction, so 1 is used. An eye at (3, 0, 4) gets a target 5 ahead of it.
        const float distance = eye == Vec3(0) ? 1 : glm::length(eye);
        Nodes::Append(element, "Fov", Nodes::Text(camera_.HorizontalFieldOfView()));
        Nodes::Append(element, "Position", Nodes::Text(Nodes::TransformXYZ(eye)));
        Nodes::Append(element, "Target",
                      Nodes::Text(Nodes::TransformXYZ(eye + camera_.Owner().Rotation() * Vec3(0, 0, distance))));
        // From straight above, only this tells how it is turned.
        Nodes::Append(element, "Up", Nodes::Text(Nodes::TransformXYZ(camera_.Owner().Up())));
    }

    void WriteLevel(xml_node scene, LevelController& level) {
        seen_.FixMirrorReflections(level);
        // Has to be asked before this level's own element is appended. The first level written
        // finds no sibling and so gets the ground; later ones don't.
        const bool isLowest = !scene.child("Level");
        auto element = scene.append_child("Level");
        if (isLowest) {
            const auto ground = element.append_child("Floor");
            Nodes::AppendMeshInfo(ground, level.Floor()->FrontSide(), true);
            Nodes::AppendMaterialInfo(ground, Make<MaterialData>(kGround).Get());
        }
        // The level itself serves as a room here, so the loop that writes room furniture also
        // writes what stands on the level's own floor.
        WriteFloorItems(element, level, true);
        for (auto* room : level.Rooms().All<AbstractRoomController>()) {
            // A floor that is left out takes its furniture with it, since WriteFloor writes both.
            // The Ceiling element is written for each room and only flagged when it isn't visible.
            if (seen_.CanRender(room->Floor())) WriteFloor(element.append_child("Floor"), *room);
            WriteCeiling(element.append_child("Ceiling"), *room);
        }
        const auto walls = element.append_child("Walls");
        for (auto* wall : level.Walls().All<WallController>()) WriteWall(walls, *wall);
    }

    // CanRender decides whether an item is written at all. The visible flag needs both the item
    // and the floor below it, so things on an invisible floor are written as invisible.
    void WriteFloorItems(xml_node parent, AbstractRoomController& room, bool isFloorVisible) {
        for (auto* item : room.Floor()->Furniture().All())
            if (seen_.CanRender(item))
                Write(parent, {"Furniture", item, isFloorVisible && seen_.IsVisible(item), &room});
    }

    void WriteFloor(xml_node element, AbstractRoomController& room) {
        const bool isVisible = seen_.IsVisible(room.Floor());
        WriteFloorItems(element, room, isVisible);
        Nodes::AppendMeshInfo(element, room.Floor()->FrontSide(), isVisible);
        Nodes::AppendMaterialInfo(element, room.Floor()->Plain().Material().Get());
    }

    void WriteCeiling(xml_node element, AbstractRoomController& room) {
        CeilingController* ceiling = room.Ceiling();
        const bool isVisible = seen_.IsVisible(ceiling);
        Write(element, {"CeilingObject", ceiling, isVisible, &room});
        // An invisible ceiling makes the items on it invisible too, but they are still written as
        // long as CanRender accepts them.
        for (auto* item : ceiling->Furniture().All())
            if (seen_.CanRender(item)) Write(element, {"Furniture", item, isVisible && item->Visible(), &room});
        Nodes::AppendMeshInfo(element, &ceiling->Owner(), isVisible);
        Nodes::AppendMaterialInfo(element, ceiling->Plain().Material().Get());
    }

    void WriteWall(xml_node walls, WallController& wall) {
        const bool isHidden = wall.GetWall().IsHidden();
        // A hidden wall is still written if it belongs to the exterior contour. One without a
        // front is skipped, as the centre below is taken from the front.
        if ((isHidden && !wall.IsWallInExteriorContour()) || !wall.Front()) return;
        const Vec3 center = wall.Front()->Center3();
        // The top needs both the wall and the part itself to be visible. A full-height wall gets
        // the plain kWallTop colour there, a lower one its own top material.
        if (const auto* top = PartOf(wall, "topSide"); top && seen_.IsVisible(&wall) && seen_.IsVisible(*top))
            Write(walls, {.controller = &wall,
                          .part = top,
                          .material = wall.IsFullHeight() ? Make<MaterialData>(kWallTop) : wall.GetTopSideMaterial(),
                          .withMesh = true,
                          .meshCenter = center});

        // The first face that has a molding supplies the material for the frames below; without
        // one, or without a material on it, no frames are written.
        const Plinth* molding = nullptr;
        for (const auto& face : wall.Sides()) {
            if (!face) continue;
            const auto element = walls.append_child("Wall");
            WriteFace(element, *face);
            // The element had to exist before WriteFace could fill it, so it is taken out again if
            // nothing was put in and no empty Wall stays behind.
            if (!element.first_child()) walls.remove_child(element);
            if (!molding) molding = face->Side().CeilingMolding().Get();
        }
        // A hidden wall of the exterior contour gets this far with its faces written, but it has
        // no frames.
        if (isHidden || !molding || !molding->Material() || !seen_.CanRender(&wall)) return;
        for (const char* name : {"frameBottom", "frameTop"})
            if (const auto* frame = PartOf(wall, name, true); frame && seen_.CanRender(*frame))
                Nodes::CreateMeshFrameNode(walls, *frame, molding->Material().Get(), center);
    }

    void WriteFace(xml_node element, WallSideController& face) {
        const WallSide& side = face.Side();
        const AbstractRoomController* room = face.ParentRoom();
        // The two answers are used separately: isWritten governs the face's own nodes and its
        // openings, isVisible is the flag they carry. Furniture on the face can be written without
        // the face, if it is visible itself.
        const bool isVisible = seen_.IsVisible(&face), isWritten = seen_.CanRender(&face);
        if (isWritten) Write(element, {"WallObject", &face, isVisible, room, face.FrontSide()});

        for (auto* item : face.Furniture().All<DraggableFurnitureController>()) {
            if (!seen_.CanRender(item)) continue;
            const bool isItemVisible = seen_.IsVisible(item);
            // An item without info is treated as ordinary furniture. A wall panel is written as a
            // bare mesh instead, and only while it is visible and its "panel" part is active.
            if (!item->Item().Info() || !item->Item().Info()->IsWallPanel()) {
                if (isItemVisible || isWritten) Write(element, {"Furniture", item, isItemVisible, room});
            } else if (const auto* panel = PartOf(*item, "panel"); panel && isItemVisible) {
                const auto& slots = item->Item().Info()->MaterialInfo().Materials();
                // Takes the first material slot, or none if the panel has no slots. The centre
                // lies at half the scaled height: a height of 2 with a scale of 1.5 gives 2 * 1.5
                // / 2 = 1.5.
                Nodes::CreateMeshFrameNode(element, *panel, slots.IsEmpty() ? nullptr : slots.begin()->second.Get(),
                                           {0, item->Item().Height() * item->DomainScale().y / 2, 0});
            }
        }
        // Unlike furniture, an opening depends on its face: if the face isn't written, neither are
        // its openings.
        for (auto* opening : face.Openings().All<OpeningFurnitureController>())
            if (isWritten && seen_.IsVisible(opening)) WriteOpening(element, *opening, isVisible);

        // The picture is found even while it is inactive. It is flagged visible only if the eye is
        // on the positive side of the face's plane; a distance of exactly 0 doesn't count.
        if (const auto* street = PartOf(face, "WallSideView", true); street && isVisible && side.View())
            WriteView(element, *street, Nodes::CreateCenteredWindowViewMaterialData(*side.View(), *street),
                      face.Plane().DistanceTo(Eye()) > 0);
        // Both strips are written as furniture, with their own scene object as the part and their
        // own material. The flag is a plain true because invisible strips have been skipped by
        // then.
        for (const auto& plinth : {side.Plinth(), side.CeilingMolding()}) {
            auto* strip = AbstractController::For<AbstractController>(plinth.Get());
            if (strip && strip->Owner().IsActive() && seen_.IsVisible(strip))
                Write(element, {"Furniture", strip, true, room, &strip->Owner(), plinth->Material(), true});
        }

        // From here on it is the mesh and finish of the face itself. Returning earlier would lose
        // the visible things that hang on a face that isn't written.
        if (!isWritten) return;
        Nodes::AppendMeshInfo(element, face.FrontSide(), isVisible, face.Center3());
        if (!side.Material()) return;
        const auto finish = Nodes::CreateQuadMaterialData(*side.Material(), {side.Length(), side.Height()});
        // On an external side a finish captioned "White" gets the greyer kWhiteOutside, 204 of
        // 255. The caption must match exactly; other finishes keep their colour.
        if (face.IsExternalWallSide() && finish->caption == "White") finish->color = kWhiteOutside;
        Nodes::AppendMaterialInfo(element, finish.Get());
    }

    // The caller has already checked that the opening is visible, so `isVisible` speaks for the
    // face it sits in.
    void WriteOpening(xml_node element, OpeningFurnitureController& opening, bool isVisible) {
        const WallSideController& face = *opening.ParentWallSide();
        const Opening& hole = opening.GetOpening();
        Write(element, {"Opening", &opening, isVisible, face.ParentRoom()});
        if (auto* curtain = opening.Curtain())
            Write(element, {"Furniture", curtain, isVisible && seen_.IsVisible(curtain), face.ParentRoom()});
        // Each mesh of a niche is written separately, in the material of the hole or, if it has
        // none, in that of the surrounding face.
        if (opening.Info() && opening.Info()->IsNiche() && opening.Asset())
            for (const auto* part : opening.Asset()->GetAllBelow<MeshRenderer>(false))
                Nodes::CreateMeshFrameNode(element, part->Owner(),
                                           (hole.Material() ? hole.Material() : face.Side().Material()).Get(),
                                           part->Owner().Position());
        if (const auto* reveal = PartOf(opening, "reveal"))
            Nodes::CreateMeshFrameNode(element, *reveal, face.RevealFinish(hole).Get(), reveal->Position());
        // An opening without a view of its own gets the default window picture. It is flagged
        // visible even if the face isn't.
        if (const auto* view = PartOf(opening, "OpeningView"))
            WriteView(element, *view,
                      hole.View() ? Nodes::CreateCenteredWindowViewMaterialData(*hole.View(), *view)
                                  : OpeningFurnitureController::WindowViewDefaultMaterial(),
                      true);
    }

    // A picture belongs to no controller and no room, so both are null and the mesh comes from
    // `picture` alone.
    void WriteView(xml_node element, const SceneObject& picture, Ref<MaterialData> material, bool isVisible) {
        Write(element, {"WindowView", nullptr, isVisible, nullptr, &picture, std::move(material), true});
    }

    // Held by reference, so the camera must outlive the writer, which lasts for a single
    // expression in ExportAsXml.
    const Camera& camera_;
    const int brightness_;
    RenderSceneVisibility seen_;
    RenderSceneLights lights_;
};

}  // namespace

// An empty result stands only for a missing session or building. Exceptions from the walk pass
// through to the caller, and RunRenderSnapshot catches those derived from std::exception.
std::optional<std::string> Export3dsScene::ExportAsXml(const ProjectController* session, const Options& options) {
    if (!session || !session->building) {
        ErrorHelper::LogError("ExportAsXml - projectController is null");
        return {};
    }
    std::string text = SceneWriter(Main::MainCamera(), options).Write(*session->building);
    if (Settings::IsDebug()) {
        // Whole kilobytes, rounded down: 205823 characters are reported as 200Kb.
        const std::string size = Concat("Scene.xml size is ", text.size() / 1024, "Kb");
        text.size() > kLargeScene ? Log::Error(size) : Log::Info(size);
    }
    return text;
}

}  // namespace app
