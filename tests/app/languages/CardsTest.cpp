// A design's card, with every button and note that it can have, in all languages on the narrowest phone.
// PICTURES=folder shows them.

#include "app/gallery/cards/WithDesigns.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/languages/Proofreader.h"
#include "app/ui/Screens.h"

namespace app {
namespace {

using GalleryCards = WithDesigns;

// No part is narrower than its content, and none lies on another one or leaves the card.
void ExpectRoomForEach(const SceneObject& bar, const std::string& where) {
    const Rect card = Rectangle::Of(&bar)->ScreenRect();
    std::vector<std::pair<std::string, Rect>> seen;
    for (const char* name : {"LikePanel", "FavoritesButton", "AreaText", "EditButton"}) {
        const SceneObject& part = *bar.Find(name);
        ASSERT_TRUE(part.IsActiveInHierarchy()) << where << ": " << name;
        const Rect place = Rectangle::Of(&part)->ScreenRect();
        // Half a pixel is allowed for rounding at the card's edges.
        EXPECT_TRUE(place.x >= card.x - .5f && place.Right() <= card.Right() + .5f) << where << ": " << name;
        // Each part is compared with those before it, so a pair is looked at once. A pixel is
        // taken off both sides, so that neighbours may touch: a part from 100 to 150 counts as 101
        // to 149.
        for (const auto& [other, taken] : seen)
            EXPECT_FALSE(Rect(place.x + 1, place.y, place.width - 2, place.height).Overlaps(taken))
                << where << ": " << name << " lies on " << other;
        seen.emplace_back(name, place);
    }
    for (const Label* label : bar.GetAllBelow<Label>(false))
        EXPECT_FALSE(label->Laid().IsCut()) << where << ": " << label->Owner().Name() << " is cut";
}

TEST_F(GalleryCards, HaveRoomForEverythingInAllLanguages) {
    const Screen narrowest{"narrowest", Device::Kind::Phone, 320, 800, 164, {0, 0, 320, 800}};
    // Published and commented once; the application of each language then reads the same design
    // from the same backend.
    const std::string id = Publish("One", {{"pano", "true"}, {"area", "114.4"}});
    for (const char* text : {"Lovely light", "And the rug by the window"}) Comment(id, text);
    for (const Path& table : std::filesystem::directory_iterator(Resources::HandWrittenFolder() / "Langs")) {
        // The name of the table without its extension is the language code.
        const std::string language = table.stem().string();
        // Folder, screen and application are new for each language, and they go in reverse order,
        // the application first.
        const TemporaryFolder folder;
        OnScreen on(narrowest, language);
        const Application application({.folder = folder.Get(), .server = Backend().Url()});
        // Set before the first wait, so that the onboarding doesn't stand between the start and
        // the cards.
        Settings::OnboardingIsShowed.Set(true);
        // Being a favourite is what the note checked at the end of the round tells about.
        Profile().AddToFavorites(id);
        ASSERT_TRUE(on.driver.WaitFor([] { return App::CurrentScreen() && !App::IsNavigating(); }));
        RoomBuilderState::Current().Filter().SetUseRecentlyDesign(true);
        // The wait that follows asks for a texture too, because a card exists before its picture
        // has arrived.
        App::Navigate("/HomeAppScreen?ScreenView=OnlineProjectsView");
        ASSERT_TRUE(
            on.driver.WaitFor([] { return !App::IsNavigating() && !Cards().empty() && Cards()[0]->GetTexture(); }));
        on.driver.Seconds(.5f);
        const auto card = Cards()[0];
        // The flag is changed on the card's own data and shown by Refresh, so one card serves for
        // both states. The edit button has to be there in both.
        for (const bool isEditable : {true, false}) {
            card->OnlineData()->editable = isEditable;
            card->Refresh();
            on.driver.Frames(2);
            ExpectRoomForEach(PartOf(card, "EditPanel"), language);
            for (const std::string& flaw : Proofread()) ADD_FAILURE() << language << ": " << flaw;
            on.driver.Keep(Concat("card-", language, isEditable ? "" : "-visit"));
        }
        // The name of the tab is translated first and then put into the translated sentence.
        EXPECT_TRUE(on.driver.Shows(I18n::Translate("#AddedTo", {I18n::Translate("#SavedIdeasTab")}))) << language;
    }
}

}  // namespace
}  // namespace app
