/*
 * Holds the translation tables against English, the package and the source code, so that a missing
 * or misused key fails a test. Load parses one table out of the resources, and NamesInThePackage
 * gathers captions from the package and the hand-written XML files. The tests then look such keys
 * up in each listed table, or compare texts found in templates and sources with one table. Where
 * many keys may be lacking, they are joined into one message per table, so a single run names them
 * all.
 */
#include <set>

#include <gtest/gtest.h>

#include "document/core/TranslationModel.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Log.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

using namespace document;
using namespace engine;

namespace {

// A file that can't be read becomes an empty text, which fails the parse expectation. The test
// goes on with a table built from a null node.
TranslationTable Load(const std::string& path) {
    pugi::xml_document document;
    EXPECT_TRUE(document.load_string(Resources::Read(path).value_or("").c_str())) << path;
    return TranslationTable(document.child("Translations"), path);
}

// Being a set, the result lets a translation reorder or repeat placeholders: "{1} of {0}" and
// "{0}, {1}, {0}" both give {0} and {1}. Just one digit may stand between the braces, so "{10}" is
// not found.
std::set<std::string> Placeholders(const std::string& text) {
    std::set<std::string> found;
    for (const auto& match : Regex("\\{\\d\\}").FindAll(text)) found.insert(match.Group(0));
    return found;
}

// The keys by which the package's items, their looks and parts, its finishes and its categories are shown.
std::set<std::string> NamesInThePackage() {
    std::set<std::string> names;
    // The XPath must select attributes, since the value is taken from found.attribute(). The
    // prefix becomes part of the key, so a part's caption is looked up as "Part/" followed by the
    // caption.
    const auto collect = [&](const Path& file, const char* attributes, const std::string& prefix = "") {
        pugi::xml_document document;
        EXPECT_TRUE(document.load_file(file.c_str())) << file;
        for (const auto& found : document.select_nodes(attributes)) names.insert(prefix + found.attribute().value());
    };
    for (const char* folder : {"Models", "Textures"})
        for (const Path& file : ListFiles(Resources::ProgramAssets() / "Package" / folder, true)) {
            if (file.extension() != ".xml") continue;
            collect(file, "//Item/@Caption");
            collect(file, "//Variations/@Caption", "Part/");
        }
    const Path written = Resources::HandWrittenFolder();
    // A category's name counts as a key only where it has no title.
    collect(written / "Catalog.xml", "//Category/@title | //Category[not(@title)]/@name");
    collect(written / "Config.xml", "//Filter/Item/@caption");
    collect(written / "Gui/Icons2/RoomBuilder/roombuilder.xml", "//Furniture/@title");
    std::erase_if(names, [](const std::string& name) { return name.starts_with("RAL "); });  // numbers of paints
    return names;
}

}  // namespace

TEST(Languages, TablesHaveNoDoubledNamesNorEmptyTexts) {
    const TranslationTable english = Load("Langs/en");
    for (const std::string& path : Resources::List("Langs", Resources::Kind::Text)) {
        // The capture has to exist before Load, so that whatever is logged while the table is
        // built fails the test.
        const LogCapture log;
        const TranslationTable table = Load(path);
        for (const auto& line : log.Lines()) ADD_FAILURE() << line.text;
        for (const auto& [key, text] : table.Entries()) {
            const std::string* original = english.Find(key);
            EXPECT_TRUE(original) << path << " has " << key << ", which English lacks";
            if (original) EXPECT_EQ(Placeholders(text), Placeholders(*original)) << path << " " << key;
        }
    }
}

TEST(Languages, EveryTableHasAllThatIsMetOutsideDebugMode) {
    const std::string english = Resources::Read("Langs/en").value();
    // Keys after this marker may be absent from the other tables. If the marker vanished, find
    // would return npos, substr would keep the whole file and those keys would be demanded too.
    const std::string met = english.substr(0, english.find("in debug mode only"));
    const auto keys = Regex("<Key name=\"([^\"]+)\"").FindAll(met);
    // Without a lower bound, a pattern that no longer matched would leave no keys, and the loop
    // below would pass without checking anything.
    ASSERT_GT(keys.size(), 800u);
    for (const std::string& path : Resources::List("Langs", Resources::Kind::Text)) {
        const TranslationTable table = Load(path);
        std::string lacking;
        for (const auto& key : keys)
            if (!table.Find(key.Group(1))) lacking += " " + key.Group(1);
        EXPECT_EQ(lacking, "") << path;
    }
}

