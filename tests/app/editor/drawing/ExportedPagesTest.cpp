/*
 * Exports the sheets of a home as a PDF and reads the file's headings back. A test opens a home
 * first; the fixture then clicks the PDF command among the popup's common items, runs frames until
 * the recording native layer has noted a call, and finds the file in the temporary folder that
 * this layer was given for its pictures.
 */
#include <cstdlib>
#include <set>

#include "app/editor/RunningHome.h"
#include "app/editor/export/ExportedFiles.h"
#include "app/editor/export/pages/ExportCommands.h"
#include "app/editor/export/pages/ExportItemsHelper.h"
#include "app/editor/export/pages/ExportPlanPopup.h"
#include "app/editor/scene/LevelController.h"
#include "app/state/Pictured.h"
#include "app/ui/popups/Dialog.h"
#include "engine/render/Drawing.h"
#include "support/RecordingNative.h"

namespace app::test {
namespace {

class ExportedPages : public Drawing {
protected:
    ExportedPages() { native.pictures = folder.Get(); }
    ~ExportedPages() override { Native::Use(nullptr); }

    // All that the sheet lists, right after it was opened.
    Path Export() {
        // Old output and old calls must go first: the loop below takes a noted call as the end of
        // the export, and at(0) takes whatever name comes first.
        DeleteFileOrFolder(folder / "Quenderby"), native.calls.clear();
        ExportPlanPopup::Create();
        Make<ExportPdf>(ItemsOf(ExportItemsHelper::CommonItems()))->Click();
        for (const double end = Clock::Steady() + 500; native.calls.empty() && Clock::Steady() < end;) Frame::Run(.2f);
        Dialog::HideAll(false);
        return folder / NamesIn(folder).at(0);
    }

    TemporaryFolder folder;
    RecordingNative& native = RecordingNative::Use();
};

TEST_F(ExportedPages, ARoomHasItsPlansAndItsWallsEachDrawnInAFrameOfItsOwn) {
    RunningHome home("Rectangular");
    std::set<int64_t> frames;
    // The markers may change outside an export too, so only changes while a picture is being taken
    // count, and the set folds several in one frame into one.
    const auto staging = EditorHelper::RoomMarkersChanged.Subscribe([&] {
        if (Pictured::now) frames.insert(Frame::Count());
    });
    std::vector<std::string> kinds = HeadingsOf(Export());
    for (std::string& heading : kinds) heading = Split(heading, ": ").back();
    EXPECT_EQ(Join(kinds, ", "),
              "Room in colour, Room for an advert, Architect’s room plan, Ceiling plan, "
              "Walls 1, Walls 2, Walls 3, Walls 4, Walls 5");
    EXPECT_EQ(frames.size(), 8u) << "the first of the walls is the strip of the others";
}

// To look at; it takes minutes.
TEST_F(ExportedPages, AFlatAndTheStoreyAboveIt) {
    const char* pictures = std::getenv("PICTURES");
    if (!pictures) GTEST_SKIP() << "only when PICTURES names a folder";
    RunningHome home;
    const auto house = PackagedHome("Tutorial");
    house->building->Levels().Add(Ref<Level>(PackagedHome("Corner1")->building->Levels()[0]));
    home.Open(house);
    for (const int storey : {0, 1}) {
        const auto& levels = ProjectController::Instance()->project->building->Levels();
        // The storey has to be in view and loaded before Export, which lists the sheets of what is
        // shown.
        BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(levels[storey]));
        RunningHome::Load();
        const Path pdf = Export();
        EXPECT_GT(HeadingsOf(pdf).size(), 8u);
        WriteFile(Path(pictures) / Concat("storey-", storey, ".pdf"), ReadFile(pdf).value_or(""));
    }
}

}  // namespace
}  // namespace app::test
