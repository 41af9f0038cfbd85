// The gallery of a new backend, whose designs have no photos yet.

#include "app/gallery/cards/WithDesigns.h"

using namespace app;

using FirstGallery = WithDesigns;

TEST_F(FirstGallery, SaysThatDesignsAreComingAndFillsByItself) {
    // It takes one photo for each "go".
    const StandIn photographer =
        StandIn::Photographer(Jpeg(64, 48), "until rm $OWN/go 2>/dev/null; do sleep .05; done");
    TestBackend backend({"--designs", Resources::Find("Designs/List")->parent_path()}, {photographer.Setting()});
    Start(backend.Url());
    App::Navigate("/HomeAppScreen?ScreenView=OnlineProjectsView");
    ASSERT_TRUE(Says("Designs are on their way"));

    WriteFile(photographer.File("go"), "");
    ASSERT_TRUE(driver_->WaitFor([] { return Cards().size() == 1 && Cards()[0]->GetTexture(); }));
    EXPECT_FALSE(driver_->Shows("Designs are on their way"));
    const auto first = Cards()[0];

    WriteFile(photographer.File("go"), "");
    ASSERT_TRUE(driver_->WaitFor([] { return Cards().size() == 2; }));
    EXPECT_EQ(Cards()[0], first);
    EXPECT_TRUE(first->GetTexture());
    EXPECT_FALSE(Cards()[1]->IsPanoramaRender());  // the second of the package is one: it waits for all photos
}
