#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "document/catalog/Entity.h"
#include "engine/base/Files.h"

namespace document {

// Makes the texts by which the catalog finds its definition files without opening them: "Index", "EntityIndex",
// "TagsIndex", "KeywordsIndex" and "ItemsIndex". Run it after every change to the files below "Models" and "Textures".
class CatalogIndexWriter {
public:
    struct Report {
        int files = 0;   // that are in the indexes
        int faulty = 0;  // that are not, or share their id with another; each is logged
        bool isWritten = false;
    };

    // Reads the definition files of all mounted resources and writes the indexes into `folder`.
    static Report Write(const Path& folder);

private:
    // What the indexes say of one file.
    struct Entry {
        std::string path, id;
        std::vector<std::string> tags, keywords;
        std::string card;  // empty for what is no item
    };
    using Lists = std::map<std::string, std::vector<std::string>>;  // files by key

    // Throws when the file holds no sound entity.
    static Entry Read(const std::string& name);
    static int LogDoubled(const Lists& ids);
    static bool Save(const Path& path, const Lists& lists);
};

}  // namespace document
