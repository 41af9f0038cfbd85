#include <gtest/gtest.h>

#include "app/editor/RunningHome.h"
#include "app/editor/catalog_ui/FurnitureListItem.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/ui/Screens.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "document/model/Project.h"
#include "engine/base/Text.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"

using namespace app;

// A person furnishes a new room from the catalog, with nothing but taps and drags. The room is 4.8 m x 3.8 m; its door
// is in the south-west and two windows look north. Places are metres from its south-west corner, as in the world.
// PICTURES=folder on a display shows the result of one test.
class Furnishing : public testing::Test {
protected:
    static constexpr float kEast = 5, kNorth = 4;

    void SetUp() override {
        if (!Resources::Has("NewProjects/Rectangular/metadata")) GTEST_SKIP() << "the package isn't made";
    }
    void TearDown() override {
        application_.reset();
        Input::SetMouseIsFinger(false);
    }

    // From the start of the application into the plan of an empty room.
    void Begin(const Screen& screen, const char* kind) {
        on_.emplace(screen, "en");
        application_.emplace(Surroundings{.folder = folder_.Get()});
        Input::SetMouseIsFinger(screen.kind != Device::Kind::Desktop);
        Person().Seconds(3);
        GuiUtils::SetUseInches(false);  // a new room has whole metres
        Tap(kind), Tap("Rectangular");
        Require(Person().WaitFor(IsInEditor));
        Wait();
        if (!EditorHelper::Is2D()) Tap("Plan");
        EXPECT_FALSE(ProjectController::Instance()->History().CanUndo());
        Box floor;
        for (const Point corner : Room().Floor()->Shape()) floor.Grow(Vec3(corner.X, 0, corner.Y));
        origin_ = floor.min + Vec3(.1f, 0, .1f);  // a floor reaches to the middle of its walls
        Require(IsNear(floor.Size().x, kEast + .2f)), Require(IsNear(floor.Size().z, kNorth + .2f));
    }

