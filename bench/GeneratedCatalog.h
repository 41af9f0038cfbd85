/*
 * Writes a made-up furniture catalogue of a chosen size into a temporary folder, mounts it as the
 * only resources and has its index written. All of that happens in the first call for a given
 * count; a later call with the same count just returns the path and leaves the mounts as they are.
 */
#pragma once

#include <filesystem>
#include <fstream>
#include <map>

#include "document/catalog/CatalogIndexWriter.h"
#include "engine/base/Numbers.h"
#include "engine/resources/Resources.h"

namespace document {

// The loop below picks with % 10 here and % 9 from the looks, so a change in either list's length
// must be made there too.
inline const char* const kKinds[] = {"Sofa",  "Armchair", "Bookcase", "Wardrobe", "Desk",
                                     "Bench", "Vase",     "Mirror",   "Stool",    "Clock"};
inline const char* const kLooks[] = {"Deep", "Round", "Slim", "Classic", "Woven", "Low", "Folding", "Tall", "Curved"};

// Folders of generated items, ten kinds of them, with their indexes. Kept for the whole run.
inline const Path& Generated(int count) {
    // A std::map keeps its nodes in place, so a returned reference stays valid when folders for
    // other counts are added.
    static auto* folders = new std::map<int, TemporaryFolder>();
    const auto [place, isNew] = folders->try_emplace(count);
    const Path& folder = place->second.Get();
    if (!isNew) return folder;
    std::string categories = "<Catalog><Category name='Other Rooms'/>";
    for (const char* kind : kKinds)
        categories += Concat("<Category name='", kind, "s' tags='", kind, "' thumbnailPhoto='", kind, "'/>");
    std::ofstream(folder / "Catalog.xml") << categories << "</Catalog>";
    std::filesystem::create_directories(folder / "SearchAliases");
    std::ofstream(folder / "SearchAliases/FurnitureSearchAliases.txt") << "closet;wardrobe\ncouch;sofa\n";
    std::ofstream(folder / "Config.xml") << "<Config WallFurniture='Mirror'/>";
    for (int i = 0; i < count; ++i) {
        // Item 37 becomes g100037, a Classic Mirror: 37 % 10 is 7 and 37 / 10 % 9 is 3. The pairs
        // of look and kind repeat after 90 items.
        const std::string id = Concat("g", 100000 + i), kind = kKinds[i % 10], look = kLooks[i / 10 % 9];
        const Path item = folder / "Models" / kind / id;
        std::filesystem::create_directories(item);
        std::ofstream(item / (id + ".xml"))
            << "<Item Tags='" << kind << "," << look << "' Caption='" << look << " " << kind << "' Model='Model/" << id
            << ".glb' Width='100' Height='80' Depth='60' Price='" << i % 900 << "' Added='20" << 10 + i % 13 << "-0"
            << 1 + i % 9 << "-11'><Description><en>Made of solid wood, number " << i
            << "</en></Description><Variations>"
            << "<Item Id='" << id << "' Caption='Oak' Color='#aa8866' For='1'/><Item Id='" << id
            << "-2' Caption='White' Color='#ffffff' For='1'/></Variations></Item>";
    }
    // Each file is complete by now, because its temporary stream closed at the end of its own
    // statement.
    Resources::UnmountAll();
    Resources::Mount(folder);
    CatalogIndexWriter::Write(folder);
    return folder;
}

}  // namespace document
