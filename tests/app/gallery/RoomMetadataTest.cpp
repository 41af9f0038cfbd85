// The rules by which a room's metadata are told. What they make of whole rooms shows in the presets' test.

#include "app/editor/export/RoomMetadata.h"

#include <gtest/gtest.h>

#include "document/model/MaterialData.h"

namespace app {
namespace {

using enum RoomColors;
using List = std::vector<RoomColors>;

// Spells the counts out as single votes: {{Light, 2}, {Red, 1}} gives Light, Light, Red.
List Votes(std::initializer_list<std::pair<RoomColors, size_t>> counts) {
    List votes;
    for (const auto& [color, count] : counts) votes.insert(votes.end(), count, color);
    return votes;
}

TEST(RoomMetadata, LightnessMustOutweighAndAFamilyNeedsAFifth) {
    EXPECT_EQ(RoomMetadata::FilterLightDarkColors({Light, Gray, Light, Gray}), (List{Light, Gray}));
    // Two Light against two Dark: neither outweighs the other, so both go.
    EXPECT_EQ(RoomMetadata::FilterLightDarkColors({Light, Red, Light, Dark, Dark}), List{Red});
    // Five Light against four Dark isn't enough and both go. Blue has 2 of the 11 votes that are
    // neither, less than a fifth.
    EXPECT_EQ(RoomMetadata::ElectColors(Votes({{Light, 5}, {Dark, 4}, {Gray, 9}, {Blue, 2}})), List{Gray});
    // Four Dark against three Light is enough. Blue now has 2 of 10, just a fifth, and stays.
    EXPECT_EQ(RoomMetadata::ElectColors(Votes({{Gray, 8}, {Light, 3}, {Dark, 4}, {Blue, 2}})),
              (List{Dark, Gray, Blue}));
}

TEST(RoomMetadata, AFloorIsOfItsCollectionElseOfItsNearestFolder) {
    const auto typeOf = [](const char* collection, const char* picture) {
        const auto finish = Make<MaterialData>(picture, 100, 100);
        finish->collection = collection;
        return RoomMetadata::GetMaterialType(*finish);
    };
    EXPECT_EQ(typeOf("wood", "Textures/floor/tile/a.jpg"), RoomMaterialTypes::Wood);
    // The collection "a" names no material, so the folder closest to the picture decides: marble
    // before stone.
    EXPECT_EQ(typeOf("a", "Textures/floor/stone/marble/a.jpg"), RoomMaterialTypes::Marble);
    EXPECT_EQ(typeOf("Oak wood", "[custom]a.jpg"), std::nullopt);
}

}  // namespace
}  // namespace app
