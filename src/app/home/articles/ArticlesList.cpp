/*
 * Loads the published articles page by page and turns them into gallery cards. Pages() maps a
 * page's address to its parsed list and is shared by the silent look-ahead, the test for articles
 * and the list itself, so a page that is already there is not fetched again. Init starts LoadItems
 * for the first page and ExtendItems for later ones, with loadedItemsCount_ as the offset into the
 * server's list. The status tells the gallery what to say while it has no cards.
 */
#include "app/home/articles/ArticlesList.h"

#include <nlohmann/json.hpp>

#include "app/home/articles/ArticleGalleryItem.h"
#include "app/server/api/ServerApi.h"
#include "app/server/api/ServerTime.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Screens.h"
#include "app/ui/popups/DetailsPopup.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"

namespace app {

namespace {

// By address.
std::map<std::string, Json>& Pages() {
    static PerRun<std::map<std::string, Json>> pages;
    return *pages;
}

// Into Pages(), or else `error` may say why not.
Routine FetchPage(std::string url, bool silent, std::string* error) {
    // The address is a parameter by value because the coroutine goes on after its caller's string
    // may be gone. `error` may be null, and otherwise has to live until the routine ends, as
    // LoadItems' local does while it awaits.
    const auto request = WebRequest::Get(url);
    co_await request->Send();
    if (error) *error = request->Error();
    if (ErrorHelper::ProcessWebError(*request, "Download article error.", {}, silent)) co_return;
    // Nothing but arrays gets in, which HasArticles and the loop in LoadItems rely on. A failed
    // fetch leaves no entry, so the same address can be tried again.
    if (Json page = ParseJson(request->Answer()); page.is_array()) Pages()[url] = std::move(page);
    else
        ErrorHelper::LogError(Concat("Unable to Deserialize articles from server: it is no list\nResponse: ",
                                     MakeValidUtf8(request->Answer().substr(0, 2000)), "\nUrl: ", url));
}

// A value of another type counts as missing and gives an empty text, which CardOf can test for.
std::string TextOf(const Json& article, const char* key) {
    return JsonMember(article, key).is_string() ? JsonText(article, key) : "";
}

}  // namespace

void ArticlesList::LookForArticles() {
    // Runs on the server's host and not on a list, since no list need exist yet. The result is
    // seen through HasArticles alone.
    if (const std::string url = ServerApi::GetNewsListUrl(0); ServerApi::HasBackend() && !Pages().contains(url))
        StartRoutine(ServerApi::Host(), FetchPage(url, true, nullptr));
}

bool ArticlesList::HasArticles() {
    // The key has to be built exactly as in LookForArticles and LoadItems, with offset 0. A page
    // not yet fetched and an empty one both give false.
    const auto first = Pages().find(ServerApi::GetNewsListUrl(0));
    return first != Pages().end() && !first->second.empty();
}

void ArticlesList::Init() {
    ListCommand::Init();
    forceSelectionChanged = true;
    SetCanExtendItems(true);
    SelectionChanged.Subscribe(*this, [this] {
        // While the popup is open the selection may change without opening a second one. An
        // emptied selection opens nothing either.
        if (!SelectedItem() || ArticleGalleryItem::IsFullScreen()) return;
        Log::Warning("Open article, id:" + SelectedItem()->id);
        DetailsPopup::Create(this);
    });
    loading_ = StartRoutine(*this, LoadItems());
}

void ArticlesList::ExtendItems() {
    // A second routine during a load would ask for the same offset and add its cards twice. After
    // an error the offset is unchanged, so the next call repeats the failed page.
    if (!Items().empty() && !IsLoading()) loading_ = StartRoutine(*this, LoadItems());
}

Routine ArticlesList::LoadItems() {
    const std::string url = ServerApi::GetNewsListUrl(loadedItemsCount_);
    if (!Pages().contains(url)) {
        SetStatus(Status::Loading);
        std::string error;
        co_await FetchPage(url, false, &error);
        // FetchPage returns nothing, so a missing entry is the sign of failure. The text stays
        // empty if the answer arrived but was no list.
        if (!Pages().contains(url)) co_return SetStatus(Status::Error, error);
    }
    ItemList items = Items();
    for (const Json& article : Pages()[url])
        if (auto card = CardOf(article)) items.push_back(std::move(card));
    // Counts the rejected articles too, as the server does not know of them. If 2 of 20 are left
    // out, 18 cards are added but the next page starts at 20. An empty page leaves the offset
    // alone, so later calls find it in Pages() and send nothing.
    loadedItemsCount_ += int(Pages()[url].size());
    if (items.size() > Items().size()) SetItems(std::move(items));
    SetStatus(Status::Ready);
}

Ref<GalleryItem> ArticlesList::CardOf(const Json& article) {
    const auto card = Make<ArticleGalleryItem>();
    card->id = TextOf(article, "id");
    card->title = TextOf(article, "title");
    card->image = TextOf(article, "image");
    card->body = TextOf(article, "body");
    card->publish = ServerTime::Read(TextOf(article, "publish")).value_or(0);
    // A card needs a title and a usable picture address. A missing body or date is accepted, and a
    // null result makes LoadItems skip the article.
    if (!card->title.empty() && UrlHelper::IsUrl(card->image)) return card;
    ErrorHelper::LogError(Concat("Invalid article, id:", card->id, ", image:", card->image, ", title:", card->title));
    return nullptr;
}

void ArticlesList::SetStatus(Status status, std::string errorText) {
    status_ = status;
    errorText_ = std::move(errorText);
    if (Items().empty()) SetItems({});  // the gallery shows the new text
}

Caption ArticlesList::EmptyItemsTitle() const {
    if (status_ != Status::Error) return IsLoading() ? "#Loading" : "";
    // The raw error is for debug mode. Others get the general message whatever went wrong.
    return Settings::IsDebug() && !errorText_.empty() ? Caption(errorText_) : "#NoInternetError";
}

// One large card, then two small ones.
std::vector<std::vector<int>> ArticlesList::RowsPattern() const {
    if (Device::IsPortraitPhone()) return {{1}};
    // Equal numbers are one card: 1 covers two columns and both rows, 2 and 3 take a cell each in
    // the third column.
    return {{1, 1, 2}, {1, 1, 3}};
}

// One value serves both sides, so the larger screen offset counts. With offsets 44 and 0 it is 12
// + 44 = 56.
int ArticlesList::RowsPadding() const { return CellMargin() + std::max(Device::LeftOffset(), Device::RightOffset()); }

void ArticlesList::Dispose() {
    // Stopped first, so that the routine can't add cards to a list being taken apart. The status
    // then leaves Loading, which the stopped routine would no longer do.
    loading_.Stop();
    if (IsLoading()) SetStatus(Status::Error);
    for (const auto& item : Items()) item->Dispose();
    ListCommand::Dispose();
}

void ArticlesView::FillToolbars(const Parameters&) {
    AppScreen::ShowTitle("#ArticlesBottomTab");
    AddBackButton();
}

void NavigateArticles() {
    const auto parameters = std::make_shared<Parameters::element_type>();
    (*parameters)["ScreenView"] = std::string("ArticlesView");
    App::Navigate(Screens::Home, parameters);
}

}  // namespace app
