#pragma once

#include <functional>
#include <memory>
#include <string>

#include "app/server/api/ExportParameters.h"
#include "engine/base/Event.h"

namespace app {

// Pictures of the present view, and all that goes to the backend with a project: links and orders for photos. Every
// callback is called exactly once, also after a failure, of which the person has been told.
class ExportFactory {
public:
    static constexpr char SocialShareTags[] = "#quenderbyapp #quenderby";

    // ---- The view as PNG or JPEG; empty after a failure ----
    static void RunScreenshot(bool isPng, std::function<void(const std::string& bytes)> complete);

    // ---- Links: the server's id of a new copy of the project with that picture; empty after a failure, and not told
    // to who no longer waits for it ----
    using Linked = std::function<void(const std::string& remoteId)>;
    static void RunExportScreenshot(bool isPng, Linked complete);
    // Of `data`, which gets the id, so hand in a copy; without one, of the open project.
    static void RunExportScreenshot(std::string screenshotBytes, Linked complete, Ref<ProjectData> data);

    // ---- Photos ----
    // Orders one of the open project as the main camera sees it, and lists it as pending. True when both is done.
    static void RunRenderSnapshot(ExportParameters parameters, std::function<void(bool)> callback);
    // Each order holds a share of it until the photo is listed.
    static const std::shared_ptr<const bool>& Orders();
    static bool IsOrdering();
    // Width and height in pixels, in the shape of the screen; a panorama is twice as wide as high.
    static std::pair<int, int> GetRenderSize(RenderQualityType quality, bool isPanorama);
    static bool IsEmailValid(const std::string& emailAddress);
    // Before a photo is ordered: the person may be asked whether they want to be told when it is ready.
    static inline auto& OfferNotification = *new Hook<void(std::function<void()> then)>(
        "ExportFactory::OfferNotification", [](const std::function<void()>& then) { then(); });
    // The server has taken a link or an order for a room of that type.
    static inline auto& Sent = *new Event<const std::string&>();

    // Sends the record, or without one the open project, and tells the record as the server has it, or none and what to
    // say to the person. It is SendToServer, unless a test stands in the backend's place.
    using Uploaded = std::function<void(Ref<ProjectData> record, std::string error)>;
    static inline auto& Upload = *new Hook<void(const ExportParameters&, Ref<ProjectData> record, Uploaded done)>(
        "ExportFactory::Upload",
        [](const ExportParameters&, Ref<ProjectData>, Uploaded done) { done(nullptr, "#NoInternetError"); });
    static void SendToServer(ExportParameters parameters, Ref<ProjectData> record, Uploaded done);
};

}  // namespace app
