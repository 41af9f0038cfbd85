#pragma once

#include "engine/base/Files.h"

namespace engine {

// One process at a time holds a folder, until this lives no more or the process ends.
class FolderLock {
public:
    explicit FolderLock(const Path& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

    // False while another process holds it. A folder that can't be locked at all is everybody's.
    bool Try() { return Lock(false); }
    void Wait() { Lock(true); }

private:
    bool Lock(bool isPatient);

    int file_ = -1;
};

}  // namespace engine
