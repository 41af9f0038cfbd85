/*
 * Plays a person's first run of the application and checks what the onboarding shows, asks and
 * praises on the way. FirstRun adds to NewUser the steps that many tests share: going through the
 * slides, starting in a room or at the first question in 3D, picking tiles and dragging furniture
 * out of the catalog. A test drives the simulated person by taps, drags and passing seconds, then
 * reads hints, questions, settings and the document. Which hint comes depends on flags in Settings
 * and Session, so a test that wants to skip some sets these first and then calls
 * OnboardingFlowController::Clear.
 */
#include "app/editor/PackagedHome.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/editor/catalog_ui/FurnitureInfoDatasource.h"
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/finishes/TexturesPopup.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture_edit/ItemCommands.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/editor/views3d/RenderCommands.h"
#include "app/gallery/Designs.h"
#include "app/onboarding/NewUser.h"
#include "app/onboarding/flow/OnboardingFlowController.h"
#include "app/onboarding/flow/SuggestPraiseController.h"
#include "app/onboarding/flow/TutorialActions.h"
#include "app/onboarding/flow/UserActionsController.h"
#include "app/onboarding/hints/BlueCircleHints.h"
#include "app/onboarding/hints/CatalogPromptHints.h"
#include "app/onboarding/hints/ChatPrompt.h"
#include "app/onboarding/hints/JoystickHints.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Screens.h"
#include "app/state/SelectionManager.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppSettingsController.h"
#include "document/storage/AutosaveStorage.h"
#include "engine/canvas/Slider.h"
#include "support/TestBackend.h"

namespace app::test {
namespace {

// Finds the button by its command and not by its caption, so it works in each language. Throws
// where there is none, so the test names the missing command and doesn't stumble over a null
// pointer.
template <class T>
Rect ButtonPlace() {
    const auto button = FindScreenButton<T>();
    if (!button) throw std::runtime_error("there is no button for " + ClassName<T>());
    return button->ItemTemplate()->ScreenRect();
}

class FirstRun : public NewUser {
protected:
    void GoThroughSlides() {
        ASSERT_EQ(ScreenName(), "OnboardingAppScreen");
        // The first slide has nothing to go back to.
        EXPECT_FALSE(Find("BACK"));
        for (int i = 1; i <= 4; i++) Look(Concat("slide", i)), Tap("NEXT");
        ASSERT_EQ(ScreenName(), "OnboardingPrefAppScreen");
    }
    // The tile that is seen first in the open sheet, or a later one.
    static Vec2 Tile(size_t index = 0) {
        // The sheet can hold several lists. The one below "Items" is taken if that exists,
        // otherwise the one with the most contents. Without a list, or with an index beyond the
        // visible items, this throws and the test ends there.
        const auto lists = Canvas::PopupLayer().Owner().GetAllBelow<UIGalleryBase>(false);
        const auto items = Canvas::PopupLayer().Owner().Find("Items");
        if (lists.empty()) throw std::runtime_error("no list is open");
        const UIGalleryBase* list =
            items ? items->GetBelow<UIGalleryBase>()
                  : std::ranges::max(lists, {}, [](const auto* each) { return each->Contents().size(); });
        return list->VisibleItems().at(index).item->ItemTemplate()->ScreenRect().Center();
    }
    void CloseSheets() {
        Person().Seconds(1);
        // Another popup may appear once one is closed, hence up to four rounds with a second
        // between them. It doesn't check that nothing is left.
        for (int i = 0; i < 4 && Dialog::IsShown(); i++) Dialog::HideAllPopups(), Person().Seconds(1);
    }
    // Out of the catalog, to that share of the screen.
    void DragInFirstTile(Vec2 to) {
        Vec2 from = Tile();
        Input::MouseMove(from), Input::MouseDown(MouseButton::Left), Person().Frames();
        // First sideways at the height of the tile, to a tenth of the width from the edge, which
        // is the right one in mirrored languages; only then to the goal. Since from moves along,
        // the steps grow: of 150 pixels the first covers 10 and the second 2/15 of the remaining
        // 140. The fifteenth has the share 1 and so lands exactly on next, where the second leg
        // begins.
        for (const Vec2 next :
             {Vec2(Camera::ScreenSize().x * (I18n::IsRtl() ? .9f : .1f), from.y), Camera::ScreenSize() * to})
            for (int i = 1; i <= 15; i++)
                Input::MouseMove(from = glm::mix(from, next, float(i) / 15)), Person().Frames();
        Input::MouseUp(MouseButton::Left);
        // Until the models are there, a check of the room could come too early.
        Require(Person().WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; }));
    }
    // Either of the two will do, since a question may come without the other part.
    bool IsAsking() { return Person().Find("shadow-progressbar-prompt") || Person().Find("SkipAllButton"); }
    std::string Question() {
        Await("a question", [&] { return IsAsking(); });
        // The key and not the shown text, so the comparison holds in each language.
        return TutorialActions::CurrentHint()->promptTitleKey;
    }
    void SeenBefore(std::initializer_list<Setting<bool>> flags) {
        for (const auto& flag : flags) flag.Set(true);
    }
    // The time stands still while the backend is asked for designs: it has only a few seconds for that.
    void BeginKitchen() {
        Require(Person().Tap(I18n::Translate("#RoomKitchenAdd")));
        // The limit is 20 seconds of real time, because Frame::Run(0) doesn't move the simulated
        // one. When it is over, the test goes on and its next step shows what is missing.
        for (const double end = Clock::Steady() + 20; PleaseWaitPopup::IsShown() && Clock::Steady() < end;)
            Frame::Run(0), std::this_thread::sleep_for(std::chrono::milliseconds(5));
        Person().Seconds(1);
    }
    // In the very first run, with no hint due.
    void StartInFirstRoom(ServerAddresses server = {}) {
        Start(std::move(server)), GoThroughSlides();
        Tap("#RoomBedroom"), Tap("button-next"), Tap("button-buy"), Tap("button-next"), ChooseShape();
        // Drops what the flow has queued up to here.
        OnboardingFlowController::Clear();
    }
    // At the first question.
    void StartIn3D(const char* type) {
        StartInRoom(type);
        // These three would come before the questions otherwise. They have to be marked before
        // Clear and before 3D is shown.
        SeenBefore({Settings::MoveWallHintShowed, Settings::Room2d3dHintShowed, Settings::Joystick3DHintShowed});
        OnboardingFlowController::Clear();
        Show3D();
        Question();
    }
    // The first room of the level that is viewed now, looked up at each call, so it follows when
    // another project is opened.
    static document::Room& Room() { return *EditorHelper::ViewedLevel()->Rooms()[0]; }
};

// One way through the test below: the edition, an index into kScreens and the language.
struct Who {
    const char* edition;
    size_t screen;
    const char* language;
};

class WholeWay : public FirstRun, public testing::WithParamInterface<Who> {};

