/*
 * Checks how values are written to XML and read back, and how much the readers forgive in foreign
 * or damaged text. Single values become attributes, while vectors, colours and plain structs
 * become child elements with an attribute for each component. Reading takes a default for what is
 * missing or unreadable, but vectors and colours have rules of their own, which the cases pin
 * down. The last tests cover texts that hold dates, vectors or paths, and the limits of the XML
 * parser.
 */
#include "document/core/SerializationHelper.h"

#include <gtest/gtest.h>

#include "document/core/XmlHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"

using namespace document;

namespace {

// The field names serve as attribute names, so PlanPoint{1, 2.5f} is written as X="1" Y="2.5".
struct PlanPoint {
    float X = 0, Y = 0;
    friend bool operator==(const PlanPoint&, const PlanPoint&) = default;
};

struct Node {
    explicit Node(const char* xml) { document.load_string(xml); }
    // The returned node is only a handle into document, so the Node must outlive it.
    operator pugi::xml_node() const { return document.document_element(); }
    pugi::xml_document document;
};

}  // namespace

TEST(SerializationHelper, FloatTexts) {
    // A value very near a whole number is written as that number: 2.99997 is off by 0.00003 and
    // becomes 3, but 2.9999, off by 0.0001, stays. Zero never carries a minus sign. 2.4f needs
    // only two digits, whereas the next float above it needs nine to be told apart.
    const std::pair<float, const char*> cases[] = {{2.99997f, "3"},     {2.9999f, "2.9999"},
                                                   {-0.00001f, "0"},    {-0.f, "0"},
                                                   {0.00007f, "7E-05"}, {2.5f, "2.5"},
                                                   {-1.25f, "-1.25"},   {1 / 3.f, "0.333333343"},
                                                   {2.4f, "2.4"},       {std::nextafter(2.4f, 3.f), "2.40000033"},
                                                   {1e6f, "1000000"},   {123456.5f, "123456.5"},
                                                   {3e9f, "3E+09"}};
    for (const auto& [value, text] : cases) EXPECT_EQ(SerializeFloat(value), text);
}

TEST(SerializationHelper, WritesEachKindInItsForm) {
    XmlWriter writer;
    writer.Begin("A");
    SerializeProperty(writer, "f", 1.5f);
    SerializeProperty(writer, "d", 0.1);
    SerializeProperty(writer, "i", -3);
    SerializeProperty(writer, "b", true);
    // The line break has to be escaped, because a parser would turn a raw one in an attribute into
    // a space. The character 0x01 is dropped, as XML 1.0 cannot hold it.
    SerializeProperty(writer, "t", "a \"<&>\"\n\x01é");
    // An absent optional writes nothing, while an empty string writes an empty attribute.
    SerializeProperty(writer, "none", std::optional<std::string>());
    SerializeProperty(writer, "empty", std::string());
    // With true as the last argument, an empty string, a zero and a false are left out. A zero
    // vector is written all the same.
    SerializeProperty(writer, "s1", std::string(), true);
    SerializeProperty(writer, "s2", 0, true);
    SerializeProperty(writer, "s3", false, true);
    SerializeProperty(writer, "v", Vec2(0), true);
    SerializeProperty(writer, "p", PlanPoint{1, 2.5f});
    SerializeProperty(writer, "c", std::optional(Color{1, 0, 0, 0.5f}));
    // The element already has children, so its start tag is closed and can take no more
    // attributes. The refused call leaves no trace in the result.
    EXPECT_THROW(writer.Attribute("late", "x"), std::logic_error);
    writer.End();
    EXPECT_EQ(writer.Result(),
              "<A f=\"1.5\" d=\"0.1\" i=\"-3\" b=\"True\" t=\"a &quot;&lt;&amp;&gt;&quot;&#10;é\" empty=\"\"><v "
              "x=\"0\" y=\"0\"/>"
              "<p X=\"1\" Y=\"2.5\"/><c r=\"1\" g=\"0\" b=\"0\" a=\"0.5\"/></A>");
}

