#include "app/server/downloads/ImagesApi.h"

#include <algorithm>
#include <set>

#include "app/server/api/ServerApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/CacheProvider.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/JsonApi.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"

namespace app {

using namespace document;

namespace {

using Names = ImagesApi::Names;
using Urls = ImagesApi::Urls;

constexpr size_t kNamesInOneQuestion = 20;
constexpr int kUploadAttempts = 3;
constexpr Setting<std::string> kPublishedAt{"PublishedCustomImagesServer"};

// Each download holds a share of one until it is answered or dropped.
using Pending = std::shared_ptr<const bool>;
Pending NewPending() { return std::make_shared<const bool>(); }
Pending& OfOpening() {
    static auto* pending = new Pending(NewPending());
    return *pending;
}

PerRun<std::set<std::string>> idBlacklist;

Names Distinct(Names names) {
    std::set<std::string> seen;
    std::erase_if(names, [&](const std::string& name) { return !seen.insert(name).second; });
    return names;
}

// What another backend has got counts for nothing at this one.
Names Published() {
    return kPublishedAt() == ServerApi::BackendServerUrl() ? Settings::PublishedCustomImages() : Names();
}

void MarkAsPublished(const Names& names) {
    if (names.empty()) return;
    Names all = Published();
    kPublishedAt.Set(ServerApi::BackendServerUrl());
    all.insert(all.end(), names.begin(), names.end());
    Settings::SetPublishedCustomImages(Distinct(std::move(all)));
}

std::string ImagesUrl(const Names& names) {
    return ServerApi::BackendUrl() + "/images/" + UriEscaped(Join(names, ","));
}

// What isn't a web address counts as none.
std::optional<Urls> ReadUrls(const std::string& text) {
    const auto answer = nlohmann::json::parse(text, nullptr, false);
    if (!answer.is_object()) return {};
    Urls urls;
    for (const auto& [name, url] : answer.items())
        urls[name] = url.is_string() && UrlHelper::IsUrl(url.get<std::string>()) ? url.get<std::string>() : "";
    return urls;
}

// Of the backend's pictures; none when it gave no answer that can be read.
Routine Ask(std::string url, std::optional<Urls>* urls) {
    if (ServerApi::BackendUrl().empty()) co_return;
    const auto request = WebRequest::Get(url);
    ServerApi::SetAuthorizationHeader(*request);
    co_await request->Send();
    if (!ErrorHelper::ProcessWebError(*request, "SendFormRequest Fail", {404})) *urls = ReadUrls(request->Answer());
}

}  // namespace

// ---- Down ----

Routine ImagesApi::DownloadCustomImages(Names names, bool fromOpen, bool permanent,
                                        std::function<void(const std::string&)> callback) {
    const Pending own = NewPending();
    if (fromOpen) OfOpening() = NewPending();
    const std::weak_ptr<const bool> opening = fromOpen ? OfOpening() : nullptr;
    const auto download = [&](const std::string& name, const std::string& url) {
        const std::string path = CustomImages::PathOf(name);
        DownloadManager::Download(url, [=, shares = std::pair(own, opening.lock())](const Ref<WebRequest>& request) {
            if (ErrorHelper::ProcessWebError(*request, "Unable to download image", {404})) return;
            // Whatever stands between here and the server may answer with a page of its own.
            if (Pictures::SizeOf(request->Answer()).x <= 0) return ErrorHelper::LogError("A server sent no picture");
            if (!CacheProvider::SaveItem(path, request->Answer(), permanent)) return;
            if (callback) callback(path);
        });
    };

    Names unknown;
    for (const std::string& name : Distinct(std::move(names))) {
        if (const std::string path = CustomImages::PathOf(name); CacheProvider::Exists(path)) {
            if (callback) callback(path);
        } else if (!Contains(name, "://")) {
            unknown.push_back(name);
        } else if (UrlHelper::IsUrl(name)) {  // never a file of this machine: anybody writes documents
            download(name, name);
        }
    }
    Urls urls;
    co_await DownloadImagesUrl(unknown, [&](const Urls& answer) { urls = answer; });
    std::erase_if(unknown, [&](const std::string& name) { return urls[name].empty(); });
    MarkAsPublished(unknown);
    for (const std::string& name : unknown) download(name, urls[name]);
    while (own.use_count() > 1) co_await EndOfFrame();
}

int ImagesApi::AllLoadingImagesCount() { return int(OfOpening().use_count()) - 1; }

void ImagesApi::FetchPicture(const std::string& path, std::function<void()> done) {
    const auto fetch = [](std::string name, std::function<void()> done) -> Routine {
        // Also when the application ends first: who waits would never ask again.
        const std::shared_ptr<void> atTheEnd(nullptr, [&](void*) { done(); });
        co_await Seconds(1);  // an opening or a sync may be bringing it already
        co_await DownloadCustomImages({name}, false, false);
    };
    if (CacheProvider::Exists(path) || !ServerApi::HasBackend()) return done();
    StartRoutine(ServerApi::Host(), fetch(Replaced(path, CustomImages::kPrefix, ""), std::move(done)));
}

Routine ImagesApi::DownloadImagesUrl(Names names, std::function<void(const Urls&)> callback) {
    names = Distinct(std::move(names));
    Urls all;
    for (size_t first = 0; first < names.size(); first += kNamesInOneQuestion) {
        const Names batch(&names[first], names.data() + std::min(first + kNamesInOneQuestion, names.size()));
        const std::string url = ImagesUrl(batch);
        std::optional<Urls> answer;
        co_await Ask(url, &answer);
        if (!answer) {
            ErrorHelper::LogError("Images request return null: " + url);
            continue;
        }
        Names answered;
        for (const auto& [name, address] : *answer) all[name] = address, answered.push_back(name);
        if (answered.size() != batch.size())
            ErrorHelper::LogError("Images request return different results, url: '" + url + "', result keys:'" +
                                  Join(answered, ",") + "'");
    }
    callback(all);
}

// ---- Up ----

Routine ImagesApi::UploadCustomImages(Names names, Uploaded callback) {
    names = Distinct(std::move(names));
    const Names published = Published();
    std::erase_if(names, [&](const std::string& name) { return std::ranges::count(published, name) > 0; });
    if (!names.empty()) {
        Urls known;
        co_await DownloadImagesUrl(names, [&](const Urls& answer) { known = answer; });
        Names found;
        std::erase_if(names, [&](const std::string& name) {
            if (known[name].empty()) return false;
            return found.push_back(name), true;
        });
        MarkAsPublished(found);
    }

    Urls uploaded;
    bool hasFailed = false;
    for (const std::string& name : names) {
        const auto bytes = CacheProvider::GetItem(CustomImages::PathOf(name));
        if (!bytes) {
            ErrorHelper::LogError("Unable to find image in cache");
            continue;
        }
        std::string& url = uploaded[name];
        for (int attempt = 0; attempt < kUploadAttempts && url.empty(); attempt++)
            co_await UploadTextureRoutine(name, *bytes, [&](const std::string& answer) { url = answer; });
        if (url.empty()) hasFailed = true;
        else MarkAsPublished({name});
    }
    callback(hasFailed ? I18n::Concat({"#RenderingError", " ", "#UnableToPublishImages"}) : "", uploaded);
}

void ImagesApi::UploadImported(const std::string& path, const std::string& event) {
    if (!AppSettingsController::AppSettingsData().uploadImportedFloorplans || !ServerApi::HasBackend()) return;
    const auto tell = [event](const std::string& error, const Urls& uploaded) {
        if (error.empty() && !uploaded.empty())
            AppAnalytics::LogEvent(I18n::CultureName(), event, uploaded.begin()->second);
    };
    StartRoutine(ServerApi::Host(), UploadCustomImages({Replaced(path, CustomImages::kPrefix, "")}, tell));
}

Routine ImagesApi::UploadTextureRoutine(std::string name, std::string bytes,
                                        std::function<void(const std::string&)> callback) {
    Form form;
    form.AddFile("body", std::move(bytes));
    const auto request = WebRequest::Post(ImagesUrl({name}), form);
    co_await request->Send();
    std::optional<Urls> urls;
    if (!ErrorHelper::ProcessWebError(*request, "UploadTextureRoutine error")) {
        urls = ReadUrls(request->Answer());
        if (request->Answer().empty())
            ErrorHelper::LogError("UploadTextureRoutine response is empty, url:" + request->url);
        else if (!urls) ErrorHelper::LogError("UploadTextureRoutine response is unreadable, url:" + request->url);
    }
    callback(urls ? (*urls)[name] : "");
}

// ---- Any picture ----

DownloadManager::Ticket ImagesApi::DownloadAndCacheTexture(const std::string& url,
                                                           std::function<void(Ref<Texture>)> callback,
                                                           Options options) {
    if (!callback) callback = [](const Ref<Texture>&) {};
    if (url.empty()) return callback(nullptr), 0;
    if (!Contains(url, ":")) return callback(TextureUtils::Load(url)), 0;
    if (!CacheProvider::Exists(url)) {
        const auto keep = [=](const Ref<Texture>& texture, const Ref<WebRequest>& request) {
            // First, so that whoever hears of it finds it there.
            if (texture && !CacheProvider::Exists(url)) CacheProvider::SaveItem(url, request->Answer(), false);
            callback(texture);
        };
        return DownloadManager::DownloadTexture(url, keep, options.asap, options.showError);
    }
    if (options.cacheOnly) return 0;
    const std::string file = CacheProvider::GetItemPath(url);
    const auto check = [=](const Ref<Texture>& texture, const Ref<WebRequest>&) {
        if (!texture) {
            ErrorHelper::LogError("loaded item image is 'null', url:" + file);
            CacheProvider::RemoveItem(url);
        }
        callback(texture);
    };
    return DownloadManager::DownloadTexture(file, check, true, true);
}

// ---- Products ----

void ImagesApi::AddProductToBlackList(const std::string& id, const std::string& name, const std::string& pageUrl,
                                      const std::string& reason) {
    if (!Settings::IsDebug() || !idBlacklist->insert(id).second) return;
    Log::Warning("[Black list] " + reason + ": " + name + ", Url: " + pageUrl);
    if (ServerApi::BackendUrl().empty()) return;
    const auto report = [](Ref<WebRequest> request) -> Routine {
        co_await request->Send();
        ErrorHelper::ProcessWebError(*request, "SendFormRequest Fail", {404});
    };
    Form form;
    form.Add("id", id);
    StartRoutine(ServerApi::Host(),
                 report(WebRequest::Post(ServerApi::BackendUrl() + "/products/blacklist/" + UriEscaped(id), form)));
}

bool ImagesApi::ProductInBlackList(const std::string& id) { return !id.empty() && idBlacklist->contains(id); }

}  // namespace app
