#include "document/catalog/CatalogIndexWriter.h"

#include <algorithm>
#include <stdexcept>

#include "document/catalog/EntityReader.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/catalog/ItemCard.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/resources/Resources.h"

namespace document {

CatalogIndexWriter::Report CatalogIndexWriter::Write(const Path& folder) {
    Report report;
    CatalogIndexWriter writer;
    for (const char* root : {"Models", "Textures"}) {
        for (const std::string& name : Resources::List(root, Resources::Kind::Text)) {
            const auto path = Resources::Find(name + ".xml", Resources::Kind::Text);
            if (!path || path->extension() != ".xml") continue;
            ++(Guarded(name, [&] { writer.Add(name); }) ? report.files : report.faulty);
        }
    }
    report.faulty += writer.ids_.LogDoubled();
    std::sort(writer.cards_.begin(), writer.cards_.end(), [](const std::string& a, const std::string& b) {
        return ItemCard::IsBefore(ItemCard::Read(a), ItemCard::Read(b));
    });
    report.isWritten = WriteFile(folder / "Index", writer.files_) && writer.ids_.Save(folder / "EntityIndex") &&
                       writer.tags_.Save(folder / "TagsIndex") && writer.keywords_.Save(folder / "KeywordsIndex") &&
                       WriteFile(folder / "ItemsIndex", Join(writer.cards_, "\n"));
    return report;
}

void CatalogIndexWriter::Add(const std::string& name) {
    const std::string file = name + ".xml";
    if (file.find_first_of(":;") != file.npos) throw std::runtime_error("its name holds ':' or ';'");
    const std::string text = Resources::Read(file).value_or("");
    pugi::xml_document document;
    if (const auto result = document.load_buffer(text.data(), text.size()); !result)
        throw std::runtime_error(result.description());
    const size_t slash = name.rfind('/');
    const Ref<Entity> entity = EntityReader::Read(document.document_element(), {},
                                                  {.parentPath = name.substr(0, slash), .id = name.substr(slash + 1)});
    if (!entity) throw std::runtime_error(Concat("\"", document.document_element().name(), "\" is no catalog entity"));
    if (!entity->tags.empty()) cards_.push_back(ItemCard::Write(*Make<FurnitureInfo>(entity)));

    files_ += file + "\n";
    ids_.Add(entity->id, file);
    // Whether an item is new depends on the day of the question, so all that have a date are listed.
    if (entity->attributes.Has("Added")) tags_.Add(EntityStorage::IsNewTag, file);
    for (const std::string& tag : entity->tags) {
        if (tag != EntityStorage::IsNewTag) tags_.Add(tag, file);
        for (const std::string_view maker : {"Collection", "Brand"})
            if (tag.starts_with(maker)) AddWords(tag.substr(maker.size()), file);
        if (!FurnitureCategoriesStorage::IsOptionTag(tag)) AddWords(tag, file);
    }
    if (entity->tags.empty()) return;
    AddWords(entity->caption, file);
    AddWords(entity->attributes.Get("Words"), file);
}

// What a person may type: "CornerSofas" is "cornersofas", "corner", "sofas" and "sofa".
void CatalogIndexWriter::AddWords(std::string_view text, const std::string& file) {
    if (!Contains(text, " ")) keywords_.Add(ToLower(text), file);
    for (const std::string& word : GetWords(text)) {
        keywords_.Add(ToLower(word), file);
        keywords_.Add(FurnitureSearchStorage::ToSingleNumber(ToLower(word)), file);
    }
}

void CatalogIndexWriter::Lists::Add(std::string_view key, const std::string& file) {
    if (key.empty()) return;
    if (key.find_first_of(":\r\n") != key.npos) {
        Log::Error(Concat(file, ": \"", key, "\" can't be a key"));
        return;
    }
    auto place = files_.find(key);
    if (place == files_.end()) place = files_.emplace(key, std::vector<std::string>()).first;
    if (place->second.empty() || place->second.back() != file) place->second.push_back(file);
}

bool CatalogIndexWriter::Lists::Save(const Path& path) const {
    std::string text;
    for (const auto& [key, files] : files_) text += key + ":" + Join(files, ";") + "\n";
    return WriteFile(path, text);
}

int CatalogIndexWriter::Lists::LogDoubled() const {
    int doubled = 0;
    for (const auto& [id, files] : files_) {
        if (files.size() == 1 || Contains(id, "-")) continue;
        Log::Error(Concat("The id ", id, " belongs to ", Join(files, " and ")));
        ++doubled;
    }
    return doubled;
}

}  // namespace document
