/*
 * Offers the introduction videos and decides where they play: in the browser, in the player dialog
 * or from a sheet of tiles. The sheet joins a gallery with VideoTutorialsList, which turns the
 * chosen tile's number into an address and opens VideoPlayerDialog. The prompt of the first run
 * goes through the same ShowVideoTutorials as other callers, and remembers a yes or a no in
 * Settings::VideoTutorialShowed.
 */
#include "app/onboarding/video/VideoTutorials.h"

#include "app/onboarding/video/VideoPlayerDialog.h"
#include "app/server/api/ServerAddresses.h"
#include "app/shell/FirstSteps.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "engine/native/Native.h"

namespace app {

bool VideoTutorials::AreThere() { return !ServerAddresses::Current().videos.empty(); }

// Number 3 gives "/intro3.mp4" after the host. Neither the range nor the host is checked here, so
// callers ask AreThere first.
std::string VideoTutorials::VideoUrl(int number) {
    return Concat(ServerAddresses::Current().videos, "/intro", number, ".mp4");
}

void VideoTutorials::ShowVideoTutorials(bool onlyOne) {
    if (!AreThere()) return;
    const std::string& playlist = ServerAddresses::Current().pages.videoPlaylist;
    // The playlist wins over onlyOne. A mobile device without one falls through to the player or
    // the sheet, like a desktop.
    if (Device::IsMobile() && !playlist.empty()) Native::Get().OpenAddress(playlist);
    else if (onlyOne) VideoPlayerDialog::Show(VideoUrl(1));
    else Make<VideoTutorialsDialog>();
}

void VideoTutorials::ShowWatchTutorialVideosNotification() {
    // Any one of these is enough to stay silent, and then nothing is logged.
    if (!AreThere() || !FirstSteps::isUserFirstRun || Settings::VideoTutorialShowed() ||
        !AppSettingsController::AppSettingsData().enableTutorialVideo || !EditorHelper::IsLoaded())
        return;
    // Captures nothing, so the button actions can hold copies of it and run after this function
    // has returned.
    const auto log = [](const char* label) { AppAnalytics::LogEvent("Tutorial", "TutorialVideoShow", label); };
    const auto watch = [log] { ShowVideoTutorials(true), Settings::VideoTutorialShowed.Set(true), log("Watch"); };
    const auto decline = [log] { Settings::VideoTutorialShowed.Set(true), log("Cancel"); };
    // "Ask me later" only logs: the setting stays unset, and a later call can offer the video
    // again.
    NotificationPrompt::Show(
        {.title = "#WatchTutorialVideoMessage",
         .buttons = {DialogButton("Watch Now", watch), DialogButton("Ask me later", [log] { log("Later"); })},
         .cancelButton = DialogButton("No, thanks", decline),
         .activeButton = 1});
    log("PromptShowed");
}

// ---- The sheet ---------------------------------------------------------------------------------------------------

VideoTutorialGalleryItem::VideoTutorialGalleryItem(int number) : number(number) {
    // The id is the translation key as well: number 2 gives "#VideoTutorial2Caption".
    id = Concat("#VideoTutorial", number, "Caption");
    caption = Caption::Key(id);
}

void VideoTutorialGalleryItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    // The packaged picture, such as intro2.jpg, is used only when the base has set no texture.
    if (!GetTexture())
        SetTexture(TextureUtils::LoadFromAssets(Concat("Gui/Icons2/VideoTutorials/intro", number, ".jpg")));
}

void VideoTutorialGalleryItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    // Without a template there is no label to fill.
    if (itemTemplate) itemTemplate->Owner().GetBelow<Label>()->SetText(caption.Text());
}

std::vector<std::vector<int>> VideoTutorialsList::RowsPattern() const {
    return Device::IsLandscape() ? std::vector<std::vector<int>>{{1}, {2}} : std::vector<std::vector<int>>{{1}};
}

// Uses the same test of orientation as RowsPattern; the two have to change together.
float VideoTutorialsList::FitColumns() const { return Device::IsLandscape() ? 2 : 0; }

void VideoTutorialsList::Init() {
    forceSelectionChanged = true;
    ItemList tiles;
    // Counts from 1, because the number goes unchanged into the video's address, the picture's
    // name and the caption's key.
    for (int number = 1; number <= VideoTutorials::kCount; number++)
        tiles.push_back(Make<VideoTutorialGalleryItem>(number));
    SetItems(std::move(tiles));
    // Subscribed after the tiles are in, so a change of selection while the list is being filled
    // can't open a player.
    SelectionChanged.Subscribe(*this, [this] {
        if (const auto tile = SelectedItem().As<VideoTutorialGalleryItem>())
            VideoPlayerDialog::Show(VideoTutorials::VideoUrl(tile->number));
    });
}

void VideoTutorialsDialog::Init() {
    BottomSheetPopup::Init();
    InitTitle(I18n::Translate("#VideoTutorialsTitle"));
    SceneObject& place = Rectangle::Create("Videos", &ContentContainer())->Owner();
    // The height below the top menu: with a screen of 800 and a menu of 60, the videos get 740.
    place.Add<LayoutElement>()->SetPreferredHeight(GuiUtils::ScreenSize().y - float(GuiUtils::TopMenuHeight()));
    Show(Behind::Dimmed);
    galleryController_ =
        Make<GalleryController>(*UIGalleryBase::Create<UITileGallery>(place), Make<VideoTutorialsList>());
}

void VideoTutorialsDialog::DestroyPopup() {
    // Emptied first, so a second call disposes of nothing twice. The gallery's controller goes
    // before the base takes down the sheet that holds it.
    if (const auto controller = std::exchange(galleryController_, nullptr)) {
        controller->Command()->Dispose();
        controller->Dispose();
    }
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
