#include "app/editor/plan2d/WallMover.h"

#include <algorithm>

#include "app/editor/furniture/ProjectHelper.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr ClickZone kEnds[] = {ClickZone::Start, ClickZone::End};
constexpr float kLeastMove = 5e-4f;  // metres; sizes are typed to the millimetre

bool Concerns(ClickZone zone, ClickZone end) { return zone == end || zone == ClickZone::Center; }

// On one line along x or y, and less than five centimetres apart.
bool NearlyMeet(Vec2 a, Vec2 b) {
    const float x = std::abs(a.x - b.x), y = std::abs(a.y - b.y);
    return std::min(x, y) <= 1e-4f && std::max(x, y) > 1e-4f && std::max(x, y) < .05f;
}

void MoveCorner(const WallTip& tip, Vec2 offset) {
    if (AlmostEqual(offset, Vec2(0))) return;
    const Vec2 point = tip.Point() + offset;
    for (const WallTip& sibling : tip.Siblings()) sibling.MoveTo(point);
    tip.MoveTo(point);
}

// Of a straight wall of several pieces that passes there or ends there. Nothing else is at that corner, but for what
// goes on in this one's line where it passes.
std::optional<Vec2> LineBeside(const Wall& wall, std::vector<WallTip> siblings) {
    const auto goesOn = [](const WallTip& tip) {
        return std::ranges::any_of(tip.Other().Siblings(),
                                   [&](const WallTip& next) { return AreParallel(*next.wall, *tip.wall); });
    };
    const bool isEnding = siblings.size() == 1 && goesOn(siblings[0]);
    std::erase_if(siblings, [&](const WallTip& tip) { return AreParallel(*tip.wall, wall); });
    const bool isPassing = siblings.size() == 2 && AreParallel(*siblings[0].wall, *siblings[1].wall) &&
                           glm::dot(siblings[0].Outwards(), siblings[1].Outwards()) < 0;
    if (siblings.empty() || (!isEnding && !isPassing)) return {};
    const Vec2 line = siblings[0].Outwards();
    return std::abs(glm::dot(line, wall.Normal())) > .05f ? std::optional(line) : std::nullopt;
}

bool IsOuter(const Ref<Wall>& wall) {
    const auto* shown = AbstractController::For<WallController>(wall.Get());
    return shown && shown->IsExteriorWall();
}

// Else it would end in the open there, and leave a room without a wall.
bool MeetsOthersAt(Vec2 place, const Ref<Wall>& wall) {
    return AbstractController::For<WallController>(wall.Get())->Map().IsMetAt(place, *wall);
}

// The step leaves its corner away from the wall that it carries on, not along it.
bool IsBeyond(const WallTip& step, const WallTip& carried) {
    const Vec2 corner = step.Other().Point();
    return glm::dot(step.Point() - corner, carried.Other().Point() - corner) < 0;
}

// Of two walls that leave a corner the same way, the longer one begins where the shorter one ends.
void Untangle(const std::vector<WallTip>& tips) {
    if (tips.size() < 2) return;
    const Vec2 corner = tips[0].Point(), first = tips[0].Other().Point(), second = tips[1].Other().Point();
    if (glm::dot(first - corner, second - corner) <= 0) return;
    if (glm::distance(first, corner) < glm::distance(second, corner)) tips[1].MoveTo(first);
    else tips[0].MoveTo(second);
}

}  // namespace

