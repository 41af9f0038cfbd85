#pragma once

#include <map>
#include <pugixml.hpp>
#include <string>
#include <vector>

#include "engine/base/Maths.h"

namespace content {

using namespace engine;

// A photo of one of the designs in designs.xml, which tells how it is written. Photos take minutes each, so nobody
// takes them while the package is made: tools/Photos.cpp does when a design has changed, and they are kept in
// `resources`.
struct PhotoOrder {
    std::string design, file;  // the project's name; below `resources`
    int width = 0, height = 0;
    bool isPanorama = false;
    Vec3 eye{0}, target{0};
    float across = 0;  // degrees
    std::string mark;  // another one when the photo would show something else
};

// Of all designs. The first of each is the one that the gallery shows, "Designs/<name>.jpg".
std::vector<PhotoOrder> PhotoOrdersOf(pugi::xml_node designs);

// The marks of the photos that were taken, by their files; and the text that says so.
std::map<std::string, std::string> ReadMarks(std::string_view text);
std::string TextOf(const std::map<std::string, std::string>& marks);

}  // namespace content
