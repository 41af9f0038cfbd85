/*
 * Writes a scene XML for each modular variation, beside the place of its thumbnail; no picture is
 * drawn here. DoWork() goes through the cabinet fronts, and for each one empties the level, puts
 * on the finishes and gathers the filtered variations of the catalog. GenerateVariationThumbnail()
 * then places one variation, exports the scene and takes it out again. The finishes worn before
 * are noted first and put back at the end, but the furniture that was taken out isn't.
 */
#include "app/debug/DebugGenerateModularThumbnails.h"

#include <pugixml.hpp>
#include <sstream>

#include "app/debug/DebugCheckModelBase.h"
#include "app/editor/export/Export3dsScene.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/FileSystem.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/core/ErrorHelper.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

using Finishes = std::array<Ref<MaterialData>, 3>;

// Finishes uses the same order, by index: wall cabinets, base cabinets, countertop. A change here
// must be made wherever a Finishes is filled.
std::array<BaseModularStyleController*, 3> StylesOf(ModularFurnitureController& styles) {
    return {&styles.wallCabinets, &styles.baseCabinets, &styles.countertop};
}

// An empty entry leaves that style as it is, which is what happens to the countertop if its
// granite isn't found.
void Wear(ModularFurnitureController& styles, const Finishes& finishes) {
    for (size_t i = 0; i < finishes.size(); i++)
        if (auto* style = StylesOf(styles)[i]; finishes[i])
            style->Request([&] { style->SetMaterialData(finishes[i]); }, true);
}

// As one undo step.
void EmptyTheLevel(ProjectController& session) {
    // Remove() opens a transaction for each piece, and this outer one surrounds them all. Openings
    // and plinths stay.
    session.History().OpenTransaction();
    for (const auto& furniture : ProjectHelper::FindAllFurniture(*EditorHelper::ViewedLevel()))
        if (!furniture.As<Opening>() && !furniture.As<Plinth>()) DebugCheckModelBase::Remove(furniture);
    session.History().CommitTransaction();
}

Routine GenerateVariationThumbnail(Ref<ProjectController> session, Ref<FurnitureVariationInfo> variation,
                                   bool onlyNew) {
    const std::string thumbnail = Replaced(variation->thumbnail, "Assets/Resources/", "");
    const Path file =
        (AssetSettings::IsAuthoring() ? AssetSettings::AuthoringFolder() : Path(FileSystemFactory::RootPath())) /
        thumbnail;
    // For "a/b.png" it looks for that file, for "a/b.png.bytes" and for a texture resource named
    // "a/b". Any of them counts as an existing thumbnail.
    const bool exists = FileExists(file) || FileExists(file.string() + ".bytes") ||
                        Resources::Has(Path(thumbnail).replace_extension().string(), Resources::Kind::Texture);
    // Decided before anything is placed, so a skipped variation leaves the project and its history
    // alone.
    if (onlyNew && exists) co_return;
    const auto level = EditorHelper::ViewedLevel();
    const auto furniture = variation->CreateFurniture();
    if (level->Rooms().Count() == 0) co_return Log::Error(Concat("Error on ", variation->id, ": there is no room"));
    if (thumbnail.empty() || !furniture) co_return Log::Error("Error on " + variation->id);

    session->History().OpenTransaction();
    level->Rooms()[0]->Floor()->Furniture().Add(furniture);
    session->History().CommitTransaction();
    session->selection->Set(furniture);
    // The controller is looked up only after this frame has ended, and the project may be gone by
    // then.
    co_await EndOfFrame();
    if (!session) co_return;
    // Turns only the shown object by half a circle, on top of the rotation it has. The furniture's
    // own data isn't changed.
    if (auto* shown = ProjectHelper::GetFurnitureController(*furniture))
        shown->Owner().SetRotation(TurnAbout(kUp, 180) * shown->Owner().Rotation());
    // The scene takes the thumbnail's name and folder: "a/b.png" gives "a/b.xml".
    const Path scene = Path(file).replace_extension(".xml");
    if (WriteFile(scene, DebugGenerateModularThumbnails::GetThumbnailSceneXml())) Log::Info(scene.string());
    DebugCheckModelBase::Remove(furniture);
}

}  // namespace

// Without a variation the command covers the whole catalog, and only the common debug condition
// counts. With one, it needs module data or an item that has modular thumbnails.
bool DebugGenerateModularThumbnails::Visible() const {
    return DebugCommand::Visible() &&
           (!variation_ || !variation_->moduleInfo->IsEmpty() || variation_->item->HasModularThumbnails());
}

