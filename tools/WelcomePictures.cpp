// tool_WelcomePictures PACKAGE: the pictures of the welcome's slides and questions, and of the video tutorials, taken
// by the application itself in the packaged homes and designs. Needs a display; nothing is done while those are the
// same.

#include <cstdio>

#include "Stage.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/scene/CameraHelper.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Colors.h"
#include "engine/render/Graphics.h"
#include "photographer/Photo.h"

using namespace stage;

namespace {

// Each slide has a picture for either way that a screen is held. Its text covers the lowest part.
constexpr struct Format {
    const char* ending;
    int width, height;
    // A horizontal angle: TakeSlide has it turned into a vertical one by the picture's aspect, 1.6
    // for the wide format and .5 for the upright one.
    float across;  // degrees
} kFormats[] = {{".jpg", 1600, 1000, 78}, {"_portrait.jpg", 750, 1500, 46}};

constexpr char kFlat[] = "NewProjects/Tutorial/project.kveproj";
std::string Design(const char* name) { return Concat("Designs/", name, "/project.xml"); }

enum class Seen { Inside, Plan, FromAbove };
struct Slide {
    const char* name;
    std::string home;
    Seen seen;
    // Places on the floor, x and z: TakeSlide adds the heights of the eye and of the point looked
    // at.
    Vec2 from{0}, to{0};  // inside
    int video = 0;        // the tutorial that it also stands for
};

const Slide kSlides[] = {
    {"all/home", Design("SunnyLivingRoom"), Seen::Inside, {4.1f, .9f}, {2.3f, 4.2f}, 1},
    {"all/plan", kFlat, Seen::Plan, {}, {}, 2},
    {"all/furnish", Design("SunnyLivingRoom"), Seen::FromAbove, {}, {}, 3},
    {"all/photo", Design("NightGardenBedroom"), Seen::Inside, {1.1f, .7f}, {2.6f, 4.2f}, 5},
    {"all/ready", Design("Library"), Seen::Inside, {1.5f, .6f}, {2.7f, 4.6f}},
    {"kitchen/home", Design("FarmhouseKitchen"), Seen::Inside, {3.8f, .7f}, {1.9f, 4.6f}, 4},
    {"kitchen/plan", Design("IslandKitchen"), Seen::Plan},
    {"kitchen/furnish", Design("IslandKitchen"), Seen::FromAbove},
    {"kitchen/photo", Design("IslandKitchen"), Seen::Inside, {4.f, 1.4f}, {2.3f, 6}},
    {"kitchen/ready", Design("SmallWhiteKitchen"), Seen::Inside, {2.1f, .3f}, {1.2f, 3}},
};

// Sizes are asked for every kind of room, so this one is empty.
constexpr char kRoom[] = "NewProjects/Rectangular/project.kveproj";
// And how much of its picture it fills.
constexpr std::pair<const char*, float> kSizes[] = {{"small", .5f}, {"medium", .75f}, {"large", 1}};

// Without what is empty around it.
Ref<Texture> Trimmed(const Ref<Texture>& picture) {
    if (!picture) throw std::runtime_error("nothing was drawn");
    // The corner pixel says what counts as empty, and pixels are compared exactly, so the
    // background has to be one even colour and the subject must stay clear of this corner.
    const Color empty = picture->PixelAt(0, 0);
    Box box;
    for (int y = 0; y < picture->Height(); y++)
        for (int x = 0; x < picture->Width(); x++)
            if (picture->PixelAt(x, y) != empty) box.Grow(Vec3(x, y, 0));
    // Both ends of the box are pixels that belong to the subject, hence the 1: columns 10 to 19
    // differ by 9 but are 10 wide.
    return TextureUtils::GetPart(picture, {box.min.x, box.min.y, box.Size().x + 1, box.Size().y + 1});
}

// In the middle of `place`, which is in shares of the new picture, and as large as fits there.
Ref<Texture> OnGround(const Ref<Texture>& thing, int width, int height, Rect place, Color ground) {
    // How many times the thing fits into its place, by width and by height. A place of 630 by 900
    // pixels gives .63 and 1.8 for a thing of 1000 by 500, so it shrinks to 630 by 315. The 1 in
    // the next line keeps small things from being enlarged.
    const Vec2 size(width, height), room = place.Size() * size / Vec2(thing->Width(), thing->Height());
    const float scale = std::min({room.x, room.y, 1.f});
    // Shrink changes the texture that it is given, so it works on a copy: callers lay the same
    // thing on several grounds.
    const Ref<Texture> small = thing->Copy(), picture = TextureUtils::CreateTexture(ground, width, height);
    TextureUtils::Shrink(*small, Round(float(thing->Width()) * scale), Round(float(thing->Height()) * scale));
    const glm::ivec2 corner = place.Center() * size - Vec2(small->Width(), small->Height()) / 2.f;
    for (int y = 0; y < small->Height(); y++)
        for (int x = 0; x < small->Width(); x++) {
            const Color over = small->PixelAt(x, y);
            const auto mixed = [&](float below, float above) { return std::lerp(below, above, over.a); };
            picture->SetPixel(corner.x + x, corner.y + y,
                              {mixed(ground.r, over.r), mixed(ground.g, over.g), mixed(ground.b, over.b), 1});
        }
    return picture;
}

void Stand(Vec3 eye, Vec3 target, float verticalDegrees) {
    // The second round runs no frames: it sets the camera again after the four, so that the
    // picture is taken from exactly here whatever they did to it.
    for (const int frames : {4, 0}) {
        BaseEditorView::Current()->SetCamera(eye, LookRotation(target - eye));
        Main::MainCamera().fieldOfView = verticalDegrees;
        Frames(frames);
    }
}

// Like a doll's house: without the two near walls, and with nothing around it.
Ref<Texture> TakeFromAbove(int side) {
    const Room& viewed = *EditorHelper::ViewedRoom();
    const Vec3 middle(viewed.Center().x, 1, viewed.Center().y);
    // Twice the floor's diagonal plus one away: a room of 3 by 4 is seen from 2 * (5 + 1) = 12.
    Stand(middle + glm::normalize(Vec3(.7f, .8f, -1)) * (glm::length(Vec2(viewed.Size())) + 1) * 2.f, middle, 32);
    Camera& camera = Main::MainCamera();
    // Needs the camera to stand already, as a wall is left out when its face's normal points
    // against the view. In the loop `side` is a wall's side; below it is again the picture's width
    // and height.
    for (const auto& side : BaseEditorView::ViewRoom()->WallSides())
        if (auto* face = AbstractController::For<WallSideController>(side.Get());
            glm::dot(face->Normal(), camera.Owner().Forward()) < 0)
            face->ParentWall()->Owner().SetActive(false);
    camera.isSmooth = camera.hasAmbientOcclusion = true;
    camera.daylight = Daylight::OfScene();
    camera.clear = Camera::Clear::Color, camera.background = Colors::kCanvas;
    return Trimmed(camera.TakePicture(side, side));
}

void TakeSlide(const Path& package, const Slide& slide) {
    Open(package / slide.home);
    // Drawn once and laid into both formats. It stays null for a view from inside, and that
    // selects the branch below.
    const Ref<Texture> thing = slide.seen == Seen::Plan
                                   ? Trimmed(ScreenshotController::GetFloorPlan2DScreenshotWithFurniture())
                               : slide.seen == Seen::FromAbove ? TakeFromAbove(1400)
                                                               : nullptr;
    // Read from the picture itself, so that the new ground continues the one already around the
    // room; seen cornerwise, the room leaves the corners of its trimmed picture empty.
    const Color ground = slide.seen == Seen::FromAbove ? thing->PixelAt(0, 0) : Colors::kWhite;
    std::optional<backend::Photo> photo;
    for (const Format& format : kFormats) {
        const bool isUpright = format.height > format.width;
        Ref<Texture> picture;
        if (thing) {
            // More is left free on the low side of y than on the other, for the text: .29 against
            // 1 - .29 - .65 = .06 in the wide format.
            const Rect place = isUpright ? Rect{.08f, .32f, .84f, .6f} : Rect{.1f, .29f, .8f, .65f};
            picture = OnGround(thing, format.width, format.height, place, ground);
        } else {
            Stand({slide.from.x, 1.35f, slide.from.y}, {slide.to.x, isUpright ? .55f : .75f, slide.to.y},
                  CameraHelper::GetVerticalFOV(format.across, float(format.width) / float(format.height)));
            if (!photo) photo.emplace(*BaseEditorView::ViewRoom());
            picture = photo->Take(format.width, format.height, .06);  // who builds is waiting
        }
        Write(package / Concat("Gui/Icons2/onBoarding/", slide.name, format.ending), picture);
        if (isUpright || slide.video == 0) continue;
        if (thing) picture = OnGround(thing, format.width, format.height, {.2f, .2f, .6f, .6f}, ground);
        // Halves the picture in place, so the slide's file has to be written before.
        TextureUtils::Shrink(*picture, format.width / 2, format.height / 2);
        Write(package / Concat("Gui/Icons2/VideoTutorials/intro", slide.video, ".jpg"), picture);
    }
}

void TakePictures(const Path& package) {
    // Declared before the application, so that it is destroyed after it and the folder lasts as
    // long as it is in use.
    const TemporaryFolder own;
    const Application application({.folder = own.Get()});
    Frames(8);
    const Path answers = package / "Gui/Icons/onboarding";
    for (const RoomTypeInfo& type : RoomBuilderStorage::RoomTypesInfo())
        if (const auto picture = TextureUtils::LoadFromAssets(type.photoIcon); picture && !type.type.empty())
            Write(answers / (type.type + ".png"),
                  OnGround(Trimmed(picture), 400, 400, {.07f, .07f, .86f, .86f}, Colors::kField));
    Open(package / kRoom);
    const Ref<Texture> room = TakeFromAbove(900);
    // One picture serves all three: small gets the middle half of 840 by 600, a place of 420 by
    // 300 that starts at a quarter of either side.
    for (const auto& [name, share] : kSizes)
        Write(answers / Concat(name, ".png"),
              OnGround(room, 840, 600, {(1 - share) / 2, (1 - share) / 2, share, share}, room->PixelAt(0, 0)));
    for (const Slide& slide : kSlides) TakeSlide(package, slide);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "usage: %s PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path package = arguments[1], taken = package / "Gui/Icons2/onBoarding/Taken";
    // The mark covers the text of the homes only. After a change to the angles or sizes in this
    // code, Taken has to be deleted for the pictures to be made again.
    std::string homes = ReadFile(package / kRoom).value_or("");
    for (const Slide& slide : kSlides) homes += ReadFile(package / slide.home).value_or("");
    const std::string mark = ToText(std::hash<std::string>()(homes));
    if (ReadFile(taken) == mark) return 0;
    // Frames in between are drawn too: in a window this small they cost next to nothing.
    const auto window = Window::OffScreen(48, 32);
    if (!Graphics::Start(*window)) return 1;
    // The mark is written last and only when the pictures were taken, so a run that failed is
    // repeated next time.
    const bool isDone = Guarded("Welcome pictures", [&] { TakePictures(package); }) && WriteFile(taken, mark);
    Graphics::Stop();
    return isDone ? 0 : 1;
}
