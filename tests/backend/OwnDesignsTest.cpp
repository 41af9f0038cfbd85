// The package's designs in a new database.

#include <gtest/gtest.h>

#include "backend/Asking.h"
#include "engine/resources/Resources.h"
#include "support/StandIn.h"

using namespace asking;

TEST(OwnDesigns, ArePublishedOnceAndWaitForPeoplesPhotos) {
    // It takes no photo before it may, and notes for whom each one was.
    const StandIn photographer = StandIn::Photographer(
        Jpeg(64, 48),
        "until [ -e $OWN/go ]; do sleep .02; done; head -c 5 project.xml >> $OWN/taken; echo >> $OWN/taken");
    const Path designs = Resources::Find("Designs/List").value().parent_path();
    const size_t count = Split(*ReadFile(designs / "List"), "\n").size();
    TestBackend backend({"--designs", designs}, {photographer.Setting()});
    const auto listed = [&](const std::string& filter) {
        return Json::parse(backend.Ask("GET", "/projects/list?room=all&sort=updated" + filter).body, nullptr, false);
    };
    const auto published = [&] { return listed("").size() + listed("&skip=20").size(); };  // in two pages
    EXPECT_EQ(published(), 0u);                                                            // none without its photo

    backend.Ask("POST", "/projects/", Upload("render", "Ada's", {{"export", "<Scene/>"}}), backend.SignIn("Ada"));
    WriteFile(photographer.File("go"), "");
    ASSERT_TRUE(Eventually([&] { return published() == count; }));
    const auto taken = Split(*ReadFile(photographer.File("taken")), "\n");
    EXPECT_TRUE(taken[0] == "Ada's" || taken[1] == "Ada's");  // one may have begun before she asked

    EXPECT_EQ(listed("")[0]["title"], "Sunny living room");
    EXPECT_EQ(listed("")[0]["account"]["username"], "Marbelvine");
    for (const char* filter : {"roomType=livingroom", "roomType=bedroom", "roomType=kitchens", "roomType=bathroom",
                               "roomType=kids", "pano=true", "styles=Traditional", "styles=Contemporary"}) {
        const size_t found = listed(Concat("&", filter)).size();
        EXPECT_TRUE(found >= 2 && found < count) << filter << ": " << found;
    }

    backend.Kill();
    backend.Start();
    EXPECT_FALSE(Eventually([&] { return published() != count; }, 1));
}
