#pragma once

#include "app/asset_editor/import/IAssetForm.h"
#include "app/ui/commands/Command.h"

namespace app {

// Looks the asset's article numbers up in all of the retailer's stores: where each is sold, at which price, under which
// name, in which other colours. It changes the form and saves nothing.
class AutofillFromIkea final : public Command {
public:
    explicit AutofillFromIkea(const Ref<IAssetForm>& viewModel) : viewModel_(viewModel) {}
    // Translated, for its button and its question.
    static std::string Title();

    bool Visible() const override;
    void Click() override;

    // `allowAddVariations`: a colour that the asset lacks becomes a variation.
    static Routine AutofillByArticleNumber(Ref<IAssetForm> viewModel, bool allowAddVariations);

private:
    Ref<IAssetForm> viewModel_;
};

}  // namespace app
