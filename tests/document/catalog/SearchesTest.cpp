// What people type into the catalog's search, and what they then want to see.

#include <gtest/gtest.h>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/I18n.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

// One search: the interface language it is made in, the words as typed, and what would satisfy it.
struct Case {
    const char *language, *typed;
    // Tags or names of items, separated by '|': one of them is what was meant.
    const char* wanted;
};

// Slips such as "coffe", "crooked" spacing as in "bunkbed" and missing accents as in
// "refrigerateur" are meant to stay as they are. The table has 79 searches, and its length sets
// how many may fail, so adding rows moves that limit.
constexpr Case kSearches[] = {
    {"en", "table with a drawer", "Nightstand|Desk"},
    {"en", "children's bed", "KidsBed"},
    {"en", "tv stand", "TV stand"},
    {"en", "shoe cabinet", "Shoe cabinet"},
    {"en", "coffe table", "CoffeeTable"},
    {"en", "l shaped sofa", "CornerSofa"},
    {"en", "bedside lamp", "TableLamp"},
    {"en", "fridge freezer", "Fridge"},
    {"en", "mirror for the hall", "Mirror"},
    {"en", "bunkbed", "Bunk bed"},
    {"en", "office chair", "OfficeChair"},
    {"en", "round dining table", "Round dining table"},
    {"en", "white wardrobe", "Wardrobe"},
    {"en", "wardrobe with sliding doors", "Sliding wardrobe"},
    {"de", "Stuhl mit Lehne", "Chair"},
    {"de", "Schreibtischstuhl", "OfficeChair"},
    {"de", "Schuhschrank", "Shoe cabinet"},
    {"de", "kleiner Tisch", "SideTable|CoffeeTable"},
    {"de", "Lampe für das Schlafzimmer", "Lamp"},
    {"de", "Waschmaschiene", "Washing machine"},
    {"de", "Ecksofa", "CornerSofa"},
    {"de", "Bett 160x200", "DoubleBed"},
    {"de", "Kommode mit Schubladen", "Chest"},
    {"de", "Nachttisch", "Nightstand"},
    {"fr", "canapé d'angle", "CornerSofa"},
    {"fr", "table basse", "CoffeeTable"},
    {"fr", "lit d'enfant", "KidsBed"},
    {"fr", "meuble tv", "TvUnit"},
    {"fr", "chaise de bureau", "OfficeChair"},
    {"fr", "machine a laver", "Washing machine"},
    {"fr", "refrigerateur", "Fridge"},
    {"fr", "lampe à poser", "TableLamp"},
    {"es", "mesa de centro", "CoffeeTable"},
    {"es", "sofá cama", "Sofa bed"},
    {"es", "silla de oficina", "OfficeChair"},
    {"es", "lampara de pie", "FloorLamp"},
    {"es", "cama de matrimonio", "DoubleBed"},
    {"es", "espejo de baño", "Bathroom mirror"},
    {"es", "labadora", "Washing machine"},
    {"it", "tavolo da pranzo", "DiningTable"},
    {"it", "divano letto", "Sofa bed"},
    {"it", "letto a castello", "Bunk bed"},
    {"it", "lampada da terra", "FloorLamp"},
    {"it", "tapeto", "Carpet"},
    {"it", "armadio a due ante", "Wardrobe"},
    {"nl", "bank", "Sofa"},
    {"nl", "bureaustoel", "OfficeChair"},
    {"nl", "kast met deuren", "Wardrobe|Cabinet"},
    {"nl", "eettafel", "DiningTable"},
    {"nl", "stoel voor de tuin", "Garden chair"},
    {"ru", "журнальный столик", "CoffeeTable"},
    {"ru", "кровать для ребенка", "KidsBed"},
    {"ru", "шкаф купе", "Sliding wardrobe"},
    {"ru", "холодильник", "Fridge"},
    {"ru", "крессло", "Armchair"},
    {"ja", "ソファ", "Sofa"},
    {"ja", "冷蔵庫", "Fridge"},
    {"ja", "ダイニング テーブル", "DiningTable"},
    {"ja", "テレビ台", "TvUnit"},
    {"ja", "子供用ベッド", "KidsBed"},
    // Only begun.
    {"en", "sof", "Sofa"},
    {"en", "cha", "Chair"},
    {"en", "war", "Wardrobe"},
    {"en", "din tab", "DiningTable"},
    {"de", "sch", "Wardrobe|Desk|Chest"},
    // Sold among the curtains, and yet none.
    {"en", "blinds", "Blind"},
    // What stands behind "with" counts least.
    {"en", "bed with storage", "Bed"},
    {"en", "gaming chair", "OfficeChair"},
    {"de", "Spühlmaschine", "Dishwasher|KitchenAppliance"},
    {"de", "Schlafcouch", "SofaBed"},
    {"fr", "table de nuit", "Nightstand"},
    {"es", "mesa de café", "CoffeeTable"},
    {"it", "divano ad angolo", "CornerSofa"},
    {"pt", "máquina de lavar louça", "Dishwasher|KitchenAppliance"},
    {"pl", "krzesło kuchenne", "Chair"},
    {"ru", "кухонный стол", "DiningTable"},
    {"ar", "طاولة مستديرة", "Round dining table|Round coffee table|Side table|Bistro table"},
    // Made of two words without a gap.
    {"zh-hans", "圆桌", "Round dining table|Round coffee table|Side table|Bistro table"},
    {"th", "เก้าอี้ครัว", "Chair"},
};