// One long story from the first start to the photo. Each part relies on the state that the one
// before left behind, so a step can't be moved or left out without looking at those after it.
TEST_P(WholeWay, FromTheFirstStartToAFurnishedRoom) {
    const bool isKitchen = GetParam().edition == std::string("kitchen");
    Settings::SetAppId(GetParam().edition);
    Sit(kScreens[GetParam().screen], GetParam().language);
    Start();

    // The welcome.
    GoThroughSlides();
    // Only the edition for all rooms has to ask which one it is; the others know.
    if (Settings::App() == Settings::AppType::All) Look("which"), Tap("#RoomBedroom");
    // The smallest size. The area is checked against it once the room exists.
    Canvas::BackgroundLayer().Owner().GetBelow<Slider>(false)->SetValue(0);
    Person().Seconds(.5f);
    Look("size"), Tap("button-next");
    // The welcome counts as seen after the last button and not before; whoever leaves earlier gets
    // it again.
    EXPECT_FALSE(Settings::OnboardingIsShowed());
    Look("ready"), Tap("button-buy");
    EXPECT_TRUE(Settings::OnboardingIsShowed());
    // Here the editions for one kind of room catch up: they show a page on which the room is
    // added.
    if (Settings::App() != Settings::AppType::All) Tap(RoomBuilderStorage::DefaultRoomTypeInfo().TitleAdd());
    AwaitText("#OnboardingPref4Title");
    Look("styles"), Tap(ToUpper(I18n::Translate("#TraditionalStyleName")));
    ChooseShape();
    EXPECT_EQ(Room().RoomType(), isKitchen ? "kitchens" : "bedroom");
    EXPECT_EQ(EditorHelper::OpenProject()->styles, std::vector{RoomStyles::Traditional});
    EXPECT_LE(Room().GetArea(EditorHelper::ViewedLevel()->GetBoundingWalls(Room())), 12.01f) << "a small one";

    // The plan.
    AwaitHint("MoveWallBalloon");
    Look("wall");
    const Vec2 dot = PlaceOf(Person().Find("Highlight(Clone)")).Center(), before(Room().Size());
    ExpectPointsAt("MoveWallBalloon", {dot.x, dot.y, 0, 0}, 40);
    // Away from the room, so that it grows: down on a portrait screen and to the right otherwise.
    const Vec2 way = (Device::IsPortrait() ? Vec2(0, -60) : Vec2(60, 0)) * Canvas::Scale();
    // Starts a quarter of the way before the dot and ends three quarters behind it. At a scale of
    // 1 on a wide screen that is from 15 pixels left of it to 45 right of it.
    Person().DragFrom(dot - way / 4.f, dot + way * .75f, 40);  // a finger seldom meets its middle
    Person().Seconds(1);
    EXPECT_GT(glm::length(Vec2(Room().Size())), glm::length(before) + .1f) << "the dot is on a wall";
    EXPECT_TRUE(Find("Great") && !Hint() && UserActionsController::RoomResizedByDrag());
    // Tapping beside things stands for a person who looks around; the next hint has up to eight
    // rounds of four seconds to come.
    for (int i = 0; i < 8 && !Hint(); i++) TapBeside(), Person().Seconds(4);
    AwaitHint("EditRoomBlueCircleHintFlowItem");
    Look("circle");
    const Rect accent = PlaceOf(Person().Find("Accent"));
    // The circle has to surround the button that it speaks of, and not just be near it.
    EXPECT_TRUE(ButtonPlace<BackTo3D>().Contains(accent.Center()));
    EXPECT_TRUE(accent.x >= 0 && accent.Right() <= Camera::ScreenSize().x) << "it can be read";
    Tap("Accent");

    // 3D, and the questions.
    AwaitHint("Joystick3DHint");
    Look("joystick");
    ExpectPointsAt("Joystick3DHint", PlaceOf(Person().Find("Joystick")));
    EXPECT_EQ(Question(), "#AskForWallChange") << "the style is known already";
    Look("question"), Tap("Yes");
    // The material ids of all walls in one string, so a change of a single wall already makes a
    // difference.
    const auto finishes = [] {
        std::string all;
        for (const auto& side : EditorHelper::ViewedLevel()->GetAllWalls(&Room())) all += side->Material()->Id();
        return all;
    };
    const std::string white = finishes();
    Person().TapAt(Tile(3));
    AwaitHint("ToolbarButtonBalloonHint");
    Look("apply");
    EXPECT_NE(finishes(), white);
    EXPECT_TRUE(Person().Find("NotificationBox") || Person().Find("NotificationBoxEmoji"));
    // The tile changed one wall or more; the balloon now has to point to the button that takes the
    // finish to the rest.
    ExpectPointsAt("ToolbarButtonBalloonHint", PlaceOf(Find("#ApplyToAllShort")), 40);
    CloseSheets();
    EXPECT_FALSE(Hint());

    EXPECT_EQ(Question(), "#AskForPlinth");
    Tap("Yes"), CloseSheets();
    // Yes alone has to show the plinth, without a choice in the sheet.
    EXPECT_FALSE(EditorHelper::ViewedLevel()->GetAllWalls(&Room())[0]->Plinth()->IsHidden());
    EXPECT_EQ(Question(), "#AskForFloorChange");
    Tap("No");

    int added = 0;
    // How many pieces are asked for depends on the room, so the loop goes on while the current
    // question is about furniture; at least three are expected below.
    for (; TutorialActions::CurrentHint().As<AddFurniturePromptHint>(); added++) {
        Question(), Tap("Yes"), Person().Seconds(1);
        // The hand shows how to drag, and that just once, with the first piece.
        EXPECT_EQ(bool(Person().Find("Hand(Clone)")), added == 0);
        if (added == 0) Look("hand");
        // Each piece lands 7% of the width further right, at .4, .47, .54 and so on, and not on
        // the one before.
        DragInFirstTile({.4f + .07f * float(added), .45f});
        CloseSheets();
    }
    EXPECT_GE(added, 3);
    EXPECT_EQ(Session().addedFurnitureCount, added);
    for (const char* question : {"#AskForWindowView", "#AskForCurtainsChange"}) {
        EXPECT_EQ(Question(), question);
        Tap("Yes"), Person().Seconds(1);
        // Leaves out the seven characters of "#AskFor", so the picture is called "WindowView" or
        // "CurtainsChange".
        Look(question + 7);
        Person().TapAt(Tile(1)), Person().Seconds(2);
        // Curtains can be applied to more than one window, so they bring the balloon; the view
        // outside doesn't.
        EXPECT_EQ(bool(Hint("ToolbarButtonBalloonHint")), Contains(question, "Curtains"));
        CloseSheets();
    }
    EXPECT_EQ(Question(), "#AskForCustomPicture");
    Tap("No");
    EXPECT_FALSE(ChatPrompt::Instance());

    // On one's own, until the room is furnished; then the photo.
    Person().Seconds(8);
    while (!TutorialActions::IsFurnished() || Settings::AddedFurnitureCount() < 7) {
        // The count goes on from the pieces of the questions, and at 12 the test gives up, so a
        // room that doesn't become furnished can't keep the loop running.
        ASSERT_LT(added++, 12);
        // No congratulation before the room counts as furnished.
        if (!TutorialActions::IsFurnished()) EXPECT_FALSE(Find("#RoomFurnishedCongrats"));
        Make<AddFurniture>()->Click(), CloseSheets();
        Make<AddFurniture>("Plant")->Click(), Person().Seconds(1);
        DragInFirstTile({.3f + .03f * float(added), .4f});
        CloseSheets();
        if (Find("#RoomFurnishedCongrats")) Look("congrats");
    }
    // The hint for the photo waits until the person is idle, with no sheet open.
    for (int i = 0; i < 12 && !Hint("EditMakePhotoBlueCircle"); i++) TapBeside(), CloseSheets(), Person().Seconds(3);
    AwaitHint("EditMakePhotoBlueCircleHintFlowItem");
    Look("photo");
    EXPECT_TRUE(ButtonPlace<RenderModeState>().Contains(PlaceOf(Person().Find("Accent")).Center()));
    AppSettingsController::BackendUrl.Set([] { return "http://127.0.0.1:1"; });  // without one there is no photo mode
    Tap("Accent"), Tap("#GotIt");
    AwaitHint("EditCameraDragHintFlowItem");
    Look("camera");
    // A movement sideways isn't what the hint teaches, so it has to stay; the one up or down
    // closes it.
    GestureSystem::TwoFinger.Raise(TwoFingerAction::DragHorizontally), Person().Seconds(2);
    EXPECT_TRUE(Hint("EditCameraDragHintFlowItem"));
    GestureSystem::TwoFinger.Raise(TwoFingerAction::DragVertically), Person().Seconds(2), TapBeside();
    AwaitHint("EditMakePhotoBlueHintFlowItem");
    Look("shutter");
    Rect shutter = ButtonPlace<MakePhoto>();
    const Rect choice = PlaceOf(Person().Find("RenderModeUI"));  // between photo and panorama, above it
    EXPECT_FALSE(PlaceOf(Hint("EditMakePhotoBlueHintFlowItem")).Overlaps(choice));
    // The balloon may point over the choice that lies above the button. So the target reaches from
    // the lower edge of the button to the upper edge of the choice: from 20 to 140 makes a height
    // of 120.
    shutter.height = choice.Top() - shutter.y;
    ExpectPointsAt("EditMakePhotoBlueHintFlowItem", shutter);
    // Nobody taps here; the hint has to go by itself.
    Person().Seconds(11);
    EXPECT_FALSE(Hint());
}

