/*
 * Writes the records and pictures of stored projects into their folders, reads them back and
 * clears them away. Saving goes through SaveFile, which skips a picture the record doesn't have;
 * loading fills a record from its metadata and then makes up from the document's file what is
 * still missing. A document's text becomes a Project in OpenProjectFromXml, which answers null
 * where it fails. BuildProjectData ties the parts together: it takes a record from the session,
 * has it autosaved if that is due, adds the pictures and hands it to the caller's save.
 */
#include "document/storage/ProjectStorage.h"

#include <algorithm>
#include <cmath>

#include "document/core/ErrorHelper.h"
#include "document/core/ReadingOrder.h"
#include "document/core/SerializationHelper.h"
#include "document/core/TextureUtils.h"
#include "document/core/XmlHelper.h"
#include "document/core/XmlWriter.h"
#include "document/model/Project.h"
#include "document/model/RoomTypes.h"
#include "document/storage/AutosaveStorage.h"
#include "document/storage/CustomImages.h"
#include "document/storage/DamagedMetadata.h"
#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/base/UnfinishedWrites.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

// In the order in which they are deleted: whenever that is cut short, what is left is the project, or an order to
// delete it elsewhere too.
constexpr const char* kFileNames[] = {
    ProjectStorage::ScreenshotFileName,       ProjectStorage::ThumbnailFileName,
    ProjectStorage::Screenshot2dFeetFileName, ProjectStorage::Screenshot2dMetersFileName,
    ProjectStorage::ProjectFileName,          ProjectStorage::MetadataFileName};
// Indexed by RenderingStatus, for writing and for reading, so the order must be that of the enum.
constexpr const char* kStatusNames[] = {"None", "Pending", "Complete"};
constexpr char kDeleted[] = "deleted=\"True\"";           // older versions didn't say so
constexpr int64_t kLastTick = 3'155'378'975'999'999'999;  // of the year 9999

// Bytes that are not there count as saved and leave the file on disk as it is. Bytes without a
// folder to put them in are a failure.
bool SaveFile(const ProjectData& record, const char* name, const ProjectData::Bytes& bytes) {
    return !bytes || (!record.directoryPath.empty() && WriteFile(record.GetFilePath(name), *bytes));
}

// Reads one attribute into the record. A number that is none is told and leaves the value as it is.
class MetadataReader {
public:
    MetadataReader(const ProjectData& record, pugi::xml_node node) : record_(record), node_(node) {}

    void Read(const char* name, std::string& value) const {
        if (const auto attribute = node_.attribute(name)) value = attribute.value();
    }
    void Read(const char* name, bool& value) const {
        if (const auto attribute = node_.attribute(name)) value = std::string_view(attribute.value()) == "True";
    }
    void Read(const char* name, float& value) const {
        const std::string_view text = node_.attribute(name).value();
        if (text.empty()) return;
        if (const auto number = ParseFloat(text); number && std::isfinite(*number)) value = *number;
        else Refuse(name, text);
    }
    void Refuse(const char* name, std::string_view text) const {
        ErrorHelper::LogError(Concat("Unreadable \"", name, "\" in ", record_.GetMetadataPath(), ": ", text));
    }

private:
    const ProjectData& record_;
    pugi::xml_node node_;
};

// The record's room type if the table has it, else the document's, else none: that is the same in every edition.
std::string ValidRoomType(const ProjectData& record) {
    // An empty table can't tell a valid type from another, so the record's own is believed.
    if (RoomBuilderStorage::RoomTypesInfo().empty() ||
        (!record.roomType.empty() && RoomBuilderStorage::Has(record.roomType)))
        return record.roomType;
    if (!record.roomType.empty()) ErrorHelper::LogError("Invalid roomType in project:" + record.roomType);
    static const auto* attribute = new Regex("RoomType=\"([^\"]+)\"");
    std::string text = record.LoadFile(ProjectStorage::ProjectFileName).value_or("");
    // One that holds no room alone says so with an empty type; the rooms in it have theirs.
    const std::string tag = text.substr(0, text.find('>', text.find("<Project")));
    // The tag decides once it has the attribute: an empty type doesn't match the expression and
    // gives AnyRoom, though rooms further down have theirs. Without the attribute the first type
    // anywhere in the text is taken.
    if (Contains(tag, " RoomType=")) text = tag;
    const auto match = attribute->Find(text);
    return match && RoomBuilderStorage::Has(match->Group(1)) ? match->Group(1) : RoomTypes::AnyRoom;
}

