#include "app/editor/dimensions/DimensionCommands.h"

#include <cmath>
#include <limits>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"
#include "document/model/ModelSettings.h"

namespace app {

namespace {

WallSideController* ControllerOf(const Ref<WallSide>& side) {
    return AbstractController::For<WallSideController>(side.Get());
}

// None where they differ, or there are no walls.
std::optional<float> CommonThickness(const AbstractRoomController& room) {
    std::optional<float> common;
    for (const auto& side : room.WallSides()) {
        const WallSideController* face = ControllerOf(side);
        if (!face) continue;
        const float thickness = face->GetLength(IChangeLengthController::Depth);
        if (common && std::abs(*common - thickness) > 1e-6f) return {};
        common = common.value_or(thickness);
    }
    return common;
}

// Stops at the first wall that refuses, which says so itself.
bool TrySetThickness(const AbstractRoomController& room, float metres) {
    const auto set = [&](bool onlyOthers) {
        for (const auto& side : room.WallSides())
            if (WallSideController* face = ControllerOf(side);
                face && !(onlyOthers && face->GetLength(IChangeLengthController::Depth) == metres) &&
                !face->SetLength(metres, IChangeLengthController::Depth))
                return false;
        return true;
    };
    return set(false) && set(true);  // a step may have come meanwhile
}

constexpr float kLengths = 40;  // interface units beside a room, for its walls and their lengths

// How far it reaches out of the screen, with those; interface units.
float OutOfSight(const AbstractRoomController* room) {
    if (!room || room->IsDisposed() || !room->Floor()) return INFINITY;
    std::vector<Vec3> outline;
    for (const Vec2 corner : room->Shape()) outline.push_back(room->Floor()->ProjectTo3D(corner));
    if (outline.empty()) return INFINITY;
    const Rect shown = SceneObjectFactory::GetScreenBounds(outline[0], outline);
    const Vec2 beyond = glm::max(-Vec2(shown.x, shown.y), Vec2(shown.Right(), shown.Top()) - Camera::ScreenSize());
    return std::max(std::max(beyond.x, beyond.y) / Device::DpiScale() + kLengths, 0.f);
}

// Of the screen, as far as it goes. Many sizes together may take it from there.
bool IsFilling(float fill) { return fill >= .75f; }

// The room before that wall, also where the outside of the house is selected.
AbstractRoomController* RoomOf(const IChangeLengthController* sized) {
    const auto* face = dynamic_cast<const WallSideController*>(sized);
    const auto* wall = face ? face->ParentWall() : dynamic_cast<const WallController*>(sized);
    if (!wall) return nullptr;
    const WallSideController* faces[] = {face, wall->ActiveRoomSide(), wall->Front(), wall->Back()};
    for (const auto* each : faces)
        if (each && !each->IsExternalWallSide()) return each->ParentRoom();
    return nullptr;
}

}  // namespace

KeptInSight::KeptInSight(AbstractRoomController* room) : isTyped_(room) {
    BaseEditorView* view = BaseEditorView::Current();
    if (!view) return;
    fill_ = view->Fill();
    for (AbstractRoomController* each : {room, BaseEditorView::ViewRoom()}) {
        if (!each) continue;
        // The length before this one may have sent the view on its way to the whole room.
        const float beyond = view->isAnimationInProgress ? 0 : OutOfSight(each);
        // Who has zoomed in wants to see just that.
        if (beyond == 0 || fill_ < 1.01f) rooms_.push_back({each, each->Shape(), beyond});
    }
}

KeptInSight::~KeptInSight() {
    BaseEditorView* view = BaseEditorView::Current();
    // Walls alone are no room yet.
    const auto hasChanged = [](const Seen& each) {
        return each.room && each.room->ParentLevel()->GetLevel().Rooms().Count() > 0 &&
               each.room->Shape() != each.shape;
    };
    if (!view || std::ranges::none_of(rooms_, hasChanged)) return;
    // What was pushed to the side may stay there, and what a hand has drawn near it comes back there.
    const auto isLost = [&](const Seen& each) {
        return OutOfSight(each.room.Get()) > (each.beyond > 0 || !isTyped_ ? each.beyond + kLengths : 0);
    };
    // Who draws in a corner of the plan goes on there after an undo, and who sees other rooms wants to see them.
    const bool wasFitting = isTyped_ ? IsFilling(fill_) : std::abs(fill_ - 1) < .01f;
    const bool isSmall = wasFitting && !IsFilling(view->Fill());
    if (view->isAnimationInProgress || isSmall || std::ranges::any_of(rooms_, isLost))
        view->UpdateCameraZoomAndPosition(true);
}

AbstractController* ActiveController() {
    SelectionManager* selection = EditorHelper::Selection();
    auto* controller = selection ? dynamic_cast<AbstractController*>(selection->ActiveController().Get()) : nullptr;
    return controller && !controller->IsDisposed() ? controller : nullptr;
}

// ---- What is selected ------------------------------------------------------------------------------------------

IChangeLengthController* ChangeDimension::GetLengthController() const {
    return dynamic_cast<IChangeLengthController*>(ActiveController());
}

bool ChangeDimension::IsFurniture() const {
    const IChangeLengthController* sized = GetLengthController();
    return !dynamic_cast<const WallController*>(sized) && !dynamic_cast<const WallSideController*>(sized);
}

float ChangeDimension::Value() const {
    const IChangeLengthController* sized = GetLengthController();
    return sized ? sized->GetLength(dim_) : -1;
}

float ChangeDimension::MinValue() const {
    const IChangeLengthController* sized = GetLengthController();
    return sized ? sized->GetMinLength(dim_) : ChangeDimensionBase::MinValue();
}

float ChangeDimension::MaxValue() const {
    const IChangeLengthController* sized = GetLengthController();
    return sized ? sized->GetMaxLength(dim_) : -1;
}

float ChangeDimension::OriginalValue() const {
    // Only the catalog knows what a size was meant to be.
    const auto* item = dynamic_cast<const DraggableFurnitureController*>(GetLengthController());
    return item && item->Info() ? item->GetOriginalLength(dim_) : Value();
}

void ChangeDimension::Reset() {
    const auto* opening = dynamic_cast<const OpeningFurnitureController*>(GetLengthController());
    if (!opening) return SetValue(OriginalValue());
    OpeningFurnitureController::SetUsualLength(&opening->GetOpening(), dim_);
}

void ChangeDimension::SetValue(float metres) {
    IChangeLengthController* sized = GetLengthController();
    // A wall's length holds once it was typed, also when it had it before.
    const bool isAlong = dim_ == IChangeLengthController::Length || dim_ == IChangeLengthController::SecondaryLength;
    if (!sized || (std::abs(metres - Value()) < kSame && (IsFurniture() || !isAlong))) return;
    const KeptInSight room(RoomOf(sized));
    EditStep step;
    if (!sized->SetLength(metres, dim_)) step.RollBack();
}

IChangeLengthController* ChangeWallDimension::GetLengthController() const {
    if (auto* face = dynamic_cast<WallSideController*>(ActiveController())) return face;
    return WallController::FindIn(ActiveController());
}

bool ChangeWallDimension::HasSecondaryLength() const {
    const auto* wall = dynamic_cast<const WallController*>(GetLengthController());
    return wall && wall->HasSecondaryLength();
}

// ---- The viewed room -------------------------------------------------------------------------------------------

ChangeRoomDimension::ChangeRoomDimension(Dimension dim, Caption title, AbstractRoomController* room, Ref<WallSide> at)
    : ChangeDimensionBase(std::move(title)), dim_(dim), room_(room), at_(std::move(at)) {}

AbstractRoomController* ChangeRoomDimension::GetRoom() const {
    return room_.Raw() ? room_.As<AbstractRoomController>().Get() : BaseEditorView::ViewRoom();
}

float ChangeRoomDimension::Value() const {
    const AbstractRoomController* room = GetRoom();
    if (!room) return -1;
    switch (dim_) {
        case Width: return room->Size().Width;
        case Length: return room->Size().Height;
        case CeilingHeight: return room->GetRoom().Height();
        case WallThickness: return CommonThickness(*room).value_or(0);
    }
    return -1;
}

float ChangeRoomDimension::MinValue() const {
    return dim_ == WallThickness ? WallController::kLeastThickness : ModelSettings::WallMinLength();
}

float ChangeRoomDimension::MaxValue() const {
    if (dim_ == WallThickness) return ModelSettings::WallMaxThickness();
    return float(dim_ == CeilingHeight ? ModelSettings::CeilingMaxHeight() : ModelSettings::WallMaxLength());
}

void ChangeRoomDimension::SetValue(float metres) {
    const Ref<AbstractRoomController> room = GetRoom();
    // A width or length holds once it was typed, also when the room had it before.
    const bool isAcross = dim_ == Width || dim_ == Length;
    if (!room || (!isAcross && std::abs(Value() - metres) < kSame)) return;
    const KeptInSight sight(room.Get());
    {
        EditStep step;
        bool isPossible = true;
        Ref<Room> against;
        switch (dim_) {
            case Width:
            case Length:
                isPossible =
                    AbstractRoomController::TrySetLength(room->GetRoom(), dim_ == Length, metres, against, at_);
                break;
            case CeilingHeight: {
                const bool isOneOfMany = !room->IsLevel() && room->ParentLevel()->GetLevel().Rooms().Count() > 1;
                if (AbstractRoomController::TrySetLength(room->GetRoom(), 2, metres, against, nullptr) && isOneOfMany &&
                    !NotificationBox::IsShown())
                    NotificationBox::Tell("#AllRoomsAreThatHigh");
                break;
            }
            case WallThickness:
                isPossible = CommonThickness(*room).has_value();
                if (isPossible && !TrySetThickness(*room, metres)) step.RollBack();
                break;
        }
        if (against == &room->GetRoom()) against = nullptr;
        if (!isPossible) AbstractRoomController::TellRefused("#CannotChangeRoomSize", against);
    }
    Resized.Raise();
}

// ---- The picture under the plan --------------------------------------------------------------------------------

float ChangeBlueprintDimension::MaxValue() const { return float(ModelSettings::WallMaxLength()); }

void ChangeBlueprintDimension::SetValue(float metres) {
    LevelController* level = BaseEditorView::ViewLevel();
    if (!level || !level->GetLevel().Blueprint()) return;
    if (!(oldSize_ >= std::numeric_limits<float>::min())) {
        if (Settings::IsDebug()) ErrorHelper::LogError("Blueprint resize: start segment length is 0");
        return;
    }
    const float factor = metres / std::exchange(oldSize_, metres);
    const EditStep step;
    Blueprint& picture = *level->GetLevel().Blueprint();
    picture.SetScale(picture.Scale() * Vec3(factor, 1, factor));
    if (level->Blueprint()) level->Blueprint()->OnDomainUpdate();  // those who follow measure what is shown
    level->UpdateMarkers();
    Scaled.Raise(factor);
    if (callback_) callback_();
    if (BaseEditorView* view = BaseEditorView::Current()) view->UpdateCameraZoomAndPosition();
}

// ---- Others ----------------------------------------------------------------------------------------------------

void ChangeCustomDimension::SetValue(float metres) {
    const EditStep step;
    if (set_) set_(metres);
}

float ChangeDefaultWallThickness::Value() const { return EditorHelper::DefaultThickness(); }
float ChangeDefaultWallThickness::MinValue() const { return WallController::kLeastThickness; }
float ChangeDefaultWallThickness::MaxValue() const { return ModelSettings::WallMaxThickness(); }

void ChangeDefaultWallThickness::SetValue(float metres) {
    if (SessionInfo* session = EditorHelper::Session()) session->customWallThickness = metres;
}

}  // namespace app
