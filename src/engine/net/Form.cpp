/*
 * Builds request bodies out of named parts, and packs and unpacks gzip data. The first file added
 * to a form sets boundary_, and from then on ContentType and Body both treat the whole form as
 * multipart, including texts added earlier. The type and the body must therefore be taken from the
 * form in the same state.
 */
#include "engine/net/Form.h"

#include <strings.h>
#include <zlib.h>

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace engine {

// Both sides are lowered while comparing, so "Content-Type" and "content-type" are one key. Only A
// to Z are changed, whatever the locale.
bool HeaderOrder::operator()(std::string_view a, std::string_view b) const {
    return std::ranges::lexicographical_compare(
        a, b, {}, [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; },
        [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
}

void Form::AddFile(std::string name, std::string bytes, std::string fileName, std::string type) {
    // The signature is looked for before the bytes are moved away. It decides only what the caller
    // left empty.
    const bool isPng = bytes.starts_with("\x89PNG\r\n\x1a\n");
    if (fileName.empty()) fileName = name + (isPng ? ".png" : ".dat");
    if (type.empty()) type = isPng ? "image/png" : "application/octet-stream";
    // One boundary serves all parts, so later files keep the first one's.
    if (boundary_.empty()) boundary_ = "-----" + NewGuid();
    parts_.push_back({std::move(name), std::move(bytes), std::move(fileName), std::move(type)});
}

std::string Form::ContentType() const {
    return HasFiles() ? "multipart/form-data; boundary=\"" + boundary_ + "\"" : "application/x-www-form-urlencoded";
}

std::string Form::Body() const {
    std::string body;
    if (!HasFiles()) {
        // Two texts give "a=1&b=2".
        for (const Part& part : parts_)
            body += Concat(body.empty() ? "" : "&", UriEscaped(part.name), "=", UriEscaped(part.content));
        return body;
    }
    // A name can't end its own quotes or line.
    const auto quoted = [](const std::string& name) {
        return "\"" + Replaced(Replaced(Replaced(name, "\"", "%22"), "\r", "%0D"), "\n", "%0A") + "\"";
    };
    for (const Part& part : parts_) {
        body += Concat("--", boundary_, "\r\nContent-Disposition: form-data; name=", quoted(part.name));
        // AddFile always leaves a type and Add never does, so the type tells files from texts.
        if (!part.type.empty()) body += Concat("; filename=", quoted(part.fileName), "\r\nContent-Type: ", part.type);
        else body += "\r\nContent-Type: text/plain; charset=\"utf-8\"";
        body += Concat("\r\n\r\n", part.content, "\r\n");
    }
    // Two more dashes after the boundary mark the end of the last part.
    return Concat(body, "--", boundary_, "--\r\n");
}

namespace {
constexpr int kGzip = 15 + 16;  // zlib's word for the format
}

std::string Gzip(std::string_view bytes) {
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzip, 8, Z_DEFAULT_STRATEGY);
    // deflateBound gives the largest size the result can have, so a single deflate call finishes
    // the stream. The text is then cut to what was really written.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data())), stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data()), stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string Gunzip(std::string_view bytes, size_t limit) {
    z_stream stream{};
    inflateInit2(&stream, kGzip);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data())), stream.avail_in = uInt(bytes.size());
    std::string text;
    int result = Z_OK;
    // Each round adds room for as many bytes as the packed data has, at least 4096, and cuts off
    // what stayed unused. Input that breaks off makes inflate report that it can't go on, which
    // ends the loop. The text may pass the limit by less than one such step before the loop stops.
    while (result == Z_OK && text.size() <= limit) {
        const size_t before = text.size();
        text.resize(before + std::max<size_t>(bytes.size(), 4096));
        stream.next_out = reinterpret_cast<Bytef*>(text.data() + before), stream.avail_out = uInt(text.size() - before);
        result = inflate(&stream, Z_NO_FLUSH);
        text.resize(text.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    // The end is reported only after gzip's checksum and length have matched. The size is checked
    // again because the last round may have passed the limit.
    if (result == Z_STREAM_END && text.size() <= limit) return text;
    Log::Error(text.size() > limit ? "Packed data is larger than allowed" : "Packed data is damaged");
    return "";
}

}  // namespace engine