// Mounts the handwritten files and the package together and searches them. Found gives the first
// four tiles for some typed words, and IsWanted judges one of them against a Case.
class Searches : public testing::Test {
protected:
    Searches() {
        Resources::UnmountAll();
        Resources::Mount(Resources::HandWrittenFolder());
        Resources::Mount(Resources::ProgramAssets() / "Package");
        // Pins the room, so that no search depends on what an earlier test was looking at.
        CatalogServices::Instance().viewedRoom.Set([] { return CatalogServices::ViewedRoom{.type = "livingroom"}; });
        FurnitureCatalog::Reload();
    }
    ~Searches() override {
        // The tests switch the language for each search, and it would otherwise stay on the last
        // one used.
        I18n::SetLanguageCodeUI("en");
        CatalogServices::Instance().viewedRoom.Reset();
        Resources::UnmountAll();
        FurnitureCatalog::Reload();
    }

    // The first tiles of the results.
    static FurnitureCatalog::Variations Found(const std::string& typed) {
        // The words are put in lower case and split before the search gets them, so capitals in a
        // Case make no difference.
        const auto request = Make<SearchInfo>();
        request->searchKeywords = GetWords(ToLower(typed));
        FurnitureCatalog::Variations first;
        auto pages = FurnitureCatalog::SearchFurnitureVariationsPaged(request);
        // Fetches pages only until there are four tiles; the size is asked first, so no further
        // page is begun once they are there. A page without a value adds nothing and the loop goes
        // on to the next, and fewer than four tiles come back when the pages run out.
        while (first.size() < 4 && pages.Next())
            for (const auto& variation : pages.Value().value_or(FurnitureCatalog::Variations()))
                if (first.size() < 4) first.push_back(variation);
        return first;
    }

    // True if one of the names equals a tag or the item's default caption in full. Case counts:
    // "Sofa bed" is a caption and "SofaBed" a tag, and neither stands for the other.
    static bool IsWanted(const FurnitureInfo& item, const std::string& wanted) {
        for (const std::string& name : Split(wanted, "|"))
            if (std::ranges::count(item.Tags(), name) > 0 || item.DefaultCaption() == name) return true;
        return false;
    }
};

// Its letters stand together in the midst of "refrigerator".
TEST_F(Searches, TakeASlipWithinALongerWordForOne) {
    // Stricter than the table below: here the very first tile has to be right, not one of four.
    // The check for emptiness must be fatal, because the first element is used next.
    const auto found = Found("frige");
    ASSERT_FALSE(found.empty());
    EXPECT_TRUE(IsWanted(*found[0]->item, "Fridge"));
}

TEST_F(Searches, ShowWhatIsMeantAmongTheFirstFour) {
    int count = 0;
    // Collects a line for each failed search with the names it showed instead, so that one failure
    // message tells about all of them.
    std::string missed;
    for (const auto& [language, typed, wanted] : kSearches) {
        // Has to come before Found, since the same words are searched differently from one
        // language to the next.
        I18n::SetLanguageCodeUI(language);
        std::vector<std::string> names;
        bool isFound = false;
        for (const auto& variation : Found(typed)) {
            names.push_back(variation->item->DefaultCaption());
            // One fitting tile is enough, wherever it stands among the four; the loop goes on all
            // the same to gather the names.
            isFound |= IsWanted(*variation->item, wanted);
        }
        count += isFound;
        if (!isFound) missed += Concat("\n", language, " ", typed, ": ", Join(names, ", "));
    }
    // Multiplies before it divides, for 95 / 100 alone would be 0 in whole numbers. With 79
    // searches that is 7505 / 100, rounded down to 75, so four may miss. Raising the share or
    // shortening the table changes that number.
    EXPECT_GE(count, int(std::size(kSearches) * 95 / 100)) << missed;
}

}  // namespace