void DebugGenerateModularThumbnails::Click() {
    // Captures the variation itself, so the popup's buttons don't depend on this command still
    // being there.
    const auto run = [variation = variation_](bool onlyNew) {
        PleaseWaitPopup::Show("ModularThumbnails", DoWork(variation, onlyNew));
    };
    MessageBox::Show(
        {.title = "Generate modular furniture thumbnails?",
         .text = "All furniture is taken out of this level.",
         .buttons = {DialogButton("Only New", [run] { run(true); }), DialogButton("Everything", [run] { run(false); })},
         .cancelButton = DialogButton("Cancel"),
         .activeButton = 1});
}

Routine DebugGenerateModularThumbnails::DoWork(Ref<FurnitureVariationInfo> restriction, bool onlyNew) {
    co_await EndOfFrame();
    co_await EndOfFrame();
    const Ref<ProjectController> session = ProjectController::Instance();
    if (!session || !EditorHelper::ViewedLevel()) co_return;
    auto* styles = ModularFurnitureController::OfSession();
    // Holds the present finishes in the order of StylesOf(), so that Wear() can put them back.
    Finishes before;
    std::ranges::transform(StylesOf(*styles), before.begin(), [](auto* style) {
        return style->RequestValue([&] { return style->GetMaterialData(); }, true);
    });
    const auto fronts = styles->baseCabinets.GetVariationMaterials(),
               worktops = styles->countertop.GetVariationMaterials();
    const auto granite = std::ranges::find_if(
        worktops, [](const auto& each) { return Contains(TextOf(each->texturePath), "granite29.jpg"); });

    for (const auto& front : fronts) {
        EmptyTheLevel(*session);
        // Wall and base cabinets get the same front, so there is one pass for each front and not
        // one for each pair.
        Wear(*styles, {front, front, granite == worktops.end() ? nullptr : *granite});
        VariationFilters filters = styles->GetDefaultCabinetFilter(styles->baseCabinets, false);
        if (restriction) {
            const auto own = styles->baseCabinets.RequestValue(
                [&] { return styles->baseCabinets.GetFurnitureModuleFilter(*restriction->moduleInfo); }, true);
            // Only filters with two or more tags are added, each at its own index or at the end if
            // the list is shorter. With A, B, C and own filters x (one tag), y and z (two each),
            // the result is A, y, z, B, C.
            for (auto i = 0; i < std::ssize(own); i++)
                if (own[size_t(i)].tags.size() > 1)
                    filters.insert(filters.begin() + std::min<std::ptrdiff_t>(i, std::ssize(filters)), own[size_t(i)]);
        }
        for (const auto& item : DebugCheckModelBase::WholeCatalog()) {
            // With a restriction only its item is left, and even that must pass the other tests.
            if ((restriction && item->id != restriction->item->id) || Contains(ToLower(item->id), "curtains") ||
                item->IsModuleFurniture() || (item->IsBaseCabinet() && std::ranges::count(item->Tags(), "Depth38") > 0))
                continue;
            const auto variations = item->GetVariations(&filters);
            if (variations.empty()) ErrorHelper::LogError("No variations for " + item->id + " (ALL FILTERED)");
            // The first variation decides for the item: without module data there is nothing
            // modular to show.
            if (variations.empty() || variations[0]->moduleInfo->IsEmpty()) continue;
            Log::Info("Generating model " + item->id);
            co_await EndOfFrame();
            for (const auto& variation : variations)
                if (session)
                    co_await GenerateVariationThumbnail(
                        session, ModularFurnitureController::ProcessCreatedVariationInfo(variation), onlyNew);
            // If the project closes during a wait, the loop above skips the remaining variations
            // and the work ends here. The finishes aren't put back then, as there is no project to
            // wear them.
            if (!session) co_return;
        }
    }
    Wear(*styles, before);
}

std::string DebugGenerateModularThumbnails::GetThumbnailSceneXml() {
    pugi::xml_document scene;
    scene.load_string(Export3dsScene::ExportAsXml(ProjectController::Instance(), {}).value_or("").c_str());
    // Each query returns only the first match, so it is repeated until none is left. Removing
    // "//Floor/Material" strips the floor's material but keeps the floor, while the other paths
    // remove whole nodes wherever they stand.
    for (const char* path : {"//Floor/Material", "//Walls", "//Ceiling", "//Camera", "//Mesh"})
        while (const pugi::xml_node node = scene.select_node(path).node()) node.parent().remove_child(node);
    std::ostringstream text;
    scene.save(text);
    return text.str();
}

}  // namespace app
