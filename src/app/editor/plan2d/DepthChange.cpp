#include "app/editor/plan2d/DepthChange.h"

#include <algorithm>

#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/PlanStretch.h"
#include "app/editor/plan2d/WallSizes.h"

namespace app {

namespace {

const WallController& ControllerOf(const Ref<Wall>& wall) {
    return *AbstractController::For<WallController>(wall.Get());
}

// Typed sizes in whole centimetres bend a front a little.
bool IsNearlyAcross(Vec2 normal, const Wall& wall) { return std::abs(glm::dot(normal, wall.Vector())) < .05f; }

// Of a wall and its pieces between the rooms behind it.
std::vector<WallTip> CornersOfRow(const Ref<Wall>& wall) {
    std::vector<WallTip> row;
    // Older plans may have a wall twice, which leads back.
    const auto goesOn = [&](const WallTip& each) {
        return IsNearlyAcross(wall->Normal(), *each.wall) && !std::ranges::count(row, each.wall, &WallTip::wall);
    };
    for (const ClickZone end : {ClickZone::Start, ClickZone::End})
        for (std::optional<WallTip> tip = WallTip{wall, end}; tip;) {
            row.push_back(*tip);
            const auto siblings = tip->Siblings();
            const auto next = std::ranges::find_if(siblings, goesOn);
            tip = next == siblings.end() ? std::nullopt : std::optional(next->Other());
        }
    return row;
}

// The corners go along the walls that the row meets there. When one can't, or would go far, as in a bow, the row stays.
void MoveAcross(const std::vector<WallTip>& row, Vec2 normal, float by) {
    std::vector<Vec2> places;
    for (const WallTip& tip : row) {
        auto met = tip.Siblings();
        std::erase_if(met, [&](const WallTip& each) { return IsNearlyAcross(normal, *each.wall); });
        const Vec2 way = met.empty() ? normal : met[0].Outwards();
        const auto isInLine = [&](const WallTip& each) { return AreParallel(*each.wall, *met[0].wall); };
        const float share = glm::dot(way, normal);
        if (std::abs(share) < .5f || !std::ranges::all_of(met, isInLine)) return;
        places.push_back(tip.Point() + way * (by / share));
    }
    for (size_t i = 0; i < row.size(); i++) {
        for (const WallTip& sibling : row[i].Siblings()) sibling.MoveTo(places[i]);
        row[i].MoveTo(places[i]);
    }
}

// The steps that carry it on, which are as thick as it is.
std::vector<Ref<Wall>> StepsOf(const Ref<Wall>& wall) {
    std::vector<Ref<Wall>> steps;
    for (const ClickZone end : {ClickZone::Start, ClickZone::End})
        for (const WallTip& next : WallTip{wall, end}.Siblings())
            if (AreParallel(*next.wall, *wall) && next.wall->Length() <= PlanLayout::LongestStep &&
                next.wall->Depth() == wall->Depth())
                steps.push_back(next.wall);
    return steps;
}

}  // namespace

DepthChange::DepthChange(const Ref<Wall>& wall, float depth, const Ref<Room>& viewed)
    : wall_(wall),
      level_(*ControllerOf(wall).ParentLevel()),
      depth_(depth),
      before_(wall->Depth()),
      isOuter_(ControllerOf(wall).IsExteriorWall()),
      corners_(CornersOfRow(wall)),
      isWhole_(!IsOrthogonal(*wall)),  // slanted ones can't step: each would turn for itself
      typed_(PlanSpan::Typed(level_)),
      straight_(level_.GetLevel().Walls().FindAll(IsOrthogonal)) {
    // What was typed at a wall holds there, also where that is no longer the whole side of its room.
    std::ranges::stable_partition(typed_, [](const PlanSpan& each) { return bool(each.face); });
    typed_ = PlanSpan::WithoutRepeats(typed_);
    const WallController& shown = ControllerOf(wall);
    const WallSideController* inner = shown.IsSeparateWall() ? nullptr : shown.SideIn(viewed);
    isViewed_ = inner;
    if (!inner && isOuter_) inner = shown.Front() && shown.Front()->IsInnerSide() ? shown.Front() : shown.Back();
    outwards_ = (depth - before_) / (inner && inner->IsFront() ? -2 : 2);
}

bool DepthChange::Try() {
    return PlanLayout::TryTyped(level_, [&] { return TryAll(); });
}

bool DepthChange::TryAll() {
    // Where typed rooms need it, an outer wall keeps its inner face in any view: with its line, or alone.
    std::vector<std::function<bool()>> ways{[&] { return Thicken(isViewed_); }};
    if (isOuter_ && IsOrthogonal(*wall_)) {
        if (!isViewed_) ways.emplace_back([&] { return Thicken(true); });
        ways.emplace_back([&] { return Thicken(false) && WallSizes::TryMoveWall(wall_, wall_->Normal() * outwards_); });
    }
    // Those that are still to be set again hold meanwhile: so their other ends move, and not this wall.
    const auto hold = [&] {
        for (const PlanSpan& each : typed_)
            if (!each.IsAsTyped()) each.SetTyped(each.SettledLength());
        return true;
    };
    const auto tryWays = [&](bool mayAddWalls) {
        return std::ranges::any_of(ways, [&](const auto& way) {
            // Typed rooms may take millimetres from a wall between them, but not from this one.
            const auto change = [&] {
                return way() && hold() && WallSizes::Restore(typed_) && wall_->Depth() == depth_;
            };
            return TryWay(change, mayAddWalls);
        });
    };
    const auto layOut = [&] { return Thicken(false) && PlanLayout::TryAll(level_, typed_); };
    if (tryWays(false) || TryWay(layOut, false)) return true;
    // There has to be a step: rather at this wall, as the next one in its line may get the same thickness.
    std::ranges::reverse(ways);
    if (tryWays(true)) return true;
    // Between typed rooms only the whole of an inner wall can get it.
    isWhole_ = true;
    return !isOuter_ && TryWay(layOut, false);
}

bool DepthChange::TryWay(const std::function<bool()>& way, bool mayAddWalls) const {
    const auto& walls = level_.GetLevel().Walls();
    const auto isCrooked = [&](const Ref<Wall>& each) { return walls.Contains(each) && !IsOrthogonal(*each); };
    return PlanEdit::Try([&, count = walls.Count()] {
        return way() && (mayAddWalls || walls.Count() <= count) && std::ranges::none_of(straight_, isCrooked);
    });
}

bool DepthChange::Thicken(bool keepsFace) const {
    PlanEdit edit(level_);
    if (isWhole_)
        for (const WallTip& tip : corners_)
            if (tip.wall->Depth() == before_ && ControllerOf(tip.wall).IsExteriorWall() == isOuter_)
                tip.wall->SetDepth(depth_);
    for (const Ref<Wall>& step : StepsOf(wall_)) step->SetDepth(depth_);
    wall_->SetDepth(depth_);
    wall_->SetLocked(true), wall_->SetIsTypedStep(false);
    if (keepsFace && IsOrthogonal(*wall_))
        PlanStretch(level_.GetLevel(), wall_->Normal(), PlanStretch::Slanted::Slide).Move(wall_->Start(), outwards_);
    else if (keepsFace) MoveAcross(corners_, wall_->Normal(), outwards_);
    return edit.ApplyMoves();
}

}  // namespace app
