#pragma once

#include "service/Service.h"

// What people upload. The `type` of a project says what it is for:
//   "project"  the copy by which a person's devices keep in step
//   "link"     a copy that everybody who knows its id may see
//   "render"   an order for a photo; `rendering` is "pending", "complete" or "failed"
// Who knows its id may see one that is `linked`. Only a photo that its owner has published is `public`, and listed
// anywhere. A deleted one keeps its row, so that other devices learn of it.
//
// `document`, `scene`, `image`, `thumb`, `floor`, `floorThumb`, `feet` and `feetThumb` name files, `roomTypes` is
// joined by ",". The whole table is in Projects.cpp.
namespace backend::Projects {

// `account` may be "".
bool MaySee(const Row& project, const std::string& account);
// Both are refused alike when there is none, it is deleted, or the caller has no right to it.
Row Visible(Call& call, const std::string& id);
Row Owned(Call& call, const std::string& id);

// A new one of `owner` from the fields of an upload. Its id.
std::string Create(Call& call, const std::string& owner);
// The photo that it waits for is there, as "photo.jpg" in that folder, and perhaps the level's plan as "floor.png" and
// "feet.png".
void CompletePhoto(Service& service, const std::string& id, const Path& folder);
// `column` is "image", "floor" or "feet". Makes its thumbnail too.
void SetPicture(Service& service, const std::string& id, const std::string& column, const std::string& bytes);
void Delete(Service& service, const std::string& id, int64_t time = Now());

}  // namespace backend::Projects
