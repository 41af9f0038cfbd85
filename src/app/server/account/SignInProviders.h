#pragma once

#include <map>
#include <string>

#include "app/server/api/ServerApi.h"

namespace app {

class UserProfile;

// A company at which people have an account. Its page opens in the browser and returns by a link of the application,
// such as "marbelvine://google?access_token=...&state=...". Any web page can make such a link, so one counts only with
// the mark that this application sent to that provider's page a short while ago, and only once.
class SignInProvider {
public:
    using Done = std::function<void(bool success)>;
    using Values = std::map<std::string, std::string>;
    static constexpr int kMinutesToReturn = 30;

    static const SignInProvider& Of(SignInType type);
    // None for a name that is no provider's.
    static const SignInProvider* Named(const std::string& viewName);
    // What follows "marbelvine://" in its return link.
    std::string ViewName() const;

    // Opens its page. `callback` tells whether the profile now has the provider's id and token; it gets false when the
    // person stops waiting.
    void LoadUserInfo(Done callback) const;
    // With the query of a return link. The link may have started the application anew.
    void ProcessManualLogin(const Values& viewParams) const;

protected:
    SignInProvider(SignInType type, const char* grantName) : type_(type), grantName_(grantName) {}
    ~SignInProvider() = default;

    // Its own page, with a query; empty where the backend stands in for it.
    virtual std::string DesktopLoginUrl() const = 0;
    // Where it tells who has signed in.
    virtual std::string MeUrl(const std::string& grant, const Values& viewParams) const = 0;
    // Takes that answer into the profile. False, and logged, when the id or the token is missing.
    virtual bool Take(const Json& me, const std::string& grant, UserProfile& profile) const = 0;

private:
    Routine RefreshMe(std::string grant, Values viewParams, Done callback) const;

    SignInType type_;
    const char* grantName_;  // in the return link
};

class FacebookController final : public SignInProvider {
public:
    FacebookController() : SignInProvider(SignInType::Facebook, "access_token") {}
    // Empty where the token wouldn't be safe on its way.
    static std::string AvatarPicture(const std::string& id, const std::string& accessToken);

private:
    std::string DesktopLoginUrl() const override;
    std::string MeUrl(const std::string& grant, const Values& viewParams) const override;
    bool Take(const Json& me, const std::string& grant, UserProfile& profile) const override;
};

class GoogleController final : public SignInProvider {
public:
    GoogleController() : SignInProvider(SignInType::Google, "access_token") {}

private:
    std::string DesktopLoginUrl() const override;
    std::string MeUrl(const std::string& grant, const Values& viewParams) const override;
    bool Take(const Json& me, const std::string& grant, UserProfile& profile) const override;
};

class AppleController final : public SignInProvider {
public:
    AppleController() : SignInProvider(SignInType::Apple, "code") {}
    // Offered only where the build's settings say that the backend can do it.
    static bool IsSupported();

private:
    std::string DesktopLoginUrl() const override;
    std::string MeUrl(const std::string& grant, const Values& viewParams) const override;
    bool Take(const Json& me, const std::string& grant, UserProfile& profile) const override;
};

}  // namespace app
