/*
 * Fills a gallery cell with a project's picture: a room image, its plan, or a panorama that can be
 * turned. LoadContent() asks for the first picture, Fetch() hands the answer to LoadTexture(), and
 * LoadLarge() then looks for a bigger one; UpdateImage() puts what is there into the parts of the
 * template. A card moves between cells, so whatever runs for the present one hangs on work_ and
 * loads_, and Unload() ends both the running work and the validity of answers still on their way.
 * Load() therefore unloads a loaded card first, and Reload() is that same pair for one cell.
 */
#include "app/gallery/cards/ProjectGalleryItem.h"

#include "app/editor/scene/CameraHelper.h"
#include "app/gallery/cards/CardParts.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/gallery/screens/GalleryScreens.h"
#include "app/server/account/UserTopInfo.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/comments/NewPostDialog.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"
#include "app/ui/widgets/UILongTap.h"
#include "document/core/ErrorHelper.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

namespace {

constexpr float kSmallPixels = 700;  // a narrower cell needs only a thumbnail

// By a button, or by something that lies over its gallery: two taps there are meant for that.
bool IsCoveredAt(SceneObject& cell, Vec2 pixels) {
    // Only the frontmost hit counts, and no hit at all means not covered. A button that sits on
    // the cell's own root object is the card itself and doesn't cover it. Something outside any
    // gallery, such as a popup, has no UIGalleryBase above it, which differs from the cell's
    // gallery and so counts as covering.
    const auto hits = EventSystem::HitsAt(pixels);
    if (hits.empty()) return false;
    SceneObject& front = *hits.front().object;
    const Button* button = front.GetAbove<Button>();
    return (button && &button->Owner() != &cell) || front.GetAbove<UIGalleryBase>() != cell.GetAbove<UIGalleryBase>();
}

// The action is taken by value so that it lives in the coroutine's frame during the wait. A
// reference would dangle, because the caller passes a temporary.
Routine After(float seconds, std::function<void()> action) {
    co_await Seconds(seconds);
    action();
}

}  // namespace

// The project must not be null, as it is read at once. The body uses project_, since the parameter
// has been moved from by then.
ProjectGalleryItem::ProjectGalleryItem(Ref<IProjectData> project) : project_(std::move(project)) {
    id = project_->Id();
    caption = project_->Title();
}

void ProjectGalleryItem::Open(bool visitRoomMode) {
    if (actions && actions->editButtonAction) actions->editButtonAction(*this, visitRoomMode);
}

// ---- Gestures ----------------------------------------------------------------------------------------------------

void ProjectGalleryItem::DoubleTapAction(const TouchInfo& touch) {
    if (IsControlMode()) return;  // two taps there turn the view, or were two on the button that began it
    const Rectangle* picture = Rectangle::Of(GetMainItemTemplate());
    if (!picture || !picture->ContainsScreenPoint(touch.position)) return;
    // The full rectangles of both bars are left out, so a double tap in a gap between their
    // buttons gives no like either.
    for (const Toolbar* bar : {&Main::TopToolbar(), &Main::BottomToolbar()})
        if (Rectangle::Of(&bar->Owner())->ContainsScreenPoint(touch.position)) return;
    if (!IsCoveredAt(ItemTemplate()->Owner(), touch.position)) social_.LikeOnce();
}

void ProjectGalleryItem::SwipeDownAction() {
    if (DetailsView::Current()) App::NavigateBack();
}

void ProjectGalleryItem::SwipeUpAction() {
    // The check for an open popup keeps a second stroke from stacking another one on it.
    if (IsPublishedOnline() && !IsControlMode() && !PopupsManager::IsShown<CommentsPopup>())
        CommentsPopup::Create(this);
}

// ---- The project -------------------------------------------------------------------------------------------------

Ref<OnlineProjectData> ProjectGalleryItem::OnlineData() const { return project_.As<OnlineProjectData>(); }
Ref<UserTopInfo> ProjectGalleryItem::Author() const { return project_->Owner().As<UserTopInfo>(); }
bool ProjectGalleryItem::IsPublishedOnline() const { return OnlineData() && IsPublished(); }

