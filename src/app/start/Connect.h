#pragma once

namespace app {

struct ServerAddresses;

// One for each room, in a file of that name: its screens and views become known, and it answers what the rooms below
// ask of it. Application calls them at every start, lowest floor first.
void ConnectShell();
void ConnectServer(const ServerAddresses& addresses);
void ConnectEditor();
void ConnectFurnitureEdit();
void ConnectStyles();
void ConnectPlan();
void ConnectCatalog();
void ConnectRetail();
void ConnectRender();
void ConnectSync();
void ConnectHome();
void ConnectSocial();
void ConnectCards();
void ConnectAssets();
void ConnectDebug();
void ConnectGallery();
// Once Main is there.
void ConnectOnboarding(bool withFirstSteps);

}  // namespace app
