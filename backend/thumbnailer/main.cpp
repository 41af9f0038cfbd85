// marbelvine-thumbnailer
//
// Takes the pictures of the item in "definition.xml" of the folder that it runs in. Its model is "model.glb", or else
// the package's of that name; the pictures of its owner lie in "images". For the n-th of the "variations" in
// "order.json" it leaves "n.jpg", and for "shadow" the picture "shadow.jpg", if the item stands on a floor.

#include <unistd.h>

#include <nlohmann/json.hpp>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "document/Document.h"
#include "document/catalog/AssetDefinition.h"
#include "document/catalog/CatalogServices.h"
#include "document/core/CacheProvider.h"
#include "document/core/ResourcesHelper.h"
#include "document/storage/CustomImages.h"
#include "engine/render/Graphics.h"
#include "engine/render/Studio.h"
#include "engine/render/Window.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "engine/scene/ContactShadow.h"

using namespace app;

namespace {

constexpr int kSide = 512;

// An item path that ends in "701.xml" looks for "/Model/701"; the slash in front keeps a model
// named "1701" from matching. The first match is taken, and null comes back when neither place has
// a model.
Ref<Bundle> BundleOf(const FurnitureInfo& item) {
    if (const auto bytes = ReadFile("model.glb")) return Models::Load(*bytes, "model.glb");
    const std::string name = "/Model/" + Path(item.path).stem().string();
    for (const std::string& path : Resources::List("Models", Resources::Kind::Model))
        if (path.ends_with(name)) return Models::Load(Resources::Read(path, Resources::Kind::Model).value(), path);
    return nullptr;
}

// As it would stand in a home, without the shadow that a packaged model brings along.
Ref<SceneObject> Build(FurnitureVariationInfo& variation, const Ref<Bundle>& bundle) {
    // The bundle must hold a SceneObject, since the result of Find is used unchecked; TakePictures
    // makes sure of it beforehand.
    const auto furniture = variation.CreateFurniture();
    const auto built =
        SceneObjectFactory::CreateForAssetFurniture(*furniture, *bundle->Find<SceneObject>(), nullptr, nullptr);
    // The factory hands back the rotation beside the object, so it has to be set here.
    built.object->SetLocalRotation(built.rotation);
    MaterialUtils::SetMaterial(*built.object, *furniture, bundle);
    return built.object;
}

Ref<Texture> ShadowOf(const SceneObject& object) {
    std::vector<Vec3> corners;
    // Going by the index lists takes only the vertices that the parts use, and takes a shared one
    // again for each use.
    for (const MeshRenderer* renderer : object.GetAllBelow<MeshRenderer>(false))
        for (const auto& part : renderer->SharedMesh()->parts)
            for (const uint32_t corner : part)
                corners.push_back(renderer->Owner().ToWorld(renderer->SharedMesh()->positions[corner]) * 100.f);
    return ContactShadow(corners);
}

// A missing picture and a failed write both throw, which ends the run; pictures written earlier
// stay.
void Leave(const std::string& name, const Ref<Texture>& picture) {
    if (!picture || !WriteFile("./" + name, Pictures::EncodeJpeg(*picture))) throw std::runtime_error(name + " failed");
}

void TakePictures() {
    const auto order = nlohmann::json::parse(ReadFile("order.json").value());
    // The owner's pictures go into the cache under the paths that CustomImages derives from their
    // names, before Build sets any materials.
    for (const Path& file : ListFiles("images"))
        CacheProvider::SaveItem(CustomImages::PathOf(file.filename().string()), ReadFile(file).value(), true);
    // Nodes of pugixml only point into their document, so it is held here, beside the code that
    // reads the item.
    pugi::xml_document xml;
    const auto item = AssetDefinition::ItemOf(
        AssetDefinition::Parse(xml, ReadFile("definition.xml").value(), "definition.xml"), "item");
    const auto bundle = item ? BundleOf(*item) : nullptr;
    // One check for three cases: no item, no model for it, or a model without a SceneObject.
    if (!bundle || !bundle->Find<SceneObject>()) throw std::runtime_error("there is no such item or model");

    Studio studio;
    studio.hasShadow = item->IsFloorFurniture();
    if (!studio.hasShadow) studio.yaw = 200, studio.pitch = 6;
    const auto variations = item->GetVariations();
    // The files are numbered by the order, not by the item's own list: for the ids "b", "a" the
    // picture 0.jpg shows b and 1.jpg shows a. An id that the item lacks leaves its number without
    // a file.
    for (size_t i = 0; i < order["variations"].size(); ++i)
        for (const auto& variation : variations) {
            if (variation->id != order["variations"][i].get<std::string>()) continue;
            const auto object = Build(*variation, bundle);
            Leave(Concat(i, ".jpg"), studio.TakePicture(*object, kSide, kSide));
            object->Destroy();
            break;
        }
    // The shadow is that of the first variation, whichever were ordered. Its object isn't
    // destroyed here but by DestroyAll in main.
    if (order.value("shadow", false) && item->ShouldHaveShadow())
        Leave("shadow.jpg", ShadowOf(*Build(*variations.at(0), bundle)));
}

}  // namespace

int main(int, char** arguments) {
    // Without a display the process replaces itself with xvfb-run, which starts this program again
    // with DISPLAY set, so the second pass goes on below. execlp returns only when it fails, and
    // its -1 then becomes the exit status.
    if (!std::getenv("DISPLAY")) return execlp("xvfb-run", "xvfb-run", "-a", arguments[0], nullptr);
    SetFolders(std::filesystem::absolute("data"), std::filesystem::absolute("cache"));
    ConnectDocument();
    // The document's catalog reaches this function of the editor through a hook, which has to be
    // set before TakePictures builds materials.
    CatalogServices::Instance().restoreModelGeometryTextures.Set([](Ref<MaterialData> finish, Ref<MaterialData> own) {
        return FurnitureMaterialHelper::RestoreModelGeometryTextures(finish, own);
    });
    const auto window = Window::OffScreen(64, 64);
    if (!Graphics::Start(*window)) return 1;
    const bool isDone = Guarded("Thumbnailer", TakePictures);
    // Reached after a failure too, since Guarded reports it as false. The objects go while the
    // graphics still run.
    SceneObject::DestroyAll();
    Graphics::Stop();
    return isDone ? 0 : 1;
}
