// All of the library "video".
#include <algorithm>
#include <memory>

#include "engine/video/VideoSource.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

namespace engine {

namespace {

// Squared, it limits the area of a picture and not its sides: 8000 x 2000 is 16000000 pixels and
// stays below 16777216.
constexpr int kLongestSide = 4096;

// FFmpeg's functions for freeing want the address of a pointer, so the deleter passes that of its
// own copy.
template <class T, void (*Free)(T**)>
using Owned = std::unique_ptr<T, decltype([](T* each) { Free(&each); })>;
using Codec = Owned<AVCodecContext, avcodec_free_context>;

// Decode() reads a packet, hands it to the decoder of its stream and converts the frames that come
// out. The scaler and resampler are kept from frame to frame, since setting them up is costly.
class FileSource final : public VideoSource {
public:
    ~FileSource() override { sws_freeContext(scaler_); }

    bool Open(const std::string& url, std::atomic<bool>& isClosing) override {
        av_log_set_level(AV_LOG_QUIET);
        AVFormatContext* file = avformat_alloc_context();
        // FFmpeg asks this while it waits, and gives up on anything but 0. It keeps the pointer,
        // so the flag has to last as long as the file is read.
        file->interrupt_callback = {[](void* flag) { return int(*static_cast<std::atomic<bool>*>(flag)); }, &isClosing};
        AVDictionary* options = nullptr;
        // Only a path from the root may read the disk; any other address is held to the web's
        // protocols.
        av_dict_set(&options, "protocol_whitelist", url.starts_with('/') ? "file" : "http,https,tcp,tls", 0);
        av_dict_set(&options, "format_whitelist", "mov,matroska", 0);
        av_dict_set(&options, "tls_verify", "1", 0);
        const int result = avformat_open_input(&file, url.c_str(), nullptr, &options);
        av_dict_free(&options);
        // A failed opening has freed the context and set `file` to null, so nothing is freed
        // twice.
        file_.reset(file);
        if (result < 0 || avformat_find_stream_info(file, nullptr) < 0) return false;
        video_ = OpenStream(AVMEDIA_TYPE_VIDEO, videoIndex_);
        audio_ = OpenStream(AVMEDIA_TYPE_AUDIO, audioIndex_);
        // Sound may be missing, pictures may not.
        return bool(video_);
    }

    // An unknown duration is a negative number in FFmpeg and becomes 0 here.
    double Duration() const override { return std::max<double>(double(file_->duration), 0) / AV_TIME_BASE; }

    bool Decode(Decoded& decoded) override {
        const Owned<AVPacket, av_packet_free> packet(av_packet_alloc());
        const bool goesOn = av_read_frame(file_.get(), packet.get()) >= 0;
        const AVPacket* given = goesOn ? packet.get() : nullptr;  // none asks for what the decoder still holds
        const Owned<AVFrame, av_frame_free> frame(av_frame_alloc());
        if ((!goesOn || packet->stream_index == videoIndex_) && avcodec_send_packet(video_.get(), given) >= 0)
            while (avcodec_receive_frame(video_.get(), frame.get()) >= 0) AddPicture(*frame, decoded);
        if (audio_ && (!goesOn || packet->stream_index == audioIndex_) && avcodec_send_packet(audio_.get(), given) >= 0)
            while (avcodec_receive_frame(audio_.get(), frame.get()) >= 0) AddSound(*frame, decoded);
        return goesOn;
    }

    void Seek(double time) override {
        // Goes to a key frame at or before the time, so earlier frames come out first. Of pictures
        // the taker keeps just the latest that is due; sounds are all played, so soundFrom_ has to
        // hold the early ones back.
        av_seek_frame(file_.get(), -1, int64_t((Start() + time) * AV_TIME_BASE), AVSEEK_FLAG_BACKWARD);
        // A decoder that was drained at the end takes packets again only after this.
        avcodec_flush_buffers(video_.get());
        if (audio_) avcodec_flush_buffers(audio_.get());
        soundFrom_ = time;
    }

private:
    Codec OpenStream(AVMediaType type, int& index) const {
        const AVCodec* decoder = nullptr;
        index = av_find_best_stream(file_.get(), type, -1, -1, &decoder, 0);
        if (index < 0) return nullptr;
        Codec codec(avcodec_alloc_context3(decoder));
        codec->max_pixels = kLongestSide * kLongestSide;
        const bool isOpen = avcodec_parameters_to_context(codec.get(), file_->streams[index]->codecpar) >= 0 &&
                            avcodec_open2(codec.get(), decoder, nullptr) >= 0;
        return isOpen ? std::move(codec) : nullptr;
    }

    double Start() const { return file_->start_time == AV_NOPTS_VALUE ? 0 : double(file_->start_time) / AV_TIME_BASE; }

    double TimeOf(const AVFrame& frame, int stream) const {
        // A file may not start at 0: timestamp 135000 at 1/90000 s is 1.5 s, and with a start of
        // 1.4 s the frame is due at 0.1 s.
        return double(frame.best_effort_timestamp) * av_q2d(file_->streams[stream]->time_base) - Start();
    }

    void AddPicture(const AVFrame& frame, Decoded& decoded) {
        const int width = frame.width, height = frame.height;
        // Gives the same scaler back unless size or format has changed; then it frees the old one
        // and makes another.
        scaler_ = sws_getCachedContext(scaler_, width, height, AVPixelFormat(frame.format), width, height,
                                       AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
        const Owned<AVFrame, av_frame_free> colours(av_frame_alloc());
        if (!scaler_ || sws_scale_frame(scaler_, colours.get(), &frame) < 0) return;
        Picture picture{TimeOf(frame, videoIndex_), width, height};
        picture.pixels.reserve(size_t(width) * size_t(height) * 4);
        // From the last row up, as a texture begins at the bottom. Rows are copied singly because
        // linesize may be more than width * 4.
        for (int y = height - 1; y >= 0; y--) {
            const uint8_t* row = colours->data[0] + ptrdiff_t(y) * colours->linesize[0];
            picture.pixels.insert(picture.pixels.end(), row, row + width * 4);
        }
        decoded.pictures.push_back(std::move(picture));
    }

    void AddSound(AVFrame& frame, Decoded& decoded) {
        if (TimeOf(frame, audioIndex_) < soundFrom_) return;
        if (!resampler_) resampler_.reset(swr_alloc());
        const Owned<AVFrame, av_frame_free> stereo(av_frame_alloc());
        av_channel_layout_default(&stereo->ch_layout, 2);
        stereo->format = AV_SAMPLE_FMT_S16, stereo->sample_rate = kSampleRate;
        // Sets itself up from the first frame and fails when a later one has another format. That
        // frame is lost, and the next gets a new resampler.
        if (swr_convert_frame(resampler_.get(), stereo.get(), &frame) < 0) return resampler_.reset();
        const auto* samples = reinterpret_cast<const int16_t*>(stereo->data[0]);
        // nb_samples counts for one channel, hence twice as many numbers.
        decoded.sounds.push_back({TimeOf(frame, audioIndex_), {samples, samples + 2 * stereo->nb_samples}});
    }

    Owned<AVFormatContext, avformat_close_input> file_;
    Codec video_, audio_;
    int videoIndex_ = -1, audioIndex_ = -1;
    SwsContext* scaler_ = nullptr;
    Owned<SwrContext, swr_free> resampler_;
    double soundFrom_ = 0;
};

}  // namespace

// C linkage keeps the name as dlsym() looks for it. The caller owns the result.
extern "C" VideoSource* MakeVideoSource() { return new FileSource(); }

}  // namespace engine
