#pragma once

#include "content/Workshop.h"
#include "engine/resources/Resources.h"

namespace content {

// Whether the program's package was made whole, and from the recipes as they are now.
inline bool IsPackageBuilt() {
    return Resources::Read("Complete", Resources::Kind::Any) == Workshop::MarkOfSources(CONTENT_FOLDER);
}

}  // namespace content
