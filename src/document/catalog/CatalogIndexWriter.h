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
    // Files by key. They come in order, so each list is sorted.
    class Lists {
    public:
        void Add(std::string_view key, const std::string& file);
        bool Save(const Path& path) const;
        // Ids that several files share without meaning to.
        int LogDoubled() const;

    private:
        std::map<std::string, std::vector<std::string>, std::less<>> files_;
    };

    // Throws when it is no sound entity.
    void Add(const std::string& name);
    void AddWords(std::string_view text, const std::string& file);

    Lists ids_, tags_, keywords_;
    std::string files_;
    std::vector<std::string> cards_;
};

}  // namespace document
