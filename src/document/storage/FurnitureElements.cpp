// The stored form of placed objects: furniture, openings, plinths, plan pictures, walls and their faces.

#include <sstream>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/Blueprint.h"
#include "document/model/LightData.h"
#include "document/model/ModelServices.h"
#include "document/model/Wall.h"
#include "document/storage/Backward.h"
#include "document/storage/Elements.h"
#include "engine/base/Log.h"

namespace document {

using elements::ReadItems;
using elements::ReadPart;

namespace {

// A wall, an opening and a plinth are each made from their own kind of catalog item. Others would ask of them what
// only a piece of furniture can do.
bool Suits(const Furniture& placed, const SerializableObjectBase& info) {
    const auto* variation = dynamic_cast<const FurnitureVariationInfo*>(&info);
    // An info of another kind, or a variation without an item, says nothing about its kind and is
    // accepted.
    if (!variation || !variation->item) return true;
    const FurnitureInfo& item = *variation->item;
    // Tests the object's actual type, so a plain piece of furniture, a curtain or a plan picture
    // falls through to the last line and takes any item.
    if (dynamic_cast<const Wall*>(&placed)) return item.IsWall();
    if (dynamic_cast<const Opening*>(&placed)) return item.IsOpening();
    if (dynamic_cast<const Plinth*>(&placed)) return item.IsPlinthOrCeilingMolding();
    return true;
}

}  // namespace

// ---- Furniture ----

bool elements::ReadInfo(Furniture& furniture, pugi::xml_node info) {
    // There are two ways to fail: the catalog has no variation, or it has one of the wrong kind.
    // Only the second is logged here, but both end below, where the element is kept as text.
    if (const auto variation = ModelServices::Instance().readVariation(info)) {
        if (Suits(furniture, *variation)) {
            furniture.SetInfo(variation);
            return true;
        }
        Log::Warning(Concat("No item for <", info.parent().name(), ">: ", info.attribute("FurnitureId").value()));
    }
    // Furniture::SerializeInner writes this text back as it stands, so an item the catalog doesn't
    // know survives loading and saving.
    std::ostringstream xml;
    info.print(xml, "", pugi::format_raw);
    furniture.SetUnknownInfo(xml.str());
    return false;
}

void Furniture::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Depth", Depth());
    SerializeProperty(writer, "Height", Height());
    SerializeProperty(writer, "Width", Width());
    SerializeProperty(writer, "Rotation", Rotation());
    SerializeProperty(writer, "Tilt", Tilt());
    SerializeProperty(writer, "PlaneOffset", PlaneOffset());
    SerializeProperty(writer, "Material", Material());
    SerializeProperty(writer, "Light", Light());
    SerializeProperty(writer, "Position", Position());
    SerializeProperty(writer, "Scale", Scale());
    // A known item is written anew from its info, an unknown one from the text that ReadInfo kept.
    // With neither, the element gets no Info, and reading it again makes Furniture::Deserialize
    // answer false.
    if (const auto* info = Info<SerializableObjectBase>()) info->Serialize(writer, "Info");
    else if (UnknownInfo()) writer.Raw(*UnknownInfo());
    else ErrorHelper::LogError("Furniture Info is null, type:" + ClassName(*this));
}

// All values are read before it turns out that the item has no "Info"; a wall and a plan picture can do without.
bool Furniture::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    SetMaterial(ReadPart<MaterialData>(node, "Material"));
    SetLight(ReadPart<LightData>(node, "Light"));
    SetDepth(DeserializeProperty(node, "Depth", 0.f));
    SetHeight(DeserializeProperty(node, "Height", 0.f));
    SetWidth(DeserializeProperty(node, "Width", 0.f));
    SetRotation(DeserializeProperty(node, "Rotation", 0.f));
    SetTilt(DeserializeProperty(node, "Tilt", 0.f));
    SetPlaneOffset(DeserializeProperty(node, "PlaneOffset", 0.f));
    SetPosition(DeserializeProperty(node.child("Position"), "", Point()));
    // A missing scale means 1 on each axis, so the object keeps its size.
    SetScale(DeserializeProperty(node, "Scale", Vec3(1)));

    const auto info = elements::Child(node, "Info");
    // ReadPart and ReadItems drop an object that answers false. Wall ignores the answer, and
    // Blueprint turns to Backward::FixBlueprint.
    if (!info) return false;
    if (elements::ReadInfo(*this, info)) {
        // Two steps up from an item in a list is the surface that holds it: for Floor,
        // FurnitureCollection, Furniture that is "Floor", and for an item on a wall it is the name
        // of the face, such as "Front".
        const std::string_view surface = node.parent().parent().name();
        Guarded("Bringing an older item up to date", [&] { Backward::FixFurniture(*this, surface == "Floor"); });
    }
    // Also true when the catalog lacks the item, since a false would make the caller throw the
    // object away along with the text kept for it.
    return true;
}

