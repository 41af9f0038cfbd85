#pragma once

namespace app {

// Makes the components of this folder known to templates. Once, before the first template that uses them.
void RegisterTemplateParts();

}  // namespace app
