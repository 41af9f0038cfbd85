// The packaged catalog as people meet it in other languages.

#include <gtest/gtest.h>

#include <set>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureFacts.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/I18n.h"
#include "engine/base/Regex.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

// Loads the handwritten files and the package as they are and lets each test pick its language.
// Found searches in that language but answers with default captions, so the expectations can be
// written in English throughout.
class TranslatedCatalog : public testing::Test {
protected:
    TranslatedCatalog() {
        Resources::UnmountAll();
        Resources::Mount(Resources::HandWrittenFolder());
        Resources::Mount(Resources::ProgramAssets() / "Package");
        FurnitureCatalog::Reload();
    }
    ~TranslatedCatalog() override {
        // Each test here changes the language and leaves it so; this puts English back for those
        // that follow.
        I18n::SetLanguageCodeUI("en");
        Resources::UnmountAll();
        FurnitureCatalog::Reload();
    }

    // The English names of the items that a search shows, each once.
    static std::vector<std::string> Found(const std::string& typed) {
        const auto request = Make<SearchInfo>();
        request->searchKeywords = GetWords(ToLower(typed));
        std::vector<std::string> names;
        // Goes through all results and not just the first few. A step may come without a value and
        // is then passed over. An item with several variations turns up more than once, so its
        // name is added only if it is not there yet, which keeps the order of the results.
        for (auto results = FurnitureCatalog::SearchFurnitureVariations(request); results.Next();)
            if (results.Value() && std::ranges::count(names, results.Value()->item->DefaultCaption()) == 0)
                names.push_back(results.Value()->item->DefaultCaption());
        return names;
    }

    static Ref<FurnitureVariationInfo> Variation(const std::string& id) {
        // Takes the item's first variation; at throws if it has none.
        return FurnitureCatalog::GetFurnitureById(id)->GetVariations().at(0);
    }
};

TEST_F(TranslatedCatalog, ItemsAreFoundByTheirNamesAndByEverydayWords) {
    // The item named third may stand anywhere in the results, while the first result must contain
    // the fourth text in any case. So "Klo" must bring the wall-hung toilet somewhere and some
    // toilet first.
    const struct {
        const char *language, *typed, *among, *firstIsA;
    } cases[] = {{"de", "Stuhl", "Dining chair", "chair"},
                 {"de", "Stühle", "Rocking chair", "chair"},
                 {"de", "Etagenbett", "Bunk bed", "Bunk"},
                 {"de", "Klo", "Wall-hung toilet", "toilet"},
                 {"de", "chair", "Dining chair", "chair"},
                 {"ru", "Стул", "Dining chair", "chair"},
                 {"ru", "ковер", "Jute rug", "rug"},
                 {"ja", "椅子", "Dining chair", "chair"},
                 {"ja", "鏡", "Floor mirror", "mirror"},
                 {"ja", "木馬", "Rocking horse", "horse"},
                 {"th", "เก้าอี้", "Dining chair", "chair"},
                 {"ar", "كرسي", "Dining chair", "chair"},
                 {"ar", "حصان هزاز", "Rocking horse", "horse"},
                 {"ar", "زيتون", "Olive tree", "Olive"},
                 // A pet's bed is called one, too.
                 {"he", "מיטה", "Pet bed", "Double bed"}};
    for (const auto& [language, typed, among, firstIsA] : cases) {
        I18n::SetLanguageCodeUI(language);
        const auto found = Found(typed);
        // Fatal, since the first result is read below; it also ends the test, so later cases are
        // not tried.
        ASSERT_FALSE(found.empty()) << typed;
        EXPECT_TRUE(std::ranges::count(found, among)) << typed << ": " << Join(found, ", ");
        EXPECT_TRUE(ContainsIgnoringCase(found[0], firstIsA)) << typed << ": " << Join(found, ", ");
    }
}

TEST_F(TranslatedCatalog, AShortWordOfAnotherScriptIsNoTypo) {
    I18n::SetLanguageCodeUI("ja");
    // 帽子, a hat, differs from 椅子, a chair, in one of two characters, and a single character is one
    // change away from any other. Allowing a slip in words this short would bring up chairs for
    // hats, so nothing at all may be found.
    for (const char* typed : {"猿", "帽子"}) EXPECT_EQ(Join(Found(typed), ", "), "") << typed;
}

TEST_F(TranslatedCatalog, NoTileKeepsAnEnglishWord) {
    I18n::SetLanguageCodeUI("ru");
    // The names in the lookahead may stay in Latin letters. The word boundary before it matters:
    // without it the search would move on one letter and find "allentuna". Only the beginning of a
    // word is compared, so longer words starting with such a name pass as well.
    const Regex english("\\b(?!Vallentuna|Murum|Bodbyn|Flipstad|Carrara)[A-Za-z]+");
    std::set<std::string> left;
    const auto items = FurnitureCatalog::GetFurniture(std::vector<std::string>(), false);
    // Without this an empty catalog would pass, as there would be no text to look at.
    ASSERT_GT(items.size(), 200u);
    for (const auto& item : items)
        for (const auto& variation : item->GetVariations()) {
            std::vector texts{variation->GetBriefText(true).ToString(true),
                              variation->GetBriefText(false).ToString(true)};
            // The color caption is checked only where there is more than one variation to choose
            // from.
            if (item->GetVariations().size() > 1)
                texts.push_back(FurnitureFacts::GetColorCaption(*variation, "Default"));
            for (const std::string& text : texts)
                if (english.Matches(text)) left.insert(text);
        }
    // Comparing with an empty set, instead of asking whether it is empty, makes a failure print
    // the texts that were left, each once.
    EXPECT_EQ(left, std::set<std::string>());
}

TEST_F(TranslatedCatalog, ANameThatIsTheSameInEnglishStaysSingular) {
    I18n::SetLanguageCodeUI("de");
    std::set<std::string> titles;
    for (const auto& item : FurnitureCatalog::GetFurniture({"Vase"}, false))
        titles.insert(item->GetVariations().at(0)->GetBriefText(true).title);
    // Asks for one such title among the vases, not that all have it; other vases may be called
    // something else.
    EXPECT_TRUE(titles.contains("Vase"));
}

TEST_F(TranslatedCatalog, WhatPeopleCallTheirOwnModelsStays) {
    I18n::SetLanguageCodeUI("de");
    const auto item = Make<FurnitureInfo>();
    const auto model = Make<FurnitureVariationInfo>(item);
    // Ties the two together by hand, as neither comes from the catalog.
    item->SetDefaultVariation(model);
    // Both names are ordinary catalog words that have a translation. Without the tag UserAsset the
    // title must differ from the name; with it the name must come through unchanged, even though
    // the tag Storage is still there.
    for (const char* name : {"Storage", "Table"}) {
        model->caption = name;
        item->SetTags({"Storage"});
        EXPECT_NE(model->GetBriefText(true).title, name);
        item->SetTags({"Storage", "UserAsset"});
        EXPECT_EQ(model->GetBriefText(true).title, name);
    }
}

TEST_F(TranslatedCatalog, ArabicNamesAreJoinedFromTheRight) {
    I18n::SetLanguageCodeUI("ar");
    const BriefText armchair = Variation("Models/armchairs/721/721")->GetBriefText(true);
    // The expected phrase is put through Drawn as a whole, with the armchair first and its color,
    // mustard, after it. The two are joined by a space here, not by a comma.
    EXPECT_EQ(armchair.ToString(true), I18n::Drawn("كرسي بذراعين خردلي"));
}

}  // namespace
