/*
 * Asks several web addresses at once and judges their answers in the list's order; it also splits
 * and extends queries of links. EnumerateUrls starts a routine that queues the downloads, waits
 * for one answer after another and cancels the tickets once a handler has accepted or the list has
 * ended. Callbacks and routine meet in one shared map of answers.
 */
#include "app/server/downloads/UrlHelper.h"

#include <map>
#include <memory>

#include "app/server/api/ServerApi.h"
#include "app/server/downloads/DownloadManager.h"
#include "document/core/CacheProvider.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/native/Native.h"

namespace app {

using namespace document;

namespace {

// Its own places in the queue: others may wait for the same addresses.
struct Downloads {
    using Answers = std::map<std::string, UrlHelper::DownloadInfo>;
    // Shared with the callbacks, so that an answer which comes after the routine has ended still
    // has a place to go.
    std::shared_ptr<Answers> answers = std::make_shared<Answers>();
    std::vector<DownloadManager::Ticket> tickets;
};

Downloads Start(const std::vector<std::string>& urls, bool useCache) {
    Downloads downloads;
    for (const std::string& url : urls) {
        // A cached address is answered here and needs no ticket.
        if (const auto cached = useCache ? CacheProvider::GetItem(url) : std::nullopt) {
            (*downloads.answers)[url] = {*cached};
            continue;
        }
        const auto note = [answers = downloads.answers, url](const Ref<WebRequest>& request) {
            if (!request) (*answers)[url] = {.responseText = "", .isNetworkError = true};
            else
                (*answers)[url] = {request->IsOk() ? request->Answer() : "", request->IsHttpError(),
                                   request->IsNetworkError(), request->Status()};
        };
        downloads.tickets.push_back(DownloadManager::DownloadAsap(url, note));
    }
    return downloads;
}

Routine Enumerate(std::vector<std::string> urls, UrlHelper::Handler handler, std::function<void(bool)> callback,
                  bool useCache) {
    const Downloads downloads = Start(urls, useCache);
    bool isAccepted = false;
    // An answer that comes early has to wait: when the third address is the fastest, the handler
    // still gets the first one first.
    for (size_t i = 0; i < urls.size() && !isAccepted; i++) {
        while (!downloads.answers->contains(urls[i])) co_await EndOfFrame();
        const UrlHelper::DownloadInfo answer = downloads.answers->at(urls[i]);
        // A failed request has left an empty text, so errors don't get into the cache.
        if (useCache && !answer.responseText.empty() && !CacheProvider::Exists(urls[i]))
            CacheProvider::SaveItem(urls[i], answer.responseText, false);
        // A handler that throws counts as one that refuses, and the next address has its turn.
        try {
            isAccepted = handler(urls[i], answer);
        } catch (const std::exception& error) {
            Log::Exception(error, "Reading an answer");
        }
        co_await EndOfFrame();
    }
    for (const auto ticket : downloads.tickets) DownloadManager::CancelDownload(ticket);
    if (callback) callback(isAccepted);
}

}  // namespace

bool UrlHelper::IsUrl(std::string_view path) { return EqualIgnoringCase(path.substr(0, 4), "http"); }

void UrlHelper::OpenUrl(const std::string& url) { Native::Get().OpenAddress(url); }

UrlHelper::Query UrlHelper::ParseQueryString(std::string_view link) {
    Query query;
    // Without a "?" find gives npos, and npos + 1 is 0, so the whole text is read. "a?x=1&y&z=1=2"
    // gives x the value 1, and y and z empty ones.
    for (const std::string& pair : Split(link.substr(link.find('?') + 1), "&")) {
        const auto pieces = Split(pair, "=");
        query.emplace_back(pieces.empty() ? "" : pieces[0], pieces.size() == 2 ? pieces[1] : "");
    }
    return query;
}

std::string UrlHelper::AppendQueryToUrl(std::string_view url, std::string_view query) {
    // The query has to stand before the fragment: "a?b=1#c" with "d=2" becomes "a?b=1&d=2#c".
    const size_t fragment = std::min(url.find('#'), url.size());
    std::string result(url.substr(0, fragment));
    if (const size_t mark = result.find('?'); mark == std::string::npos) result += '?';
    else if (mark + 1 < result.size()) result += '&';
    return result.append(query).append(url.substr(fragment));
}

std::string UrlHelper::AppendRandomParamToUrl(std::string_view url) {
    return AppendQueryToUrl(url, "rand=" + std::to_string(Random::Next(10'000'000)));
}

void UrlHelper::EnumerateUrls(std::vector<std::string> urls, Handler handler, std::function<void(bool)> callback,
                              bool useCache) {
    // When no address is left, the handler isn't called and the callback gets false.
    std::erase_if(urls, [](const std::string& url) { return !IsUrl(url); });
    StartRoutine(ServerApi::Host(), Enumerate(std::move(urls), std::move(handler), std::move(callback), useCache));
}

}  // namespace app
