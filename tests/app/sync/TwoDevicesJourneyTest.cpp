// One person with two devices, one of them with a slow clock, and a phone. They draw, leave, come back, follow links
// and are interrupted as chance has it; the sync goes on all the while, and the backend comes and goes. Nothing that
// they drew is missing at the end. Who uses one device after the other finds exactly what was made, and nothing twice.
// ACTIONS=4000 makes a hundred such journeys; SEED is the first one.

#include <map>
#include <random>

#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/server/api/ServerTime.h"
#include "app/shell/Main.h"
#include "app/sync/Synced.h"
#include "app/ui/popups/Dialog.h"
#include "document/model/Project.h"
#include "support/Wished.h"

using namespace app;
using namespace app::synced;

namespace {

// Runs random journeys against a test backend, with the application restarted on the folder of one
// device or the other. Begin seeds the chance and prepares both devices; then either Act or
// ActInTurn picks one step after another. Act is judged by marks: DrawIn writes them into room
// names and ExpectAllThere looks for them on each device at the end. ActInTurn is judged after
// each step, by comparing the disk with made_. Both tests share one clock, now_, and one story,
// which is printed on failure so that the steps can be followed.
class TwoDevicesJourney : public OnlineApplication {
protected:
    struct Gadget {
        const char* name;
        // Taken off the shared now_ at each reading, so the tablet lives an hour before the
        // laptop.
        int secondsBehind;
    };
    static constexpr Gadget kGadgets[] = {{"laptop", 0}, {"tablet", 3600}};

    // Needs the backend to be up, because it signs in and syncs; that is why each journey ends
    // with SetBackendAway(false). The loop leaves the tablet in hand, so Loft and Shed are made
    // there and the laptop has to get them from the backend.
    void Begin(uint32_t seed) {
        chance_.seed(seed);
        drawn_.clear(), name_ = Concat("Ada ", seed), story_ = Concat("SEED=", seed);
        folders_.emplace();
        for (const Gadget& gadget : kGadgets) {
            Take(gadget);
            ASSERT_TRUE(SignInAs(*driver_, backend_, name_));
            driver_->Seconds(1);
        }
        Save("Loft", "first");
        Save("Shed", "first");
        ASSERT_EQ(synced::Sync(*driver_), Status::Ready);
        phone_ = backend_.SignIn(name_);
        Form form;
        // Bob's project, not Ada's: FollowLink opens it by the id that the backend answers with.
        form.Add("type", "link"), form.Add("title", "Theirs"), form.Add("project", Document("theirs"));
        link_ = JsonText(ParseJson(backend_.Ask("POST", "/projects/", form, backend_.SignIn("Bob")).body), "_id");
    }

    // What ran before was killed, unless it had come to an end.
    void Take(const Gadget& gadget) {
        gadget_ = &gadget;
        application_.reset();
        driver_.reset();
        driver_.emplace();
        application_.emplace(Surroundings{
            .folder = *folders_ / gadget.name,
            .native = std::make_unique<RecordingNative>(),
            .utcNow = [this, behind = gadget.secondsBehind] { return now_++ - behind * Clock::kTicksPerSecond; },
            .server = backend_.Url()});
        Settings::OnboardingIsShowed.Set(true);
        ASSERT_TRUE(driver_->WaitFor([] { return App::CurrentScreen() && !App::IsNavigating(); }));
        driver_->Seconds(1);
    }

