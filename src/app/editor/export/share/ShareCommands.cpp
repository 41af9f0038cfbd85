/*
 * Brings links and encoded pictures to the device's share sheet, and falls back to the clipboard
 * or to saving them. The sheet is tried first, and the fallback runs only when it wasn't shown.
 * Pictures are first written to the cache folder, because the sheet is given paths and not bytes.
 * The two commands at the end just put together a link with its text and pass both on.
 */
#include "app/editor/export/share/ShareCommands.h"

#include "app/editor/export/share/ExportFolder.h"
#include "app/editor/export/share/SavePhotoAction.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "document/core/WebAddress.h"
#include "engine/base/Text.h"
#include "engine/native/Native.h"

namespace app {

using namespace document;

namespace {

// The link is appended after the reordering, so its own characters are left as they are.
std::string WithLink(const std::string& translated, const std::string& link) {
    return ToReadingOrder(translated) + " " + link;
}

}  // namespace

bool ShareBaseCommand::ShowShareSheet(const std::vector<Path>& files, const std::string& shareText) {
    return Device::IsMobile() && Native::Get().Share(shareText, files, "", [](bool) {});
}

void ShareBaseCommand::Share(const std::string& shareLink, const std::string& shareText) {
    if (ShowShareSheet({}, shareText)) return;
    Log::Info("Share link:" + shareText);
    // The button takes the link by value, so it doesn't depend on the reference parameter once
    // this call has returned.
    DialogParameters box{.buttons = {DialogButton("#OpenLink", [shareLink] { Native::Get().OpenAddress(shareLink); })},
                         .cancelButton = DialogButton("Cancel"),
                         .activeButton = 1};
    const bool isCopied = Native::Get().WriteClipboard(shareLink);
    box.title = isCopied ? "#ShareLinkMessage" : "#ExportProjectLink";
    // Where it can't be copied, it can at least be read.
    std::vector<std::string> notes;
    if (!isCopied) notes.push_back(shareLink);
    // This note is added whether or not the copying worked. When it failed for a local address,
    // the box shows two lines: the link, then the note.
    if (IsLocalAddress(shareLink)) notes.push_back(I18n::Translate("#LinkOpensHereOnly"));
    box.text = Join(notes, "\n");
    MessageBox::Show(std::move(box));
}

void ShareImageBase::SharePicture(const std::string& bytes) const {
    if (Device::IsMobile()) {
        const Path file = CacheFolder() / ("shared" + Ext());
        if (!WriteFile(file, bytes)) return ExportFolder::ShowError(CacheFolder());
        if (ShowShareSheet({file}, "")) return;
    }
    SavePhotoAction::Run(bytes, nullptr, toPng);
}

void ShareImageBase::SharePictures(std::vector<std::string> pictures) const {
    if (pictures.empty()) return;
    if (Device::IsMobile()) {
        std::vector<Path> files;
        for (size_t i = 0; i < pictures.size(); i++) {
            if (pictures[i].empty()) continue;
            // The number is the place in the given list, not in `files`: three JPEGs with an empty
            // second one become shared0.jpg and shared2.jpg.
            files.push_back(CacheFolder() / Concat("shared", i, Ext()));
            if (!WriteFile(files.back(), pictures[i])) return ExportFolder::ShowError(CacheFolder());
        }
        // `pictures` is still whole here, so they can be saved when no sheet opens.
        if (!files.empty() && ShowShareSheet(files, "")) return;
    }
    SavePhotoAction::Run(std::move(pictures), nullptr, toPng);
}

void ShareImageBase::ShareRemoteProject(const std::string& id) {
    const std::string link = GetShareUrl(id);
    if (!link.empty()) Share(link, WithLink(I18n::Translate("#CreatedWith", {Settings::AppName()}), link));
}

void ShareLink::Click() {
    Share(link_, link_);
    if (clickAction_) clickAction_();
}

bool ShareProfileCommand::IsVisible(const Profile& profile) {
    // A page at a local address opens on this machine only, so sharing it would be of no use to
    // others.
    return !profile.userId.empty() && !profile.url.empty() && !IsLocalAddress(profile.url);
}

void ShareProfileCommand::Click() {
    Share(profile_.url,
          WithLink(I18n::Translate("#ProfileShareText", {profile_.name, Settings::AppName()}), profile_.url));
}

}  // namespace app
