#pragma once

#include <map>
#include <set>
#include <string>

#include "document/catalog/Entity.h"
#include "engine/base/Files.h"

namespace document {

// Makes the texts by which the catalog finds its definition files without opening them: "Index", "EntityIndex",
// "TagsIndex" and "KeywordsIndex". Run it after every change to the files below "Models" and "Textures".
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
    using Lists = std::map<std::string, std::set<std::string>>;  // files by key

    void Add(const std::string& file, const Entity& entity);
    static bool Save(const Path& path, const Lists& lists);

    Lists ids_, tags_, keywords_;
};

}  // namespace document
