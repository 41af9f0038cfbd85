#pragma once

#include <functional>
#include <string>

#include "app/ui/commands/ListCommand.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "document/model/RoomTypes.h"

namespace app {

// A kind of room: its picture and title, and a ring while it is the chosen one. Its id is the type's key.
class RoomTypeGalleryItem final : public ImageGalleryItem {
public:
    explicit RoomTypeGalleryItem(const document::RoomTypeInfo& type);
    const document::RoomTypeInfo& type;

    std::string ItemTemplateName() const override { return "Projects/room-by-type-item"; }
    Vec2 Size() const override { return size_; }
    void SetSize(Vec2 size) override { size_ = size; }
    void SetSelected(bool selected) override;
    void Load(Rectangle* itemTemplate) override;

private:
    void LoadContent() override;
    void UpdateImage() override;

    Vec2 size_{300, 280};
};

// The kinds of rooms, to choose one from. Subclasses say what the choice does.
class RoomTypesList : public ListCommand {
public:
    struct Options {
        bool allowAnyRoom = false, allowFloorPlanRoom = false;
        bool forcePhoneLayout = false;
        bool isFullscreen = false;  // it keeps clear of the screen's unsafe edge
    };

    // Of a sheet that shows it; translated.
    virtual std::string Title() const;
    // Before it is shown: marks what is the case now.
    virtual void HighlightOnShow() {}
    // Marks that type, which doesn't count as a choice.
    void HighlightSelection(const std::string& roomType);

    int RowsPadding() const override;
    int CellMargin() const override { return IsPortrait() ? 6 : ListCommand::CellMargin(); }
    std::vector<std::vector<int>> RowsPattern() const override;

protected:
    explicit RoomTypesList(Options options) : options_(options) {}
    void Init() override;
    virtual ItemList GetGalleryItems() const;
    // The person chose it, perhaps again.
    virtual void OnSelectionChanged(const document::RoomTypeInfo& type) = 0;

private:
    bool IsPortrait() const;

    Options options_;
    bool isHighlighting_ = false;
};

// Shows such a list, which it owns, on a sheet that a choice closes. In the editor it is offered in the floor plan.
class NavigateSelectRoomType final : public Command {
public:
    // With `clearAction` the sheet has a button "Clear". `selectionChangedAction` runs after the list has done its
    // part.
    explicit NavigateSelectRoomType(Ref<RoomTypesList> list, std::function<void()> clearAction = nullptr,
                                    std::function<void()> selectionChangedAction = nullptr)
        : list_(std::move(list)),
          clearAction_(std::move(clearAction)),
          selectionChangedAction_(std::move(selectionChangedAction)) {}

    bool Visible() const override;
    void Click() override;
    void Dispose() override;

private:
    void Chosen();

    Ref<RoomTypesList> list_;
    std::function<void()> clearAction_, selectionChangedAction_;
    Subscription choosing_;  // while its sheet is shown
};

}  // namespace app
