// tool_PagePictures RECIPES RESOURCES PACKAGE: the pictures of the welcome's slides and questions, of the video
// tutorials, of the kinds of rooms in the help before a photo, and of the styles of a plan. Homes are drawn by the
// application itself, the photos of designs that stand beside them come from the resources. Needs a display; nothing is
// done while those are the same.

#include <cstdio>
#include <nlohmann/json.hpp>
#include <set>

#include "Stage.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "content/PhotoOrders.h"
#include "document/core/TextureUtils.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Resources.h"
#include "photographer/Photo.h"

using namespace stage;

namespace {

constexpr char kFlat[] = "NewProjects/Tutorial/project.kveproj", kRoom[] = "NewProjects/Rectangular/project.kveproj",
               kSlides[] = "Gui/Icons2/onBoarding/";

// None until somebody has taken it: see Photos.cpp.
Ref<Texture> Photo(const std::string& path) { return Pictures::Packaged(path); }

// Without what is empty around it.
Ref<Texture> Trimmed(const Ref<Texture>& picture) {
    if (!picture) throw std::runtime_error("nothing was drawn");
    const Color empty = picture->PixelAt(0, 0);
    Box box;
    for (int y = 0; y < picture->Height(); y++)
        for (int x = 0; x < picture->Width(); x++)
            if (picture->PixelAt(x, y) != empty) box.Grow(Vec3(x, y, 0));
    return TextureUtils::GetPart(picture, {box.min.x, box.min.y, box.Size().x + 1, box.Size().y + 1});
}

// Its middle, that much wider than high.
Ref<Texture> Cropped(const Ref<Texture>& photo, float aspect) {
    const float width = float(photo->Width()), height = std::round(width / aspect);
    return TextureUtils::GetPart(photo, {0, std::round((float(photo->Height()) - height) / 2), width, height});
}

// In the middle of `place`, which is in shares of the new picture, and as large as fits there.
Ref<Texture> OnGround(const Ref<Texture>& thing, int width, int height, Rect place, Color ground) {
    const Vec2 size(width, height), room = place.Size() * size / Vec2(thing->Width(), thing->Height());
    const float scale = std::min({room.x, room.y, 1.f});
    const Ref<Texture> small = thing->Copy(), picture = TextureUtils::CreateTexture(ground, width, height);
    TextureUtils::Shrink(*small, Round(float(thing->Width()) * scale), Round(float(thing->Height()) * scale));
    const glm::ivec2 corner = place.Center() * size - Vec2(small->Width(), small->Height()) / 2.f;
    for (int y = 0; y < small->Height(); y++)
        for (int x = 0; x < small->Width(); x++) {
            const Color over = small->PixelAt(x, y);
            picture->SetPixel(corner.x + x, corner.y + y, Mix(ground, over.WithAlpha(1), over.a));
        }
    return picture;
}

// Like a doll's house: without its ceiling and the two near walls, and on the pages' own ground.
Ref<Texture> TakeModel(const Path& home) {
    constexpr int kSide = 1400;
    Open(home);
    AbstractRoomController& room = *BaseEditorView::ViewRoom();
    const Vec3 middle(room.GetRoom().Center().x, 1, room.GetRoom().Center().y);
    const Vec3 eye = middle + glm::normalize(Vec3(.7f, .8f, -1)) * (glm::length(Vec2(room.GetRoom().Size())) + 1) * 2.f;
    for (const int frames : {4, 0}) {
        BaseEditorView::Current()->SetCamera(eye, LookRotation(middle - eye));
        Main::MainCamera().fieldOfView = 32;
        Frames(frames);
    }
    for (const auto& wall : room.WallSides())
        if (auto* face = AbstractController::For<WallSideController>(wall.Get());
            glm::dot(face->Normal(), Main::MainCamera().Owner().Forward()) < 0)
            face->ParentWall()->Owner().SetActive(false);
    room.Ceiling()->Owner().SetActive(false);
    backend::Photo photo(room);
    photo.care = .05;  // who builds is waiting
    const Ref<Texture> picture = photo.TakeModel(kSide, kSide);
    for (int y = 0; y < kSide; y++)
        for (int x = 0; x < kSide; x++) {
            const Color over = picture->PixelAt(x, y);
            picture->SetPixel(x, y, Mix(Colors::kCanvas, over.WithAlpha(1), over.a));
        }
    return Trimmed(picture);
}

// ---- The welcome -----------------------------------------------------------------------------------------------

// Its text covers the lowest part.
void WriteSlide(const Path& package, const std::string& name, const Ref<Texture>& thing, Color ground) {
    Write(package / Concat(kSlides, name, ".jpg"), OnGround(thing, 1600, 1000, {.1f, .29f, .8f, .65f}, ground));
    Write(package / Concat(kSlides, name, "_portrait.jpg"),
          OnGround(thing, 750, 1500, {.08f, .32f, .84f, .6f}, ground));
}

void WriteVideo(const Path& package, int number, const Ref<Texture>& picture) {
    const auto small = picture->Copy();
    TextureUtils::Shrink(*small, 800, 500);
    Write(package / Concat("Gui/Icons2/VideoTutorials/intro", number, ".jpg"), small);
}

// Slides for an upright screen have photos of their own. The others may show that of the same design.
void WriteWideSlides(const Path& recipes, const Path& package) {
    const std::map<std::string, int> videos = {{"all/home", 1}, {"kitchen/home", 4}, {"all/photo", 5}};
    constexpr std::string_view kUpright = "_portrait.jpg";
    pugi::xml_document designs;
    designs.load_file((recipes / "designs.xml").c_str());
    const auto orders = content::PhotoOrdersOf(designs.first_child());
    for (const auto& order : orders) {
        if (!order.file.ends_with(kUpright)) continue;
        const std::string slide = order.file.substr(0, order.file.size() - kUpright.size());
        if (std::ranges::count(orders, slide + ".jpg", &content::PhotoOrder::file) > 0) continue;
        const auto photo = Photo(Concat("Designs/", order.design, ".jpg"));
        if (!photo) continue;
        const auto wide = Cropped(photo, 1.6f);
        Write(package / (slide + ".jpg"), wide);
        if (const auto video = videos.find(slide.substr(std::size(kSlides) - 1)); video != videos.end())
            WriteVideo(package, video->second, wide);
    }
}

void TakeSlides(const Path& package) {
    for (const auto& [name, home, video] :
         {std::tuple("all/plan", kFlat, 2), std::tuple("kitchen/plan", "Designs/IslandKitchen/project.xml", 0)}) {
        Open(package / home);
        const auto plan = Trimmed(ScreenshotController::GetFloorPlan2DScreenshotWithFurniture());
        WriteSlide(package, name, plan, Colors::kWhite);
        if (video) WriteVideo(package, video, OnGround(plan, 1600, 1000, {.2f, .2f, .6f, .6f}, Colors::kWhite));
    }
    for (const auto& [name, design, video] :
         {std::tuple("all/furnish", "SunnyLivingRoom", 3), std::tuple("kitchen/furnish", "IslandKitchen", 0)}) {
        const auto home = TakeModel(package / "Designs" / design / "project.xml");
        WriteSlide(package, name, home, Colors::kCanvas);
        if (video) WriteVideo(package, video, OnGround(home, 1600, 1000, {.2f, .2f, .6f, .6f}, Colors::kCanvas));
    }
}

void WriteAnswers(const Path& package, const Path& folder) {
    for (const RoomTypeInfo& type : RoomBuilderStorage::RoomTypesInfo())
        if (const auto picture = TextureUtils::LoadFromAssets(type.photoIcon); picture && !type.type.empty())
            Write(folder / (type.type + ".png"),
                  OnGround(Trimmed(picture), 400, 400, {.07f, .07f, .86f, .86f}, Colors::kField));
    // Sizes are asked for every kind of room, so this one is empty.
    const auto room = TakeModel(package / kRoom);
    for (const auto& [name, share] : {std::pair("small", .5f), {"medium", .75f}, {"large", 1.f}})
        Write(folder / Concat(name, ".png"),
              OnGround(room, 840, 600, {(1 - share) / 2, (1 - share) / 2, share, share}, Colors::kCanvas));
}

// ---- The editor ------------------------------------------------------------------------------------------------

// Each kind of room as the first design shows it that has one.
void WriteRooms(const Path& package, const Path& folder) {
    std::set<std::string> done;
    for (const std::string& design : Split(ReadFile(package / "Designs/List").value_or(""), "\n", false)) {
        const auto fields = nlohmann::json::parse(ReadFile(package / "Designs" / design / "fields.json").value_or(""));
        const std::string type = fields.at("roomTypes");
        const auto photo = fields.at("pano") == "true" ? nullptr : Photo(Concat("Designs/", design, ".jpg"));
        if (!photo || !done.insert(type).second) continue;
        const auto part = Cropped(photo, 1.5f);
        TextureUtils::Shrink(*part, 1080, 720);
        Write(folder / (type + "@3x.jpg"), part);
    }
}

void WriteStyles(const Path& flat, const Path& folder) {
    constexpr int kWidth = 640;
    const auto write = [&](const char* name, const Ref<Texture>& plan) {
        if (plan) TextureUtils::Shrink(*plan, kWidth, plan->Height() * kWidth / plan->Width());
        Write(folder / name, plan);
    };
    Open(flat);
    write("Regular.png", ScreenshotController::GetFloorPlan2DScreenshotWithFurniture());
    write("RealEstate.png", ScreenshotController::GetRealEstateScreenshot());
    write("InteriorDesign.png", ScreenshotController::GetArchitecturalScreenshotMeters());
}

void TakePictures(const Path& recipes, const Path& package) {
    const TemporaryFolder own;
    const Application application({.folder = own.Get()});
    Frames(8);
    WriteWideSlides(recipes, package);
    TakeSlides(package);
    WriteAnswers(package, package / "Gui/Icons/onboarding");
    WriteRooms(package, package / "Gui/Icons/icon_3d_editor/icon/render");
    WriteStyles(package / kFlat, package / "Gui/Icons/floorplan");
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "usage: %s RECIPES RESOURCES PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path package = arguments[3], taken = package / kSlides / "Taken";
    std::string shown = ReadFile(package / kFlat).value_or("") + ReadFile(package / kRoom).value_or("") +
                        ReadFile(package / "Designs/IslandKitchen/project.xml").value_or("") +
                        ReadFile(Path(arguments[2]) / "Designs/Taken").value_or("");
    for (const Path& room : ListFiles(package / "Gui/Icons2/RoomBuilder/add_new_room"))
        shown += ReadFile(room).value_or("");
    const std::string mark = ToText(std::hash<std::string>()(shown));
    if (ReadFile(taken) == mark) return 0;
    // Frames in between are drawn too: in a window this small they cost next to nothing.
    const auto window = Window::OffScreen(48, 32);
    if (!Graphics::Start(*window)) return 1;
    const bool isDone =
        Guarded("Pictures of pages", [&] { TakePictures(arguments[1], package); }) && WriteFile(taken, mark);
    Graphics::Stop();
    return isDone ? 0 : 1;
}