// A project of this device counts as one's own. One from the server does so only if its author is
// known and is the current user.
bool ProjectGalleryItem::IsMine() const {
    if (!OnlineData()) return true;
    const Ref<UserTopInfo> author = Author();
    return author && author->IsCurrent();
}

// Without a handler from the list nothing can be opened. With one, a project of this device can be
// edited, and one from the server if it is marked editable or is the user's own render that isn't
// published yet.
bool ProjectGalleryItem::AllowEditRoom() const {
    const Ref<OnlineProjectData> online = OnlineData();
    return actions && actions->editButtonAction && (!online || online->editable || AllowPublish());
}

// While one of these is open, IsFocusedFullScreen() of the base class is false.
bool ProjectGalleryItem::IsShownPopup() const {
    return PopupsManager::IsShown<CommentsPopup>() || PopupsManager::IsShown<NewPostDialog>() ||
           MessageBox::IsDialogShown();
}

// ---- Sizes -------------------------------------------------------------------------------------------------------

std::string ProjectGalleryItem::ItemTemplateName() const {
    return IsFullScreen() ? "Projects/online-project-fullscreen-item-with-likes"
                          : "Projects/online-project-item-with-likes";
}

Vec2 ProjectGalleryItem::ImageOnlySize() { return {400, Device::IsPortrait() ? 410 : 350}; }

Vec2 ProjectGalleryItem::Size() const {
    // The longer side is the width however the device is held: a screen of 800 by 1200 gives 1200
    // by 800.
    if (IsFullScreen())
        return {std::max(Device::Width(), Device::Height()), std::min(Device::Width(), Device::Height())};
    if (isImageOnly_) return ImageOnlySize();
    const bool isLow = Device::IsLandscapePhone() && Device::IsWideAspectRatio() && !Device::IsDesktop();
    return {400, isLow ? 470 : 550};
}

// For a panorama the limit follows the field of view that suits the room: with 80 it is 3.5 * 80 /
// 100 = 2.8, and 100 leaves the usual 3.5. A room whose area is unknown (0) keeps the usual limit.
float ProjectGalleryItem::MaxZoom() const {
    const float usual = PinchableImageGalleryItem::MaxZoom(), area = project_->RoomArea();
    if (!IsPanoramaRender() || area == 0) return usual;
    const float longer = std::max(project_->RoomWidth(), project_->RoomLength());
    return usual * CameraHelper::GetMaxFieldOfView(longer, 3, area) / 100;
}

float ProjectGalleryItem::GetDefaultZoomFactor() const {
    const bool isPlansCard = IsPlan() && !IsFullScreen();
    return isPlansCard || Is2DView() || IsPanoramaRender() ? 1 : PinchableImageGalleryItem::GetDefaultZoomFactor();
}

// ---- Its life ----------------------------------------------------------------------------------------------------

ProjectGalleryItem::CellWork& ProjectGalleryItem::Work() {
    if (!work_) work_ = std::make_unique<CellWork>();
    return *work_;
}

void ProjectGalleryItem::Load(Rectangle* itemTemplate) {
    if (!itemTemplate) return ErrorHelper::LogError("itemTemplate is null, name:" + ItemTemplateName());
    // This must come before the base class takes the new template, so that downloads and the
    // viewer of the old cell are ended first.
    if (IsLoaded()) Unload();  // from a list's cell into a slide
    PinchableImageGalleryItem::Load(itemTemplate);
    SceneObject& cell = itemTemplate->Owner();
    if (auto* ground = cell.Get<Image>(); ground && IsFullScreen())
        ground->SetColor(Colors::kClear), ground->SetShadows({});
    Refresh();
    // A plan is fetched again when the unit changes; for other views filling the parts anew is
    // enough. The subscription is held by CellWork, so it ends with the cell.
    Work().unitChanged = GuiUtils::UseInchesChanged.Subscribe([this] { is2DView_ ? Reload() : Refresh(); });

    if (auto* button = longTapCommand ? cell.GetBelow<Button>() : nullptr) {
        auto* longTap = button->Owner().GetOrAdd<UILongTap>();
        // That disposes its command with the cell; the card's own serves the next cell too.
        longTap->command = Make<CustomActionCommand>([command = longTapCommand] { command->Click(); },
                                                     longTapCommand->GetLogEventId());
        longTap->visibility = longTapVisibility;
    }
    social_.SuspendInput();
    // This comes last, so that the list is handed a card whose parts are already filled.
    if (actions && actions->loadedAction) actions->loadedAction(*this);
}

