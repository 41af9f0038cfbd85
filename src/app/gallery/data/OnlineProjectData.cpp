/*
 * Gives one project of the server its picture addresses and its likes, and writes the user's own
 * edits back into the JSON page that it was read from. OnlineProjectsStorage fills the record and
 * points `source_` at the project's object in that page. That pointer is weak: once nothing holds
 * the page any more, the edits do nothing. While the page is kept, records that are built from it
 * later contain them. The likes aren't fixed values, but are worked out by SocialApi at each call.
 */
#include "app/gallery/data/OnlineProjectData.h"

#include <nlohmann/json.hpp>

#include "app/server/api/ServerTime.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/social/api/SocialApi.h"
#include "app/ui/GuiUtils.h"
#include "document/core/CacheProvider.h"
#include "document/core/ErrorHelper.h"
#include "document/core/TextureUtils.h"

namespace app {

using namespace document;

namespace {

// The member, made anew where it is missing or of another kind.
Json& Member(Json& project, const char* key, Json empty) {
    Json& member = project[key];
    // For a missing key, [] has just put in a null, whose type differs too, so one test covers
    // both cases. A "comments" that is null becomes an empty array.
    if (member.type() != empty.type()) member = std::move(empty);
    return member;
}

// Gives end() when no entry has the id, so callers compare before they use it.
Json::iterator FindComment(Json& comments, const std::string& id) {
    return std::find_if(comments.begin(), comments.end(),
                        [&](const Json& each) { return each.is_object() && JsonText(each, "id") == id; });
}

}  // namespace

OnlineProjectData::OnlineProjectData(std::string id, Ref<UserTopInfo> owner)
    : id(std::move(id)), owner_(std::move(owner)) {}
OnlineProjectData::~OnlineProjectData() = default;

bool OnlineProjectData::Liked() const { return SocialApi::GetValidLikes(id, liked_, likesCount_).liked; }
int OnlineProjectData::LikesCount() const { return SocialApi::GetValidLikes(id, liked_, likesCount_).likesCount; }

// ---- Pictures ----

const std::string& OnlineProjectData::GetTextureUrl(ItemTypeEnum size, bool is2D) const {
    // Read at each call, so the same record gives the other plan's address once the unit changes.
    const Plan& plan = GuiUtils::UseInches() ? imperialPlan : metricPlan;
    if (size == ItemTypeEnum::Large) return is2D ? plan.largeUrl : largeUrl3D;
    return is2D ? plan.mediumUrl : mediumUrl3D;
}

void OnlineProjectData::LoadTextureAsync(PictureCallback callback, bool isFullScreen, bool is2D) {
    ImagesApi::DownloadAndCacheTexture(GetTextureUrl(isFullScreen ? ItemTypeEnum::Large : ItemTypeEnum::Medium, is2D),
                                       std::move(callback), {.showError = true});
}

void OnlineProjectData::LoadFullScreenTextureAsync(PictureCallback callback, bool is2D,
                                                   Ref<Texture> loadedTexture) const {
    if (isPanoramaRender) return callback(std::move(loadedTexture));
    const std::string &large = GetTextureUrl(ItemTypeEnum::Large, is2D),
                      &thumbnail = GetTextureUrl(ItemTypeEnum::Medium, is2D);
    if (!loadedTexture || loadedTexture->IsEmpty()) {
        // The thumbnail is preferred here; the whole picture serves only where there is none.
        const std::string& url = thumbnail.empty() ? large : thumbnail;
        if (url.empty()) return;
        DownloadManager::DownloadTexture(
            url, [callback](Ref<Texture> texture, Ref<WebRequest>) { callback(std::move(texture)); }, false, true);
        return;
    }
    // The whole picture is taken only if its bytes are in the cache already; nothing is downloaded
    // at this point. Otherwise a copy of the card's texture goes out, so the receiver doesn't hold
    // the card's own.
    const auto cached = large.empty() ? std::nullopt : CacheProvider::GetItem(large);
    const Ref<Texture> texture = cached ? TextureUtils::LoadFromBytes(*cached) : TextureUtils::GetClone(loadedTexture);
    ErrorHelper::LogTextureError(texture.Get(), cached ? large : id);
    callback(texture);
}

// ---- The page in the cache ----

void OnlineProjectData::UpdateCacheProject(const CommentInfo& comment) {
    // The lock keeps the whole page alive until the edit is done.
    const auto source = source_.lock();
    if (!source) return;
    const auto sender = comment.Sender();
    // A time without a zone is read as local time.
    Member(*source, "comments", Json::array())
        .push_back({{"id", comment.id},
                    {"accountId", sender->UserId()},
                    {"username", sender->Name()},
                    {"avatar", sender->avatar},
                    {"text", comment.text},
                    {"created", ServerTime::Write(comment.created)}});
}

void OnlineProjectData::DeleteCommentFromCacheProject(const CommentInfo& comment) {
    const auto source = source_.lock();
    if (!source) return;
    Json& list = Member(*source, "comments", Json::array());
    if (const auto entry = FindComment(list, comment.id); entry != list.end()) list.erase(entry);
}

void OnlineProjectData::EditCommentFromCacheProject(const CommentInfo& comment) {
    const auto source = source_.lock();
    if (!source) return;
    Json& list = Member(*source, "comments", Json::array());
    // Only these three members change; the sender and the time stay. A comment that the page
    // doesn't have isn't added.
    if (const auto entry = FindComment(list, comment.id); entry != list.end())
        entry->update({{"text", comment.text}, {"liked", comment.liked}, {"likesCount", comment.likesCount}});
}

void OnlineProjectData::UpdateEditableCacheProject(bool isEditable) {
    if (const auto source = source_.lock()) Member(*source, "visibility", Json::object())["editable"] = isEditable;
}

}  // namespace app
