// A frame in which the sheet of comments, or of followers, is scrolled, drawn into triangles and all. With 5,000 rows
// it must cost what it does with 50. Opening a sheet is the only thing that grows with them.
#include <benchmark/benchmark.h>

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/shell/App.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/profile/UserListPopups.h"
#include "app/start/Application.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Camera.h"

using namespace app;

namespace {

// A whole application in a folder of its own, for the length of one benchmark. The constructor
// runs frames until a screen is there and navigation has ended, so sheets can be opened right
// after it. The destructor takes down popups first, then the application, then what is left of the
// scene.
struct Running {
    Running() {
        Camera::SetScreenSize({1280, 800});
        application.emplace(Surroundings{.folder = folder.Get()});
        Settings::OnboardingIsShowed.Set(true);
        while (!App::CurrentScreen() || App::IsNavigating()) Frame::Run();
    }
    ~Running() {
        PopupsManager::DestroyAll();
        application.reset();
        SceneObject::DestroyAll();
    }
    // Declared before the application, so the folder exists before its path is handed over and
    // outlives its user.
    TemporaryFolder folder;
    std::optional<Application> application;
};

UserTopInfo::List People(int64_t count) {
    UserTopInfo::List people;
    for (int i = 0; i < count; i++) {
        people.push_back(Make<UserTopInfo>());
        people.back()->id = Concat("person", i), people.back()->name = Concat("Person ", i);
    }
    return people;
}

// The first person also becomes the project's author, so the count must be at least 1.
Ref<ProjectGalleryItem> CardWithComments(int64_t count) {
    const UserTopInfo::List people = People(count);
    const auto project = Make<OnlineProjectData>("project", people[0]);
    for (const auto& person : people) {
        const auto comment = project->comments.emplace_back(Make<CommentInfo>(person));
        comment->id = person->id;
        // The size already includes the new comment: the first gets the short text, the second the
        // long one, and so on in turn.
        comment->text = project->comments.size() % 2
                            ? "Lovely!"
                            : "What a calm room. Where did you find the lamp beside the sofa, and is the rug wool?";
    }
    return Make<ProjectGalleryItem>(project);
}

// Down and up again, ten units a frame, so that rows come and go at the same rate in both lists.
void Scroll(benchmark::State& state) {
    // These frames aren't timed; they give the newly opened sheet time to settle.
    for (int i = 0; i < 30; i++) Frame::Run();
    auto& gallery = *PopupsManager::GetActive<ListSheet>()->Instance()->GetBelow<UIGalleryBase>();
    float position = 0, step = 10;
    for (auto _ : state) {
        position += step;
        // The step turns round only after an end is reached or passed, and the next one leads back
        // inside. With 95 units to scroll, the positions run 90, 100, 90.
        if (position <= 0 || position >= gallery.FullGalleryLength() - gallery.Area().Height()) step = -step;
        gallery.SetScrollPos(position);
        Frame::Run();
        benchmark::DoNotOptimize(Canvas::Screen().Batches().indices.size());
    }
}

void ScrollingComments(benchmark::State& state) {
    const Running running;
    CommentsPopup::Create(CardWithComments(state.range(0)));
    Scroll(state);
}

void ScrollingFollowers(benchmark::State& state) {
    const Running running;
    FollowerListPopup::Create(People(state.range(0)), true, nullptr);
    Scroll(state);
}

// The card is made once, outside the timing. Each pass opens the sheet, runs one frame and closes
// it again, so closing is part of the cost and the next pass starts without popups.
void OpeningComments(benchmark::State& state) {
    const Running running;
    const auto card = CardWithComments(state.range(0));
    for (auto _ : state) {
        CommentsPopup::Create(card);
        Frame::Run();
        PopupsManager::DestroyAll();
    }
}

}  // namespace

// With the passes fixed at 1000, both lists travel the same 10,000 units.
BENCHMARK(ScrollingComments)->Arg(50)->Arg(5000)->Iterations(1000)->Unit(benchmark::kMicrosecond);
BENCHMARK(ScrollingFollowers)->Arg(50)->Arg(5000)->Iterations(1000)->Unit(benchmark::kMicrosecond);
BENCHMARK(OpeningComments)->Arg(50)->Arg(5000)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
