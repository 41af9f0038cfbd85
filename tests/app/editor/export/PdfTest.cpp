/*
 * Exports items to PDF and reads the result with outside programs, so that it isn't judged by the
 * code that wrote it. Pdf::Item makes an item that counts how often its pictures are asked for,
 * and Export clicks the command and waits until its progress is gone. The clock stands still, so
 * the name of the file is known beforehand, and a second export within a test gets another name
 * unless the first file is deleted.
 */
#include "app/editor/export/ExportingEditor.h"
#include "app/editor/export/pages/ExportCommands.h"
#include "app/editor/export/pages/PdfDocument.h"
#include "app/ui/popups/Dialog.h"
#include "engine/base/Regex.h"
#include "engine/resources/Pictures.h"

namespace app::test {
namespace {

// 14:07:09 on 5 March 2024, with the hour counted to twelve: 14 becomes 02.
constexpr char kFile[] = "export_02-07-09_05-03-24.pdf";

class Pdf : public ExportingEditor {
protected:
    Pdf() { OpenPlan(); }
    ~Pdf() override { I18n::SetLanguageCodeUI("en"); }

    // The count rises when the pictures are asked for, not when the item is made. That shows below
    // whether an export still goes on.
    Ref<ExportItem> Item(const std::string& room, const std::string& title, std::vector<Ref<Texture>> pictures) {
        return Make<ExportItem>(title, room, title, int(pictures.size()),
                                [this, pictures] { return drawn++, pictures; });
    }
    // Returns when the progress bar has gone, whether the export succeeded or not. The half second
    // leaves time for a dialog to appear.
    void Export(std::vector<Ref<ExportItem>> items) {
        Make<ExportPdf>(std::move(items))->Click();
        ASSERT_TRUE(driver.WaitFor([&] { return !driver.Find("Track"); }));
        driver.Seconds(.5f);
    }

