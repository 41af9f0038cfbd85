// What stands in the bars over a project's details.

#include "app/editor/export/share/ShareProject.h"
#include "app/editor/export/share/ShareRender.h"
#include "app/editor/export/share/SocialActions.h"
#include "app/gallery/data/OnlineProjectList.h"
#include "app/gallery/data/SavedIdeasProjectList.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/gallery/screens/ShowPhotoMenu.h"
#include "app/home/NavigationCommands.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/social/comments/ShowPublishDialog.h"
#include "app/ui/RectTools.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/canvas/Canvas.h"

namespace app {

using namespace document;

namespace {

using Card = const Ref<ProjectGalleryItem>&;

constexpr char kBackIcon[] = "icon_3d_editor/back_white@2x.png";
constexpr Color kShade{0, 0, 0, 0.6f};
// With a publish caption of 12 characters, "Save Photo" brings the sum to 22, which is too long,
// while "Save" brings it to 16, which fits.
constexpr size_t kRoomForCaptions = 21;  // characters, beside the share buttons of an upright phone

Ref<ToolbarButton> White(Ref<Command> command, const Caption& caption, const std::string& icon) {
    const auto button = Make<WhiteToolbarButton>(std::move(command), caption, icon);
    button->iconColor = Colors::kWhite;
    return button;
}

// It measures with the short caption, so the share buttons can still show where "Save Photo" would
// be too long and AddButtons falls back to "Save".
bool CanShare(Card card) { return DetailsView::AllowSocialIcons(card, "Save"); }

// The buttons at the lower left stand one above the other while a photo can be posted.
void SetBottomLeftUpright(bool isUpright) {
    SceneObject& panel = Main::BottomToolbar().Panel("LeftToolbar");
    const Ref<LinearGroup> before = panel.Get<LinearGroup>();
    // A panel that already stands the wanted way is left alone, so RestoreBars may call this
    // whether or not the share buttons were ever added.
    if (bool(before.As<VerticalGroup>()) == isUpright) return;
    // The old group goes before the other kind is added, so the panel isn't laid out by two at
    // once. The reference held in "before" is still needed below, where padding and spacing are
    // carried over.
    before->Destroy();
    LinearGroup* group =
        isUpright ? static_cast<LinearGroup*>(panel.Add<VerticalGroup>()) : panel.Add<HorizontalGroup>();
    Padding padding = before->GetPadding();
    padding.top = isUpright ? -Toolbar::kHeight : 0;  // the upper one stands above the bar
    group->SetSpacing(before->Spacing()), group->SetPadding(padding);
    group->SetAlignment(isUpright ? Align::BottomLeft : Align::Left);
}

}  // namespace

// The text is the caption the save button would carry. Its length counts only on an upright phone,
// and only if the photo may be published, since otherwise no publish caption competes for the
// room. A missing card gives false.
bool DetailsView::AllowSocialIcons(Card item, const std::string& text) {
    if (!item || !item->IsMine() || item->IsPublishedOnline()) return false;
    if (item->AllowPublish() && Device::IsPortraitPhone() &&
        size_t(CharacterCount(I18n::Translate("#Publish") + I18n::Translate(text))) > kRoomForCaptions)
        return false;
    return !item->IsControlMode();
}

// The command's visibility is asked of the card seen at that moment, so a swipe changes the
// buttons without building the bars anew. The condition may be handed no card and has to bear
// that. The view is held weakly: a button that outlives it is hidden. The same command is
// returned, so that the call can be nested in the making of a button.
Ref<Command> DetailsView::While(Condition condition, Ref<Command> command) {
    command->visibilityCommand = Make<VisibilityCommand>(
        [view = WeakRef(this), condition] { return view && condition(view->GetProjectItem()); });
    return command;
}

// Needs projectList_ to be set, as the kind of list decides what the right bar gets: ideas and
// saved ideas get the 2D/3D switch, other online lists a button for a blank room, and the rest
// neither.
void DetailsView::AddButtons() {
    auto &left = AppScreen::LeftToolbar(), &right = AppScreen::RightToolbar();
    left.AddButton(White(While(AllowIcons, Make<NavigateBack>()), "", kBackIcon));
    const auto stopSteering = Make<CustomActionCommand>([view = WeakRef(this)] {
        if (const auto card = view ? view->GetProjectItem() : nullptr) card->ResetControlMode();
    });
    // It shares its icon with the button above, and their conditions exclude each other: while a
    // panorama is steered, back ends the steering instead of leaving the view.
    left.AddButton(White(While(std::not_fn(AllowIcons), stopSteering), "", kBackIcon));

    const Ref<Command> menu = While(AllowIcons, Make<ShowPhotoMenu>(projectList_));
    const auto online = projectList_.As<OnlineProjectList>();
    if (online && (online->isIdeasList || online.As<SavedIdeasProjectList>())) {
        // The menu's visibility is read once, here, and that answer holds for the switch as long
        // as these bars stand.
        AddViewModeButtons(menu->Visible());
    } else if (online) {
        right.AddButton(Make<ToolbarButton>(
            Make<BlankProject>(), "#CreateBlankRoom", "",
            Device::IsPortraitPhone() ? "Toolbar/blank-room-button" : "Toolbar/ios-white-toolbar-button"));
    }
    // Sharing the project takes this place only if the blank room's button hasn't, so this must
    // come after the branches above.
    if (!right.GetButton<BlankProject>())
        right.AddButton(White(While(CanShare, Make<ShareProject>(projectList_, false)), "", "other/share@2x.png"));
    right.AddButton(White(menu, "", "icon_3d_editor/more_white@2x.png"));

    AddShareButtons();
    auto& below = AppScreen::BottomRightToolbar();
    // The caption is chosen once, for the card seen while the bars are built; only the button's
    // visibility follows later swipes.
    below.AddButton(White(While(AllowIcons, Make<SaveRenderedPhoto>(projectList_)),
                          AllowSocialIcons(GetProjectItem(), "Save Photo") ? "Save Photo" : "Save", ""));
    const auto publish = Make<ToolbarButton>(While(AllowIcons, Make<ShowPublishDialog>(projectList_, nullptr)),
                                             "#Publish", "", "Toolbar/gray-toolbar-button");
    publish->color = Colors::kWhite;
    below.AddButton(publish);
}

// On an upright phone the author's name needs the first row, and the switch goes below the menu.
void DetailsView::AddViewModeButtons(bool hasMenu) {
    // This bar is made for this view alone, unlike the others, and RestoreBars has to dispose of
    // it.
    secondToolbar_ = &Toolbar::Create(Canvas::ToolbarLayer().Owner(), "SecondToolbar");
    secondToolbar_->SetOffsets(false, true);
    secondToolbar_->SetGround(Toolbar::Ground::None);
    const WeakRef<OnlineProjectList> list = projectList_.As<OnlineProjectList>();
    // Four buttons are made, one for each row and mode, and their conditions let at most one be
    // seen. On an upright phone with a menu and the list in 3D, that is the second row's button
    // with the "show2d" icon: the icon names the mode a click leads to. Turning the phone moves
    // the switch to the other row, as the orientation is asked each time.
    for (const bool isSecond : {true, false})
        for (const bool is2D : {false, true}) {
            const auto toggle = Make<CustomActionCommand>(
                [list] {
                    if (list) list->SetIs2DViewMode(!list->Is2DViewMode());
                },
                "ChangeViewMode");
            const auto isShown = [=](Card card) {
                // AllowIcons has to come first, since it is what rules out a missing card before
                // the card is used.
                return AllowIcons(card) && card->AllowSwitch2D() && list->Is2DViewMode() == is2D &&
                       (Device::IsPortraitPhone() && hasMenu) == isSecond;
            };
            (isSecond ? secondToolbar_->Right() : AppScreen::RightToolbar())
                .AddButton(White(While(isShown, toggle), "",
                                 is2D ? "filter/dialog/icon/show3d@2x.png" : "filter/dialog/icon/show2d@2x.png"));
        }
}

void DetailsView::PlaceSecondToolbar() {
    // The bar exists only for lists of ideas; for others nothing is done. A top offset of 40 gives
    // a position of -84.
    if (secondToolbar_) SetPosY(*Rectangle::Of(&secondToolbar_->Owner()), -float(Device::TopOffset() + 44));
}

void DetailsView::AddShareButtons() {
    // The type to post with is passed as an empty argument, so one lambda can make the button for
    // each network.
    const auto add = [this]<class Post>(std::type_identity<Post>, const char* icon) {
        const auto post = [view = WeakRef(this)] {
            // The card is looked up at the click, not when the button is made, so what is posted
            // is the photo then seen. Without a texture there is nothing to post yet.
            const auto card = view ? view->GetProjectItem() : nullptr;
            if (!card || !card->GetTexture()) return;
            // The command serves this one click and is disposed of at once.
            const auto command = Make<Post>(card->GetTexture(), card->IsPanoramaRender());
            command->Click(), command->Dispose();
        };
        AppScreen::BottomLeftToolbar().AddButton(
            Make<ToolbarButton>(While(CanShare, Make<CustomActionCommand>(post, ClassName<Post>())), "", icon,
                                "Buttons/share-render-button"));
    };
    if (FacebookAction::IsPossible()) add(std::type_identity<ShareRenderOnFacebook>(), "share/fb@2x.png");
    if (InstagramAction::IsPossible()) add(std::type_identity<ShareRenderOnInstagram>(), "share/instagram@2x.png");
    SetBottomLeftUpright(true);
}

// ---- Badges: how large the photo is. Those of a published one stand a row lower, below its author ----------------

void DetailsView::InitGraphicButtons() {
    // Each round makes the badges for one bar, and their conditions choose among them. An UltraHD
    // panorama shows the empty badge until its large texture is loaded, then the 4K one, which
    // hides while it is steered. A FullHD panorama has no badge, because that one is for flat
    // photos.
    for (const bool isPublished : {false, true}) {
        const auto add = [&](const char* icon, RenderQualityType quality, Condition condition) {
            const auto isShown = [=, view = WeakRef(this)] {
                const auto card = view ? view->GetProjectItem() : nullptr;
                return card && card->IsPublishedOnline() == isPublished &&
                       card->Record()->RenderQualityType() == quality && condition(card);
            };
            const auto badge =
                Make<ToolbarButton>(Make<VisibilityCommand>(isShown, false), "", icon, "Toolbar/badge", Colors::kWhite);
            (isPublished ? AppScreen::MiddleBottomToolbar() : AppScreen::MiddleToolbar()).AddButton(badge);
            return badge->ItemTemplate() ? &badge->ItemTemplate()->Owner() : nullptr;
        };
        const auto isPhoto = [](Card card) { return !card->IsPanoramaRender(); };
        add("other/fullhd@2x.png", RenderQualityType::FullHD, isPhoto);
        add("other/4k@2x.png", RenderQualityType::UltraHD, isPhoto);
        add("other/4k@2x.png", RenderQualityType::UltraHD, [](Card card) {
            return card->IsPanoramaRender() && card->IsLargeTextureLoaded() && !card->IsControlMode();
        });
        (isPublished ? loadingImageParentBottom_ : loadingImageParent_) =
            add("", RenderQualityType::UltraHD,
                [](Card card) { return card->IsPanoramaRender() && !card->IsLargeTextureLoaded(); });
    }
}

SceneObject* DetailsView::GetLoadingRect() const {
    // Without a card the place in the middle bar is given, as for an unpublished photo.
    const auto card = GetProjectItem();
    return (card && card->IsPublishedOnline() ? loadingImageParentBottom_ : loadingImageParent_).Get();
}

// ---- The bars' grounds -------------------------------------------------------------------------------------------

void DetailsView::ShowGrounds() {
    const auto card = GetProjectItem();
    // Since AllowIcons is false during steering, a steered panorama shades the top bar only; one's
    // own unpublished photo shades both, and a published card neither unless it is steered.
    const bool isOwn = AllowIcons(card) && card->IsMine() && !card->IsPublishedOnline();
    // A panorama is seen without the author's line, which has a shade of its own.
    const bool isPanorama = card && card->IsControlMode();
    const auto shade = [](Toolbar& bar, bool isShaded) {
        bar.SetGround(isShaded ? Toolbar::Ground::Gradient : Toolbar::Ground::None, kShade);
    };
    shade(Main::TopToolbar(), isOwn || isPanorama), shade(Main::BottomToolbar(), isOwn);
}

// The bars are shared with other views, so what AddButtons and ShowGrounds changed in them has to
// be put back before another view fills them.
void DetailsView::RestoreBars() {
    if (secondToolbar_) secondToolbar_->Dispose();
    SetBottomLeftUpright(false);
    Main::TopToolbar().SetGround(Toolbar::Ground::Plain);
    Main::BottomToolbar().SetGround(Toolbar::Ground::None);
}

}  // namespace app
