#include "app/editor/export/PlanPicture.h"

#include <algorithm>

#include "app/editor/export/PictureStage.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/plan2d/MarkersController.h"
#include "app/editor/plan2d/MeasuringModeController.h"
#include "app/editor/plan2d/RoomLabels.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/scene/PlanDrawing.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/session/PrintSizeCalculator.h"
#include "app/editor/walls/WallController.h"
#include "app/ui/GuiUtils.h"
#include "document/catalog/SpecialVariations.h"

namespace app {

namespace {

using Style = PlanPicture::Style;
using Objects = std::vector<SceneObject*>;

// Lines and texts are as large in a picture as on a screen of so many interface units that shows all of it. On an A4
// page a room's name then has about 9 points; in a large home down to 6.5, so that short measures keep their text.
constexpr Vec2 kSheet{1080, 720}, kFineSheet{1500, 1000};
constexpr float kCoarsestUnit = .01f;  // metres, as long as the fine sheet allows
// How far doors and measures may widen a picture beyond the walls, and what stays free around them; metres.
constexpr float kReach = 2.5f, kMargin = .15f;

constexpr uint32_t kDrawn = Layers::Mask(Layers::Floor2D, Layers::Wall2D, Layers::WireFurniture);

float BorderOf(Style style) {
    if (style == Style::Architectural) return 1.5f;
    return style == Style::Color || style == Style::RealEstate ? 1.2f : 1;
}

bool IsBlackAndWhite(Style style) { return style == Style::RealEstate || style == Style::Architectural; }

// Floors, walls and items each have a model and a drawing.
uint32_t LayersOf(Style style) {
    if (style == Style::Perspective) return Layers::In3D & ~Layers::Mask(Layers::Default, Layers::UI);
    if (style == Style::Ceiling) return Layers::Mask(Layers::Ceiling3D, Layers::CeilingFurniture, Layers::Wall2D);
    return kDrawn | Layers::Mask(Layers::SizeMarkersNew);
}

bool IsLeftOut(const SceneObject& object, const AbstractRoomController& subject, Style style) {
    const auto* controller = object.Get<AbstractController>();
    if (!controller) return IsBlackAndWhite(style) && object.Name() == "Floor2D" && !subject.IsLevel();
    if (controller == controller->ParentLevel()->Blueprint()) return true;
    if (dynamic_cast<const CeilingController*>(controller)) return style != Style::Ceiling && !IsBlackAndWhite(style);
    if (style != Style::Layout) return false;
    const auto* item = dynamic_cast<const DraggableFurnitureController*>(controller);
    // A wall counts as an item, too; its doors and windows belong to it.
    const bool isOfWall =
        dynamic_cast<const WallController*>(item) || dynamic_cast<const OpeningFurnitureController*>(item);
    if (!item || isOfWall || !item->Info()) return false;
    return !item->Info()->IsPrimitive() || !MaterialRegionHelper::IsFloorRegion(item->Item().Info());
}

// A room's walls belong to its level. What hangs on their other side is another room's, but not the doors there.
Objects ObjectsOf(const AbstractRoomController& subject, Style style) {
    Objects objects{&subject.Owner()};
    const bool hasMeasures = style == Style::Architectural || style == Style::AsSeen;
    if (hasMeasures && MarkersController::Instance()) objects.push_back(&MarkersController::Instance()->Owner());
    if (style == Style::AsSeen) std::ranges::copy(MeasuringModeController::Drawn(), std::back_inserter(objects));
    if (subject.IsLevel()) return objects;
    for (const auto& side : subject.WallSides()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face) continue;
        objects.push_back(&face->Owner());
        if (auto* drawn = AbstractController::For<Wall2DController>(&face->ParentWall()->GetWall()))
            objects.push_back(&drawn->Owner());
        if (const WallSideController* other = face->Opposite())
            for (auto* opening : other->Openings().All()) objects.push_back(&opening->Owner());
    }
    return objects;
}

// Until doors that open outwards and all measures are in it.
void Widen(Screenshot::Framing& framing, const Objects& objects, const Rect& bounds) {
    const auto include = [&](Vec3 point) {
        const Vec2 away = glm::abs(Vec2(point.x, point.z) - bounds.Center());
        if (glm::any(glm::greaterThan(away, bounds.Size() / 2.f + kReach))) return;
        framing.width = std::max(framing.width, 2 * (away.x + kMargin));
        framing.height = std::max(framing.height, 2 * (away.y + kMargin));
    };
    for (SceneObject* object : objects) {
        object->ForEach([&](const SceneObject& part) {
            if (const auto* marker = part.Get<DimensionMarker>())
                for (const Vec3 corner : marker->TextCorners()) include(corner);
            if (const auto* symbol = part.Name() == "openingPanel" ? part.Get<Renderer>() : nullptr)
                for (const Vec3 corner : symbol->WorldBounds().Corners()) include(corner);
        });
    }
}

float UnitOn(Vec2 sheet, const Screenshot::Framing& framing) {
    return std::max(framing.width / sheet.x, framing.height / sheet.y);
}

float UnitFor(const Screenshot::Framing& framing) {
    return std::clamp(kCoarsestUnit, UnitOn(kFineSheet, framing), UnitOn(kSheet, framing));
}

// Lines and measures have the size for a picture while it lives: as many metres are an interface unit.
class FittedTo {
public:
    FittedTo(const Screenshot::Framing& framing, float unit)
        : markers_(Screenshot::Aim(framing), unit * framing.scale, framing.height * framing.scale) {
        PlanDrawing::SetUnit(unit);
    }
    ~FittedTo() { PlanDrawing::SetUnit(unitBefore_); }

private:
    float unitBefore_ = PlanDrawing::Unit();
    MarkersController::SeenBy markers_;
};

Pictured Of(const AbstractRoomController& subject, Style style) {
    return {
        .view = IsBlackAndWhite(style) ? EditorHelper::View::RealEstatePlan : EditorHelper::View::Plan,
        .plane = style == Style::Ceiling ? EditorHelper::Plane::Ceiling : EditorHelper::Plane::Floor,
        .room = &subject.GetRoom(),
        .isDesignProject = style == Style::Architectural,
    };
}

Screenshot::Framing FramingFor(const AbstractRoomController& subject, const Rect& bounds, Style style) {
    const bool isCeiling = style == Style::Ceiling;
    const float height = subject.ParentLevel()->GetAltitude() + (isCeiling ? 0 : subject.GetRoom().Height());
    return {
        .center = {bounds.Center().x, height, bounds.Center().y},
        .width = bounds.width,
        .height = bounds.height,
        .normal = isCeiling ? kUp : -kUp,
        .scale = ScreenshotController::GetScale(bounds.Size()),
        .orthographic = style != Style::Perspective,
        .tracedLayers = isCeiling ? Layers::Mask(Layers::CeilingFurniture) : 0,
    };
}

Ref<Texture> Draw(const AbstractRoomController& subject, const Objects& objects, const Screenshot::Framing& framing,
                  float unit, Style style) {
    const FittedTo fitted(framing, unit);
    RoomLabels labels(Layers::Screenshot);
    if (style != Style::Ceiling && style != Style::Perspective) labels.Show(subject);
    return Screenshot::ScreenshotSceneObjects(
        objects, framing, [&](const SceneObject& object) { return IsLeftOut(object, subject, style); },
        LayersOf(style));
}

// ---- Sheets to print ----

constexpr float kLongestSheet = 1.6f;  // times its shorter side
// Where more metres than that are a text's interface unit, texts become smaller, so that the rooms of a large home keep
// their names and areas, and for builders 40 cm of wall their measure. With so many of these units along the shorter
// side texts have 7 points on A3; they are no smaller, however large the screen is.
constexpr float kCoarsestText = .0115f, kCoarsestMeasure = .0083f, kFinestSheet = 1414;

// What two rows of measures and doors that open outwards leave of it, in interface units.
Vec2 FreeOf(Vec2 sheet, Vec2 subject) {
    constexpr float kMeasures = 82, kDoor = 1;  // the latter in metres
    const Vec2 withDoors = sheet * subject / (subject + 2 * kDoor);
    return glm::max(glm::min(sheet - 2 * kMeasures * PrintSizeCalculator::TextEnlargement(), withDoors), 1.f);
}

}  // namespace

