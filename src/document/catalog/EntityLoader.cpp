/*
 * Turns definition files into entities and hangs them into a tree of folders. UpdateDirectory
 * picks files from the sorted listing and hands each to UpdateFile, which makes the folders still
 * unknown and leaves the content to EntityReader.
 */
#include "document/catalog/EntityLoader.h"

#include <algorithm>

#include "document/catalog/EntityReader.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace document {

void EntityLoader::UpdateDirectory(const std::string& prefix) {
    if (!files_) {
        files_ = fileSystem_.Files();
        std::sort(files_->begin(), files_->end());
    }
    // In sorted order the files with a common prefix stand together, so the walk ends at the first
    // that differs.
    for (auto file = std::lower_bound(files_->begin(), files_->end(), prefix);
         file != files_->end() && file->starts_with(prefix); ++file)
        UpdateFile(*file);
}

void EntityLoader::UpdateFile(const std::string& path) {
    // Marked before it is read, so a file whose "Include" leads back to itself isn't read without
    // end. A missing file stays marked too, until Forget.
    if (!read_.insert(path).second || !fileSystem_.Exists(path)) return;
    const auto text = fileSystem_.Read(path);
    pugi::xml_document document;
    const auto result = text ? document.load_buffer(text->data(), text->size()) : pugi::xml_parse_result();
    if (!result) {
        Log::Error(Concat("Unable to load ", path, ". Reason: ", text ? result.description() : "no such file"));
        return;
    }
    // The folders on the way are entities too, known by key but not by id.
    Ref<Entity> parent;
    // "Models/sofas/021/021.xml" passes "Models", "Models/sofas" and "Models/sofas/021".
    for (size_t slash = path.find('/'); slash != std::string::npos; slash = path.find('/', slash + 1)) {
        const std::string folder = path.substr(0, slash);
        Ref<Entity> entity = storage_.Named(folder);
        if (!entity) {
            entity = Make<Entity>();
            entity->path = folder;
            storage_.Set(folder, entity, false);
        }
        // A folder known from an earlier file already hangs here; adding it again would list it
        // twice.
        if (parent && entity->parent != parent) parent->AddChild(entity);
        parent = entity;
    }
    EntityReader::Read(
        document.document_element(), parent,
        {.parentPath = parent ? parent->path : "", .id = Path(path).stem().string(), .storage = &storage_});
}

}  // namespace document
