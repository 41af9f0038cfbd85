#pragma once

#include <span>

#include "app/gallery/data/OnlineProjectList.h"
#include "app/gallery/filters/RoomFilterInfo.h"

namespace app {

// A ready-made search of the gallery: a set of filters, or one of its three switches.
struct OnlineProjectPreset {
    enum class Flag { None, RecentDesign, OnlyFollowing, PanoramaRender };

    std::string name;  // in usage events
    document::Caption caption;
    std::string picture;
    std::string roomType;  // of a switch: where it is offered
    std::string size = "any";
    std::vector<std::string> furniture;
    RoomFilterInfo::ColorList colors, wallColors;
    std::vector<RoomStyles> styles;
    Flag flag = Flag::None;
    std::string customIcon;

    // Its looks; its kind of room and size are not among them.
    void ApplyTo(RoomFilterInfo& filter) const;
    // As a list is asked for it.
    std::string Query() const;

    // In the order of their buttons.
    static std::span<const OnlineProjectPreset> All();
};

// Sets the filters to a preset; while that is so, a click clears them.
class OnlineProjectPresetCommand final : public Command, public ISelectableCommand {
public:
    OnlineProjectPresetCommand(const OnlineProjectPreset& preset, const Ref<OnlineProjectList>& projectList)
        : preset_(preset), projectList_(projectList) {}

    // Learns which find no design: these aren't offered. All are when the server doesn't say.
    static Routine FindEmpty();
    // All others are offered on the home screen of the edition for all rooms; elsewhere those for the filter's kind of
    // room.
    bool Visible() const override;
    bool Enabled() const override { return Visible(); }
    static bool HasVisiblePreset();
    void Click() override;
    std::string GetLogEventLabel() const override { return isSelected_ ? "" : preset_.name; }

    bool Selected() const override { return isSelected_; }
    // It stays selected while the filters are its own. With `isInit` it also becomes so.
    void CheckSelected(bool isInit);

private:
    void SetPreset() const;

    const OnlineProjectPreset& preset_;
    WeakRef<OnlineProjectList> projectList_;
    bool isSelected_ = false;
};

}  // namespace app
