#include "engine/canvas/Templates.h"

#include <gtest/gtest.h>

#include "app/ui/widgets/TemplateParts.h"
#include "app/ui/widgets/UIRangeSlider.h"
#include "app/ui/widgets/UISimpleJoystick.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Toggle.h"
#include "support/Driver.h"

using namespace app;

namespace {

template <class T>
bool Has(const SceneObject& part) {
    return part.GetBelow<T>() != nullptr;
}

}  // namespace

TEST(Templates, EachBuildsWithoutAWordInTheLog) {
    const Driver driver;
    RegisterTemplateParts();
    for (const std::string& name : Templates::List()) {
        LogCapture log;
        const auto made = Templates::Instantiate(name, &Canvas::PopupLayer().Owner());
        Layout::Now();
        EXPECT_TRUE(made) << name;
        for (const auto& line : log.Lines()) ADD_FAILURE() << name << ": " << line.text;
        if (made) made->Destroy();
    }
}

// What code looks up in a template, by name; "." is the template itself.
TEST(Templates, HaveThePartsThatCodeLooksFor) {
    const Driver driver;
    RegisterTemplateParts();
    struct Case {
        const char* name;
        std::vector<std::pair<const char*, bool (*)(const SceneObject&)>> parts;
    };
    for (const Case& c : {
             Case{"zelGallery",
                  {{".", Has<ScrollView>},
                   {".", Has<Mask>},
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
                   {"name", Has<Label>},
                   {"size", Has<Label>},
                   {"IsNew", Has<Label>},
                   {"Labels", Has<Component>}}},
             Case{"Galleries/catalog-category-item",
                  {{".", Has<Button>},
                   {"icon", Has<Image>},
                   {"arrow", Has<Image>},
                   {".", Has<Label>},
                   {"IsNew", Has<Label>}}},
             Case{"Line", {{".", Has<Image>}}},
             Case{"Joystick", {{".", Has<UISimpleJoystick>}}},
             Case{"Widgets/switch", {{".", Has<Toggle>}}},
             Case{"Widgets/slider", {{".", Has<Slider>}}},
             Case{"Widgets/range-slider", {{".", Has<UIRangeSlider>}}},
         }) {
        const auto made = Templates::Instantiate(c.name, &Canvas::PopupLayer().Owner());
        ASSERT_TRUE(made) << c.name;
        for (const auto& [name, isRight] : c.parts) {
            const auto part = std::string_view(name) == "." ? made : made->Find(name);
            EXPECT_TRUE(part && isRight(*part)) << c.name << ": " << name;
        }
    }
}
