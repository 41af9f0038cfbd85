/*
 * Builds scene objects from XML templates and checks what comes out: names, sizes, settings of
 * components, references between parts, errors and mirrored layouts. Most tests write small files
 * through the fixture, instantiate them by name and look at the objects; two others go through the
 * templates and icons that the engine brings along. Templates and scene objects outlive a single
 * test, so the fixture clears both afterwards. Write also forgets what was loaded, so that a
 * changed file is read again.
 */
#include "engine/canvas/Templates.h"

#include <gtest/gtest.h>
#include <pugixml.hpp>

#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Slider.h"
#include "engine/resources/Resources.h"
#include "support/TemplateChecks.h"

using namespace engine;

namespace {

// Stands for a component that the template code doesn't know by itself: the test registers it and
// says which settings fill its fields.
class PriceView : public Component {
public:
    // Notes how many direct children exist at the moment of the call, which shows whether the
    // parts are built before Created runs.
    void Created() override { partsAtCreation = int(Owner().Children().size()); }
    int partsAtCreation = 0, digits = 0;
    WeakRef<Label> price;
};

class TemplateFiles : public testing::Test {
protected:
    void TearDown() override {
        SceneObject::DestroyAll();
        Templates::Forget();
    }
    // The file is written before its folder is mounted, and templates are forgotten last. One test
    // writes the same name again and again and relies on getting the new text each time.
    void Write(const std::string& name, const std::string& text) {
        WriteFile(folder / "templates" / name, text);
        Resources::Mount(folder);
        Templates::Forget();
    }
    TemporaryFolder folder;
};

}  // namespace

TEST_F(TemplateFiles, EverySampleBuildsWithoutAWordInTheLog) {
    const auto names = Templates::List();
    EXPECT_FALSE(names.empty());
    for (const std::string& name : names)
        if (name.starts_with("samples/")) ExpectToBuildQuietly(name);  // the others hold parts of higher storeys
}

TEST_F(TemplateFiles, EveryIconHasItsGlyph) {
    pugi::xml_document document;
    // The parser copies the text, so the temporary string may go at the end of this line.
    document.load_string(Resources::Read("icons.xml")->c_str());
    int count = 0;
    for (const auto icon : document.document_element()) {
        if (icon.attribute("picture")) continue;  // of the package, which the engine lacks
        const auto sprite = Sprite::Load("Gui/Icons2/" + std::string(icon.attribute("path").value()) + "@2x.png");
        EXPECT_TRUE(sprite && sprite->IsIcon()) << icon.attribute("path").value();
        ++count;
    }
    // Without this a list that failed to load would pass, as the loop would have nothing to check.
    EXPECT_GT(count, 100);
}

TEST_F(TemplateFiles, AreFoundWhateverTheCaseAndNamedAfterTheirPath) {
    Write("Popup/Price-Tag.xml", R"(<root size="80 30"><Inner template="popup/price-part" position="3 4"/></root>)");
    Write("Popup/price-part.xml", R"(<part size="10 20" active="0"><Text label.text="12 €"/></part>)");
    const auto made = Templates::Instantiate("popup/price-tag", &Canvas::PopupLayer().Owner());
    ASSERT_TRUE(made);
    // The name is the last part of the path as it was asked for, not as the file is spelt.
    EXPECT_EQ(made->Name(), "price-tag(Clone)");
    EXPECT_EQ(Rectangle::Of(made.Get())->Size(), Vec2(80, 30));
    const auto inner = made->Find("Inner");
    // Size and inactive state come from the root of the inner template, name and position from the
    // element that refers to it.
    EXPECT_EQ(Rectangle::Of(inner.Get())->Size(), Vec2(10, 20));
    EXPECT_EQ(Rectangle::Of(inner.Get())->AnchoredPosition(), Vec2(3, 4));
    EXPECT_FALSE(inner->IsActive());
    EXPECT_EQ(inner->Find("Text")->Get<Label>()->Text(), "12 €");
    const auto copy = made->Clone();
    EXPECT_EQ(copy->Find("Text")->Get<Label>()->Text(), "12 €");
}

TEST_F(TemplateFiles, SettingsReachTheTemplateThatStandsInAnother) {
    Write("tag.xml", R"(<tag label.text="12 €" label.size="20"/>)");
    Write("shelf.xml", R"(<shelf><Price template="tag" label.text="15 €"/></shelf>)");
    const auto price = Templates::Instantiate("shelf")->Find("Price");
    // The inner root and the element that names it become one object with one label. The outer
    // text replaces "12 €", while size 20, which the outer element doesn't mention, stays.
    EXPECT_EQ(price->GetAllBelow<Label>().size(), 1u);
    EXPECT_EQ(price->Get<Label>()->Text(), "15 €");
    EXPECT_EQ(price->Get<Label>()->FontSize(), 20);
}

