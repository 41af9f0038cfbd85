/*
 * Lets a person move and turn an asset against its pivot in a viewer. EditAssetPivot::Click()
 * opens the popup, whose controller starts rendering; the save button and the side tabs are set up
 * only in OnAssetRendered(), when there is a rig to work on. The popup doesn't change the asset:
 * saving hands position and rotation to EditAssetPivot::OnSave(), which compares them with the old
 * ones and stores them.
 */
#include "app/asset_editor/geometry/EditPivotPopup.h"

#include "app/asset_editor/dialog/AssetFormControls.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "app/ui/toolbars/TabItem.h"
#include "app/ui/widgets/UISimpleJoystick.h"
#include "document/core/I18n.h"
#include "engine/base/Frame.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// By side: its name and the camera's angle.
const std::pair<const char*, Vec3> kSides[] = {{"FrontSide", {0, 180, 0}}, {"BackSide", {0, 0, 0}},
                                               {"Left", {0, -90, 0}},      {"Right", {0, 90, 0}},
                                               {"Top", {90, 180, 0}},      {"Bottom", {-90, 180, 0}}};

}  // namespace

// ---- EditPivotPopupController ----

void EditPivotPopupController::Created() {
    // The rig is looked up at each click, not once here, because there is none until the model has
    // been spawned.
    const auto onRig = [this](Event<>& event, std::function<void(AssetCapturer&)> action) {
        event.Subscribe(*this, [this, action] {
            if (AssetCapturer* rig = Viewer().Rig()) action(*rig);
        });
    };
    UISimpleJoystick& joystick = *Owner().GetBelow<UISimpleJoystick>(true);
    // Not those with which one walks through the room behind the sheet.
    joystick.horizontalAxis = "PivotHorizontal", joystick.verticalAxis = "PivotVertical";
    GuiUtils::SetIcon(*joystick.Owner().Find("Icon")->Get<Image>(), "import/joystick_target@3x.png");
    onRig(joystick.StickClick, &AssetCapturer::Reset);
    onRig(Owner().Find("RotateY")->Get<Button>()->Clicked, [](AssetCapturer& rig) { rig.Rotate("y", 90); });
    onRig(Owner().Find("RotateZ")->Get<Button>()->Clicked, [](AssetCapturer& rig) { rig.Rotate("z", -90); });
}

void EditPivotPopupController::Step() {
    const Vec2 way(Input::Axis("PivotHorizontal"), Input::Axis("PivotVertical"));
    // Scaling by the frame's time makes the speed independent of the frame rate: a stick held at
    // 0.5 for 50 frames of 0.02 s moves the pivot by 0.5 * pivotMoveSpeed in all.
    if (way != Vec2(0) && Viewer().Rig()) Viewer().Rig()->MovePivot(way * pivotMoveSpeed * Frame::Time());
}

void EditPivotPopupController::RenderAsset(const Ref<FurnitureVariationInfo>& variation,
                                           std::function<void()> onAssetRendered) {
    // The spinner goes last, so it stays until the stored offset, the view and the tabs are in
    // place.
    const auto spawned = [this, onAssetRendered] {
        onAssetRendered();
        Owner().Find("Spinner")->SetActive(false);
    };
    Viewer().Initialize(variation, {.angle = kSides[0].second,
                                    .pivot = true,
                                    .orthographic = true,
                                    .allowRotation = false,
                                    .onPivotSpawned = spawned});
}

// The sides' values have to follow the order of kSides: value 2 gives "Left" with the angle {0,
// -90, 0}.
void EditPivotPopupController::SetAssetView(AssetViewSide side) { Viewer().SetViewAngle(kSides[int(side)].second); }

// ---- EditPivotPopup ----

EditPivotPopup::EditPivotPopup(Ref<Asset> asset, Done onDone, std::function<void()> onBack)
    : BottomSheetPopup({.isFullScreen = true, .itemTemplate = "Popup/ImportDialogue/edit-pivot-popup"}),
      asset_(std::move(asset)),
      onDone_(std::move(onDone)),
      onBack_(std::move(onBack)) {}