// ---- Openings, plinths, plan pictures ----

void Opening::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "OpenOutside", openOutside_);
    SerializeProperty(writer, "LockedLeft", lockedLeft_);
    SerializeProperty(writer, "LockedRight", lockedRight_);
    SerializeProperty(writer, "Locked", locked_);
    Furniture::SerializeInner(writer);
    SerializeProperty(writer, "Curtain", Curtain());
    SerializeProperty(writer, "View", View());
    SerializeProperty(writer, "SlopesMaterial", SlopesMaterial());
}

// There is no check for a null node up front: the reads then give their defaults, and
// Furniture::Deserialize answers false at the end. Its answer is the opening's own, so an opening
// without an Info is dropped.
bool Opening::Deserialize(pugi::xml_node node) {
    SetCurtain(ReadPart<Furniture>(node, "Curtain"));
    SetOpenOutside(DeserializeProperty(node, "OpenOutside", false));
    SetLockedLeft(DeserializeProperty(node, "LockedLeft", false));
    SetLockedRight(DeserializeProperty(node, "LockedRight", false));
    SetView(ReadPart<MaterialData>(node, "View"));
    SetSlopesMaterial(ReadPart<MaterialData>(node, "SlopesMaterial"));
    // Before openings could be locked, a resized one kept its size.
    const bool isResized = !VectorUtils::Equal(DeserializeProperty(node, "Scale", Vec3(1)), Vec3(1));
    // The guess serves only as the default. A scale of 1.2, 1, 1 without a Locked value gives a
    // locked opening, while a stored false stays false.
    SetLocked(DeserializeProperty(node, "Locked", isResized));
    return Furniture::Deserialize(node);
}

void Plinth::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "IsHidden", isHidden_);
    Furniture::SerializeInner(writer);
}

// Its own value is set first, and the shared part decides whether the plinth can be read.
bool Plinth::Deserialize(pugi::xml_node node) {
    SetIsHidden(DeserializeProperty(node, "IsHidden", false));
    return Furniture::Deserialize(node);
}

void Blueprint::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Visible", visible_);
    SerializeProperty(writer, "SizeStructureInitialized", sizeStructureInitialized_);
    Furniture::SerializeInner(writer);
    SerializeProperty(writer, "SizeSegmentStart", sizeSegmentStart_);
    SerializeProperty(writer, "SizeSegmentEnd", sizeSegmentEnd_);
    SerializeProperty(writer, "SizeSegmentRotation", sizeSegmentRotation_);
}

bool Blueprint::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    SetVisible(DeserializeProperty(node, "Visible", true));
    SetSizeStructureInitialized(DeserializeProperty(node, "SizeStructureInitialized", false));
    SetSizeSegmentStart(DeserializeProperty(node, "SizeSegmentStart", Vec3(0)));
    SetSizeSegmentEnd(DeserializeProperty(node, "SizeSegmentEnd", Vec3(0)));
    SetSizeSegmentRotation(DeserializeProperty(node, "SizeSegmentRotation", Vec3(0)));
    // A plan picture without an Info is completed from its element instead of being dropped. The
    // base class has already set the shared values by then, so the fix works on top of them.
    if (!Furniture::Deserialize(node)) Backward::FixBlueprint(*this, node);
    // Whatever colour was stored, the picture gets the default one. This has to follow the reading
    // of the material, and there may be none.
    if (Material()) Material()->color = Color();
    return true;
}

// ---- Walls ----

void Wall::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "LockedSize", locked_);
    Furniture::SerializeInner(writer);
    // The wall's own values stand in an inner element, apart from those it shares with furniture.
    // Deserialize looks for the same lower-case name.
    writer.Begin("wall");
    SerializeProperty(writer, "IsHidden", isHidden_);
    SerializeProperty(writer, "IsTypedStep", isTypedStep_, true);
    SerializeProperty(writer, "SeamAtStart", hasSeamAtStart_, true);
    SerializeProperty(writer, "SeamAtEnd", hasSeamAtEnd_, true);
    SerializeProperty(writer, "OffPictureX", offPicture_.x, true);
    SerializeProperty(writer, "OffPictureY", offPicture_.y, true);
    // Width, position and rotation lose a little each time the ends are computed from them: enough, in the end, to part
    // walls that meet. So the ends are stored too, exactly.
    writer.Attribute("StartX", ToText(start_.x));
    writer.Attribute("StartY", ToText(start_.y));
    writer.Attribute("EndX", ToText(end_.x));
    writer.Attribute("EndY", ToText(end_.y));
    writer.End();
    SerializeProperty(writer, "Front", Front());
    SerializeProperty(writer, "Back", Back());
    SerializeProperty(writer, "Left", Left());
    SerializeProperty(writer, "Right", Right());
}

