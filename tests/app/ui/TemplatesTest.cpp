/*
 * Builds the interface's templates by name and checks that they hold what the application's code
 * looks for in them. One test builds each registered template and expects nothing in the log. The
 * second goes through a table of part names and required components, and the third puts a caption
 * and an icon into each button template. Parts are looked up by text at run time, so the compiler
 * can't notice a renamed one; these tests do.
 */
#include "engine/canvas/Templates.h"

#include <gtest/gtest.h>

#include "app/ui/toolbars/ToolbarButton.h"
#include "app/ui/widgets/TemplateParts.h"
#include "app/ui/widgets/UIRangeSlider.h"
#include "app/ui/widgets/UISimpleJoystick.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Toggle.h"
#include "support/Driver.h"
#include "support/TemplateChecks.h"

using namespace app;

namespace {

// Each instance is an ordinary function, so the table below can keep checks for different
// component types in one column.
template <class T>
bool Has(const SceneObject& part) {
    // The search goes down into the part, so a check doesn't pin the component to one object: a
    // label on a child satisfies it too.
    return part.GetBelow<T>() != nullptr;
}

}  // namespace

TEST(Templates, EachBuildsWithoutAWordInTheLog) {
    const Driver driver;
    // The application's own parts are registered before the first template is built. Each test
    // does this for itself, so that it can also run alone.
    RegisterTemplateParts();
    // Goes by the registry rather than a list kept here, so a new template is covered as soon as
    // it is registered.
    for (const std::string& name : Templates::List()) ExpectToBuildQuietly(name);
}

// What code looks up in a template, by name; "." is the template itself.
TEST(Templates, HaveThePartsThatCodeLooksFor) {
    const Driver driver;
    RegisterTemplateParts();
    struct Case {
        const char* name;
        // Pairs of a part's name and its check. A vector rather than a map, because one name may
        // come several times: "zelSquareButton" asks "." for a button, an image and a label.
        std::vector<std::pair<const char*, bool (*)(const SceneObject&)>> parts;
    };
    // Names have to be written exactly as the code asks for them, including upper and lower case:
    // both "Popup/" and "popup/" occur. Has<Component> is for parts where no particular component
    // is asked for. When code begins to look up another part, its name belongs in this table.
    for (const Case& c : {
             Case{"zelGallery",
                  {{"Content", Has<Component>},
                   {"View", Has<Mask>},
                   {"Bar", Has<ScrollBar>},
                   {"BarBelow", Has<ScrollBar>},
                   {"EmptyItemsTitle", Has<Label>},
                   {"EmptyItemsMessage", Has<Label>},
                   {"EmptyContainer", Has<Component>}}},
             Case{"zelSquareButton", {{".", Has<Button>}, {".", Has<Image>}, {".", Has<Label>}}},
             Case{"navigator-item", {{"Image", Has<Image>}}},
             Case{"Projects/render-gallery-item", {{".", Has<Image>}}},
             Case{"Galleries/horizontal-gallery-item",
                  {{"Title", Has<Label>},
                   {"Head", Has<HorizontalGroup>},
                   {"Buttons", Has<Component>},
                   {"Gallery", Has<Component>}}},
             Case{"Galleries/filters-gallery-container", {{".", Has<Component>}}},
             Case{"Galleries/rich-text-item", {{".", Has<Label>}}},
             Case{"Galleries/catalog-furniture-item",
                  {{".", Has<Button>},
                   {"image", Has<Image>},
                   {"name-styled", Has<Label>},
                   {"size", Has<Label>},
                   {"IsNew", Has<Label>},
                   {"Labels", Has<Component>}}},
             Case{"Galleries/catalog-category-item",
                  {{".", Has<Button>},
                   {"icon", Has<Image>},
                   {"arrow", Has<Image>},
                   {".", Has<Label>},
                   {"IsNew", Has<Label>}}},
             Case{"Toolbar",
                  {{"Ground", Has<Image>},
                   {"Line", Has<Image>},
                   {"Parts", Has<Component>},
                   {"LeftToolbar", Has<HorizontalGroup>},
                   {"MiddleToolbar", Has<HorizontalGroup>},
                   {"RightToolbar", Has<HorizontalGroup>},
                   {"MiddleBottomToolbar", Has<HorizontalGroup>},
                   {"FiltersToolbar", Has<HorizontalGroup>},
                   {"ViewTitle", Has<Label>}}},
             Case{"Toolbar/rounded-toolbar-button",
                  {{"HintWhite", Has<Label>}, {"HintGray", Has<Label>}, {"Hints", Has<Component>}}},
             Case{"Toolbar/main-menu-item", {{"Image", Has<Image>}, {"LeftIcon", Has<Image>}, {"Line", Has<Image>}}},
             Case{"Toolbar/main-menu-heading-item", {{"Image", Has<Image>}, {"Line", Has<Image>}}},
             Case{"Toolbar/popup-round-toolbar-button", {{"Image", Has<Image>}, {"Circle", Has<Image>}}},
             Case{"Buttons/layout-tip", {{"Background", Has<Image>}}},
             Case{"Tabs/tabs-panel-bottom-item", {{"NotificationIcon", Has<Image>}}},
             Case{"DialogBackground", {{".", Has<Image>}, {".", Has<Button>}, {".", Has<Animator>}}},
             Case{"BuyDialog/message-box",
                  {{"Title", Has<Label>},
                   {"Panel", Has<ScrollView>},
                   {"Text", Has<Label>},
                   {"Button", Has<Button>},
                   {"Close", Has<Button>}}},
             Case{"BuyDialog/input-box",
                  {{"Title", Has<Label>},
                   {"InputField", Has<InputField>},
                   {"Placeholder", Has<Label>},
                   {"Button", Has<Button>},
                   {"Close", Has<Button>}}},
             Case{"NotificationBox", {{".", Has<Button>}, {"Text", Has<Label>}, {"Image", Has<Image>}}},
             Case{"NotificationBoxEmoji",
                  {{"FirstLineText", Has<Label>}, {"SecondLine", Has<Label>}, {"Emoji", Has<Image>}}},
             Case{"NotificationButton",
                  {{".", Has<Button>}, {"Text", Has<Label>}, {"MaskImage", Has<Mask>}, {"Image", Has<Image>}}},
             Case{"NotificationPrompt", {{"Title", Has<Label>}, {"Button", Has<Button>}, {"Close", Has<Button>}}},
             Case{"NotificationPromptWhite", {{"Title", Has<Label>}, {"Button", Has<Button>}, {"Close", Has<Button>}}},
             Case{"Popup/please-wait-popup", {{"Wheel", Has<Image>}}},
             Case{"loading-icon", {{".", Has<Image>}}},
             Case{"big-loading-image", {{".", Has<Image>}}},
             Case{"Popup/bottom-sheet-popup",
                  {{"Handle", Has<Component>}, {"View", Has<ScrollView>}, {"ContentContainer", Has<VerticalGroup>}}},
             Case{"popup/small-image-text-popup", {{".", Has<Image>}, {".", Has<Label>}}},
             Case{"Line", {{".", Has<Image>}}},
             Case{"Joystick", {{".", Has<UISimpleJoystick>}}},
             Case{"Widgets/switch", {{".", Has<Toggle>}}},
             Case{"Widgets/slider", {{".", Has<Slider>}}},
             Case{"Widgets/range-slider", {{".", Has<UIRangeSlider>}}},
         }) {
        const auto made = Templates::Instantiate(c.name, &Canvas::PopupLayer().Owner());
        // Stops the whole test, since the checks below use the object; the name tells which
        // template couldn't be built.
        ASSERT_TRUE(made) << c.name;
        for (const auto& [name, isRight] : c.parts) {
            // The names are plain character pointers, and comparing those with == would compare
            // addresses, hence the string_view. Find() starts from the template just made, so a
            // "Title" or "Button" in an earlier one can't answer for it.
            const auto part = std::string_view(name) == "." ? made : made->Find(name);
            // A part that isn't found fails here before its check could use it. The loop then goes
            // on, so one run reports all missing parts of a template, each with both names.
            EXPECT_TRUE(part && isRight(*part)) << c.name << ": " << name;
        }
    }
}

