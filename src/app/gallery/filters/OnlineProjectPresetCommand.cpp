/*
 * Defines the preset collections of the gallery and the command that switches one on or off. A
 * click writes the preset into the shared RoomBuilderState and resets the list; CheckSelected
 * later compares the two again, as other controls edit the same filter. Which presets are visible
 * depends on the screen, the chosen kind of room and the server's word on which are empty.
 * FindEmpty fetches that word for all presets in one request.
 */
#include "app/gallery/filters/OnlineProjectPresetCommand.h"

#include <nlohmann/json.hpp>
#include <set>

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/home/HomeAppScreen.h"
#include "app/server/api/ServerApi.h"
#include "document/core/Settings.h"
#include "engine/base/PerRun.h"

namespace app {

namespace {

using Preset = OnlineProjectPreset;
using enum RoomColors;

// It has no kind of room, being for bedrooms and children's rooms alike.
constexpr char kGirlsBedrooms[] = "GirlsBedrooms";
// Set by the last plain preset switched on; read when the room filter is empty, to tell this
// preset from no choice at all.
PerRun<bool> wasGirlsBedroomsLast;
// Filled by FindEmpty and read by Visible. Until an answer has come it is empty, and hides
// nothing.
PerRun<std::set<std::string>> emptyPresets;  // their names

// `picture` comes without its ending: "nursery" becomes "filter/preset/nursery.png".
Preset Theme(const char* name, const char* caption, const std::string& picture, Preset filters) {
    filters.name = name, filters.caption = caption, filters.picture = "filter/preset/" + picture + ".png";
    return filters;
}

// Unlike in Theme, `picture` brings its ending: "gym.png" becomes
// "RoomBuilder/add_new_room/photo_gym.png".
Preset Kind(const char* name, const char* caption, const std::string& picture, Preset filters) {
    filters.name = name, filters.caption = caption, filters.picture = "RoomBuilder/add_new_room/photo_" + picture;
    return filters;
}

bool CheckPresetVisible(std::string_view name, std::string_view roomType) {
    if (Settings::App() == Settings::AppType::All && HomeAppScreen::IsCurrent()) return true;
    // That preset chooses no kind of room: it was tapped among those for bedrooms, and these stay.
    const std::string filtered = RoomBuilderState::Current().RoomTypeFilter(),
                      kind = filtered.empty() && wasGirlsBedroomsLast ? RoomTypes::Bedroom : filtered;
    // Outside that home screen a preset shows only under its own kind, and only for three kinds.
    // With kitchens filtered, ModernKitchens shows and LivingRooms doesn't; with bathrooms
    // filtered, even Bathrooms stays hidden.
    return kind == (name == kGirlsBedrooms ? RoomTypes::Bedroom : roomType) &&
           (kind == RoomTypes::Bedroom || kind == RoomTypes::Livingroom || kind == RoomTypes::Kitchen);
}

void ClearFlags(RoomFilterInfo& filter) {
    filter.SetUseRecentlyDesign(false);
    filter.SetShowOnlyFollowing(false);
    filter.SetShowOnlyPano(false);
}

void Reset() {
    RoomBuilderState& state = RoomBuilderState::Current();
    // Elsewhere this step is left out, as the row of presets depends on the chosen kind.
    if (HomeAppScreen::IsCurrent()) state.SetRoomType(RoomBuilderStorage::DefaultRoomTypeInfo());
    state.SetRoomSizeFilter(RoomBuilderState::DefaultState);
    RoomFilterInfo& filter = state.Filter();
    ClearFlags(filter);
    filter.SetFurniture({});
    filter.SetColors({});
    filter.SetWallColors({});
    filter.SetStyles({});
}

}  // namespace

std::span<const Preset> OnlineProjectPreset::All() {
    using T = RoomTypes;
    // Built at the first call and never destroyed, so spans and references into it stay valid. The
    // order is that of the buttons. Names must be unique, as empty presets are remembered by name.
    // The kitchen type of RecentDesign and OnlyFollowing only places them among the kitchen
    // presets; SetPreset doesn't apply it.
    static const auto& presets = *new std::vector<Preset>{
        Theme("RecentDesign", "#RecentDesign", "recently_design",
              {.roomType = T::Kitchen, .flag = Flag::RecentDesign, .customIcon = "filter/preset/clock2@2x.png"}),
        Theme("OnlyFollowing", "#MyFriends", "my_friends",
              {.roomType = T::Kitchen, .flag = Flag::OnlyFollowing, .customIcon = "filter/preset/friends@2x.png"}),
        Theme("PanoramaRender", "Panorama", "recently_design",
              {.flag = Flag::PanoramaRender, .customIcon = "filter/dialog/icon/360_icon@2x.png"}),
        Theme("MasterBedrooms", "#MasterBedrooms", "master_bedroom",
              {.roomType = T::Bedroom, .size = "medium", .furniture = {"DoubleBed"}}),
        Theme("ModernKitchens", "#ModernKitchens", "modern_kitchen",
              {.roomType = T::Kitchen, .styles = {RoomStyles::Contemporary}}),
        Theme("LivingRooms", "#LivingRooms", "living_room", {.roomType = T::Livingroom}),
        Theme("WhiteKitchens", "#WhiteKitchens", "white_kitchen", {.roomType = T::Kitchen, .colors = {White}}),
        Theme("ModernLivingRooms", "#ModernLivingRooms", "modern_living_room",
              {.roomType = T::Livingroom, .styles = {RoomStyles::Contemporary}}),
        Theme("TeenBedrooms", "#TeenBedrooms", "teen_bedroom",
              {.roomType = T::Bedroom, .furniture = {"TwinBed", "-Toys", "-Play Tents", "-Small furniture", "-Crib"}}),
        Theme("SmallKitchens", "#SmallKitchens", "small_kitchen", {.roomType = T::Kitchen, .size = "small"}),
        Theme(kGirlsBedrooms, "#GirlsBedrooms", "girls_bedroom",
              {.furniture = {"TwinBed", "-Small furniture", "-Crib"}, .colors = {Pink}}),
        Kind("OutdoorSpaces", "#RoomOutdoorMany", "outdoor.png", {.roomType = T::Outdoor}),
        Theme("GreyLivingRooms", "#GrayLivingRooms", "grey_living_room",
              {.roomType = T::Livingroom, .wallColors = {Gray}}),
        Theme("GrayKitchens", "#GrayKitchens", "grey_kitchen", {.roomType = T::Kitchen, .colors = {Gray}}),
        Theme("Nurseries", "#Nurseries", "nursery", {.furniture = {"Crib", "-DoubleBed"}}),
        Kind("HomeCinema", "#RoomHomeCinemaMany", "hometheatre.png", {.roomType = T::HomeCinema}),
        Kind("Cafes", "#RoomCafeMany", "cafe.png", {.roomType = T::Cafe}),
        Kind("Bathrooms", "#RoomBathMany", "bathroom.png", {.roomType = T::Bathroom}),
        Kind("Closets", "#RoomClosetMany", "closet.png", {.roomType = T::Closet}),
        Kind("Kids", "#KidsRooms", "baby_and_kids.png",
             {.roomType = T::BabyAndKids, .furniture = {"-Crib", "Small furniture", "Toys"}}),
        Kind("Gym", "#RoomGymMany", "gym.png", {.roomType = T::Gym}),
        Kind("Laundries", "#RoomLaundryMany", "laundry.png", {.roomType = T::Laundry}),
        Kind("HomeOffices", "#RoomHomeOfficeMany", "home_office.png", {.roomType = T::HomeOffice}),
        Kind("Garages", "#RoomGarageMany", "garage.png", {.roomType = T::Garage}),
        Kind("Halls", "#RoomHallMany", "hall.png", {.roomType = T::Hall}),
        Kind("DiningRooms", "#RoomDiningMany", "dining_room.png", {.roomType = T::Dining}),
        Kind("Stores", "#RoomStoreMany", "store.png", {.roomType = T::Store})};
    return presets;
}

// Shared by Query and SetPreset, so that the search the server is asked about has the same
// contents as the filter a tap sets.
void OnlineProjectPreset::ApplyTo(RoomFilterInfo& filter) const {
    filter.SetFurniture(furniture);
    filter.SetColors(colors);
    filter.SetWallColors(wallColors);
    filter.SetStyles(styles);
}

std::string OnlineProjectPreset::Query() const {
    if (flag == Flag::PanoramaRender) return "pano=1";
    // The size name gives the index into the ranges of this kind of room, so each preset's size
    // must be a name that GetSizeFromString knows.
    const auto range = RoomBuilderStorage::GetRoomTypeInfo(roomType)
                           .GetRoomSizeRanges()[size_t(*RoomBuilderState::GetSizeFromString(size))];
    // A fresh filter, so that asking doesn't disturb the one the user has set.
    RoomFilterInfo filter;
    ApplyTo(filter);
    filter.SetAreaFrom(range.from);
    filter.SetAreaTo(range.to);
    return "roomType=" + UriEscaped(roomType) + filter.GetUrlParamsString();
}

// Newest and friends' designs are no collections: their lists say why they are empty.
Routine OnlineProjectPresetCommand::FindEmpty() {
    if (!ServerApi::HasBackend()) co_return;
    std::vector<std::string> names, searches;
    for (const Preset& preset : Preset::All()) {
        if (preset.flag != Preset::Flag::None && preset.flag != Preset::Flag::PanoramaRender) continue;
        // Both lists grow together: entry i of the answer belongs to names[i].
        names.push_back(preset.name);
        // The whole query is escaped again, because it travels as a single value: "pano=1" is sent
        // as "search=pano%3D1". Otherwise its own separators would split it.
        searches.push_back("search=" + UriEscaped(preset.Query()));
    }
    const auto request = WebRequest::Get(ServerApi::BackendUrl() + "/projects/filled?" + Join(searches, "&"));
    co_await request->Send();
    // A failed request gives a null value, which is no array, so the old set is cleared and every
    // preset counts as filled.
    const Json found = request->IsOk() ? ParseJson(request->Answer()) : Json();
    emptyPresets->clear();
    // The shorter length bounds the loop, should the answer have more or fewer entries. Only a
    // plain false hides a preset: of [true, false, null] just the second goes.
    for (size_t i = 0; found.is_array() && i < std::min(found.size(), names.size()); i++)
        if (found[i] == false) emptyPresets->insert(names[i]);
}

bool OnlineProjectPresetCommand::Visible() const {
    // A selected preset stays even when empty, or there would be no button to switch it off with.
    return CheckPresetVisible(preset_.name, preset_.roomType) && (isSelected_ || !emptyPresets->contains(preset_.name));
}

bool OnlineProjectPresetCommand::HasVisiblePreset() {
    // Goes by screen and kind of room alone; presets known to be empty still count.
    return std::ranges::any_of(Preset::All(),
                               [](const Preset& each) { return CheckPresetVisible(each.name, each.roomType); });
}

void OnlineProjectPresetCommand::Click() {
    // Switching off needs a reset, and so does a flagged preset, which sets nothing but its flag
    // and would otherwise mix with older filters. A plain preset overwrites those same settings
    // itself when switched on.
    if (isSelected_ || preset_.flag != Preset::Flag::None) Reset();
    isSelected_ = !isSelected_;
    if (isSelected_) SetPreset();
    // Comes last, so that the gallery loads with the finished filter.
    if (projectList_) projectList_->ResetGallery();
}

void OnlineProjectPresetCommand::SetPreset() const {
    RoomBuilderState& state = RoomBuilderState::Current();
    RoomFilterInfo& filter = state.Filter();
    // Flagged presets return here and leave the kind of room and wasGirlsBedroomsLast as they are.
    switch (preset_.flag) {
        case Preset::Flag::RecentDesign: return filter.SetUseRecentlyDesign(true);
        case Preset::Flag::OnlyFollowing: return filter.SetShowOnlyFollowing(true);
        case Preset::Flag::PanoramaRender: return filter.SetShowOnlyPano(true);
        case Preset::Flag::None: break;
    }
    // A flagged preset may have been on until now, and its flag would narrow this collection.
    ClearFlags(filter);
    // The kind goes before the size, since a size stands for a range within a kind.
    state.SetRoomTypeFilter(preset_.roomType);
    state.SetRoomSizeFilter(preset_.size, true);
    preset_.ApplyTo(filter);
    wasGirlsBedroomsLast = preset_.name == kGirlsBedrooms;
}

void OnlineProjectPresetCommand::CheckSelected(bool isInit) {
    const RoomBuilderState& state = RoomBuilderState::Current();
    const RoomFilterInfo& filter = state.Filter();
    using std::ranges::is_permutation;
    switch (preset_.flag) {
        case Preset::Flag::RecentDesign: isSelected_ = filter.UseRecentlyDesign(); break;
        case Preset::Flag::OnlyFollowing: isSelected_ = filter.ShowOnlyFollowing(); break;
        case Preset::Flag::PanoramaRender: isSelected_ = filter.ShowOnlyPano(); break;
        case Preset::Flag::None:
            // A plain preset can only lose its selection here, except at the start: filters that
            // come to match by hand don't light it. Lists are compared without regard to order, so
            // Pink, Gray equals Gray, Pink, but one extra entry breaks the match. Furniture that
            // isn't set counts as an empty list.
            isSelected_ = (isSelected_ || isInit) && state.RoomTypeFilter() == preset_.roomType &&
                          state.RoomSizeFilter() == preset_.size &&
                          is_permutation(filter.Furniture().value_or(std::vector<std::string>()), preset_.furniture) &&
                          is_permutation(filter.WallColors(), preset_.wallColors) &&
                          is_permutation(filter.Colors(), preset_.colors) &&
                          is_permutation(filter.Styles(), preset_.styles);
    }
}

}  // namespace app
