/*
 * Plays one journey in 18 combinations of six editions and three devices: make a room, add an item
 * and undo it, furnish in 3D, take a photo, close, start again and reopen the room. The helpers
 * wait for buttons, downloads and loading assets, so that a tap doesn't come too early. Snapshots
 * of the item ids link the stages: undo must lead back to the first one, and the reopened room
 * must equal the one taken before the photo.
 */
#include "app/editor/catalog_ui/FurnitureListItem.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/gallery/Designs.h"
#include "app/onboarding/NewUser.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "document/model/Project.h"
#include "document/storage/MyProjectsStorage.h"

namespace app::test {
namespace {

struct Edition {
    const char *id, *roomType;
};
constexpr Edition kEditions[] = {{"all", RoomTypes::Bedroom},       {"livingroom", RoomTypes::Livingroom},
                                 {"bedroom", RoomTypes::Bedroom},   {"kitchen", RoomTypes::Kitchen},
                                 {"bathroom", RoomTypes::Bathroom}, {"kids", RoomTypes::BabyAndKids}};
// Positions in kScreens, of which 2 is passed over.
constexpr size_t kDesktop = 0, kTablet = 1, kPhone = 3;

// The main journey, by taps alone, in each edition on each kind of device.
class Editions : public NewUser, public testing::WithParamInterface<std::tuple<Edition, size_t>> {
protected:
    // A toolbar's button is named after its command.
    SceneObject* ButtonOf(const std::string& command) {
        SceneObject* found = nullptr;
        Canvas::ToolbarLayer().Owner().ForEach(
            [&](SceneObject& each) { found = each.Name().ends_with("-" + command) ? &each : found; }, false);
        return found;
    }
    void Run(const std::string& command) {
        Require(Person().WaitFor([&] { return ButtonOf(command); }) << ": " << command);
        Person().Seconds(1);
        bool isTapped = false;  // a notice may be sliding over it
        // WaitFor polls this until a tap succeeds, looking the button up afresh each time. Once
        // isTapped is set, a further call returns true without tapping again, which could
        // otherwise run the command twice.
        const auto tap = [&] {
            const SceneObject* button = isTapped ? nullptr : ButtonOf(command);
            return isTapped = isTapped || (button && Person().Tap(button->Name()));
        };
        Require(Person().WaitFor(tap) << ": " << command);
        Person().Seconds(1);
    }
    void ScrollAndTap(const std::string& tile) {
        for (int i = 0; i < 5 && !Person().Find(tile); i++)
            Person().DragFrom(Camera::ScreenSize() * Vec2(.5f, .4f), Camera::ScreenSize() * Vec2(.5f, .5f)),
                Person().Seconds(4);
        Tap(tile);
    }
    void AwaitEditor() {
        Require(Person().WaitFor(
            [] { return EditorHelper::IsLoaded() && Session().allFurnitureDownloaded && !App::IsNavigating(); }));
        Person().Seconds(2);
    }
    // Follows the catalog's first tiles down to an item.
    void AddSomething() {
        Run("AddFurniture");
        // The depth of the catalog varies, so it goes down until "Add to room" shows, at most six
        // levels.
        for (int depth = 0; depth < 6 && !Person().Find("Add to room"); depth++) {
            const auto list = Canvas::PopupLayer().Owner().Find("Items");
            Require(testing::AssertionResult(bool(list)) << "no list is shown");
            const auto tiles = list->GetBelow<UIGalleryBase>()->VisibleItems();
            // The comparison serves as an index: the second tile if there are several, the first
            // if it is alone. An empty list makes at() throw.
            Person().TapAt(tiles.at(tiles.size() > 1).item->ItemTemplate()->ScreenRect().Center());
            Person().Seconds(1);
        }
        Tap("Add to room");
        Require(Person().WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; }));
    }
    // In 3D a tap beside one thing may meet another; in the plan the measures of a wall are half way up.
    void Deselect() {
        // Stops as soon as nothing is selected. After four taps it gives up without failing, so
        // callers can't take an empty selection for granted.
        for (int i = 0; i < 4 && EditorHelper::Selection()->Get(); i++)
            Person().TapAt(Camera::ScreenSize() * Vec2(.02f, EditorHelper::Is2D() ? .8f : .6f)), Person().Seconds(1);
    }
    // A multiset keeps duplicates, so two of the same chair count as two, and the order in which
    // furniture is listed doesn't matter. Positions aren't compared.
    static std::multiset<std::string> Inventory() {
        std::multiset<std::string> ids;
        for (const auto& item : ProjectHelper::FindAllFurniture(*EditorHelper::ViewedLevel()))
            ids.insert(item->Info()->UniqueId());
        return ids;
    }
    static auto Stored(MyProjectType type) { return MyProjectsStorage::Instance().GetProjects(type, {}); }
};

