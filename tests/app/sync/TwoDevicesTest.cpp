// Two data folders against one backend. Each step on a device is a process of its own: this program again, told by its
// environment what to do.

#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "app/sync/Synced.h"
#include "document/core/CacheProvider.h"
#include "document/core/TextureUtils.h"
#include "document/storage/CustomImages.h"

using namespace app;
using namespace app::synced;

namespace {

constexpr char kPicture[] = "[custom]poster.jpg";

// The child processes have this same table, so an order names its step by index alone. What a step
// leaves in its device's folder is where the next step on that device starts.
struct Step {
    const char* device;
    std::function<void(Driver&)> run;
};

const Step kSteps[] = {
    {"laptop",
     [](Driver& driver) {
         const auto picture = TextureUtils::ConvertToRGB(TextureUtils::CreateTexture({1, 0, 0, 1}, 8, 8));
         ASSERT_EQ(CustomImages::AddCustomTexture(*picture, "poster"), kPicture);
         const auto loft = Save("Loft", kPicture);
         WriteFile(loft->GetScreenshotPath(), TextureUtils::SaveAsJpeg(picture));
         Save("Shed", "1");
         EXPECT_EQ(Sync(driver), Status::Ready);
     }},
    {"tablet",
     [](Driver& driver) {
         // The timers see to it.
         ASSERT_TRUE(driver.WaitFor([] { return ProjectsSyncController::Status() == Status::Ready; }));
         EXPECT_EQ(OnDevice(), Concat("Loft:", kPicture, " Shed:1"));
         EXPECT_TRUE(CacheProvider::Exists(kPicture, true));
         EXPECT_TRUE(FileExists(Storage().LookupProjectDataByTitle("Loft")->GetScreenshotPath()));
         Save("Loft", "2");
         Storage().Delete(Storage().LookupProjectDataByTitle("Shed"), false);
         EXPECT_EQ(Sync(driver), Status::Ready);
         EXPECT_EQ(Storage().Projects().size(), 1u) << "the marker has gone";
     }},
    {"laptop", [](Driver& driver) {
         // The laptop still holds Loft with the poster and Shed; this one sync must bring both the
         // change and the deletion.
         EXPECT_EQ(Sync(driver), Status::Ready);
         EXPECT_EQ(OnDevice(), "Loft:2");
     }}};

// The child gets step, server and folder in one variable and splits it at the spaces, so neither
// the address nor the folder may contain one.
bool RunAsProcess(size_t step, const Path& folder, const std::string& server) {
    setenv("DEVICE_STEP", Concat(step, " ", server, " ", folder.string()).c_str(), 1);
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    const char* arguments[] = {program.c_str(), "--gtest_filter=TwoDevices.*", "--gtest_brief=1", nullptr};
    pid_t process = 0;
    // Stays -1 if no process could be started. Zero from waitpid means a normal exit with code 0,
    // so a failed check and a crash in the child both count as failure.
    int status = -1;
    if (posix_spawn(&process, arguments[0], nullptr, nullptr, const_cast<char**>(arguments), environ) == 0)
        waitpid(process, &status, 0);
    unsetenv("DEVICE_STEP");
    return status == 0;
}

}  // namespace

TEST(TwoDevices, ProjectsPicturesChangesAndDeletionsFollow) {
    // The child enters the same test and must return before the part below, or it would start
    // processes of its own.
    if (const char* order = std::getenv("DEVICE_STEP")) {
        const auto words = Split(order, " ");
        const size_t step = std::stoul(words[0]);
        // One fixed moment per process, at 0, 10 and 20 seconds ahead for the three steps. What a
        // later step changes is thus dated after the earlier ones, however fast the processes
        // follow each other.
        const int64_t now = Clock::UtcNow() + int64_t(step) * 10 * Clock::kTicksPerSecond;
        Driver driver;
        const Application application({.folder = words[2], .utcNow = [now] { return now; }, .server = words[1]});
        ASSERT_TRUE(driver.WaitFor([] { return App::CurrentScreen() && !App::IsNavigating(); }));
        ASSERT_TRUE(UserProfile::Current().IsAuthenticated());
        return kSteps[step].run(driver);
    }

    const TestBackend backend;
    const TemporaryFolder folder;
    // The sign-in stays in each folder for the child processes, which only check that it is there.
    for (const char* device : {"laptop", "tablet"}) {
        Driver driver;
        const Application application({.folder = folder / device, .server = backend.Url()});
        Settings::OnboardingIsShowed.Set(true);
        ASSERT_TRUE(driver.WaitFor([] { return App::CurrentScreen() && !App::IsNavigating(); }));
        ASSERT_TRUE(SignInAs(driver, backend, "Ada"));
    }
    for (size_t step = 0; step < std::size(kSteps); step++)
        ASSERT_TRUE(RunAsProcess(step, folder / kSteps[step].device, backend.Url())) << "step " << step;
}
