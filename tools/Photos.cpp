// tool_Photos RECIPES PACKAGE RESOURCES [DESIGN...]: takes the photos of designs that the package shows, and keeps them
// in RESOURCES. Each takes minutes, so only those are taken whose design or camera has changed since, or all of the
// designs that are named. The package must be made. Needs a display.
//
// With "--draft FOLDER" in the place of RESOURCES they are small, noisy and quickly there, to try a recipe.

#include <cstdio>

#include "Stage.h"
#include "app/editor/scene/CameraHelper.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "content/PhotoOrders.h"
#include "document/core/TextureUtils.h"
#include "engine/render/Graphics.h"
#include "photographer/Photo.h"

using namespace stage;
using content::PhotoOrder;

namespace {

constexpr size_t kMostBytes = 150'000;

struct Task {
    Path recipes, package, resources;
    std::vector<std::string> designs;  // none: those that changed
    bool isDraft = false;

    Path List() const { return resources / "Designs/Taken"; }
    // None of what is noted there counts for a draft.
    std::map<std::string, std::string> Marks() const {
        return isDraft ? std::map<std::string, std::string>() : content::ReadMarks(ReadFile(List()).value_or(""));
    }
};

void Stand(Vec3 eye, Vec3 target, float verticalDegrees) {
    for (const int frames : {4, 0}) {
        BaseEditorView::Current()->SetCamera(eye, LookRotation(target - eye));
        Main::MainCamera().fieldOfView = verticalDegrees;
        Frames(frames);
    }
}

Ref<Texture> Take(const PhotoOrder& order, double care) {
    BaseEditorView& view = *BaseEditorView::Current();
    view.SetViewRoom(RoomSearch::GetRoomByPosition(order.eye, *BaseEditorView::ViewLevel()));
    Frames(8);
    Stand(order.eye, order.target,
          CameraHelper::GetVerticalFOV(order.across, float(order.width) / float(order.height)));
    backend::Photo photo(*BaseEditorView::ViewRoom());
    photo.care = care;
    return order.isPanorama ? photo.TakePanorama(order.width, order.height) : photo.Take(order.width, order.height);
}

// As large and as good as fits into a small file.
std::string Encoded(const Ref<Texture>& picture) {
    constexpr int kBest = 90, kWorst = 45;
    for (;; TextureUtils::Shrink(*picture, picture->Width() * 9 / 10, picture->Height() * 9 / 10))
        for (int quality = kBest; quality >= kWorst; quality -= 3)
            if (const std::string bytes = Pictures::EncodeJpeg(*picture, quality); bytes.size() <= kMostBytes)
                return bytes;
}

void TakeAll(const std::vector<PhotoOrder>& orders, const Task& task) {
    auto marks = task.Marks();
    const TemporaryFolder own;
    const Application application({.folder = own.Get()});
    Frames(8);
    for (size_t i = 0; i < orders.size(); i++) {
        PhotoOrder order = orders[i];
        std::printf("[%zu/%zu] %s\n", i + 1, orders.size(), order.file.c_str()), std::fflush(stdout);
        if (task.isDraft) order.width /= 3, order.height /= 3;
        Open(task.package / "Designs" / order.design / "project.xml");
        marks[order.file] = order.mark;
        if (!WriteFile(task.resources / order.file, Encoded(Take(order, task.isDraft ? .1 : .25))) ||
            (!task.isDraft && !WriteFile(task.List(), content::TextOf(marks))))
            throw std::runtime_error(order.file + " can't be written");
    }
}

std::optional<Task> ReadTask(std::vector<std::string> arguments) {
    Task task;
    if (const auto draft = std::ranges::find(arguments, "--draft"); draft != arguments.end())
        task.isDraft = true, arguments.erase(draft);
    if (arguments.size() < 3) return {};
    task.recipes = arguments[0], task.package = arguments[1], task.resources = arguments[2];
    task.designs.assign(arguments.begin() + 3, arguments.end());
    return task;
}

}  // namespace

int main(int count, char** arguments) {
    const auto task = ReadTask({arguments + 1, arguments + count});
    if (!task) {
        std::fprintf(stderr, "usage: %s RECIPES PACKAGE RESOURCES|--draft FOLDER [DESIGN...]\n", arguments[0]);
        return 2;
    }
    pugi::xml_document recipes;
    if (!recipes.load_file((task->recipes / "designs.xml").c_str())) return 1;
    std::vector<PhotoOrder> orders = content::PhotoOrdersOf(recipes.first_child());
    std::erase_if(orders, [marks = task->Marks(), &task](const PhotoOrder& order) {
        if (!task->designs.empty()) return std::ranges::count(task->designs, order.design) == 0;
        const auto taken = marks.find(order.file);
        return taken != marks.end() && taken->second == order.mark;
    });
    if (orders.empty()) return 0;
    // Frames in between are drawn too: in a window this small they cost next to nothing.
    const auto window = Window::OffScreen(48, 32);
    if (!Graphics::Start(*window)) return 1;
    const bool isDone = Guarded("Photos", [&] { TakeAll(orders, *task); });
    Graphics::Stop();
    return isDone ? 0 : 1;
}
