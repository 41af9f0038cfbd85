#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "app/ui/popups/BottomSheetPopup.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/popups/PopupController.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"

using namespace app;

namespace {

class PropertiesPopup final : public BottomSheetPopup {
public:
    using BottomSheetPopup::BottomSheetPopup;
    void Init() override {
        BottomSheetPopup::Init();
        InitTitle(I18n::Translate("#Properties"));
        for (const auto& [name, value] : {std::pair("Size", "210 cm"), {"Color", "92 cm"}, {"Height", "82 cm"}}) {
            auto* row = Rectangle::Create(name, &ContentContainer());
            if (Templates::IsMirrored()) row->Mirror();
            row->Owner().Add<LayoutElement>()->SetPreferredHeight(52);
            auto* group = row->Owner().Add<HorizontalGroup>();
            group->SetExpand(true, true);
            for (const char* text : {name, value}) {
                auto* label = Rectangle::Create(text, &row->Owner())->Owner().Add<Label>();
                if (Templates::IsMirrored()) label->Area().Mirror();
                label->SetText(I18n::Translate(text));
                label->SetAlignment(text == name ? Align::Left : Align::Right);
                if (text == value) label->SetColor(Colors::kAccent);
            }
        }
        Show(Behind::Dimmed);
    }
};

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
    {"sheet", [] { Make<PropertiesPopup>(); }},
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