    int drawn = 0;
};

TEST_F(Pdf, EachPictureHasAPageUnderItsHeading) {
    const auto wide = Plain({0, 0, 1, 1}, 200, 100);
    // The quarter with x below 100 and y from 50 is transparent. It must be white on the page,
    // which the point (53, 480) checks.
    for (int y = 50; y < 100; y++)
        for (int x = 0; x < 100; x++) wide->SetPixel(x, y, {0, 0, 0, 0});
    wide->hasAlpha = true;
    // An item without pictures gets no page. A number is added only where an item has several
    // pictures.
    Export({Item("", "Plan", {wide}), Item("", "Photos", {}), Item("Hall", "Walls", {Plain({}), Plain({})})});
    ASSERT_EQ(NamesIn(Exports()), Names{kFile});
    EXPECT_EQ(HeadingsOf(Exports() / kFile), (Names{"Plan", "Hall: Walls 1", "Hall: Walls 2"}));
    EXPECT_EQ(native.calls, Names{"OpenFolder " + Exports().string()});

    // A point is a pixel. The picture is 742 x 371 from (50, 112).
    OutputOf({"pdftoppm", "-png", "-r", "72", "-singlefile", Exports() / kFile, folder / "page"});
    const auto page = TextureUtils::LoadFromDisk(folder / "page.png");
    ASSERT_EQ(Vec2(page->Width(), page->Height()), Vec2(842, 595));
    const Color white(1, 1, 1, 1), blue(0, 0, 1, 1), black(0, 0, 0, 1);
    // The picture reaches from 50 to 50 + 742 = 792 and from 112 to 112 + 371 = 483. So 53 and 789
    // lie just inside, while 48 and 484 hit the black line around it and 44 is paper again.
    for (const auto& [x, y, color] : {std::tuple(53, 115, blue),
                                      {789, 480, blue},
                                      {53, 480, white},
                                      {48, 300, black},
                                      {44, 300, white},
                                      {400, 484, black},
                                      {400, 14, Color::Bytes(229, 52, 102)}})
        EXPECT_EQ(page->PixelAt(x, y), color) << x << ", " << y;
    // Along one row through the heading, the first and last dark pixels are found. If it is
    // centred on a page 842 wide, their sum is 842; 3 allows the middle to be off by 1.5.
    int left = 842, right = 0;
    for (int x = 0; x < 842; x++)
        if (page->PixelAt(x, 565).r < .7f) left = std::min(left, x), right = x;
    EXPECT_NEAR(left + right, 842, 3) << "the heading is drawn, in the middle";
}

TEST_F(Pdf, HeadingsCanBeReadInEveryScript) {
    const struct {
        const char *language, *heading;
    } cases[] = {{"en", "Living room"}, {"ru", "Гостиная"}, {"ar", "غرفة معيشة"}, {"zh-hans", "客厅"}};
    for (const auto& each : cases) {
        I18n::SetLanguageCodeUI(each.language);
        Export({Item("", I18n::Translate("#RoomLivingroom"), {Plain({})})});
        EXPECT_EQ(HeadingsOf(Exports() / kFile), Names{each.heading});
        // Two lines of table head and one for each font, so three lines mean a single font. Its
        // "emb" column is found by where that word stands in the head.
        const Names fonts = Split(OutputOf({"pdffonts", Exports() / kFile}), "\n", false);
        ASSERT_EQ(fonts.size(), 3u);
        EXPECT_EQ(fonts[2].substr(fonts[0].find("emb"), 3), "yes");
        if (const char* pictures = std::getenv("PICTURES"))
            WriteFile(Path(pictures) / Concat("heading-", each.language, ".pdf"), *ReadFile(Exports() / kFile));
        // Otherwise the next language would find the name taken and write beside it, and the old
        // file would be read again.
        DeleteFileOrFolder(Exports());
    }
}

TEST_F(Pdf, AnArabicHeadingBeginsAtTheRightWithItsRoom) {
    I18n::SetLanguageCodeUI("ar");
    Export({Item(I18n::Translate("#RoomKitchen"), I18n::Translate("#RoomLivingroom"), {Plain({}), Plain({})})});
    // Words from left to right, each with its letters as they stand.
    const std::string words = OutputOf({"pdftotext", "-bbox", "-f", "2", Exports() / kFile, "-"});
    std::map<float, std::string> byPlace;
    // The map sorts the words by their left edge. Read from the right, the room comes first and
    // the number last, so the number is the leftmost entry and the room the rightmost.
    for (const auto& word : Regex("xMin=\"([0-9.]+)\"[^>]*>([^<]+)<").FindAll(words))
        byPlace[std::stof(word.Group(1))] = word.Group(2);
    ASSERT_EQ(byPlace.size(), 4u) << words;
    EXPECT_EQ(byPlace.begin()->second, "2");
    EXPECT_EQ(Reversed(byPlace.rbegin()->second), "مطبخ:");
}

TEST_F(Pdf, TwelveHoursLaterTheFirstOneStays) {
    // 2 and 14 o'clock give the same name, so the second file gets _2 and the first must keep its
    // text.
    SetTime(2), Export({Item("", "Night", {Plain({})})});
    SetTime(14), Export({Item("", "Day", {Plain({})})});
    EXPECT_EQ(HeadingsOf(Exports() / kFile), Names{"Night"});
    EXPECT_EQ(HeadingsOf(Exports() / "export_02-07-09_05-03-24_2.pdf"), Names{"Day"});
}

TEST_F(Pdf, WhatFailsIsTold) {
    const LogCapture log;
    const auto broken = [] {
        return Make<ExportItem>("", "", "Broken", 1, []() -> std::vector<Ref<Texture>> { throw std::bad_alloc(); });
    };
    Export({Item("", "Nothing", {})});
    EXPECT_FALSE(Dialog::IsShown());
    Export({broken()});
    EXPECT_TRUE(driver.Shows("The pictures couldn’t be made"));

    // With a file of that name in the way the folder can't be made. The file must survive, and no
    // folder may be opened.
    WriteFile(Exports(), "a file in the folder's place");
    Export({Item("", "Plan", {Plain({})})});
    EXPECT_TRUE(driver.Shows("Couldn’t save to"));
    EXPECT_EQ(NamesIn(native.pictures), Names{"Quenderby"});
    EXPECT_EQ(native.calls, Names());

    DeleteFileOrFolder(Exports());
    // The item that throws and the null picture are skipped, and the remaining two are numbered
    // without a gap.
    Export({broken(), Item("", "Walls", {Plain({}), nullptr, Plain({})})});
    EXPECT_TRUE(driver.Shows("are left out"));
    EXPECT_EQ(HeadingsOf(Exports() / kFile), (Names{"Walls 1", "Walls 2"}));
    // The signature and header of a PNG take 8 + 25 = 33 bytes. After 40 the size can still be
    // read, but the pixels are missing.
    EXPECT_FALSE(PdfDocument().AddPage("Cut off", TextureUtils::SaveAsPng(Plain({})).substr(0, 40)));
}

TEST_F(Pdf, ALongExportShowsItsProgressAndCanBeGivenUp) {
    for (const bool closesProject : {false, true}) {
        std::vector<Ref<ExportItem>> items;
        for (int i = 0; i < 200; i++) items.push_back(Item("", "Plan", {Plain({})}));
        drawn = 0;
        Make<ExportPdf>(items)->Click();
        // Waits until the export is truly under way, so that it is given up in the middle and not
        // before it began.
        ASSERT_TRUE(driver.WaitFor([&] { return bool(driver.Shows("Page 3 of 200")); }));
        driver.Keep("progress");
        if (closesProject) App::Navigate("/HomeAppScreen");
        else Tap("Cancel", 0);
        driver.Seconds(2);
        // Two seconds after giving up, the count must stand still. With 200 pages an export that
        // went on unseen would raise it.
        const int before = drawn;
        driver.Seconds(2);
        EXPECT_EQ(drawn, before);
        EXPECT_FALSE(Dialog::IsShownModal());
        EXPECT_EQ(NamesIn(Exports()), Names());
    }
}

}  // namespace
}  // namespace app::test
