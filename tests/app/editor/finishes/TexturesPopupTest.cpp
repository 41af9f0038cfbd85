/*
 * Drives the textures panel the way a person would: it opens the panel for a wall, floor or item,
 * taps kinds, tiles and fields, and reads the outcome from the worn material, the drawn one and
 * the panel's place on the screen. Opening a wall sets its material directly and empties the
 * history, so the undo steps counted afterwards are the panel's own. Popups, the selection, the
 * app settings and the length unit are shared state, which is why the fixture clears popups before
 * each opening and restores the gallery setting at the end.
 */
#include "app/editor/finishes/TexturesPopup.h"

#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/finishes/FilterStrip.h"
#include "app/editor/finishes/PhotoEditor.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/ui/GuiUtils.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/AppSettingsController.h"
#include "document/core/CacheProvider.h"
#include "document/storage/CustomImages.h"
#include "engine/scene/Renderers.h"

namespace app {
namespace {

class Textures : public PhotoEditor {
protected:
    // Lengths are typed in metres while materials keep centimetres, so a typed 2 becomes a width
    // of 200.
    Textures() { GuiUtils::SetUsedUnit(UnitsList::GetUnit("m", 0)); }
    ~Textures() override {
        PopupsManager::DestroyAll();  // while they can still tell that they closed
        AppSettingsController::ApplyStartupAppSettings("?appsettings&newTexturesGallery=true");
    }

    void OpenRoom() {
        Open3D();
        Look({2, 1.5f, .5f}, {2, 1.5f, 4});
    }
    static WallSideController& Wall() { return Face({0, 0, 1}); }
    static Ref<MaterialData> Worn() { return Wall().Domain()->Material(); }
    static Ref<MaterialData> FirstOf(const std::string& folder) { return MaterialCatalog::GetMaterials(folder).at(0); }
    // What the scene draws the wall with.
    static Ref<Material> Drawn() { return Wall().Owner().GetBelow<MeshRenderer>()->SharedMaterials().at(0); }

    template <class T>
    void OpenFor(const Ref<DomainObject>& object) {
        PopupsManager::DestroyAll();
        Session().selection->Set(object);
        driver.Frames(3);
        // The command opens the panel as a button in the editor would. Closings are counted rather
        // than flagged, so a case can tell one from two.
        Make<ReplaceColor<T>>(ReplaceColorOptions{.onClose = [this] { closed++; }})->Click();
        driver.Seconds(1);
    }
    // Without a step to undo.
    void OpenWall(const Ref<MaterialData>& worn) {
        Wall().Domain()->SetMaterial(worn);
        Session().History().Clear();
        OpenFor<WallSide>(Wall().Domain());
    }

    static Rect Sheet() { return Rectangle::Of(Part("TexturesPopup"))->ScreenRect(); }
    static FilterStrip& Strip() { return *Part("TexturesPopup")->GetBelow<FilterStrip>(); }
    static std::string ActiveKind() {
        std::string ids;
        // The ids of all selected buttons are joined, so two active kinds would match no expected
        // name. sizeof counts the terminating zero: 6 letters + 1 = 7, which also skips the
        // character between "filter" and the kind.
        for (const auto& button : Strip().Buttons().ToolbarButtons())
            if (button->IsSelected()) ids += button->GetCommand()->GetLogEventId().substr(sizeof "filter");
        return ids;
    }
    void TapKind(const std::string& id) {
        for (const auto& button : Strip().Buttons().ToolbarButtons())
            if (button->GetCommand()->GetLogEventId().ends_with(id)) {
                // The button may be scrolled out of the strip. Its place is read only after two
                // frames, when the strip has moved, or the tap would land elsewhere.
                Strip().Reveal(*button);
                driver.Frames(2);
                driver.TapAt(PlaceOf(button));
                return driver.Seconds(1);
            }
        FAIL() << "no button " << id;
    }
    void Enter(const std::string& text) {
        driver.Type(text);
        driver.Press(Key::Return);
        driver.Seconds(1);
    }

