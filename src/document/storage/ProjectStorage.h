#pragma once

#include <functional>
#include <string>
#include <string_view>

#include <pugixml.hpp>

#include "document/storage/ProjectData.h"
#include "engine/base/Files.h"

namespace document {

class Project;

// The open project as storage sees it; the editor's session is one.
class IProjectSession : public Object {
public:
    // A new record of what is open now, with the document's text.
    virtual Ref<ProjectData> CreateProjectData() = 0;
    virtual bool IsModified() const = 0;
    // Changes that no autosave holds either.
    virtual bool IsSaveDue() const { return IsModified(); }
    virtual void SetIsModified(bool value) = 0;
    // Where the project lies from now on.
    virtual void SetDirectoryPath(const std::string& path) = 0;
    // A picture of the current view, in a later frame; none when it failed. Without measurements the size markers are
    // hidden first, and the picture is as large as the screen.
    virtual void TakeShot(std::function<void(Ref<Texture>)> callback, bool withMeasurements) = 0;
};

// The files of project folders. Each one is replaced in a single step: after a failure, or a crash at any moment, the
// one before it is still there.
class ProjectStorage {
public:
    static constexpr char ProjectFileName[] = "project.kveproj", MetadataFileName[] = "metadata.xml",
                          ScreenshotFileName[] = "screenshot.png", ThumbnailFileName[] = "thumbnail.jpg",
                          Screenshot2dFeetFileName[] = "screenshot2d_feet.jpg",
                          Screenshot2dMetersFileName[] = "screenshot2d_meters.jpg",
                          Screenshot3xFileName[] = "screenshot@3x.png";

    // One folder for each project lies in it.
    static Path MyProjectsPath() { return DataFolder() / "projects"; }

    // ---- Writing; false when a file couldn't be written, which is logged ----
    static bool SaveProject(const ProjectData& record);
    static bool SaveMetadata(const ProjectData& record);
    // In an order that never leaves a document without its title.
    static bool SaveDocumentAndMetadata(const ProjectData& record);
    // What the record doesn't hold stays as it is on the disk. Keeps the custom pictures too.
    static bool SaveImages(const ProjectData& record);
    // The user's own pictures that the document shows are kept for good, not for two weeks.
    static bool KeepCustomImages(const ProjectData& record);
    static bool SaveThumbnail(const ProjectData& record);

    // What a crash in the middle of a save left in the folder: a first document that is whole gets its name, the rest
    // goes.
    static void FinishInterruptedWrites(const Path& folder);

    // ---- Deleting. Only what is written here goes: people and other programs keep files there too ----
    // With `keepsMetadata` as an order to delete the project elsewhere as well. The folder goes when it is empty then.
    static void DeleteFiles(const Path& folder, bool keepsMetadata);
    // Whether the project was deleted so. A folder that lacks its document for any other reason may get it back: from a
    // backup, a drive that is still fetching it, or the server.
    static bool IsDeleted(const Path& folder);

    // ---- Metadata: one bad value takes its default and is logged ----
    // A damaged file stays as it is, and gives what can still be made out in it. What is lacking of title, room type
    // and time comes from the project itself.
    static void LoadMetadataInfoFromDisk(ProjectData& record);
    // Of a template in the package.
    static void LoadMetadataInfoFromAssets(ProjectData& record);
    // `lastWrite`: the time of a document that names none.
    static void FillMetadataFromXml(ProjectData& record, pugi::xml_node metadata, int64_t lastWrite);

    // ---- Opening ----
    // None for an unreadable text, which is logged under `projectPath`, and for one of a newer version, which the user
    // is told. `remoteId` becomes a parent of the project.
    static Ref<Project> OpenProjectFromXml(std::string_view projectXml, const std::string& projectPath,
                                           const std::string& remoteId = "");
    // A document of a newer version, which OpenProjectFromXml has told the user about itself.
    static bool IsTooNew(std::string_view projectXml);
    // Tells the user that the project needs a newer version, and offers to get it.
    static inline auto& ShowRevisionErrorMessageBox = *new Hook<void()>("ProjectStorage::ShowRevisionErrorMessageBox");

    // ---- Pictures ----
    static bool ThumbnailNeedResize(const Texture& texture, int longestSide);
    // Scales it down to that side. False when it is small enough.
    static bool ResizeIfNeed(Texture& texture, int longestSide);
    // The texture's JPEG when it had to be scaled down, else the given bytes.
    static std::string MakeThumbnail(Texture& texture, std::string_view screenshot, int longestSide);

    using Done = std::function<void(bool)>;
    // A record of the open project with a fresh picture, handed to `save`, which reports by its second argument.
    // Changes that nothing holds yet are autosaved first. Without a session, or when it fails, `done` gets false.
    static void BuildProjectData(const Ref<IProjectSession>& session, std::function<void(Ref<ProjectData>, Done)> save,
                                 Done done, bool screenshotWithMeasurements);
};

}  // namespace document
