#pragma once

namespace app {

// One for each room, in a file of that name: its screens and views become known, and it answers what the rooms below
// ask of it. Application calls them at every start, lowest floor first.
void ConnectShell();
void ConnectEditor();
void ConnectFurnitureEdit();
void ConnectStyles();
void ConnectPlan();
void ConnectCatalog();
void ConnectRender();
void ConnectHome();

}  // namespace app