    int closed = 0;
};

TEST_F(Textures, ThePanelLeavesInSightWhatReachesBeyondTheScreen) {
    OpenRoom();
    // The sofa stands near the left and then near the right wall, close enough to the camera to
    // reach past the screen's edge. The panel must take the other side: x is 0, the left edge,
    // only for the sofa at 3.6.
    for (const float x : {.4f, 3.6f}) {
        const auto sofa = Put("706", *RoomNumber().Floor(), {x, 3.4f});
        Look({2, 1.5f, 1.9f}, {2, 1.2f, 4});
        OpenFor<Furniture>(sofa);
        EXPECT_EQ(Sheet().x == 0, x > 2);
    }
}

TEST_F(Textures, OpensOnTheKindThatIsWorn) {
    OpenRoom();
    // The expected kind follows from the folder of the material. Leather belongs to none of the
    // wall's own kinds and so comes under "Other"; the last of the colours is taken because its
    // tile is in sight only if the panel scrolls to it.
    const std::pair<Ref<MaterialData>, const char*> cases[] = {
        {FirstOf("Textures/floor/stone/marble"), "Marble"},
        {FirstOf("Textures/wall/wallpaper"), "Wallpapers"},
        {FirstOf("Textures/wall/photowallpapers"), "PhotoWallpaper"},
        {FirstOf("Textures/furniture/leather"), "Other"},
        {MaterialCatalog::GetMaterials(MaterialList::WallColorsPath()).back(), "Color"}};
    for (const auto& [worn, kind] : cases) {
        OpenWall(worn);
        driver.Keep(Concat("textures-", kind));
        EXPECT_EQ(ActiveKind(), kind);
        ASSERT_GE(Gallery().SelectionIndex(), 0) << kind;
        const auto tile = Gallery().Contents()[size_t(Gallery().SelectionIndex())];
        EXPECT_TRUE(Sheet().Contains(PlaceOf(tile))) << kind;
        EXPECT_TRUE(driver.Shows(I18n::Translate(kind == std::string("PhotoWallpaper") ? "Photo Wallpaper" : kind)));
        EXPECT_EQ(Worn(), worn);
    }
    // No photo of this name was ever stored, so there is no kind to find and the panel falls back
    // to the colours.
    OpenWall(Make<MaterialData>("[custom]gone.jpg", 100.f, 100.f));
    EXPECT_EQ(ActiveKind(), "Color");
}

TEST_F(Textures, KindsAndFamiliesNarrowTheTilesAndATapIsOneStep) {
    OpenRoom();
    OpenWall(FirstOf("Textures/wall/bricks"));
    TapKind("Wood");
    // A weak reference turns null if the gallery is destroyed, so it shows that a tap on the
    // active kind leaves the tiles alone instead of building them anew.
    const WeakRef grid = &Gallery();
    TapKind("Wood");
    EXPECT_TRUE(grid && ActiveKind() == "Wood");
    driver.TapAt(PlaceOf(Gallery().Contents().at(1)));
    EXPECT_TRUE(Contains(*Worn()->texturePath, "/wood/"));

    TapKind("Color");
    const size_t colors = Gallery().Contents().size();
    // A tap on a colour family does two things: it narrows the tiles to that family and puts one
    // of its colours on the wall.
    TapTile(5, "ColorFilters");
    EXPECT_LT(Gallery().Contents().size(), colors);
    for (const auto& tile : Gallery().Contents()) EXPECT_EQ(tile->tags, std::vector<std::string>{"Blues"});
    EXPECT_TRUE(Worn()->color && Worn()->color->b > Worn()->color->r);

    TapKind("Tile");
    EXPECT_FALSE(Part("ColorFilters"));
    driver.TapAt(PlaceOf(Gallery().Contents().at(1)));
    EXPECT_TRUE(Contains(*Worn()->texturePath, "/tile/"));
    Tap("Done");
    EXPECT_FALSE(Part("TexturesPopup"));
    EXPECT_EQ(closed, 1);
    // One step each for the wood, the blue and the tile; changing the kind adds none.
    EXPECT_EQ(UndoAll(), 3);
}

TEST_F(Textures, TheStripScrollsByItsArrowsAndMakesRoomForTheTiles) {
    OpenRoom();
    OpenWall(FirstOf(MaterialList::WallColorsPath()));
    const ScrollView& row = *Strip().Owner().GetBelow<ScrollView>();
    EXPECT_FALSE(driver.Find("LeftButton"));
    // A tap moves the row by a fifth of its way. With four more it is at the end, 5 * .2 = 1, and
    // the arrow that leads further goes away.
    Tap("RightButton");
    EXPECT_NEAR(row.HorizontalPosition(), .2f, .001f);
    EXPECT_TRUE(driver.Find("LeftButton"));
    for (int i = 0; i < 4; i++) Tap("RightButton");
    EXPECT_FALSE(driver.Find("RightButton"));
    EXPECT_TRUE(driver.Shows("Settings"));
    driver.Wheel({0, 2}, row.Area().ScreenRect().Center()), driver.Seconds(1);
    EXPECT_TRUE(driver.Find("RightButton"));

    SetScreen(Device::Kind::Phone, {1688, 780});
    const auto top = [] { return Rectangle::Of(&Strip().Owner())->ScreenRect().y; };
    const float shown = top();
    // Scrolling the tiles down pushes the strip up and out of their way. It is back in full at 20,
    // so one need not return to the very top.
    Gallery().SetScrollPos(170), driver.Frames(2);
    EXPECT_GT(top(), shown + 130 * Device::DpiScale());
    Gallery().SetScrollPos(20), driver.Frames(2);
    EXPECT_NEAR(top(), shown, 1);
}

TEST_F(Textures, ATextureIsScaledTurnedAndTinted) {
    OpenRoom();
    const auto bricks = FirstOf("Textures/wall/bricks");
    OpenWall(bricks);
    TapKind("settings");
    EXPECT_EQ(ActiveKind(), "settings");

    Tap("Pattern size");
    driver.Keep("textures-keypad");
    // Only the width was typed, and the height of a catalog texture does not follow it.
    Enter("2");
    EXPECT_EQ(Worn()->width, 200);
    EXPECT_EQ(Worn()->height, bricks->height);
    EXPECT_FALSE(driver.Find("Add furniture")) << "the editor's bars stay away";

    const Rect slider = Rectangle::Of(Part("Slider"))->ScreenRect();
    EventSystem::Down(0, {slider.x + slider.width / 4, slider.Center().y});
    // The finger moves in small stages with time between them, so the drawn material can follow
    // before the finger is lifted. The middle of the slider is half a turn, 180 degrees.
    for (const float x : {-20.f, -10.f, 0.f}) EventSystem::Move(0, slider.Center() + Vec2(x, 0)), driver.Seconds(.3f);
    EXPECT_NEAR(Drawn()->GetFloat("_Rotation"), 180, 1) << "it turns while the finger is down";
    EventSystem::Up(0, slider.Center());
    driver.Frames(3);
    const int angle = Worn()->rotation;

    Tap("ColorInput");
    // Spaces around the code are ignored; FF, 80 and 00 are 255, 128 and 0.
    Enter(" #FF8000 ");
    EXPECT_EQ(Worn()->color, Color::Bytes(255, 128, 0));
    Tap("ColorInput");
    driver.Press(Key::Return);  // unchanged: no step
    Tap("ColorInput");
    driver.Type("#00FF00"), driver.Press(Key::Return), driver.Seconds(1);
    EXPECT_EQ(Worn()->color, Color(0, 1, 0)) << "in place of the one before";
    Tap("Metal");
    EXPECT_EQ(Worn()->materialName, "mtl_steel");
    EXPECT_TRUE(Worn()->texturePath == bricks->texturePath && Worn()->rotation == angle && Worn()->width == 200);
    // The catalog's own entry is untouched: the panel changes a copy, or every other surface with
    // these bricks would turn too.
    EXPECT_EQ(bricks->rotation, 0);
    driver.Keep("textures-settings");

    Tap("Remove");
    EXPECT_FALSE(Worn()->HasTexture());
    EXPECT_FALSE(driver.Find("Remove"));

    // Width, turn, two colours, metal and removal make 6. The unchanged colour and the stages of
    // the drag add nothing.
    EXPECT_EQ(UndoAll(), 6);
    driver.Frames(3);
    EXPECT_TRUE(driver.Shows("0°") && driver.Shows("Remove") && !driver.Find("#FF8000"));
    // A field that wrote its value back while being refreshed would make a new step, and that
    // would discard what can be redone.
    EXPECT_TRUE(Session().History().CanRedo()) << "the fields follow without writing";
}

TEST_F(Textures, APhotoComesByTheStripOrByTheTextureField) {
    OpenRoom();
    for (const bool byField : {false, true}) {
        OpenWall(FirstOf("Textures/wall/bricks"));
        if (byField) TapKind("settings");
        // Both ways ask the same question, so each has to pass the same checks. WillPick must come
        // first, because the tap asks at once.
        const auto pick = [&] { byField ? Tap("TextureSwatch") : TapKind("CustomImage"); };

        WillPick("no picture"), pick();
        EXPECT_TRUE(driver.Shows(I18n::Translate("#PictureUnreadable")));
        // An unreadable file must not lead on to the question for its size, which follows a good
        // photo.
        EXPECT_FALSE(Session().History().CanUndo() || PopupsManager::IsShown<NumericKeypadPopup>());
        driver.Seconds(6);

        WillPick(Photo({60, 30}, {0, 1, 0, 1})), pick();
        ASSERT_TRUE(PopupsManager::IsShown<NumericKeypadPopup>());
        Enter("2");
        EXPECT_TRUE(CustomImages::IsCustomImagePath(*Worn()->texturePath) &&
                    CacheProvider::Exists(*Worn()->texturePath, true));
        EXPECT_EQ(Worn()->width, 200);
        EXPECT_EQ(Drawn()->MainTexture()->Width(), 60);
        EXPECT_TRUE(Part("TexturesPopup"));
    }
}

TEST_F(Textures, APhotoInTheTextureFieldBringsNoReliefAndIsSeeThroughOnlyWhereItsKindIs) {
    OpenRoom();
    for (const auto& [kind, alpha] : {std::pair("", 1), {"mtl_steel", 1}, {"mtl_mesh", 0}}) {
        const auto bricks = Clone(FirstOf("Textures/wall/bricks"));
        // The bricks get a relief, so that there is one to lose. The clone keeps these changes out
        // of the catalog.
        bricks->bumpPath = bricks->texturePath, bricks->materialName = kind;
        OpenWall(bricks);
        TapKind("settings");
        WillPick(Photo({40, 20}, {0, 0, 0, 0})), Tap("TextureSwatch");
        // The photo is black and wholly see-through. Laid on white it has alpha 1 and red 1, kept
        // as it is it has 0 and 0, so one number serves for both checks.
        const Color drawn = Drawn()->MainTexture()->PixelAt(10, 10);
        EXPECT_NEAR(drawn.a, alpha, .02f) << kind;
        EXPECT_NEAR(drawn.r, alpha, .02f) << kind;
        EXPECT_EQ(TextOf(Worn()->bumpPath), "");
    }
}

TEST_F(Textures, APhotoInTheTextureFieldOfAPaintedWallIsNoStripeWhenItsWidthIsTyped) {
    OpenRoom();
    OpenWall(Make<MaterialData>(Color(1, 1, 0)));
    TapKind("settings");
    WillPick(Photo({60, 30}, {0, 1, 0, 1})), Tap("TextureSwatch");
    Enter("2");
    // Paint has no size to keep, so the photo brings its own: 100 wide and 100 * 30 / 60 = 50
    // high. Typing 2 then changes the width alone.
    EXPECT_EQ(Vec2(Worn()->width, Worn()->height), Vec2(200, 50));
}

TEST_F(Textures, LeavesTheSurfaceInSightOnEveryScreen) {
    OpenRoom();
    OpenWall(FirstOf("Textures/wall/bricks"));
    EXPECT_NEAR(Sheet().x, 1280 - 375 * Device::DpiScale(), 1);
    EXPECT_NEAR(Sheet().height, 800, 1);

    TapKind("settings");
    SetScreen(Device::Kind::Phone, {1688, 780});
    driver.Keep("textures-landscape");
    // A new kind of screen builds the panel anew, and it opens on the kind that is worn instead of
    // on the settings.
    EXPECT_EQ(ActiveKind(), "Bricks");
    EXPECT_NEAR(Sheet().x, 1688 - 300 * Device::DpiScale(), 1);

    SetScreen(Device::Kind::Phone, {780, 1688});
    driver.Keep("textures-portrait");
    EXPECT_TRUE(Sheet().y == 0 && Sheet().width > 779 && Sheet().height < 1688 * .7f);
    TapKind("settings");
    driver.Keep("textures-portrait-settings");
    OpenFor<Floor>(RoomShown().Floor()->Domain());
    driver.Keep("textures-portrait-floor");
    // The floor lies low in this view, so the sheet moves to the top edge and ends above the lower
    // 30 percent of the screen.
    EXPECT_TRUE(Sheet().Top() > 1687 && Sheet().y > 1688 * .3f);

    // An item where the panel would be.
    SetScreen(Device::Kind::Desktop, {1280, 800});
    const auto rug = Put("088", *RoomShown().Floor()->Domain().As<AbstractPlain>(), {3, 3});
    rug->SetScale(Vec3(.3f));
    Look({1.8f, 1, .5f}, {1.3f, 0, 3});
    // Makes sure that the rug's middle is right of 1280 - 375 = 905, where the panel would begin;
    // otherwise the check of its side would prove nothing.
    ASSERT_GT(Shown(rug).GetScreenBounds().Center().x, 1280 - 375);
    OpenFor<Furniture>(rug);
    EXPECT_EQ(Sheet().x, 0);
}

TEST_F(Textures, OnAPhoneTheFloorStaysInSightWhereverThePlanLies) {
    OpenPlan();
    SetScreen(Device::Kind::Phone, {780, 1688});
    // The second drag is twice as long, as it first has to take back the 400 of the one before.
    for (const float way : {400.f, -800.f}) {
        PopupsManager::DestroyAll();
        driver.DragFrom({60, 844}, {60, 844 + way});
        driver.Seconds(2);
        const bool isHigh = RoomShown().Floor()->GetScreenBounds().Center().y < 844;
        ASSERT_EQ(isHigh, way > 0);
        OpenFor<Floor>(RoomShown().Floor()->Domain());
        EXPECT_EQ(Sheet().y == 0, isHigh);
    }
}

TEST_F(Textures, TheOldLookHasOneRowOfTiles) {
    // The setting has to be in force before the panel is opened. The fixture's destructor turns
    // the new gallery on again.
    AppSettingsController::ApplyStartupAppSettings("?appsettings&newTexturesGallery=false");
    OpenRoom();
    OpenWall(FirstOf("Textures/wall/bricks"));
    driver.Keep("textures-old");
    EXPECT_TRUE(!Gallery().IsVertical() && Sheet().y == 0 && Sheet().height < 300);
    TapKind("settings");
    driver.Keep("textures-old-settings");
    Tap("Glass");
    EXPECT_EQ(Worn()->materialName, "mtl_glass");
    TapKind("Wood");
    TapTile(1);
    EXPECT_TRUE(Contains(*Worn()->texturePath, "/wood/"));
}

}  // namespace
}  // namespace app
