/*
 * Builds the rows and buttons of the asset sheet once and then refreshes them in place. An edit
 * goes from a field into the view model, whose Changed signal comes back as OnViewModelChanged and
 * updates viewer, sizes and controls. Import progress arrives separately through
 * AssetProcessor::StatusChanged and decides which parts are seen. The asset's XML, kept in
 * unchanged_, tells Leave whether there is something to lose; status updates run inside Follow,
 * which moves that baseline along. Leaving and saving both end in Dispose, which stops the
 * subscriptions before the sheet goes.
 */
#include "app/asset_editor/dialog/AssetEditorDialog.h"

#include "app/asset_editor/commands/AssetCommands.h"
#include "app/asset_editor/commands/AssetGoTo.h"
#include "app/asset_editor/commands/ModelCommands.h"
#include "app/asset_editor/commands/VariationCommands.h"
#include "app/asset_editor/dialog/AssetFormControls.h"
#include "app/asset_editor/geometry/EditPivotPopup.h"
#include "app/asset_editor/geometry/PlacementTabList.h"
#include "app/asset_editor/geometry/SizeCommands.h"
#include "app/asset_editor/import/AssetProcessor.h"
#include "app/asset_editor/import/AutofillFromIkea.h"
#include "app/asset_editor/import/ModelUploader.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/toolbars/ButtonController.h"
#include "document/catalog/FurnitureFacts.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "engine/canvas/ScrollView.h"

