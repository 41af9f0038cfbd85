#pragma once

#include "app/ui/pickers/OnboardingTypesList.h"
#include "document/model/RoomStyles.h"

namespace app {

// The design styles as pictures, of which one can be ticked; a second tap takes the tick back. In the editor the choice
// is the open project's, anywhere else that of the gallery's filter.
class RoomStylesList final : public OnboardingTypesList {
public:
    // The pictures show that kind of room, as far as there are some.
    explicit RoomStylesList(const std::string& roomType);

    // Whether rooms of that kind have a style.
    static bool IsAvailableType(std::string_view roomType);
    // The three stand below each other.
    static bool IsOneColGallery();
    void UpdateCheckmarks();

    void UpdatePaddings(int startPadding) override;
    float FitColumns() const override;
    int RowsPadding() const override;
    int CellMargin() const override;
    int EndPadding() const override;
    std::vector<std::vector<int>> RowsPattern() const override;
    void SetSelectedItem(Ref<GalleryItem> item) override { BaseSelectedItemSet(std::move(item)); }
    bool ScrollToSelection() const override { return false; }

protected:
    void Init() override;
    void OnSelectionChanged() override;
};

}  // namespace app
