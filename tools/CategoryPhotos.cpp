// tool_CategoryPhotos RESOURCES PACKAGE: gives each category of the catalog the picture of what it "shows", else of the
// first item that it lists. Run it when the package's indexes and thumbnails are made.

#include <cstdio>
#include <pugixml.hpp>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

// A square of the finish on white, as large as an item would be.
Ref<Texture> SampleOf(const Texture& finish) {
    // The margin leaves a square of 184 pixels a side, from 36 to 219.
    constexpr int kSide = 256, kMargin = 36;
    // How many pixels of the finish, along each side, go into one of the sample. A finish of 1024
    // by 1024 gives 4, so 16 pixels are averaged; one smaller than 256 gives 1 and is taken pixel
    // by pixel.
    const int step = std::max(1, std::min(finish.Width(), finish.Height()) / kSide);
    // All bytes begin at 255, which is opaque white. The loops write only the three colours inside
    // the margin, so alpha stays full.
    std::vector<uint8_t> pixels(kSide * kSide * 4, 255);
    for (int y = kMargin; y < kSide - kMargin; y++)
        for (int x = kMargin; x < kSide - kMargin; x++)
            for (int k = 0; k < 3; k++) {
                int sum = 0;
                for (int i = 0; i < step * step; i++) {
                    // The remainder repeats a finish that is too small: with a width of 100,
                    // column 150 reads column 50.
                    const int row = (y * step + i / step) % finish.Height(),
                              column = (x * step + i % step) % finish.Width();
                    sum += finish.Pixels()[size_t((row * finish.Width() + column) * 4 + k)];
                }
                pixels[size_t((y * kSide + x) * 4 + k)] = uint8_t(sum / (step * step));
            }
    return Make<Texture>(kSide, kSide, std::move(pixels));
}

// Tries three sources in order: what the category "shows", then its subcategories, depth first,
// then a search by its own tags. Null means that none gave a picture.
Ref<Texture> PictureOf(pugi::xml_node element) {
    // A "shows" attribute settles it: if its texture or item can't be found, the result is null
    // and the other sources aren't tried.
    if (const std::string shown = element.attribute("shows").value(); !shown.empty()) {
        if (shown.starts_with("Textures/")) {
            const auto finish = Pictures::Packaged(shown);
            return finish ? SampleOf(*finish) : nullptr;
        }
        const auto item = FurnitureCatalog::GetFurnitureById(shown);
        return item ? Pictures::Packaged(item->GetVariations().front()->thumbnail) : nullptr;
    }
    // A parent takes the picture of its first subcategory that has one, which may itself come from
    // further below.
    for (const auto below : element.children("Category"))
        if (auto picture = PictureOf(below)) return picture;
    const auto category = Make<CategoryInfo>(element);
    // Without tags the category has nothing of its own to search by.
    if (category->Tags().empty()) return {};
    // Goes on past empty results and items without a packaged thumbnail until a picture is found.
    for (auto results = FurnitureCatalog::SearchFurnitureVariations(Make<SearchInfo>(*category)); results.Next();)
        if (results.Value())
            if (auto picture = Pictures::Packaged(results.Value()->thumbnail)) return picture;
    return {};
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: %s RESOURCES PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path package = arguments[2];
    Resources::UnmountAll();
    Resources::Mount(arguments[1]);
    Resources::Mount(package);
    // Gives the same facade and frame whatever it is asked about, so cabinets in the results are
    // those in these two finishes.
    CatalogServices::Instance().modularFilter.Set([](const auto&) {
        return VariationFilters{{{"KitchenCabinetFacade"}, "Bodbyn gray"}, {{"KitchenCabinetFrame"}, "White"}};
    });
    pugi::xml_document catalog;
    if (!catalog.load_file((Path(arguments[1]) / "Catalog.xml").c_str())) return 1;
    int made = 0, failed = 0;
    // Finds categories at any depth, but only those that name a photo file. Each is worked out on
    // its own, so a parent and its child may end up with the same picture.
    for (const auto& found : catalog.select_nodes("//Category[@thumbnailPhoto]")) {
        const std::string name = found.node().attribute("thumbnailPhoto").value();
        const Ref<Texture> picture = PictureOf(found.node());
        if (!picture) std::fprintf(stderr, "Nothing to show in %s\n", name.c_str());
        const Path path = package / "Gui/Icons2/FurnitureCatalog/Categories" / name;
        // The condition chooses which counter goes up. Without a picture nothing is written and
        // the category counts as failed, but the rest are still made; the exit code tells of it at
        // the end.
        ++(picture && WriteFile(path, Pictures::EncodeJpeg(*picture, 90)) ? made : failed);
    }
    std::printf("Category photos: %d\n", made);
    return failed ? 1 : 0;
}
