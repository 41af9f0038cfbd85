// The gallery of a new backend, whose designs have no photos yet.

#include "app/gallery/cards/WithDesigns.h"

using namespace app;

using FirstGallery = WithDesigns;

TEST_F(FirstGallery, SaysThatDesignsAreComingAndFillsByItself) {
    // It takes one photo for each "go".
    const TemporaryFolder studio;
    WriteFile(studio / "photo.jpg", Jpeg(64, 48));
    WriteFile(studio / "photographer", Concat("#!/bin/sh\nS=", studio.Get().string(),
                                              "\nuntil rm $S/go 2>/dev/null; do sleep .05; done\ncp $S/photo.jpg .\n"));
    std::filesystem::permissions(studio / "photographer", std::filesystem::perms::owner_all);
    TestBackend backend({"--designs", Resources::Find("Designs/List")->parent_path()},
                        {"MARBELVINE_PHOTOGRAPHER=" + (studio / "photographer").string()});
    Start(backend.Url());
    App::Navigate("/HomeAppScreen?ScreenView=OnlineProjectsView");
    ASSERT_TRUE(Says("Designs are on their way"));

    WriteFile(studio / "go", "");
    ASSERT_TRUE(driver_->WaitFor([] { return Cards().size() == 1 && Cards()[0]->GetTexture(); }));
    EXPECT_FALSE(driver_->Shows("Designs are on their way"));
    const auto first = Cards()[0];

    WriteFile(studio / "go", "");
    ASSERT_TRUE(driver_->WaitFor([] { return Cards().size() == 2; }));
    EXPECT_EQ(Cards()[0], first);
    EXPECT_TRUE(first->GetTexture());
    EXPECT_FALSE(Cards()[1]->IsPanoramaRender());  // the second of the package is one: it waits for all photos
}
