#pragma once

#include "app/gallery/filters/OnlineProjectPresetCommand.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "app/ui/toolbars/TabCanvasController.h"

namespace app {

// What stands over the gallery of designs: a row of presets, and buttons that open the filters and light up while
// theirs is set. It ends with its object.
class DesignFilterStrip final : public Component {
public:
    // The last child of `parent`. `choosesRoomType`: by a button, or by tabs where presets are switched off.
    static DesignFilterStrip& Create(SceneObject& parent, const Ref<OnlineProjectList>& list, bool choosesRoomType);

    // That far below its parent's top. Answers its height.
    float Place(float top);
    // With its presets it is high, so it gets out of the way as that gallery is scrolled.
    void Follow(UIGalleryBase& gallery);
    void Destroyed() override;

private:
    void CreatePresets();
    void CreateFilters(bool hasRoomType);
    void AddFilterButton(std::function<void()> click, const std::string& logEventId, const document::Caption& caption,
                         std::function<bool()> isActive);

    WeakRef<OnlineProjectList> list_;
    std::vector<Ref<OnlineProjectPresetCommand>> presets_;
    Ref<TabCanvasController> tabs_;
    Ref<Command> selectRoomType_;
};

}  // namespace app