bool Wall::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    SetLocked(DeserializeProperty(node, "LockedSize", false));
    // If the element is missing, this is a null node, and each value read from it below takes its
    // default.
    const auto own = node.child("wall");
    SetIsHidden(DeserializeProperty(own, "IsHidden", false));
    SetIsTypedStep(DeserializeProperty(own, "IsTypedStep", false));
    SetSeamAtStart(DeserializeProperty(own, "SeamAtStart", false));
    SetSeamAtEnd(DeserializeProperty(own, "SeamAtEnd", false));
    SetOffPicture({DeserializeProperty(own, "OffPictureX", 0.f), DeserializeProperty(own, "OffPictureY", 0.f)});
    // A wall is never left without a face: where none can be read, a new one is logged and put in
    // its place, so the four setters below don't get null.
    const auto face = [&](const char* name) {
        const auto read = ReadPart<WallSide>(node, name, Bare());
        if (!read) elements::LogMissing(node, name);
        return read ? read : Make<WallSide>();
    };
    SetFront(face("Front"));
    SetBack(face("Back"));
    SetLeft(face("Left"));
    SetRight(face("Right"));
    // The answer is ignored on purpose, as a wall may lack an Info. It has to run before the ends
    // are compared, because Start() and End() follow from the width, position and rotation set
    // here.
    Furniture::Deserialize(node);

    // NaN marks an end that wasn't stored: the distance becomes NaN too, the comparison fails, and
    // the computed ends stand. If a stored start lies 0.0004 from the computed one, and the end is
    // as close, the exact pair is taken; if either is off by 0.5, both are left.
    const Vec2 start{DeserializeProperty(own, "StartX", NAN), DeserializeProperty(own, "StartY", NAN)};
    const Vec2 end{DeserializeProperty(own, "EndX", NAN), DeserializeProperty(own, "EndY", NAN)};
    // Another client may have moved the wall and kept what it doesn't know.
    if (glm::distance(start, Start()) < 0.001f && glm::distance(end, End()) < 0.001f) SetStartEnd(start, end);
    // Comes last, when the faces and whichever ends were chosen are in place.
    UpdateWallSize();
    return true;
}

void WallSide::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Thickness", thickness_);
    SerializeProperty(writer, "Height", height_);
    SerializeProperty(writer, "TypedLength", typedLength_, true);
    SerializeProperty(writer, "Material", Material());
    SerializeProperty(writer, "Plinth", Plinth());
    // The odd spelling is part of the stored format: WallSide::Deserialize and the table of limits
    // use it too, so changing it here alone would lose the molding.
    SerializeProperty(writer, "CeiliningMolding", CeilingMolding());
    SerializeList(writer, "FurnitureCollection", "Furniture", Furniture());
    SerializeList(writer, "Openings", "Opening", Openings());
    SerializeProperty(writer, "View", View());
}

bool WallSide::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    SetThickness(DeserializeProperty(node, "Thickness", 0.f));
    SetHeight(DeserializeProperty(node, "Height", 0.f));
    SetTypedLength(DeserializeProperty(node, "TypedLength", 0.f));
    SetMaterial(ReadPart<MaterialData>(node, "Material"));
    SetPlinth(ReadPart<class Plinth>(node, "Plinth"));
    // A ceiling molding is an object of the same class as a plinth, told apart by its element's
    // name. Either may be missing, and null is set then.
    SetCeilingMolding(ReadPart<class Plinth>(node, "CeiliningMolding"));
    SetView(ReadPart<MaterialData>(node, "View"));
    ReadItems<class Furniture>(node, "FurnitureCollection", "Furniture", Furniture());
    ReadItems<Opening>(node, "Openings", "Opening", Openings());
    // Runs after the material, furniture and openings have been read, so that it sees the complete
    // face.
    Backward::FixWallSide(*this);
    return true;
}

}  // namespace document
