/*
 * Fetches pages of projects from the server, keeps their JSON in memory by address, and builds
 * records from it. GetProjectsAsync answers from a kept page or asks the server; both ways end in
 * ReadPage, which makes fresh records each time through CreateOnlineProjectData. A record points
 * weakly at its own object in the page, so edits that it writes there show up in records read from
 * that page later. ClearCache drops the pages and raises `clearings`, so that answers already on
 * their way aren't kept.
 */
#include "app/gallery/data/OnlineProjectsStorage.h"

#include <deque>
#include <nlohmann/json.hpp>

#include "app/server/api/ServerApi.h"
#include "app/server/api/ServerTime.h"
#include "app/social/api/CommentInfo.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/WebAddress.h"
#include "engine/base/Frame.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

// Only a short page grows old; a full one stays until it is replaced, pushed out or cleared.
struct KeptPage {
    bool IsStale() const {
        return list->size() < OnlineProjectsStorage::kFullPage &&
               Frame::Now() - cameAt > OnlineProjectsStorage::kShortPageSeconds;
    }

    std::shared_ptr<Json> list;
    double cameAt = 0;
};

PerRun<std::map<std::string, KeptPage>> projectsCache;
PerRun<int> clearings;  // what was asked for before the last one isn't kept

void Keep(const std::string& url, std::shared_ptr<Json> list) {
    // Erased first, so that an address that is kept again doesn't push out another page. The page
    // that came first goes, however recently it was read, since reading doesn't renew `cameAt`.
    projectsCache->erase(url);
    if (projectsCache->size() >= OnlineProjectsStorage::kMostKeptPages)
        projectsCache->erase(
            std::ranges::min_element(*projectsCache, {}, [](const auto& kept) { return kept.second.cameAt; }));
    (*projectsCache)[url] = {std::move(list), Frame::Now()};
}

OnlineProjectsStorage::Page ReadPage(const std::shared_ptr<Json>& list) {
    OnlineProjectsStorage::Page page;
    for (Json& entry : *list) {
        // This pointer shares ownership of the whole array but points at one entry, so a record's
        // weak `source_` lasts as long as the page. The array itself mustn't grow or shrink
        // afterwards, or those pointers would go wrong.
        if (auto record = OnlineProjectsStorage::CreateOnlineProjectData({list, &entry}))
            page.records.push_back(std::move(record));
        else ++page.unreadable;
    }
    return page;
}

float ReadSize(const Json& info, std::string_view key) {
    const float size = ParseFloat(JsonText(info, key)).value_or(0);
    return std::isfinite(size) ? size : 0;
}

std::optional<int64_t> ReadLocalTime(const std::string& text) {
    const auto utc = ServerTime::Read(text);
    return utc ? std::optional(Clock::ToLocal(*utc)) : std::nullopt;
}

// An address that isn't of the web would name a file on this device.
std::string ReadAddress(const Json& image, std::string_view key) {
    std::string url = JsonText(image, key);
    return IsWebAddress(url) ? url : "";
}

// A person's designs share one record of them, as long as the server tells the same with each.
Ref<UserTopInfo> Shared(const Ref<UserTopInfo>& author) {
    constexpr size_t kRemembered = 100;
    static auto& latest = *new std::deque<WeakRef<UserTopInfo>>;
    const auto facts = [](const UserTopInfo& of) {
        // What isn't compared here is taken over from the earlier record, so a new field that can
        // differ between pages belongs in this list.
        return std::tie(of.id, of.accountId, of.deviceId, of.name, of.username, of.avatar, of.location, of.about,
                        of.skills, of.skillLevel, of.loggedIn, of.admin, of.following, of.followers);
    };
    for (const auto& known : latest)
        if (known && known->IsQuenderby() == author->IsQuenderby() && facts(*known) == facts(*author))
            return known.Lock();
    latest.emplace_front(author);
    if (latest.size() > kRemembered) latest.pop_back();
    return author;
}

