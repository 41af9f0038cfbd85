// tool_Package RECIPES RESOURCES PACKAGE: makes the catalog's models, finishes, pictures and indexes in the folder
// PACKAGE from the recipes below RECIPES. Whatever was made before, by any work tree, comes from a cache.
// With "PART OF" behind that it only takes its part of the missing pictures: the tool calls itself so on each core.

#include <spawn.h>
#include <sys/wait.h>

#include <cstdio>
#include <cstdlib>
#include <thread>

#include "content/Workshop.h"
#include "document/catalog/CatalogIndexWriter.h"
#include "document/catalog/FurnitureCatalog.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

using namespace content;

namespace {

Path PackageCache() {
    if (const char* folder = std::getenv("MARBELVINE_PACKAGE_CACHE")) return folder;
    const char* home = std::getenv("HOME");
    return Path(home ? home : ".") / ".cache" / "marbelvine-package";
}

// Runs this program once for each part, on a display that nobody sees.
bool TakePictures(const Workshop& workshop, int missing, char** arguments) {
    const int count = std::min(missing, int(std::max(1u, std::thread::hardware_concurrency())));
    setenv("LP_NUM_THREADS", "1", 1);  // each core draws by itself
    std::vector<pid_t> crew;
    for (int part = 0; part < count; part++) {
        std::string words[] = {"xvfb-run",   "-a",         arguments[0], arguments[1],
                               arguments[2], arguments[3], ToText(part), ToText(count)};
        std::vector<char*> command;
        for (std::string& word : words) command.push_back(word.data());
        command.push_back(nullptr);
        pid_t id;
        if (posix_spawnp(&id, command[0], nullptr, nullptr, command.data(), environ) == 0) crew.push_back(id);
    }
    bool isDone = int(crew.size()) == count;
    for (const pid_t id : crew) {
        int status = 1;
        while (waitpid(id, &status, WNOHANG) == 0) {
            std::printf("[%d/%d] taking pictures\n", missing - workshop.MissingPictures(), missing),
                std::fflush(stdout);
            std::this_thread::sleep_for(std::chrono::seconds(2));
        }
        isDone = isDone && status == 0;
    }
    return isDone;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4 && count != 6) {
        std::fprintf(stderr, "usage: %s RECIPES RESOURCES PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path resources = arguments[2], package = arguments[3];
    // A folder shows the files that it held when it was mounted.
    const auto mountAll = [&] {
        Resources::UnmountAll();
        Resources::Mount(resources);
        Resources::Mount(package);
        document::FurnitureCatalog::Reload();
    };
    try {
        Workshop workshop(arguments[1], package, PackageCache());
        if (count == 6) {
            mountAll();
            workshop.TakePictures(std::atoi(arguments[4]), std::atoi(arguments[5]));
            return 0;
        }
        const Path whole = package / "Complete";  // there when nothing is missing
        DeleteFileOrFolder(whole);
        Resources::ForgetContents(package);
        workshop.MakeFinishes();
        workshop.MakeColors();
        workshop.MakeItems();
        mountAll();
        document::CatalogIndexWriter::Write(package);  // the catalog tells how modular items are put together
        mountAll();
        const int missing = workshop.MissingPictures();
        const bool isSeen = missing == 0 || TakePictures(workshop, missing, arguments);
        workshop.PutPictures();
        const bool isDone = workshop.Finish() && isSeen;
        mountAll();
        const auto indexes = document::CatalogIndexWriter::Write(package);
        return isDone && indexes.isWritten && indexes.faulty == 0 &&
                       WriteFile(whole, Workshop::MarkOfSources(arguments[1]))
                   ? 0
                   : 1;
    } catch (const RecipeError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
