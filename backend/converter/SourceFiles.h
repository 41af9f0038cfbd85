#pragma once

#include <assimp/DefaultIOSystem.h>

#include <stdexcept>

#include "engine/base/Files.h"

namespace backend {

using namespace engine;

// Why an upload can't become a model, in words for the person.
struct Unusable : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// The files of an unpacked archive. Whatever a model names is looked up in their list, never on the disk.
class SourceFiles {
public:
    // Throws Unusable when there is no model among them.
    explicit SourceFiles(const Path& folder);

    const Path& Model() const { return model_; }
    // As the model names it. Models remember the folders of the machine that they were made on, so a file of that name
    // anywhere in the archive will do. Empty for a missing one.
    Path Find(const std::string& name);
    // Throws Unusable when a missing one was to be found outside the archive.
    void RequireNothingOutside() const;

    // For the importer, which takes it over.
    Assimp::IOSystem* MakeReader();

private:
    Path folder_, model_;
    std::vector<Path> files_;
    std::string outside_;
};

}  // namespace backend
