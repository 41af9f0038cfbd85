/*
 * Adds "Light" elements to the furniture of a render scene and sets how strong they are. Add gives
 * an item its light with a first intensity, and the node is filed under its room and type.
 * BalanceLights then rewrites the lamps' intensities in place, by the room's size, wall colours,
 * daylight and number of lamps. It multiplies what it finds, so it must run once, after the last
 * Add and while the document still exists.
 */
#include "app/editor/export/RenderSceneLights.h"

#include <algorithm>

#include "app/editor/export/RenderSceneNodes.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"

namespace app {

namespace {

using Nodes = RenderSceneNodes;

constexpr char kOpening[] = "Opening";
constexpr int kDaylightKelvin = 7500, kLampKelvin = 4500;
constexpr float kDaylightASquareMetre = 1500, kOpeningLightFarmOffset = .25f, kMargin = .01f;
constexpr float kUsualRoomSize = 4.1231055f, kWithoutWindows = 5, kMostIntensity = 20000;

constexpr struct {
    const char *tag, *type;
    float intensity;
} kLamps[] = {{"TableLamp", "Table", 1000},
              {"FloorLamp", "Floor", 1500},
              {"CeilingLamp", "Ceiling", 3000},
              {"WallSconces", "Wall", 1000}};

// 3 between black walls, a third between white ones.
float ColorFactor(const AbstractRoomController& room) {
    float sum = 0, count = 0;
    for (const auto& side : room.WallSides())
        if (const auto color = MaterialUtils::GetAverageColor(side->Material()))
            sum += (color->r + color->g + color->b) / 3, count++;
    // Lightness runs from -1 for black to 1 for white. A grey of .5 gives 0 and so the factor 1,
    // as does a room where no wall has an average colour.
    const float lightness = count > 0 ? 2 * (sum / count - .5f) : 0;
    return lightness < 0 ? 1 - 2 * lightness : 1 / (2 * lightness + 1);
}

bool IsOnCeiling(pugi::xml_node light) { return std::string_view(light.parent().parent().name()) == "Ceiling"; }

}  // namespace

bool RenderSceneLights::LetsDaylightIn(const FurnitureInfo& item) {
    const auto has = [&](const char* tag) { return std::ranges::count(item.Tags(), tag) > 0; };
    return has("Window") || has("Arch") || (has("Door") && has("WithGlass")) || (has("Gap") && !has("Niche"));
}

float RenderSceneLights::GetIntensityFactor() const {
    // At 75 the share is .5 and the factor 4.5; at 25 the result is 1 / 4.5, about .22.
    const float share = float(brightness_ - 50) / 50, factor = 1 + 7 * std::abs(share);
    return share < 0 ? 1 / factor : factor;
}

pugi::xml_node RenderSceneLights::AddLight(pugi::xml_node element, const char* type,
                                           const AbstractRoomController* room) {
    // Without a room the caller gets an empty node, on which pugixml ignores the later appends.
    if (!room) return ErrorHelper::LogError("room is null in AddLight"), pugi::xml_node();
    return byRoomAndType_[room][type].emplace_back(element.append_child("Light"));
}

void RenderSceneLights::Add(pugi::xml_node element, const DraggableFurnitureController& item,
                            const AbstractRoomController* room) {
    if (!item.Info()) return;
    if (const auto* opening = dynamic_cast<const OpeningFurnitureController*>(&item)) {
        const WallSideController* face = opening->ParentWallSide();
        if (nightMode_ || !LetsDaylightIn(*item.Info()) || !face->IsInnerSideOfExternalWall()) return;
        const Vec3 size = item.GetDimensions().Size();
        // From the middle of the box's bottom, brought onto the wall's surface, the light moves
        // along the normal by the thickness less .26: by .14 for a wall of .4.
        const Vec3 place = face->ProjectToSurface(item.GetBoxCenter() - kUp * (size.y / 2)) +
                           face->Normal() * (face->Side().Thickness() - kOpeningLightFarmOffset - kMargin);
        const auto light = AddLight(element, kOpening, room);
        Nodes::Append(light, "Name", item.Owner().Name() + "OpeningLight");
        Nodes::Append(light, "Color", ToText(kDaylightKelvin));
        Nodes::Append(light, "Width", Nodes::Text(size.x));
        Nodes::Append(light, "Height", Nodes::Text(size.y));
        Nodes::Append(light, "Position", Nodes::Text(Nodes::TransformXYZ(place)));
        // An opening of 1.2 by 1.5 at the neutral brightness gives 1500 * 1.8 = 2700.
        Nodes::Append(light, "Intensity",
                      ToText(Round(GetIntensityFactor() * kDaylightASquareMetre * size.x * size.y)));
        return;
    }
    // The first row of the table whose tag the item has decides, so an item gets one lamp light at
    // most.
    for (const auto& lamp : kLamps) {
        if (!std::ranges::count(item.Info()->Tags(), lamp.tag)) continue;
        const auto light = AddLight(element, lamp.type, room);
        Nodes::Append(light, "Name", item.Owner().Name() + "DefaultLight");
        Nodes::Append(light, "Color", ToText(kLampKelvin));
        // The root makes lamps follow the brightness less than daylight does: at 100 daylight is 8
        // times as strong, a lamp about 2.8 times.
        Nodes::Append(light, "Intensity", ToText(Round(std::sqrt(GetIntensityFactor()) * lamp.intensity)));
        return;
    }
}

void RenderSceneLights::BalanceLights() {
    for (const auto& [room, groups] : byRoomAndType_) {
        // A room without an opening light has its lamps raised five times. In night mode that is
        // every room, since Add then skips the openings.
        const float boost = groups.contains(kOpening) ? 1 : kWithoutWindows, color = ColorFactor(*room);
        const float size = std::sqrt(room->Size().Width * room->Size().Height) / kUsualRoomSize;
        if (Settings::IsDebug() && !Device::IsMobile())
            Log::Info(Concat("Color bright factor: ", color)), Log::Info(Concat("Room size factor: ", size));
        for (const auto& [type, lights] : groups) {
            if (type == kOpening) continue;
            // Two ceiling lamps of 3000 in a windowless room with an area of 17 and mid-grey walls
            // get the factor 5 * 1 * 1 / 2 = 2.5, so 7500 each.
            const float factor = boost * (size * (color * (1 / float(lights.size()))));
            // Up to ten lights of one type on the ceiling keep at least 1000 each; with eleven or
            // more, each of them may fall to 30.
            const float leastOnCeiling = std::ranges::count_if(lights, IsOnCeiling) <= 10 ? 1000 : 30;
            for (const pugi::xml_node light : lights) {
                auto intensity = light.child("Intensity").text();
                const float least = IsOnCeiling(light) ? leastOnCeiling : 450;
                intensity.set(Round(std::clamp(float(intensity.as_int()) * factor, least, kMostIntensity)));
            }
        }
    }
}

}  // namespace app