WallMover::WallMover(WallController& wall) : wall_(&wall.GetWall()), level_(wall.ParentLevel()->GetLevel()) {
    for (const ClickZone end : kEnds) {
        End& own = ends_[end == ClickZone::End];
        own.followers = own.siblings = WallTip{wall_, end}.Siblings();
        own.line = LineBeside(*wall_, own.siblings);
        for (const WallTip& next : own.siblings) {
            if (!AreSquare(*next.wall, *wall_) || !IsOuter(next.wall)) continue;
            std::vector<WallTip> met = next.Other().Siblings();  // when it leaves the house, else it is met here
            met.insert(met.end(), own.siblings.begin(), own.siblings.end());
            for (const WallTip& tip : met) {
                if (!AreParallel(*tip.wall, *next.wall) || IsOuter(tip.wall)) continue;
                const float depth = next.wall->Depth();
                const Step step{next, tip, IsBeyond(next, tip) ? tip.wall->Depth() : depth};
                if (DepthOf(step) == depth) own.next = step;
            }
        }
    }
}

std::vector<WallTip> WallMover::Followers(ClickZone zone) const {
    std::vector<WallTip> tips;
    for (const ClickZone end : kEnds)
        if (const auto& own = ends_[end == ClickZone::End].followers; Concerns(zone, end))
            tips.insert(tips.end(), own.begin(), own.end());
    return tips;
}

std::vector<Ref<Wall>> WallMover::Steps() const {
    std::vector<Ref<Wall>> steps;
    for (const End& end : ends_)
        if (end.step) steps.push_back(end.step);
    return steps;
}

WallChange WallMover::Change(ClickZone zone) const {
    return {wall_, zone, WallsOf(ends_[0].siblings), WallsOf(ends_[1].siblings)};
}

// ---- Before it moves -------------------------------------------------------------------------------------------

void WallMover::LeaveSiblings() {
    for (End& end : ends_) end.followers.clear(), end.line.reset();
}

void WallMover::KeepCornersSquare() {
    if (!IsOrthogonal(*wall_)) return;
    const auto isSquare = [&](const WallTip& tip) { return AreSquare(*tip.wall, *wall_); };
    const auto isParallel = [&](const WallTip& tip) { return AreParallel(*tip.wall, *wall_); };
    isOnlyAcross_ =
        std::ranges::any_of(ends_[0].siblings, isSquare) || std::ranges::any_of(ends_[1].siblings, isSquare);
    for (const ClickZone zone : kEnds) {
        End& end = ends_[zone == ClickZone::End];
        if (std::ranges::none_of(end.siblings, isParallel)) continue;
        isOnlyAcross_ = true;
        // Along a slanted wall it goes alone.
        if (end.line && std::abs(glm::dot(*end.line, wall_->Vector())) > 1e-4f) {
            end.followers.clear();
            continue;
        }
        end.isStepping = true, end.line.reset();
        std::erase_if(end.followers, std::not_fn(isSquare));
        if (end.followers.size() > 1) continue;
        if (!end.followers.empty()) end.joint = JointAt(end.followers[0]);
        const Vec2 corner = WallTip{wall_, zone}.Point();
        const auto& finish = wall_->Front() ? wall_->Front()->Material() : wall_->Material();
        const auto step =
            ProjectHelper::CreateWall(corner, corner, wall_->Height(), wall_->Depth(), finish.Get(), true, true);
        const auto goesOn = std::ranges::find_if(end.siblings, isParallel);
        step->SetIsHidden(wall_->IsHidden() && goesOn->wall->IsHidden());
        level_.Walls().Add(step);
        end.step = step;
        if (const auto& met = end.followers; !met.empty()) end.next = {{step, zone}, met[0], met[0].wall->Depth()};
        end.followers.push_back({step, zone}), end.siblings.push_back({step, zone});
    }
}

std::optional<WallMover::Joint> WallMover::JointAt(const WallTip& met) const {
    const auto isInLine = [&](const WallTip& tip) { return AreParallel(*tip.wall, *met.wall); };
    const auto siblings = met.Siblings();
    if (std::ranges::any_of(siblings, isInLine)) return {};
    // Beside the next one this wall would leave a step as thick as itself.
    const float depth = std::max(met.wall->Depth(), wall_->Depth());
    for (const WallTip& step : siblings) {
        if (step.wall == wall_ || !AreSquare(*step.wall, *met.wall)) continue;
        const auto beyond = step.Other().Siblings();
        const auto next = std::ranges::find_if(beyond, isInLine);
        if (std::ranges::count_if(beyond, isInLine) == 1 && glm::dot(met.Outwards(), next->Outwards()) < 0 &&
            step.wall->Length() < (depth + next->wall->Depth()) / 2 + kLeastMove)
            return Joint{step, *next, IsOuter(wall_) && !IsOuter(next->wall)};
    }
    return {};
}

