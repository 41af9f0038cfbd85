#pragma once

#include <array>

namespace app {

// The points that are earned, and those that a level takes.
struct SkillValues {
    static constexpr int SkillPerFurniture = 5, SkillPerPhoto = 5, SkillFbLogin = 5, SkillFbInvite = 5,
                         SkillPerMaxExport = 5, ExportAsLink = 5;

    static constexpr int GetSkillPerLevel(int skillLevel) {
        constexpr std::array points{100, 150, 250, 250, 250, 500, 500, 500, 1250, 1250, 2500, 2500};
        return skillLevel >= 1 && skillLevel <= int(points.size()) ? points[size_t(skillLevel - 1)] : 5000;
    }
};

}  // namespace app