Ref<Texture> PlanPicture::Take(const AbstractRoomController& subject, const Rect& bounds, Style style) {
    if (bounds.width < .0001f || bounds.height < .0001f) return nullptr;
    const PictureStage stage(Of(subject, style));
    if (subject.IsLevel() && style != Style::Ceiling && !IsBlackAndWhite(style))
        subject.ParentLevel()->SetIsSelected(true);

    const Objects objects = ObjectsOf(subject, style);
    Screenshot::Framing framing = FramingFor(subject, bounds, style);
    framing.width *= BorderOf(style), framing.height *= BorderOf(style);
    // Twice: in a wider picture the measures stand further out.
    for (int i = 0; i < 2 && BorderOf(style) > 1; i++) {
        const FittedTo measured(framing, UnitFor(framing));
        Widen(framing, objects, bounds);
    }
    // Around a single short wall there are more measures than home.
    framing.scale = std::min(framing.scale, Camera::LargestPicture / std::max(framing.width, framing.height));
    return Draw(subject, objects, framing, UnitFor(framing), style);
}

Ref<Texture> PlanPicture::TakeSheet(const LevelController& level, Style style, bool atScreenSize) {
    const PictureStage stage(Of(level, style));
    Box shape;
    for (const Vec2 corner : level.GetLevel().ShapeOfHome()) shape.Grow({corner, 0});
    const Vec2 size = shape.Size();

    Vec2 sheet = GuiUtils::ScreenSize();
    // A phone's is longer than any paper.
    if (!atScreenSize) sheet = glm::min(sheet, kLongestSheet * std::min(sheet.x, sheet.y));
    if (PrintSizeCalculator::ShouldSwapScreenSides()) std::swap(sheet.x, sheet.y);
    float enlargement = atScreenSize ? 1 : PrintSizeCalculator::GetResolutionCoefficient(Camera::ScreenSize());
    const float text = PrintSizeCalculator::TextEnlargement();
    const auto unitOfSheet = [&] {  // metres
        const Vec2 needed = size / FreeOf(sheet, size);
        return std::max(needed.x, needed.y);
    };
    const auto refine = [&](float finer) {
        if (!atScreenSize) sheet *= finer, enlargement = std::max(enlargement / finer, 1.f);
    };
    // On paper there is room for the short measures that a phone's screen leaves out.
    refine(std::max(kSheet.y / std::min(sheet.x, sheet.y), 1.f));
    const float coarsest = style == Style::Architectural ? kCoarsestMeasure : kCoarsestText;
    refine(std::min(std::max(unitOfSheet() * text / coarsest, 1.f), kFinestSheet * text / std::min(sheet.x, sheet.y)));
    const float unit = unitOfSheet();

    const Vec2 seen = sheet * unit, corner = Vec2(shape.Center()) - seen / 2.f;
    Screenshot::Framing framing = FramingFor(level, {corner.x, corner.y, seen.x, seen.y}, style);
    framing.scale = Device::DpiScale() * enlargement / unit;
    framing.background = PlanLook::Background;
    return Draw(level, ObjectsOf(level, style), framing, unit * text, style);
}

}  // namespace app
