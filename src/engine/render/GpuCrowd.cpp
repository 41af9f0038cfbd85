#include "engine/render/GpuCrowd.h"

#include <algorithm>
#include <array>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace engine {

namespace {

constexpr double kPause = .5;  // seconds between two choices while the camera moves
constexpr size_t kMany = 1000;
// So many parts a window shows, however long that takes; and how many seconds are long.
constexpr int kFewest = 5000;
constexpr double kSlow = 1;

struct Crowd {
    std::array<GpuObject::Group, 32> waiting;  // by layer
    GpuObject::Group shown, leftOut;
    int parts = 0;  // of all that is shown

    // What the last choice was made for.
    struct Eye {
        std::pair<const Camera*, uint32_t> who;  // and which layers it shows
        Vec3 place;
        float height;  // of what it shows, for a plan

        friend bool operator==(const Eye&, const Eye&) = default;
    };
    std::vector<Eye> eyes;
    double chosenAt = 0;
    int most = 0;          // parts
    bool hasNews = false;  // something came since that didn't fit
};

Crowd& Get() {
    static auto* crowd = new Crowd();
    return *crowd;
}

void MoveTo(GpuObject::Group* group, GpuObject& object) {
    if (object.group) object.group->erase(&object);
    if (object.group == &Get().shown) Get().parts -= object.parts;
    object.group = group;
    if (group) group->insert(&object);
    if (group == &Get().shown) Get().parts += object.parts;
}

int LayerOf(const GpuObject& object) { return object.Source().Owner().Layer(); }

// Whatever the camera's direction: turning the head changes nothing.
float SizeFor(const Camera& camera, const Box& bounds) {
    const Vec3 way = bounds.Center() - camera.Owner().Position(), forward = camera.Owner().Forward();
    const float distance = camera.isOrthographic ? std::max(glm::length(way - forward * glm::dot(way, forward)),
                                                            camera.orthographicSize * std::max(camera.Aspect(), 1.f))
                                                 : std::max(glm::length(way), .1f);
    return glm::length(bounds.Extents()) / distance;
}

std::vector<Crowd::Eye> EyesOf(const std::vector<Camera*>& cameras) {
    std::vector<Crowd::Eye> eyes;
    for (const Camera* camera : cameras)
        eyes.push_back({{camera, camera->mask},
                        camera->Owner().Position(),
                        camera->isOrthographic ? camera->orthographicSize : 0});
    return eyes;
}

bool IsSameView(const std::vector<Crowd::Eye>& eyes) {
    return std::ranges::equal(eyes, Get().eyes, {}, &Crowd::Eye::who, &Crowd::Eye::who);
}

// While an eye moves, a choice holds for a moment; another camera gets its own at once, and so does a picture.
bool IsChoiceDue(const std::vector<Camera*>& cameras, std::optional<double> seconds) {
    const auto eyes = EyesOf(cameras);
    const bool isWrong = seconds ? *seconds > kSlow && Get().most > kFewest : Get().most < Gpu::MostParts();
    if (eyes == Get().eyes && !Get().hasNews && !isWrong) return false;
    return !seconds || !IsSameView(eyes) || Clock::Steady() - Get().chosenAt > kPause;
}

// `seconds` tells of the view that the last choice was made for.
int MostParts(const std::vector<Camera*>& cameras, std::optional<double> seconds) {
    constexpr double kQuick = .2;
    if (!seconds || !IsSameView(EyesOf(cameras))) return Gpu::MostParts();
    const int most = *seconds > kSlow ? Get().most / 2 : *seconds < kQuick ? Get().most * 2 : Get().most;
    return std::clamp(most, std::min(kFewest, Gpu::MostParts()), Gpu::MostParts());
}

// The largest of all that the cameras show, as many as fit.
void Choose(const std::vector<Camera*>& cameras, std::vector<GpuObject*>& newcomers, int most) {
    Crowd& crowd = Get();
    crowd.most = most;
    std::vector<std::pair<float, GpuObject*>> ranked;
    const auto rank = [&](GpuObject* object) {
        float size = 0;
        for (const Camera* camera : cameras)
            if (camera->mask >> LayerOf(*object) & 1)
                size = std::max(size, SizeFor(*camera, object->Source().WorldBounds()));
        ranked.emplace_back(size, object);
    };
    std::ranges::for_each(crowd.shown, rank);
    std::ranges::for_each(newcomers, rank);
    std::ranges::sort(ranked, std::greater(), [](const auto& each) { return each.first; });
    newcomers.clear();
    int parts = 0;
    for (const auto& [size, object] : ranked) {
        parts += object->parts;
        const bool isShown = object->group == &crowd.shown;
        if (parts <= most) {
            if (!isShown) newcomers.push_back(object);
        } else {
            if (isShown) object->Clear();
            MoveTo(&crowd.leftOut, *object);
        }
    }
    if (crowd.eyes.empty())
        Log::Warning(Concat("There is more to draw than there is room for: ", ToText(int(crowd.leftOut.size())), " of ",
                            ToText(int(ranked.size())), " things are left out, those that look smallest"));
    crowd.eyes = EyesOf(cameras), crowd.chosenAt = Clock::Steady(), crowd.hasNews = false;
}

void MakeRoom(const std::vector<Camera*>& cameras, uint32_t layers, std::vector<GpuObject*>& newcomers,
              std::optional<double> seconds) {
    Crowd& crowd = Get();
    int parts = crowd.parts;
    for (const GpuObject* each : newcomers) parts += each->parts;
    if (parts <= Gpu::MostParts()) {
        if (crowd.leftOut.empty()) crowd.eyes.clear();
        return;
    }
    if (!crowd.leftOut.empty()) {  // the last choice still holds: what is new waits for the next one
        crowd.hasNews = true;
        for (GpuObject* each : std::exchange(newcomers, {})) MoveTo(&crowd.leftOut, *each);
        return;
    }
    for (GpuObject* each : std::vector(crowd.shown.begin(), crowd.shown.end()))
        if (parts > Gpu::MostParts() && !(layers >> LayerOf(*each) & 1))
            parts -= each->parts, each->Clear(), GpuCrowd::Await(*each);
    if (parts > Gpu::MostParts()) Choose(cameras, newcomers, MostParts(cameras, seconds));
    // What was freed is free only when the library has seen it.
    Kept::ForgetUnused();
    Gpu::EmptyRubbish();
    Gpu::Engine().flushAndWait();
}

}  // namespace