    // ---- Hands ----
    Driver& Person() { return on_->driver; }
    // A step that fails ends the journey.
    static void Require(const testing::AssertionResult& step) {
        if (!step) throw std::runtime_error(step.message());
    }
    void Wait() {
        Person().Seconds(.8f);
        Require(Person().WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; }));
    }
    void Tap(const std::string& what) { Require(Person().Tap(what)), Wait(); }
    void TapAt(Vec2 pixels) { Person().TapAt(pixels), Wait(); }
    // The hand comes to rest before it lets go.
    void Drag(Vec2 from, Vec2 to, std::optional<Vec2> via = {}) {
        Input::MouseMove(from);
        Input::MouseDown(MouseButton::Left);
        Person().Frames();
        for (const Vec2 next : {via.value_or((from + to) / 2.f), to}) {
            for (int i = 1; i <= 15; i++) Input::MouseMove(glm::mix(from, next, float(i) / 15)), Person().Frames();
            from = next;
        }
        Person().Seconds(.3f);
        Input::MouseUp(MouseButton::Left);
        Wait();
    }
    // Where nothing is.
    void TapBeside() { TapAt(Camera::ScreenSize() * Vec2(.02f, .75f)); }
    Vec2 At(Vec3 place) const { return Camera::Main()->WorldToScreen(origin_ + place); }
    // Circles the room in 3D until one looks that way.
    void Face(Vec3 direction) {
        const Vec2 from = Camera::ScreenSize() * Vec2(.02f, .75f);
        for (int i = 0; i < 60; i++) {
            const Vec3 ahead = Camera::Main()->ScreenRay(Camera::ScreenSize() / 2.f).direction * Vec3(1, 0, 1);
            if (glm::dot(glm::normalize(ahead), glm::normalize(direction)) > .95f) return;
            Drag(from, from + Vec2(Camera::ScreenSize().x / 16, 0));
        }
        Require(testing::AssertionFailure() << "the view doesn't turn there");
    }

    // ---- The catalog ----
    static UIGalleryBase& List() {
        const auto items = Canvas::PopupLayer().Owner().Find("Items");
        UIGalleryBase* list = items ? items->GetBelow<UIGalleryBase>() : nullptr;
        if (!list) throw std::runtime_error("no list is shown");
        return *list;
    }
    // A category by its name, an item by its id, a finish by a part of its file's name or of its caption.
    static Ref<GalleryItem> Listed(const std::string& name) {
        for (const auto& tile : List().Contents()) {
            const auto item = tile.As<FurnitureListItem>();
            if (!item ? tile->id == name || Contains(tile->id, "/" + name)
                      : item->variation->item->id.ends_with("/" + name) ||
                            ToLower(item->captionBold + " " + item->caption.Text()) == name)
                return tile;
        }
        return nullptr;
    }
    // Scrolls the list until that tile is in sight.
    Vec2 ScrollTo(const std::string& name) {
        for (int i = 0; i < 40; i++) {
            const Rect view = Rectangle::Of(&List().Owner())->ScreenRect();
            const auto tile = Listed(name);
            const Rectangle* cell = tile ? tile->ItemTemplate() : nullptr;
            if (cell && view.Contains(cell->ScreenRect().Center())) return cell->ScreenRect().Center();
            const float way = tile && tile->rect.y < List().ScrollPos() ? -1 : 1;
            if (Input::MouseIsFinger()) Drag(view.Center(), view.Center() + Vec2(0, way * view.height / 3));
            else Person().Wheel({0, -3 * way}, view.Center()), Person().Seconds(.3f);
        }
        std::string ids;
        for (const auto& tile : List().Contents()) ids += " " + tile->id;
        Require(testing::AssertionFailure() << "no " << name << " among" << ids);
        return {};
    }
    void OpenCatalog() {
        if (!Person().Find("Add furniture") && !Person().Find("Add")) TapBeside();
        Tap(Person().Find("Add") ? "Add" : "Add furniture");
    }
    // From the catalog's first page. What belongs to the room's kind stands there without its group.
    void Browse(const std::string& group, const std::string& category) {
        if (!Person().Find("PopupRect")) OpenCatalog();
        while (Person().Find("BackButton")) Tap("BackButton");
        if (!Listed(category)) TapAt(ScrollTo(group));
        TapAt(ScrollTo(category));
    }
    // Drags an item out of the page that is shown, or was last.
    Ref<Furniture> Take(const std::string& id, Vec3 to) {
        if (!Person().Find("PopupRect")) OpenCatalog();
        const Vec2 tile = ScrollTo(id);
        Drag(tile, At(to), Vec2(Camera::ScreenSize().x / 2, tile.y));
        const auto taken = EditorHelper::Selection()->Get().As<Furniture>();
        Require(testing::AssertionResult(taken && taken->Info()->item->id.ends_with(id)) << id << " isn't there");
        return taken;
    }

    // ---- Eyes ----
    static bool IsInEditor() {
        const ProjectController* session = ProjectController::Instance();
        return session && session->IsLoaded() && session->info.allFurnitureDownloaded && !App::IsNavigating();
    }
    static document::Room& Room() { return *RunningHome::FirstLevel().Rooms()[0]; }
    static std::vector<Ref<Furniture>> Placed() { return ProjectHelper::FindAllFurniture(RunningHome::FirstLevel()); }
    static DraggableFurnitureController& Shown(const Ref<Furniture>& item) {
        auto* controller = AbstractController::For<DraggableFurnitureController>(item.Get());
        if (!controller) throw std::runtime_error("nothing shows the item");
        return *controller;
    }
    Box BoxOf(const Ref<Furniture>& item) const {
        Box box;
        for (const Vec3 corner : Shown(item).GetBoxVertices()) box.Grow(corner - origin_);
        return box;
    }
    static testing::AssertionResult IsNear(float is, float wanted) {
        return testing::AssertionResult(std::abs(is - wanted) < .015f) << is << " isn't " << wanted;
    }

    // Leaves the editor, and opens the room again from the first screen.
    void ExpectItIsKept(const std::string& folder, const std::string& title) {
        const auto inventory = [] {
            std::multiset<std::string> lines;
            for (const auto& item : Placed())
                lines.insert(Concat(item->Info()->UniqueId(), " ", std::lround(item->Position().X * 1e4f), " ",
                                    std::lround(item->Position().Y * 1e4f)));
            return lines;
        };
        const auto before = inventory();
        TapBeside();
        Person().Seconds(13);  // a notice would take the key
        Person().Press(Key::Escape), Person().Press(Key::Escape);  // from the floor that was tapped, from the room
        Require(Person().WaitFor([] { return !ProjectController::Instance() && !App::IsNavigating(); }));
        Person().Seconds(3);
        App::Navigate("/HomeAppScreen");
        Person().Seconds(2);
        Tap(folder), Tap(title);
        Require(Person().WaitFor(IsInEditor));
        EXPECT_EQ(inventory(), before);
    }
    // The journey itself runs without a renderer, which would draw each of its frames.
    void SavePicture(const char* name, Vec3 from, Vec3 at) {
        const char* folder = std::getenv("PICTURES");
        if (!folder || !Window::HasDisplay() || Graphics::IsRunning()) return;
        const auto project = Project::Open(ProjectController::Instance()->project->Save());
        application_.reset(), on_.reset();
        Graphics::Start(*Window::OffScreen(1280, 800).release());
        Driver driver;
        RunningHome home;
        home.Open(project);
        home.Look(origin_ + from, origin_ + at);
        EXPECT_TRUE(driver.SavePicture(Path(folder) / name));
    }

