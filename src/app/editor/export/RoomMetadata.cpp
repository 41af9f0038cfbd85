/*
 * Describes a room by letting its contents vote. Finishes, cabinets and furniture each add entries
 * to a list or a map, and the counts decide on colours and style. Of() gathers everything for one
 * room, and OfViewedRoom() calls it and then puts in what concerns the whole level. Colours take
 * two passes: the walls' votes are thinned out first, and that short list then votes again beside
 * the cabinets. Furniture goes through Known() before its catalog entry is used, because the
 * helpers read Info()->item without a check.
 */
#include "app/editor/export/RoomMetadata.h"

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/retail/costs/RoomCostData.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/StylesBuilderStorage.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/base/Text.h"

namespace app {

namespace {

using Items = std::vector<Ref<Furniture>>;
using Votes = std::vector<RoomColors>;

// Those that the catalog knows.
Items Known(Items items) {
    std::erase_if(items, [](const Ref<Furniture>& item) { return !item->Info() || !item->Info()->item; });
    return items;
}

// The styles of the base and the wall cabinets, each with all its modules, within a request.
void ForCabinets(const std::function<void(BaseModularStyleController& style, const Items& modules)>& action) {
    // A session without modular styles gets no call at all. A style that has no list of furniture
    // still gets one, with an empty list, so an action has to cope with no modules.
    ModularFurnitureController* styles = ModularFurnitureController::OfSession();
    if (!styles) return;
    for (auto* style : std::array<BaseModularStyleController*, 2>{&styles->baseCabinets, &styles->wallCabinets})
        style->Request([&] { action(*style, style->GetAllFurniture().value_or(Items())); }, true);
}

// ---- Colours ----

bool IsLightness(RoomColors color) { return color == RoomColors::Light || color == RoomColors::Dark; }

// More than a quarter ahead: 5 Light against 4 Dark is 5 > 5 and fails, 6 against 4 is 6 > 5 and
// passes. Light and Dark can therefore both fail but not both pass, and one vote wins against
// none. Expects Light or Dark, as any other colour would be measured against Light.
bool Outweighs(const Votes& votes, RoomColors lightness) {
    const RoomColors other = lightness == RoomColors::Light ? RoomColors::Dark : RoomColors::Light;
    return double(std::ranges::count(votes, lightness)) > 1.25 * double(std::ranges::count(votes, other));
}

// False for a finish without a colour.
bool Vote(Votes& votes, const Ref<MaterialData>& finish) {
    const auto color = MaterialUtils::GetAverageColor(finish);
    // One finish can cast several votes, since its average colour may fall into more than one
    // class.
    if (color) std::ranges::copy(ColorUtils::DetermineColors(*color), std::back_inserter(votes));
    return color.has_value();
}

// A thin panel of 1 x 1 x .01 counts by its face. A cube of .6 has faces of just .36, but counts
// because its shortest side is above .5.
bool IsLarge(const Furniture& item) {
    // A negative scale would otherwise make a side negative and spoil the test of the shortest
    // one.
    const Vec3 size = glm::abs(Vec3(item.Width(), item.Height(), item.Depth()) * item.Scale());
    return std::max({size.y * size.z, size.x * size.z, size.x * size.y}) >= 1 ||
           std::min({size.x, size.y, size.z}) > .5f;
}

void VoteByFurniture(Votes& votes, const Items& furniture) {
    for (const auto& item : furniture) {
        const FurnitureVariationInfo& variation = *item->Info();
        // Cabinets are left out because GetRoomColors has already asked them through ForCabinets.
        if (variation.item->IsBaseCabinet() || variation.item->IsWallCabinet() || !IsLarge(*item)) continue;
        // The finish goes first. The colour names from the catalog are a fallback for an item
        // without a colour variation, or whose finish has no average colour.
        if (variation.HasColorVariations() && Vote(votes, variation.GetColorMaterial())) continue;
        // The index is cast to the enum, so kRoomColorNames must keep the order of RoomColors.
        for (size_t color = 0; color < std::size(kRoomColorNames); ++color)
            for (const std::string& name : variation.colors)
                if (EqualIgnoringCase(name, kRoomColorNames[color])) votes.push_back(RoomColors(color));
    }
}

// A kitchen has the colours of its fronts. Elsewhere the walls count too, and where these have no hue, the furniture.
Votes GetRoomColors(const AbstractRoomController& room, const Items& furniture, const Votes& wallColors) {
    Votes votes;
    // A style lists its modules wherever they stand, so those outside this room are sorted out
    // here. Each module votes for itself, which gives a long row of cabinets more weight than a
    // short one.
    ForCabinets([&](BaseModularStyleController& style, const Items& modules) {
        for (const auto& module : modules)
            // Fronts that are too pale for any family are what people call white.
            if (std::ranges::count(furniture, module) && Vote(votes, style.GetMaterialData()) &&
                votes.back() == RoomColors::Light)
                votes.push_back(RoomColors::White);
    });
    // The wall colours arrive with each class once, so four red walls weigh as much as a single
    // one.
    if (room.Info().type != RoomTypes::Kitchen) {
        votes.insert(votes.end(), wallColors.begin(), wallColors.end());
        if (std::ranges::find_first_of(votes, ColorUtils::BaseColors) == votes.end()) VoteByFurniture(votes, furniture);
    }
    return RoomMetadata::ElectColors(votes);
}

// ---- Style and furniture ----

RoomStyles GetCurrentStyle(const Project& project, const Level& level) {
    // A style that got no vote reads as 0 from the map. Other facade styles may be counted too,
    // but have no say in the result.
    std::map<RoomStyles, size_t> votes;
    if (project.roomType == RoomTypes::Kitchen || project.roomType.empty() || project.roomType == RoomTypes::FloorPlan)
        ForCabinets([&](BaseModularStyleController& style, const Items& modules) {
            if (!modules.empty())
                votes[ModularFurnitureController::GetFacadeStyle(style.VariationCaption())] += modules.size();
        });
    // An item votes once at most. Traditional is tried first, so an item that matches both styles
    // counts there.
    for (const auto& item : Known(ProjectHelper::FindAllFurniture(level)))
        for (const RoomStyles style : {RoomStyles::Traditional, RoomStyles::Contemporary})
            if (const StyleInfo* info = StylesBuilderStorage::GetStyleInfo(style);
                info && info->IsStyleMatched(*item->Info()->item)) {
                ++votes[style];
                break;
            }
    // A tie goes to Traditional, and so does a level without any votes, as 0 > 0 is false.
    return votes[RoomStyles::Contemporary] > votes[RoomStyles::Traditional] ? RoomStyles::Contemporary
                                                                            : RoomStyles::Traditional;
}

std::vector<std::string> GetFurnitureCategories(const Items& furniture) {
    std::vector<std::string> names;
    // Adds a name once, and just where at least one item matches the tags. The names added by hand
    // below therefore don't double a category that the catalog already gave.
    const auto add = [&](const std::string& name, const std::vector<std::string>& tags) {
        const auto belongs = [&](const Ref<Furniture>& item) {
            return EntityStorage::HasTagsMatch(tags, item->Info()->item->Tags());
        };
        if (!name.empty() && !tags.empty() && !std::ranges::count(names, name) &&
            std::ranges::any_of(furniture, belongs))
            names.push_back(name);
    };
    for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(false, true))
        add(category->name, category->Tags());
    // The gallery's presets tell these apart, though the catalog has no shelf of that name for them.
    add("DoubleBed", {"DoubleBed"});
    add("TwinBed", {"TwinBed"});
    add("Crib", {"Crib"});
    add("Play Tents", {"PlayTent"});
    add("Small furniture", {"KidTable|KidChair"});
    add("Toys", {"Toy"});
    constexpr std::string_view decoration[] = {"Rugs",   "Pictures", "Plant", "Mirrors", "Pillows",
                                               "Clocks", "Vases",    "Books", "Candles"};
    // Drawn from the names found so far, so it has to come after them.
    if (std::ranges::find_first_of(names, decoration) != names.end()) names.push_back("Decoration");
    return names;
}

}  // namespace

