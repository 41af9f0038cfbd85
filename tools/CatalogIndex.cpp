// tool_CatalogIndex TARGET SOURCE...: writes the catalog's indexes into the folder TARGET. The definition files are
// those below "Models" and "Textures" in the folders SOURCE; of two with one path, the one in the later folder counts.

#include <cstdio>

#include "document/catalog/CatalogIndexWriter.h"
#include "engine/resources/Resources.h"

int main(int count, char** arguments) {
    if (count < 3) {
        std::fprintf(stderr, "usage: %s TARGET SOURCE...\n", arguments[0]);
        return 2;
    }
    engine::Resources::UnmountAll();
    for (int i = 2; i < count; ++i) engine::Resources::Mount(arguments[i]);
    const auto report = document::CatalogIndexWriter::Write(arguments[1]);
    std::printf("Catalog indexes: %d files, %d faults\n", report.files, report.faulty);
    return report.isWritten && report.faulty == 0 ? 0 : 1;
}