// Files carry this name until they are whole; older versions left it behind when they were stopped.
constexpr char kUnfinished[] = "tmp_";

bool IsWholeProject(const Path& path) {
    const auto text = ReadFile(path);
    pugi::xml_document document;
    return text && document.load_buffer(text->data(), text->size()) && document.child("Project");
}

}  // namespace

bool ProjectStorage::SaveProject(const ProjectData& record) {
    if (!record.project.empty()) return SaveFile(record, ProjectFileName, record.project);
    ErrorHelper::LogError("There is no document to save in " + record.directoryPath);
    return false;
}

bool ProjectStorage::SaveDocumentAndMetadata(const ProjectData& record) {
    // Where there is a document already, its metadata stay until the new one is safe.
    if (FileExists(record.GetProjectPath())) return SaveProject(record) && SaveMetadata(record);
    // The first time the metadata go first, so a document that is there has its title and id
    // beside it.
    return SaveMetadata(record) && SaveProject(record);
}

bool ProjectStorage::SaveThumbnail(const ProjectData& record) {
    return SaveFile(record, ThumbnailFileName, record.thumbnail);
}

void ProjectStorage::FinishInterruptedWrites(const Path& folder) {
    for (const Path& file : ListFiles(folder)) {
        const std::string name = file.filename().string();
        for (const char* known : kFileNames) {
            const std::string final = known;
            if (name != kUnfinished + final && !(name.starts_with(final + ".") && name.ends_with(kUnfinishedEnding)))
                continue;
            const Path target = folder / final;
            // A leftover becomes the project when there is none yet and it parses as a whole.
            // After that the target exists, so further leftovers are deleted, as is one beside a
            // finished file.
            if (final == ProjectFileName && !FileExists(target) && IsWholeProject(file)) RenameFile(file, target);
            else DeleteFileOrFolder(file);
        }
    }
}

void ProjectStorage::DeleteFiles(const Path& folder, bool keepsMetadata) {
    // Leftovers are dealt with first, as they would keep the folder from being removed. One that
    // is renamed to the project here is deleted in the loop.
    FinishInterruptedWrites(folder);
    // The names are compared by address, which works because kFileNames holds the same constants.
    for (const char* name : kFileNames)
        if (!keepsMetadata || name != MetadataFileName) DeleteFileOrFolder(folder / name);
    // A folder that isn't empty can't be removed this way. The error is taken here and not thrown,
    // as it is expected when the metadata stay.
    std::error_code isInUse;
    std::filesystem::remove(folder, isInUse);
}

bool ProjectStorage::IsDeleted(const Path& folder) {
    // An empty folder passes the first two tests, but without metadata there is no mark to find,
    // so it doesn't count as deleted.
    const auto files = ListFiles(folder);
    return ListFolders(folder).empty() &&
           std::ranges::all_of(files, [](const Path& file) { return file.filename() == MetadataFileName; }) &&
           Contains(ReadFile(folder / MetadataFileName).value_or(""), kDeleted);
}

bool ProjectStorage::SaveMetadata(const ProjectData& record) {
    const auto flag = [](bool value) { return value ? "True" : "False"; };
    XmlWriter writer;
    writer.Begin("metadata");
    writer.Attribute("id", record.remoteId);
    writer.Attribute("title", record.title);
    writer.Attribute("roomType", record.roomType);
    writer.Attribute("styles", JoinStyles(record.styles));
    writer.Attribute("renderingStatus", kStatusNames[size_t(record.renderingStatus)]);
    writer.Attribute("updatedTicks", ToText(record.updated));
    // Two flags hold three qualities: IsHdRender stands for FullHD, and HD itself sets neither.
    writer.Attribute("IsHdRender", flag(record.renderQuality == RenderQualityType::FullHD));
    writer.Attribute("IsUltraHDRender", flag(record.renderQuality == RenderQualityType::UltraHD));
    writer.Attribute("IsPanoramaRender", flag(record.isPanoramaRender));
    // The sizes come from the methods, so one known from the server is written where the record
    // has none, and is the record's own when read back.
    writer.Attribute("RoomWidth", ToText(record.RoomWidth()));
    writer.Attribute("RoomLength", ToText(record.RoomLength()));
    writer.Attribute("RoomArea", ToText(record.RoomArea()));
    if (record.published) writer.Attribute("published", "True");
    if (!record.waitsFor.empty()) writer.Attribute("waitsFor", record.waitsFor);
    // The area goes out under both names; FillMetadataFromXml reads this one last, so it wins.
    if (record.RoomArea() > 0.0001f) writer.Attribute("roomArea", ToText(record.RoomArea()));
    if (!record.roomShapeIndex.empty()) writer.Attribute("roomShapeIndex", record.roomShapeIndex);
    // IsDeleted looks for this attribute in the raw text, so its name and value must match
    // kDeleted.
    writer.Attribute("deleted", flag(record.isDeleted));
    writer.End();
    return SaveFile(record, MetadataFileName, writer.Result());
}