namespace app {

namespace {

using Model = AssetEditorDialogViewModel;

constexpr char kEventCategory[] = "AssetEditorDialog";

// Joins a getter and a setter of the view model into the functions a field needs. They hold their
// own reference to the model, so they stay valid for as long as the field keeps them. Without
// isVisible the binding carries a null function, as for the brand or the price.
InputFieldController::Binding Bound(const Ref<Model>& model, std::string (Model::*getter)() const,
                                    void (Model::*setter)(const std::string&),
                                    std::function<bool()> isVisible = nullptr) {
    return {[=] { return std::invoke(getter, *model); },
            [=](const std::string& text) { std::invoke(setter, *model, text); }, std::move(isVisible)};
}

// A plain colour stands in the model only.
Ref<MaterialData> FinishInModel(const Model& model, const FurnitureVariationInfo& variation) {
    // Without a loaded model there are no material categories to ask, so SwatchOf gets null and
    // falls back to its blank material.
    if (!model.GetFurnitureController()) return nullptr;
    const auto parts =
        FurnitureMaterialHelper::GetMaterialCategories(*variation.item, model.GetFurnitureController(), &variation);
    // The first category alone speaks for the variation, however many parts the model has.
    return parts.empty() ? nullptr : FurnitureMaterialHelper::GetMaterial(variation, &parts[0]);
}

Ref<MaterialListItem> SwatchOf(const Model& model, const Ref<AssetVariation>& variation) {
    // A variation can be without info, and then its own colour material is asked instead.
    auto finish = variation->info ? variation->info->GetColorMaterial() : variation->GetColorMaterial();
    if (!finish && variation->info) finish = FinishInModel(model, *variation->info);
    // The model's own pictures come with it.
    if (finish && Contains(TextOf(finish->texturePath), "/Model/") && !model.GetFurnitureController()) finish = nullptr;
    // A swatch is made even when no finish is known, so that a variation never drops out of the
    // list.
    const auto swatch = Make<MaterialListItem>(finish ? finish : Make<MaterialData>(Color{1, 1, 1, 0}));
    // Items are built anew on each call, for the list and for its selection alike, so they can't
    // be told apart by address. The id is what leads from a picked item back to its variation.
    swatch->id = variation->id, swatch->data = variation;
    swatch->caption = variation->info ? FurnitureFacts::GetColorCaption(*variation->info, "Color") : "";
    return swatch;
}

void WarnAuthor() {
    if (I18n::LanguageCodeUI() != "en")
        RunAsync(
            [] {
                NotificationBox::Show("To edit built in assets, it is recommended to switch to en-US locale (in I18n)",
                                      true, nullptr, 5);
            },
            1);
    BuiltinAssetStorage::CheckValid([](const std::string& error) {
        // The text is copied because the callback only lends it by reference, while the notice is
        // shown later.
        RunAsync([error] { NotificationBox::Show(Caption::Key(error), true, nullptr, 10); });
    });
}

}  // namespace

Ref<AssetEditorDialog> AssetEditorDialog::Show(const std::string& title, const Ref<Asset>& asset,
                                               const std::string& selectedVariationId, Callback closeCallback,
                                               Callback onDoneCallback) {
    if (BuiltinAssetStorage::Supported()) WarnAuthor();
    // The open popups go before the new sheet is made, so that it isn't among those hidden.
    Dialog::HideAll(false);
    const auto dialog = Make<AssetEditorDialog>(Make<Model>(asset, selectedVariationId), std::move(closeCallback),
                                                std::move(onDoneCallback));
    dialog->InitializeAndShow(title);
    return dialog;
}

bool AssetEditorDialog::Is2ColumnedDesign() { return Device::IsTablet(); }

AssetEditorDialog::AssetEditorDialog(Ref<Model> viewModel, Callback onCancel, Callback onSave)
    : BottomSheetPopup({.isFullScreen = true,
                        .itemTemplate = Is2ColumnedDesign() ? "Popup/ImportDialogue/import-dialogue-template_2columns"
                                                            : "Popup/ImportDialogue/import-dialogue-template_scroll"}),
      viewModel_(std::move(viewModel)),
      onCancel_(std::move(onCancel)),
      onSave_(std::move(onSave)) {}

// The callback holds a weak reference, so a command or message box that keeps it doesn't keep the
// sheet alive. When the sheet is gone or already closing, the call does nothing.
AssetEditorDialog::Callback AssetEditorDialog::Later(void (AssetEditorDialog::*member)()) {
    return [self = WeakRef(this), member] {
        if (const auto dialog = self.Lock(); dialog && !dialog->IsClosing()) std::invoke(member, *dialog);
    };
}

// An asset without furniture info counts as no picture, so the answer can change once an import
// brings that info.
bool AssetEditorDialog::IsPicture() const {
    const auto& item = viewModel_->GetAsset().furnitureInfo;
    return item && item->IsAbstractPicture();
}

// ---- Building it ----

Toolbar& AssetEditorDialog::InitializeToolbar() {
    Toolbar& toolbar = CreateCloseButtonToolbar(*Instance(), [this] { Leave(); }, {.isLeft = true});
    // "Done" and the asset menu share this one callback, so both save in the same way.
    const Callback save = Later(&AssetEditorDialog::SaveAndClose);
    const auto done = Make<ToolbarButton>(Make<CustomActionCommand>(save, Instance()->Name()), "Done");
    done->color = Colors::kAccent;
    toolbar.Right().AddButton(done);
    toolbar.Right().AddButton(
        Make<ToolbarButton>(Make<ShowAssetMenu>(viewModel_, save, Later(&AssetEditorDialog::Dispose)), "",
                            "icon_3d_editor/more_white@2x.png", "", Colors::kAccent));
    return toolbar;
}

// The base class goes first, since its width is replaced here. The limit is 400 for one column and
// 800 for two, but not more than the screen: a two-column sheet is 800 wide on a screen of 1024
// and 768 on one of 768. The column test is the same one that picks the template in the
// constructor, and the two have to agree. A phone held upright keeps the width of the base class.
void AssetEditorDialog::UpdateSize() {
    BottomSheetPopup::UpdateSize();
    if (Instance() && !Device::IsPortraitPhone())
        Rectangle::Of(Instance())
            ->SetWidth(std::min(NonPhoneMAXWidth * (Is2ColumnedDesign() ? 2 : 1), GuiUtils::ScreenSize().x));
}

void AssetEditorDialog::InitializeAndShow(const std::string& title) {
    const std::string document = viewModel_->DocumentTitle();
    // The document title and the word "Done" share 19 characters. With "Done" in English 15 remain
    // for the title; a long translation can't push it below 4.
    InitTitle(GuiUtils::GetTruncatedTitle(I18n::Translate(title) + (document.empty() ? "" : " - " + document),
                                          std::max(4, 19 - CharacterCount(I18n::Translate("Done")))));
    Instance()->SetActive(true);
    UpdateSize();
    InitNameRows();
    InitVariationList();
    InitProductRows();
    InitModelButtons();
    // Subscribed after the rows are made, so a change can't refresh a sheet that is half built.
    changes_ = viewModel_->Changed.Subscribe([this] { OnViewModelChanged(); });
    // The signal is raised for whichever asset was processed, so others are sorted out by address.
    // Follow is used because progress of an import isn't an edit by the person.
    statuses_ = AssetProcessor::StatusChanged.Subscribe([this](const Ref<Asset>& asset) {
        if (asset.Get() == &viewModel_->GetAsset()) Follow([this] { OnStatusChanged(); });
    });
    // The baseline that Leave compares with. From here on it moves only in Follow.
    unchanged_ = Typed();
    OnStatusChanged();
    BottomSheetPopup::Show(Behind::Dimmed);
}

void AssetEditorDialog::InitNameRows() {
    SceneObject& content = ContentContainer();
    const auto model = viewModel_;
    const Ref<Asset> asset = &model->GetAsset();
    // These rows go into both lists: one to refresh their values, one to move them between the
    // content and the grey area in RefreshParents. The order of the calls is the order in which
    // they are placed there.
    const auto addMoving = [this](ICanRefreshValue& control) {
        controls_.emplace_back(&control), parentChangers_.emplace_back(&control.Owner());
    };

    auto title = Bound(model, &Model::Caption, &Model::SetCaption);
    // If the asset has a product type description in the language of the interface, the title row
    // edits that text instead of the caption. This is settled once, when the row is made, and the
    // language is captured with it.
    if (const std::string language = I18n::LanguageCodeUI(); !asset->GetProductTypeDescription(language).empty())
        title = {[=] { return asset->GetProductTypeDescription(language); },
                 [=](const std::string& text) { asset->SetProductTypeDescription(text, language); }};
    addMoving(InputFieldController::Create(content, "Title", "Armchair", title));
    addMoving(CategoryDropdownController::Create(
        content, "Category", "#ChooseCategory",
        {.category = [model] { return model->Category(); },
         .setCategory = [model](const AssetCategory& category) { model->SetCategory(category); },
         .placement = [model] { return NameOf(PlacementTabList::GetPlacementFromViewModel(*model)); },
         .options = Make<ShowAssetSettings>(model)}));
    // This button moves along with the fields but has no value to refresh, so it is entered in
    // parentChangers_ alone.
    if (asset->IsBuiltin())
        parentChangers_.emplace_back(&WideButton::Create(content, "", Make<DeleteUnusedFiles>(asset), Colors::kDanger));
    addMoving(InputFieldController::Create(content, "Brand", "Ikea", Bound(model, &Model::Brand, &Model::SetBrand)));
}

void AssetEditorDialog::InitVariationList() {
    // The question is asked while the sheet is built. An asset that turns out to be a picture
    // later has the list, and ShowModel then hides it, because OnModelReady asks again.
    if (IsPicture()) return;
    const auto model = viewModel_;
    // A function rather than a finished list, since a new model replaces the variations and its
    // pictures change the swatches.
    const auto swatches = [model] {
        std::vector<MaterialListController::Item> items;
        for (const auto& variation : model->GetAsset().variations) items.push_back(SwatchOf(*model, variation));
        return items;
    };
    auto& list = MaterialListController::Create(
        View().Part("Variations"), "Colors",
        {.items = swatches,
         .selection = [model] { return SwatchOf(*model, model->SelectedVariation()); },
         .select =
             [model](const auto& item) { model->SetSelectedVariation(model->GetAsset().FindVariation(item->id)); },
         .open =
             [model](const auto&) {
                 AppAnalytics::LogEvent(kEventCategory, "EditAssetVariation");
                 Make<EditAssetVariation>(model)->Click();
             }});
    list.AddButton(Make<AddAssetVariation>(model), "#AddColor");
    controls_.emplace_back(&list);
    // The row for the variation's title is seen only once the asset has a caption, because
    // VariationTitle is defined against it: a title equal to the caption reads as none.
    controls_.emplace_back(&InputFieldController::Create(ContentContainer(), "#VariationTitle", "White",
                                                         Bound(model, &Model::VariationTitle, &Model::SetVariationTitle,
                                                               [model] { return !model->Caption().empty(); })));
}

void AssetEditorDialog::InitProductRows() {
    SceneObject& content = ContentContainer();
    const auto model = viewModel_;
    const Ref<Asset> asset = &model->GetAsset();
    const auto add = [&](const char* label, const std::string& hint, InputFieldController::Binding binding,
                         bool asArea = false) {
        controls_.emplace_back(&InputFieldController::Create(content, label, hint, std::move(binding), asArea));
    };
    // Collection and features are shown only for an asset with a brand, so typing one in the brand
    // row brings them up at the next refresh.
    const auto hasBrand = [model] { return !model->Brand().empty(); };

    add("Product Website", "https://", Bound(model, &Model::ProductUrl, &Model::SetProductUrl));
    // The command gets Dispose and not Cancel, so deleting the asset runs neither the cancel nor
    // the save callback.
    const auto remove = Make<RemoveAsset>(asset, Later(&AssetEditorDialog::Dispose));
    // This is the boundary of HasModel seen from the other side: the button belongs to the states
    // in which there is no model to show.
    remove->visibilityCommand =
        Make<VisibilityCommand>([asset] { return asset->GetStatus() <= AssetStatus::BundleError; });
    WideButton::Create(View().Part("Preview"), I18n::Translate("#DeleteItem"), remove, Colors::kDanger);
    WideButton::Create(content, I18n::Translate("#GoTo"), Make<AssetGoTo>(model));
    WideButton::Create(content, AutofillFromIkea::Title(), Make<AutofillFromIkea>(model));
    add("Price", CurrencyController::GetPriceString(100), Bound(model, &Model::PriceText, &Model::SetPriceText));
    // The optional number serves twice: its presence decides whether the row is seen, and its text
    // fills it.
    add("Article Number", "123.456.78",
        {[model] { return model->ArticleNumber().value_or(""); },
         [model](const std::string& text) { model->SetArticleNumber(text); },
         [model] { return model->ArticleNumber().has_value(); }});
    add("Collection", "Hemnes", Bound(model, &Model::Collection, &Model::SetCollection, hasBrand));
    // Features have no accessor in the view model; they are read from and written to the asset's
    // description under this key. A missing entry reads as empty text.
    const auto features = [asset] {
        const std::string* text = asset->description.Find("Features");
        return text ? *text : "";
    };
    add("Features", "Features",
        {features, [asset](const std::string& text) { asset->description.Set("Features", text); }, hasBrand}, true);
}

void AssetEditorDialog::InitModelButtons() {
    const auto model = viewModel_;
    const Ref<Asset> asset = &model->GetAsset();
    // The view is captured by value, which costs nothing, as it only refers to the sheet's scene
    // object.
    const auto bind = [view = View()](const char* name, Ref<Command> command) {
        ButtonController::Create(view.Part(name), std::move(command));
    };
    // Not as a command's button: the view says when it is seen.
    View().Part("UploadArea").Get<Button>()->Clicked.Subscribe(*Instance(), [asset] {
        AppAnalytics::LogEvent(kEventCategory, "ReplaceAssetModel");
        Make<ReplaceAssetModel>(asset)->Click();
    });
    bind("ReuploadButton", Make<ReplaceAssetModel>(asset));
    // Two callbacks: the first tells the view model, and through it every subscriber, while the
    // second refreshes this sheet alone and does nothing once it is closed.
    bind("PivotButton", Make<EditAssetPivot>(
                            asset, [model] { model->NotifyChanged(); }, Later(&AssetEditorDialog::OnViewModelChanged)));
    bind("SizeButton", Make<EditAssetSize>(model, false));
    bind("ModelSizeButton", Make<EditModelScale>(model));
    const auto options = Make<CustomActionCommand>(Later(&AssetEditorDialog::ShowSizeOptions), "ShowSizeOptions");
    options->visibilityCommand = Make<VisibilityCommand>([model] { return !model->IsModelDimensionsAvailable(); });
    WideButton::Create(View().Part("SizeActions"), I18n::Translate("#ApplyToModel"), Make<ApplyToModel>(model));
    WideButton::Create(View().Part("SizeActions"), "...", options);
}

void AssetEditorDialog::ShowSizeOptions() {
    const auto customize = [model = viewModel_] {
        AppAnalytics::LogEvent(kEventCategory, "EditAssetSize");
        Make<EditAssetSize>(model, true)->Click();
    };
    // The sheet has to stay open behind the box, since the answer opens an editor for the same
    // asset.
    MessageBox::Show({.buttons = {DialogButton("#CustomizeDisplaySize", customize)},
                      .cancelButton = DialogButton("Cancel"),
                      .hidePopups = false,
                      .isVertical = true});
}

// ---- Following the asset ----

void AssetEditorDialog::OnStatusChanged() {
    // View() dereferences Instance(), so a status that comes in after the scene object is gone
    // must stop here.
    if (!Instance()) return Log::Info("Dialog already disposed");
    const Asset& asset = viewModel_->GetAsset();
    if (HasModel()) {
        // This comes before OnModelReady because it swaps a selection left from the former model
        // for one of the new variations, and OnModelReady shows what is selected.
        viewModel_->NotifyChanged();
        OnModelReady();
    } else {
        // The former model must not go on supplying sizes and materials while there is none.
        // Passing null raises no notification, so the controls are refreshed further down.
        viewModel_->SetFurnitureController(nullptr);
        View().Viewer().RemoveVariation();
        if (asset.GetStatus() == AssetStatus::Empty)
            View().ShowUpload(I18n::Translate("#TapUploadModel") + "\n(." +
                              ToUpper(Join(ModelUploader::SupportedFileFormats, ", .")) + ")");
        else if (asset.GetStatus() == AssetStatus::BundleAwaited) View().ShowModelAwait();
        else OnError("#BundleError");
    }
    // A warning about the model before doesn't end the wait for the next one.
    if (!asset.metaInfo->statusText.empty() && asset.GetStatus() != AssetStatus::BundleAwaited)
        OnError(asset.metaInfo->statusText);
    // Needed for the states without a model, in which nothing above has refreshed the controls.
    // The rows are moved last, when the right parts are already shown.
    OnViewModelChanged();
    RefreshParents();
}

void AssetEditorDialog::OnModelReady() {
    // Without info on the selected variation there is nothing to hand to the viewer, so the sheet
    // is left as it is.
    if (!viewModel_->SelectedInfo()) return;
    View().ShowModel(!IsPicture());
    if (View().Viewer().Rig()) return;  // its pictures came: the person goes on undisturbed
    // The viewer is set up with a project open; when there is none, an empty one with an empty
    // building takes its place.
    if (!ProjectController::Instance()) ProjectController::Open(Make<Project>(Make<Building>()));
    // Setting the controller can write the model's materials into the asset. Follow keeps that
    // from looking like an edit, so that closing an untouched asset doesn't bring up the question.
    const auto loaded = [this](FurnitureController& controller) {
        Follow([&] { viewModel_->SetFurnitureController(&controller); });
        OnSizeChanged();
        RefreshControls();  // swatches of the model's own pictures
    };
    View().Viewer().Initialize(viewModel_->SelectedInfo(), {.onFurnitureControllerCreated = loaded});
    // Reached only when the viewer is set up, because of the return above. A later status
    // therefore doesn't move the scroll position under the person's hands.
    View().Part("View").Get<ScrollView>()->SetVerticalPosition(1);
}

void AssetEditorDialog::OnViewModelChanged() {
    if (!Instance()) return;
    // Sizes are refreshed twice: at once below, and again through this callback from the viewer.
    View().Viewer().SetVariation(viewModel_->SelectedInfo(), Later(&AssetEditorDialog::OnSizeChanged));
    OnSizeChanged();
    RefreshControls();
}

void AssetEditorDialog::RefreshControls() {
    // The list holds weak references, so a row destroyed in the meantime is passed over.
    for (const auto& control : controls_)
        if (control) control->RefreshValue();
}

void AssetEditorDialog::OnSizeChanged() {
    // An absent second text hides the row with the model's size, so it appears only when that size
    // is worth comparing.
    const bool differs = viewModel_->IsModelDimensionsAvailable();
    View().ShowSizes(viewModel_->GetDimensionsTitle(), viewModel_->IsDimensionsValid(),
                     differs ? std::optional(viewModel_->GetModelDimensionsTitle()) : std::nullopt);
}

void AssetEditorDialog::OnError(std::string message) {
    // Outside debug mode the first line is enough: "Bad mesh\nnode 3" becomes "Bad mesh". Without
    // a line break find returns npos and the whole text stays.
    if (!Settings::DebugFurnitureMode()) message = message.substr(0, message.find('\n'));
    // Trailing line breaks go before a heading is added. For a text of nothing but breaks, npos +
    // 1 is 0 and all of it is erased.
    message.erase(message.find_last_not_of("\r\n") + 1);
    const AssetStatus status = viewModel_->GetAsset().GetStatus();
    // A text that starts with '#' is a key and is translated as a whole. Other text is kept as it
    // came and, for the two failed states, put below a translated heading made from the name of
    // the status.
    if (message.starts_with('#')) message = I18n::Translate(message);
    else if (status == AssetStatus::BundleError || status == AssetStatus::ThumbnailsError)
        message = I18n::Translate("#" + NameOf(status)) + ":\n" + message;
    View().ShowError(message, HasModel());
}

void AssetEditorDialog::RefreshParents() {
    // With a model the rows stand in the grey area from index 0; without one they stand in the
    // content from index 1, behind its first child. For title, category and brand that gives 0, 1,
    // 2 or 1, 2, 3. The index is set even when the parent stays the same, which keeps their order.
    SceneObject& parent = HasModel() ? View().Part("GreyArea") : ContentContainer();
    int place = HasModel() ? 0 : 1;
    for (const auto& row : parentChangers_) {
        if (row->Parent() != &parent) row->SetParent(&parent, false);
        row->SetSiblingIndex(place++);
    }
}

// ---- Ending ----

std::string AssetEditorDialog::Typed() const {
    // Deactivating a focused field makes it hand over its text, which then reaches the asset
    // before it is written out. The method is const but has this effect, and SaveAndClose calls it
    // for nothing else.
    for (InputField* input : Instance()->GetAllBelow<InputField>())
        if (input->IsFocused()) input->Deactivate();
    return viewModel_->GetAsset().ToXml(false).value_or("");
}

// The XML is taken directly and not with Typed(), which would take the focus from a field the
// person is typing in. The baseline moves only if the asset equalled it before the change. After
// an edit of the brand, for example, a new status leaves it where it was, and Leave still asks.
void AssetEditorDialog::Follow(const std::function<void()>& change) {
    const auto now = [this] { return viewModel_->GetAsset().ToXml(false).value_or(""); };
    const bool isUnchanged = now() == unchanged_;
    change();
    if (isUnchanged) unchanged_ = now();
}

void AssetEditorDialog::Leave() {
    if (IsClosing()) return;
    // Nothing was changed, so the sheet closes without a question, and the cancel callback runs as
    // it does after a confirmed leave.
    if (Typed() == unchanged_) return Cancel();
    DialogButton leave("#LeaveWithoutSaving", Later(&AssetEditorDialog::Cancel));
    leave.isDelete = true;
    // The first two answers are bound to the sheet by Later, so they have no effect if it was
    // closed meanwhile. "Cancel" has no action and returns to the editing.
    MessageBox::Show({.buttons = {DialogButton("Save", Later(&AssetEditorDialog::SaveAndClose)), leave},
                      .cancelButton = DialogButton("Cancel"),
                      .activeButton = 1,
                      .hidePopups = false,
                      .isVertical = true});
}

void AssetEditorDialog::Cancel() {
    // The callback is taken out first, so that it can't run a second time, and both members are
    // empty before Dispose. It runs last, when the sheet is gone and the caller may open another.
    const Callback onCancel = std::exchange(onCancel_, nullptr);
    onSave_ = nullptr;
    Dispose();
    if (onCancel) onCancel();
}

void AssetEditorDialog::SaveAndClose() {
    // Called for its effect: a text still being typed must be in the asset before it is stored.
    Typed();
    PleaseWaitPopup::Begin(true);
    // A strong reference, unlike in Later, because the sheet must live until the storage answers.
    // As in Cancel, both callbacks are cleared before Dispose and the one that counts runs after
    // it.
    const auto saved = [self = Ref(this)] {
        PleaseWaitPopup::End();
        const Callback onSave = std::exchange(self->onSave_, nullptr);
        self->onCancel_ = nullptr;
        self->Dispose();
        if (onSave) onSave();
    };
    // On failure only the wait ends. The callbacks and the sheet are left as they were, so the
    // person can try again.
    viewModel_->GetAsset().Storage().Save(saved, [](const std::string& error) {
        PleaseWaitPopup::End();
        NotificationBox::Show("Unable to save: " + error, true);
    });
}

void AssetEditorDialog::StopListening() {
    // Both ways of ending call this, so it must bear being run more than once. The subscriptions
    // end first; otherwise clearing the viewer or closing the view model could still refresh
    // controls that are being taken down.
    changes_.End(), statuses_.End();
    viewModel_->Close();
    if (Instance()) View().Viewer().RemoveVariation();  // with it goes the editor's selection
}

void AssetEditorDialog::Dispose() {
    StopListening();
    BottomSheetPopup::Dispose();
}

// The path for a popup destroyed without Dispose having been called on it first.
void AssetEditorDialog::DestroyPopup() {
    StopListening();
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