ServerRoomInfo RoomMetadata::OfViewedRoom() {
    const ProjectController* session = ProjectController::Instance();
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    const LevelController* level = BaseEditorView::ViewLevel();
    if (!session || !room || !level) return {};
    ServerRoomInfo info = Of(*room, *level);
    // Replaces the room's area after Of() has used it: budgetPerMeter and shapeIndex still refer
    // to the room. A room of 20 square metres for 4000 on a level of 80 reports area 80 and 200
    // per metre.
    info.area = level->GetArea();
    info.styles = session->project->styles;
    // Styles set in the project take precedence; the guess from the furniture fills in for an
    // empty list.
    if (info.styles.empty()) info.styles = {GetCurrentStyle(*session->project, level->GetLevel())};
    return info;
}

ServerRoomInfo RoomMetadata::Of(const AbstractRoomController& room, const LevelController& level) {
    const Items furniture = Known(ProjectHelper::FindAllFurniture(&room));
    const document::Size size = room.Size();
    ServerRoomInfo info{.area = room.GetArea(),
                        .length = std::max(size.Width, size.Height),
                        .width = std::min(size.Width, size.Height)};
    info.budget = RoomCostData(&room).TotalPrice();
    // Without an area the quotient would be infinite or not a number.
    info.budgetPerMeter = info.area > 0 ? info.budget / info.area : 0;
    // A floor without a finish leaves both the type and the colours unset.
    if (const Ref<MaterialData> floor = room.GetRoom().Floor()->Material()) {
        info.floorMaterialType = GetMaterialType(*floor);
        if (const auto color = MaterialUtils::GetAverageColor(floor))
            info.floorColors = {ColorUtils::DetermineLightDark(*color)};
    }
    Votes walls;
    // A wall side without a colour just casts no vote, so the result of Vote isn't needed.
    for (const auto& side : room.WallSides()) Vote(walls, side->Material());
    info.wallColors = FilterLightDarkColors(walls);
    info.colors = GetRoomColors(room, furniture, info.wallColors);
    info.furniture = GetFurnitureCategories(furniture);
    info.shapeIndex = LevelFurniture::GetRoomShapeIndex(level.GetLevel(), room.GetRoom(), info.area);
    return info;
}