TEST(SerializationHelper, ReadsWhatOtherClientsWriteAndNeverFails) {
    const Node node(
        R"(<A comma="1,5" groups="1,234.5" int=" 42 " float="3.0" big="99999999999" yes="TRUE" one="1" nan="NaN"
        behind="5-" text=" a " both="attribute"><text2> a </text2><both>child</both><v x="1,5" y="abc"/><w x="1" z="3"/>
        <c r="1"/><p X="2"/></A>)");
    // A lone comma is read as a decimal point, but "1,234.5" has both signs and gives the default.
    EXPECT_EQ(DeserializeProperty(node, "comma", 0.f), 1.5f);
    EXPECT_EQ(DeserializeProperty(node, "groups", 7.f), 7);
    // A minus sign may also follow the number.
    EXPECT_EQ(DeserializeProperty(node, "behind", 7.0), -5);
    EXPECT_TRUE(std::isnan(DeserializeProperty(node, "nan", 7.f)));
    EXPECT_EQ(DeserializeProperty(node, "int", 0), 42);
    // "3.0" is not read as an integer, and 99999999999 doesn't fit an int, so both give the
    // default; int64_t can hold the latter.
    EXPECT_EQ(DeserializeProperty(node, "float", 7), 7);
    EXPECT_EQ(DeserializeProperty(node, "big", 7), 7);
    EXPECT_EQ(DeserializeProperty(node, "big", int64_t(7)), 99999999999);
    EXPECT_TRUE(DeserializeProperty(node, "yes", false));
    EXPECT_TRUE(DeserializeProperty(node, "one", true));
    // Text from an attribute keeps its spaces, text from a child element is trimmed, and the
    // attribute wins where both exist.
    EXPECT_EQ(DeserializeProperty(node, "text", ""), " a ");
    EXPECT_EQ(DeserializeProperty(node, "text2", ""), "a");
    EXPECT_EQ(DeserializeProperty(node, "both", ""), "attribute");
    EXPECT_EQ(DeserializeProperty(node, "missing", std::optional<std::string>()), std::nullopt);
    // Vectors differ from single floats: the comma is skipped, so "1,5" gives 15, and the
    // unreadable y gives 0 instead of the default 9.
    EXPECT_EQ(DeserializeProperty(node, "v", Vec2(9)), Vec2(15, 0));
    // An empty name reads the components from the node itself.
    EXPECT_EQ(DeserializeProperty(pugi::xml_node(node).child("v"), "", Vec2(9)), Vec2(15, 0));
    // A missing Vec2 becomes zero whatever the default, whereas a missing Vec3 keeps its default.
    EXPECT_EQ(DeserializeProperty(node, "missing", Vec2(9)), Vec2(0));
    EXPECT_EQ(DeserializeProperty(node, "w", Vec3(9)), Vec3(1, 0, 3));
    EXPECT_EQ(DeserializeProperty(node, "missing", Vec3(9)), Vec3(9));
    // Channels that are not given become 0, alpha included, so this red is fully transparent. Only
    // the optional form can tell a missing colour from a black transparent one.
    EXPECT_EQ(DeserializeProperty(node, "c", Color()), (Color{1, 0, 0, 0}));
    EXPECT_EQ(DeserializeProperty(node, "missing", Color()), (Color{0, 0, 0, 0}));
    EXPECT_EQ(DeserializeProperty(node, "missing", std::optional<Color>()), std::nullopt);
    EXPECT_EQ(DeserializeProperty(node, "p", PlanPoint{}), (PlanPoint{2, 0}));
    EXPECT_EQ(DeserializeProperty(pugi::xml_node(), "x", 3.f), 3);
}

TEST(SerializationHelper, TextsThatHoldValues) {
    // The numbers are hundredths: 150 gives 1.5 and 80 gives 0.8.
    EXPECT_EQ(StringToVector2("150,80"), Vec2(1.5f, 0.8f));
    EXPECT_EQ(StringToVector2("a,1"), std::nullopt);
    EXPECT_EQ(StringToDate("2020-01-01"), Clock::Join({2020, 1, 1}));
    // Month and day need two digits each, and the day has to exist in the calendar.
    for (const char* wrong : {"2020-1-1", "2020-02-30", "2020/01/01", "2020-13-01", ""})
        EXPECT_FALSE(StringToDate(wrong)) << wrong;
    // What follows the last marker is returned; without a marker, the part after Assets/Resources/
    // is.
    EXPECT_EQ(GetRelativePath("/Thumbnail/", "a\\Thumbnail\\b/Thumbnail/t.png"), "t.png");
    EXPECT_EQ(GetRelativePath("/Thumbnail/", "Assets/Resources/a/t.png"), "a/t.png");
}

TEST(XmlHelper, ReadsAttributesLeniently) {
    pugi::xml_document document;
    const auto node =
        XmlHelper::Parse(document,
                         " \uFEFF<?xml version='1.0'?><!DOCTYPE a [<!ENTITY x SYSTEM 'file:///etc/passwd'>]>\n"
                         "<a n=' 5 ' x='&x;'/>",
                         "test");
    // The entity declared in the DOCTYPE is not expanded, so the reference stays as plain text and
    // no file is read.
    EXPECT_EQ(XmlHelper::GetAttribute(node, "x"), "&x;");
    EXPECT_EQ(XmlHelper::GetAttribute(node, "missing"), std::nullopt);
    XmlHelper::SetAttribute(node, "n", "6");
    EXPECT_EQ(XmlHelper::GetAttribute(node, "n"), "6");
    EXPECT_EQ(XmlHelper::CleanXmlText(" \uFEFF<a/> "), "<a/>");
}

TEST(XmlHelper, RefusesNestingThatWouldExhaustTheStack) {
    const auto nested = [](int depth) {
        std::string text;
        for (int i = 0; i < depth; ++i) text += "<a>";
        for (int i = 0; i < depth; ++i) text += "</a>";
        return text;
    };
    pugi::xml_document document;
    LogCapture log;
    EXPECT_TRUE(XmlHelper::Parse(document, nested(100), "test"));
    // The depth has to be checked before anything recurses through the elements; a refusal gives a
    // null node and a logged message.
    EXPECT_FALSE(XmlHelper::Parse(document, nested(100'000), "test"));
    EXPECT_TRUE(log.Contains("nested too deeply"));
}
