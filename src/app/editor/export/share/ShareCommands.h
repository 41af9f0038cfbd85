#pragma once

#include "app/ui/commands/Command.h"
#include "engine/base/Files.h"

namespace app {

// The base of all that shares. Phones and tablets have a sheet for it; elsewhere a link is copied and a picture saved.
class ShareBaseCommand : public Command {
protected:
    static void Share(const std::string& shareLink, const std::string& shareText);
    // False where there is no such sheet.
    static bool ShowShareSheet(const std::vector<Path>& files, const std::string& shareText);
};

class ShareImageBase : public ShareBaseCommand {
public:
    bool toPng = false;  // else JPEG

    // Where others see the project that the server knows by that id. Filled by the backend's client.
    static inline auto& GetShareUrl = *new Hook<std::string(const std::string& id)>("ShareImageBase::GetShareUrl");
    using LinkAllowed = std::function<void(const std::string& error)>;  // a text's key, or empty
    // Others may see it there, also after it was taken out of the gallery.
    static inline auto& AllowLink =
        *new Hook<void(const std::string& id, LinkAllowed done)>("ShareImageBase::AllowLink");

protected:
    // Encoded pictures. Empty ones are left out, but keep their numbers.
    void SharePicture(const std::string& bytes) const;
    void SharePictures(std::vector<std::string> pictures) const;
    static void ShareRemoteProject(const std::string& id);

private:
    std::string Ext() const { return toPng ? ".png" : ".jpg"; }
};

class ShareLink final : public ShareImageBase {
public:
    explicit ShareLink(std::string link, std::function<void()> clickAction = nullptr)
        : link_(std::move(link)), clickAction_(std::move(clickAction)) {}
    void Click() override;

private:
    std::string link_;
    std::function<void()> clickAction_;
};

class ShareProfileCommand final : public ShareBaseCommand {
public:
    struct Profile {
        std::string userId, name;
        std::string url;  // of its page on the share site
    };
    // Somebody can open it.
    static bool IsVisible(const Profile& profile);

    explicit ShareProfileCommand(Profile profile) : profile_(std::move(profile)) {}
    void Click() override;

private:
    Profile profile_;
};

}  // namespace app
