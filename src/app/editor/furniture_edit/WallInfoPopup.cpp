/*
 * Shows a sheet for one face of a wall and edits its finish, strips, visibility and sizes.
 * WallProperties decides whether its button is offered, and Create picks the face. Init builds the
 * blocks first and fills them afterwards, since both update methods use the rows that the blocks
 * have stored. From then on a changed property of the side refreshes the finish through
 * UpdateIconData, while UpdateAllData renews the areas and closes the sheet when its face is gone.
 */
#include "app/editor/furniture_edit/WallInfoPopup.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/finishes/ApplyMaterialToAll.h"
#include "app/editor/finishes/MaterialCommands.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/furniture_edit/WallFaceCommands.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/state/EditStep.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/widgets/RotationSliderController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/model/Plinth.h"
#include "engine/canvas/EventSystem.h"

namespace app {

namespace {

bool IsShown(const Ref<Plinth>& strip) { return strip && !strip->IsHidden(); }

// In the plan the one that is nearer to where its wall was tapped, but indoors.
WallSideController* TappedFace(const WallController& wall) {
    WallSideController *front = wall.Front(), *back = wall.Back();
    // With one face missing the other is returned, and null if there is neither. An external front
    // gives way to the back, so an outer wall yields its inner face.
    if (!front || !back || front->IsExternalWallSide()) return back ? back : front;
    if (!EditorHelper::Is2D() || back->IsExternalWallSide()) return front;
    const auto distance = [](const WallSideController& face) {
        // Without the sign, as it doesn't matter on which side of the plane the tap was. At equal
        // distances the front is taken.
        return std::abs(face.Plane().DistanceTo(EditorHelper::Selection()->lastTouchInPlan));
    };
    return distance(*back) < distance(*front) ? back : front;
}

// What a switch does to `object`, as one undo step.
template <class T>
std::function<void(bool)> Switching(T& object, void (T::*set)(bool)) {
    // The switch holds a Ref of its own, so the object lives as long as the switch can still call
    // it.
    return [object = Ref<T>(&object), set](bool isOn) {
        const EditStep step;
        (object.Get()->*set)(isOn);
    };
}

}  // namespace

// ---- Its button ----

void WallProperties::OnSelectionChanged() {
    // The kind of controller has to fit the view: a wall itself will do in any, its plan
    // controller just in 2D and a face just in 3D.
    SetVisible(activeController.As<WallController>() ||
               (EditorHelper::Is2D() && activeController.As<Wall2DController>()) ||
               (EditorHelper::Is3D() && activeController.As<WallSideController>()));
}

bool WallProperties::Visible() const {
    // Asked anew each time, as the view can change while the selection stays.
    if (EditorHelper::Is2D() && (!EditorHelper::IsFloor2D() || selectedObject.As<WallSide>())) return false;
    const auto inPlan = activeController.As<Wall2DController>();
    return DomainCommand::Visible() && !(inPlan && inPlan->IsCornerClicked());
}

// ---- The sheet ----

void WallInfoPopup::Create() {
    auto* side = dynamic_cast<WallSideController*>(ActiveController());
    // A face that is active itself is taken as it is. For a wall the side towards the active room
    // comes before the tapped one, and if no wall is found, no sheet is made.
    if (const WallController* wall = side ? nullptr : WallController::FindIn(ActiveController())) {
        side = wall->ActiveRoomSide() ? wall->ActiveRoomSide() : TappedFace(*wall);
    }
    if (side && !side->IsDisposed()) Make<WallInfoPopup>(*side);
}

WallInfoPopup::WallInfoPopup(WallSideController& side) : side_(&side) {}
WallInfoPopup::~WallInfoPopup() = default;

void WallInfoPopup::Init() {
    PropertiesSheet::Init();
    InitTitle(I18n::Concat({"#Properties", ":", " ", "Wall"}));
    InitStyleBlock();
    InitSettingBlock();
    InitDimensionsBlock();
    InitInfoBlock();
    // Subscribed before the first update, but after the blocks, because the handler uses their
    // rows.
    side_->Side().PropertyChanged.Subscribe(*Instance(),
                                            [this](DomainObject&, const PropertyChange&) { UpdateIconData(); });
    UpdateAllData();
    UpdateIconData();
    Show();
}

// Its turn and its size. One slide, or one number that is typed, is one undo step.
void WallInfoPopup::InitOwnPictureRows(SceneObject& block) {
    const EditedFinish finish{.object = &side_->Side()};
    const auto rotate = Make<RotateMaterial>(finish);
    // The step that is open now, or empty. The three functions below share it, so it has to
    // outlive this method.
    const auto slide = std::make_shared<std::optional<EditStep>>();
    const auto moved = [this, rotate, slide](int degrees) {
        // The first movement opens the step and later ones join it: a slide over 10, 20 and 30
        // degrees is undone in one go.
        if (!*slide) slide->emplace();
        rotate->SetValue(degrees);
        AppAnalytics::LogEvent(GuiUtils::GetEventCategory(*Instance()), rotate->GetLogEventId(), Concat(degrees));
    };
    const auto typed = [rotate, slide](const std::string& text) {
        // Text that is no number gives 0, and others are held within one turn: 400 becomes 359 and
        // -20 becomes 0.
        rotate->SetValue(std::clamp(ParseInt(text).value_or(0), 0, 359));
        slide->reset();  // before what one taps next does its work
    };
    // Looked at in each frame, since a slide has no end of its own here. The step stays open while
    // a finger is down or a field has the focus, so that typing isn't cut into pieces.
    Frame::On(Frame::Phase::Late).Subscribe(*Instance(), [slide] {
        if (GestureSystem::TouchCount() == 0 && !EventSystem::Focused()) slide->reset();
    });
    rotation_ = CreateRotationSlider(block, 0, moved, typed, "RotationModel");
    // The command is kept as well as its row, because UpdateIconData asks it whether the finish is
    // a custom texture.
    scaleRow_ = &AddButton(block, textureScale_ = Make<TextureScale>(finish), "#TextureScaleBtn");
}

void WallInfoPopup::InitStyleBlock() {
    SceneObject& block = InitBlock("Style");
    WallSide& side = side_->Side();
    const ReplaceColorOptions options{.destroyAllActivePopup = false, .otherDomainObject = &side};
    color_ = &AddFinish(block, "Color", Make<ReplaceColor<WallSide>>(options));
    InitOwnPictureRows(block);
    // An external face gets no switches for strips, but ApplyToAll below is still offered.
    if (!side_->IsExternalWallSide()) {
        InitToggle(block, "#AddPlinths", IsShown(side.Plinth()), Switching(side, &WallSide::TogglePlinth));
        InitToggle(block, "#AddCeilingMoldings", IsShown(side.CeilingMolding()),
                   Switching(side, &WallSide::ToggleMolding));
    }
    AddButton(block, Make<CustomActionCommand>([this] { ApplyToAll(); }, "ApplyToAll"), "#ApplyToAllShort");
}

void WallInfoPopup::ApplyToAll() {
    // Opened before both commands, so that it encloses the finish and the strips, though the
    // second command opens a step itself.
    const EditStep step;
    if (side_) Make<ApplyMaterialToAllWalls>(nullptr, &side_->Side())->Click();
    // The face may be gone by now; the command then gets null and its Click returns at once.
    const auto plinths = Make<ApplyPlinthsToAllWalls>(side_.Get());
    plinths->Click();
    plinths->Dispose();
}

void WallInfoPopup::InitSettingBlock() {
    if (side_->ParentWall()->IsSeparateWall()) return;  // only walls that bound a room can be hidden
    Wall& wall = side_->ParentWall()->GetWall();
    InitToggle(InitBlock("#Properties"), "#Hidden", wall.IsHidden(), Switching(wall, &Wall::SetIsHidden),
               "#HiddenDesc");
}

void WallInfoPopup::InitDimensionsBlock() {
    SceneObject& block = InitBlock("Dimensions");
    AddDimension(block, "Thickness", Make<ChangeWallDimension>(IChangeLengthController::Depth, true, "Thickness"));
    AddDimension(block, "Length", Make<ChangeWallDimension>(IChangeLengthController::Length, false, "Length"));
    // A wall of full height gets its height row in 3D alone, a lower one in the plan too.
    if (side_->ParentWall()->IsFullHeight() && !EditorHelper::Is3D()) return;
    AddDimension(block, "Ceiling Height", Make<ChangeWallDimension>(IChangeLengthController::Height, false, "Height"));
}

void WallInfoPopup::InitInfoBlock() {
    SceneObject& block = InitBlock("#Information");
    wallArea_ = &InitInfoToolbar(block, "#AreaWalls", "#AreaWallsDesc");
    windowArea_ = &InitInfoToolbar(block, "#AreaWindow");
}

void WallInfoPopup::UpdateAllData() {
    // Has to come before the base class and the areas, which would work on a face that is gone.
    if (!side_ || side_->IsDisposed()) return Dispose();  // a new length has joined the wall with another one
    PropertiesSheet::UpdateAllData();
    // The wall without its openings: a face of 12 with openings of 3 shows 9.
    UpdateValue(*wallArea_, side_->Area() - side_->OpeningArea(), Measure::Area);
    UpdateValue(*windowArea_, side_->WindowArea(), Measure::Area);
}

void WallInfoPopup::UpdateIconData() {
    // Either can be gone when a change is reported, as both are held weakly.
    if (!side_ || !color_) return;
    const Ref<MaterialData> finish = side_->Side().Material();
    UpdateFinish(*color_, finish);
    const bool isOwnPicture = textureScale_->IsCustomTexture();
    // Size and turn are offered for a custom texture alone. The rows are hidden and not removed,
    // so they return when such a finish is chosen while the sheet is open.
    scaleRow_->SetActive(isOwnPicture);
    rotation_->Instance()->SetActive(isOwnPicture);
    if (isOwnPicture) rotation_->SetValue(finish->rotation);
}

}  // namespace app
