// Switches, sliders and other controls as people see them.
#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "app/ui/widgets/UIRangeSlider.h"
#include "engine/resources/Resources.h"

using namespace app;

namespace {

// Written to a temporary folder and made by name, like the templates it refers to. The three
// switches show the states on, off and not interactable. The 20 – 60 m² is plain text, not bound
// to the range slider: the test sets the slider to the same numbers, so the two have to be changed
// together.
constexpr char kPage[] = R"(
<page at="fill" image.color="canvas" flow.padding="20" flow.spacing="20 20">
  <Settings style="card" column.padding="20 8" column.expand="1 0" layout.width="360" layout.min="320 0" layout.flexible="0 0">
    <Head layout.height="52" row.align="center"><Text style="title" label.text="#Properties"/></Head>
    <A layout.height="52" row.align="left" row.spacing="12">
      <Text style="text" label.text="Curtains" layout.flexible="1 0"/><On template="Widgets/switch" toggle.on="1"/>
    </A>
    <Line style="hairline"/>
    <B layout.height="52" row.align="left" row.spacing="12">
      <Text style="text" label.text="#AddPlinths" layout.flexible="1 0"/><Off template="Widgets/switch"/>
    </B>
    <Line style="hairline"/>
    <C layout.height="52" row.align="left" row.spacing="12">
      <Text style="text" label.text="Lock" layout.flexible="1 0"/><Disabled template="Widgets/switch" toggle.interactable="0"/>
    </C>
    <Line style="hairline"/>
    <Height layout.height="40" row.align="bottom-left">
      <Text style="text" label.text="Height" layout.flexible="1 0"/>
      <Value label.text="82" label.color="accent" label.weight="medium"/>
    </Height>
    <One template="Widgets/slider" slider.value="0.4"/>
    <Size layout.height="40" row.align="bottom-left">
      <Text style="text" label.text="Room Size" layout.flexible="1 0"/>
      <Value label.text="20 – 60 m²" label.color="accent" label.weight="medium"/>
    </Size>
    <Range template="Widgets/range-slider" range.whole="1"/>
    <Gap layout.height="8"/>
  </Settings>
  <Walk layout.size="300 300" layout.min="160 300" image.color="#C9D3DB" image.radius="14">
    <Joystick template="Joystick"/>
    <Waiting at="center" size="32 32" image.sprite="icon:autorenew" image.color="white" spinner=""/>
  </Walk>
</page>)";

}  // namespace

// Expects nothing by itself: its result is a picture for each pair of screen and language, for a
// person to look at. Arabic is there because it is read from right to left, and the controls have
// to look right that way round too.
TEST(WidgetLook, Controls) {
    const TemporaryFolder folder;
    WriteFile(folder / "templates/controls-page.xml", kPage);
    // Has to come before the page is made, since Instantiate finds controls-page through the
    // mounted folder.
    Resources::Mount(folder);
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            OnScreen on(screen, language);
            const auto page = Templates::Instantiate("controls-page", &Canvas::BackgroundLayer().Owner());
            auto* range = page->GetBelow<UIRangeSlider>();
            // The limits go first, because the pair 20 and 60 is meant on a scale from 0 to 100.
            range->SetMinMax(0, 100);
            range->SetValue(20, 60);
            on.driver.Seconds(0.5f);
            on.SavePicture("controls");
        }
}