// Not each combination, as one run is long: the full edition on two screens, once in a mirrored
// language, the kitchen on the same two, and the bedroom on another.
INSTANTIATE_TEST_SUITE_P(, WholeWay,
                         testing::Values(Who{"all", 0, "en"}, Who{"all", 3, "ar"}, Who{"kitchen", 0, "en"},
                                         Who{"kitchen", 3, "en"}, Who{"bedroom", 1, "en"}));

TEST_F(FirstRun, WhoSkipsEverythingIsLeftAlone) {
    Start();
    GoThroughSlides();
    // Takes the pages as they are, without choosing anything.
    Tap("button-next"), Tap("button-next"), Tap("button-buy");
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "RoomTypesView");
    Tap("#RoomLivingroomAdd"), Tap("button-next");
    ChooseShape();
    // A skipped style stays empty and isn't filled with a default.
    EXPECT_TRUE(EditorHelper::OpenProject()->styles.empty());
    // The size of the living room when the slider isn't touched, 5.2 by 4.2.
    EXPECT_LT(glm::distance(Vec2(Room().Size()), Vec2(5.2f, 4.2f)), .001f);
    Person().Seconds(2);
    Tap("#Open3DPlan");
    Question(), Tap("SkipAllButton");
    // Closes what still comes, for four rounds, before the silence is checked.
    for (int i = 0; i < 4; i++) {
        if (Hint()) Tap("Button");
        TapBeside(), CloseSheets(), Person().Seconds(5);
    }
    // Changing between plan and 3D is what brings hints elsewhere, so it must not bring any after
    // "skip all".
    Tap("#Open2DPlan"), Person().Seconds(8), Tap("#Open3DPlan"), Person().Seconds(12);
    EXPECT_FALSE(Hint() || IsAsking() || Find("#RoomFurnishedCongrats") ||
                 OnboardingFlowController::CurrentActiveItem());

    // Asked for expressly, the guide begins again, although it was skipped.
    FirstSteps::RestartRoomWizard();
    EXPECT_EQ(Question(), "#OnboardingPref4Title");
}

TEST_F(FirstRun, WhereAllRoomsAreSeenTheGuideGoesToOne) {
    StartIn3D("bedroom");
    Screens::OpenInEditor(PackagedHome("Tutorial"), Screens::WayBack::Home,
                          {{"ScreenView", std::string("PanoramaView")}});
    Await("the home", [] { return !App::IsNavigating() && EditorHelper::ViewedLevel()->Rooms().Count() > 1; });
    // Makes the whole level the viewed room, which the assertion below makes sure of.
    BaseEditorView::Current()->SetFloorplanActive();
    Person().Seconds(2);
    ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
    FirstSteps::RestartRoomWizard();
    // The questions concern a single room, so the guide has to choose one and move the camera
    // there.
    EXPECT_FALSE(BaseEditorView::ViewRoom()->IsLevel());
    EXPECT_FALSE(Question().empty());
}

TEST_F(FirstRun, TheGuideThatBeginsAnewAsksAboutTheRoomThatIsSeenNow) {
    StartIn3D("bedroom");
    const auto home = PlanOfRooms(2, 1);
    const auto& rooms = home->building->Levels()[0]->Rooms();
    // One room of a kind that is asked about its style, and one of a kind that isn't.
    rooms[0]->SetRoomType(RoomTypes::Bedroom), rooms[1]->SetRoomType(RoomTypes::Garage);
    Screens::OpenInEditor(home, Screens::WayBack::Home, {{"ScreenView", std::string("PanoramaView")}});
    Await("the home", [] { return !App::IsNavigating() && EditorHelper::ViewedLevel()->Rooms().Count() > 1; });
    for (const bool isGarage : {false, true}) {
        // The flag is the index too: false is the bedroom at 0, true the garage at 1.
        BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(rooms[isGarage]));
        Person().Seconds(3);
        FirstSteps::RestartRoomWizard();
        EXPECT_EQ(Question(), isGarage ? "#AskForWallChange" : "#OnboardingPref4Title");
        // A style in the project doesn't change how the guide begins: the same room gets the same
        // first question as before.
        EditorHelper::OpenProject()->styles = {RoomStyles::Contemporary};
        FirstSteps::RestartRoomWizard();
        EXPECT_EQ(Question(), isGarage ? "#AskForWallChange" : "#OnboardingPref4Title") << "it was answered";
        // Now the kinds are exchanged without moving the camera, so the guide has to read the type
        // afresh and not keep its list from last time.
        rooms[isGarage]->SetRoomType(isGarage ? RoomTypes::Bedroom : RoomTypes::Garage);
        FirstSteps::RestartRoomWizard();
        EXPECT_EQ(Question(), isGarage ? "#OnboardingPref4Title" : "#AskForWallChange") << "it is another kind";
        // Closes the question, so that the next round doesn't read it as its own.
        Tap("SkipAllButton");
    }
}

TEST_F(FirstRun, TheWelcomeComesAgainUntilItsEndAndNoHintComesTwice) {
    Start();
    Tap("NEXT");
    // A second start in the middle of the welcome; the settings of the first one are kept.
    Start();
    EXPECT_TRUE(Find("#WelcomeTitle") && FirstSteps::isUserFirstRun && Settings::HasKey("StartedUsing"));
    GoThroughSlides();
    Tap("button-next"), Tap("button-next"), Tap("button-buy");

    StartInRoom("bedroom");
    EXPECT_FALSE(FirstSteps::isUserFirstRun);
    AwaitHint("MoveWallBalloon");
    // The hint was seen in the project before, so twenty seconds in a new one must not bring it
    // again.
    StartInRoom("bedroom");
    for (int i = 0; i < 5; i++) {
        TapBeside(), Person().Seconds(4);
        EXPECT_FALSE(Hint());
    }
}

TEST_F(FirstRun, ADragThatBeginsOnTheHintClosesItNotAndATapDoes) {
    Start();
    StartInRoom("bedroom");
    AwaitHint("MoveWallBalloon");
    Person().Seconds(1);
    // The middle of the balloon itself, so both gestures below begin on the hint.
    const Vec2 balloon = Rectangle::Of(Find("Background"))->ScreenRect().Center();
    // A movement of 40 pixels belongs to the plan, even if the balloon lies under the finger.
    Person().DragFrom(balloon, balloon + Vec2(40, 0)), Person().Seconds(1);
    EXPECT_TRUE(Hint("MoveWallBalloon"));
    Person().TapAt(balloon);
    Person().Seconds(1);
    EXPECT_FALSE(Hint("MoveWallBalloon"));
}

