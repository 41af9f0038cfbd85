#pragma once

#include <deque>
#include <map>
#include <random>
#include <set>

#include "app/monkey/LastWords.h"
#include "app/start/Application.h"
#include "engine/base/Log.h"
#include "support/Driver.h"
#include "support/RecordingNative.h"
#include "support/TestBackend.h"

namespace app {

// Somebody who installs the application and does whatever comes to mind. The seed chooses edition, device, language,
// whether there are first steps, an account, a model of one's own and an affiliate shop, and every action. Time stands
// still while the backend is asked, so a seed mostly goes the same way again; the backend's ids and the threads that
// read pictures can lead it elsewhere.
//
// The test fails on a logged error, a screen without a way out and a saved project that doesn't open; each failure, and
// a crash or a hang, tells its seed and the last actions.
class Monkey {
public:
    Monkey(uint32_t seed, const TestBackend& backend);
    ~Monkey();

    void Play(int actions);
    // How many actions were done on each screen and view.
    const std::map<std::string, int>& Visits() const { return visits_; }

private:
    struct Target {
        std::string name;
        Vec2 place;
    };

    // ---- Actions ----
    void Act();
    void TapSomething();
    void TapAnywhere();
    void DragSomething();
    void DragAnywhere();
    void Pinch();
    void Type();
    void PressKey();
    void Undo();
    void GoBack();
    void TurnScreen();
    void Pause();
    void Wait();
    void SignIn();
    void ImportModel();
    void PlaceModel();
    void Kill();
    // Lifts the finger after `hold` seconds at its start, and does `meanwhile` half way.
    void Stroke(Vec2 from, Vec2 to, float hold = 0, const std::function<void()>& meanwhile = nullptr);
    void Tap(const Target& target);

    // ---- Checks ----
    void FindWayOut();
    void OpenSavedProjects();
    void OnLog(Log::Channel channel, std::string_view text);
    void Fail(const std::string& what);

    // ---- Its world ----
    void Start();
    void SetScreen(Vec2 size);
    void Pass(float seconds);
    void AwaitAnswers();
    // The affiliate shop, which sells posters, rugs and much that can only be looked at, and sometimes fails.
    static void AnswerAsShop(WebRequest& request);
    void Note(const std::string& action);
    std::string Story() const;
    // What handles that action and isn't covered.
    static std::vector<Target> Targets(bool ofDrags);

    // ---- Chance; without the library's distributions, which differ between libraries ----
    int Below(size_t count) { return int(chance_() % count); }
    bool OneIn(int count) { return Below(size_t(count)) == 0; }
    float Between(float low, float high) { return low + (high - low) * float(Below(10001)) / 10000; }
    Vec2 Anywhere();
    template <class List>
    const auto& AnyOf(const List& list) {
        return list[size_t(Below(std::size(list)))];
    }

    const uint32_t seed_;
    const TestBackend& backend_;
    std::mt19937 chance_;
    std::string setting_;
    bool firstSteps_ = false, signsIn_ = false, hasShop_ = false, hasModel_ = false, wantsToQuit_ = false;
    float dpi_ = 96;
    int done_ = 0;
    int64_t now_;
    std::deque<std::string> lastActions_;
    std::map<std::string, int> visits_, taps_;
    std::set<std::string> failures_;
    std::set<size_t> openedDocuments_;
    std::vector<WeakRef<WebRequest>> requests_;

    LastWords lastWords_;
    Log::Sink logBefore_;
    Subscription quitting_;
    TemporaryFolder folder_;
    RecordingNative* native_ = nullptr;
    std::optional<Driver> driver_;
    std::optional<Application> application_;
};

}  // namespace app
