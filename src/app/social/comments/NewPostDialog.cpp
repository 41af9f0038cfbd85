/*
 * Collects the description and the edit permission for a photo and writes both straight into the
 * publish command, which the toolbar button runs. Create either opens a dialog or turns the active
 * one to another project, and Update then hands over the project and finds its picture. When the
 * command reports success, the caller's callback runs and the dialog closes.
 */
#include "app/social/comments/NewPostDialog.h"

#include "app/social/api/SocialApi.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"
#include "engine/canvas/Toggle.h"

namespace app {

using namespace document;
using namespace social;

void NewPostDialog::Create(const Ref<IProjectData>& projectData, const Ref<Texture>& texture,
                           std::function<void()> onProjectPublished) {
    auto dialog = PopupsManager::GetActive<NewPostDialog>();
    // While the open dialog's command is disabled, the call is dropped together with its callback,
    // and the project in hand stays.
    if (dialog && !dialog->publishPhotoCommand_->Enabled()) return;
    if (!dialog) {
        Dialog::HideAllPopups();
        dialog = Make<NewPostDialog>();
    }
    dialog->onProjectPublished_ = std::move(onProjectPublished);
    dialog->Update(projectData, texture);
}

void NewPostDialog::Init() {
    // Made before the base class's Init, because InitializeToolbar puts it into the publish
    // button. It refers to the dialog weakly, since the dialog owns it.
    publishPhotoCommand_ = Make<PublishPhoto>(nullptr, true, [self = WeakRef(this)] {
        if (self) self->OnPublished();
    });
    BottomSheetPopup::Init();
    InitTitle(I18n::Translate("#NewPost"));
    const auto content = Templates::Instantiate("Dialogs/new-post-dialog/new-post-dialog", &ContentContainer());
    SetText(*content, "SettingsHeading", ToUpper(I18n::Translate("#Setting")));

    InputField& input = *content->GetBelow<InputField>();
    input.SetCharacterLimit(SocialApi::MaxCommentLength);
    input.Changed.Subscribe(
        *this, [this](const std::string& text) { publishPhotoCommand_->descriptionText = UpperFirst(text); });
    // The toggle works the other way round: on means that others may not edit.
    content->GetBelow<Toggle>()->Changed.Subscribe(*this,
                                                   [this](bool isOn) { publishPhotoCommand_->allowEdit = !isOn; });
    Show(Behind::Dimmed);
}

Toolbar& NewPostDialog::InitializeToolbar() {
    Toolbar& bar = Toolbar::Create(*Instance(), "CloseButtonToolbar");
    bar.SetOffsets(false, false);
    bar.SetGround(Toolbar::Ground::None);
    const auto back = Make<ToolbarButton>(Make<CustomActionCommand>([this] { Dispose(); }, "CancelPublish"),
                                          Device::IsPortraitPhone() ? "" : "Back", "icon_3d_editor/back_white@2x.png");
    const auto publish = Make<ToolbarButton>(publishPhotoCommand_, "#Publish");
    back->color = back->iconColor = publish->color = Color::Bytes(20, 131, 224);
    bar.Left().AddButton(back);
    bar.Right().AddButton(publish);
    return bar;
}

void NewPostDialog::Update(const Ref<IProjectData>& projectData, const Ref<Texture>& texture) {
    publishPhotoCommand_->UpdateProjectData(projectData);
    // Each project starts with the toggle off, which stands for editing allowed. The description
    // field isn't touched.
    Instance()->GetBelow<Toggle>()->SetOn(false);
    if (texture) return ShowPicture(texture);
    projectData->LoadTextureAsync(
        [self = WeakRef(this)](const Ref<Texture>& picture) {
            if (self) self->ShowPicture(picture);
        },
        true, false);
}

void NewPostDialog::ShowPicture(const Ref<Texture>& picture) const {
    // A picture may arrive after the dialog has closed, or be missing or empty; the image then
    // stays as it is.
    if (!Instance() || !picture || picture->IsEmpty()) return;
    Image& image = *Part<Image>(*Instance(), "PostImage");
    image.SetSprite(Make<Sprite>(picture));
    image.SetColor(Colors::kWhite);
    // A picture of 1080 by 1920 gives 0.5625. Without the casts, integer division would make that
    // 0.
    image.Owner().Get<AspectFitter>()->SetRatio(float(picture->Width()) / float(picture->Height()));
}

void NewPostDialog::OnPublished() {
    // Keeps the dialog alive to the end of this method, even if the callback or Dispose lets go of
    // the last other reference.
    const Ref<NewPostDialog> self = this;
    if (onProjectPublished_) onProjectPublished_();
    Dispose();
}

}  // namespace app
