// The application is killed at every moment of its saves at which the disk looks different: before and after each
// flush and each renaming. The next start is a process of its own.

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "app/editor/OpenEditor.h"
#include "engine/base/UnfinishedWrites.h"

using namespace app;
using namespace app::test;

namespace {

int momentsLeft = 0;  // 0: it is never killed

void Moment() {
    if (momentsLeft > 0 && --momentsLeft == 0) raise(SIGKILL);
}

}  // namespace

// These two take the places of the system's in this program.
extern "C" int fsync(int file) {
    Moment();
    return int(syscall(SYS_fsync, file));
}

extern "C" int rename(const char* from, const char* to) noexcept {
    Moment();
    return int(syscall(SYS_renameat2, AT_FDCWD, from, AT_FDCWD, to, 0));
}

namespace {

class KilledWhileSaving : public EditorTest {
protected:
    ~KilledWhileSaving() override { munmap(safeHeight, sizeof(float)); }

    // In a process of its own, with that data folder. Its status.
    template <class Work>
    static int Apart(const Path& place, Work&& work) {
        std::fflush(nullptr);
        const pid_t process = fork();
        if (process == 0) {
            SetFolders(place / "data", place / "cache");
            work();
            std::fflush(nullptr);
            _exit(HasFailure());
        }
        int status = 1;
        waitpid(process, &status, 0);
        return status;
    }

    // The project's first save, an autosave, and a second full save.
    void Work() {
        for (const float height : {2.f, 2.2f, 2.4f}) {
            SetHeight(height);
            bool isSaved = height == 2.2f && ProjectController::SaveWhenPaused();
            if (!isSaved) ProjectController::CheckModified([&] { isSaved = true; });
            while (!isSaved) driver.Frames();
            *safeHeight = height;
        }
    }

    void CheckNextStart(const Path& place) {
        Kill();
        application.emplace(Surroundings{.folder = place});
        if (const auto offered = AutosaveStorage::Open()) AutosaveStorage::Recover(*offered);
        AutosaveStorage::Clean();
        EXPECT_FALSE(AutosaveStorage::Open());
        for (const Path& file : ListFiles(place, true)) EXPECT_NE(file.extension(), kUnfinishedEnding) << file;

        const auto& listed = MyProjectsStorage::Instance().Projects();
        if (*safeHeight == 0 && listed.empty()) return;
        ASSERT_EQ(listed.size(), 1u);
        EXPECT_EQ(listed[0]->title, "My attic");
        const auto project = Project::Open(ReadFile(listed[0]->GetProjectPath()).value());
        EXPECT_GE(project->building->Levels()[0]->Walls()[0]->Height(), *safeHeight);
    }

    // The last height of which a save said that it is safe.
    float* safeHeight =
        static_cast<float*>(mmap(nullptr, sizeof(float), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
};

}  // namespace

TEST_F(KilledWhileSaving, TheProjectIsListedOnceWithItsTitle) {
    const auto project = PlanOfRooms();
    project->title = "My attic";
    Open(project);
    AwaitPictures();  // their threads don't live on in the other processes
    int moment = 0, status = 0;
    do {
        SCOPED_TRACE(Concat("killed at moment ", ++moment));
        const Path place = folder / ToText(moment);
        *safeHeight = 0;
        status = Apart(place, [&] { momentsLeft = moment, Work(); });
        ASSERT_TRUE(status == 0 || WTERMSIG(status) == SIGKILL);
        ASSERT_EQ(Apart(place, [&] { CheckNextStart(place); }), 0);
    } while (status != 0);
    EXPECT_GT(moment, 40);
}