void ProjectGalleryItem::Unload() {
    // Counted before anything is cancelled, so that an answer arriving during the cancelling is
    // already dropped by Fetch().
    loads_++;
    hasPictureFailed_ = isLargeTextureLoaded_ = false;
    // Moved out first, so work_ is empty while its contents are being ended. The subscription to
    // the unit goes when `ended` leaves this block.
    if (const auto ended = std::move(work_)) {
        ended->retry.Stop();
        LoadingImage::Hide(ended->largeSpinner.Lock(), true);
        for (const auto ticket : ended->downloads) DownloadManager::CancelDownload(ticket);
    }
    // The member is cleared before the viewer is disposed, so nothing reached from there can find
    // a disposed one.
    if (const auto viewer = std::exchange(panoramaCameraController, nullptr)) viewer->Dispose();
    social_.Unload();
    PinchableImageGalleryItem::Unload();
}

void ProjectGalleryItem::Reload() {
    if (!IsLoaded()) return;
    Unload();
    // The template is asked for again after Unload(), because Load() without one would only log an
    // error.
    if (ItemTemplate()) Load(ItemTemplate());
}

void ProjectGalleryItem::Dispose() {
    if (projectMenuToolbar_) projectMenuToolbar_->Dispose();
    social_.Dispose();
    if (IsControlMode()) SetIsControlMode(false);
    PinchableImageGalleryItem::Dispose();
}

void ProjectGalleryItem::SuspendTransition(bool suspend) {
    // While the person types, the transition stays suspended even when the caller passes false.
    PinchableImageGalleryItem::SuspendTransition(suspend || social_.IsTyping());
    if (suspend) social_.SuspendInput();
}

// ---- Fetching the picture ----------------------------------------------------------------------------------------

ItemTypeEnum ProjectGalleryItem::GetItemType() const {
    // The width is compared in pixels: 400 units at a scale of 1.5 are 600 and get a thumbnail, at
    // a scale of 2 they are 800 and don't. This test comes first, so it holds for a narrow full
    // screen too.
    if (rect.width * Device::DpiScale() < kSmallPixels) return ItemTypeEnum::Small;
    return IsFullScreen() ? ItemTypeEnum::Large : ItemTypeEnum::Medium;
}

// An empty result also tells LoadContent() and UpdateLoadingLayer() that there is nothing to wait
// for.
std::string ProjectGalleryItem::Url() const {
    const Ref<OnlineProjectData> online = OnlineData();
    if (!online) return "";
    // A panorama is large: its thumbnail is there to look at meanwhile.
    return online->GetTextureUrl(IsPanoramaRender() && !Is2DView() ? ItemTypeEnum::Small : GetItemType(), Is2DView());
}

void ProjectGalleryItem::LoadContent() {
    PinchableImageGalleryItem::LoadContent();
    // A picture that is already there, or none to fetch, counts as the final one, and no request
    // is made.
    isLargeTextureLoaded_ = GetTexture() || Url().empty();
    if (!isLargeTextureLoaded_) RequestPicture(false);
}

void ProjectGalleryItem::Fetch(const std::string& url, bool cacheOnly, bool showError,
                               std::function<void(Ref<Texture>)> then) {
    // The count is noted when the request starts. If it was 4 and Unload() has made it 5, the
    // answer is dropped, as it is when the card itself is gone. That is why callers may capture a
    // plain `this` in `then`. An empty texture is passed on as none, so they have one kind of
    // failure to handle.
    const auto answer = [card = WeakRef(this), load = loads_, then = std::move(then)](const Ref<Texture>& picture) {
        if (card && card->loads_ == load) then(picture && !picture->IsEmpty() ? picture : nullptr);
    };
    const auto ticket =
        ImagesApi::DownloadAndCacheTexture(url, answer, {.cacheOnly = cacheOnly, .showError = showError});
    Work().downloads.push_back(ticket);
}

