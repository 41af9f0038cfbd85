#include "document/catalog/CatalogIndexWriter.h"

#include "document/catalog/EntityReader.h"
#include "document/catalog/EntityStorage.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

// The words that a person may type for a caption or a tag: "CornerSofa" is "cornersofa", "corner" and "sofa".
std::set<std::string> WordsOf(const std::string& text) {
    static const Regex words("\\p{Lu}?[\\p{Ll}\\d]+|[\\p{L}\\d]+"), whole("[\\p{L}\\d]+");
    std::set<std::string> found;
    for (const Regex* pattern : {&words, &whole})
        for (const auto& match : pattern->FindAll(text)) found.insert(ToLower(match.Text()));
    return found;
}

}  // namespace

CatalogIndexWriter::Report CatalogIndexWriter::Write(const Path& folder) {
    Report report;
    CatalogIndexWriter writer;
    std::string files;
    for (const char* root : {"Models", "Textures"}) {
        for (const std::string& name : Resources::List(root, Resources::Kind::Text)) {
            const std::string file = name + ".xml";
            const auto path = Resources::Find(file, Resources::Kind::Text);
            if (!path || path->extension() != ".xml") continue;
            pugi::xml_document document;
            const auto result = document.load_file(path->c_str());
            const Ref<Entity> entity = EntityReader::Read(
                document.document_element(), {},
                {.parentPath = Path(name).parent_path().string(), .id = Path(name).filename().string()});
            if (!entity || file.find_first_of(":;") != file.npos) {
                Log::Error(Concat(file, " is no catalog entity: ", result.description()));
                ++report.faulty;
                continue;
            }
            files += file + "\n";
            writer.Add(file, *entity);
            ++report.files;
        }
    }
    for (const auto& [id, paths] : writer.ids_) {
        if (paths.size() == 1 || Contains(id, "-")) continue;
        Log::Error(
            Concat("The id ", id, " belongs to ", paths.size(), " files: ", *paths.begin(), ", ", *paths.rbegin()));
        ++report.faulty;
    }
    report.isWritten = WriteFile(folder / "Index", files) && Save(folder / "EntityIndex", writer.ids_) &&
                       Save(folder / "TagsIndex", writer.tags_) && Save(folder / "KeywordsIndex", writer.keywords_);
    return report;
}

void CatalogIndexWriter::Add(const std::string& file, const Entity& entity) {
    ids_[entity.id].insert(file);
    // Whether an item is new depends on the day of the question, so all that have a date are listed.
    if (entity.attributes.Has("Added")) tags_[EntityStorage::IsNewTag].insert(file);
    for (const std::string& tag : entity.tags) {
        if (tag == EntityStorage::IsNewTag) continue;
        tags_[tag].insert(file);
        for (const std::string& word : WordsOf(tag)) keywords_[word].insert(file);
    }
    if (entity.tags.empty()) return;
    for (const std::string& word : WordsOf(entity.caption)) keywords_[word].insert(file);
}

bool CatalogIndexWriter::Save(const Path& path, const Lists& lists) {
    std::string text;
    for (const auto& [key, files] : lists) {
        if (key.empty() || key.find_first_of(":\r\n") != key.npos) {
            Log::Error(Concat("\"", key, "\" can't be a key of ", path.filename().string()));
            continue;
        }
        text += key + ":" + Join({files.begin(), files.end()}, ";") + "\n";
    }
    return WriteFile(path, text);
}

}  // namespace document
