// The card's header, its buttons, and the steering of its panorama.

#include "app/gallery/cards/CardParts.h"
#include "app/gallery/cards/DeviceMotion.h"
#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/gallery/screens/ShowPhotoMenu.h"
#include "app/server/account/UserTopInfo.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/AppHooks.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/RectTools.h"
#include "app/ui/toolbars/Toolbar.h"
#include "document/core/Distance.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/canvas/Colors.h"

namespace app {

using namespace document;
using namespace parts;

namespace {

// The pale ground behind the edit button when it offers a visit. RefreshEditButton then draws the
// text and icon in Settings::BlueBgColor, as their usual white would hardly show on it.
constexpr Color kVisitGround = Color::Bytes(241, 241, 248);

// Over the whole screen, the header and the panel stand clear of what covers its edges.
void FitToScreen(SceneObject& cell, bool hasViewButton) {
    const float left = float(Device::LeftOffset()), right = float(Device::RightOffset());
    for (const char* name : {"Gradient", "Shade"})
        if (SceneObject* shade = Find(&cell, name)) shade->Get<Image>()->SetSprite(Toolbar::Gradient());
    // On an upright phone the switch to the plan, which is white, stands a row lower.
    const float lowerRow = hasViewButton && Device::IsPortraitPhone() ? 2 * Toolbar::kHeight : 0;
    if (auto* gradient = Rectangle::Of(Find(&cell, "Gradient")))
        gradient->SetSizeDelta({0, float(GuiUtils::TopMenuHeight() + 20) + lowerRow});
    // Here y grows upwards, so a negative offset moves the header down from the top edge, while
    // the bar below gets a positive one to rise from the bottom.
    if (auto* info = Rectangle::Of(Find(&cell, "ProfileInfo"))) SetPosY(*info, -float(Device::TopOffset()));
    // Between the screen's back button and those at its other end.
    if (SceneObject* profile = Find(&cell, "ProfileButton"))
        profile->Get<LayoutGroup>()->SetPadding({.left = left + 68, .right = right + (hasViewButton ? 133 : 65)});
    // Panel and bar both make room for what covers the bottom edge: with an offset of 34 the panel
    // is 134 high and the bar stands at 50.
    if (auto* panel = Rectangle::Of(Find(&cell, "EditPanel"))) panel->SetHeight(float(Device::BottomOffset() + 100));
    if (auto* bar = Rectangle::Of(Find(&cell, "Bar"))) {
        SetPosY(*bar, float(Device::BottomOffset() + 16));
        bar->Owner().Get<LayoutGroup>()->SetPadding({.left = left + 10, .right = right + 16});
    }
}

}  // namespace

// Brings the card in line with its present state, and can run again and again. Before the template
// exists it does nothing, and without an EditPanel it gets no further than the panorama button.
// The parts are filled first; the last two lines then settle whether header and panel are seen.
void ProjectGalleryItem::Refresh() {
    if (!ItemTemplate()) return;
    RefreshPanoramaButton();
    SceneObject* panel = Part("EditPanel");
    if (!panel) return;
    if (IsFullScreen()) FitToScreen(ItemTemplate()->Owner(), AllowSwitch2D());
    const float area = project_->RoomArea();
    SetText(Find(panel, "AreaText"), area > 0 ? Distance(area).ToAreaString() : "");
    RefreshHeader();
    RefreshEditButton();
    RefreshViewButton();
    social_.Refresh();
    // Full screen, the header itself is left alone and RefreshHeader shows or hides just its
    // ProfileInfo.
    if (!IsFullScreen()) Show(Part("Header"), CanShowHeaderPanel());
    // Steering the panorama hides the panel full screen but not in a list, the same rule that
    // UpdatePanoramaButtonState keeps.
    Show(panel, CanShowEditPanel() && !(IsControlMode() && IsFullScreen()));
}

// The new value is stored even if the card isn't loaded yet, so that a later Refresh finds it. A
// call that changes nothing costs no refresh.
void ProjectGalleryItem::SetIsImageOnly(bool isImageOnly) {
    if (std::exchange(isImageOnly_, isImageOnly) != isImageOnly && IsLoaded()) Refresh();
}

// ---- The header --------------------------------------------------------------------------------------------------

void ProjectGalleryItem::RefreshHeader() {
    SceneObject* header = Part("Header");
    const Ref<UserTopInfo> author = Author();
    // Comes before the test for an author, so that the profile part is shown or hidden even when
    // nobody is known to fill it.
    if (IsFullScreen()) Show(Find(header, "ProfileInfo"), IsPublishedOnline() && !IsControlMode());
    if (!header || !author) return;
    SetText(Find(header, "AllText"), social::ShortName(*author, 100));
    SetText(Find(header, "Title"), author->location);
    Show(Find(header, "Location"), !author->location.empty());
    OnClick(Find(header, "ProfileButton"), *this, [this] { ShowProfile(); });
    // The picture is fetched only where it can be seen: full screen for a room published online,
    // in a list for a card that is more than its image.
    if (IsFullScreen() ? !IsPublishedOnline() : isImageOnly_) return;
    // The picture may arrive after the card is gone, hence the weak reference; UpdateAvatar also
    // tests for a card that is disposed but still held.
    author->LoadAvatar([card = WeakRef(this)](const Ref<Texture>& picture) {
        if (card) card->UpdateAvatar(picture);
    });
}

void ProjectGalleryItem::UpdateAvatar(const Ref<Texture>& picture) {
    SceneObject* avatar = Find(Part("Header"), "Image");
    // Without a picture the avatar keeps what it showed before.
    if (!picture || !avatar || IsDisposed()) return;
    avatar->Get<Image>()->SetSprite(Make<Sprite>(picture));
    avatar->Get<Image>()->SetColor(Colors::kWhite);
}

void ProjectGalleryItem::ShowProfile() {
    const Ref<UserTopInfo> author = Author();
    // From within a profile a tap does nothing, so profiles don't open on top of each other.
    if (author && !author->IsQuenderby() && AppHooks::CurrentViewName() != "ProfileView") NavigateUserProfile(author);
}

void ProjectGalleryItem::InitHeaderRightToolbar(const Ref<ProjectList>& projectList) {
    SceneObject* panel = Find(Part("Header"), "RightToolbar");
    // The stored toolbar also marks the work as done: a second call would otherwise add a second
    // menu button.
    if (!panel || IsFullScreen() || projectMenuToolbar_) return;
    projectMenuToolbar_ = &ToolbarCanvasController::Create(*panel);
    const auto button =
        Make<ToolbarButton>(Make<ShowPhotoMenu>(projectList, this), "", "icon_3d_editor/more_white@2x.png",
                            "Toolbar/ios-white-toolbar-button", Settings::IconColor);
    button->color = Settings::Plan2DTextColor;
    projectMenuToolbar_->AddButton(button);
}

// ---- Buttons -----------------------------------------------------------------------------------------------------

void ProjectGalleryItem::RefreshEditButton() {
    SceneObject* button = Part("EditButton");
    if (!button) return;
    const Ref<OnlineProjectData> online = OnlineData();
    // A room with no online record counts as one to change, not to visit. A visit needs no leave
    // from AllowEditRoom.
    const bool visits = online && !online->editable;
    const Color content = visits ? Settings::BlueBgColor : Colors::kWhite;
    button->SetActive(visits || AllowEditRoom());
    button->Get<Image>()->SetColor(visits ? kVisitGround : Colors::kAccent);
    SetText(Find(button, "Text"), I18n::Translate(visits ? "#VisitRoom" : "#ChangeRoom"), content);
    SetIcon(Find(button, "EditIcon"),
            visits ? "filter/dialog/icon/button_3_white@2x.png" : "filter/dialog/icon/button_5@2x.png", content);
    // The value is copied into the handler, so a tap does what the label said at the last refresh.
    // If the record's editable flag changes, the button must be refreshed to follow.
    OnClick(button, *this, [this, visits] { Open(visits); });
}

void ProjectGalleryItem::RefreshViewButton() {
    SceneObject* button = Part("ViewButton");
    Show(button, AllowSwitch2D());
    SetIcon(Find(button, "ViewIcon"),
            Is2DView() ? "filter/dialog/icon/show3d@2x.png" : "filter/dialog/icon/show2d@2x.png", Colors::kWhite);
    OnClick(button, *this, [this] {
        if (actions && actions->viewButtonAction) actions->viewButtonAction();
        // The action may have switched the view, so the icon is chosen anew. It shows where a tap
        // leads: the 3D icon while the plan is seen.
        RefreshViewButton();
    });
}

// ---- The panorama ------------------------------------------------------------------------------------------------

void ProjectGalleryItem::RefreshPanoramaButton() {
    SceneObject* button = Part("PanoramaButton");
    Show(button, IsPanoramaRender());
    if (!button || !IsPanoramaRender()) return;
    Rectangle& area = *Rectangle::Of(button);
    if (IsFullScreen()) {
        area.SetAnchors(Vec2(.5f), Vec2(.5f)), area.SetPivot(Vec2(.5f));
        // The corner radius of 78 is half of 156, which makes the button a circle; the icon's
        // inset of 39 on each side leaves it 78 wide.
        area.SetSizeDelta(Vec2(156)), area.SetAnchoredPosition(Vec2(0));
        button->Get<Image>()->SetCornerRadius(78);
        Rectangle::Of(Find(button, "Icon"))->Fill(39, 39, 39, 39);
        // The same touch goes on to turn the view.
        auto& pressed = button->GetOrAdd<EventTrigger>()->On(PointerAction::Down);
        // Refresh comes through here repeatedly, and without clearing, each pass would add one
        // more handler to the same press.
        pressed.Clear();
        pressed.Subscribe(*this, [this](PointerEvent&) { OnClickPanoramaButton(); });
    } else {
        // With the plan switch beside it the button moves from 18 to 70 units off its edge. The
        // sign is negative in the usual layout and positive in a mirrored one.
        SetPosX(area, (AllowSwitch2D() ? 70.f : 18.f) * (area.IsMirrored() ? 1 : -1));
    }
    OnClick(button, *this, [this] { OnClickPanoramaButton(); });
    // Has the last word on visibility, as the Show at the top knows nothing of control mode or the
    // plan.
    UpdatePanoramaButtonState();
}

void ProjectGalleryItem::UpdatePanoramaButtonState() {
    if (!ItemTemplate() || !IsPanoramaRender()) return;
    const bool isAtRest = !IsControlMode();
    Show(Part("PanoramaButton"), isAtRest && !Is2DView() && !isTicked_);
    if (!IsFullScreen()) return;
    Show(Part("Gradient"), isAtRest);
    Show(Part("ProfileInfo"), isAtRest && IsPublishedOnline());
    Show(Part("EditPanel"), isAtRest && CanShowEditPanel());
    if (DetailsView* view = DetailsView::Current()) view->ShowGrounds();
}

void ProjectGalleryItem::OnClickPanoramaButton() {
    SetIsControlMode(true);
    canAnimatePanorama = true;
    ignoreTouchBegan = IsFullScreen();  // in a list this touch is over before the slide hears of any
    auto* list = IsFullScreen() ? nullptr : ItemTemplate()->Owner().GetAbove<UIGalleryBase>();
    if (list) list->Choose(*this);
}

void ProjectGalleryItem::SetIsControlMode(bool on) {
    // The base class goes first, because UpdatePanoramaButtonState reads IsControlMode and would
    // otherwise act on the old state.
    PinchableImageGalleryItem::SetIsControlMode(on);
    DeviceMotion::DisableAutoRotation(on);
    UpdatePanoramaButtonState();
    // The gyroscope runs only on mobile devices and only while the panorama is steered. Automatic
    // rotation is off for the same time, so that turning the device doesn't turn the screen as
    // well.
    DeviceMotion::EnableGyroscope(on && Device::IsMobile());
}

void ProjectGalleryItem::ResetControlMode() {
    // Control mode ends even if no camera controller exists; with one, the view also goes back to
    // its first direction.
    SetIsControlMode(false);
    if (panoramaCameraController) panoramaCameraController->ResetRotation();
}

}  // namespace app