bool ProjectStorage::SaveImages(const ProjectData& record) {
    bool isSaved = SaveFile(record, ScreenshotFileName, record.screenshot);
    isSaved &= SaveFile(record, Screenshot2dFeetFileName, record.screenshot2dFeet);
    isSaved &= SaveFile(record, Screenshot2dMetersFileName, record.screenshot2dMeters);
    isSaved &= SaveThumbnail(record);
    // KeepCustomImages stands first so that it runs even after a picture failed. For the same
    // reason the calls above use &= and don't stop at a failure.
    return KeepCustomImages(record) && isSaved;
}

bool ProjectStorage::KeepCustomImages(const ProjectData& record) {
    bool areKept = true;
    for (const auto& name : CustomImages::FindCustomImages(record.project))
        areKept &= CustomImages::MarkAsPermanent(name);
    return areKept;
}

void ProjectStorage::FillMetadataFromXml(ProjectData& record, pugi::xml_node metadata, int64_t lastWrite) {
    // Some other element, or one without attributes, leaves the record untouched, its time
    // included.
    if (std::string_view(metadata.name()) != "metadata" || !metadata.first_attribute()) return;
    const MetadataReader reader(record, metadata);
    reader.Read("id", record.remoteId);
    reader.Read("published", record.published);
    reader.Read("waitsFor", record.waitsFor);
    reader.Read("roomType", record.roomType);
    if (const std::string_view styles = metadata.attribute("styles").value(); !styles.empty())
        record.styles = SplitStyles(styles);
    reader.Read("title", record.title);
    // Starting from the record's quality keeps it when neither flag is given. If both are set,
    // UltraHD wins.
    bool isFullHd = record.renderQuality == RenderQualityType::FullHD;
    bool isUltraHd = record.renderQuality == RenderQualityType::UltraHD;
    reader.Read("IsHdRender", isFullHd);
    reader.Read("IsUltraHDRender", isUltraHd);
    record.renderQuality = isUltraHd  ? RenderQualityType::UltraHD
                           : isFullHd ? RenderQualityType::FullHD
                                      : RenderQualityType::HD;
    reader.Read("IsPanoramaRender", record.isPanoramaRender);
    reader.Read("RoomWidth", record.roomWidth);
    reader.Read("RoomLength", record.roomLength);
    reader.Read("RoomArea", record.roomArea);
    reader.Read("roomArea", record.roomArea);
    reader.Read("roomShapeIndex", record.roomShapeIndex);

    if (const auto status = metadata.attribute("renderingStatus")) {
        // A status may be a name in any case or its number: "pending" and "1" both give Pending.
        // One that is neither is logged and counts as None.
        record.renderingStatus = RenderingStatus::None;
        bool isKnown = false;
        for (int i = 0; i < 3; ++i)
            if (EqualIgnoringCase(status.value(), kStatusNames[i]) || ParseInt(status.value()) == i)
                record.renderingStatus = RenderingStatus(i), isKnown = true;
        if (!isKnown) reader.Refuse("renderingStatus", status.value());
    }
    record.updated = lastWrite;
    if (const auto updated = metadata.attribute("updatedTicks")) {
        const auto ticks = ParseInt64(updated.value());
        // Ticks below zero or past the last year are refused, and the time of the last write
        // stays.
        if (ticks && *ticks >= 0 && *ticks <= kLastTick) record.updated = *ticks;
        else reader.Refuse("updatedTicks", updated.value());
    }
}

void ProjectStorage::LoadMetadataInfoFromDisk(ProjectData& record) {
    const auto text = record.LoadFile(MetadataFileName);
    if (text) {
        pugi::xml_document document;
        const std::string path = record.GetMetadataPath();
        pugi::xml_node metadata = XmlHelper::Parse(document, *text, path);
        if (DamagedMetadata::IsDamaged(metadata)) metadata = DamagedMetadata::Salvage(*text, document);
        FillMetadataFromXml(record, metadata, LastWriteTicks(path));
    }
    const std::string project = record.GetProjectPath();
    if (!FileExists(project)) return;
    if (record.updated == 0) record.updated = LastWriteTicks(project);
    // This comes before the title, which is made from the type: an untitled project in folder
    // "3f9a27c1" gets the type's title and "3f9a2".
    record.roomType = ValidRoomType(record);
    if (record.title.empty())
        record.title = ToReadingOrder(RoomBuilderStorage::GetRoomTypeInfo(record.roomType).Title()) + " " +
                       Characters(Path(record.directoryPath).stem().string(), 0, 5);
}