TEST_F(FirstRun, TheHintAtAWallGoesOutOfSightWithThePlan) {
    StartInRoom("bedroom");
    AwaitHint("MoveWallBalloon");
    const std::string advice = I18n::Translate("#MoveWallHint");
    // Two points above each other in the plan; dragging between them moves the plan by 40% of the
    // height.
    const Vec2 low = Camera::ScreenSize() * Vec2(.5f, .45f), high = Camera::ScreenSize() * Vec2(.5f, .85f);
    Person().Seconds(1);
    ASSERT_TRUE(Person().Shows(advice));
    for (int i = 0; i < 2; i++) Person().DragFrom(low, high, 10), Person().Seconds(2);
    EXPECT_FALSE(Person().Shows(advice)) << "it would lie on the buttons";
    // Back in small steps of 50 pixels, at most nine, until the wall and with it the advice is
    // seen again.
    for (int i = 0; i < 9 && !Person().Shows(advice); i++)
        Person().DragFrom(low, low - Vec2(0, 50), 30), Person().Seconds(1);
    EXPECT_TRUE(Person().Shows(advice));
}

TEST_F(FirstRun, WhileWallsAreDrawnNothingSaysThatDraggingMovesThem) {
    Start();
    StartInRoom("bedroom");
    AwaitHint("MoveWallBalloon");
    const std::string advice = I18n::Translate("#MoveWallHint");
    // First the mode in which a drag draws, then out of it again: the advice has to go and to come
    // back.
    for (const bool draws : {true, false}) {
        EditorHelper::SetDrawWallsMode(draws), Person().Seconds(1);
        EXPECT_EQ(Person().Shows(advice), !draws);
        if (!draws) continue;
        const auto& walls = EditorHelper::ViewedLevel()->Walls();
        const auto before = walls.Count();
        const Vec2 screen = Camera::ScreenSize();
        Person().DragFrom(screen * Vec2(.5f, .45f), screen * Vec2(.5f, .6f), 10), Person().Seconds(1);
        // The same drag that would move the plan or a wall now adds one.
        EXPECT_GT(walls.Count(), before);
        EXPECT_FALSE(Find("Great")) << "no wall was moved";
    }
}

TEST_F(FirstRun, OnlyAMovedWallIsPraisedAndAWindowSlidesAlongItsWall) {
    Sit(kScreens[3]);
    Start();
    StartInRoom("bedroom");
    AwaitHint("MoveWallBalloon");
    // The views of doors and windows in the open project; the first window among them is used.
    const auto windows =
        ProjectController::Instance()->building->Owner().GetAllBelow<OpeningFurnitureController>(false);
    const auto window = std::ranges::find_if(
        windows, [](const auto* each) { return each->Domain().template As<Furniture>()->Info()->item->IsWindow(); });
    ASSERT_NE(window, windows.end());
    const auto place = [&] { return (*window)->Owner().Position(); };
    // Worked out at each call, as the window is somewhere else after the first drag.
    const auto pixels = [&] { return Vec2(Camera::Main()->WorldToScreen(place())); };
    const Vec3 across = (*window)->Owner().Forward(), along = (*window)->Owner().Right();
    // The direction in pixels of a direction in the room: the point is projected, the projected
    // origin subtracted and the rest brought to length 1.
    const auto onScreen = [](Vec3 way) {
        return glm::normalize(Vec2(Camera::Main()->WorldToScreen(way)) - Vec2(Camera::Main()->WorldToScreen(Vec3(0))));
    };

    Vec3 before = place();
    // Along its wall the window moves alone, by more than .1, and this earns no praise.
    Person().DragFrom(pixels(), pixels() + 50.f * onScreen(along), 4), Person().Seconds(1);
    EXPECT_GT(std::abs(glm::dot(place() - before, along)), .1f);
    EXPECT_FALSE(Find("Great")) << "no wall was moved";

    before = place();  // the window is selected now
    // Across the wall the window can't leave it, so the wall comes along; that is the movement
    // which the hint asks for.
    Person().DragFrom(pixels(), pixels() + 50.f * onScreen(across), 4), Person().Seconds(1);
    EXPECT_GT(std::abs(glm::dot(place() - before, across)), .1f) << "its wall was";
    EXPECT_TRUE(Find("Great") && !Hint());
}

TEST_F(FirstRun, WhoFollowsTheHintNearACornerMovesTheWholeWall) {
    Sit(kScreens[3]);
    StartInRoom("bedroom");
    AwaitHint("MoveWallBalloon");
    const auto& walls = EditorHelper::ViewedLevel()->Walls();
    const Wall& wall = *walls[0];
    const auto pixels = [](Vec2 place) { return Vec2(Camera::Main()->WorldToScreen({place.x, 0, place.y})); };
    // At 9% of the length, close to the corner, and half a unit across the wall.
    const Vec2 from = wall.Start() + wall.Vector() * (.09f * wall.Length()), way = wall.Normal() * .5f;
    Person().DragFrom(pixels(from), pixels(from + way), 4), Person().Seconds(1);
    EXPECT_TRUE(Find("Great"));
    // If the drag had taken the corner instead of the wall, the neighbours would be askew.
    for (const Wall* each : walls) EXPECT_TRUE(IsOrthogonal(*each));
}

// The parameter is an index into kScreens.
class FirstDrags : public FirstRun, public testing::WithParamInterface<size_t> {};

// By a hand that is on its way at once, beside doors and windows.
TEST_P(FirstDrags, EachMovesItsWallAndNotThePlan) {
    Sit(kScreens[GetParam()]);
    StartInRoom("bedroom", {}, "#RoomShapeCorner1");
    AwaitHint("MoveWallBalloon");
    const auto pixels = [](Vec2 place) { return Vec2(Camera::Main()->WorldToScreen({place.x, 0, place.y})); };
    const auto walls = EditorHelper::ViewedLevel()->Walls().FindAll([](const Wall&) { return true; });
    // The loop below uses the index to tell the walls apart, so the number is made sure of first.
    ASSERT_EQ(walls.size(), 6u);
    for (size_t i = 0; i < 5; i++) {
        // At 80% of the wall and not in its middle, where the hint has its dot.
        const Vec2 from = glm::mix(Vec2(walls[i]->Start()), Vec2(walls[i]->End()), .8f), before = walls[i]->Center();
        const Vec2 way = walls[i]->Normal() * .6f, origin = pixels(Vec2(0));
        Person().DragFrom(pixels(from), pixels(from + way), 4);
        // The origin of the room has to stay within a pixel of where it was, or the drag has moved
        // the plan under the finger.
        EXPECT_LT(glm::distance(pixels(Vec2(0)), origin), 1) << i;
        // The wall follows the finger: .6 along its normal, give or take .1.
        EXPECT_NEAR(glm::dot(walls[i]->Center() - before, walls[i]->Normal()), .6f, .1f) << i;
        Person().Seconds(1);
    }
}

INSTANTIATE_TEST_SUITE_P(, FirstDrags, testing::Values(0, 3));

TEST_F(FirstRun, InADividedRoomTheHintIsAtAWallThatMovesAsItShows) {
    Sit(kScreens[3]);
    StartInRoom("bedroom");
    AwaitHint("MoveWallBalloon");
    const auto pixels = [](Vec2 place) { return Vec2(Camera::Main()->WorldToScreen({place.x, 0, place.y})); };
    // From the middle to the side wall, so that the line below goes through the room from one side
    // to the other and divides it.
    const Vec2 middle = Room().Center(), side(Room().Size().Width / 2, 0);
    EditorHelper::SetDrawWallsMode(true), Person().Seconds(1);
    Person().DragFrom(pixels(middle - side), pixels(middle + side), 20), Person().Seconds(1);
    EditorHelper::SetDrawWallsMode(false), Person().Seconds(1);
    ASSERT_EQ(EditorHelper::ViewedLevel()->Rooms().Count(), 2);

    const Vec2 dot = PlaceOf(Person().Find("Highlight(Clone)")).Center();
    // From where the hint is now, downwards, as on an upright screen the hint shows a lower wall.
    Person().DragFrom(dot, dot - Vec2(0, 40) * Canvas::Scale(), 20), Person().Seconds(1);
    EXPECT_TRUE(Find("Great") && !Hint());
}

