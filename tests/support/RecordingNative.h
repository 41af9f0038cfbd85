#pragma once

#include "engine/base/Numbers.h"
#include "engine/native/Native.h"

// Writes down what the application asks of its surroundings, and answers as the test wishes. Every call stands in
// `calls` as "Name argument argument".
//
//     auto& native = RecordingNative::Use();
//     ...
//     EXPECT_EQ(native.calls, (std::vector<std::string>{"Open https://example.org"}));
class RecordingNative : public engine::Native {
public:
    std::vector<std::string> calls;
    std::string clipboard;
    std::vector<engine::Path> files;  // what the person picks
    bool takesTime = false;           // they pick when the test calls `pick`
    std::function<void()> pick;
    engine::Path pictures;
    bool isAvailable = true;

    // Lasts until another is used; end the test with Native::Use(nullptr).
    static RecordingNative& Use() {
        auto native = std::make_unique<RecordingNative>();
        auto& reference = *native;
        Native::Use(std::move(native));
        return reference;
    }

    bool OpenFolder(const engine::Path& folder) override { return Note("OpenFolder ", folder.string()); }
    bool PickFiles(const engine::FileQuestion& question,
                   std::function<void(std::vector<engine::Path>)> picked) override {
        if (!Note("PickFiles ", question.title)) return false;
        pick = [this, picked] { picked(files); };
        if (!takesTime) pick();
        return true;
    }
    engine::Path PicturesFolder() override { return pictures; }
    std::string ReadClipboard() override { return clipboard; }
    bool WriteClipboard(const std::string& text) override { return clipboard = text, Note("WriteClipboard ", text); }
    bool CanShare(const std::string&) override { return isAvailable; }
    bool Share(const std::string& text, const std::vector<engine::Path>& shared, const std::string& target,
               std::function<void(bool)> done) override {
        if (!Note("Share ", text, " ", shared.size(), " ", target)) return false;
        if (done) done(true);
        return true;
    }
    std::string ScheduleNotification(int64_t ticks, const std::string& text) override {
        return Note("ScheduleNotification ", ticks, " ", text) ? engine::ToText(calls.size()) : "";
    }
    void CancelNotification(const std::string& id) override { Note("CancelNotification ", id); }

protected:
    bool Open(const std::string& address) override { return Note("Open ", address); }

private:
    template <class... Parts>
    bool Note(const Parts&... parts) {
        calls.push_back(engine::Concat(parts...));
        return isAvailable;
    }
};
