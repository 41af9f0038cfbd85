#pragma once

namespace app {

// Makes every screen and view known by its name, and fills what lower storeys ask of this one. Once at start-up.
void RegisterScreens();

}  // namespace app