void GpuCrowd::Await(GpuObject& object) { MoveTo(&Get().waiting[size_t(LayerOf(object))], object); }

void GpuCrowd::Remove(GpuObject& object) { MoveTo(nullptr, object); }

void GpuCrowd::Show(const std::vector<Camera*>& cameras, std::optional<double> seconds) {
    Crowd& crowd = Get();
    uint32_t layers = 0;
    for (const Camera* camera : cameras) layers |= camera->mask;
    if (!crowd.leftOut.empty() && IsChoiceDue(cameras, seconds))
        for (GpuObject* each : std::vector(crowd.leftOut.begin(), crowd.leftOut.end())) Await(*each);
    while (true) {
        std::vector<GpuObject*> newcomers;
        for (size_t layer = 0; layer < crowd.waiting.size(); layer++)
            if (layers >> layer & 1)
                newcomers.insert(newcomers.end(), crowd.waiting[layer].begin(), crowd.waiting[layer].end());
        if (newcomers.empty()) return;
        for (GpuObject* each : newcomers) each->parts = each->CountParts();
        MakeRoom(cameras, layers, newcomers, seconds);
        for (GpuObject* each : newcomers) each->Build(), MoveTo(&crowd.shown, *each);
        if (newcomers.size() > kMany) Gpu::Engine().flushAndWait();  // the picture gets the whole queue
        Kept::UpdateAll();  // they may have found a material changed that others use too
    }
}

}  // namespace engine
