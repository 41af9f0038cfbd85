#pragma once

#include "backend/Asking.h"
#include "support/StandIn.h"

namespace asking {

// A backend whose photos are ready at once, and people who use it without the application.
class People {
public:
    struct Person {
        std::string token, id;
    };

    // Signing in yields only the token; the id comes from the account request that follows.
    Person Enter(const std::string& name) const {
        const std::string token = backend.SignIn(name);
        return {token, TextOf(Post(backend, "/accounts/", {{"lang", "en"}}, token), "id")};
    }
    Json Get(const std::string& path, const Person& who) const {
        // A body that is no JSON gives a discarded value instead of an exception, which equals
        // nothing, so polling simply goes on.
        return Json::parse(backend.Ask("GET", path, {}, who.token).body, nullptr, false);
    }

    // These three answer with the id of what they made.
    std::string TakePhoto(const Person& who, const std::string& title = "Sunny room") const {
        const Fields order{{"export", "<Scene/>"}, {"title", title}, {"room", "all"}, {"roomTypes", "livingroom"}};
        const std::string id =
            IdOf(backend.Ask("POST", "/projects/", Upload("render", "<Project/>", order), who.token));
        Eventually([&] { return Get("/projects/" + id + "/rendering.complete", who) == true; });
        return id;
    }
    std::string Publish(const Person& who, const std::string& title = "Sunny room") const {
        const std::string id = TakePhoto(who, title);
        backend.Ask("POST", "/projects/" + id + "/publish/", {}, who.token);
        return id;
    }
    std::string Comment(const Person& who, const std::string& project, const std::string& text) const {
        const auto reply =
            backend.Ask("POST", "/projects/" + project + "/comments/", FormOf({{"text", text}}), who.token);
        return TextOf(Json::parse(reply.body, nullptr, false), "id");
    }

private:
    static std::string Photo() {
        const auto picture = Make<Texture>(320, 240);
        // The colours stay within 0 to 255: x = 319 and y = 239 give 121, 209 and 216.
        for (int y = 0; y < 240; y++)
            for (int x = 0; x < 320; x++) picture->SetPixel(x, y, Color::Bytes(200 - x / 4, 150 + y / 4, 110 + x / 3));
        return Pictures::EncodeJpeg(*picture);
    }

    // Must stay declared before the backend, which takes its setting on construction and is
    // destroyed first.
    const StandIn photographer_ = StandIn::Photographer(Photo());

public:
    TestBackend backend{{}, {photographer_.Setting()}};
};

}  // namespace asking
