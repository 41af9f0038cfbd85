/*
 * Finds a record's files in its folder, copies a stored project into a fresh record and supplies
 * the picture that stands for it in a list. Paths come from GetFilePath, and both it and LoadFile
 * answer with nothing while the record has no folder. The picture methods prefer the thumbnail
 * file; where it is missing they fall back on the screenshot, and RefreshThumbnail shrinks that
 * and has ProjectStorage write it.
 */
#include "document/storage/ProjectData.h"

#include "document/core/ErrorHelper.h"
#include "document/core/TextureUtils.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/ProjectStorage.h"
#include "engine/base/Clock.h"
#include "engine/resources/Pictures.h"

namespace document {

std::string ProjectData::GetFilePath(std::string_view fileName) const {
    return directoryPath.empty() ? std::string() : (Path(directoryPath) / fileName).string();
}
std::string ProjectData::GetProjectPath() const { return GetFilePath(ProjectStorage::ProjectFileName); }
std::string ProjectData::GetMetadataPath() const { return GetFilePath(ProjectStorage::MetadataFileName); }
std::string ProjectData::GetScreenshotPath() const { return GetFilePath(ProjectStorage::ScreenshotFileName); }
std::string ProjectData::GetThumbnailPath() const { return GetFilePath(ProjectStorage::ThumbnailFileName); }
std::string ProjectData::GetScreenshotPath3x() const { return GetFilePath(ProjectStorage::Screenshot3xFileName); }

ProjectData::Bytes ProjectData::LoadFile(std::string_view fileName) const {
    return directoryPath.empty() ? Bytes() : ReadFile(GetFilePath(fileName));
}

// Document and pictures come from the files, not from the fields, so a text still waiting in
// project is not copied. The copy has no folder and no remote id, and so can't overwrite this one.
Ref<ProjectData> ProjectData::Clone() const {
    const auto text = LoadFile(ProjectStorage::ProjectFileName);
    if (!text || text->empty()) {
        ErrorHelper::LogError("Can't create ProjectData clone, project path does not exist");
        return nullptr;
    }
    auto copy = Make<ProjectData>();
    copy->project = *text;
    copy->screenshot = LoadFile(ProjectStorage::ScreenshotFileName);
    copy->thumbnail = LoadFile(ProjectStorage::ThumbnailFileName);
    copy->screenshot2dFeet = LoadFile(ProjectStorage::Screenshot2dFeetFileName);
    copy->screenshot2dMeters = LoadFile(ProjectStorage::Screenshot2dMetersFileName);
    copy->title = MyProjectsStorage::Instance().GetAvailableProjectTitle(title);
    copy->roomType = roomType;
    copy->styles = styles;
    copy->renderingStatus = renderingStatus;
    copy->renderQuality = renderQuality;
    copy->isPanoramaRender = isPanoramaRender;
    copy->updated = Clock::UtcNow();
    copy->roomWidth = roomWidth, copy->roomLength = roomLength, copy->roomArea = roomArea;
    copy->published = published;
    copy->roomShapeIndex = roomShapeIndex;
    copy->owner = owner;
    return copy;
}

std::string ProjectData::UpdateThumbnail() {
    const std::string path = GetThumbnailPath();
    if (path.empty() || FileExists(path)) return path;
    if (thumbnail) {
        ProjectStorage::SaveThumbnail(*this);
    } else if (const Bytes picture = screenshot ? screenshot : LoadFile(ProjectStorage::ScreenshotFileName)) {
        RefreshThumbnail(*Pictures::Decode(*picture, GetScreenshotPath()));
    }
    return path;
}

void ProjectData::RefreshThumbnail(Texture& texture) {
    if (!ProjectStorage::ThumbnailNeedResize(texture, ThumbnailMaxWidth())) return;
    // The check above has made sure that the texture shrinks, so MakeThumbnail doesn't get to
    // return the empty text passed here.
    thumbnail = ProjectStorage::MakeThumbnail(texture, "", ThumbnailMaxWidth());
    ProjectStorage::SaveThumbnail(*this);
}

void ProjectData::LoadTextureAsync(PictureCallback callback, bool isFullScreen, bool) {
    const bool isThumbnail = !isFullScreen && FileExists(GetThumbnailPath());
    const std::string path = isThumbnail ? GetThumbnailPath() : GetScreenshotPath();
    // Without a file the path may be a template's, which lies among the resources. The callback
    // then runs before this method returns.
    if (!FileExists(path)) return callback(Pictures::Packaged(path));
    // The record may be let go while the picture loads, so the callback holds a reference to it.
    TextureUtils::LoadTextureAsync(path, [=, self = Ref<ProjectData>(this)](Ref<Texture> texture) {
        // This comes before the callback, which thus gets the texture already shrunk. A
        // full-screen picture keeps its size.
        if (texture && !isFullScreen && !isThumbnail) self->RefreshThumbnail(*texture);
        callback(texture);
    });
}

}  // namespace document