void ProjectStorage::LoadMetadataInfoFromAssets(ProjectData& record) {
    pugi::xml_document document;
    const auto text = Resources::Read(record.GetMetadataPath());
    // No file time is asked for here; metadata without ticks count as changed now.
    if (text) FillMetadataFromXml(record, XmlHelper::Parse(document, *text, record.GetMetadataPath()), Clock::UtcNow());
}

Ref<Project> ProjectStorage::OpenProjectFromXml(std::string_view projectXml, const std::string& projectPath,
                                                const std::string& remoteId) {
    if (projectXml.empty()) {
        ErrorHelper::LogError("projectXml is null, projectPath: " + projectPath);
        return nullptr;
    }
    try {
        const auto project = Project::Open(projectXml);
        // Such a project was read with an empty building, so handing it out would let a later save
        // lose its rooms.
        if (project->revision > Project::kCurrentRevision) {
            ShowRevisionErrorMessageBox();
            return nullptr;
        }
        auto& parents = project->parentsId;
        if (!remoteId.empty() && std::find(parents.begin(), parents.end(), remoteId) == parents.end())
            parents.push_back(remoteId);
        return project;
    } catch (const std::exception& error) {
        ErrorHelper::LogError("Unable to open project, projectPath: " + projectPath + ": " + error.what());
        return nullptr;
    }
}

bool ProjectStorage::IsTooNew(std::string_view projectXml) {
    pugi::xml_document document;
    // A text that doesn't parse isn't too new, and one without a revision counts as 1.
    return document.load_buffer(projectXml.data(), projectXml.size()) &&
           DeserializeProperty(document.document_element(), "Revision", 1) > Project::kCurrentRevision;
}

// ---- Pictures ----

bool ProjectStorage::ThumbnailNeedResize(const Texture& texture, int longestSide) {
    return std::max(texture.Width(), texture.Height()) > longestSide;
}

bool ProjectStorage::ResizeIfNeed(Texture& texture, int longestSide) {
    if (!ThumbnailNeedResize(texture, longestSide)) return false;
    // 1600 x 1200 with a longest side of 512 gives a factor of 0.32 and 512 x 384. The lower bound
    // of 1 keeps a thin picture alive: 5000 x 2 would come to a height of 0.
    const float factor = float(longestSide) / float(std::max(texture.Width(), texture.Height()));
    TextureUtils::Shrink(texture, std::max(1, Round(factor * float(texture.Width()))),
                         std::max(1, Round(factor * float(texture.Height()))));
    return true;
}

// A picture that is small enough already gets its screenshot's bytes, without being encoded again.
// Otherwise the given texture itself shrinks.
std::string ProjectStorage::MakeThumbnail(Texture& texture, std::string_view screenshot, int longestSide) {
    return ResizeIfNeed(texture, longestSide) ? Pictures::EncodeJpeg(texture) : std::string(screenshot);
}

void ProjectStorage::BuildProjectData(const Ref<IProjectSession>& session,
                                      std::function<void(Ref<ProjectData>, Done)> save, Done done,
                                      bool screenshotWithMeasurements) {
    const Ref<ProjectData> record = session ? session->CreateProjectData() : nullptr;
    if (!record) return done(false);
    if (session->IsSaveDue()) AutosaveStorage::SaveNow(record, nullptr, false);
    // The record and both callbacks are captured by value, since the shot may come after this
    // method has returned.
    session->TakeShot(
        [=](Ref<Texture> shot) {
            // A project without its picture is still worth saving.
            if (shot && !shot->IsEmpty()) {
                // The full picture is encoded first, because MakeThumbnail may shrink the texture.
                // Its pixels aren't needed after that, so it is destroyed before saving.
                record->screenshot = Pictures::EncodeJpeg(*shot);
                record->thumbnail = MakeThumbnail(*shot, *record->screenshot, record->ThumbnailMaxWidth());
                shot->Destroy();
            }
            save(record, done);
        },
        screenshotWithMeasurements);
}

}  // namespace document