// ---- Moving ----------------------------------------------------------------------------------------------------

Vec2 WallMover::Squared(Vec2 offset, ClickZone zone, float tolerance) const {
    std::vector<WallTip> moved = Followers(zone);
    if (zone != ClickZone::Center) moved.insert(moved.begin(), {wall_, zone});
    Vec2 squared = offset, least(tolerance);
    for (const WallTip& tip : moved) {
        const Vec2 toFarEnd = tip.Other().Point() - tip.Point(), miss = glm::abs(toFarEnd - offset);
        const int axis = miss.y < tolerance ? 1 : 0;
        if (miss[axis] < least[axis]) least[axis] = miss[axis], squared[axis] = toFarEnd[axis];
    }
    return squared;
}

void WallMover::Move(Vec2 offset, ClickZone zone) {
    const Vec2 normal = wall_->Normal();
    if (isOnlyAcross_) offset *= glm::round(glm::abs(normal));
    if (zone == ClickZone::Start) return SetEnds(wall_->Start() + offset, wall_->End());
    if (zone == ClickZone::End) return SetEnds(wall_->Start(), wall_->End() + offset);
    // That is no step: the corner would come open instead.
    if ((ends_[0].isStepping || ends_[1].isStepping) && glm::length(offset) < kLeastMove) return;
    if (!IsOrthogonal(*wall_) && (Slides(ends_[0]) || Slides(ends_[1]))) return Slide(glm::dot(offset, normal));
    // What passes its ends stays straight: they slide along that.
    if (ends_[0].line || ends_[1].line) offset = normal * glm::dot(offset, normal);
    std::array offsets{offset, offset};
    for (const size_t i : {0, 1})
        if (const auto& line = ends_[i].line) offsets[i] = *line * (glm::dot(offset, normal) / glm::dot(*line, normal));
    // A free end goes along: else the wall would get another length, down to none.
    for (const size_t i : {0, 1})
        if (ends_[i].siblings.empty()) offsets[i] = offsets[1 - i];
    std::array ends{wall_->Start() + offsets[0], wall_->End() + offsets[1]};
    const std::array followers{ends_[0].followers, ends_[1].followers};
    for (const size_t i : {0, 1}) {
        const auto& joint = ends_[i].joint;
        if (joint && glm::dot(joint->next.Outwards(), offsets[i]) < 0 &&
            MeetsOthersAt(joint->next.Point() + offsets[i], wall_))
            ends[i] = PassJoint(ends_[i], ends[i] - offsets[i], offsets[i]);
        else if (const auto beyond = ReachJoint(ends_[i], offsets[i])) ends[i] = *beyond;
    }
    SetEnds(ends[0], ends[1]);
    for (const size_t i : {0, 1}) ends_[i].followers = followers[i];
}

Vec2 WallMover::PassJoint(End& end, Vec2 corner, Vec2 offset) {
    const auto& [step, next, isMoved] = *end.joint;
    const Vec2 place = next.Point() + offset;
    if (!isMoved) return end.followers.clear(), place;
    // Who stays goes on to the wall that now passes there.
    for (const WallTip& tip : next.Siblings()) tip.MoveTo(tip.wall == step.wall ? place : corner);
    next.MoveTo(place);
    std::erase_if(end.followers, [&](const WallTip& tip) { return tip.wall == end.step; });
    end.followers.push_back(step);
    return corner + offset;
}

