#pragma once

#include "service/FileStore.h"

// Pictures that came from outside. What is neither PNG nor JPEG is refused. Both answer the new file's name.
namespace backend::Uploads {

std::string AddPicture(FileStore& files, const std::string& bytes);
// A copy whose longer side has at most `side` pixels.
std::string AddSmallCopy(FileStore& files, const std::string& bytes, int side);

}  // namespace backend::Uploads
