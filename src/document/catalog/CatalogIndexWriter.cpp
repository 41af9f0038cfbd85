/*
 * Reads the catalog entities under two roots and writes five text lists about them. Write gathers
 * entries through Read, which throws for a file that can't be indexed, sorts them, and groups
 * their paths by id, tag and keyword. Faulty files are counted and left out, while doubled ids are
 * logged and counted but still written.
 */
#include "document/catalog/CatalogIndexWriter.h"

#include <algorithm>
#include <stdexcept>

#include "document/catalog/EntityReader.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/ItemCard.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/resources/Resources.h"

namespace document {

CatalogIndexWriter::Report CatalogIndexWriter::Write(const Path& folder) {
    Report report;
    std::vector<Entry> entries;
    for (const char* root : {"Models", "Textures"}) {
        for (const std::string& name : Resources::List(root, Resources::Kind::Text)) {
            const auto path = Resources::Find(name + ".xml", Resources::Kind::Text);
            // A text resource that isn't an .xml file counts neither as read nor as faulty.
            if (!path || path->extension() != ".xml") continue;
            ++(Guarded(name, [&] { entries.push_back(Read(name)); }) ? report.files : report.faulty);
        }
    }
    // Files and cards are looked up by path; the lists follow the order of items.
    std::vector<std::string> files, cards;
    for (const Entry& entry : entries) {
        files.push_back(entry.path + "\n");
        if (!entry.card.empty()) cards.push_back(entry.card + "\n");
    }
    std::sort(files.begin(), files.end());
    std::sort(cards.begin(), cards.end());
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) {
        const ItemCard card = ItemCard::Read(a.card), other = ItemCard::Read(b.card);
        // Items that sort alike go by path, so that the same catalog gives the same lists.
        return ItemCard::IsBefore(card, other) || (!ItemCard::IsBefore(other, card) && a.path < b.path);
    });
    Lists ids, tags, keywords;
    // Paths are appended in the sorted order, which is why the sort has to come first.
    for (const Entry& entry : entries) {
        ids[entry.id].push_back(entry.path);
        for (const std::string& tag : entry.tags) tags[tag].push_back(entry.path);
        for (const std::string& word : entry.keywords) keywords[word].push_back(entry.path);
    }
    report.faulty += LogDoubled(ids);
    // The first write that fails ends the chain, and the lists after it aren't written.
    report.isWritten = WriteFile(folder / "Index", Join(files, "")) && Save(folder / "EntityIndex", ids) &&
                       Save(folder / "TagsIndex", tags) && Save(folder / "KeywordsIndex", keywords) &&
                       WriteFile(folder / "ItemsIndex", Join(cards, ""));
    return report;
}

CatalogIndexWriter::Entry CatalogIndexWriter::Read(const std::string& name) {
    // A file that can't be read becomes an empty text, which the parser refuses below.
    const std::string text = Resources::Read(name + ".xml").value_or("");
    pugi::xml_document document;
    if (const auto result = document.load_buffer(text.data(), text.size()); !result)
        throw std::runtime_error(result.description());
    // "Models/Chairs/A" gives the parent "Models/Chairs" and the id "A".
    const size_t slash = name.rfind('/');
    const Ref<Entity> entity = EntityReader::Read(document.document_element(), {},
                                                  {.parentPath = name.substr(0, slash), .id = name.substr(slash + 1)});
    if (!entity) throw std::runtime_error(Concat("\"", document.document_element().name(), "\" is no catalog entity"));

    Entry entry{.path = name + ".xml", .id = entity->id};
    // An entity without tags is listed by its path and id only.
    if (!entity->tags.empty()) {
        const auto keywords = ItemCard::KeywordsOf(*entity);
        entry.keywords.assign(keywords.begin(), keywords.end());
        if (!entity->caption.empty()) entry.keywords.push_back(ItemCard::NameKeyOf(entity->caption));
        entry.card = ItemCard::Write(*Make<FurnitureInfo>(entity));
        entry.tags = entity->tags;
        // Whether an item is new depends on the day of the question, so all that have a date are listed.
        std::erase(entry.tags, EntityStorage::IsNewTag);
        // Erased above, so that an item that already has the tag isn't listed twice.
        if (entity->attributes.Has("Added")) entry.tags.push_back(EntityStorage::IsNewTag);
        entry.tags.push_back("");  // all items
    }
    // These characters separate keys, paths and lines in the lists, so one inside a name would
    // split an entry wrongly.
    for (const auto* keys : {&entry.tags, &entry.keywords})
        for (const std::string& key : *keys)
            if ((key + name).find_first_of(":;\r\n") != key.npos)
                throw std::runtime_error(Concat("its name and tags can't hold ':' or ';': ", key));
    return entry;
}

int CatalogIndexWriter::LogDoubled(const Lists& ids) {
    int doubled = 0;
    for (const auto& [id, files] : ids) {
        if (files.size() == 1 || Contains(id, "-")) continue;
        Log::Error(Concat("The id ", id, " belongs to ", Join(files, " and ")));
        ++doubled;
    }
    return doubled;
}

bool CatalogIndexWriter::Save(const Path& path, const Lists& lists) {
    std::string text;
    // A key "sofa" with two files becomes "sofa:Models/A.xml;Models/B.xml"; the empty key of all
    // items makes a line that starts with ":".
    for (const auto& [key, files] : lists) text += key + ":" + Join(files, ";") + "\n";
    return WriteFile(path, text);
}

}  // namespace document