TEST_F(FirstRun, WhoHasMovedAWallIsNotToldHow) {
    StartInRoom("bedroom");
    const Vec2 wall =
        Vec2(Camera::Main()->WorldToScreen({Room().Center().x + Room().Size().Width / 2 + .05f, 0, Room().Center().y}));
    const float before = Room().Size().Width;
    Person().DragFrom(wall, wall + Vec2(40, 0), 10);
    // An assertion, since the silence below would prove nothing if the wall hadn't moved.
    ASSERT_GT(Room().Size().Width, before + .05f);
    for (int i = 0; i < 12; i++) {
        Person().Seconds(1);
        ASSERT_FALSE(Hint("MoveWallBalloon")) << i;
    }
}

TEST_F(FirstRun, WhoOpensThePlanJustBeforeBeingToldToLearnsToDragWalls) {
    StartInRoom("all", {}, "#RoomShapeTutorial");
    // Goes by single frames and stops in the very frame in which the setting turns true, so the
    // tap comes as early as it can.
    for (int i = 0; i < 900 && !Settings::Room2d3dHintShowed(); i++) Person().Frames();
    Tap("#Open2DPlan");
    Await("a hint", [] { return Hint(); });
    EXPECT_TRUE(Hint("MoveWallBalloon")) << Hint()->Name();
}

TEST_F(FirstRun, AClickOnTheWayToThePlanCountsAlsoWhileItsHintAppears) {
    StartInRoom("all", {}, "#RoomShapeTutorial");
    // Measured before the hint comes, as the person aims at the button while it is still free.
    const Vec2 place = ButtonPlace<BackTo2D>().Center();
    for (int i = 0; i < 900 && !Hint("EditRoomBlueCircleHintFlowItem"); i++) Person().Frames();
    // The press falls into the first moments of the hint and the release some frames later;
    // together they still have to count as a click.
    Input::MouseMove(place), Input::MouseDown(MouseButton::Left), Person().Frames(6);
    Input::MouseUp(MouseButton::Left), Person().Seconds(1);
    EXPECT_TRUE(EditorHelper::Is2D());
}

TEST_F(FirstRun, AClickOnDrawWallsCountsAlsoWhileAHintGrowsOverIt) {
    StartInRoom("bedroom");
    // Right at the appearance, a little later, and later still, as the hint covers more of the
    // button while it grows.
    for (const int frames : {0, 10, 30}) {
        SCOPED_TRACE(frames);
        // Empties the flow and runs this hint alone, so that each round begins alike, even though
        // the hint was shown before.
        OnboardingFlowController::Clear();
        OnboardingFlowController::Normal().Run(std::move(HintScript().Add(Make<EditRoomBlueCircleHintFlowItem>())));
        for (int i = 0; i < 900 && !Hint("EditRoomBlueCircleHintFlowItem"); i++) Person().Frames();
        ASSERT_TRUE(Hint("EditRoomBlueCircleHintFlowItem"));
        Person().Frames(frames);
        Input::MouseMove(ButtonPlace<DrawWall>().Center());
        Input::MouseDown(MouseButton::Left), Person().Frames(6);
        Input::MouseUp(MouseButton::Left), Person().Seconds(1);
        EXPECT_TRUE(EditorHelper::DrawWallsMode());
        // Leaves the drawing mode again, or the next round would find it on already.
        Tap("Done");
    }
}

TEST_F(FirstRun, TheHintAsksForAStraightWallAndNotForAPieceOfTheBow) {
    StartInRoom("bedroom", {}, "#RoomShapeRounded1");
    AwaitHint("MoveWallBalloon");
    // The dot has to be in the left 40% of the screen, where this shape has a straight wall.
    EXPECT_LT(PlaceOf(Person().Find("Highlight(Clone)")).Center().x, Camera::ScreenSize().x * .4f);
}

TEST_F(FirstRun, HintsAndSlidesFollowATurnOfTheScreen) {
    Sit(kScreens[3]);
    Start();
    // Turned here and turned back after the size, so the room below begins upright.
    Tap("NEXT"), Turn(), Look("turned-slide");
    EXPECT_TRUE(Find("#WelcomePlanTitle"));
    for (int i = 0; i < 3; i++) Tap("NEXT");
    Look("turned-which"), Tap("button-next"), Look("turned-size"), Turn();

    StartInRoom("bedroom");
    AwaitHint("MoveWallBalloon");
    // Looked up at each call, because the dot has to move when the screen turns.
    const auto dot = [&] { return PlaceOf(Person().Find("Highlight(Clone)")).Center(); };
    EXPECT_LT(dot().y, Camera::ScreenSize().y * .45f) << "the lower wall";
    // On the wide screen the hint changes to another wall, and its balloon has to go with it.
    Turn();
    EXPECT_GT(dot().x, Camera::ScreenSize().x * .55f) << "the right one";
    ExpectPointsAt("MoveWallBalloon", {dot().x, dot().y, 0, 0}, 40);
    Tap("#Open3DPlan");
    AwaitHint("Joystick3DHint");
    // Two turns, so both ways of the screen are seen and it ends as it began.
    for (int i = 0; i < 2; i++) Turn(), ExpectPointsAt("Joystick3DHint", PlaceOf(Person().Find("Joystick")));
    Question(), Look("turned-style");
    // The answers must not lie below the lower edge.
    EXPECT_GE(PlaceOf(Person().Find("Yes")).y, 0);
}

TEST_F(FirstRun, TheArrowsLeafThroughTheQuestionsAndPhotosHideThem) {
    StartIn3D("bedroom");
    // Depends on the room, so it is read and not written down here.
    const int count = TutorialActions::TutorialProgressCount();
    Tap("PrevButton");
    EXPECT_TRUE(Person().Shows(Concat("1 / ", count)));
    Tap("NextButton");
    EXPECT_TRUE(Person().Shows(Concat("2 / ", count)));
    EXPECT_FALSE(Find("#ContemporaryStyleName"));
    Tap("PrevButton");
    EXPECT_TRUE(Find("#ContemporaryStyleName"));

    // Two refusals lead from the style past the walls to the plinth. Photo mode and the plan hide
    // that question, and coming back to 3D has to bring the same one.
    Tap("No"), Tap("No");
    EditorHelper::SetRenderMode(true), Person().Seconds(1);
    EXPECT_FALSE(IsAsking());
    EditorHelper::SetRenderMode(false), Person().Frames(2), Tap("#Open2DPlan");
    EXPECT_FALSE(IsAsking());
    Tap("#Open3DPlan"), Person().Seconds(3);
    EXPECT_EQ(Question(), "#AskForPlinth");
}

TEST_F(FirstRun, ADoubleClickAnswersOnlyOneQuestion) {
    const auto clickTwice = [&](const char* button) {
        const Vec2 place = PlaceOf(Person().Find(button)).Center();
        // The second tap comes a tenth of a second later at the same place, where the next page or
        // question has its button too.
        Person().TapAt(place), Person().Seconds(.1f), Person().TapAt(place), Person().Seconds(1);
    };
    Start(), GoThroughSlides(), clickTwice("button-next");
    EXPECT_TRUE(Find("#OnboardingPref3Title")) << Join(Person().Texts(), " | ");
    // From the style to the walls is one step; a counted second tap would have led on to the
    // plinth.
    StartIn3D("bedroom"), Tap("PrevButton"), clickTwice("No");
    EXPECT_EQ(Question(), "#AskForWallChange");
}

TEST_F(FirstRun, ADoubleClickThatClosesAHintSelectsNothingBehindIt) {
    StartInRoom("all", {}, "#RoomShapeTutorial");
    AwaitHint("EditRoomBlueCircleHintFlowItem"), Person().Seconds(1);
    // Kept before the first tap, since the button is gone by the second one, which then meets
    // whatever is behind it.
    const Vec2 place = PlaceOf(Hint()->Find("Button").Get()).Center();
    Person().TapAt(place), Person().Seconds(.1f), Person().TapAt(place), Person().Seconds(1);
    EXPECT_FALSE(Hint() || ProjectController::Instance()->selection->Get());
}

