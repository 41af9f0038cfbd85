#pragma once

#include <string>

#include "engine/base/Files.h"

namespace app {

using namespace engine;

// Where exported files go.
struct ExportFolder {
    static constexpr char Name[] = "Quenderby";

    // Among the person's pictures; the application's own where it may not write there. It may not exist yet.
    static Path Get();
    // Tells the person that nothing could be written there.
    static void ShowError(const Path& folder = Get());
    // The local time for a file's name. The pattern knows yyyy, yy, MM, dd, HH, hh (1 to 12), mm and ss.
    static std::string Now(std::string pattern);
};

}  // namespace app