// On a repeat, the ticket cleared here belongs to a download that has already answered. Only the
// first attempt may show an error, otherwise a lost connection would bring one every few seconds.
void ProjectGalleryItem::RequestPicture(bool isRepeated) {
    Work().downloads.clear();
    Fetch(Url(), false, !isRepeated, [this](const Ref<Texture>& picture) {
        // The flag stays set while a repeat is under way, so the failure sign remains until a
        // picture arrives or the cell is left.
        hasPictureFailed_ = !picture;
        if (picture) return LoadTexture(picture), LoadLarge();
        UpdateLoadingLayer();
        // Each failure plans the next attempt, without a limit. Unload() stops the routine.
        Work().retry = StartRoutine(*this, After(kRetrySeconds, [this] { RequestPicture(true); }));
    });
}

// It takes the place of a panorama's thumbnail. Any other card only has it at hand for the whole screen.
void ProjectGalleryItem::LoadLarge() {
    // OnlineData() needs no check here: this runs only after a picture was fetched from Url(),
    // which is empty without it.
    const std::string url = OnlineData()->GetTextureUrl(ItemTypeEnum::Large, Is2DView());
    if (url.empty()) return;
    // The same address means that the picture just fetched was the large one already, as on a wide
    // full screen without a panorama.
    isLargeTextureLoaded_ = url == Url();
    if (isLargeTextureLoaded_) return;
    const bool isShown = IsFullScreen() || (IsPanoramaRender() && !Is2DView());
    if (const DetailsView* view = DetailsView::Current(); view && IsPanoramaRender())
        Work().largeSpinner = LoadingImage::Create(view->GetLoadingRect());
    // One flag decides two things: a picture that won't be shown is requested with cacheOnly, and
    // its answer doesn't replace what the cell shows.
    Fetch(url, !isShown, true, [this, isShown](const Ref<Texture>& picture) {
        // Set even when no picture came: nothing larger is awaited any more, and the smaller one
        // stays.
        isLargeTextureLoaded_ = true;
        LoadingImage::Hide(Work().largeSpinner.Lock(), true);
        if (picture && isShown) LoadTexture(picture);
    });
}

// The person may be looking around already: the sharper panorama goes on from there.
void ProjectGalleryItem::LoadTexture(Ref<Texture> picture) {
    // ShowPanorama() makes a viewer only when there is none, so the old one has to be taken away
    // before the new texture is set. It is kept until its view has been handed over, then
    // disposed.
    const auto before = std::exchange(panoramaCameraController, nullptr);
    SetTexture(std::move(picture));
    if (!before) return;
    if (panoramaCameraController) panoramaCameraController->LookAs(*before);
    before->Dispose();
}

// The viewer's image is copied into a readable texture. Without a viewer, or if the copy fails,
// the card's whole picture is returned.
Ref<Texture> ProjectGalleryItem::GetShownTexture() const {
    const auto view = panoramaCameraController
                          ? TextureUtils::CreateReadableTexture(panoramaCameraController->GetRenderTexture())
                          : nullptr;
    return view ? view : GetTexture();
}

// ---- Showing it --------------------------------------------------------------------------------------------------

bool ProjectGalleryItem::IsWholePlan() const {
    const Ref<Texture> picture = GetTexture();
    // In a list this concerns upright photos of plans, such as 600 by 800. A wide one may fill its
    // cell and lose its edges.
    const bool isUpright = picture && picture->Height() > picture->Width();
    return Is2DView() || (isUpright && IsPlan() && project_->IsPhoto() && !IsFullScreen());
}

