/*
 * Looks up the maker of video sources in a shared library at run time, so that the program can
 * also run without it.
 */
#include "engine/video/VideoSource.h"

#include <dlfcn.h>

#include "engine/base/Log.h"
#include "engine/resources/Resources.h"

namespace engine {

std::unique_ptr<VideoSource> VideoSource::Load() {
    // Runs once: a failure is logged once and remembered as null.
    static const auto make = [] {
        const Path file = Resources::ProgramAssets().parent_path() / "video.so";
        void* library = dlopen(file.c_str(), RTLD_NOW);
        void* function = library ? dlsym(library, "MakeVideoSource") : nullptr;
        if (!function) Log::Error(Concat("No videos: ", dlerror()));
        return reinterpret_cast<VideoSource* (*)()>(function);
    }();
    return std::unique_ptr<VideoSource>(make ? make() : nullptr);
}

}  // namespace engine
