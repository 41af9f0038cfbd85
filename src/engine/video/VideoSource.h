#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// A video's file and its decoders, for one thread. Times are seconds from its start.
//
// What reads it is in a library beside the program, which is opened with the first video: it needs more other libraries
// than all the rest.
class VideoSource {
public:
    static constexpr int kSampleRate = 48000;

    struct Picture {
        double time;
        int width, height;
        std::vector<uint8_t> pixels;  // as a Texture has them
    };
    struct Sound {
        double time;
        std::vector<int16_t> samples;  // left and right in turn
    };
    struct Decoded {
        std::vector<Picture> pictures;
        std::vector<Sound> sounds;
    };

    // None, after a logged error, when the library can't be opened.
    static std::unique_ptr<VideoSource> Load();
    virtual ~VideoSource() = default;

    // Breaks off when `isClosing` becomes true.
    virtual bool Open(const std::string& url, std::atomic<bool>& isClosing) = 0;
    virtual double Duration() const = 0;
    // Reads one more packet. False at the end, or where it breaks off.
    virtual bool Decode(Decoded& decoded) = 0;
    virtual void Seek(double time) = 0;
};

}  // namespace engine
