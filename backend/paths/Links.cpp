// The share site: what a browser shows for a link that somebody passed on, with the way into the application.

#include "paths/Accounts.h"
#include "paths/Page.h"
#include "paths/Paths.h"
#include "paths/Projects.h"

namespace backend {

namespace {

std::string Picture(const std::string& address) {
    return address.empty() ? "" : "<img alt=\"\" src=\"" + HtmlEscaped(address) + "\">";
}

std::string WayIn(const Call& call, const std::string& link) {
    return Concat("<a href=\"marbelvine://", HtmlEscaped(link), "\">", HtmlEscaped(PageTexts(call)("#SignInPageOpen")),
                  "</a>");
}

Answer ShowProject(Call& call) {
    const Row project = Projects::Visible(call, call.Id());
    const std::string title = call.Has("t") ? MakeValidUtf8(FromBase64(call.Field("t"))) : project.Text("title");
    return Page(title.empty() ? "A design" : title,
                Picture(call.service.FileUrl(project.Text("image"))) + WayIn(call, "project/" + call.Id()));
}

Answer ShowProfile(Call& call) {
    const Json account = Accounts::PublicRecord(call.service, call.Id());
    return Page(TextOf(account, "username"),
                Concat(Picture(TextOf(account, "avatar")), "<p dir=\"auto\">", HtmlEscaped(TextOf(account, "about")),
                       "</p>", WayIn(call, "profile/" + call.Id())));
}

Answer ShowInvitation(Call& call) {
    return Page("Marbelvine", "<p dir=\"auto\">" + HtmlEscaped(call.Field("t")) + "</p>" + WayIn(call, ""));
}

}  // namespace

void AddLinks(Service& service) {
    service.On("GET", "/:edition/project/:id", ShowProject);
    service.On("GET", "/:edition/profile/:id", ShowProfile);
    service.On("GET", "/:edition/invite", ShowInvitation);
}

}  // namespace backend