TEST_P(Editions, ARoomIsFurnishedPhotographedAndFoundAgain) {
    const auto [edition, screen] = GetParam();
    const PublishedDesigns designs;
    // Captures from before the first start, so that the check at the end covers both starts and
    // everything between them.
    const LogCapture log;
    // The edition and the screen have to be chosen before Start brings up the application.
    Settings::SetAppId(edition.id);
    Sit(kScreens[screen]);
    Start(designs.backend.Url(), false);
    const RoomTypeInfo& type = RoomBuilderStorage::GetRoomTypeInfo(edition.roomType);

    ScrollAndTap(type.TitleAdd());
    if (type.type == RoomTypes::Kitchen) Run("BlankProject");  // from among the designs
    else if (Find("#StartWithEmpty")) Tap("#StartWithEmpty");
    ChooseShape(), Person().Seconds(2);
    EXPECT_EQ(EditorHelper::ViewedLevel()->Rooms()[0]->RoomType(), type.type);

    // A door in the plan, which is taken back; furniture in 3D.
    const auto bare = Inventory();
    // The new room may already contain items, so growth is measured against the snapshot and not
    // against zero.
    AddSomething();
    EXPECT_GT(Inventory().size(), bare.size());
    Look("door"), Deselect(), Run("Undo");
    EXPECT_EQ(Inventory(), bare);
    Tap("#Open3DPlan"), Person().Seconds(2);
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "PanoramaView");
    AddSomething(), Look("furniture"), Deselect();
    const auto kept = Inventory();
    EXPECT_GT(kept.size(), bare.size());

    Run("RenderModeState");
    Tap("#HQImage");  // though the room is nearly empty
    if (Find("#GotIt")) Tap("#GotIt");
    Run("MakePhoto");
    // Exactly one render is expected, so the storage must hold none when the journey begins.
    ASSERT_TRUE(Person().WaitFor([] { return Stored(MyProjectType::Render).size() == 1; }));
    Person().Seconds(8);
    Run("CloseEditor");
    // The second start has to wait until the editor's controller is gone and navigation has ended.
    ASSERT_TRUE(Person().WaitFor([] { return !ProjectController::Instance() && !App::IsNavigating(); }));

    Start(designs.backend.Url(), false);
    ASSERT_EQ(Stored(MyProjectType::Room).size(), 1u);
    // The kitchen edition goes straight to the project's title; the others first open the folder,
    // whose caption ends with the number of rooms in it.
    if (Settings::App() != Settings::AppType::Kitchen) ScrollAndTap(type.TitleManyMy() + " (1)");
    Tap(Stored(MyProjectType::Room)[0]->title), AwaitEditor();
    EXPECT_EQ(Inventory(), kept);

    for (const auto& line : log.Lines())
        EXPECT_TRUE(line.channel != Log::Channel::Error && line.channel != Log::Channel::Exception) << line.text;
}

INSTANTIATE_TEST_SUITE_P(, Editions,
                         testing::Combine(testing::ValuesIn(kEditions), testing::Values(kDesktop, kTablet, kPhone)),
                         [](const auto& each) {
                             // Joins edition and device into the name of the case, so "kitchen_"
                             // is followed by the screen's name.
                             return Concat(std::get<0>(each.param).id, "_", kScreens[std::get<1>(each.param)].name);
                         });

}  // namespace
}  // namespace app::test
