// Scrolling through the gallery of designs, page by page from a server and with every card's picture: after 2,000 cards
// a frame and the memory must cost what they did after 100. Only the bare card and its record stay of each one passed.
#include <malloc.h>

#include <cstdio>
#include <ctime>
#include <nlohmann/json.hpp>

#include "app/server/api/Json.h"
#include "app/shell/App.h"
#include "app/start/Application.h"
#include "app/ui/gallery/UITileGallery.h"
#include "document/core/Settings.h"
#include "engine/net/WebRequest.h"
#include "engine/resources/Pictures.h"

using namespace app;

namespace {

// Answer finishes the requests itself, so no server has to listen here.
constexpr char kServer[] = "http://127.0.0.1:1";
constexpr int kPage = 21, kMeasured = 300;  // cards; frames
constexpr float kSpeed = 40;                // units a frame

// There is a page for any `skip`, so the gallery doesn't run out of cards. Each card's pictures
// have addresses of their own, so that no two cards share one.
Json PageFrom(int skip) {
    Json page = Json::array();
    for (int i = skip; i < skip + kPage; i++) {
        const std::string picture = Concat(kServer, "/files/", i);
        page.push_back({{"_id", ToText(i)},
                        {"created", "2025-01-01T10:00:00Z"},
                        {"info", {{"area", 20}}},
                        {"visibility", {{"public", true}}},
                        {"account", {{"id", "a"}, {"username", "Ada"}}},
                        {"image", {{"url", picture + ".jpg"}, {"big_thumb_url", picture + "s.jpg"}}}});
    }
    return page;
}

bool Answer(WebRequest& request) {
    // Encoded once, at the first request, so that later frames don't pay for it.
    static const std::string picture = Pictures::EncodeJpeg(*Make<Texture>(512, 384));
    // atoi stops at the first character that is no digit: "skip=42&" gives 42, and so the cards 42
    // to 62. Without "skip=" the first page is sent.
    const auto skip = request.url.find("skip=");
    if (request.url.ends_with(".jpg")) request.Finish(200, picture);
    else if (!Contains(request.url, "/projects/list")) request.Finish(404, "");
    else request.Finish(200, PageFrom(skip == std::string::npos ? 0 : std::atoi(&request.url[skip + 5])).dump());
    return true;
}

// The batches are asked for and dropped, so that their making counts as part of the frame. With 0
// units the gallery stays in place while the frames go on.
void ScrollAFrame(UIGalleryBase& gallery, float units) {
    gallery.SetScrollPos(gallery.ScrollPos() + units);
    Frame::Run();
    Canvas::Screen().Batches();
}

void MeasureAt(UIGalleryBase& gallery, int card) {
    while (gallery.VisibleItems().empty() || gallery.VisibleItems()[0].index < card) ScrollAFrame(gallery, 2 * kSpeed);
    // std::clock counts the processor time of the whole process, other threads included, and not
    // the time spent waiting.
    const std::clock_t begin = std::clock();
    for (int i = 0; i < kMeasured; i++) ScrollAFrame(gallery, kSpeed);
    const double milliseconds = double(std::clock() - begin) * 1000 / CLOCKS_PER_SEC / kMeasured;
    for (int i = 0; i < 300; i++) ScrollAFrame(gallery, 0);  // until all in view have their pictures
    // Blocks in use on the heap plus those mapped on their own; memory that was freed but is kept
    // by the allocator doesn't count.
    const auto heap = mallinfo2();
    std::printf("after %4d cards: %.2f ms a frame, %.1f MB\n", card, milliseconds,
                double(heap.uordblks + heap.hblkhd) / 1e6);
}

}  // namespace

int main() {
    const TemporaryFolder folder;
    Camera::SetScreenSize({1280, 800});
    // Set before the application starts, so that its first requests are answered too.
    WebRequest::Answering.Set(Answer);
    const Application application(
        {.folder = folder.Get(), .link = "/HomeAppScreen?ScreenView=OnlineProjectsView", .server = kServer});
    Settings::OnboardingIsShowed.Set(true);
    // Gives the screen of the link time to open and load its first cards.
    for (int i = 0; i < 300; i++) Frame::Run();
    const auto galleries = Canvas::BackgroundLayer().Owner().GetAllBelow<UITileGallery>();
    // The screen may hold several galleries; the one wanted scrolls vertically and has cards
    // already.
    const auto cards = std::ranges::find_if(
        galleries, [](const auto* each) { return each->IsVertical() && !each->Contents().empty(); });
    if (cards == galleries.end()) return 1;
    // In rising order, since MeasureAt scrolls only forward and the second measurement goes on
    // from where the first ended.
    for (const int card : {100, 2000}) MeasureAt(**cards, card);
}
