// tool_Designs RECIPES RESOURCES PACKAGE: makes the designs that a new gallery begins with. Each is a folder below
// "Designs" with what the application would send to order its photo ("project.xml", "scene.xml", and the other fields
// as "fields.json") and with what it would get back: "photo.jpg" from the resources, and "floor.png" and "feet.png".
// The application itself opens each one to tell its room's sizes, colours and style. Needs a display.

#include <cstdio>
#include <nlohmann/json.hpp>

#include "Stage.h"
#include "app/editor/export/RenderSceneNodes.h"
#include "app/editor/export/RoomMetadata.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/start/Application.h"
#include "content/Home.h"
#include "content/Recipe.h"
#include "document/catalog/StylesBuilderStorage.h"
#include "engine/base/Text.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Resources.h"

using namespace stage;

namespace {

using Fields = nlohmann::ordered_json;

std::string SceneOf(pugi::xml_node recipe) {
    using Nodes = RenderSceneNodes;
    const auto point = [&](const char* place, const char* height, float usual) {
        const Vec2 at = content::PlaceOf(recipe, place);
        return Nodes::Text(Nodes::TransformXYZ({at.x, recipe.attribute(height).as_float(usual), at.y}));
    };
    pugi::xml_document scene;
    pugi::xml_node camera = scene.append_child("Scene").append_child("Camera");
    camera.append_attribute("OnFoot") = true;
    Nodes::Append(camera, "Fov", Nodes::Text(recipe.attribute("wide").as_float(72)));
    Nodes::Append(camera, "Position", point("at", "up", 1.35f));
    Nodes::Append(camera, "Target", point("to", "aim", .95f));
    return Nodes::Text(scene);
}

bool WriteProject(pugi::xml_node recipe, const Path& folder) {
    return WriteFile(folder / "project.xml", content::ProjectOf(recipe)->Save()) &&
           WriteFile(folder / "scene.xml", SceneOf(recipe.child("Camera")));
}

bool WriteFields(pugi::xml_node recipe, const Path& folder) {
    const bool isPanorama = recipe.child("Camera").attribute("panorama").as_bool();
    Fields fields = {{"title", recipe.attribute("title").value()},
                     {"roomTypes", recipe.attribute("type").value()},
                     {"width", isPanorama ? "2560" : "1200"},
                     {"height", isPanorama ? "1280" : "900"},
                     {"pano", isPanorama ? "true" : "false"}};
    Open(folder / "project.xml");
    // What the gallery's filters go by.
    for (const auto& [name, value] : RoomMetadata::OfViewedRoom().GetServerParams()) fields[name] = value;
    const auto isWritten = [&](const char* name, const Ref<Texture>& plan) {
        return plan && WriteFile(folder / name, Pictures::EncodePng(*plan));
    };
    return isWritten("floor.png", ScreenshotController::GetArchitecturalScreenshotMeters()) &&
           isWritten("feet.png", ScreenshotController::GetArchitecturalScreenshotFeets()) &&
           WriteFile(folder / "fields.json", fields.dump(2));
}

// In an application of its own: following a recipe changes how kitchens are put together.
bool ForEach(pugi::xml_node designs, const Path& folder, bool (*write)(pugi::xml_node, const Path&)) {
    const TemporaryFolder own;
    const Application application({.folder = own.Get()});
    Frames(8);
    bool isDone = true;
    for (const auto recipe : designs.children("Project")) {
        const char* name = recipe.attribute("name").value();
        try {
            isDone &= write(recipe, folder / name);
        } catch (const std::runtime_error& error) {
            std::fprintf(stderr, "%s: %s\n", name, error.what());
            isDone = false;
        }
    }
    return isDone;
}

// Nothing when it was just added: then the backend takes it.
void CopyPhotos(const Path& photos, const Path& folder) {
    for (const std::string& name : Split(ReadFile(folder / "List").value_or(""), "\n", false))
        if (const auto photo = ReadFile(photos / (name + ".jpg"));
            photo && ReadFile(folder / name / "photo.jpg") != photo)
            WriteFile(folder / name / "photo.jpg", *photo);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "usage: %s RECIPES RESOURCES PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path photos = Path(arguments[2]) / "Designs", package = arguments[3], folder = package / "Designs";
    const std::string text = ReadFile(Path(arguments[1]) / "designs.xml").value_or("");
    // The packaged flat changes whenever projects are written in another way.
    const std::string flat = ReadFile(package / "NewProjects/Tutorial/project.kveproj").value_or("");
    const std::string styles = Resources::Read(StylesBuilderStorage::XmlAssetPath).value_or("");
    const std::string mark = ToText(std::hash<std::string>()(text + flat + styles));
    if (ReadFile(folder / "Made") == mark) return CopyPhotos(photos, folder), 0;

    pugi::xml_document recipes;
    const pugi::xml_node designs = recipes.load_string(text.c_str()) ? recipes.first_child() : pugi::xml_node();
    // Frames in between are drawn too: in a window this small they cost next to nothing.
    const auto window = Window::OffScreen(48, 32);
    if (!designs || !Graphics::Start(*window)) return 1;
    const bool isDone = ForEach(designs, folder, WriteProject) && ForEach(designs, folder, WriteFields);
    Graphics::Stop();
    if (!isDone) return 1;
    std::vector<std::string> names;
    for (const auto recipe : designs.children("Project")) names.push_back(recipe.attribute("name").value());
    std::printf("Designs: %zu\n", names.size());
    if (!WriteFile(folder / "List", Join(names, "\n"))) return 1;
    CopyPhotos(photos, folder);
    return !WriteFile(folder / "Made", mark);
}