// Each kind of button finds its caption and its icon.
TEST(Templates, OfButtonsHaveACaptionAndAnIcon) {
    const Driver driver;
    RegisterTemplateParts();
    // Templates that can be given to a ToolbarButton by name. A new one has to be added here by
    // hand, unlike in the first test.
    for (const char* name :
         {"Toolbar/ios-toolbar-button", "Toolbar/ios-white-toolbar-button", "Toolbar/toolbar-bottom-button",
          "Toolbar/rounded-toolbar-button", "Toolbar/main-menu-item", "Toolbar/main-menu-heading-item",
          "Toolbar/popup-round-toolbar-button", "Buttons/blue-button", "Buttons/extra-toolbar-button",
          "Buttons/ContextMenuButtonWithCaption", "Buttons/ContextMenuRedButtonWithCaption", "Buttons/layout-tip",
          "Tabs/tab-item", "Tabs/tabs-panel-bottom-item"}) {
        // The command has no action because nothing is clicked; only the look of the button
        // matters. All templates get the same caption and icon.
        const auto button = Make<ToolbarButton>(Make<CustomActionCommand>(nullptr), "Size", "other/back", name);
        // Without an instance there is no ItemTemplate() to look into, so the test ends here if
        // building fails.
        ASSERT_TRUE(button->Instantiate(Canvas::PopupLayer().Owner())) << name;
        const auto& object = button->ItemTemplate()->Owner();
        // Some templates hold further labels, such as the hints of
        // "Toolbar/rounded-toolbar-button". The one that this search returns must be the caption.
        EXPECT_EQ(object.GetBelow<Label>()->Text(), "Size") << name;
        const auto images = object.GetAllBelow<Image>(false);
        // A template may also have images for its ground, a circle or a line, so it is enough that
        // one of them was given a sprite. A template whose icon isn't found leaves them all
        // without, and the test fails.
        EXPECT_TRUE(std::ranges::any_of(images, [](auto* image) { return bool(image->OverrideSprite()); })) << name;
    }
}
