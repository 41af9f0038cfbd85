#include "app/shell/Screens.h"

#include "app/shell/App.h"
#include "app/shell/AppScreen.h"

namespace app {

void RegisterScreens() {}

}  // namespace app
