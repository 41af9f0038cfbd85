// tool_Package RECIPES RESOURCES PACKAGE: makes the catalog's models, finishes, pictures and indexes in the folder
// PACKAGE from the recipes below RECIPES. Whatever was made before, by any work tree, comes from a cache.

#include <cstdio>
#include <cstdlib>

#include "content/CatalogFiles.h"
#include "content/Shelf.h"
#include "document/catalog/CatalogIndexWriter.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Models.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

using namespace content;

namespace {

Path PackageCache() {
    if (const char* folder = std::getenv("MARBELVINE_PACKAGE_CACHE")) return folder;
    const char* home = std::getenv("HOME");
    return Path(home ? home : ".") / ".cache" / "marbelvine-package";
}

// Changes with the code that makes a kind of file.
std::string VersionOf(const Path& folder, std::initializer_list<const char*> files) {
    std::string all;
    for (const char* file : files) {
        const auto text = ReadFile(folder / file);
        if (!text) throw RecipeError(Concat(file, " can't be read"));
        all += *text;
    }
    return Sha256Hex(all).substr(0, 16) + "\n";
}

std::string Jpeg(std::vector<uint8_t> pixels, glm::ivec2 size, int quality) {
    auto texture = Make<Texture>(size.x, size.y, std::move(pixels));
    texture->hasAlpha = false;
    return Pictures::EncodeJpeg(*texture, quality);
}

std::string ColorJpeg(const Picture& picture) {
    std::vector<uint8_t> pixels;
    pixels.reserve(picture.spots.size() * 4);
    for (const Spot& spot : picture.spots) {
        for (int k = 0; k < 3; k++) pixels.push_back(uint8_t(std::clamp(spot.color[k], 0.f, 1.f) * 255 + .5f));
        pixels.push_back(255);
    }
    return Jpeg(std::move(pixels), {picture.width, picture.height}, 88);
}

void MakeFinishes(const FinishBook& finishes, const std::string& version, Shelf& shelf) {
    for (const FinishRecipe& finish : finishes.Finishes()) {
        const std::string definition = DefinitionOf(finish, finishes);
        shelf.Put(PathOf(finish) + ".xml", definition, [&] { return definition; });
    }
    for (const FinishRecipe& finish : finishes.Finishes()) {
        if (finish.painter.empty()) continue;
        const std::string key = version + finish.text, color = PathOf(finish) + ".jpg",
                          relief = PathOf(finish) + "_relief.jpg";
        const float depth = finish.Number("depth", 0);
        const glm::ivec2 size = finish.Pixels();
        std::optional<Picture> picture;
        const auto painted = [&]() -> const Picture& {
            if (!picture) picture = Paint(finish.painter, Palette(finish.palette), size.x, size.y);
            return *picture;
        };
        shelf.Put(color, key, [&] { return ColorJpeg(painted()); });
        if (depth > 0)
            shelf.Put(relief, key,
                      [&] { return Jpeg(Relief(painted(), depth, size.x / 2, size.y / 2), size / 2, 92); });
    }
}

void MakeColors(const Path& source, Shelf& shelf) {
    const auto lines = ReadFile(source / "colors.txt");
    if (!lines) throw RecipeError("colors.txt can't be read");
    const std::string list = ColorList(*lines);
    for (const char* name : {"colors.ral", "colors.glidden", "whiteprioritycolors"})
        shelf.Put(Concat("Textures/colors/", name, ".xml"), list, [&] { return list; });
}

void MakeItems(const RecipeBook& recipes, const FinishBook& finishes, const std::string& version, Shelf& shelf) {
    for (const ItemRecipe& item : recipes.Items()) {
        const std::string folder = FolderOf(item), definition = DefinitionOf(item, finishes);
        shelf.Put(Concat(folder, "/", item.id, ".xml"), definition, [&] { return definition; });
        if (item.attributes.contains("Model")) continue;
        shelf.Put(Concat(folder, "/Model/", item.id, ".glb"), version + item.text + definition, [&] {
            const auto slots = recipes.Build(item);
            auto model = ModelOf(item, slots, finishes, 0);
            std::vector<Asset> assets{{item.id, model}};
            if (item.place == Place::Floor) assets.push_back({item.id + "_shadow", ContactShadow(slots)});
            const std::string file = Models::Save(assets);
            model->Destroy();
            return file;
        });
    }
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "usage: %s RECIPES RESOURCES PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path source = arguments[1], resources = arguments[2], package = arguments[3];
    try {
        const RecipeBook recipes(source / "items");
        const FinishBook finishes(source / "finishes");
        Shelf shelf(package, PackageCache());
        MakeFinishes(finishes,
                     VersionOf(source, {"Paint.cpp", "PaintArt.cpp", "PaintCloth.cpp", "PaintGround.cpp",
                                        "PaintPattern.cpp", "PaintStone.cpp", "PaintWood.cpp", "Finish.cpp"}),
                     shelf);
        MakeColors(source, shelf);
        MakeItems(recipes, finishes,
                  VersionOf(source, {"Shape.cpp", "Solids.cpp", "Soft.cpp", "Recipe.cpp", "Expression.cpp",
                                     "CatalogFiles.cpp"}),
                  shelf);
        shelf.Finish();

        Resources::UnmountAll();
        Resources::Mount(resources);
        Resources::Mount(package);
        const auto indexes = document::CatalogIndexWriter::Write(package);
        std::printf("Package: %zu items, %zu finishes; %d of %d files were made anew\n", recipes.Items().size(),
                    finishes.Finishes().size(), shelf.Made(), shelf.Count());
        return shelf.Failed() == 0 && indexes.isWritten && indexes.faulty == 0 ? 0 : 1;
    } catch (const RecipeError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
