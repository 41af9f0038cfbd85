#pragma once

namespace app {

// Makes the editor's screen and views known, and answers what the plan, the catalog, the shell and the interface kit
// ask of the editor. Once at start-up.
void ConnectEditor();

}  // namespace app
