/*
 * Encodes a small video with FFmpeg into a temporary folder and returns its bytes. Each track ties
 * an encoder to a stream of the one file they share, and generated frames pass through it into
 * that file. The order is fixed: both tracks exist before the header is written, all frames follow
 * it, and both encoders are emptied before the trailer.
 */
#include "support/Clip.h"

#include <cmath>
#include <cstring>

#include "engine/base/Files.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace {

constexpr int kWidth = 64, kHeight = 48, kPicturesASecond = 10, kSampleRate = 22050;

// Owns its encoder only. The stream belongs to the file, which is freed before the tracks go out
// of scope, so the destructor must not touch either.
struct Track {
    Track(AVFormatContext* file, AVCodecID id, void (*describe)(AVCodecContext&))
        : file(file),
          codec(avcodec_alloc_context3(avcodec_find_encoder(id))),
          stream(avformat_new_stream(file, nullptr)) {
        describe(*codec);
        // MP4 keeps the encoder's setup in the file's header and not in the packets. The flag
        // counts only if set before opening.
        codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        avcodec_open2(codec, nullptr, nullptr);
        // Comes after opening, since only then is the encoder's setup data complete.
        avcodec_parameters_from_context(stream->codecpar, codec);
    }
    ~Track() { avcodec_free_context(&codec); }

    // None at the end.
    void Write(AVFrame* frame) const {
        // Takes the frame over and frees it. Null tells the encoder that no more will come, which
        // makes it hand out what it still holds.
        avcodec_send_frame(codec, frame);
        av_frame_free(&frame);
        AVPacket* packet = av_packet_alloc();
        // One frame may give no packet or several; a negative result means that more input is
        // needed or that all is out.
        while (avcodec_receive_packet(codec, packet) >= 0) {
            if (codec->codec_type == AVMEDIA_TYPE_VIDEO) packet->duration = 1;
            // The stream's time base may differ from the encoder's, as the muxer can change it
            // when it writes the header.
            av_packet_rescale_ts(packet, codec->time_base, stream->time_base);
            packet->stream_index = stream->index;
            av_interleaved_write_frame(file, packet);
        }
        av_packet_free(&packet);
    }

    AVFormatContext* file;
    AVCodecContext* codec;
    AVStream* stream;
};

// The caller owns the result and passes it on to the track. The time counts in pictures: index 15
// is shown at 1.5 seconds.
AVFrame* Picture(int index) {
    constexpr uint8_t kRed[] = {81, 90, 240}, kBlue[] = {41, 240, 110}, kBlack[] = {16, 128, 128};
    AVFrame* frame = av_frame_alloc();
    frame->format = AV_PIX_FMT_YUV420P, frame->width = kWidth, frame->height = kHeight, frame->pts = index;
    av_frame_get_buffer(frame, 0);
    for (int plane = 0; plane < 3; plane++) {
        // The two colour planes have half the width and height, 32 x 24, so there the black begins
        // at row 12 instead of 24. Rows lie linesize bytes apart, which can be more than the
        // width.
        const int shrink = plane == 0 ? 1 : 2, rows = kHeight / shrink;
        for (int y = 0; y < rows; y++)
            std::memset(frame->data[plane] + y * frame->linesize[plane],
                        (y >= rows / 2              ? kBlack
                         : index < kPicturesASecond ? kRed
                                                    : kBlue)[plane],
                        size_t(kWidth / shrink));
    }
    return frame;
}

AVFrame* Tone(int first, int count) {
    AVFrame* frame = av_frame_alloc();
    frame->format = AV_SAMPLE_FMT_FLTP, frame->nb_samples = count, frame->pts = first;
    av_channel_layout_default(&frame->ch_layout, 1);
    av_frame_get_buffer(frame, 0);
    // The phase counts from the start of the clip, so the wave runs on smoothly from frame to
    // frame. A period is 16π, about 50 samples, which makes roughly 439 Hz.
    for (int i = 0; i < count; i++) reinterpret_cast<float*>(frame->data[0])[i] = .5f * std::sin(float(first + i) / 8);
    return frame;
}

}  // namespace

std::string MakeClip() {
    av_log_set_level(AV_LOG_QUIET);
    const engine::TemporaryFolder folder;
    const engine::Path path = folder.Get() / "clip.mp4";
    AVFormatContext* file = nullptr;
    avformat_alloc_output_context2(&file, nullptr, nullptr, path.c_str());
    const Track video(file, AV_CODEC_ID_MPEG4, [](AVCodecContext& codec) {
        codec.width = kWidth, codec.height = kHeight, codec.pix_fmt = AV_PIX_FMT_YUV420P;
        codec.time_base = {1, kPicturesASecond}, codec.gop_size = 4;
    });
    const Track audio(file, AV_CODEC_ID_AAC, [](AVCodecContext& codec) {
        codec.sample_fmt = AV_SAMPLE_FMT_FLTP, codec.sample_rate = kSampleRate, codec.time_base = {1, kSampleRate};
        av_channel_layout_default(&codec.ch_layout, 1);
    });
    avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE);
    AVDictionary* options = nullptr;
    av_dict_set(&options, "movflags", "faststart", 0);  // so that it plays while it arrives
    const bool hasBegun = avformat_write_header(file, &options) >= 0;
    av_dict_free(&options);
    if (hasBegun) {
        for (int i = 0; i < 2 * kPicturesASecond; i++) video.Write(Picture(i));
        // The encoder wants frames of a fixed size, known once it is open. With AAC's 1024
        // samples, 43 whole frames fit into 44100; the rest is left out, so the tone ends just
        // short of two seconds.
        const int step = audio.codec->frame_size;
        for (int first = 0; first + step <= 2 * kSampleRate; first += step) audio.Write(Tone(first, step));
        video.Write(nullptr), audio.Write(nullptr);
        av_write_trailer(file);
    }
    // Closing writes out what is still buffered, so it must come before the file is read.
    avio_closep(&file->pb);
    avformat_free_context(file);
    return engine::ReadFile(path).value_or("");
}