Ref<UserTopInfo> ReadOwner(const Json& project) {
    // Stays the owner when the project names neither an account nor an accountId.
    Ref<UserTopInfo> owner = UserTopInfo::QuenderbyUser();
    if (const Json& account = JsonMember(project, "account"); account.is_object()) {
        owner = UserTopInfo::FixCurrent(UserTopInfo::Deserialize(account));
    } else if (project.contains("accountId")) {
        owner = Make<UserTopInfo>();
        owner->id = JsonText(project, "accountId");
    }
    const Json &user = JsonMember(project, "user"), &place = JsonMember(user, "ipDetails");
    const auto shown = UserTopInfo::FixCurrent(owner);
    // The account's own location wins; the one from `ipDetails` only fills a gap.
    if (shown->location.empty())
        shown->location =
            OnlineProjectsStorage::GetLocationText(JsonText(place, "city"), JsonText(place, "regionName"),
                                                   JsonText(place, "country"), JsonText(place, "countryCode"));
    shown->deviceId = JsonText(user, "device");
    // Comes last, because the location and device just filled in are among the facts that Shared
    // compares, and a shared record mustn't be changed for one project alone.
    return Shared(owner);
}

CommentInfo::List ReadComments(const Json& list) {
    CommentInfo::List comments;
    if (!list.is_array()) return comments;
    for (const Json& entry : list) {
        if (JsonText(entry, "text").empty()) continue;
        // The sender's fields lie in the comment's own object, which is also the layout that
        // UpdateCacheProject writes.
        const auto comment = Make<CommentInfo>(UserTopInfo::Deserialize(entry));
        comment->id = JsonText(entry, "id");
        comment->text = JsonText(entry, "text");
        comment->lang = JsonText(entry, "lang");
        comment->likesCount = JsonInt(entry, "likesCount");
        comment->liked = JsonBool(entry, "liked");
        // Without a readable time, the one that CommentInfo began with stays.
        comment->created = ReadLocalTime(JsonText(entry, "created")).value_or(comment->created);
        comments.push_back(comment);
    }
    return comments;
}

void ReadRoom(OnlineProjectData& record, const Json& info) {
    record.roomArea = ReadSize(info, "area");
    record.roomLength = ReadSize(info, "roomLength");
    record.roomWidth = ReadSize(info, "roomWidth");
    if (const Json& types = JsonMember(info, "roomTypes"); types.is_array())
        for (const Json& type : types)
            if (type.is_string() && type != "") record.roomTypes.push_back(type);
}

void ReadTimes(OnlineProjectData& record, const Json& project) {
    const std::string created = JsonText(project, "created"), updated = JsonText(project, "updated");
    record.created = ReadLocalTime(created).value_or(0);
    record.updated = ReadLocalTime(updated).value_or(0);
    if (!record.created) ErrorHelper::LogError("Invalid created data " + created + " for project " + record.id);
    // Unlike the creation time, a missing update time is no error; only one that is there but
    // can't be read is logged.
    if (!record.updated && !updated.empty())
        ErrorHelper::LogError("Invalid updated data " + updated + " for project " + record.id);
}

void ProcessRenderingInfo(OnlineProjectData& record, const Json& rendering) {
    // Matters only with `hd` set: then 4096 by 2304 gives UltraHD, and 2048 by 1152 gives FullHD,
    // as exactly 2048 isn't huge. Without it the quality stays HD at any size.
    const bool isHuge = std::max(JsonInt(rendering, "width"), JsonInt(rendering, "height")) > 2048;
    if (JsonBool(rendering, "hd"))
        record.renderQuality = isHuge ? RenderQualityType::UltraHD : RenderQualityType::FullHD;
    record.isPanoramaRender = JsonBool(rendering, "pano");
}

