// Ordered photos. The photographer (photographer/main.cpp) takes each in a folder that holds the project and its scene.

#include "paths/Paths.h"
#include "paths/Projects.h"

namespace backend {

namespace {

std::optional<Row> Pending(Service& service, const std::string& id) {
    // An order that was deleted, finished or marked as failed in the meantime yields nothing, and
    // both callers then leave it alone.
    return service.db.One("SELECT * FROM projects WHERE id = ? AND rendering = 'pending' AND NOT deleted", {id});
}

std::vector<std::string> Prepare(Service& service, const std::string& id, const Path& folder) {
    const auto order = Pending(service, id);
    if (!order) return {};
    // value() throws if a stored file is gone, so no command is returned for an order that is only
    // half laid out.
    if (!WriteFile(folder / "project.xml", service.files.Read(order->Text("document")).value()) ||
        !WriteFile(folder / "scene.xml", service.files.Read(order->Text("scene")).value()))
        throw std::runtime_error("The order can't be laid out");
    // The environment variable takes the place of the program that Jobs would find.
    const char* other = std::getenv("MARBELVINE_PHOTOGRAPHER");
    return {other ? other : Jobs::Program("marbelvine-photographer").string(), service.address, order->Text("width"),
            order->Text("height"), order->Flag("pano") ? "panorama" : "photo"};
}

Answer IsComplete(Call& call) {
    const std::string state = Projects::Visible(call, call.Id()).Text("rendering");
    // "false" stands for a pending photo and also for a project that never was an order, whose
    // `rendering` is empty.
    return state == "complete" ? "true" : state == "failed" ? "failed" : "false";
}

}  // namespace

void Projects::CompletePhoto(Service& service, const std::string& id, const Path& folder) {
    const auto order = Pending(service, id);
    if (!order) return;
    // The pictures are stored before the state changes, so whoever reads "true" from IsComplete
    // can already ask for the image.
    SetPicture(service, id, "image", ReadFile(folder / "photo.jpg").value_or(""));
    // A plan that came with the upload is kept; the photographer's only fills a gap.
    for (const std::string plan : {"floor", "feet"})
        if (const auto bytes = ReadFile(folder / (plan + ".png")); bytes && order->Text(plan).empty())
            SetPicture(service, id, plan, *bytes);
    // The name is cleared along with the file. IsSameOrder in Projects.cpp takes an empty scene to
    // mean a photo that is taken, and so still recognises a repeated order.
    service.files.Remove(order->Text("scene"));
    service.db.Run("UPDATE projects SET rendering = 'complete', scene = '' WHERE id = ?", {id});
    service.PhotoTaken.Raise(id);
}

void AddRenders(Service& service) {
    // The kind must be called what Projects::Create passes to jobs.Add. The callbacks hold
    // `service` by reference, so it has to outlive the jobs. The limit of 45 minutes leaves a
    // margin over what people are told.
    service.jobs.AddKind(
        "photo",
        {.prepare = std::bind_front(Prepare, std::ref(service)),
         .finish = std::bind_front(Projects::CompletePhoto, std::ref(service)),
         .fail = [&](const std::string& id,
                     const Path&) { service.db.Run("UPDATE projects SET rendering = 'failed' WHERE id = ?", {id}); },
         .seconds = 2700});  // people are told half an hour
    service.On("GET", "/projects/:id/rendering.complete", IsComplete);
}

}  // namespace backend
