/*
 * Builds the forms, pictures and packed JSON that the backend tests send, and reads ids out of the
 * replies. Nothing here checks a status: a test that needs it asks the TestBackend directly.
 */
#pragma once

#include <thread>

#include "engine/resources/Pictures.h"
#include "service/Values.h"
#include "support/TestBackend.h"

// Requests as the application makes them, without the application.
namespace asking {

using namespace backend;
using namespace engine;
using Fields = std::vector<std::pair<std::string, std::string>>;

inline Form FormOf(const Fields& fields) {
    Form form;
    for (const auto& [name, value] : fields) form.Add(name, value);
    return form;
}

inline std::string Jpeg(int width, int height) { return Pictures::EncodeJpeg(*Make<Texture>(width, height)); }

inline Form Upload(const std::string& type, const std::string& document, Fields more = {}) {
    more.insert(more.end(), {{"type", type}, {"project", document}});
    return FormOf(more);
}

inline std::string IdOf(const TestBackend::Reply& reply) {
    // Parsing doesn't throw: a reply that is no JSON gives an empty id, which the tests take for a
    // refusal.
    return TextOf(Json::parse(reply.body, nullptr, false), "_id");
}

inline Json Post(const TestBackend& backend, const std::string& path, const Json& body, const std::string& token = "") {
    Headers headers = {{"Content-Type", "application/json"}, {"Content-Encoding", "gzip"}};
    if (!token.empty()) headers["Authorization"] = "Bearer " + token;
    return Json::parse(backend.Send("POST", path, Gzip(body.dump()), headers).body, nullptr, false);
}

// False when it isn't so in time.
inline bool Eventually(const std::function<bool()>& condition, double seconds = 60) {
    // The condition is asked before the clock, so it gets at least one try even when no time is
    // left.
    for (const double end = Clock::Steady() + seconds; !condition();
         std::this_thread::sleep_for(std::chrono::milliseconds(10)))
        if (Clock::Steady() > end) return false;
    return true;
}

}  // namespace asking