TEST_F(FirstRun, InMirroredLanguagesTheHintForAllWallsCoversNoDone) {
    Sit(kScreens[0], "he");
    StartIn3D("bedroom");
    // Leafs on to the question about walls, for ten steps at most.
    for (int i = 0; i < 10 && Question() != "#AskForWallChange"; i++) Tap("NextButton");
    Tap("Yes");
    Person().TapAt(Tile(3));
    AwaitHint("ToolbarButtonBalloonHint"), Person().Seconds(1);
    ExpectPointsAt("ToolbarButtonBalloonHint", PlaceOf(Find("#ApplyToAllShort")), 40);
    // If the balloon lay over this button, the tap would meet the balloon and the sheet would stay
    // open.
    Tap("Done");
    EXPECT_FALSE(PopupsManager::GetActive<TexturesPopup>());
}

TEST_F(FirstRun, TheGuideShowsTheWindowThatItAsksAbout) {
    StartIn3D("bedroom");
    for (const char* question : {"#AskForWindowView", "#AskForCurtainsChange"}) {
        for (int i = 0; i < 10 && Question() != question; i++) Tap("NextButton");
        auto& view = dynamic_cast<PanoramaView&>(*BaseEditorView::Current());
        // Turns the camera before the answer, so that it is the guide's doing if the window is in
        // sight afterwards.
        view.StartCameraAnimation([&] { view.SetHorizAngle(180); }, .1f), Person().Seconds(1);
        Tap("Yes"), Person().Seconds(2);
        const auto window = EditorHelper::Selection()->Get().As<Opening>();
        ASSERT_TRUE(window) << question;
        const Vec3 place = AbstractController::For<OpeningFurnitureController>(window.Get())->GetBoxCenter();
        const Vec3 seen = Camera::Main()->WorldToScreen(place);
        // A point behind the camera can be projected onto the screen too, so the depth has to be
        // positive as well.
        EXPECT_TRUE(seen.z > 0 && Rect(0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y).Contains(Vec2(seen)))
            << question;
        CloseSheets();
    }
}

TEST_F(FirstRun, TheGuideOffersNothingThatTheRoomHas) {
    StartIn3D("bedroom");
    Ref<AddFurniturePromptHint> first;
    // The first piece of furniture among the questions, whichever it is for this room.
    for (const auto& item : TutorialActions::TutorialItems())
        if (!first) first = item.As<AddFurniturePromptHint>();
    ASSERT_TRUE(first);
    // Adds that very piece from the catalog, without the guide.
    Make<AddFurniture>(first->promptTitleKey)->Click(), Person().Seconds(1);
    DragInFirstTile({.45f, .45f});
    CloseSheets();
    // As many steps as there are questions, so each one had its turn and the answered one was not
    // among them.
    for (int i = 0; i < TutorialActions::TutorialProgressCount(); i++, TutorialActions::MoveNext())
        EXPECT_NE(TutorialActions::CurrentHint(), first);
}

TEST_F(FirstRun, LeavingInTheMiddleKeepsTheWorkAndLeavesNothingBehind) {
    StartIn3D("outdoor");
    // Neither a plinth nor a style makes sense outdoors.
    for (const auto& item : TutorialActions::TutorialItems())
        EXPECT_TRUE(item->promptTitleKey != "#AskForPlinth" && item->promptTitleKey != "#OnboardingPref4Title");
    // An unanswered question holds up no autosave.
    ProjectController::Instance()->History().OpenTransaction();
    Room().SetRoomName("Patio");
    ProjectController::Instance()->History().CommitTransaction();
    // No question is answered in this time, and still the change of the name has to be saved.
    Person().Seconds(20);
    EXPECT_TRUE(AutosaveStorage::Open());

    while (IsAsking()) Tap("No");
    App::Navigate(App::HomePage);
    Require(Person().WaitFor([] { return !ProjectController::Instance() && !App::IsNavigating(); }));
    // A hint or a praise that was due in the editor must not come up on the home screen, even
    // seconds later.
    for (int i = 0; i < 8; i++) {
        Person().Seconds(1);
        EXPECT_FALSE(Find("#RoomFurnishedCongrats") || Hint());
    }
    EXPECT_FALSE(OnboardingFlowController::CurrentActiveItem());
}

TEST_F(FirstRun, ATapOnTheFloorOfThePlanHoldsUpNoSave) {
    StartInRoom("bedroom");
    OnboardingFlowController::Clear();
    Person().TapAt(Camera::ScreenSize() / 2.f), Person().Seconds(1);
    ASSERT_TRUE(ContextToolbar::IsShown());
    TapBeside();
    // Three changes, each after 16 seconds, so each gives the saving a new occasion.
    for (const char* name : {"Ada's", "Bob's", "Ours"}) {
        Person().Seconds(16);
        ProjectController::Instance()->History().OpenTransaction();
        Room().SetRoomName(name);
        ProjectController::Instance()->History().CommitTransaction();
    }
    Person().Seconds(1);
    // The three states belong to one project, which has to be there exactly once.
    EXPECT_EQ(MyProjectsStorage::Instance().Projects().size(), 1u);
}

TEST_F(FirstRun, AnEmptyRoomIsNotPraisedButShownTheCatalog) {
    StartIn3D("garage");
    while (IsAsking()) Tap("No");
    // Leaving 3D and coming back gives the guide the occasion to say what is next.
    Tap("#Open2DPlan"), Tap("#Open3DPlan");
    AwaitHint("EditAddFurnitureHintFlowItem");
    EXPECT_FALSE(Find("#RoomFurnishedCongrats"));
    ExpectPointsAt("EditAddFurnitureHintFlowItem", ButtonPlace<AddFurniture>());
    // The button has to work while the hint points at it, and using it closes the hint.
    Person().TapAt(ButtonPlace<AddFurniture>().Center()), Person().Seconds(2);
    EXPECT_FALSE(Hint());

    // Plants are added side by side until the room counts as furnished, six at most.
    for (int i = 0; i < 6 && !TutorialActions::IsFurnished(); i++) {
        CloseSheets(), Make<AddFurniture>("Plant")->Click(), Person().Seconds(1);
        DragInFirstTile({.3f + .1f * float(i), .4f});
    }
    CloseSheets();
    AwaitText("#RoomFurnishedCongrats");
}

TEST_F(FirstRun, AnEmptyPlanTellsHowToDrawOnce) {
    // The first start creates the settings, the second one finds the welcome marked as seen and
    // goes past it.
    Start(), Settings::OnboardingIsShowed.Set(true), Start();
    App::Navigate("/HomeAppScreen/HomeAppScreen?ScreenView=RoomShapesView&roomType=all"), Person().Seconds(1);
    Tap("#RoomShapeEmpty");
    AwaitText("#DrawWallsStartHintDesktop");
    Person().TapAt(Camera::ScreenSize() * .4f);  // as in programs where each tap adds a corner
    Person().Seconds(5);
    EXPECT_FALSE(Hint());
    // Neither the tap nor the time may end the mode or take the advice away, since nothing has
    // been drawn.
    EXPECT_TRUE(EditorHelper::DrawWallsMode() && Find("#DrawWallsStartHintDesktop"));
    // Leaving the mode with an empty plan replaces the advice by a balloon at the button that
    // leads back into it.
    EditorHelper::SetDrawWallsMode(false);
    AwaitHint("DrawWallsBalloonHint");
    EXPECT_FALSE(Find("#DrawWallsStartHintDesktop"));
    ExpectPointsAt("DrawWallsBalloonHint", ButtonPlace<DrawWall>());
    EditorHelper::SetDrawWallsMode(true), Person().Seconds(2);
    EXPECT_FALSE(Hint() || Find("#DrawWallsStartHintDesktop"));
    EXPECT_TRUE(Settings::DrawWallsHintShowed());
}

