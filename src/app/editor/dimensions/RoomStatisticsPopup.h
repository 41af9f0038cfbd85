#pragma once

#include "app/ui/popups/BaseInfoPopup.h"

namespace app {

struct ILevelInfoData;
struct RoomInfoData;

// The measures of the open project: a summary, one for each of several levels, then every room.
class RoomStatisticsPopup final : public BaseInfoPopup {
public:
    static void Create() { Make<RoomStatisticsPopup>(); }

private:
    struct Row {
        const char* name;
        float value;
        std::optional<Measure> measure;  // none: a count
    };

    void Init() override;
    // The titles are translated.
    void InitSummary(const ILevelInfoData& data, const std::string& title);
    void InitRoom(const RoomInfoData& room);
    SceneObject& InitNamedBlock(const std::string& kind, const std::string& title);
    // Without a title there is only a gap.
    static void InitSubTitle(SceneObject& block, const std::string& title = "");
    SceneObject& AddRow(SceneObject& block, const Row& row);
    // Side by side.
    void CombineToolbar(SceneObject& block, const Row& first, const Row& second);
};

// Opens that sheet.
class RoomStatistics final : public Command {
public:
    bool Visible() const override;
    void Click() override { RoomStatisticsPopup::Create(); }
};

}  // namespace app