// Without the innermost "(...)".
std::string WithoutParentheses(std::string text) {
    // "a (b (c) d)" loses "(c)" and keeps the outer pair, since the search goes on from where the
    // inner one stood. For one that is never closed, `open` becomes npos and the loop ends.
    for (size_t open = text.find('('); open != std::string::npos; open = text.find('(', open)) {
        const size_t next = text.find_first_of("()", open + 1);
        if (next != std::string::npos && text[next] == ')') text.erase(open, next + 1 - open);
        else open = next;
    }
    return text;
}

}  // namespace

void OnlineProjectsStorage::GetProjectsAsync(const std::string& downloadUrl, std::function<void(const Page&)> onSuccess,
                                             std::function<void(const std::string&)> onError, bool forceNoCache) {
    // Pages sorted by update are never kept, so each call for one asks the server.
    const bool isCacheable = !Contains(downloadUrl, "sort=updated");
    // A kept page calls back before this function returns, so callers must have their state ready.
    // `forceNoCache` only skips the reading: the new answer can still replace the kept page.
    if (const auto cached = projectsCache->find(downloadUrl);
        cached != projectsCache->end() && !forceNoCache && !cached->second.IsStale())
        return onSuccess(ReadPage(cached->second.list));
    const auto answered = [=, askedAt = *clearings](const Json& answer) {
        if (!answer.is_array()) return onError("Download projects error.");
        // If the page isn't kept, nothing owns it once the callback is done, and the records'
        // `source_` runs out.
        const auto list = std::make_shared<Json>(answer);
        if (isCacheable && askedAt == clearings) Keep(downloadUrl, list);
        onSuccess(ReadPage(list));
    };
    ServerApi::GetAnonymousRequest(downloadUrl, JsonKind::List, answered, "Unable to Deserialize projects from server");
}

void OnlineProjectsStorage::ClearCache() {
    projectsCache->clear();
    ++*clearings;
}

Ref<OnlineProjectData> OnlineProjectsStorage::CreateOnlineProjectData(std::shared_ptr<Json> source) {
    const Json &project = *source, &image = JsonMember(project, "image");
    if (!image.is_object()) return nullptr;
    const auto record = Make<OnlineProjectData>(JsonText(project, "_id"), ReadOwner(project));
    // A weak pointer takes no ownership, so `source` still holds the page, and `project` and
    // `image` stay valid below.
    record->source_ = std::move(source);
    record->title = JsonText(project, "title");
    record->isPhoto = JsonText(project, "projectType") == "render";
    record->comments = ReadComments(JsonMember(project, "comments"));
    ReadRoom(*record, JsonMember(project, "info"));
    ReadTimes(*record, project);
    ProcessRenderingInfo(*record, JsonMember(project, "rendering"));

    record->largeUrl3D = ReadAddress(image, "url");
    record->mediumUrl3D = ReadAddress(image, "big_thumb_url");
    record->metricPlan = {ReadAddress(image, "floor_url"), ReadAddress(image, "floor_big_thumb_url")};
    record->imperialPlan = {ReadAddress(image, "feet_url"), ReadAddress(image, "feet_big_thumb_url")};

    const Json& visibility = JsonMember(project, "visibility");
    record->SetLikesCount(JsonInt(visibility, "likesCount"));
    record->SetLiked(JsonBool(visibility, "liked"));
    record->editable = JsonBool(visibility, "editable", true);
    record->published = JsonBool(visibility, "public");
    return record;
}

std::string OnlineProjectsStorage::GetLocationText(const std::string& city, const std::string& regionName,
                                                   const std::string& country, const std::string& countryCode) {
    const std::string first = Trimmed(WithoutParentheses(city));
    const bool isHere = !countryCode.empty() && EqualIgnoringCase(countryCode, I18n::CountryCode());
    // Austin in Texas gives "Austin, Texas" even for somebody in the US, as that code is tested
    // first. Lyon gives "Lyon, France", but just "Lyon" when I18n's country is FR. Without a city,
    // "France" stands alone with no comma.
    const std::string second = countryCode == "US" ? regionName : isHere ? "" : country;
    return Trimmed(first + (first.empty() || second.empty() ? "" : ", ") + second);
}

}  // namespace app
