// marbelvine-converter ID
//
// Makes "model.glb" from "source.zip" of the folder that it runs in. "message.txt" tells the person why it couldn't, or
// what the model lacks.

#include <sys/resource.h>

#include <cstdio>

#include "converter/Conversion.h"
#include "engine/resources/Archive.h"

using namespace backend;

namespace {

constexpr int64_t kLargestContent = 256 << 20;

// The service limits the time.
void LimitResources() {
    const auto limit = [](auto resource, rlim_t most) {
        const rlimit both{most, most};
        setrlimit(resource, &both);
    };
    limit(RLIMIT_CORE, 0);
    limit(RLIMIT_FSIZE, 2 * kLargestContent);
#if !__has_feature(address_sanitizer)  // which reserves terabytes
    limit(RLIMIT_AS, rlim_t(3) << 30);
#endif
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "usage: %s ID\n", arguments[0]);
        return 2;
    }
    LimitResources();
    try {
        const Path folder = std::filesystem::current_path() / "source";
        if (!Archive::Unpack("source.zip", folder, false, kLargestContent))
            throw Unusable("The archive is damaged, too large, or has files that don’t stay inside it.");
        SourceFiles files(folder);
        // An item of the catalog keeps the name of its file.
        Conversion conversion(files, arguments[1]);
        const std::string bundle =
            conversion.Run(FileExists(folder / "debug") ? files.Model().stem().string() : arguments[1]);
        return WriteFile("./model.glb", bundle) && WriteFile("./message.txt", conversion.Warning()) ? 0 : 1;
    } catch (const Unusable& why) {
        WriteFile("./message.txt", why.what());
    } catch (const std::bad_alloc&) {
        WriteFile("./message.txt", "The model is too large.");
    }
    return 1;
}
