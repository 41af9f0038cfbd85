#include "document/catalog/EntityLoader.h"

#include <algorithm>

#include "document/catalog/EntityReader.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace document {

EntityLoader::EntityLoader(const IFileSystem& files, EntityStorage& storage) : fileSystem_(files), storage_(storage) {
    for (std::string& path : files.Files()) files_.push_back({std::move(path)});
    const auto byPath = [](const File& a, const File& b) { return a.path < b.path; };
    if (!std::is_sorted(files_.begin(), files_.end(), byPath)) std::sort(files_.begin(), files_.end(), byPath);
}

std::vector<EntityLoader::File>::iterator EntityLoader::Find(std::string_view path) {
    return std::lower_bound(files_.begin(), files_.end(), path,
                            [](const File& file, std::string_view wanted) { return file.path < wanted; });
}

void EntityLoader::UpdateFile(std::string_view path) {
    if (const auto file = Find(path); file != files_.end() && file->path == path) Read(*file);
}

void EntityLoader::UpdateDirectory(std::string_view prefix) {
    for (auto file = Find(prefix); file != files_.end() && file->path.starts_with(prefix); ++file) Read(*file);
}

void EntityLoader::Read(File& file) {
    if (std::exchange(file.isRead, true)) return;
    const auto text = fileSystem_.Read(file.path);
    pugi::xml_document document;
    const auto result = text ? document.load_buffer(text->data(), text->size()) : pugi::xml_parse_result();
    if (!result) {
        Log::Error(Concat("Unable to load ", file.path, ". Reason: ", text ? result.description() : "no such file"));
        return;
    }
    // The folders on the way are entities too, known by key but not by id.
    Ref<Entity> parent;
    for (size_t slash = file.path.find('/'); slash != std::string::npos; slash = file.path.find('/', slash + 1)) {
        const std::string folder = file.path.substr(0, slash);
        Ref<Entity> entity = storage_.Named(folder);
        if (!entity) {
            entity = Make<Entity>();
            entity->path = folder;
            storage_.Set(folder, entity, false);
        }
        if (parent && entity->parent != parent) parent->AddChild(entity);
        parent = entity;
    }
    const Path path(file.path);
    EntityReader::Read(document.document_element(), parent,
                       {.parentPath = parent ? parent->path : "", .id = path.stem().string(), .storage = &storage_});
}

}  // namespace document
