#pragma once

#include "service/Service.h"

// The import service's tasks, one for each model. An id can't be guessed and is learnt from a project that one may
// read: who knows it may read the task. Only its owner changes it, or gets the archive that was uploaded.
//
//     tasks (id, account, status, error, updated, source, bundle, hash, definition, shadow, revision, ...)
//     thumbnails (task, variation, file, temporary, isWanted)
namespace backend::Tasks {

// Refused when there is none.
Row Find(Database& db, const std::string& id);
// Also when it is somebody else's.
Row Owned(Call& call, const std::string& id);

// The jobs, whose subject is a task's id, or for pictures "id:revision".
constexpr char kConversion[] = "conversion", kPictures[] = "pictures";
void AddJobs(Service& service);
// `column` is "file" or "temporary"; no bytes delete it.
void SetThumbnail(Service& service, const std::string& id, const std::string& variation, const std::string& column,
                  const std::string& bytes);

}  // namespace backend::Tasks
