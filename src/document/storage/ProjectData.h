#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "document/core/UnitBase.h"
#include "document/model/RoomStyles.h"
#include "document/storage/IProjectData.h"
#include "engine/base/Event.h"

namespace document {

enum class RenderingStatus { None, Pending, Complete };

// What the server knows of a room's size, in metres.
struct ServerRoomSize {
    float width = 0, length = 0, area = 0;
};

// A stored project, or a render of one, as the lists know it: what its folder's metadata file says. ProjectStorage
// reads and writes its files.
class ProjectData final : public IProjectData {
public:
    // A picture as its file holds it, PNG or JPEG; none when there is none to save.
    using Bytes = std::optional<std::string>;

    // The folder; empty before the first save. A template's is a resource path.
    std::string directoryPath;
    // The document's text, while it waits to be saved.
    std::string project;
    Bytes screenshot, thumbnail, screenshot2dFeet, screenshot2dMeters;

    std::string remoteId, title, roomType;
    std::vector<RoomStyles> styles;
    RenderingStatus renderingStatus = RenderingStatus::None;
    document::RenderQualityType renderQuality = document::RenderQualityType::HD;
    bool isPanoramaRender = false;
    int64_t updated = 0;  // UTC ticks; the lists sort by it
    Ref<UnitBase> units = Make<UnitBase>();
    float roomWidth = 0, roomLength = 0, roomArea = 0;
    std::optional<ServerRoomSize> serverRoomInfo;
    // Its folder is gone; the record stays until the server has deleted its copy.
    bool isDeleted = false;
    bool published = false;
    // Who was signed in when it was last changed, until the server has got that; or when it was deleted. Empty: whoever
    // signs in next.
    std::string waitsFor;
    // A short text that is the same for rooms of about the same shape.
    std::string roomShapeIndex;
    Ref<Object> owner;

    // The author of a project, from the stored one or none. The social side answers the signed-in user's record.
    static inline auto& ResolveOwner =
        *new Hook<Ref<Object>(Ref<Object>)>("ProjectData::ResolveOwner", [](Ref<Object> owner) { return owner; });

    std::string Id() const override { return remoteId.empty() ? directoryPath : remoteId; }
    std::string RemoteId() const override { return remoteId; }
    std::string Title() const override { return title; }
    // The server's, while none is known here.
    float RoomWidth() const override { return roomWidth == 0 && serverRoomInfo ? serverRoomInfo->width : roomWidth; }
    float RoomLength() const override {
        return roomLength == 0 && serverRoomInfo ? serverRoomInfo->length : roomLength;
    }
    float RoomArea() const override { return roomArea == 0 && serverRoomInfo ? serverRoomInfo->area : roomArea; }
    bool IsPhoto() const override { return renderingStatus != RenderingStatus::None; }
    document::RenderQualityType RenderQualityType() const override { return renderQuality; }
    bool IsPanoramaRender() const override { return isPanoramaRender; }
    bool Published() const override { return published; }
    bool Supports2DPlanView() const override { return false; }
    Ref<Object> Owner() const override { return ResolveOwner(owner); }

    // A file of its folder; empty without a folder.
    std::string GetFilePath(std::string_view fileName) const;
    std::string GetProjectPath() const;
    std::string GetMetadataPath() const;
    std::string GetScreenshotPath() const;
    std::string GetThumbnailPath() const;
    // The large picture of a template.
    std::string GetScreenshotPath3x() const;
    Bytes LoadFile(std::string_view fileName) const;

    // A new record with this one's document, pictures and settings, to be saved as another project. None, and logged,
    // when the document can't be read.
    Ref<ProjectData> Clone() const;

    // Pixels of the longer side.
    int ThumbnailMaxWidth() const { return isPanoramaRender ? 1024 : 512; }
    // The thumbnail file's path. Made from the screenshot first when it is missing.
    std::string UpdateThumbnail();
    // Becomes the thumbnail, and its file, when it is larger than one may be. The texture shrinks with it.
    void RefreshThumbnail(Texture& texture);
    void LoadTextureAsync(PictureCallback callback, bool isFullScreen, bool is2D) override;
};

}  // namespace document