private:
    TemporaryFolder folder_;
    std::optional<OnScreen> on_;
    std::optional<Application> application_;
    Vec3 origin_{};
};

TEST_F(Furnishing, ABedroomByMouse) {
    Begin(kScreens[0], "New bedroom");

    // In the plan. Things come with their back to the north; what is pushed into a wall stops there.
    const auto turnRound = [this](const Ref<Furniture>& item) {
        TapAt(At(BoxOf(item).Center() + Vec3(.15f, 0, .15f)));
        for (int eighth = 0; eighth < 4; eighth++) Tap("Rotate");
        EXPECT_LT(AngleApart(item->Rotation(), 0), 1);
    };
    Browse("Beds", "Double Beds");
    const auto bed = Take("802", {3, 0, 2});
    turnRound(bed);
    Drag(At({3, 0, 1.6f}), At({3, 0, .2f}));
    EXPECT_TRUE(IsNear(BoxOf(bed).min.z, 0));
    EXPECT_TRUE(IsNear(BoxOf(bed).Center().x, 3));
    Browse("Beds", "Nightstands");
    const auto table = Take("746", {4.3f, 0, 1.5f});
    turnRound(table);
    Browse("Lighting", "Table Lamps");
    const auto lamp = Take("846", {4.3f, 0, 1.5f});
    EXPECT_TRUE(IsNear(BoxOf(lamp).min.y, BoxOf(table).max.y));

    // The table, held by a corner, takes its lamp along; one undo brings both back.
    const Vec3 corner(4.1f, 0, 1.33f);
    const auto moveTable = [&] {
        TapBeside(), TapAt(At(corner));
        Require(testing::AssertionResult(Shown(table).IsSelected()) << "the table isn't selected");
        Drag(At(corner), At({4, 0, -.05f}));
        EXPECT_TRUE(IsNear(BoxOf(table).min.z, 0));
        EXPECT_LT(glm::distance(Vec2(lamp->Position()), Vec2(table->Position())), .02f);
        EXPECT_TRUE(IsNear(BoxOf(lamp).min.y, BoxOf(table).max.y));
    };
    moveTable();
    Person().Press(Key::Z, true);
    Wait();
    EXPECT_TRUE(IsNear(BoxOf(table).Center().z, 1.5f));
    EXPECT_TRUE(IsNear(BoxOf(lamp).Center().z, 1.5f));
    moveTable();

    Browse("Windows and Doors", "Windows");
    const auto window = Take("011", {kEast, 0, 2}).As<Opening>();
    ASSERT_TRUE(window);
    EXPECT_NEAR(BoxOf(window).Center().x, kEast, .2f);
    EXPECT_TRUE(IsNear(BoxOf(window).Center().z, 2));

    Browse("Lighting", "Ceiling Lamps");
    const auto pendant = Take("421", {1.8f, 0, .4f});
    EXPECT_TRUE(Shown(pendant).DomainPlacement().IsOnCeiling());
    EXPECT_TRUE(IsNear(BoxOf(pendant).Center().x, 1.8f));
    EXPECT_TRUE(IsNear(BoxOf(pendant).Center().z, .4f));

    // In 3D.
    TapBeside(), Tap("3D view"), Wait();
    Face({1, 0, -1});
    Browse("Decoration", "Pictures");
    const auto picture = Take("084", {3, 1.8f, 0});
    EXPECT_TRUE(IsNear(BoxOf(picture).min.z, 0));
    EXPECT_LT(glm::distance(BoxOf(picture).Center(), Vec3(3, 1.8f, 0)), .1f);

    TapBeside(), TapAt(At(BoxOf(window).Center()));
    Tap("Curtains");
    TapAt(ScrollTo("221"));
    ASSERT_TRUE(window->Curtain());
    TapBeside();

    // By the button a lamp comes to the middle of the ceiling. There is one already, so it hangs beside that.
    Browse("Lighting", "Ceiling Lamps");
    TapAt(ScrollTo("421"));
    Tap("Add to room");
    const auto& lamps = Room().Ceiling()->Furniture();
    ASSERT_EQ(lamps.Count(), 3);
    const Vec3 away = BoxOf(Ref(lamps[2])).Center() - Vec3(kEast / 2, BoxOf(Ref(lamps[2])).Center().y, kNorth / 2);
    EXPECT_GT(glm::length(away), .2f);
    EXPECT_LT(glm::length(away), 1);
    Person().Press(Key::Z, true);
    Wait();
    EXPECT_EQ(lamps.Count(), 2);
    EXPECT_FALSE(Person().Find("Remove")) << "its menu goes with it";

    ExpectItIsKept("My bedrooms (1)", "Bedroom");
    SavePicture("bedroom.png", {.4f, 1.6f, 3.5f}, {3.6f, 1.3f, .8f});
}

