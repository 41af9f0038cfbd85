/*
 * Turns the recipes in the source folder into the files of a package: definitions, painted
 * finishes, color lists, models and pictures. Each file goes to shelf_ with a path, a key and a
 * callback that makes it, so whatever influences a file has to be part of its key. Finishes come
 * before items, because the marks of finishes hash pictures that lie in the package. Pictures of
 * items with modules ask the catalog, which must know those items by then. TakePictures stores
 * pictures under the same paths and keys that PutPictures offers later, and Finish closes the run.
 */
#include "content/Workshop.h"

#include <algorithm>
#include <cstdio>
#include <set>

#include "content/Photographer.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Models.h"
#include "engine/resources/Pictures.h"

namespace content {

namespace {

constexpr int kPictureSide = 512;
// Raise it when all items should be photographed again: after changes of the studio or its light.
constexpr int kPictureVersion = 3;

std::string Jpeg(std::vector<uint8_t> pixels, glm::ivec2 size, int quality) {
    auto texture = Make<Texture>(size.x, size.y, std::move(pixels));
    texture->hasAlpha = false;
    return engine::Pictures::EncodeJpeg(*texture, quality);
}

std::string ColorsOf(const content::Picture& picture, bool hasHoles) {
    std::vector<uint8_t> pixels;
    pixels.reserve(picture.spots.size() * 4);
    for (const Spot& spot : picture.spots) {
        // Adding .5 rounds to the nearest byte: .5 * 255 + .5 = 128.
        for (int k = 0; k < 3; k++) pixels.push_back(uint8_t(std::clamp(spot.color[k], 0.f, 1.f) * 255 + .5f));
        pixels.push_back(hasHoles && spot.height < 0 ? 0 : 255);
    }
    // Spots below zero height become transparent, which needs PNG, since JPEG has no alpha.
    if (hasHoles) return engine::Pictures::EncodePng(*Make<Texture>(picture.width, picture.height, std::move(pixels)));
    return Jpeg(std::move(pixels), {picture.width, picture.height}, 88);
}

// Changes with the shapes, however they were made.
std::string MarkOfShapes(const std::map<std::string, Shape>& slots) {
    std::string all;
    const auto add = [&](const auto& values) {
        // Takes the raw bytes, so the smallest change in a number gives another hash. An empty
        // list is fine, because sizeof doesn't evaluate values[0].
        all.append(reinterpret_cast<const char*>(values.data()), values.size() * sizeof(values[0]));
    };
    for (const auto& [slot, shape] : slots)
        all += slot, add(shape.points), add(shape.normals), add(shape.uvs), add(shape.triangles);
    return Sha256Hex(all);
}

}  // namespace

// Members are initialised in the order of their declaration, not of this list. So source_ has to
// be declared before recipes_ and finishes_, and package_ before shelf_, which are built from
// them.
Workshop::Workshop(Path source, Path package, Path cache)
    : source_(std::move(source)),
      package_(std::move(package)),
      recipes_(source_ / "items"),
      finishes_(source_ / "finishes"),
      shelf_(package_, std::move(cache)) {}

// Changes with the code that makes a kind of file.
std::string Workshop::VersionOf(std::initializer_list<const char*> files) const {
    std::string all;
    for (const char* file : files) {
        const auto text = ReadFile(source_ / file);
        // Throws instead of leaving the text out, since the hash would then miss changes in that
        // file.
        if (!text) throw RecipeError(Concat(file, " can't be read"));
        all += *text;
    }
    return Sha256Hex(all) + "\n";
}

// Hashes the names together with the contents, so renaming a file counts as a change too. A file
// that can't be read counts as empty here.
std::string Workshop::MarkOfSources(const Path& source) {
    std::string all;
    for (const Path& folder : {source, source / "items", source / "finishes", source / "colors"})
        for (const Path& file : ListFiles(folder)) all += file.filename().string() + ReadFile(file).value_or("");
    return Sha256Hex(all);
}

// Builds an item's shapes on first use and keeps them by id, because definitions, marks, models
// and pictures all ask for them.
const std::map<std::string, Shape>& Workshop::SlotsOf(const ItemRecipe& item) const {
    const auto found = slots_.find(item.id);
    return found != slots_.end() ? found->second : slots_.emplace(item.id, recipes_.Build(item)).first->second;
}

// Changes with the item's shapes, and with the finishes that they wear in that look.
std::string Workshop::MarkOf(const ItemRecipe& item, size_t look) const {
    std::string all = MarkOfShapes(SlotsOf(item));
    // The finishes are looked up for this look, so two looks with the same shapes have different
    // marks if their finishes differ.
    for (const auto& [slot, surface] : SlotsOf(item)) all += "\n" + MarkOfFinish(FinishIn(item, look, slot));
    return all;
}

// The mark is kept by name for as long as the workshop lives. It reads the finish's pictures from
// the package, so a call before MakeFinishes would hold on to the mark of the former pictures.
const std::string& Workshop::MarkOfFinish(const std::string& name) const {
    std::string& mark = marks_[name];
    const FinishRecipe* finish = finishes_.Find(name);
    if (!mark.empty()) return mark;
    // A name without a recipe has nothing to hash and stands for itself.
    if (!finish) return mark = name;
    mark = finish->text + finish->surface;
    // All three endings are tried, as a finish may have holes or a relief. A missing file counts
    // as empty text, so the mark changes when the file appears.
    if (const FinishRecipe* picture = finishes_.PictureOf(*finish))
        for (const char* end : {".jpg", ".png", "_relief.jpg"})
            mark += Sha256Hex(ReadFile(package_ / (PathOf(*picture) + end)).value_or(""));
    return mark;
}

void Workshop::MakeFinishes() {
    // The text of these files goes into the key of each painted picture. A new file with painting
    // code has to be added here, or a change in it leaves the keys as they were.
    const std::string version =
        VersionOf({"Paint.cpp", "PaintArt.cpp", "PaintCloth.cpp", "PaintGround.cpp", "PaintPattern.cpp",
                   "PaintPrint.cpp", "PaintRug.cpp", "PaintStone.cpp", "PaintView.cpp", "PaintWood.cpp", "Finish.cpp"});
    for (const FinishRecipe& finish : finishes_.Finishes()) {
        const std::string definition = DefinitionOf(finish, finishes_);
        // The text is its own key, as it is cheap to make and holds all that matters.
        shelf_.Put(PathOf(finish) + ".xml", definition, [&] { return definition; });
        if (finish.painter.empty()) continue;
        const std::string key = version + finish.text;
        const glm::ivec2 size = finish.Pixels();
        std::optional<content::Picture> picture;
        // Paints on the first call and keeps the result, so the colors and the relief share one
        // painting, and nothing is painted if neither callback runs.
        const auto painted = [&]() -> const content::Picture& {
            if (!picture) picture = Paint(finish.painter, Palette(finish.palette), size.x, size.y);
            return *picture;
        };
        shelf_.Put(PathOf(finish) + (HasHoles(finish) ? ".png" : ".jpg"), key,
                   [&] { return ColorsOf(painted(), HasHoles(finish)); });
        // A relief is made only for a depth above 0, at half the size: 512 by 512 spots give 256
        // by 256.
        if (const float depth = finish.Number("depth", 0); depth > 0)
            shelf_.Put(PathOf(finish) + "_relief.jpg", key,
                       [&] { return Jpeg(Relief(painted(), depth, size.x / 2, size.y / 2), size / 2, 92); });
    }
}

void Workshop::MakeColors() {
    for (const Path& palette : ListFiles(source_ / "colors")) {
        const std::string list = ColorList(ReadFile(palette).value_or(""));
        shelf_.Put(Concat("Textures/colors/", palette.stem().string(), ".xml"), list, [&] { return list; });
    }
}

void Workshop::MakeItems() {
    const std::string version = VersionOf({"CatalogFiles.cpp"});
    for (const ItemRecipe& item : recipes_.Items()) {
        const std::string folder = FolderOf(item), definition = DefinitionOf(item, SlotsOf(item), recipes_, finishes_);
        shelf_.Put(Concat(folder, "/", item.id, ".xml"), definition, [&] { return definition; });
        // The definition above is put for every item, but a model only for one that names no other
        // model, isn't put together from modules and owns its model.
        if (item.attributes.contains("Model") || !item.modules.empty() || !recipes_.OwnsModel(item)) continue;
        const auto& slots = SlotsOf(item);
        // The model wears look 0, so only the finishes of that look count in the key. The
        // definition is in it as well, so a change there also renews the model.
        shelf_.Put(Concat(folder, "/Model/", item.id, ".glb"), version + MarkOf(item, 0) + definition, [&] {
            const auto model = ModelOf(item, slots, finishes_, 0);
            std::vector<Asset> assets{{item.id, model}};
            // The shadow is saved as a second asset in the same file, beside the model.
            if (item.place == Place::Floor) assets.push_back({item.id + "_shadow", ContactShadow(slots)});
            const std::string file = Models::Save(assets);
            model->Destroy();
            return file;
        });
    }
    shelf_.Clear(".xml");  // the catalog would find items twice that have moved
}

// ---- Pictures ----------------------------------------------------------------------------------------------------

std::vector<Workshop::Picture> Workshop::Pictures() const {
    std::vector<Picture> pictures;
    // Gathers the version, the side and each piece's mark, place and turn. Taking the marks builds
    // the shapes of all pieces, even if no picture has to be taken.
    const auto keyOf = [&](int side, const std::vector<Piece>& pieces) {
        std::string key = Concat(kPictureVersion, " ", side, "\n");
        for (const auto& [part, look, at, turn] : pieces)
            key += Concat(MarkOf(*part, look), " ", at.x, " ", at.y, " ", at.z, " ", turn, "\n");
        return key;
    };
    const auto add = [&](const ItemRecipe& item, std::string path, const std::vector<Piece>& pieces) {
        const char* style = item.place == Place::Opening ? "\nshaded" : "";
        pictures.push_back({&item, nullptr, std::move(path), keyOf(kPictureSide, pieces) + style, pieces});
    };
    for (const PhotoRecipe& photo : recipes_.Photos()) {
        const auto pieces = PiecesOf(photo);
        // keyOf gets only the width of a photo, so the height is added here; otherwise a new
        // height would go unnoticed.
        pictures.push_back(
            {nullptr, &photo, photo.path, Concat(keyOf(photo.size.x, pieces), " ", photo.size.y), pieces});
    }
    for (const ItemRecipe& item : recipes_.Items()) {
        const std::string folder = FolderOf(item) + "/Thumbnail/";
        if (item.modules.empty()) {
            // An item without looks still gets one picture, for look 0; three looks give three.
            for (size_t look = 0; look < std::max<size_t>(1, item.looks.size()); look++)
                add(item, folder + LookId(item, look) + ".jpg", {{&item, look, Vec3(0)}});
        } else {
            std::set<std::string> names;
            // Several layouts can share a name, and the first one wins, so an item's path is
            // listed only once.
            for (const auto& [name, pieces] : LayoutsOf(item))
                if (names.insert(name).second) add(item, folder + name, pieces);
        }
    }
    return pictures;
}

// One for each way in which the catalog puts the item together, but only with white frames: their pictures serve all.
std::vector<std::pair<std::string, std::vector<Workshop::Piece>>> Workshop::LayoutsOf(const ItemRecipe& item) const {
    const auto info = document::FurnitureCatalog::GetFurnitureById(item.id);
    if (!info) throw RecipeError(Concat("the catalog doesn't know ", item.id));
    const document::VariationFilters white{document::VariationFilter({"KitchenCabinetFrame"}, "White")};
    std::vector<std::pair<std::string, std::vector<Piece>>> layouts;
    for (const auto& variation : info->GetVariations(&white)) {
        std::vector<Piece> pieces;
        AddParts(*variation->moduleInfo, Vec3(0), 0, pieces);
        layouts.emplace_back(Path(variation->thumbnail).filename().string(), std::move(pieces));
    }
    return layouts;
}

// A part that is put together from others adds those.
void Workshop::AddParts(document::ModuleInfo& modules, Vec3 at, float turn, std::vector<Piece>& pieces) const {
    for (const auto& [name, module] : modules.modules) {
        const auto part = module->GetVariation();
        // The id of a part reads as a path, and its stem is the id of the recipe.
        const ItemRecipe* recipe = part ? recipes_.Find(Path(part->item->id).stem().string()) : nullptr;
        if (!recipe) throw RecipeError(Concat("the catalog has nothing for the part ", name));
        // A position is given in the frame of the parent, so it is turned with the parent before
        // it is added. The turns are all around the y axis and simply add up.
        const Vec3 there = at + FromEuler(0, turn, 0) * module->position;
        // Stops at the look with the part's id. If none has it, the last look is used, or 0 if
        // there are no looks.
        size_t look = 0;
        while (look + 1 < recipe->looks.size() && LookId(*recipe, look) != part->id) look++;
        if (recipe->modules.empty()) pieces.push_back({recipe, look, there, turn + module->rotation.y});
        else AddParts(*part->moduleInfo, there, turn + module->rotation.y, pieces);
    }
}

std::vector<Workshop::Piece> Workshop::PiecesOf(const PhotoRecipe& photo) const {
    std::vector<Piece> pieces;
    for (const Module& thing : photo.things) {
        const ItemRecipe& item = recipes_.Find(thing);
        std::vector<Piece> parts;
        // A caption picks a single piece at the origin. For an item with modules the layouts are
        // searched too, and each whose name contains the thing's name replaces the former, so the
        // last match counts.
        if (const auto look = std::ranges::find(item.looks, thing.name, &Look::caption); look != item.looks.end())
            parts = {{&item, size_t(look - item.looks.begin()), Vec3(0)}};
        if (!item.modules.empty())
            for (auto& [name, layout] : LayoutsOf(item))
                if (Contains(name, thing.name)) parts = std::move(layout);
        if (parts.empty()) throw RecipeError(Concat(photo.path, ": item ", item.id, " has no look ", thing.name));
        // Places in a photo are given in hundredths: 250 becomes 2.5. The offsets within a layout
        // aren't divided; they turn with the thing.
        for (const auto& [part, look, at, turn] : parts)
            pieces.push_back({part, look, thing.at / 100.f + FromEuler(0, thing.turn, 0) * at, thing.turn + turn});
    }
    return pieces;
}

// Only compares keys with the shelf and takes no picture, though it does build the whole list.
int Workshop::MissingPictures() const {
    const auto pictures = Pictures();
    return int(std::count_if(pictures.begin(), pictures.end(),
                             [&](const Picture& picture) { return shelf_.Lacks(picture.path, picture.key); }));
}

void Workshop::TakePictures(int part, int of) const {
    const auto pictures = Pictures();
    Photographer photographer;
    // Takes every of-th picture, beginning at part: part 1 of 4 takes 1, 5, 9 and so on. Parts 0
    // to of - 1 together cover the list without overlap, provided that Pictures gives each run the
    // same order. The step of must be at least 1, or the loop wouldn't advance.
    for (size_t i = size_t(part); i < pictures.size(); i += size_t(of)) {
        const auto& [item, photo, path, key, pieces] = pictures[i];
        if (!shelf_.Lacks(path, key)) continue;
        const auto model = SceneObject::Create(path);
        // In this loop part is the recipe of a piece and hides the parameter of the same name.
        for (const auto& [part, look, at, turn] : pieces) {
            const auto piece = ModelOf(*part, SlotsOf(*part), finishes_, look);
            piece->SetParent(model.Get());
            piece->SetLocalPosition(at);
            piece->SetRotation(FromEuler(0, turn, 0));
        }
        const auto picture =
            item ? photographer.TakePicture(*model, *item, kPictureSide) : photographer.TakePicture(*model, *photo);
        // Without a picture nothing is stored under this key, and the model is destroyed all the
        // same.
        if (picture)
            shelf_.Store(path, key,
                         path.ends_with(".png") ? engine::Pictures::EncodePng(*picture)
                                                : engine::Pictures::EncodeJpeg(*picture, 88));
        model->Destroy();
    }
}

// Photographs nothing: the callback returns empty text, so this belongs after TakePictures has
// stored the pictures.
void Workshop::PutPictures() {
    for (const Picture& picture : Pictures()) shelf_.Put(picture.path, picture.key, [] { return ""; });
}

// The shelf finishes first, so the counts and the result cover its last work. True means that no
// file failed.
bool Workshop::Finish() {
    shelf_.Finish();
    std::printf("Package: %zu items, %zu finishes; %d of %d files were made anew\n", recipes_.Items().size(),
                finishes_.Finishes().size(), shelf_.Made(), shelf_.Count());
    return shelf_.Failed() == 0;
}

}  // namespace content
