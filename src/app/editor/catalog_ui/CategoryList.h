#pragma once

#include "app/ui/commands/IDraggableCommand.h"
#include "app/ui/commands/ListCommand.h"
#include "document/catalog/CategoryInfo.h"

namespace app {

using namespace document;

// The categories within one, as tiles that open them. The catalog's first page also has what is recommended for the
// viewed room, in wide tiles at the top.
class CategoryList final : public ListCommand, public IDraggableCommand {
public:
    using Categories = std::vector<Ref<CategoryInfo>>;

    explicit CategoryList(Ref<CategoryInfo> category) : category_(std::move(category)) {}

    // Two columns, of which the first so many tiles take both.
    static std::vector<std::vector<int>> GetGridPattern(int recommended);
    // Those with a position of their own go there, counted behind the recommended ones. Hidden ones are dropped.
    static Categories InFixedPositions(const Categories& categories);

    // Nothing stays selected: a choice leads on.
    Ref<GalleryItem> SelectedItem() override { return nullptr; }
    void SetSelectedItem(Ref<GalleryItem> item) override;
    void DragStart(const Ref<GalleryItem>& item, Vec2) override { SetSelectedItem(item); }
    bool ScrollToSelection() const override { return false; }
    // Fills it anew.
    void Shown() override;

protected:
    void Init() override;

private:
    void FillItems();
    // Answers how many stand first as recommended.
    static int ArrangeRoot(Categories& categories);
    static int PutOpeningsFirst(Categories& categories);

    Ref<CategoryInfo> category_;
};

}  // namespace app
