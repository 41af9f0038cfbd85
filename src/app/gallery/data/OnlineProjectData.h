#pragma once

#include <memory>
#include <vector>

#include "app/server/account/UserTopInfo.h"
#include "app/ui/gallery/ItemTypeEnum.h"
#include "document/storage/IProjectData.h"

namespace app {

class CommentInfo;

// One project on the server, as a page of the gallery tells of it. Its texts come from other people; show them plain.
class OnlineProjectData final : public document::IProjectData {
public:
    OnlineProjectData(std::string id, Ref<UserTopInfo> owner);

    const std::string id;
    std::string title;
    float roomWidth = 0, roomLength = 0, roomArea = 0;
    std::vector<std::string> roomTypes;
    document::RenderQualityType renderQuality = document::RenderQualityType::HD;
    bool isPhoto = false, isPanoramaRender = false;
    bool editable = true;  // others may begin their own from it
    bool published = false;
    int64_t created = 0, updated = 0;  // local ticks; 0: not known
    std::vector<Ref<CommentInfo>> comments;
    // The picture of the room and those of its plan, each whole and as a thumbnail.
    std::string largeUrl3D, mediumUrl3D;
    struct Plan {
        std::string largeUrl, mediumUrl;
    } metricPlan, imperialPlan;

    std::string Id() const override { return id; }
    std::string RemoteId() const override { return id; }
    std::string Title() const override { return title; }
    float RoomWidth() const override { return roomWidth; }
    float RoomLength() const override { return roomLength; }
    float RoomArea() const override { return roomArea; }
    bool IsPhoto() const override { return isPhoto; }
    document::RenderQualityType RenderQualityType() const override { return renderQuality; }
    bool IsPanoramaRender() const override { return isPanoramaRender; }
    bool Published() const override { return published; }
    bool Supports2DPlanView() const override { return !GetTextureUrl(ItemTypeEnum::Large, true).empty(); }
    Ref<Object> Owner() const override { return Author(); }
    // The same; never none.
    Ref<UserTopInfo> Author() const { return UserTopInfo::FixCurrent(owner_); }

    // ---- Likes: what the server said, with what the user has done since ----
    bool Liked() const;
    int LikesCount() const;
    void SetLiked(bool liked) { liked_ = liked; }
    void SetLikesCount(int count) { likesCount_ = count; }

    // ---- Pictures ----
    // The whole picture for Large, else the thumbnail. A plan's is that with lengths in the present unit.
    const std::string& GetTextureUrl(ItemTypeEnum size, bool is2D) const;
    void LoadTextureAsync(PictureCallback callback, bool isFullScreen, bool is2D) override;
    // The best that can be had quickly, given what a card shows already. Without any picture there is no callback.
    void LoadFullScreenTextureAsync(PictureCallback callback, bool is2D, Ref<Texture> loadedTexture) const;

    // ---- The user's own changes, written into the page that it came from, which may be read again from the cache ----
    void UpdateCacheProject(const CommentInfo& comment);
    void DeleteCommentFromCacheProject(const CommentInfo& comment);
    void EditCommentFromCacheProject(const CommentInfo& comment);
    void UpdateEditableCacheProject(bool isEditable);

protected:
    ~OnlineProjectData() override;

private:
    friend class OnlineProjectsStorage;

    Ref<UserTopInfo> owner_;
    bool liked_ = false;
    int likesCount_ = 0;
    std::weak_ptr<Json> source_;  // its object in that page, as long as the cache keeps that
};

}  // namespace app
