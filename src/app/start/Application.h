#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "app/server/api/ServerAddresses.h"
#include "engine/native/Native.h"
#include "engine/render/Window.h"

namespace app {

using namespace engine;

// All that the application takes from the world around it. The program leaves most of it to the desktop; a test hands
// in its own.
struct Surroundings {
    Path folder;                      // for "data" and "cache"; empty: the desktop's own places
    std::unique_ptr<Native> native;   // none: what is in use stays
    std::function<int64_t()> utcNow;  // see Clock; empty: what is in use stays
    std::optional<uint64_t> seed;     // of chance
    std::string link;                 // is opened after the start
    ServerAddresses server;           // a backend's address will do; empty: there is none
    bool firstSteps = false;          // the welcome and the hints; without them the person has been here before
};

// The one way to start: fills every hook, makes every screen known, and builds the scene with its cameras. The first
// screen comes with the first frames, which Run makes, or a test by hand. One at a time.
//
//     Application application({.folder = folder.Get()});
//     driver.Seconds(2);
class Application {
public:
    explicit Application(Surroundings surroundings = {});
    // Ends it where it is, as a killed process would: nothing is saved here. Another one can be started afterwards.
    ~Application();
    Application(const Application&) = delete;

    // Makes frames in that window until the person quits, and then ends in good order.
    void Run(Window& window);

private:
    bool hasOwnFolder_, hasOwnNative_, hasOwnClock_;
};

}  // namespace app
