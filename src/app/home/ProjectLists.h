#pragma once

#include "app/home/ProjectCards.h"
#include "document/core/RunAsync.h"
#include "document/storage/MyProjectsStorage.h"

namespace app {

// Cards in as many columns as the screen holds, clear of what covers its sides.
class CardList : public ProjectList {
public:
    std::vector<std::vector<int>> RowsPattern() const override;
    int RowsPadding() const override;
    int CellMargin() const override { return 20; }
    int StartPadding() const override { return 20; }
};

// The person's projects of one kind of room, or of all: a card for each, newest first, after one that begins another.
// It follows the storage, and can be put into a mode in which several are ticked.
class MyProjectList : public CardList {
public:
    // Without a type: all projects. The empty type is that of the rooms of no kind, where the edition has several
    // kinds.
    explicit MyProjectList(bool showSnapshots = false, std::optional<std::string> roomType = {});

    // Finished photos in place of projects. Setting it ends the selection mode.
    bool ShowSnapshots() const { return showSnapshots_; }
    void SetShowSnapshots(bool show);
    // Translated.
    static std::string TitleOf(const RoomTypeInfo& type);
    std::string Title() const;

    std::vector<std::vector<int>> RowsPattern() const override;
    document::Caption EmptyItemsTitle() const override { return showSnapshots_ ? "#NoPhotosYet" : ""; }
    void Shown() override;
    void Dispose() override;
    bool EnableSelectable() const override { return true; }
    ItemList GetSelectedItems() const override;
    Ref<Command> GetOpenCommand() override;

protected:
    void Init() override;
    void OnSelectableModeChange() override;

private:
    void RestartGallery(const Ref<ProjectData>& changed);
    void ShowTicks();

    bool showSnapshots_;
    bool hasMissedSome_ = false;  // that came while one of its cards was over the whole screen
    const RoomTypeInfo* roomType_ = nullptr;
};

// The kinds of rooms, as folders of the person's projects. Those that were worked on last come first, then the others
// in the table's order.
class RoomTypeShortcutsList final : public CardList {
protected:
    void Init() override;

private:
    void LoadGallery();
    static Routine ReloadGallery(WeakRef<RoomTypeShortcutsList> list);

    bool isReloading_ = false;
};

// The shapes from which a new room starts.
class NewProjectList final : public CardList {
public:
    explicit NewProjectList(std::string roomType) : roomType_(std::move(roomType)) {}
    std::vector<std::vector<int>> RowsPattern() const override;

protected:
    void Init() override;

private:
    std::string roomType_;
};

}  // namespace app
