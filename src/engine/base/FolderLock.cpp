#include "engine/base/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

#include "engine/base/Log.h"

namespace engine {

// A network drive locks only what is open for writing. The folder itself serves where no file can be made, as on a full
// disk.
FolderLock::FolderLock(const Path& folder) {
    MakeFolder(folder);
    file_ = open((folder / ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file_ < 0) file_ = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
}

FolderLock::~FolderLock() {
    if (file_ >= 0) close(file_);
}

bool FolderLock::Lock(bool isPatient) {
    int result;
    do result = flock(file_, isPatient ? LOCK_EX : LOCK_EX | LOCK_NB);
    while (result != 0 && errno == EINTR);
    if (result == 0) return true;
    if (errno == EWOULDBLOCK) return false;
    Log::Warning("A folder can't be locked");
    return true;
}

}  // namespace engine
