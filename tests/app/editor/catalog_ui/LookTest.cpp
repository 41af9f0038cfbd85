/*
 * Walks once through the catalog's panel, its search, its tabs and the sheets, and takes a picture
 * at each stop. The walk is repeated for each pair of screen and language, and the fixture starts
 * the program anew under that pair. The steps build on each other: the sofa added first is the
 * item that the later sheets describe.
 */
#include "app/editor/catalog_ui/CatalogEditor.h"
#include "app/editor/catalog_ui/FurnitureInfoPopup.h"
#include "app/editor/catalog_ui/ReplaceSimilarPopup.h"
#include "app/ui/Screens.h"

namespace app {

// The panel and the sheets on each kind of screen: no text is cut. PICTURES=folder shows them.
class CatalogLook : public CatalogEditor, public testing::WithParamInterface<std::pair<int, const char*>> {
protected:
    CatalogLook() {
        // Whatever runs is ended first, so that Start() comes up with the screen and language
        // already set.
        Kill();
        on.emplace(kScreens[GetParam().first], GetParam().second);
        Start();
    }
    ~CatalogLook() override { Kill(); }

    // Optional because it can be made only between Kill() and Start(). As a member it outlives the
    // destructor's body, so the program ends before it goes.
    std::optional<::OnScreen> on;
};

TEST_P(CatalogLook, PanelAndSheets) {
    const auto project = PlanOfRooms();
    project->building->Levels()[0]->Rooms()[0]->SetRoomType("livingroom");
    OpenPlan(project);
    const auto show = [&](const char* name) {
        driver.Seconds(.8f);
        on->SavePicture(std::string("catalog-") + name);
    };
    const auto sofa = Add("701");
    show("button");
    Catalog().AddFurniture(Make<CategoryInfo>());
    driver.Frames(2);
    const Rect panel = Rectangle::Of(Part("PopupRect"))->ScreenRect();
    // Two frames in, the slide is still under way. Either edge will do, since the languages differ
    // in direction.
    EXPECT_TRUE(panel.x < 0 || panel.Right() > Camera::ScreenSize().x) << "it comes in from its edge";
    show("categories");
    TapCategory("Sofas");
    show("items");
    Search("lamp");
    show("search");
    Search("qqqq");
    show("nothing");
    OpenCategory("Base Cabinets");
    show("tabs");
    Select(sofa);
    Catalog().FurnitureDetails(sofa->Info());
    show("sheet");
    Tap("Handle");
    ReplaceSimilarPopup::Create();
    show("similar");
    FurnitureInfoPopup::Create();
    show("properties");
}

// The number picks an entry of kScreens.
INSTANTIATE_TEST_SUITE_P(Screens, CatalogLook,
                         testing::Values(std::pair(0, "en"), std::pair(3, "en"), std::pair(4, "en"), std::pair(0, "ar"),
                                         std::pair(3, "ar")));

}  // namespace app
