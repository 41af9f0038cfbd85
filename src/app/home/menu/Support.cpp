#include "app/home/menu/Support.h"

#include "app/editor/export/share/ShareProject.h"
#include "app/editor/session/ProjectController.h"
#include "app/home/menu/MainMenuController.h"
#include "app/home/menu/MenuGroup.h"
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
    std::string Caption() const override { return caption_; }

private:
    const std::string caption_ = I18n::Concat({"Version", " ", Settings::Version()});
};

void ShowSupportBox() {
    MessageBox::Show({.title = "#Support",
                      .buttons = {DialogButton("#FrequentlyAskedQuestions", Support::OpenFaq),
                                  DialogButton("#ContactUsEmail", Support::WriteMail)},
                      .cancelButton = DialogButton("Cancel"),
                      .activeButton = 1,
                      .isVertical = true});
}

}  // namespace

void Support::AddVersionAndSupportGroup(SceneObject& column) {
    const auto videos =
        Make<CustomActionCommand>([] { MainMenuController::Hide(), FirstSteps::ShowVideoTutorials(); }, "MainMenuHelp");
    videos->SetVisible(FirstSteps::HasVideoTutorials());
    MenuGroup::Create(column)
        .Add("#FrequentlyAskedQuestions", "icon_3d_editor/menu/help", "FrequentlyAskedQuestions", OpenFaq)
        .Add("#VideoTutorialsTitle", "icon_3d_editor/menu/video", videos)
        .Add("#Support", "icon_3d_editor/menu/message", "OpenContactUs", ShowSupportBox, true)
        .Add("", "icon_3d_editor/menu/menu_info", Make<AppVersion>());
}

void Support::AddJoinUsGroup(SceneObject& column) {
    const auto panel = Templates::Instantiate("Social/JoinUsPanel", &column);
    for (const auto& page : {std::pair("Instagram", Settings::InstagramPageUrl),
                             {"Facebook", Settings::FacebookPageUrl},
                             {"Youtube", Settings::YouTubePageUrl},
                             {"Pinterest", Settings::PinterestPageUrl}}) {
        Button& button = *panel->Find(std::string(page.first) + "Button")->Get<Button>();
        button.Clicked.Subscribe(button, [page] {
            AppAnalytics::LogEvent("JoinUs", page.first);
            UrlHelper::OpenUrl(page.second);
        });
    }
}

void Support::OpenFaq() {
    AppAnalytics::LogEvent("FrequentlyAskedQuestions", "ContactUs");
    UrlHelper::OpenUrl(FaqUrl);
}

void Support::WriteMail() {
    AppAnalytics::LogEvent("#ContactUsEmail", "ContactUs");
    const bool isEditor = ProjectController::Instance();
    const auto write = [isEditor](const std::string& id) {
        const std::string body = GetEmailBody(isEditor, id.empty() ? "" : ServerApi::GetSimpleShareUrl(id));
        UrlHelper::OpenUrl(std::string("mailto:") + Settings::EmailDefaultUrl + "?body=" + UriEscaped(body));
    };
    const auto last = MyProjectsStorage::Instance().GetLastProject(MyProjectType::Room);
    if (!ServerApi::HasBackend() || (!isEditor && !last)) write("");
    else if (isEditor) Make<ShareProjectFromEditor>()->LoadProjectRemoteId(write);
    else ShareProject::LoadProjectRemoteId(last, write);
}

std::string Support::GetEmailBody(bool isEditor, const std::string& projectLink) {
    const std::string project =
        projectLink.empty() ? "" : (isEditor ? "Project: " : "Last Project: ") + projectLink + "\n";
    return "\n\n" + project + "Device: " + Device::GetSystemSimpleInfo() + "\n";
}

}  // namespace app
