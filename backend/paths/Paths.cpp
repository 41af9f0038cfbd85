/*
 * Registers each family of paths on one service, in an order that matters: the trigger in People,
 * for example, needs the accounts table.
 */
#include "paths/Paths.h"

namespace backend {

void AddAllPaths(Service& service) {
    AddSite(service);
    AddAccounts(service);
    AddSignIn(service);
    AddProjects(service);
    AddRenders(service);
    AddImages(service);
    AddLinks(service);
    AddShops(service);
    AddTasks(service);
    AddModels(service);
    AddMailbox(service);
    AddPeople(service);
    AddSocial(service);
    AddGallery(service);
    AddSimilarRooms(service);
}

}  // namespace backend