void ProjectGalleryItem::UpdateImage() {
    if (!ItemTemplate()) return;
    const Ref<Texture> picture = GetTexture();
    const bool isPanorama = picture && IsPanoramaRender() && !Is2DView();
    if (Image* image = GetMainImage()) {
        image->Owner().SetActive(picture && !isPanorama);
        image->SetOverrideSprite(picture ? Make<Sprite>(picture) : nullptr);
        image->SetColor(Colors::kWhite);
        if (auto* fitter = image->Owner().Get<AspectFitter>(); fitter && picture) {
            const bool isWhole = IsFullScreen() || IsWholePlan();
            // FitInParent shows the whole picture with margins, EnvelopeParent fills the area and
            // cuts the rest. In an area of 400 by 350, a picture of 800 by 600 becomes 400 by 300
            // with the first, and about 467 by 350 with the second.
            fitter->SetMode(isWhole ? AspectFitter::Mode::FitInParent : AspectFitter::Mode::EnvelopeParent);
            fitter->SetRatio(float(picture->Width()) / float(picture->Height()));
        }
    }
    UpdateLoadingLayer();
    parts::Show(Part("3-PanoramaImage"), isPanorama);
    if (isPanorama) ShowPanorama();
    ProcessCheckedIcon();
}

void ProjectGalleryItem::ShowPanorama() {
    auto* view = PartWith<RawImage>("3-PanoramaImage");
    if (!view) return;
    // An existing viewer is kept, so updating the parts again doesn't lose the direction in which
    // the person looks.
    if (!panoramaCameraController) {
        // It is drawn again at every step of a list: there it is no larger than its cell.
        const Vec2 cell = ItemTemplate()->Size() * Device::DpiScale();
        // A cell of 400 by 550 at a scale of 2 is drawn with at most 1100 pixels a side. The lower
        // bound of 1 covers a cell that has no size yet.
        const int most =
            IsFullScreen() ? PanoramaCameraController::kLargestSide : std::max(1, int(std::max(cell.x, cell.y)));
        panoramaCameraController = Make<PanoramaCameraController>(ItemTemplate()->Owner(), GetTexture(), most);
    }
    view->SetTexture(panoramaCameraController->GetRenderTexture());
    SetPanoramaRotation();
}

void ProjectGalleryItem::UpdateLoadingLayer() {
    SceneObject* layer = Part("2-Loading");
    if (!layer) return;
    const bool hasPicture = bool(GetTexture());
    auto* ground = layer->Get<Image>();
    ground->SetEnabled(Is2DView() || !DetailsAppScreen::IsCurrent());
    ground->SetColor(Is2DView() ? Colors::kWhite : Colors::kField);  // a plan's picture is white up to its edges
    parts::Show(parts::Find(layer, "Icon"), !hasPicture);
    parts::Show(parts::Find(layer, "Failure"), hasPictureFailed_);
    SceneObject* spinner = parts::Find(layer, "Spinner");
    // The spinner needs a loaded card, something to fetch, and neither a picture nor a failure.
    // One that is already turning isn't started again.
    const bool isWaiting = !hasPicture && !hasPictureFailed_ && IsLoaded() && !Url().empty();
    if (!isWaiting) LoadingImage::Hide(spinner);
    else if (spinner && !spinner->IsActive()) LoadingImage::Show(spinner);
}

void ProjectGalleryItem::SetTicked(std::optional<bool> ticked) {
    // The mark is rebuilt only on a change. None means no mark at all, while false shows an empty
    // one.
    if (std::exchange(isTicked_, ticked) != ticked) ProcessCheckedIcon();
}

void ProjectGalleryItem::ProcessCheckedIcon() {
    if (!ItemTemplate()) return;
    // The old mark is found by the name given to the new one below. Without that name, marks would
    // pile up with each update.
    if (SceneObject* mark = Part("selectableItemObject")) mark->Destroy();
    if (isTicked_) {
        const char* name = *isTicked_ ? "Projects/Edit/check-item" : "Projects/Edit/uncheck-item";
        if (const auto mark = Templates::Instantiate(name, &ItemTemplate()->Owner()))
            mark->SetName("selectableItemObject");
    }
    // The button gives way while cards are being ticked, and in the plan view, where there is no
    // panorama to turn.
    if (IsPanoramaRender() && !IsFullScreen()) parts::Show(Part("PanoramaButton"), !isTicked_ && !Is2DView());
}

}  // namespace app