TEST_F(FirstRun, ANightstandGetsAHintAtItsCopyButton) {
    StartIn3D("bedroom");
    Tap("SkipAllButton"), Tap("#Open2DPlan");
    Make<AddFurniture>("Nightstands")->Click(), Person().Seconds(1);
    DragInFirstTile({.5f, .5f});
    AwaitHint("ToolbarButtonBalloonHint");
    Look("clone");
    ExpectPointsAt("ToolbarButtonBalloonHint",
                   ContextToolbar::Menu()->GetButton<CloneFurniture>()->ItemTemplate()->ScreenRect());
    // The hint goes by itself when nobody follows it.
    Person().Seconds(6);
    EXPECT_FALSE(Hint());
}

TEST_F(FirstRun, WhereEditingRoomsIsAModeItsButtonIsShown) {
    StartInRoom("bedroom");
    AppSettingsController::ApplyStartupAppSettings("marbelvine://?appsettings&editRoomMode=true");
    // The hints that would come first are marked as seen, so that the one for the mode is next.
    SeenBefore({Settings::MoveWallHintShowed, Settings::AddFurnitureHintShowed, Settings::Joystick3DHintShowed});
    Session().roomShapeChanged = true;
    OnboardingFlowController::Clear();
    Tap("#Open3DPlan"), Tap("#Open2DPlan");
    AwaitHint("EditRoomModeHint");
    ExpectPointsAt("EditRoomModeHint", ButtonPlace<EditRoomModeSwitch>());
    Tap("#ChangeRoom"), Person().Seconds(1);
    EXPECT_FALSE(Hint("EditRoomModeHint"));
}

TEST_F(FirstRun, WithABackendSigningInIsOfferedBeforeTheRoomAndTheGalleryHasItsHint) {
    const TestBackend backend;
    Start(backend.Url());
    GoThroughSlides();
    Tap("#RoomBedroom"), Tap("button-next");
    Require(Person().Tap("button-buy"));
    Require(Person().WaitFor([] { return App::CurrentScreen() && ScreenName() == "HomeAppScreen"; }));
    // Just three frames after the home screen has come, the dialog has to be there already.
    Person().Frames(3);
    EXPECT_TRUE(Find("#NotNow")) << "before the home screen is uncovered";
    Await("the sign-in", Dialog::IsShown);
    EXPECT_FALSE(Find("#OnboardingPref4Title"));
    // Refuses to sign in; the welcome then goes on with the style and isn't lost.
    Person().Press(Key::Escape);
    AwaitText("#OnboardingPref4Title");

    // The hint in the gallery belongs to the first visit; the second one has to be without it.
    for (const bool isFirst : {true, false}) {
        App::Navigate("/HomeAppScreen/OnlineProjectsAppScreen"), Person().Seconds(4);
        ASSERT_EQ(bool(Hint("FindIdeasHint")), isFirst);
        if (isFirst) Look("ideas"), Tap("#GotIt");
        EXPECT_FALSE(Hint());
    }
}

TEST_F(FirstRun, AKitchenBeginsFromADesignAndIsAskedAboutItsFrontsAndWorktop) {
    const PublishedDesigns designs;
    Settings::SetAppId("kitchen");
    Start(designs.backend.Url());
    GoThroughSlides();
    Tap("button-next"), Tap("button-buy"), BeginKitchen();
    Require(Person().WaitFor([] { return Hint("FindIdeasHint"); }));
    Person().Seconds(1), Look("designs"), Tap("#GotIt"), Tap("EditButton");
    // The design comes from the backend, so both the project and its furniture are waited for.
    Require(Person().WaitFor([] { return EditorHelper::IsLoaded() && Session().allFurnitureDownloaded; }));

    AwaitText("#EditRoomSizeOnlineProjectHint");
    Look("own-shape");
    // This is a question by itself, so there is nothing to leaf to.
    EXPECT_FALSE(Person().Find("NextButton"));
    Tap("Yes");
    // Yes leads to the plan, where the shape can be changed, and closes the question.
    EXPECT_TRUE(EditorHelper::Is2D() && !IsAsking());
    Tap("#Open3DPlan");
    // Closes whatever hints come in between until the questions begin, for six rounds at most.
    for (int i = 0; i < 6 && !IsAsking(); i++) Person().Seconds(5), Hint() ? TapBeside() : void(), CloseSheets();
    for (int i = 0; i < 5 && Question() != "#AskForCabinetFrontsChange"; i++) Tap("No");

    int steps = 0;
    const auto counting = ProjectController::Instance()->History().TransactionsFinished.Subscribe([&] { steps++; });
    for (const char* question : {"#AskForCabinetFrontsChange", "#AskForCountertopChange"}) {
        ASSERT_EQ(Question(), question);
        Tap("Yes"), Person().Seconds(1), Look(question + 7);
        // Set back after the sheet is open, so that only what the tile does is counted.
        steps = 0;
        Person().TapAt(Tile(2)), Person().Seconds(1);
        EXPECT_TRUE(Person().Find("Emoji")) << "no praise after " << question;
        // One choice is one step to undo, however many cabinets it changes.
        EXPECT_EQ(steps, 1) << question;
        CloseSheets();
    }
}

TEST_F(FirstRun, WithoutDesignsAKitchenBeginsEmptyInTheSizeThatWasAnswered) {
    const TestBackend backend;
    Settings::SetAppId("kitchen");
    Start(backend.Url());
    GoThroughSlides();
    // The smallest size, which the area at the end has to show, although no design was found on
    // the way.
    Canvas::BackgroundLayer().Owner().GetBelow<Slider>(false)->SetValue(0);
    Tap("button-next"), Tap("button-buy"), BeginKitchen();
    EXPECT_FALSE(Find("#CheckInternetConnectionAndTryAgain"));
    AwaitText("#OnboardingPref4Title"), Tap("button-next"), ChooseShape();
    EXPECT_LE(Room().GetArea(EditorHelper::ViewedLevel()->GetBoundingWalls(Room())), 12.01f);
}

TEST_F(FirstRun, WhoLeavesTheSizeAsItIsShownMeansThat) {
    Settings::SetAppId("kitchen");
    Start();
    GoThroughSlides();
    Tap("button-next");
    // Going on without touching the slider has to store the shown size as if it had been chosen.
    EXPECT_EQ(Settings::GetString("OnboardingRoomSize"), "#SizeMedium");
}

TEST_F(FirstRun, TheWayToThePlanPulsesNowAndThenUntilItWasUsed) {
    StartInFirstRoom();
    Room3d2dAnimation::StartCheck();
    // Looks four times a second whether a colour of the button differs from the one at the
    // beginning. At the end the colours have to be their own again, so a pulse must not be cut
    // off.
    const auto pulsesWithin = [&](int seconds) {
        const auto colors = [] {
            std::vector<Color> all;
            for (const Image* each :
                 Room3d2dAnimation::Get2D3DButton()->ItemTemplate()->Owner().GetAllBelow<Image>(false))
                all.push_back(each->GetColor());
            return all;
        };
        const auto own = colors();
        bool hasPulsed = false;
        for (int i = 0; i < seconds * 4; i++) Frame::Run(.25f), hasPulsed |= colors() != own;
        EXPECT_TRUE(colors() == own);
        return hasPulsed;
    };
    // 38 quiet seconds, then a pulse within the next ten. Once the button was used, 50 seconds,
    // which is longer than both together, have to stay quiet.
    EXPECT_FALSE(pulsesWithin(38));
    EXPECT_TRUE(pulsesWithin(10));
    Tap("#Open3DPlan"), Tap("#Open2DPlan");
    EXPECT_FALSE(pulsesWithin(50));
}

