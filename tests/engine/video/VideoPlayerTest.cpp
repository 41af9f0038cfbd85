/*
 * Plays a generated clip of two seconds and judges it by the colours of its pixels: red in the
 * first second, blue in the second. The tests move the player's time on themselves in small steps,
 * while decoding may need real time, so they wait for conditions and not for a fixed number of
 * steps.
 */
#include "engine/video/VideoPlayer.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/video/VideoDecoder.h"
#include "support/Clip.h"
#include "support/TestServer.h"

using namespace engine;

namespace {

class Video : public testing::Test {
protected:
    // SDL's dummy driver needs no sound device; it must be chosen before a player starts up the
    // audio.
    Video() { setenv("SDL_AUDIODRIVER", "dummy", 1); }
    // The name is the same every time, so a later call overwrites the file of an earlier one.
    std::string FileOf(const std::string& bytes) {
        WriteFile(folder_.Get() / "video.mp4", bytes);
        return folder_.Get() / "video.mp4";
    }
    void Open(const std::string& url) {
        player = Make<VideoPlayer>(url);
        EXPECT_TRUE(TestServer::WaitFor([&] { return player->IsPrepared() || player->HasFailed(); }));
    }
    bool PlayUntil(const std::function<bool()>& condition) {
        // Each check first moves the video on by 0.02 seconds, then looks.
        return TestServer::WaitFor([&] { return player->Advance(.02), condition(); });
    }
    // Rows count from the bottom: of 48, row 40 lies in the coloured half and row 8 in the black
    // one.
    Color Top() const { return player->Picture()->PixelAt(32, 40); }

    Ref<VideoPlayer> player;

private:
    TemporaryFolder folder_;
};

TEST_F(Video, PlaysInTimeUprightAndToItsEnd) {
    Open(FileOf(MakeClip()));
    ASSERT_TRUE(PlayUntil([&] { return player->Time() > .5; }));
    EXPECT_NEAR(player->Duration(), 2, .1);
    EXPECT_GT(Top().r, .9f);
    EXPECT_LT(player->Picture()->PixelAt(32, 8).r, .1f);

    player->SetPaused(true);
    const double paused = player->Time();
    player->Advance(1);
    EXPECT_EQ(player->Time(), paused);
    player->SetPaused(false);
    ASSERT_TRUE(PlayUntil([&] { return Top().b > .9f; }));
    // The tolerance is one picture long, at ten pictures a second.
    EXPECT_NEAR(player->Time(), 1, .1);
    ASSERT_TRUE(PlayUntil([&] { return !player->IsPlaying(); }));
    EXPECT_EQ(player->Time(), player->Duration());

    player->SetPaused(false);
    ASSERT_TRUE(PlayUntil([&] { return Top().r > .9f; })) << "it begins anew";
    // A paused player must still fetch the picture of its new place; 1.5 lies in the blue second.
    player->SetPaused(true), player->Seek(1.5);
    EXPECT_TRUE(PlayUntil([&] { return Top().b > .9f; }));
}

TEST_F(Video, HasItsSound) {
    VideoDecoder decoder(FileOf(MakeClip()));
    // 9 lies far beyond the end, so no picture is held back for being too early.
    ASSERT_TRUE(TestServer::WaitFor([&] { return decoder.TakePicture(9), decoder.Now().isOver; }));
    const auto sound = decoder.TakeSound(9);
    // Halved because two samples, left and right, make up each moment.
    EXPECT_NEAR(double(sound.size()) / 2 / VideoDecoder::kSampleRate, 2, .15);
    EXPECT_GT(std::ranges::max(sound), 8000);
}

TEST_F(Video, WhatIsBrokenFailsAndWhatBreaksOffEnds) {
    // A playlist for FFmpeg, which would lead the player on to another file; it has to fail like
    // damaged bytes.
    const std::string clip = MakeClip(), elsewhere = "ffconcat version 1.0\nfile video.mp4\n";
    for (const std::string& bytes : {std::string(), std::string(5000, 'x'), clip.substr(0, 200), elsewhere}) {
        Open(FileOf(bytes));
        EXPECT_TRUE(player->HasFailed()) << bytes.size();
    }
    Open("concat:" + FileOf(clip));
    EXPECT_TRUE(player->HasFailed());
    // The clip has its index in front, so half of it still opens; running out of data counts as
    // the end, not as a failure.
    Open(FileOf(clip.substr(0, clip.size() / 2)));
    EXPECT_TRUE(PlayUntil([&] { return !player->IsPlaying(); }));
    EXPECT_FALSE(player->HasFailed());
}

}  // namespace
