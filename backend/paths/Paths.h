#pragma once

#include "service/Service.h"

// The families of paths, one file each. Each makes its own tables.
namespace backend {

void AddAllPaths(Service& service);

void AddSite(Service& service);
void AddSignIn(Service& service);
void AddAccounts(Service& service);
void AddProjects(Service& service);
void AddRenders(Service& service);
void AddImages(Service& service);
void AddLinks(Service& service);
void AddShops(Service& service);
void AddTasks(Service& service);
void AddModels(Service& service);
void AddMailbox(Service& service);
void AddPeople(Service& service);
void AddSocial(Service& service);
void AddGallery(Service& service);
void AddSimilarRooms(Service& service);  // after the gallery

}  // namespace backend
