/*
 * Offers a properties sheet for one side of a wall and decides when the button for it is there.
 * Create picks the side from the active controller, then Init builds the blocks and fills them,
 * storing the toolbars that the two update methods write to. The switches change the model
 * directly, each as an undo step. A property change of the side comes back through the
 * subscription made in Init and refreshes the colour icon.
 */
#include "app/editor/dimensions/WallInfoPopup.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture_edit/WallFaceCommands.h"
#include "app/editor/plan2d/WallInPlanController.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditStep.h"
#include "app/state/EditorHelper.h"
#include "document/core/I18n.h"
#include "document/model/Plinth.h"

namespace app {

namespace {

// A missing strip counts as off, just like a hidden one, so its switch starts off in both cases.
bool IsShown(const Ref<Plinth>& strip) { return strip && !strip->IsHidden(); }

// What a switch does to `object`, as one undo step.
template <class T>
std::function<void(bool)> Switching(T& object, void (T::*set)(bool)) {
    return [object = Ref<T>(&object), set](bool isOn) {
        // Named, so that it lives until the setter has returned; an unnamed temporary would be
        // gone before the change is made.
        const EditStep step;
        (object.Get()->*set)(isOn);
    };
}

}  // namespace

// ---- Its button ----

void WallProperties::OnSelectionChanged() {
    // A wall counts in both views, its plan controller only in 2D and a wall side only in 3D.
    SetVisible(activeController.As<WallController>() ||
               (EditorHelper::Is2D() && activeController.As<WallInPlanController>()) ||
               (EditorHelper::Is3D() && activeController.As<WallSideController>()));
}

bool WallProperties::Visible() const {
    // In 2D the button needs the floor plan and a selection other than a wall side; in 3D this
    // test is skipped.
    if (EditorHelper::Is2D() && (!EditorHelper::IsFloor2D() || selectedObject.As<WallSide>())) return false;
    const auto inPlan = activeController.As<WallInPlanController>();
    return DomainCommand::Visible() && !(inPlan && inPlan->IsCornerClicked());
}

// ---- The sheet ----

void WallInfoPopup::Create() {
    // An active side wins. Otherwise the wall found from the active controller gives its active
    // room side, or its front if it has none. With no side, or a disposed one, no sheet is made.
    auto* side = dynamic_cast<WallSideController*>(ActiveController());
    if (const WallController* wall = side ? nullptr : WallController::FindIn(ActiveController()))
        side = wall->ActiveRoomSide() ? wall->ActiveRoomSide() : wall->Front();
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
    side_->Side().PropertyChanged.Subscribe(*Instance(),
                                            [this](DomainObject&, const PropertyChange&) { UpdateIconData(); });
    // Has to follow InitInfoBlock, because it dereferences the two area toolbars that are set
    // there.
    UpdateAllData();
    UpdateIconData();
    Show();
}

void WallInfoPopup::InitStyleBlock() {
    SceneObject& block = InitBlock("Style");
    WallSide& side = side_->Side();
    color_ = &InitToolbar(block, "Color", nullptr, true);
    AddMaterialOpenProductButton(side.Material(), *color_);
    // An external side gets the colour only; plinths, moldings and the button that applies them to
    // all walls are for inner sides.
    if (side_->IsExternal()) return;
    InitToggle(block, "#AddPlinths", IsShown(side.Plinth()), Switching(side, &WallSide::TogglePlinth));
    InitToggle(block, "#AddCeilingMoldings", IsShown(side.CeilingMolding()), Switching(side, &WallSide::ToggleMolding));
    AddButton(block, Make<CustomActionCommand>([this] { ApplyToAll(); }, "ApplyToAll"), "#ApplyToAllShort");
}

void WallInfoPopup::ApplyToAll() {
    // Declared first and therefore destroyed last, so the step spans the whole click of the
    // short-lived command.
    const EditStep step;
    const auto plinths = Make<ApplyPlinthsToAllWalls>(side_.Get());
    plinths->Click();
    plinths->Dispose();
}

void WallInfoPopup::InitSettingBlock() {
    // Leaves out the whole block, title included, where hiding this wall isn't allowed.
    if (!HideShowWall::IsAllowed(side_->ParentWall())) return;
    Wall& wall = side_->ParentWall()->GetWall();
    InitToggle(InitBlock("#Properties"), "#Hidden", wall.IsHidden(), Switching(wall, &Wall::SetIsHidden),
               "#HiddenDesc");
}

void WallInfoPopup::InitDimensionsBlock() {
    SceneObject& block = InitBlock("Dimensions");
    AddDimension(block, "Thickness", Make<ChangeWallDimension>(ISizedController::Depth, true, "Thickness"));
    AddDimension(block, "Length", Make<ChangeWallDimension>(ISizedController::Length, false, "Length"));
    // Outside 3D a full-height wall gets no height field, so its block ends with the length.
    if (side_->ParentWall()->IsFullHeight() && !EditorHelper::Is3D()) return;
    // The caption is the same in both cases, but the target differs: a clicked wall has its own
    // height changed, anything else changes the ceiling height of the room.
    if (EditorHelper::Selection()->GetClicked().As<Wall>())
        AddDimension(block, "Ceiling Height", Make<ChangeWallDimension>(ISizedController::Height, false, "Height"));
    else AddDimension(block, "Ceiling Height", Make<ChangeRoomDimension>(ChangeRoomDimension::CeilingHeight, "Height"));
}

void WallInfoPopup::InitInfoBlock() {
    SceneObject& block = InitBlock("#Information");
    wallArea_ = &InitInfoToolbar(block, "#AreaWalls", "#AreaWallsDesc");
    windowArea_ = &InitInfoToolbar(block, "#AreaWindow");
}

void WallInfoPopup::UpdateAllData() {
    if (!side_ || side_->IsDisposed()) return Dispose();  // a new length has joined the wall with another one
    PropertiesSheet::UpdateAllData();
    // The openings are taken off the area of the side: 10 with openings of 2 shows as 8.
    UpdateValue(*wallArea_, side_->Side().Size().Square() - side_->OpeningArea(), Measure::Area);
    UpdateValue(*windowArea_, side_->WindowArea(), Measure::Area);
}

void WallInfoPopup::UpdateIconData() {
    if (side_ && color_) UpdateIcon(*color_, side_->Side().Material());
}

}  // namespace app
