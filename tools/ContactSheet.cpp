// tool_ContactSheet RECIPES PACKAGE SHEET.png ITEM...: draws items side by side, to look at them while their recipes
// are written. An item is "701", "701:2" for its third look, or the name of a file of recipes for all in it, such as
// "sofas". The package must hold the finishes. Without a display, run it with xvfb-run.

#include <cstdio>
#include <cstdlib>

#include "content/Photographer.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

using namespace content;

namespace {

// A cabinet stands together from parts, and these from others.
Ref<SceneObject> WithParts(const ItemRecipe& item, size_t look, const RecipeBook& recipes, const FinishBook& finishes) {
    if (item.modules.empty()) return ModelOf(item, recipes.Build(item), finishes, look);
    auto model = SceneObject::Create(item.id);
    for (const Module& module : item.modules) {
        const ItemRecipe& part = recipes.Find(module);
        const auto piece = WithParts(part, look < part.looks.size() ? look : 0, recipes, finishes);
        piece->SetParent(model.Get());
        piece->SetLocalPosition(module.at / 100.f);
        piece->SetLocalRotation(FromEuler(0, module.turn, 0));
    }
    return model;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 5) {
        std::fprintf(stderr, "usage: %s RECIPES PACKAGE SHEET.png ITEM...\n", arguments[0]);
        return 2;
    }
    constexpr int kSide = 280, kColumns = 5;
    const Path source = arguments[1];
    Resources::UnmountAll();
    Resources::Mount(arguments[2]);
    try {
        const RecipeBook recipes(source / "items");
        const FinishBook finishes(source / "finishes");
        std::vector<std::pair<const ItemRecipe*, size_t>> wanted;
        for (int i = 4; i < count; i++) {
            const auto words = Split(arguments[i], ":");
            const size_t before = wanted.size();
            for (const ItemRecipe& item : recipes.Items())
                if (item.id == words[0] || item.file == words[0])
                    wanted.emplace_back(&item, words.size() > 1 ? size_t(std::atoi(words[1].c_str())) : 0);
            if (wanted.size() == before) throw RecipeError(Concat("there is no item ", arguments[i]));
        }
        const int columns = std::min(kColumns, int(wanted.size())), rows = (int(wanted.size()) - 1) / kColumns + 1;
        Texture sheet(columns * kSide, rows * kSide);
        Photographer photographer;
        for (size_t i = 0; i < wanted.size(); i++) {
            const auto& [item, look] = wanted[i];
            const auto slots = recipes.Build(*item);
            int triangles = 0;
            for (const auto& [slot, shape] : slots) triangles += shape.TriangleCount();
            std::printf("%s %s: %d triangles\n", item->id.c_str(), item->caption.c_str(), triangles);
            const auto model = WithParts(*item, look, recipes, finishes);
            const auto picture = photographer.TakePicture(*model, *item, kSide);
            model->Destroy();
            if (!picture) continue;
            const int left = int(i) % kColumns * kSide, bottom = (rows - 1 - int(i) / kColumns) * kSide;
            for (int y = 0; y < kSide; y++)
                std::copy_n(&picture->MutablePixels()[size_t(y * kSide) * 4], kSide * 4,
                            &sheet.MutablePixels()[size_t((bottom + y) * sheet.Width() + left) * 4]);
        }
        return WriteFile(arguments[3], Pictures::EncodePng(sheet)) ? 0 : 1;
    } catch (const RecipeError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