TEST_F(FirstRun, EndsWhenTheFirstProjectIsClosed) {
    StartInFirstRoom();
    // During the first project a price isn't shown; after it is closed the same text comes back as
    // "~$5".
    EXPECT_EQ(FurnitureInfoDatasource::GetUIPriceText("$5"), "");
    App::Navigate(App::HomePage), Person().Seconds(2);
    EXPECT_EQ(FurnitureInfoDatasource::GetUIPriceText("$5"), "~$5");
}

TEST_F(FirstRun, ARatingIsAskedForAfterTheNinthItem) {
    ServerAddresses addresses;
    addresses.pages.rating = "https://a.example/rate";
    StartInFirstRoom(addresses);  // nobody is asked after a crash
    SeenBefore({Settings::AddFurnitureHintShowed, Settings::MoveWallHintShowed, Settings::Joystick3DHintShowed});
    Session().skipAllHints = true;
    for (const int count : {8, 9}) {
        // The count is set directly, as only the number matters here: with 8 nothing is asked,
        // with 9 it is.
        Settings::AddedFurnitureCount.Set(count);
        Tap("#Open3DPlan"), Person().Seconds(12);
        EXPECT_EQ(bool(Find("#RateOnboardingNotReally")), count == 9);
        // Back to the plan, so that the next round can enter 3D anew.
        if (count == 8) Tap("#Open2DPlan");
    }
}

TEST_F(FirstRun, ARoomThatWasDrawnGetsQuestionsOfItsOwnOnce) {
    Start(), Settings::OnboardingIsShowed.Set(true), Start();
    App::Navigate("/HomeAppScreen/HomeAppScreen?ScreenView=RoomShapesView&roomType=all"), Person().Seconds(1);
    Tap("#RoomShapeEmpty");
    AwaitText("#DrawWallsStartHintDesktop");
    SeenBefore({Settings::MoveWallHintShowed, Settings::EditRoomSizeTutorialShowed, Settings::Joystick3DHintShowed});
    Session().skipAllHints = true;
    const Vec2 corners[] = {{500, 300}, {500, 550}, {800, 550}, {800, 300}};
    // The last line goes from the fourth corner back to the first, which closes a rectangle of 300
    // by 250 pixels and makes it a room.
    for (size_t i = 0; i < 4; i++) Person().DragFrom(corners[i], corners[(i + 1) % 4], 20), Person().Seconds(1);
    ASSERT_EQ(EditorHelper::ViewedLevel()->Rooms().Count(), 1);
    EditorHelper::SetDrawWallsMode(false), CloseSheets();
    Tap("#Open3DPlan");
    // Skipped once and then entered again: the questions about the drawn room must not return.
    Question(), Tap("SkipAllButton"), Tap("#Open2DPlan"), Tap("#Open3DPlan"), Person().Seconds(5);
    EXPECT_FALSE(IsAsking());
}

TEST_F(FirstRun, ANewRoomIsNotAskedAboutWithTheQuestionsOfTheLastOne) {
    StartIn3D("bedroom"), Tap("#Open2DPlan");
    // Marks the room as new before 3D is entered, so the guide has to put together other questions
    // than those left from before.
    Session().newRoomsIndexes = {0};
    Require(Person().Tap(I18n::Translate("#Open3DPlan")));
    EXPECT_FALSE(IsAsking()) << "nobody would hear the answer";
    Question();
}

TEST_F(FirstRun, QuestionsThatWaitForASingleRoomComeWhenTheCameraGoesThere) {
    Start(), Settings::OnboardingIsShowed.Set(true), Start();
    SeenBefore({Settings::MoveWallHintShowed, Settings::EditRoomSizeTutorialShowed, Settings::Joystick3DHintShowed});
    Screens::OpenInEditor(PlanOfRooms(2, 1), Screens::WayBack::Home, {{"ScreenView", std::string("Plan2DView")}});
    Await("the plan", [] { return EditorHelper::IsLoaded() && Session().allFurnitureDownloaded; });
    // Set after loading, to make a project that was opened pass for a new one that may be asked
    // about.
    Session().isNewProject = true, Session().skipAllHints = false;
    App::CurrentScreen()->SetCurrentView("PanoramaView"), Person().Seconds(5);
    // The camera sees both rooms, so a question wouldn't know which one it means.
    ASSERT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
    EXPECT_FALSE(IsAsking());
    BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(&Room()));
    Question();
}

TEST_F(FirstRun, AWelcomeOfQuestionsOnlyGreetsAndKeepsTheLooksThatAreChosen) {
    const TemporaryFolder package;
    // Declared after the folder and so destroyed before it: the package is unmounted while its
    // files still exist. As a destructor it also runs when the test ends early, and mounts the
    // usual resources again for the tests that follow.
    struct Unmounting {
        ~Unmounting() {
            Resources::UnmountAll();
            for (const Path& own :
                 ListFolders(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "Assets"))
                Resources::Mount(own);
        }
    } unmounting;
    std::filesystem::create_directory(package / "App");
    WriteFile(package / "App/onboarding.xml", "<Items><Item preferences='1'><Slides><Slide/></Slides></Item></Items>");
    // The indexes have gaps on purpose of the test: the pages are 0, 2, 3 and 5, and the one with
    // the colours has no button to go on.
    WriteFile(package / "App/onboarding_pref.xml", R"(<Items><Item><Slides>
        <Slide Index="0" Background="home.jpg" Title="#OnboardingPref0Title" Texts="#OnboardingPref0Text"/>
        <Slide Index="2" Title="Colours" LogId="Colours" ShowNextBtn="false">
          <Choice Image="bedroom.png" Caption="Warm"/><Choice Image="hall.png" Caption="Cool"/>
        </Slide>
        <Slide Index="3" Title="Woods" LogId="Woods"><Choice Image="dining.png" Caption="Oak"/></Slide>
        <Slide Index="5" Title="#OnboardingPref5Title"/></Slides></Item></Items>)");
    Resources::Mount(package.Get());
    Start();
    EXPECT_TRUE(Find("#OnboardingPref0Title"));
    Look("greeting"), Tap("button-next"), Look("looks");
    EXPECT_FALSE(Person().Find("button-next"));
    // The choice itself leads on here; the back key returns to the colours.
    Tap("Cool"), Person().Press(Key::Escape), Person().Seconds(1);
    Tap("Cool");  // the same once more
    Tap("button-next"), Tap("button-buy");
    // The woods were passed without a choice, so the joined text being just "Cool" shows both that
    // the colour was kept and that nothing was stored for the woods.
    EXPECT_EQ(Settings::GetString("Colours") + Settings::GetString("Woods"), "Cool");
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "RoomTypesView");
}

TEST_F(FirstRun, PraiseNeverRepeatsItsFirstLine) {
    Start();
    std::string before;
    for (int i = 0; i < 12; i++) {
        SuggestPraiseController::isRecommended = true;
        SuggestPraiseController::ShowPraise(i % 2), Person().Seconds(1);
        // Joins the keys of the lines that are shown now, which makes two praises comparable.
        std::string first;
        for (const char* key : {"#GreatChoice", "#LooksGreat", "#ILikeThisColor", "#SameChoice"})
            if (Find(key)) first += key;
        // Puts the new line in the place of the old one while comparing them. Since the text is
        // empty at first, this also demands that the very first praise has a line.
        EXPECT_NE(first, std::exchange(before, first));
        EXPECT_EQ(bool(Find("#SameTaste")), i % 2 == 1);
        // Showing the praise uses the flag up, which is why each round sets it again.
        EXPECT_FALSE(SuggestPraiseController::isRecommended);
    }
}

}  // namespace
}  // namespace app::test