Toolbar& EditPivotPopup::InitializeToolbar() {
    const auto back = [this] {
        // Copied first, since Dispose() may take the popup and its members away before the
        // callback is called.
        const auto onBack = onBack_;
        Dispose();
        if (onBack) onBack();
    };
    return CreateCloseButtonToolbar(*Instance(), back, {.isLeft = true});
}

void EditPivotPopup::UpdateSize() {
    BottomSheetPopup::UpdateSize();
    // The width is at most 400: a screen 1024 wide gives 400, one 360 wide gives 360. Portrait
    // phones keep what the base class set, and without an instance there is nothing to size yet.
    if (Instance() && !Device::IsPortraitPhone())
        Rectangle::Of(Instance())->SetWidth(std::min(400.f, GuiUtils::ScreenSize().x));
}

void EditPivotPopup::Init() {
    BottomSheetPopup::Init();
    InitTitle(I18n::Translate("#SetPivot"));
    controller_ = Instance()->Add<EditPivotPopupController>();
    Show(Behind::Dimmed);
    // The offset belongs to the asset, not to a variation, so the default one stands in for all of
    // them.
    controller_->RenderAsset(asset_->DefaultVariation()->info, [this] { OnAssetRendered(); });
}

void EditPivotPopup::OnAssetRendered() {
    AssetViewer& viewer = controller_->Viewer();
    // Starts from the stored offset; otherwise saving without a change would reset it.
    viewer.Rig()->SetOffsetRotation(asset_->position, asset_->rotation);
    Instance()->Find("SaveButton")->Get<Button>()->Clicked.Subscribe(viewer, [this, &viewer] {
        // A second click while the sheet closes would report the result twice.
        if (IsClosing()) return;
        const auto [position, rotation] = viewer.Rig()->Offset();
        onDone_(position, rotation);
        Dispose();
    });
    controller_->SetAssetView(AssetViewSide::FrontSide);
    viewer.EnableLines();
    AddTabs();
    UpdateSize();
}

void EditPivotPopup::AddTabs() {
    ListCommand::ItemList tabs;
    for (const auto& [name, angle] : kSides) tabs.push_back(Make<TabItem>(name, name));
    const auto sides = Make<ListCommand>();
    sides->SetItems(tabs);
    sides->SetSelectedItem(tabs[0]);
    // Subscribed after the first tab was selected, so that selection doesn't come through here;
    // OnAssetRendered() has set the front view itself. With nothing selected, an index of -1
    // becomes 0, the front again.
    sides->SelectionChanged.Subscribe(*controller_, [this, &list = *sides] {
        controller_->SetAssetView(AssetViewSide(std::max(0, list.SelectedIndex())));
    });
    TabSwitcherController::Create(ContentContainer(), sides).SetSiblingIndex(0);
}

// ---- EditAssetPivot ----

void EditAssetPivot::Click() {
    // The callback holds a Ref to this command, so it is still there when the person saves.
    Make<EditPivotPopup>(
        asset_, [self = Ref(this)](Vec3 position, Vec3 rotation) { self->OnSave(position, rotation); }, onCancel_);
}

void EditAssetPivot::OnSave(Vec3 position, Vec3 rotation) {
    const Quat turn = glm::inverse(FromEuler(asset_->rotation)) * FromEuler(rotation);
    // The vector part of a unit quaternion has the length sin(angle / 2), and twice that is close
    // to the angle in radians while it is small. A turn of 90 degrees comes out as about 81, which
    // doesn't matter against a limit of .001. Comparing turns instead of Euler angles also makes 0
    // and 360 degrees equal.
    const float degrees = glm::degrees(2 * glm::length(Vec3(turn.x, turn.y, turn.z)));  // near enough for small ones
    // Has to run before the new values are stored, as it compares with the old ones. Smaller
    // differences leave the thumbnails as they are, but are stored all the same, and onDone_ is
    // called either way.
    if (glm::distance(asset_->position, position) > .001f || degrees > .001f)
        for (const auto& variation : asset_->variations) variation->SetThumbnailDirty();
    asset_->position = position, asset_->rotation = rotation;
    if (onDone_) onDone_();
}

}  // namespace app
