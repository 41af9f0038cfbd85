/*
 * Shows the context menu for objects of various sizes and places, and checks which form it takes
 * and where its parts land. FullMenu builds a menu with six buttons around the object and a row of
 * two, TargetOf turns a rectangle into what Show wants, and Parts reads back from the canvas what
 * is really seen. The first test checks the helpers that choose form and place with fixed numbers,
 * then counts the parts. The second moves objects over the test screens and looks for overlaps.
 * OnScreen has to exist before the menu is made.
 */
#include "app/ui/context_menu/ContextMenu.h"

#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "document/core/AppSettingsController.h"
#include "engine/canvas/Colors.h"

using namespace app;
using namespace ContextToolbarPositioning;
using H = HorizontalAlign;
using V = VerticalAlign;

namespace {

// What a sofa has.
Ref<ContextMenu> FullMenu() {
    AppSettingsController::Load();
    const auto menu = Make<ContextMenu>();
    const std::tuple<const char*, const char*, H, V> buttons[] = {
        {"Size", "size", H::Right, V::Top},          {"Color", "color_new", H::Right, V::Middle},
        {"#Properties", "info", H::Right, V::Bottom}, {"Rotate", "rotate_blue", H::Left, V::Top},
        {"Clone", "copy", H::Left, V::Middle},       {"Remove", "delete", H::Left, V::Bottom}};
    for (const auto& [caption, icon, align, vAlign] : buttons)
        menu->AddButton(
            Make<ToolbarButton>(Make<Command>(), caption, std::string("icon_3d_editor/edit_furniture/") + icon), align,
            vAlign);
    for (const char* caption : {"Replace", "Flip"}) menu->AddToolbarButton(Make<ToolbarButton>(Make<Command>(), caption));
    return menu;
}

// The cards and circles that are seen.
std::vector<Rect> Parts() {
    std::vector<Rect> parts;
    for (const Image* image : Canvas::Screen().Owner().GetAllBelow<Image>(false))
        if (image->IsEnabled() && !image->Shadows().empty()) {
            // Five units come off each side: a place of 60 by 60 at 10, 10 counts as 50 by 50 at
            // 15, 15. Neighbours may therefore share their margins without counting as
            // overlapping.
            const Rect place = ContextMenu::PlaceOf(image->Owner());
            if (image->Owner().Name() == "Text Bg") continue;
            parts.push_back({place.x + 5, place.y + 5, place.width - 10, place.height - 10});
        }
    return parts;
}

// The object serves as its own ring, unless it needs the bar; then there is no ring.
ContextMenu::Target TargetOf(const Rect& object) {
    return {.object = object,
            .ring = NeedsBar(object) ? std::nullopt : std::optional(object),
            .angle = Device::IsLandscape() ? 90.f : 0.f};
}

}  // namespace

TEST(ContextMenu, ChoosesItsFormByTheObject) {
    OnScreen on(kScreens[0], "en");
    EXPECT_TRUE(IsEllipse({60, 60}) && IsEllipse({78, 78}));
    EXPECT_FALSE(IsEllipse({100, 60}) || IsEllipse({80, 80}));
    const float bottom = GuiUtils::ScreenSize().y;
    // Here y grows downwards. At bottom - 65 an object 60 high ends 5 above the edge and needs the
    // bar; at bottom - 67, with 7 left, it doesn't.
    EXPECT_TRUE(NeedsBar({100, 100, 500, 60}) && NeedsBar({100, 100, 360, 360}) && NeedsBar({100, bottom - 65, 60, 60}));
    EXPECT_FALSE(NeedsBar({100, bottom - 67, 60, 60}));
    // The right edge stays at 120 while the left one moves in from 20 to 56.
    EXPECT_EQ(RingRect({20, 200, 100, 60}), (Rect{56, 200, 64, 60}));

    // Tapped walls in 3D.
    EXPECT_EQ(PositionHorizontally({200, 60}, {400, bottom, 0, 0}, false, false), (Rect{300, bottom - 94, 200, 60}));
    // Centred on 10, a bar 200 wide would begin at -90, so it is pushed to the screen's edge at 0.
    EXPECT_EQ(PositionHorizontally({200, 60}, {10, 0, 0, 0}, false, false), (Rect{0, 25, 200, 60}));

    // In the open, a chair has its six buttons around it, a sofa at two corners, a wardrobe one bar; each has the row.
    const auto menu = FullMenu();
    for (const auto& [object, parts] : {std::pair(Rect{400, 200, 50, 50}, 7u), {{400, 200, 70, 70}, 7u},
                                        {{400, 200, 170, 80}, 7u}, {{200, 200, 500, 80}, 2u}}) {
        menu->Show(TargetOf(object), {});
        on.driver.Frames(1);
        EXPECT_EQ(Parts().size(), parts) << object.width;
        // Drawn only for the picture, after the parts are counted, and destroyed again so that the
        // next picture doesn't show it too.
        auto* shown = Rectangle::Create("object", &Canvas::BackgroundLayer().Owner());
        shown->SetAnchors({0, 1}, {0, 1}), shown->SetPivot({0, 1}), shown->SetSizeDelta(object.Size());
        shown->SetAnchoredPosition({object.x, -object.y});
        shown->Owner().Add<Image>()->SetColor(Colors::kSelection);
        on.SavePicture("menu-" + std::to_string(int(object.width)));
        shown->Owner().Destroy();
    }
    menu->Dispose();
}

TEST(ContextMenu, StaysOnTheScreenAndClearOfItsObjectAndOfOtherBars) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            OnScreen on(screen, language);
            const auto menu = FullMenu();
            const Rect safe = SafeScreen(), topBar{0, 0, GuiUtils::ScreenSize().x, safe.y + 56};
            for (const Vec2 size : {Vec2(30, 30), Vec2(170, 80)})
                for (const float x : {0.f, .5f, 1.f})
                    for (const float y : {0.f, .5f, 1.f}) {
                        // On a screen 1000 wide, an object 30 wide begins at 0, 485 and 970: it
                        // touches the edges but doesn't cross them.
                        const Vec2 corner = (GuiUtils::ScreenSize() - size) * Vec2(x, y);
                        const Rect object{corner.x, corner.y, size.x, size.y};
                        SCOPED_TRACE(testing::Message() << screen.name << " " << language << " " << size.x << " at "
                                                        << x << " " << y);
                        menu->Show(TargetOf(object), {topBar});
                        // No frame is run before the parts are measured, so the layout is asked
                        // for here.
                        Layout::Now();
                        // Each part joins the list after its own check, so it is compared with the
                        // parts before it and never with itself.
                        std::vector<Rect> taken{object, topBar};
                        // Without this, a menu that shows nothing would pass the loop below.
                        ASSERT_GE(Parts().size(), 2u);
                        for (const Rect& part : Parts()) {
                            // Two opposite corners in the safe area mean that the whole part is in
                            // it.
                            EXPECT_TRUE(safe.Contains({part.x, part.y}) && safe.Contains({part.Right(), part.Top()}));
                            for (const Rect& other : taken) EXPECT_FALSE(part.Overlaps(other));
                            taken.push_back(part);
                        }
                    }
            menu->Dispose();
        }
}