    // ---- What they do ----
    void Open() {
        const auto listed = Storage().GetProjects(MyProjectType::Room, {});
        if (listed.empty()) return Synchronise();
        const auto record = listed[chance_() % listed.size()];
        // DrawOnPhone finds its project by this id. It is empty for a project that the backend
        // hasn't named yet.
        opened_ = record->remoteId;
        OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(record));
        // The sync that is running may bring its deletion, and then nothing opens.
        const auto isGone = [&] { return !IsEditing() && !Storage().LookupProjectData(record->directoryPath); };
        // The result is left unchecked on purpose: if neither has come about, AwaitEditor fails
        // and prints the story.
        driver_->WaitFor([&] { return IsEditing() || isGone(); });
        if (!isGone()) AwaitEditor();
    }
    void DrawIn(const Project& project) {
        // The semicolon ends the mark, so that "mark1;" isn't found inside "mark12;". Marks are
        // appended, so a room drawn in twice holds both.
        const std::string mark = Concat("mark", ++marks_, ";");
        drawn_.push_back(mark), story_ += " " + mark;
        const Ref<Room> room = project.building->Levels()[0]->Rooms()[0];
        room->SetRoomName(room->RoomName() + mark);
    }
    // Needs an open editor, because the session is dereferenced unchecked; callers ask IsEditing
    // or wait for the editor first.
    void Draw() {
        ProjectController& session = *ProjectController::Instance();
        session.History().OpenTransaction();
        DrawIn(*session.project);
        session.History().CommitTransaction();
    }
    // What they see there may go, and nothing else.
    void Delete() {
        const auto listed = Storage().GetProjects(MyProjectType::Room, {});
        if (listed.empty()) return;
        const auto record = listed[chance_() % listed.size()];
        opened_ = record->remoteId;
        if (chance_() % 2) DrawOnPhone();
        // Read after the phone has drawn, but from this device's file. If the file holds "mark3;"
        // and the phone has just added "mark4;", only mark3 is forgotten; mark4 was never seen
        // here and must outlive the deletion. It has to be read before Delete.
        const std::string seen = record->LoadFile(ProjectStorage::ProjectFileName).value_or("");
        std::erase_if(drawn_, [&](const std::string& mark) { return Contains(seen, mark); });
        Storage().Delete(record, false);
        if (chance_() % 2) driver_->Seconds(1);
    }
    // Meanwhile, in the same project, on a phone that is always in step.
    void DrawOnPhone() {
        if (isAway_) return;
        const Headers headers = {{"Authorization", "Bearer " + phone_}, {"Content-Type", "application/json"}};
        const Json listed = ParseJson(backend_.Send("POST", "/projects/sync", R"({"projects":[]})", headers).body);
        const auto chosen = std::ranges::find(listed, opened_, [](const Json& each) { return JsonText(each, "id"); });
        // Nothing is drawn in a project that the backend doesn't list, such as one that was
        // deleted or never sent.
        if (chosen == listed.end()) return;
        story_ += ", phone draws";
        const std::string path = "/projects/" + opened_;
        const auto project = Project::Open(backend_.Ask("GET", path + "/project", {}, phone_).body);
        DrawIn(*project);
        Form form;
        form.Add("type", "project"), form.Add("title", JsonText(*chosen, "title")),
            form.Add("project", project->Save());
        // The phone names the version it has built on, as listed a moment ago, and its own time is
        // now_ without any lag.
        form.Add("updated", ServerTime::Write(now_)), form.Add("basedOn", JsonText(*chosen, "updated"));
        ASSERT_EQ(backend_.Ask("PUT", path, form, phone_).status, 200);
    }
    // The editor closes on the way to the photos, so the project may change on the phone and be
    // synced before going back opens it again.
    void LookAtPhotosAndComeBack() {
        App::Navigate("HomeAppScreen?ScreenView=MyPhotosView");
        AwaitHome();
        if (chance_() % 2) DrawOnPhone(), Synchronise();
        App::NavigateBack();
        AwaitEditor();
    }
    void FollowLink() {
        Native::LinkActivated.Raise("marbelvine://project/" + link_);
        if (chance_() % 2 && IsEditing()) Draw();  // quicker than the answer
        driver_->Seconds(1);
        // A modal dialog counts as still waiting, unless it offers "Recover", which stays until
        // somebody answers it.
        const auto isWaiting = [&] { return Dialog::IsShownModal() && !driver_->Find("Recover"); };
        EXPECT_TRUE(driver_->WaitFor([&] { return !App::IsNavigating() && !isWaiting(); }))
            << story_ << " " << App::Path() << ": " << Join(driver_->Texts(), " | ");
    }
    void GoHome() {
        App::Navigate(App::HomePage);
        AwaitHome();
    }
    void Synchronise() { EXPECT_EQ(synced::Sync(*driver_), isAway_ ? Status::Pending : Status::Ready); }
    // Also in the middle of what is on its way there.
    void SetBackendAway(bool isAway) {
        // Exchange stores the new state and gives the old one, so a backend that is already up
        // isn't started again, nor a dead one killed.
        if (std::exchange(isAway_, isAway) == isAway) return;
        story_ += isAway ? ", backend away" : ", backend back";
        isAway ? backend_.Kill() : backend_.Start();
    }
    // In the middle of a sync.
    void SignOutAndIn() {
        ProjectsSyncController::Start();
        // From 0 to 19 frames, so that signing out meets the sync at different points.
        driver_->Frames(int(chance_() % 20));
        std::optional<bool> isOut;
        UserProfile::SignOut([&](bool is) { isOut = is; });
        // Waits for any answer, whether true or false.
        ASSERT_TRUE(driver_->WaitFor([&] { return isOut.has_value(); }));
        ASSERT_TRUE(SignInAs(*driver_, backend_, name_));
    }
    void BeKilled(const Gadget& next) {
        driver_->Seconds(17);  // what is younger may go
        Take(next);
        while (driver_->Find("Recover")) {
            if (chance_() % 2) DrawOnPhone(), Synchronise();
            // Declining forgives nothing: the marks stay in drawn_, so the work must still be
            // offered or kept later.
            if (chance_() % 3 == 0) return driver_->Press(Key::Escape), driver_->Seconds(1);
            ASSERT_TRUE(driver_->Tap("Recover"));
            AwaitEditor();
            if (chance_() % 2) Draw();
            GoHome();
        }
    }