std::optional<Vec2> WallMover::ReachJoint(End& end, Vec2 offset) {
    if (!end.line || end.followers.size() != 2) return {};
    for (const WallTip& tip : end.followers) {
        const WallTip last = tip.Other();
        const Vec2 corner = last.Point(), rest = offset - (corner - tip.Point());
        if (glm::dot(rest, tip.Outwards()) > kLeastMove || glm::dot(offset, tip.Outwards()) >= 0) continue;
        const auto joint = JointAt(last);
        const bool isPassed = glm::length(rest) > kLeastMove;
        if (!joint || (isPassed && !MeetsOthersAt(joint->next.Point() + rest, wall_))) return {};
        const Vec2 next = joint->next.Point();
        const auto leave = [&](Vec2 place) {
            for (const WallTip& piece : end.followers) piece.MoveTo(corner);
            return end.followers.clear(), place;
        };
        if (isPassed) return leave(next + rest);
        // Just there it lies in the step's line, and meets whichever of its ends comes first.
        const Vec2 outwards = WallTip{wall_, kEnds[&end == &ends_[1]]}.Outwards();
        if (glm::dot(next - corner, outwards) > 0) return {};
        return leave(next);
    }
    return {};
}

bool WallMover::Slides(const End& end) {
    return std::ranges::any_of(end.siblings, [](const WallTip& tip) { return IsOrthogonal(*tip.wall); });
}

// A slanted wall goes across itself, and its corners slide along the straight walls there. Where two of these make a
// corner, that stays, and the wall leaves it along one of them. The first piece of a round wall turns about the corner
// from which it goes on nearly in line: along that it would slide past its other end.
void WallMover::Slide(float across) {
    constexpr float kNearlyInLine = .35f;  // the sine of 20 degrees
    const Vec2 normal = wall_->Normal();
    std::array<Vec2, 2> ends{wall_->Start(), wall_->End()};
    for (const size_t i : {0, 1}) {
        const auto& met = ends_[i].siblings;
        if (met.size() != 1 || std::abs(glm::dot(met[0].Outwards(), normal)) >= kNearlyInLine) continue;
        if (!Slides(ends_[i]) || Slides(ends_[1 - i]) || ends_[1 - i].siblings.empty()) continue;
        ends[1 - i] += normal * across * 2.f;
        return SetEnds(ends[0], ends[1]);
    }
    std::array<std::vector<WallTip>, 2> staying;
    for (const size_t i : {0, 1}) {
        const Vec2 corner = ends[i];
        ends[i] += normal * across;
        std::vector<WallTip> straight;
        for (const WallTip& tip : ends_[i].siblings)
            if (IsOrthogonal(*tip.wall) && std::abs(glm::dot(tip.Outwards(), normal)) > .05f) straight.push_back(tip);
        const bool isOneLine = std::ranges::all_of(
            straight, [&](const WallTip& tip) { return AreParallel(*tip.wall, *straight[0].wall); });
        // The next one on its way first: beyond that is another room.
        const Vec2 outwards = WallTip{wall_, kEnds[i]}.Outwards();
        std::ranges::sort(straight, std::greater{},
                          [&](const WallTip& tip) { return glm::dot(tip.Outwards(), outwards); });
        for (const WallTip& tip : straight) {
            const float way = -across / glm::dot(tip.Outwards(), normal);
            if (!isOneLine && (way < 0 || way > tip.wall->Length())) continue;
            ends[i] = corner - tip.Outwards() * way;
            if (!isOneLine) staying[i] = std::exchange(ends_[i].followers, {});
            break;
        }
        // Away from all of that corner an outer wall goes on, and the one within stays there.
        const auto outer = std::ranges::find_if(straight, [](const WallTip& tip) { return IsOuter(tip.wall); });
        const bool isAway = std::ranges::all_of(
            straight, [&](const WallTip& tip) { return across / glm::dot(tip.Outwards(), normal) > 0; });
        if (!isOneLine && isAway && outer != straight.end() && IsOuter(wall_)) {
            ends[i] = corner + outer->Outwards() * (across / glm::dot(outer->Outwards(), normal));
            staying[i] = std::exchange(ends_[i].followers, {*outer});
        }
    }
    // A free end goes along: else the wall would get another length, down to none.
    if (ends_[0].siblings.empty()) ends[0] = wall_->Start() + ends[1] - wall_->End();
    if (ends_[1].siblings.empty()) ends[1] = wall_->End() + ends[0] - wall_->Start();
    SetEnds(ends[0], ends[1]);
    for (const size_t i : {0, 1})
        if (!staying[i].empty()) ends_[i].followers = staying[i];
}

