#pragma once

#include "service/Service.h"

namespace backend {

// Publishes the package's designs as the service's own account, so that the gallery is never empty. `folder` is what
// tools/Designs.cpp makes. Each is published once in a database's life, also when it is deleted later. One that can't
// be read or has no photo is logged, and tried again at the next start.
void PublishOwnDesigns(Service& service, const Path& folder);

}  // namespace backend
