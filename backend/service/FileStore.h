#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Files.h"

namespace backend {

using namespace engine;

// The folder of files behind the database. A file never changes, and its name is made here and can't be guessed: who
// was told the name may read it. The files follow the transaction: what a failed one added goes, what it removed stays.
class FileStore {
public:
    explicit FileStore(Path folder) : folder_(std::move(folder)) {}

    // The new file's name, which ends in `extension` (".jpg").
    std::string Add(std::string_view bytes, std::string_view extension);
    // An empty name is none.
    void Remove(const std::string& name);
    // None for a name that wasn't made here.
    std::optional<std::string> Read(const std::string& name) const;

    void EndTransaction(bool isCommitted);

private:
    Path folder_;
    std::vector<std::string> added_, removed_;
};

}  // namespace backend
