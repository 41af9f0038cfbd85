#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace app {

// The points that are earned, and those that a level takes.
struct SkillValues {
    static constexpr int SkillPerFurniture = 5, SkillPerPhoto = 5, SkillFbLogin = 5, SkillFbInvite = 5,
                         SkillPerMaxExport = 5, ExportAsLink = 5;

    static constexpr int GetSkillPerLevel(int skillLevel) {
        constexpr std::array points{100, 150, 250, 250, 250, 500, 500, 500, 1250, 1250, 2500, 2500};
        return skillLevel >= 1 && skillLevel <= int(points.size()) ? points[size_t(skillLevel - 1)] : 5000;
    }

    // All that was earned: the levels below that one, and the points within it. 0 without a level.
    static constexpr int64_t GetTotalSkills(int skillLevel, int skills) {
        constexpr int kFirstEven = 13;  // from here on all levels take the same
        if (skillLevel < 1) return 0;
        int64_t total = skills + int64_t(std::max(skillLevel - kFirstEven, 0)) * GetSkillPerLevel(kFirstEven);
        for (int level = 1; level < std::min(skillLevel, kFirstEven); level++) total += GetSkillPerLevel(level);
        return total;
    }
};

}  // namespace app
