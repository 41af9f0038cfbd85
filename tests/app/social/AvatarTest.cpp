/*
 * Picks an avatar picture and follows it to the screen and to the backend. A JPEG in a temporary
 * folder is what the recorded native layer offers, and a tap on "Avatar" starts the pick. The
 * result is then read from the page's own image and by a request in Bob's name.
 */
#include <gtest/gtest.h>

#include "app/social/Running.h"
#include "app/social/profile/ProfileNavigation.h"
#include "engine/canvas/Image.h"

using namespace app;

namespace {

// Ada on her own page, with a picture among her files.
class SocialAvatar : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(SignInAs(driver_, people_.backend, "Ada"));
        NavigateMyProfile();
        running_.Rest(2);
        PopupsManager::DestroyAll();
    }
    void TearDown() override { Native::Use(nullptr); }

    RecordingNative& Offer(const Texture& picture) {
        WriteFile(folder_ / "me.jpg", Pictures::EncodeJpeg(picture));
        auto& native = RecordingNative::Use();
        native.files = {folder_ / "me.jpg"};
        return native;
    }
    std::string AvatarOf(const asking::People::Person& person) {
        return asking::TextOf(people_.Get("/accounts/" + person.id + "/profile", bob_), "avatar");
    }

    asking::People people_;
    const asking::People::Person ada_ = people_.Enter("Ada"), bob_ = people_.Enter("Bob");
    const TemporaryFolder folder_;
    Driver driver_;
    // Declared last because it is built from the driver, the backend and the folder.
    Running running_{driver_, people_.backend, folder_.Get()};
};

}  // namespace

TEST_F(SocialAvatar, APickedPictureIsShownAndReachesOthersSmall) {
    const auto picture = Make<Texture>(600, 300);
    for (int y = 0; y < 300; y++)
        for (int x = 0; x < 600; x++) picture->SetPixel(x, y, Color(1, 0, 0));
    Offer(*picture);
    EXPECT_TRUE(running_.Tap("Avatar"));
    EXPECT_TRUE(driver_.WaitFor([&] {
        const auto shown = driver_.Find("Avatar")->Get<Image>()->GetSprite()->GetTexture();
        // 600 x 300 shrinks to a longer side of 256, so the height is 300 * 256 / 600 = 128. Green
        // near zero tells red from white, with room for JPEG's losses.
        return shown->Width() == 256 && shown->Height() == 128 && shown->PixelAt(9, 9).g < 0.1f;
    }));
    EXPECT_NE(AvatarOf(ada_), "");
}

TEST_F(SocialAvatar, APictureIsOnlyForWhoHasPickedIt) {
    auto& native = Offer(*Texture::Of({1, 0, 0}));
    native.takesTime = true;
    EXPECT_TRUE(running_.Tap("Avatar"));
    UserProfile::SignOut();
    running_.Rest(2);
    ASSERT_TRUE(SignInAs(driver_, people_.backend, "Bob"));
    // Ada's pick is answered only now, with Bob signed in.
    native.pick();
    running_.Rest(3);
    EXPECT_EQ(AvatarOf(bob_), "");
}
