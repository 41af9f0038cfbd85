#pragma once

#include <string>

namespace engine {

// What a machine says about itself, for reports. What it doesn't say is empty, or 0.
struct SystemFacts {
    std::string name;         // in the network
    std::string model;        // as its maker calls it
    std::string system;       // the operating system
    std::string graphics;     // the chip or program that draws
    std::string shaderLevel;  // the version of its shading language
    int graphicsMemory = 0;   // megabytes

    // The graphics are known only while a window is open. Asking them takes a moment: do it once.
    static SystemFacts Read();
};

}  // namespace engine