std::optional<RoomMaterialTypes> RoomMetadata::GetMaterialType(const MaterialData& material) {
    std::vector<std::string> names = Split(material.texturePath.value_or(""), "/");
    names.push_back(material.collection.value_or(""));
    // Backwards, so the collection comes first and then the path from its end: "a/b/c.png" with
    // collection "d" is tried as d, c.png, b, a. A part has to match as a whole, with or without a
    // final "s". The index becomes the enum, so the table must keep its order.
    for (auto name = names.rbegin(); name != names.rend(); ++name)
        for (size_t type = 0; type < std::size(kRoomMaterialNames); ++type)
            if (const std::string known = kRoomMaterialNames[type];
                EqualIgnoringCase(*name, known) || EqualIgnoringCase(*name, known + "s"))
                return RoomMaterialTypes(type);
    return {};
}

std::vector<RoomColors> RoomMetadata::FilterLightDarkColors(const Votes& colors) {
    Votes kept;
    // Outweighs looks at the complete list and not at what is kept so far. From Light, Light, Dark
    // it keeps Light, as 2 > 1.25, and drops Dark, as 1 > 2.5 fails. The order of first appearance
    // stays.
    for (const RoomColors color : colors)
        if (!std::ranges::count(kept, color) && (!IsLightness(color) || Outweighs(colors, color)))
            kept.push_back(color);
    return kept;
}

std::vector<RoomColors> RoomMetadata::ElectColors(const Votes& votes) {
    // Votes for Light and Dark don't count here, or a room with many of them would push its hues
    // below the threshold.
    const auto families = std::ssize(votes) - std::ranges::count_if(votes, IsLightness);
    Votes elected = FilterLightDarkColors(votes);
    // Multiplying avoids the rounding of a division. Of 10 family votes 2 are enough, as 10 < 10
    // is false; of 11 they aren't, and it takes 3.
    std::erase_if(elected, [&](RoomColors color) {
        return !IsLightness(color) && std::ranges::count(votes, color) * 5 < families;
    });
    // Light or Dark moves to the front, and the families keep their order behind it.
    std::ranges::stable_partition(elected, IsLightness);
    return elected;
}

}  // namespace app