TEST_F(Furnishing, AKitchenByTouch) {
    Begin(kScreens[1], "New kitchen");

    // In the plan: the corner first, then a row along each of its walls. No finger is exact.
    OpenCatalog();
    EXPECT_TRUE(Listed("Base Cabinets")) << "a kitchen's catalog has them on its first page";
    Browse("Kitchen", "Base Cabinets");
    const auto corner = Take("h90-w89-d89-base-corner", {kEast - .2f, 0, .2f});
    EXPECT_TRUE(IsNear(BoxOf(corner).max.x, kEast));
    EXPECT_TRUE(IsNear(BoxOf(corner).min.z, 0));
    const auto addAlongSouth = [&](const char* id, float width, const Ref<Furniture>& beside) {
        const auto cabinet = Take(id, {BoxOf(beside).min.x - width / 2 - .04f, 0, .2f});
        EXPECT_TRUE(IsNear(BoxOf(cabinet).max.x, BoxOf(beside).min.x)) << id;
        EXPECT_TRUE(IsNear(BoxOf(cabinet).min.z, 0)) << id;
        EXPECT_TRUE(IsNear(BoxOf(cabinet).min.y, BoxOf(beside).min.y)) << id;
        EXPECT_LT(AngleApart(Shown(cabinet).DomainPlacement().Heading(), 0), 1) << id;
        return cabinet;
    };
    const auto addAlongEast = [&](const char* id, float width, const Ref<Furniture>& beside) {
        const auto cabinet = Take(id, {kEast - .2f, 0, BoxOf(beside).max.z + width / 2 + .04f});
        EXPECT_TRUE(IsNear(BoxOf(cabinet).min.z, BoxOf(beside).max.z)) << id;
        EXPECT_TRUE(IsNear(BoxOf(cabinet).max.x, kEast)) << id;
        EXPECT_TRUE(IsNear(BoxOf(cabinet).min.y, BoxOf(beside).min.y)) << id;
        EXPECT_LT(AngleApart(Shown(cabinet).DomainPlacement().Heading(), 270), 1) << id;
        return cabinet;
    };
    const auto drawers = addAlongSouth("h90-w61-d61-base-drawers", .61f, corner);
    const auto door = addAlongEast("h90-w61-d61-base-door", .61f, corner);
    Browse("Kitchen", "Kitchen Sinks");
    addAlongSouth("h90-w76-d61-base-sink", .76f, drawers);
    Browse("Kitchen", "Hobs");
    const auto hob = addAlongEast("h90-w61-d61-base-hob", .61f, door);

    Browse("Kitchen", "Wall Cabinets");
    const auto above = Take("h76-w66-d66-wall-corner", {kEast - .35f, 0, .2f});
    EXPECT_TRUE(IsNear(BoxOf(above).max.x, kEast));
    EXPECT_TRUE(IsNear(BoxOf(above).min.z, 0));
    EXPECT_TRUE(IsNear(BoxOf(above).min.y, 1.35f));
    const auto second = addAlongSouth("h76-w61-d38-wall-door", .61f, above);
    addAlongEast("h76-w76-d38-wall-doors", .76f, above);

    // In 3D, where the height counts too.
    TapBeside(), Tap("3D view"), Wait();
    Face({1, 0, -1});
    Browse("Kitchen", "Wall Cabinets");
    const auto third = Take("h76-w61-d38-wall-door", BoxOf(second).Center() + Vec3(-.64f, .03f, 0));
    EXPECT_TRUE(IsNear(BoxOf(third).max.x, BoxOf(second).min.x));
    EXPECT_TRUE(IsNear(BoxOf(third).min.y, 1.35f));

    // One style for all: from the catalog for the wall cabinets, from one of them for the base cabinets.
    const auto cabinets = [] {
        auto all = Placed();
        std::erase_if(all, [](const auto& each) { return !std::ranges::count(each->Info()->item->Tags(), "Cabinet"); });
        return all;
    };
    const auto places = [&] {
        std::multiset<std::string> all;
        for (const auto& each : cabinets()) all.insert(each->Position().ToString());
        return all;
    };
    const auto before = places();
    const float rowEnd = BoxOf(hob).max.z;
    const Vec3 front = BoxOf(drawers).Center() + Vec3(0, 0, .3f);
    Browse("Kitchen", "WallCabinetFront");
    TapAt(ScrollTo("smooth oak"));
    Browse("Kitchen", "Countertop");
    TapAt(ScrollTo("marble-black"));
    Browse("Kitchen", "Base Cabinets");
    TapBeside(), TapAt(At(front));
    Tap("Colour"), Tap("SMOOTH Oak"), Tap("Apply to all");
    TapBeside();
    EXPECT_EQ(places(), before);

    // The catalog opens where it was left, but with the new fronts.
    const auto last = Take("h90-w61-d61-base-drawers", {kEast - .305f, .45f, rowEnd + .335f});
    EXPECT_TRUE(IsNear(BoxOf(last).min.z, rowEnd));
    EXPECT_TRUE(IsNear(BoxOf(last).max.x, kEast));
    EXPECT_LT(AngleApart(Shown(last).DomainPlacement().Heading(), 270), 1);

    ExpectItIsKept("My kitchens (1)", "Kitchen");
    EXPECT_EQ(cabinets().size(), 10u);
    for (const auto& cabinet : cabinets()) {
        const FurnitureVariationInfo& variation = *cabinet->Info();
        SCOPED_TRACE(variation.item->id);
        auto* style = ModularFurnitureController::Instance().GetModularStyleController(*variation.item);
        EXPECT_EQ(TextOf(style->GetFurnitureMaterial(*cabinet)->caption), "Smooth oak");
        if (!variation.item->IsCountertop()) continue;
        EXPECT_TRUE(
            Contains(*CountertopStyleController::GetCountertopMaterial(variation)->texturePath, "marble-black"));
    }
    SavePicture("kitchen.png", {1.3f, 1.6f, 3.3f}, {4.2f, 1.15f, .6f});
}