void WallMover::SetEnds(Vec2 start, Vec2 end) {
    const std::array<Vec2, 2> before{wall_->Start(), wall_->End()};
    std::array<Vec2, 2> now{start, end};
    for (const size_t i : {0, 1})
        if (AlmostEqual(before[i], now[i])) now[i] = before[i];
    wall_->SetStartEnd(now[0], now[1]);
    for (const size_t i : {0, 1}) {
        if (before[i] == now[i]) continue;
        for (const WallTip& tip : ends_[i].followers) tip.MoveTo(now[i]);
        const auto& next = ends_[i].next;
        if (ends_[i].isStepping || (next && AreParallel(*next->tip.wall, *next->carried.wall)))
            Untangle(ends_[i].followers);
    }
    for (const End& end : ends_)
        if (end.next) end.next->tip.wall->SetDepth(DepthOf(*end.next));
}

// Who leaves the house there takes the wall between the rooms along. In the other direction the step is that wall, too,
// and the next room stays as it is. So does one along whose wall it comes.
float WallMover::DepthOf(const Step& step) const {
    if (!IsBeyond(step.tip, step.carried)) return step.depthWithin;
    const auto isAlong = [](const Wall& one, const Wall& other) {
        return VectorUtils::IsPointOnSegment(one.Center(), other.Start(), other.End());
    };
    const Wall& own = *step.tip.wall;
    for (const Wall* wall : level_.Walls())
        if (wall != &own && wall != step.carried.wall.Get() && AreParallel(*wall, own) &&
            (isAlong(*wall, own) || isAlong(own, *wall)))
            return wall->Depth();
    const float depth = wall_->Depth(), carried = step.carried.wall->Depth();
    // Near the corner it would stand out into the room.
    return own.Length() > depth ? std::max(carried, depth) : carried;
}

bool WallMover::MeetNearby() {
    if (!IsOrthogonal(*wall_)) return false;
    const std::array<Vec2, 2> own{wall_->Start(), wall_->End()};
    for (const Wall* other : level_.Walls())
        for (const size_t i : {0, 1})
            for (const Vec2 corner : {other->Start(), other->End()}) {
                if (!NearlyMeet(corner, own[i]) || other == wall_.Get() || !AreParallel(*other, *wall_)) continue;
                Shift(kEnds[i], corner - own[i]);
                return true;
            }
    return false;
}

void WallMover::Shift(ClickZone from, Vec2 offset) {
    std::vector<WallTip> row{WallTip{wall_, from}.Other()};
    for (bool goesOn = !Followers(row[0].end).empty(); goesOn;) {
        const auto siblings = row.back().Siblings();
        const auto next = std::ranges::find_if(siblings, [&](const WallTip& tip) {
            return AreParallel(*tip.wall, *wall_) && std::ranges::find(row, tip.wall, &WallTip::wall) == row.end();
        });
        goesOn = next != siblings.end();
        if (goesOn) row.push_back(next->Other());
    }
    for (size_t i = 1; i < row.size(); i++) MoveCorner(row[i], offset);
    SetEnds(wall_->Start() + offset, wall_->End() + offset);
}

}  // namespace app
