#pragma once

#include "app/ui/commands/ListCommand.h"
#include "app/ui/gallery/GalleryItem.h"

namespace app {

// A style in which a picture of the plan can be taken. The texts are keys.
struct FloorPlanTypeInfo {
    const char *name, *icon, *title, *subTitle;
};

// The tile of a style: its picture above its texts, or beside them where tiles stand in a column.
class FloorPlanGalleryItem final : public GalleryItem {
public:
    explicit FloorPlanGalleryItem(const FloorPlanTypeInfo& info);
    const FloorPlanTypeInfo& Info() const { return info_; }
    static bool IsVertical();

    std::string ItemTemplateName() const override;
    void Load(Rectangle* itemTemplate) override;

private:
    FloorPlanTypeInfo info_;
};

// The three styles. Choosing one takes the picture; none stays selected.
class FloorPlanTypesList final : public ListCommand {
public:
    explicit FloorPlanTypesList(bool isShare) : isShare_(isShare) {}
    bool IsShare() const { return isShare_; }

    int RowsPadding() const override;
    std::vector<std::vector<int>> RowsPattern() const override { return {{1, 2, 3}}; }
    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    void Init() override;

private:
    bool isShare_;
};

}  // namespace app
