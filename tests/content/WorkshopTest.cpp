/*
 * Builds a one-item catalog several times over one cache, with another finish each time, and
 * compares the models that come out. A cached model that ignored its finish would show up as too
 * few different contents.
 */
#include "content/Workshop.h"

#include <gtest/gtest.h>

namespace content {
namespace {

TEST(Workshop, ModelsAndPicturesFollowTheFinishesThatTheyWear) {
    const TemporaryFolder folder;
    const Path source = folder / "source", model = folder / "package/Models/tables/1/Model/1.glb";
    WriteFile(source / "CatalogFiles.cpp", "");
    WriteFile(source / "items/a.txt",
              "item 1 tables \"Table\" 10 10 10\n  look Plain wood=paint\n  box W H D : wood\n");
    std::set<std::string> models;
    // The fourth finish repeats the second, so four runs must give three different models. A
    // missing model would read as empty text.
    for (const char* finish : {"color=#ffffff", "color=#000000", "color=#000000 gloss=.9", "color=#000000"}) {
        WriteFile(source / "finishes/a.txt", Concat("finish paint plastic \"Paint\" 40 40 ", finish, "\n"));
        Workshop workshop(source, folder / "package", folder / "cache");
        workshop.MakeItems();
        workshop.Finish();
        models.insert(ReadFile(model).value_or(""));
    }
    EXPECT_EQ(models.size(), 3u);
}

}  // namespace
}  // namespace content