    void Act() {
        if (chance_() % 2) now_ += int64_t(chance_() % 30) * Clock::kTicksPerSecond;  // else within the same second
        if (chance_() % 8 == 0) SetBackendAway(!isAway_);
        // The order of the branches matters, as a lot whose condition fails falls through to a
        // later one. Lot 4 looks at photos in the editor but deletes at home; lot 3 at home signs
        // out, or syncs when the backend is away. Lots 7 to 11 draw in the editor and open a
        // project at home.
        const uint32_t lot = chance_() % 12;
        const auto note = [&](const char* what) { story_ += Concat(", ", gadget_->name, " ", what); };
        if (lot == 0) note("killed"), BeKilled(*gadget_);
        else if (lot == 1) note("changed"), BeKilled(kGadgets[gadget_ == &kGadgets[0]]);
        else if (lot == 2) note("link"), FollowLink();
        else if (lot == 3 && IsEditing()) note("home"), GoHome(), Take(kGadgets[gadget_ == &kGadgets[0]]);
        else if (lot == 4 && IsEditing()) note("photos"), LookAtPhotosAndComeBack();
        else if (lot <= 6 && IsEditing()) note("home"), GoHome();
        else if (IsEditing()) note("draws"), Draw(), driver_->Seconds(float(chance_() % 20));
        else if (lot == 4) note("deletes"), Delete();
        else if (lot == 3 && !isAway_) note("signs out and in"), SignOutAndIn();
        else if (lot <= 6) note("syncs"), Synchronise();
        else note("opens"), Open();
    }

    // ---- One device after the other ----
    void SaveAs(const std::string& title) {
        const std::string mark = Concat("m", ++marks_);
        const auto record = Save(title, mark);
        made_[title] = mark, story_ += Concat(", ", title, " is ", mark);
        // One time in four the sync isn't told, and has to find the new version by itself.
        if (chance_() % 4) MyProjectsStorage::ProjectSaved(record);
    }
    void Rename(const Ref<ProjectData>& record) {
        const std::string title = Concat("R", ++marks_);
        story_ += Concat(", ", record->title, " becomes ", title);
        // Must come before the record gets its new title, since the old one is the key. The mark
        // moves along, as renaming leaves the document alone.
        made_[title] = made_[record->title], made_.erase(record->title);
        record->title = title, record->updated = Clock::UtcNow();
        Storage().ProjectChanges(*record);
        ASSERT_TRUE(ProjectStorage::SaveMetadata(*record));
        MyProjectsStorage::ProjectSaved(record);
    }
    // The other device may only be compared with made_ once everything has gone up from this one
    // and come down there, so the backend is brought back first.
    void HandOver() {
        SetBackendAway(false);
        Synchronise(), Synchronise();  // the second one waits for what is still on its way
        Take(kGadgets[gadget_ == &kGadgets[0]]);
        story_ += Concat(", ", gadget_->name);
        Synchronise();
    }
    void ActInTurn() {
        // Up to 2999 seconds, less than the tablet's lag of 3600. A rename on the tablet soon
        // after one on the laptop can therefore bear the earlier time, and must still win.
        if (chance_() % 3) now_ += int64_t(chance_() % 3000) * Clock::kTicksPerSecond;
        if (chance_() % 8 == 0) SetBackendAway(!isAway_);
        const auto listed = Storage().GetProjects(MyProjectType::Room, {});
        const auto record = listed.empty() ? nullptr : listed[chance_() % listed.size()];
        const uint32_t lot = chance_() % 12;
        if (lot <= 1 || !record) {
            SaveAs(Concat("P", ++marks_));
        } else if (lot <= 5) {
            SaveAs(record->title);
        } else if (lot == 6) {
            Rename(record);
        } else if (lot == 7 && !record->remoteId.empty()) {
            story_ += ", without " + record->title;
            made_.erase(record->title);
            Storage().Delete(record, false);
        } else if (lot <= 9) {
            story_ += ", killed";
            if (lot == 9) ProjectsSyncController::Start();
            // No 17 seconds here: what was saved is on the disk already, and the kill may cut a
            // sync short.
            driver_->Frames(int(chance_() % 30));
            Take(*gadget_);
        } else {
            HandOver();
        }
    }
    std::string Made() const {
        std::vector<std::string> all;
        for (const auto& [title, mark] : made_) all.push_back(title + ":" + mark);
        // The map's order won't do: it has P1 before P10, but "P10:" sorts before "P1:", and
        // OnDevice sorts the whole strings.
        std::ranges::sort(all);
        return Join(all, " ");
    }

