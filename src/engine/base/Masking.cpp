/*
 * Masks by searching for fixed openings and replacing what follows, one pass for each opening:
 * "?code=abc&state=x" becomes "?code=***&state=***".
 */
#include "engine/base/Masking.h"

#include <random>

namespace engine {

namespace {

// Takes out what follows each `opening`, up to the first of `ends`.
void Mask(std::string& text, const std::string& opening, const char* ends) {
    for (size_t at = text.find(opening); at != std::string::npos; at = text.find(opening, at)) {
        at += opening.size();
        // A value without an end mark reaches to the end of the text. An empty one is left alone.
        const size_t end = std::min(text.find_first_of(ends, at), text.size());
        if (end > at) text.replace(at, end - at, "***");
    }
}

}  // namespace

std::string WithoutSecrets(std::string_view text) {
    constexpr char kEndsOfValue[] = "&#,\"' \t\r\n";
    std::string masked(text);
    Mask(masked, "access_token=", kEndsOfValue);
    Mask(masked, "Bearer ", kEndsOfValue);
    Mask(masked, "Device ID: ", kEndsOfValue);
    // The character before the name keeps "?zipcode=" from being taken for "code=".
    for (const std::string name : {"code", "state", "device"})
        for (const char before : {'?', '&', '#'}) Mask(masked, before + name + "=", kEndsOfValue);
    // JSON is met with and without a space after the colon.
    for (const std::string name : {"access_token", "idToken", "password", "deviceToken", "deviceId", "device"})
        for (const char* between : {"\":\"", "\": \""}) Mask(masked, "\"" + name + between, "\"");
    return masked;
}

std::string UnguessableBytes(size_t count) {
    std::random_device source("/dev/urandom");
    std::string bytes(count, '\0');
    // One draw for each byte, of which the lowest eight bits are kept.
    for (char& byte : bytes) byte = char(source());
    return bytes;
}

}  // namespace engine
