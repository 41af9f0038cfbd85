#include "app/server/downloads/DownloadManager.h"

#include <algorithm>
#include <array>
#include <deque>
#include <set>

#include "app/server/services/ServerDirectLinksController.h"
#include "document/core/ErrorHelper.h"
#include "document/core/ImageLoader.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Log.h"

namespace app {

using namespace document;

namespace {

struct Waiting {
    std::string url;  // as it was asked for, before a direct host takes its place
    DownloadManager::DownloadCallback onData = nullptr;
    DownloadManager::TextureCallback onTexture = nullptr;
    int attemptCount = 1;
    bool showError = false;
    DownloadManager::Ticket ticket = 0;
};

// In the order in which they are served.
enum Queue { kDataAsap, kTexturesAsap, kData, kTextures };

std::array<std::deque<Waiting>, 4>& Queues() {
    static auto* queues = new std::array<std::deque<Waiting>, 4>();
    return *queues;
}

// The pictures under way whose failure is to be told.
std::set<DownloadManager::Ticket>& Telling() {
    static auto* tickets = new std::set<DownloadManager::Ticket>();
    return *tickets;
}

DownloadManager::Ticket Add(Queue queue, Waiting entry, const char* caller) {
    static DownloadManager::Ticket last = 0;
    if (entry.url.empty()) {
        ErrorHelper::LogError(std::string("url is null or empty in ") + caller);
        if (entry.onData) entry.onData(nullptr);
        if (entry.onTexture) entry.onTexture(nullptr, nullptr);
        return 0;
    }
    entry.ticket = ++last;
    Queues()[queue].push_back(std::move(entry));
    return last;
}

// `first`, and all in those queues who wait for the same address. They leave the queues.
std::vector<Waiting> TakeReceivers(Waiting first, std::initializer_list<Queue> queues) {
    const std::string url = first.url;
    std::vector<Waiting> receivers{std::move(first)};
    const auto isSame = [&](const Waiting& each) { return each.url == url; };
    for (const Queue queue : queues) {
        std::ranges::copy_if(Queues()[queue], std::back_inserter(receivers), isSame);
        std::erase_if(Queues()[queue], isSame);
    }
    return receivers;
}

// One receiver's fault doesn't cost the others their answer.
template <class Callback, class... Args>
void Tell(const Callback& callback, const Args&... args) try {
    if (callback) callback(args...);
} catch (const std::exception& error) {
    Log::Exception(error, "A download's receiver");
}

}  // namespace

struct DownloadManager::Downloadable : Waiting {};

DownloadManager::Ticket DownloadManager::Download(const std::string& url, DownloadCallback callback, int attemptCount) {
    return Add(kData, {.url = url, .onData = std::move(callback), .attemptCount = attemptCount}, "Download");
}

DownloadManager::Ticket DownloadManager::DownloadAsap(const std::string& url, DownloadCallback callback,
                                                      int attemptCount) {
    return Add(kDataAsap, {.url = url, .onData = std::move(callback), .attemptCount = attemptCount}, "DownloadAsap");
}

DownloadManager::Ticket DownloadManager::DownloadTexture(const std::string& url, TextureCallback callback, bool asap,
                                                         bool showError) {
    return Add(asap ? kTexturesAsap : kTextures, {.url = url, .onTexture = std::move(callback), .showError = showError},
               "DownloadTexture");
}

void DownloadManager::CancelDownload(Ticket ticket) {
    if (!ticket) return;
    for (auto& queue : Queues()) std::erase_if(queue, [&](const Waiting& each) { return each.ticket == ticket; });
    Telling().erase(ticket);
}

bool DownloadManager::DownloadPending(const std::string& url) {
    return std::ranges::any_of(Queues(),
                               [&](const auto& queue) { return std::ranges::count(queue, url, &Waiting::url) > 0; });
}

bool DownloadManager::IsCompleted() {
    return std::ranges::all_of(Queues(), [](const auto& queue) { return queue.empty(); });
}

void DownloadManager::Step() {
    if (running_ >= MaxSimultaneousDownloads) return;
    for (const Queue queue : {kDataAsap, kTexturesAsap, kData, kTextures}) {
        if (Queues()[queue].empty()) continue;
        Downloadable entry{std::move(Queues()[queue].front())};
        Queues()[queue].pop_front();
        ++running_;
        const bool isData = queue == kDataAsap || queue == kData;
        StartRoutine(*this, isData ? FetchData(std::move(entry)) : FetchTexture(std::move(entry)));
        return;
    }
}

void DownloadManager::Destroyed() { std::exchange(Queues(), {}), Telling().clear(); }

Routine DownloadManager::FetchData(Downloadable entry) {
    const auto request = WebRequest::Get(ServerDirectLinksController::ProcessFilesUrl(entry.url));
    request->patience = ImageLoader::SecondsOfSilence;
    co_await request->Send();
    --running_;
    if (!request->IsOk() && --entry.attemptCount > 0) {
        co_await Seconds(RestartTimeout);
        Queues()[kData].push_back(std::move(entry));
        co_return;
    }
    for (const Waiting& receiver : TakeReceivers(std::move(entry), {kDataAsap, kData})) Tell(receiver.onData, request);
}

Routine DownloadManager::FetchTexture(Downloadable entry) {
    Ref<Texture> texture;
    Ref<WebRequest> request;
    const Ticket ticket = entry.ticket;
    if (entry.showError) Telling().insert(ticket);
    co_await ImageLoader::LoadTextureAsyncInternal(
        ServerDirectLinksController::ProcessFilesUrl(entry.url),
        [&](Ref<Texture> loaded, Ref<WebRequest> answered) { texture = loaded, request = answered; },
        [ticket] { return !Telling().contains(ticket); });
    Telling().erase(ticket);
    --running_;
    // The last one gets the texture itself, when all copies are made.
    const auto receivers = TakeReceivers(std::move(entry), {kTexturesAsap, kTextures});
    for (const Waiting& receiver : receivers)
        Tell(receiver.onTexture, texture && &receiver != &receivers.back() ? TextureUtils::GetClone(texture) : texture,
             request);
}

}  // namespace app
