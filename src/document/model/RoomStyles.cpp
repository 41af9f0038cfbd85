/*
 * Turns design styles into a comma-separated text and back through one table of names. Writing
 * takes a name by its position, reading searches all the names, so older ones are still understood
 * but are written back under today's names.
 */
#include "document/model/RoomStyles.h"

#include "engine/base/Text.h"

namespace document {

namespace {

// JoinStyles uses the value of a style as an index here, so the first three rows must stay in step
// with the enumeration. Add older names at the end.
constexpr std::pair<std::string_view, RoomStyles> kNames[] = {
    // The names written today, in the order of the enumeration, then the older ones.
    {"Contemporary", RoomStyles::Contemporary},
    {"Other", RoomStyles::Other},
    {"Traditional", RoomStyles::Traditional},
    {"Modern", RoomStyles::Contemporary},
    {"Scandinavian", RoomStyles::Contemporary},
    {"Industrial", RoomStyles::Contemporary},
    {"Midcentury", RoomStyles::Contemporary},
    {"Asian", RoomStyles::Traditional},
    {"Coastal", RoomStyles::Traditional},
    {"Mediterranean", RoomStyles::Traditional},
    {"Shabbychic", RoomStyles::Traditional},
    {"Transitional", RoomStyles::Other},
    {"Eclectic", RoomStyles::Other}};

}  // namespace

std::string JoinStyles(const std::vector<RoomStyles>& styles) {
    std::vector<std::string> names;
    for (const auto style : styles) names.emplace_back(kNames[size_t(style)].first);
    return engine::Join(names, ",");
}

// Names must match exactly. Duplicates stay: "Modern,Industrial" gives Contemporary twice.
std::vector<RoomStyles> SplitStyles(std::string_view names) {
    std::vector<RoomStyles> styles;
    for (const auto& part : engine::Split(names, ","))
        for (const auto& [name, style] : kNames)
            if (part == name) styles.push_back(style);
    return styles;
}

}  // namespace document
