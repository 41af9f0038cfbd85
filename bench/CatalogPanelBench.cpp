// The catalog's panel. Opening a category, up to its first tiles with their pictures, costs at most twice as much among
// 50,000 items as among 500; also in a furnished room, for which the first results are weighed. Scrolling through 5,000
// tiles leaves the memory where it was after 200: "kept" with the list loaded before, "paged" while it is fetched, when
// each new tile's own record comes on top.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "GeneratedCatalog.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "engine/base/Log.h"

using namespace app;

namespace {

// Generated items in the place of the package's; each sofa has a real picture of its own.
void UseCatalog(int count) {
    static std::set<int> made;
    const Path& folder = Generated(count);
    const Path assets = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "Assets";
    Resources::UnmountAll();
    for (const Path& packaged : ListFolders(assets)) Resources::Mount(packaged);
    if (made.insert(count).second) {
        std::filesystem::copy_file(Resources::Find("Models/sofas/701/Thumbnail/701.jpg").value(), folder / "Sofa.jpg");
        for (const Path& item : ListFolders(folder / "Models/Sofa")) {
            std::filesystem::create_directory(item / "Thumbnail");
            for (const char* ending : {".jpg", "-2.jpg"})
                std::filesystem::create_hard_link(folder / "Sofa.jpg",
                                                  item / "Thumbnail" / (item.filename().string() + ending));
        }
    }
    Resources::Mount(folder);
    FurnitureCatalog::Reload();
}

struct Editor {
    TemporaryFolder folder;
    LogCapture log;
    std::optional<Application> application;

    Editor(int catalogSize, int furniture) {
        UseCatalog(catalogSize);
        Camera::SetScreenSize({1280, 800});
        application.emplace(Surroundings{.folder = folder.Get()});
        const auto project = PlanOfRooms();
        for (int i = 0; i < furniture; i++)
            project->building->Levels()[0]->Rooms()[0]->Floor()->Furniture().Add(
                FurnitureCatalog::GetFurnitureById("g100001")->GetVariations().at(0)->CreateFurniture());
        Screens::OpenInEditor(project, Screens::WayBack::Home, {{"ScreenView", std::string("Plan2DView")}});
        for (int i = 0; i < 300; i++) Frame::Run();
    }

    static UIGalleryBase& OpenSofas() {
        FurnitureCatalogController::Instance().AddFurniture(FurnitureCategoriesStorage::GetCategory("Sofas"));
        for (int i = 0; i < 4; i++) Frame::Run();
        return *Canvas::PopupLayer().Owner().Find("Items")->GetBelow<UIGalleryBase>();
    }
};

void OpeningACategory(benchmark::State& state, int furniture) {
    const Editor editor(int(state.range(0)), furniture);
    Editor::OpenSofas();
    for (auto _ : state) {
        state.PauseTiming();
        FurnitureCatalogController::Instance().Reset();
        FurnitureCatalog::CloseFiles();
        Frame::Run();
        state.ResumeTiming();
        const auto visible = Editor::OpenSofas().VisibleItems();
        state.counters["pictures"] =
            double(std::ranges::count_if(visible, [](const auto& each) { return bool(each.item->GetTexture()); }));
    }
}

double UsedMegabytes() {
    const auto heap = mallinfo2();
    return double(heap.uordblks + heap.hblkhd) / 1e6;
}

void Scrolling(benchmark::State& state, bool isLoadedBefore) {
    const Editor editor(50000, 0);
    UIGalleryBase& gallery = Editor::OpenSofas();
    const auto scrollTo = [&](int tile) {
        while (gallery.VisibleItems().back().index < tile) {
            gallery.SetScrollPos(gallery.ScrollPos() + 700);
            Frame::Run();
        }
        // With as many rows around the view each time.
        gallery.SetScrollPos(gallery.Contents()[size_t(tile)]->rect.y);
        for (int i = 0; i < 2; i++) Frame::Run();
        return UsedMegabytes();
    };
    while (isLoadedBefore && gallery.Contents().size() < 5100) gallery.ScrollToNewItems.Raise(), Frame::Run();
    for (auto _ : state) {
        state.counters["MB after 200"] = scrollTo(200);
        state.counters["MB after 5000"] = scrollTo(5000);
    }
}

}  // namespace

BENCHMARK_CAPTURE(OpeningACategory, empty room, 0)->Arg(500)->Arg(50000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpeningACategory, furnished room, 6)->Arg(500)->Arg(50000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Scrolling, kept, true)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(Scrolling, paged, false)->Iterations(1)->Unit(benchmark::kSecond);

BENCHMARK_MAIN();
