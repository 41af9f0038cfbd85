#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/popups/PopupController.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Image.h"

using namespace app;

namespace {

// What there is to see, one after the other.
const std::pair<const char*, void (*)()> kKinds[] = {
    {"message",
     [] {
         DialogParameters parameters{.title = "#RecoverProject", .text = "#HelpRenderMakePhotoText"};
         parameters.buttons = {DialogButton("Recover"), DialogButton("Delete")};
         parameters.buttons[1].isDelete = true;
         MessageBox::Show(parameters);
     }},
    {"question",
     [] {
         DialogParameters parameters{.title = "#RecoverProject", .cancelButton = DialogButton("Cancel")};
         parameters.buttons = {DialogButton("Recover")};
         parameters.activeButton = 1;
         MessageBox::Show(parameters);
     }},
    {"input",
     [] {
         InputBoxParameters parameters;
         parameters.title = "Rename", parameters.inputValue = "Loft", parameters.activeButton = 1;
         parameters.cancelButton = DialogButton("Cancel");
         parameters.buttons = {DialogButton("OK")};
         InputBox::Show(parameters);
     }},
    {"notice", [] { NotificationBox::Show("#RecoverProject"); }},
    {"error", [] { NotificationBox::Show("#MyPhotosTab", true); }},
    {"prompt",
     [] {
         DialogParameters parameters{.title = "#RecoverProject", .cancelButton = DialogButton("Cancel")};
         parameters.buttons = {DialogButton("Recover"), DialogButton("Delete")};
         parameters.activeButton = 1;
         NotificationPrompt::Show(parameters);
     }},
    {"wait", [] { PleaseWaitPopup::Begin(true); }},
};

}  // namespace

TEST(Popups, Look) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"})
            for (const auto& [name, show] : kKinds) {
                OnScreen on(screen, language);
                auto* ground = Rectangle::Create("Ground", &Canvas::BackgroundLayer().Owner());
                ground->Fill();
                ground->Owner().Add<Image>()->SetColor(Colors::kCanvas);
                show();
                on.driver.Seconds(0.6f);
                on.SavePicture(std::string("popup-") + name);
                PleaseWaitPopup::End();
            }
}
