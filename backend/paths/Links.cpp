// The share site: what a browser shows for a link that somebody passed on, with the way into the application.

#include "paths/Accounts.h"
#include "paths/Page.h"
#include "paths/Paths.h"
#include "paths/Projects.h"

namespace backend {

namespace {

// With no address the result is empty, so a design or an avatar without a picture leaves no broken
// image on the page. Both values stand inside quoted attributes, hence the escaping.
std::string Picture(const std::string& address, const std::string& name = "") {
    if (address.empty()) return "";
    return Concat("<img alt=\"", HtmlEscaped(name), "\" src=\"", HtmlEscaped(address), "\">");
}

std::string WayIn(const Call& call, const std::string& link) {
    return Concat("<a href=\"marbelvine://", HtmlEscaped(link), "\">", HtmlEscaped(PageTexts(call)("#SignInPageOpen")),
                  "</a>");
}

Answer ShowProject(Call& call) {
    const Row project = Projects::Visible(call, call.Id());
    // A link may carry its own title as Base64 in `t`, which then wins over the stored one.
    // Decoding can yield any bytes, so they are made valid UTF-8 before they reach the page.
    const std::string title = call.Has("t") ? MakeValidUtf8(FromBase64(call.Field("t"))) : project.Text("title");
    return Page(title.empty() ? "A design" : title,
                Picture(call.service.FileUrl(project.Text("image"))) + WayIn(call, "project/" + call.Id()));
}

Answer ShowProfile(Call& call) {
    const Json account = Accounts::PublicRecord(call.service, call.Id());
    std::string portfolio;
    // Just the public designs, the 30 updated last, each as its thumbnail with the title as the
    // alternative text.
    for (const Row& row :
         call.db.All("SELECT title, thumb FROM projects WHERE owner = ? AND public ORDER BY updated DESC LIMIT 30",
                     {call.Id()}))
        portfolio += Picture(call.service.FileUrl(row.Text("thumb")), row.Text("title"));
    return Page(TextOf(account, "username"),
                Concat(Picture(TextOf(account, "avatar")), "<p dir=\"auto\">", HtmlEscaped(TextOf(account, "about")),
                       "</p>", WayIn(call, "profile/" + call.Id()), portfolio));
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
