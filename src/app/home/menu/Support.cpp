/*
 * Adds the help, version and social rows to the side menu and carries out what they start. The
 * addresses come from the current server's pages, and an empty one hides its row or button, or
 * leaves it out. A mail to support is prepared by WriteMail, which may first have to get a remote
 * id for the project and then opens the mail address with a text from GetEmailBody.
 */
#include "app/home/menu/Support.h"

#include "app/editor/export/share/ShareProject.h"
#include "app/editor/session/ProjectController.h"
#include "app/home/menu/MainMenuController.h"
#include "app/home/menu/MenuGroup.h"
#include "app/server/api/ServerAddresses.h"
#include "app/server/api/ServerApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/shell/FirstSteps.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Text.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// A row that only says it.
class AppVersion final : public Command, public ICaptionCommand {
public:
    document::Caption Caption() const override { return caption_; }

private:
    // Put together once, when the row is made, in the language of that moment.
    const std::string caption_ = I18n::Concat({"Version", " ", Settings::Version()});
};

const ServerAddresses::Pages& Pages() { return ServerAddresses::Current().pages; }

Ref<Command> ActionIf(bool isOffered, const char* eventId, std::function<void()> action) {
    const auto command = Make<CustomActionCommand>(std::move(action), eventId);
    // Settled when the menu is built, which is enough for conditions that are not expected to
    // change while it is open.
    command->SetVisible(isOffered);
    return command;
}

void ShowSupportBox() {
    DialogParameters box{
        .title = "#Support", .cancelButton = DialogButton("Cancel"), .activeButton = 1, .isVertical = true};
    // The questions are left out without an address. Mail needs no such test, as the row that
    // opens this box is hidden when there is no support address.
    if (!Pages().faq.empty()) box.buttons.emplace_back("#FrequentlyAskedQuestions", Support::OpenFaq);
    box.buttons.emplace_back("#ContactUsEmail", Support::WriteMail);
    MessageBox::Show(std::move(box));
}

}  // namespace

void Support::AddVersionAndSupportGroup(SceneObject& column) {
    const auto showVideos = [] { MainMenuController::Hide(), FirstSteps::ShowVideoTutorials(); };
    MenuGroup::Create(column)
        .Add("#FrequentlyAskedQuestions", "icon_3d_editor/menu/help",
             ActionIf(!Pages().faq.empty(), "FrequentlyAskedQuestions", OpenFaq))
        .Add("#VideoTutorialsTitle", "icon_3d_editor/menu/video",
             ActionIf(FirstSteps::HasVideoTutorials(), "MainMenuHelp", showVideos))
        .Add("#Support", "icon_3d_editor/menu/message",
             ActionIf(!Pages().supportMail.empty(), "OpenContactUs", ShowSupportBox), true)
        .Add("", "icon_3d_editor/menu/menu_info", Make<AppVersion>());
}

void Support::AddJoinUsGroup(SceneObject& column) {
    // The names are also keys: "Youtube" finds the child "YoutubeButton" of the template and is
    // what gets logged. A name changed here has to be changed in the template too.
    const std::pair<std::string, std::string> pages[] = {{"Instagram", Pages().instagram},
                                                         {"Facebook", Pages().facebook},
                                                         {"Youtube", Pages().youTube},
                                                         {"Pinterest", Pages().pinterest}};
    // Without a single address the panel isn't made at all, rather than shown with no buttons.
    if (std::ranges::all_of(pages, [](const auto& page) { return page.second.empty(); })) return;
    const auto panel = Templates::Instantiate("Social/JoinUsPanel", &column);
    for (const auto& page : pages) {
        Button& button = *panel->Find(page.first + "Button")->Get<Button>();
        button.Owner().SetActive(!page.second.empty());
        // Captured by copy, since the array is gone by the time of a click.
        button.Clicked.Subscribe(button, [page] {
            AppAnalytics::LogEvent("JoinUs", page.first);
            UrlHelper::OpenUrl(page.second);
        });
    }
}

void Support::OpenFaq() {
    AppAnalytics::LogEvent("FrequentlyAskedQuestions", "ContactUs");
    UrlHelper::OpenUrl(Pages().faq);
}

void Support::WriteMail() {
    AppAnalytics::LogEvent("#ContactUsEmail", "ContactUs");
    // Noted now and passed along, because the id may arrive later, when another screen could be
    // open.
    const bool isEditor = ProjectController::Instance();
    const auto write = [isEditor](const std::string& id) {
        // An empty id gives an empty link, and the mail then simply lacks the project line.
        const std::string body = GetEmailBody(isEditor, id.empty() ? "" : ServerApi::GetSimpleShareUrl(id));
        // The text has line breaks and a link in it, which would break up the address if they
        // weren't escaped.
        UrlHelper::OpenUrl("mailto:" + Pages().supportMail + "?body=" + UriEscaped(body));
    };
    const auto last = MyProjectsStorage::Instance().GetLastProject(MyProjectType::Room);
    // There are three ways to the same mail: at once if there is no backend or nothing to link to,
    // with the open project's id from the editor, or with the last room project's id from the home
    // screen.
    if (!ServerApi::HasBackend() || (!isEditor && !last)) write("");
    else if (isEditor) Make<ShareProjectFromEditor>()->LoadProjectRemoteId(write);
    else ShareProject::LoadProjectRemoteId(last, write);
}

std::string Support::GetEmailBody(bool isEditor, const std::string& projectLink) {
    // From the home screen with a link, the text is two line breaks for the user to write above,
    // then "Last Project: " and the link, then the device on its own line.
    const std::string project =
        projectLink.empty() ? "" : (isEditor ? "Project: " : "Last Project: ") + projectLink + "\n";
    return "\n\n" + project + "Device: " + Device::GetSystemSimpleInfo() + "\n";
}

}  // namespace app
