#pragma once

#include "app/editor/export/pages/ExportCells.h"
#include "app/ui/commands/ProjectList.h"

namespace app {

// A column of pictures to export. The one with the filter "all" has a cell for every picture of the export list; each
// group shows some of these, and names that one as its master.
class PagesCommand final : public ProjectList {
public:
    static constexpr char AllFilter[] = "all";

    explicit PagesCommand(std::string filter, const Ref<PagesCommand>& master = nullptr)
        : filter_(std::move(filter)), master_(master) {}

    ItemList GetItemsByFilter(const std::string& filter) const;
    int CheckedCount() const;

    void SetSelectedItem(Ref<GalleryItem> item) override;
    std::vector<std::vector<int>> RowsPattern() const override { return {{1}}; }
    int CellMargin() const override { return 20; }

protected:
    void Init() override;

private:
    std::string filter_;
    WeakRef<PagesCommand> master_;
};

// The kinds of file; choosing one exports the whole list as that.
class FilesCommand final : public ListCommand {
public:
    int RowCount() const { return (int(Items().size()) + 2) / 3; }

    void SetSelectedItem(Ref<GalleryItem> item) override;
    std::vector<std::vector<int>> RowsPattern() const override { return {{1}, {2}, {3}}; }
    float FitColumns() const override { return float(RowCount()); }

protected:
    void Init() override;
};

}  // namespace app
