#include <gtest/gtest.h>

#include "app/social/Running.h"
#include "app/social/profile/ProfileNavigation.h"
#include "engine/canvas/Image.h"

using namespace app;

TEST(SocialAvatar, APickedPictureIsShownAndReachesOthersSmall) {
    asking::People people;
    const auto ada = people.Enter("Ada"), bob = people.Enter("Bob");
    const TemporaryFolder folder;
    Driver driver;
    Running running(driver, people.backend, folder.Get());
    ASSERT_TRUE(SignInAs(driver, people.backend, "Ada"));
    NavigateMyProfile();
    running.Rest(2);
    PopupsManager::DestroyAll();

    const auto picture = Make<Texture>(600, 300);
    for (int y = 0; y < 300; y++)
        for (int x = 0; x < 600; x++) picture->SetPixel(x, y, Color(1, 0, 0));
    WriteFile(folder / "me.jpg", Pictures::EncodeJpeg(*picture));
    RecordingNative::Use().files = {folder / "me.jpg"};
    EXPECT_TRUE(running.Tap("Avatar"));
    Native::Use(nullptr);

    EXPECT_TRUE(driver.WaitFor([&] {
        const auto shown = driver.Find("Avatar")->Get<Image>()->GetSprite()->GetTexture();
        return shown->Width() == 256 && shown->Height() == 128 && shown->PixelAt(9, 9).g < 0.1f;
    }));
    EXPECT_NE(asking::TextOf(people.Get("/accounts/" + ada.id + "/profile", bob), "avatar"), "");
}

TEST(SocialAvatar, APictureIsOnlyForWhoHasPickedIt) {
    asking::People people;
    people.Enter("Ada");
    const auto bob = people.Enter("Bob");
    const TemporaryFolder folder;
    Driver driver;
    Running running(driver, people.backend, folder.Get());
    ASSERT_TRUE(SignInAs(driver, people.backend, "Ada"));
    NavigateMyProfile();
    running.Rest(2);
    PopupsManager::DestroyAll();

    WriteFile(folder / "me.jpg", Pictures::EncodeJpeg(*Texture::Of({1, 0, 0})));
    auto& native = RecordingNative::Use();
    native.files = {folder / "me.jpg"}, native.takesTime = true;
    EXPECT_TRUE(running.Tap("Avatar"));
    UserProfile::SignOut();
    running.Rest(2);
    ASSERT_TRUE(SignInAs(driver, people.backend, "Bob"));
    native.pick();
    running.Rest(3);
    Native::Use(nullptr);
    EXPECT_EQ(asking::TextOf(people.Get("/accounts/" + bob.id + "/profile", bob), "avatar"), "");
}