    // ---- What must be true ----
    static bool IsEditing() { return ProjectController::Instance() && !App::IsNavigating(); }
    void AwaitEditor() {
        ASSERT_TRUE(driver_->WaitFor(IsEditing))
            << story_ << " " << App::Path() << ": " << Join(driver_->Texts(), " | ");
        driver_->Seconds(1);
    }
    void AwaitHome() {
        ASSERT_TRUE(driver_->WaitFor([] { return !ProjectController::Instance() && !App::IsNavigating(); })) << story_;
    }
    // All documents are searched as one text, so a mark may have ended up in any project, a copy
    // included. Duplicates go unnoticed here; the comparison with Made catches those.
    void ExpectAllThere() {
        std::string documents;
        for (const auto& record : Storage().GetProjects(MyProjectType::Room, {}))
            documents += record->LoadFile(ProjectStorage::ProjectFileName).value_or("");
        for (const std::string& mark : drawn_)
            EXPECT_TRUE(Contains(documents, mark)) << mark << " isn't on the " << gadget_->name << ": " << story_;
    }

    TestBackend backend_;
    bool isAway_ = false;
    std::string name_, phone_;  // the phone's session
    std::string opened_;        // the project that was opened last, as the backend calls it
    std::string link_;          // to a project that somebody else has passed on
    std::mt19937 chance_;
    std::optional<TemporaryFolder> folders_;
    const Gadget* gadget_ = nullptr;
    // Never reset, so marks and the titles made from it don't recur in later journeys.
    int marks_ = 0;
    std::vector<std::string> drawn_;
    std::map<std::string, std::string> made_;  // the mark of each project, by its title
    std::string story_;
};

}  // namespace

TEST_F(TwoDevicesJourney, NothingThatWasDrawnIsMissingAtTheEnd) {
    constexpr int kEach = 40;
    auto seed = uint32_t(Wished("SEED").value_or(1));
    // Counts in whole journeys: the default of 120 gives three, and ACTIONS=50 gives two.
    for (int done = 0; done < Wished("ACTIONS").value_or(3 * kEach); done += kEach) {
        ASSERT_NO_FATAL_FAILURE(Begin(seed++));
        // A failed ASSERT only leaves the helper it stands in; this wrapper ends the test as well.
        for (int i = 0; i < kEach && !HasFailure(); i++) ASSERT_NO_FATAL_FAILURE(Act());
        SetBackendAway(false);
        // Take would kill the editor at once, and the last drawing might be too young to be
        // recovered.
        if (IsEditing()) GoHome();
        // Each hears of what the other one has kept for it.
        for (int round = 0; round < 2; round++)
            for (const Gadget& gadget : kGadgets) {
                // The laptop goes first, so what is recovered on the tablet in the first round
                // reaches it only in the second.
                Take(gadget);
                for (; driver_->Find("Recover"); GoHome()) {
                    ASSERT_TRUE(driver_->Tap("Recover"));
                    AwaitEditor();
                }
                Synchronise(), Synchronise();
            }
        // Started afresh, so that only what has reached the disk counts.
        for (const Gadget& gadget : kGadgets) Take(gadget), ExpectAllThere();
    }
}

TEST_F(TwoDevicesJourney, WhoTakesThemInTurnFindsExactlyWhatWasMade) {
    constexpr int kEach = 40;
    auto seed = uint32_t(Wished("SEED").value_or(1));
    for (int done = 0; done < Wished("ACTIONS").value_or(3 * kEach) && !HasFailure(); done += kEach) {
        ASSERT_NO_FATAL_FAILURE(Begin(seed++));
        // Matches what Begin has saved, and drops what the previous journey expected.
        made_ = {{"Loft", "first"}, {"Shed", "first"}};
        for (int i = 0; i < kEach && !HasFailure(); i++) {
            ASSERT_NO_FATAL_FAILURE(ActInTurn());
            // Checked after each step, not just after handing over: a sync still running mustn't
            // bring back, double or lose a project on the device in hand.
            EXPECT_EQ(OnDevice(), Made()) << story_;
        }
        SetBackendAway(false);
    }
}
