// What happens to the user's work when the application is killed in the middle of a save, or can't write at all. Each
// check is a process of its own, as the next start of the application would be.

#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>

#include "document/storage/Folders.h"
#include "engine/base/Numbers.h"

using namespace document;

namespace {

struct Report {
    volatile int saved;  // the newest version of which a save said that it is safe
    int newest, listed, unreadable;
};

// A document that takes a while to write.
std::string TextOfVersion(int version) {
    return Concat("<Project Revision=\"11\" RoomType=\"kitchens\" ViewName=\"", version, "\"><Building/>",
                  std::string(size_t(20000 + version % 7 * 30000), ' '), "</Project>");
}

class InterruptedSavesTest : public FolderTest {
protected:
    ~InterruptedSavesTest() override { munmap(report, sizeof(Report)); }

    template <class Work>
    pid_t Start(Work&& work) {
        const pid_t process = fork();
        if (process) return process;
        Log::SetSink([](Log::Channel, std::string_view) {});
        SetFolders(folder / "data/.", folder / "cache");  // another spelling: nothing that was read before counts
        Storage().Reload();
        work();
        _exit(0);
    }
    template <class Work>
    void Run(Work&& work) {
        int status = 0;
        waitpid(Start(work), &status, 0);
        ASSERT_EQ(status, 0);
    }

    // The open project, as the editor would go on with it.
    static Ref<ProjectData> Next(int version) {
        auto record = Make<ProjectData>();
        if (!Storage().Projects().empty()) record->directoryPath = Storage().Projects()[0]->directoryPath;
        record->title = "Work";
        record->roomType = "kitchens";
        record->project = TextOfVersion(version);
        return record;
    }
    // Autosaves and full saves in turn.
    static bool SaveVersion(int version) {
        return version % 3 ? AutosaveStorage::SaveNow(Next(version), nullptr, false)
                           : Storage().SaveProjectData(Next(version), true, true);
    }
    void LookAround() {
        const auto look = [&](const Ref<Project>& project) {
            if (project) report->newest = std::max(report->newest, ParseInt(project->initialViewName).value_or(0));
            else ++report->unreadable;
        };
        report->newest = report->listed = report->unreadable = 0;
        for (const auto& record : Storage().Projects()) {
            ++report->listed;
            look(
                ProjectStorage::OpenProjectFromXml(record->LoadFile(ProjectStorage::ProjectFileName).value_or(""), ""));
        }
        // As at a start: also a copy that an earlier look has set aside is offered.
        const bool isRemembered = !AutosaveStorage::AutosaveProjectDirPath().empty();
        if (const auto offered = AutosaveStorage::Open(); offered || isRemembered) look(offered);
    }

    Report* report =
        static_cast<Report*>(mmap(nullptr, sizeof(Report), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
};

}  // namespace

TEST_F(InterruptedSavesTest, KilledAtAnyMomentTheNewestSavedStateIsThere) {
    std::mt19937 chance(7);
    double aSave = 0.0005;  // seconds
    for (int version = 0; version < 100; version = report->newest) {
        report->saved = version;
        const double start = Clock::Steady();
        const pid_t process = Start([&] {
            for (int next = version + 1;; ++next)
                if (SaveVersion(next)) report->saved = next;
        });
        usleep(useconds_t(aSave * 1e6 * (chance() % 5000) / 1000));
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
        if (report->saved == version) aSave *= 1.2;  // the disk is slow
        Run([&] { LookAround(); });
        SCOPED_TRACE(Concat("after ", version, ", killed after ", Clock::Steady() - start, " s"));
        ASSERT_EQ(report->unreadable, 0);
        ASSERT_GE(report->newest, report->saved);
        ASSERT_LE(report->newest, report->saved + 1);
        ASSERT_EQ(report->listed, report->newest >= 3);
    }
}

TEST_F(InterruptedSavesTest, AFullDiskOrAReadOnlyFolderCostsNothingThatWasSaved) {
    Run([&] {
        for (int version = 1; version <= 4; ++version) report->saved += SaveVersion(version);
    });
    ASSERT_EQ(report->saved, 4);
    const auto tryToSave = [&] {
        report->saved = 0;
        for (int version = 5; version <= 8; ++version) report->saved += SaveVersion(version);
        auto copy = Next(9);
        copy->directoryPath.clear();
        report->saved += Storage().SaveProjectData(copy, false, true);
        LookAround();
    };
    const auto check = [&](const char* what) {
        EXPECT_EQ(report->saved, 0) << what;
        EXPECT_EQ(report->newest, 4) << what;
        EXPECT_EQ(report->listed, 1) << what;
        EXPECT_EQ(report->unreadable, 0) << what;
    };
    // Writing stops in the middle of the file, as on a full disk.
    Run([&] {
        signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{15000, 15000};
        setrlimit(RLIMIT_FSIZE, &limit);
        tryToSave();
    });
    check("full disk");

    chmod(folder.Get().c_str(), 0755);
    for (const Path& each : ListFolders(ProjectStorage::MyProjectsPath())) chmod(each.c_str(), 0555);
    chmod(ProjectStorage::MyProjectsPath().c_str(), 0555);
    Run([&] {
        if (geteuid() == 0 && setuid(65534) != 0) _exit(1);  // nothing is read-only for the administrator
        tryToSave();
    });
    check("read-only");
    chmod(ProjectStorage::MyProjectsPath().c_str(), 0755);
    for (const Path& each : ListFolders(ProjectStorage::MyProjectsPath())) chmod(each.c_str(), 0755);
}
