// No sign-in provider can be reached from here, so this plays their part: a page that asks for a name, and their
// answers to "who is this?". The page hands out a grant, which the application exchanges for its token.

#include "paths/Accounts.h"
#include "paths/Page.h"
#include "paths/Paths.h"

namespace backend {

namespace {

// Used both for clearing out old grants and for checking one, so the two agree on when it ends.
constexpr int kGrantSeconds = 600;

// A grant goes to the application and nowhere else.
std::string ReturnLink(Call& call) {
    const std::string& provider = call.Part("provider");
    if (provider != "facebook" && provider != "google" && provider != "apple") throw Refusal{404, "No such provider"};
    const std::string link = "marbelvine://" + provider;
    if (call.Has("redirect_uri") && call.Field("redirect_uri") != link)
        throw Refusal{400, "That isn't the application"};
    return link;
}

Answer ShowPage(Call& call, const char* question) {
    // Called only for its refusals, so that no form is shown for an unknown provider or a foreign
    // redirect.
    ReturnLink(call);
    const PageTexts text(call);
    // Carries a field of this request over into the one that the form sends. The provider needs no
    // such field: the form has no action, so it posts to the same path.
    const auto kept = [&](const std::string& field) {
        return Concat("<input type=\"hidden\" name=\"", field, "\" value=\"", HtmlEscaped(call.Field(field)), "\">");
    };
    const auto say = [&](const char* key) { return HtmlEscaped(text(key)); };
    return Page(text("Sign in"), Concat("<p>", say(question), "</p><form method=\"post\">", kept("state"), kept("lang"),
                                        "<input name=\"name\" placeholder=\"", say("#SignInPageName"),
                                        "\" dir=\"auto\" required autofocus><button>", say("Sign in"),
                                        "</button></form><small>", say("#SignInPageNote"), "</small>"));
}

Answer Grant(Call& call) {
    const std::string link = ReturnLink(call), name = Trimmed(MakeValidUtf8(call.Field("name"))), grant = NewSecret();
    // Nobody may sign in under the service's own name, in whatever case it is written. The page
    // comes again with the state and language kept.
    if (name.empty() || EqualIgnoringCase(name, Accounts::kOwnName)) {
        Answer again = ShowPage(call, "#SignInPageOtherName");
        again.status = 400;
        return again;
    }
    // Granted accepts a grant of exactly this age, so only older ones go.
    call.db.Run("DELETE FROM grants WHERE created < ?", {Now() - kGrantSeconds});
    // The table holds just the hash; the grant itself leaves in the link and can't be read back
    // from here.
    call.db.Run("INSERT INTO grants (secret, account, created) VALUES (?, ?, ?)",
                {Sha256Hex(grant), Accounts::Named(call.db, name), Now()});
    // The browser stays on this page when it hands over the link.
    const std::string address =
        HtmlEscaped(Concat(link, call.Part("provider") == "apple" ? "?code=" : "?access_token=", grant,
                           "&state=", UriEscaped(call.Field("state"))));
    const PageTexts text(call);
    // The title goes in raw because Page escapes it. `address` is escaped twice over, the state
    // for the URL and the whole for the attributes, and stands in both the refresh and the link,
    // which helps if the browser doesn't follow the former.
    return Page(text("#WelcomeUser", {name}), Concat("<meta http-equiv=\"refresh\" content=\"0;url=", address, "\"><p>",
                                                     HtmlEscaped(text("#SignInPageDone")), "</p><a href=\"", address,
                                                     "\">", HtmlEscaped(text("#SignInPageOpen")), "</a>"));
}

// Looks a grant up without using it up, so that Me can be asked before LogIn. An unknown, a spent
// and an expired one are refused alike.
Row Granted(Call& call, const std::string& grant) {
    auto row = call.db.One(
        "SELECT accounts.* FROM grants JOIN accounts ON id = account WHERE secret = ? AND grants.created >= ?",
        {Sha256Hex(grant), Now() - kGrantSeconds});
    if (!row) throw Refusal{401, "That sign-in isn't valid"};
    return std::move(*row);
}

// In the words of all three providers.
Answer Me(Call& call) {
    // Grant hands Apple's out as "code" and the others' as "access_token"; having "code" also
    // decides on the idToken below.
    const std::string& grant = call.Field(call.Has("code") ? "code" : "access_token");
    const Row row = Granted(call, grant);
    Json me = {{"id", row.Text("id")}, {"name", row.Text("username")}, {"email", ""}, {"picture", ""}};
    me["first_name"] = me["given_name"] = row.Text("firstName");
    me["last_name"] = me["family_name"] = row.Text("lastName");
    // Me leaves the grant valid, so what is returned here can still be exchanged in LogIn.
    if (call.Has("code")) me["idToken"] = grant;
    return me;
}

Answer LogIn(Call& call) {
    // Granted throws before anything is written, so a refused grant leaves no session.
    const std::string &grant = call.Field("access_token"), account = Granted(call, grant).Text("id"),
                      token = NewSecret();
    // A grant buys one session: a second LogIn with it finds no row and gets 401.
    call.db.Run("DELETE FROM grants WHERE secret = ?", {Sha256Hex(grant)});
    // As with grants, only the hash is kept, and the answer is the one place where the token
    // appears.
    call.db.Run("INSERT INTO sessions (token, account) VALUES (?, ?)", {Sha256Hex(token), account});
    return token;
}

}  // namespace

void AddSignIn(Service& service) {
    service.db.Upgrade(
        "grants",
        {"CREATE TABLE IF NOT EXISTS grants (secret TEXT PRIMARY KEY, account REFERENCES accounts, created)"});
    service.On("GET", "/signin/:provider", [](Call& call) { return ShowPage(call, "#SignInPageQuestion"); });
    service.On("POST", "/signin/:provider", Grant);
    // This path names no provider, so it leads on to the page that does. The escaping keeps an "&"
    // within the state from starting another field.
    service.On("GET", "/apple", [](Call& call) {
        return Answer::Redirect(
            Concat("/signin/apple?state=", UriEscaped(call.Field("state")), "&lang=", UriEscaped(call.Field("lang"))));
    });
    for (const char* path : {"/graph/v4.0/me", "/graph/oauth2/v2/userinfo", "/apple/me"}) service.On("GET", path, Me);
    // LogIn doesn't look at the provider in the path; the grant alone decides on the account.
    service.On("POST", "/accounts/login/:provider", LogIn);
}

}  // namespace backend