TEST_F(TemplateFiles, TakeComponentsOfOtherStoreys) {
    // "price" is the prefix of the settings in the file. Take puts a value into a field; Bind
    // looks for the object with the given name, here two levels down, and stores its component.
    Templates::Register<PriceView>("price", {Templates::Take<PriceView, int>("digits", &PriceView::digits),
                                             Templates::Bind("label", &PriceView::price)});
    Write("price.xml",
          R"(<root price.digits="2" price.label="Amount"><Deeper><Amount label.text="1"/></Deeper></root>)");
    const auto made = Templates::Instantiate("price");
    const auto* view = made->Get<PriceView>();
    // Deeper is the one direct child; Amount lies below it and isn't counted.
    EXPECT_EQ(view->partsAtCreation, 1);
    EXPECT_EQ(view->digits, 2);
    EXPECT_EQ(view->price.Get(), made->Find("Amount")->Get<Label>());
}

TEST_F(TemplateFiles, DamagedOnesAreLoggedAndHarmless) {
    std::string deep;
    // A hundred thousand elements, each opened inside the one before and none closed.
    for (int i = 0; i < 100000; i++) deep += "<a>";
    struct Case {
        const char* what;
        std::string text;
        bool isMade;
    };
    // Text that can't be read as a document gives no object. A readable one with a wrong setting
    // or reference still gives its root, and the template that holds itself has to come to an end.
    // Each case must leave an error in the log.
    for (const Case& c : {Case{"empty", "", false}, Case{"cut off", "<root size=\"1 2", false},
                          Case{"no XML", "\x00\xff\xfe binary", false}, Case{"too deep", deep, false},
                          Case{"holds itself", "<root><a template=\"broken\"/></root>", true},
                          Case{"unknown setting", "<root image.colour=\"red\"/>", true},
                          Case{"bad number", "<root size=\"1 x\"/>", true},
                          Case{"endless number", "<root size=\"inf nan\" image.color=\"#12\"/>", true},
                          Case{"unknown template", "<root template=\"../../../secret\"/>", true}}) {
        Write("broken.xml", c.text);
        // A new capture for each case, so that an error of the case before can't make this one
        // pass.
        LogCapture log;
        const auto made = Templates::Instantiate("broken");
        EXPECT_EQ(bool(made), c.isMade) << c.what;
        EXPECT_GT(log.Count(Log::Channel::Error), 0) << c.what;
        SceneObject::DestroyAll();
    }
}

// What stands on the left, begins on the left or points to the left does so on the right.
TEST_F(TemplateFiles, AreMirroredForPeopleWhoReadFromTheRight) {
    Write("row.xml", R"(<root size="200 40" row.padding="10 0 30 0" row.spacing="5">
        <First layout.size="20 20" slider.handle="Handle"><Handle size="4 4"/></First>
        <Second layout.size="40 20" label.text="ab" label.align="left"><Mark at="left" position="3 0" size="6 6"/></Second>
    </root>)");
    Templates::SetMirrored(true);
    const auto root = Templates::Instantiate("row", &Canvas::PopupLayer().Owner());
    // Switched off before the copy, the layout and the slider's value, so the objects themselves
    // have to remember their direction.
    Templates::SetMirrored(false);
    const auto copy = root->Clone();
    for (const auto& made : {root, copy}) {
        // A row places its children during layout, so their places can't be read before it.
        Layout::Now(*Rectangle::Of(made.Get()));
        const auto leftOf = [&](const char* part) {
            return Rectangle::Of(made->Find(part).Get())->ScreenRect().x - Rectangle::Of(made.Get())->ScreenRect().x;
        };
        // Padding 10 from the left now counts from the right: 200 - 10 - 20 = 170. Second follows
        // to the left after the spacing, 170 - 5 - 40 = 125.
        EXPECT_FLOAT_EQ(leftOf("First"), 170);
        EXPECT_FLOAT_EQ(leftOf("Second"), 125);
        // Second ends at 165; 3 of distance and 6 of width lead to 156.
        EXPECT_FLOAT_EQ(leftOf("Mark"), 156);
        const auto* label = made->Find("Second")->Get<Label>();
        EXPECT_NEAR(label->Laid().Lines()[0].left, 40 - label->PreferredWidth(), 0.01);
        made->Find("First")->Get<Slider>()->SetValue(0.25f);
        // A quarter of the way from the right is 15 of 20 from the left, so the handle's middle is
        // at 185 and its left side 2 before that.
        EXPECT_FLOAT_EQ(leftOf("Handle"), 183);
    }
}
