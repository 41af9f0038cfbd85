/*
 * Posts a finished render to a social network or saves it as a JPEG, and then tells
 * RenderSharing::Done which of these it was. Each Click() starts a routine under the wait popup,
 * which loads or encodes the picture over several frames. The closure from Telling() travels along
 * as the callback and raises the event at the end.
 */
#include "app/editor/export/share/ShareRender.h"

#include "app/editor/export/ExportFactory.h"
#include "app/editor/export/ExportPictureUtils.h"
#include "app/editor/export/share/SavePhotoAction.h"
#include "app/editor/export/share/SocialActions.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppAnalytics.h"
#include "document/core/TextureUtils.h"
#include "engine/input/Input.h"

namespace app {

namespace {

std::function<void()> Telling(std::string what) {
    return [what] { RenderSharing::Done.Raise(what); };
}

// `network` yields both names: "Facebook" is logged as it is, while the popup and the event get
// "ShareRenderOnFacebook". RunAction has the same signature in both classes, so one pointer type
// serves for both.
void Post(const std::string& network, decltype(ShareRenderOnFacebook::RunAction) post, const Ref<Texture>& texture,
          bool isPanorama) {
    AppAnalytics::LogEvent("Render", "ShareRenderOnSocial", network);
    const std::string name = "ShareRenderOn" + network;
    PleaseWaitPopup::Show(name, post(texture, isPanorama, Telling(name)), nullptr, true);
}

// `small` stands in for a picture that can't be loaded.
Routine Saving(Ref<IProjectData> record, Ref<Texture> small) {
    // The optional tells "no answer yet" from "answered with a null texture". With a plain
    // reference, a failed load would look like one still under way and the loop below would never
    // end. It is shared, so the callback doesn't point into the routine's frame.
    const auto whole = std::make_shared<std::optional<Ref<Texture>>>();
    record->LoadTextureAsync([whole](Ref<Texture> texture) { *whole = std::move(texture); }, true, false);
    while (!*whole) co_await NextFrame();
    const Ref<Texture> picture = **whole ? **whole : small;
    // Both `false` arguments mean JPEG, and they must agree: one picks the encoding, the other
    // tells the saver what the bytes are.
    SavePhotoAction::Run(ExportPictureUtils::GetTextureBytes(picture, record->IsPanoramaRender(), false),
                         Telling("SaveImage"), false);
}

}  // namespace

void ShareRenderOnFacebook::Click() { Post("Facebook", RunAction, texture_, isPanorama_); }

Routine ShareRenderOnFacebook::RunAction(Ref<Texture> srcTexture, bool isPanorama, std::function<void()> callback) {
    // Two frames end before the encoding starts, which lets the wait popup appear first.
    co_await EndOfFrame();
    co_await EndOfFrame();
    FacebookAction::Run(ExportPictureUtils::GetTextureBytes(srcTexture, isPanorama, false),
                        ExportFactory::SocialShareTags, callback);
}

void ShareRenderOnInstagram::Click() { Post("Instagram", RunAction, texture_, isPanorama_); }

Routine ShareRenderOnInstagram::RunAction(Ref<Texture> srcTexture, bool isPanorama, std::function<void()> callback) {
    co_await EndOfFrame();
    co_await EndOfFrame();
    // A panorama goes out whole, since a square cut would drop part of the view.
    const Ref<Texture> picture = isPanorama ? srcTexture : TextureUtils::CutTextureToSquare(srcTexture);
    InstagramAction::Run(ExportPictureUtils::GetTextureBytes(picture, isPanorama, false),
                         ExportFactory::SocialShareTags, callback);
}

Ref<GalleryItem> SaveRenderedPhoto::Item() const {
    if (projectGalleryItem_) return projectGalleryItem_;
    return projectList_ ? projectList_->SelectedItem() : nullptr;
}

bool SaveRenderedPhoto::Visible() const {
    const auto* card = dynamic_cast<const IProjectCard*>(Item().Get());
    const Ref<IProjectData> record = card ? card->Record() : nullptr;
    // The order matters: `record` is set only when there is a card, so `card` may be used after
    // it. A published record without a remote id still shows the command; one with an id hides it.
    return Command::Visible() && record && card->IsMine() && (!record->Published() || record->RemoteId().empty());
}

void SaveRenderedPhoto::Click() {
    const Ref<GalleryItem> item = Item();
    const auto* card = dynamic_cast<const IProjectCard*>(item.Get());
    if (!card || !card->Record()) return;
    Input::SkipSecondPress();  // the first may be done before it
    AppAnalytics::LogEvent("Render", "SaveRenderedPhoto");
    // The routine takes the record and the thumbnail by value, as it runs on after this click has
    // returned.
    PleaseWaitPopup::Show("SaveRenderedPhoto", Saving(card->Record(), item->GetTexture()), nullptr, true);
}

}  // namespace app
