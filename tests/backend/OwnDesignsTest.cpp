// The package's designs in a new database.

#include <gtest/gtest.h>

#include "backend/Asking.h"
#include "engine/resources/Resources.h"
#include "support/StandIn.h"

using namespace asking;

TEST(OwnDesigns, ArePublishedOnceWithTheirPhotos) {
    // Each run of this photographer would leave a line in the file taken, which must not exist at
    // the end: the designs bring their own photos.
    const StandIn photographer = StandIn::Photographer(Jpeg(64, 48), "echo >> $OWN/taken");
    const TemporaryFolder folder;
    const Path designs = folder.Get() / "Designs";
    // A copy, because the test takes a photo away and puts it back later.
    std::filesystem::copy(Resources::Find("Designs/List").value().parent_path(), designs,
                          std::filesystem::copy_options::recursive);
    // One line of List stands for one design.
    const size_t count = Split(*ReadFile(designs / "List"), "\n").size();
    const std::string late = ReadFile(designs / "Library/photo.jpg").value();
    std::filesystem::remove(designs / "Library/photo.jpg");

    TestBackend backend({"--designs", designs}, {photographer.Setting()});
    const auto listed = [&](const std::string& filter) {
        return Json::parse(backend.Ask("GET", "/projects/list?room=all&sort=updated" + filter).body, nullptr, false);
    };
    // A page holds 20 designs, so two requests count up to 40.
    const auto published = [&] { return listed("").size() + listed("&skip=20").size(); };  // in two pages
    ASSERT_EQ(published(), count - 1) << "none without its photo";
    const Json first = listed("")[0];
    EXPECT_EQ(first["title"], "Sunny living room");
    EXPECT_EQ(first["account"]["username"], "Marbelvine");
    const std::string path = Concat("/projects/", first["_id"].get<std::string>());
    // The first request answers with the address of the image, the second fetches it; the bytes
    // must be those of the file.
    EXPECT_EQ(backend.Ask("GET", backend.Ask("GET", path + "/image.url").body).body,
              ReadFile(designs / "SunnyLivingRoom/photo.jpg"));

    WriteFile(designs / "Library/photo.jpg", late);
    // The first start has to add the design whose photo was late, the second must add nothing.
    for (int start = 0; start < 2; start++) {
        backend.Kill();
        backend.Start();
        EXPECT_EQ(published(), count);
    }
    for (const char* filter : {"roomType=livingroom", "roomType=bedroom", "roomType=kitchens", "roomType=bathroom",
                               "roomType=kids", "pano=true", "styles=Traditional", "styles=Contemporary"}) {
        const size_t found = listed(Concat("&", filter)).size();
        // Fewer than count proves that the filter narrows the list at all.
        EXPECT_TRUE(found >= 2 && found < count) << filter << ": " << found;
    }
    EXPECT_FALSE(Eventually([&] { return std::filesystem::exists(photographer.File("taken")); }, 1));
}