TEST(Languages, EveryTableHasEveryNameOfThePackage) {
    const std::set<std::string> names = NamesInThePackage();
    ASSERT_GT(names.size(), 700u);
    for (const std::string& path : Resources::List("Langs", Resources::Kind::Text)) {
        const TranslationTable table = Load(path);
        std::string lacking;
        for (const std::string& name : names)
            if (!table.Find(name)) lacking += " '" + name + "'";
        EXPECT_EQ(lacking, "") << path;
    }
}

// A caption may be translated again on its way to a tile: a Swedish "Lock" (a lid) must not become a padlock.
TEST(Languages, NoTranslatedNameIsTheKeyOfSomethingElse) {
    const std::set<std::string> names = NamesInThePackage();
    for (const std::string& path : Resources::List("Langs", Resources::Kind::Text)) {
        const TranslationTable table = Load(path);
        // A text that is also a key does no harm if it translates to itself, as a second
        // translation then changes nothing.
        for (const auto& [key, text] : table.Entries())
            if (const std::string* again = table.Find(text); again && names.contains(key))
                EXPECT_EQ(*again, text) << path << " " << key;
    }
}

// A template translates only the keys that begin with "#"; code sets the others.
TEST(Languages, NoTemplateShowsAPlainKey) {
    const TranslationTable translated = Load("Langs/de");
    const Regex plain("label\\.text=\"([^#\"][^\"]*)\"");
    for (const Path& path : ListFiles(Resources::HandWrittenFolder() / "templates", true)) {
        if (Contains(path.string(), "/samples/") || Contains(path.string(), "/ImportDialogue/"))
            continue;  // debug mode
        // A named variable keeps the file's text alive while its matches are walked; a temporary
        // inside the range expression would not be sure to last.
        for (const std::string source = ReadFile(path).value_or(""); const auto& match : plain.FindAll(source))
            EXPECT_FALSE(translated.Find(match.Group(1))) << path.filename() << " shows " << match.Group(1);
    }
}

// A colour such as "#FF8800" is no key, nor is a beginning that code completes ("#RoomShape" + name).
TEST(Languages, EnglishHasEveryTextThatTheCodeNames) {
    const TranslationTable english = Load("Langs/en");
    // The lookbehind skips a literal that opens a Concat call and the lookahead one followed by
    // "+", as both are mere beginnings. "#FF8800" does fit this pattern and is dropped by the
    // second one, whereas "#008800" never gets that far, because a letter must follow the "#".
    const Regex literal("(?<!Concat\\()\"(#[A-Za-z]\\w+)\"(?! *\\+)"), color("^#([0-9A-Fa-f]{6}|[0-9A-Fa-f]{8})$");
    for (const Path& path : ListFiles(SOURCE_FOLDER, true))
        for (const std::string source = ReadFile(path).value_or(""); const auto& match : literal.FindAll(source))
            if (const std::string key = match.Group(1); !color.Matches(key))
                EXPECT_TRUE(english.Find(key)) << path.filename() << " names " << key;
}

TEST(Languages, EveryTableNamesEveryKindOfRoom) {
    ASSERT_FALSE(RoomBuilderStorage::RoomTypesInfo().empty());
    for (const std::string& path : Resources::List("Langs", Resources::Kind::Text)) {
        const TranslationTable table = Load(path);
        // For a translationKey K, the table needs K, KMany, KManyMy and KAdd.
        for (const RoomTypeInfo& type : RoomBuilderStorage::RoomTypesInfo())
            for (const char* form : {"", "Many", "ManyMy", "Add"})
                EXPECT_TRUE(table.Find(type.translationKey + form)) << path << " " << type.translationKey << form;
    }
}
