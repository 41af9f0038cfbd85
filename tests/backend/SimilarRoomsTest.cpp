/*
 * Uploads and publishes rooms through backend requests, then asks for bedrooms like a given one
 * and checks which come back and in what order. Each upload must finish rendering before it is
 * published, and the map from id to name makes the answer readable.
 */
#include <gtest/gtest.h>

#include "backend/People.h"

namespace asking {
namespace {

TEST(SimilarRooms, ArePublishedOfThatKindAndTheMostAlikeComeFirst) {
    const People people;
    const auto ada = people.Enter("Ada");
    std::map<std::string, std::string> names;
    const auto add = [&](const char* name, const char* type, const char* area, const char* shape, bool isPublic = true) {
        const Fields order{{"export", "<Scene/>"}, {"roomTypes", type}, {"area", area}, {"shapeIndex", shape}};
        const std::string id = IdOf(people.backend.Ask("POST", "/projects/", Upload("render", "<Project/>", order), ada.token));
        Eventually([&] { return people.Get("/projects/" + id + "/rendering.complete", ada) == true; });
        if (isPublic) people.backend.Ask("POST", "/projects/" + id + "/publish/", {}, ada.token);
        names[id] = name;
    };
    add("six corners", "bedroom", "20", "dc4c2c1c3c3c5");
    add("larger", "bedroom", "30", "dc5c6c5c6");
    add("twin", "bedroom", "15", "dc4c5wc4c5");
    add("near", "bedroom", "21", "dc4c5c4c5");
    add("private", "bedroom", "20", "dc4c5wc4c5", false);
    add("kitchen", "kitchens", "20", "dc4c5wc4c5");
    add("hall", "bedroom", "90", "dc4c5wc4c5");

    std::vector<std::string> found;
    for (const Json& each : people.Get("/projects/similar?area=20&shapeIndex=dc4c5wc4c5&roomType=bedroom", {}))
        found.push_back(names[TextOf(each, "id")]);
    // The outline outweighs the area: "twin" has the same outline and leads, though its 15 is
    // farther from 20 than the 21 of "near". "hall" has that outline too, but 90 is too far off to
    // be listed.
    EXPECT_EQ(found, (std::vector<std::string>{"twin", "near", "larger", "six corners"}));
    EXPECT_EQ(people.Get("/projects/similar?area=20&shapeIndex=%27&roomType=%27%20OR%201--", {}), Json::array());
    // Number parsers commonly accept nan, so it has to be refused on purpose.
    EXPECT_EQ(people.backend.Ask("GET", "/projects/similar?area=nan").status, 400);
}

}  // namespace
}  // namespace asking
