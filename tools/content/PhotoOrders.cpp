/*
 * Lists the photos that a set of designs needs and gives each a mark, a short hash of what it is
 * to show. PhotoOrdersOf hands the Project elements to Orders, which adds the camera's photo of a
 * design first and then those of its Photo elements. ReadMarks and TextOf turn lines of file and
 * mark into a map and back.
 */
#include "content/PhotoOrders.h"

#include <sstream>

#include "content/Home.h"
#include "engine/base/Text.h"

namespace content {

namespace {

std::string Printed(pugi::xml_node element) {
    std::ostringstream text;
    // Raw output has no indentation or line breaks of its own, so the layout of the source stays
    // out of the marks.
    element.print(text, "", pugi::format_raw);
    return text.str();
}

// What the design shows, without its photos and its words.
std::string ShownBy(pugi::xml_node design) {
    std::string shown;
    for (const auto part : design.children())
        if (const std::string_view name = part.name(); name != "Photo" && name != "Camera") shown += Printed(part);
    return shown;
}

class Orders {
public:
    void Add(pugi::xml_node design) {
        // Both fields must be set before the private Add runs, which reads them for the name and
        // the mark.
        design_ = design, shown_ = ShownBy(design);
        const auto camera = design.child("Camera");
        const bool isAround = camera.attribute("panorama").as_bool();
        Add(camera, Concat("Designs/", design.attribute("name").value(), ".jpg"),
            {.width = isAround ? 2560 : 1200, .height = isAround ? 1280 : 900, .isPanorama = isAround, .across = 72},
            .95f);
        for (const auto photo : design.children("Photo")) {
            const std::string file = photo.attribute("file").value();
            // For either way that a screen is held; the design's own photo may do for one of them.
            if (isAround) Add(photo, file + ".jpg", {.width = 1200, .height = 750, .across = 78}, .75f);
            Add(photo, file + "_portrait.jpg", {.width = 640, .height = 1280, .across = 46}, .55f);
        }
    }
    std::vector<PhotoOrder> all;

private:
    void Add(pugi::xml_node element, const std::string& file, PhotoOrder order, float aim) {
        order.design = design_.attribute("name").value(), order.file = file;
        const Vec2 at = PlaceOf(element, "at"), to = PlaceOf(element, "to");
        order.eye = {at.x, element.attribute("up").as_float(1.35f), at.y};
        order.target = {to.x, element.attribute("aim").as_float(aim), to.y};
        order.across = element.attribute("wide").as_float(order.across);
        // `aim` is the default here; an `aim` set in the element counts through its printed text.
        // The design's own attributes are not hashed, so a new name leaves the mark as it is.
        order.mark =
            Sha256Hex(Concat(shown_, Printed(element), order.width, " ", order.height, " ", order.across, " ", aim))
                .substr(0, 12);
        all.push_back(std::move(order));
    }

    pugi::xml_node design_;
    std::string shown_;
};

}  // namespace

std::vector<PhotoOrder> PhotoOrdersOf(pugi::xml_node designs) {
    Orders orders;
    for (const auto design : designs.children("Project")) orders.Add(design);
    return orders.all;
}

std::map<std::string, std::string> ReadMarks(std::string_view text) {
    std::map<std::string, std::string> marks;
    // Cutting at the last blank lets a file name hold blanks itself. A line without one is
    // skipped, and of two lines for the same file the later wins.
    for (const std::string& line : Split(text, "\n", false))
        if (const size_t blank = line.rfind(' '); blank != std::string::npos)
            marks[line.substr(0, blank)] = line.substr(blank + 1);
    return marks;
}

std::string TextOf(const std::map<std::string, std::string>& marks) {
    std::string text;
    // The map runs in the order of its file names, so equal marks give equal text.
    for (const auto& [file, mark] : marks) text += Concat(file, " ", mark, "\n");
    return text;
}

}  // namespace content
