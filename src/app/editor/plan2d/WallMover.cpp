#include "app/editor/plan2d/WallMover.h"

#include <algorithm>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/state/EditorHelper.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr ClickZone kEnds[] = {ClickZone::Start, ClickZone::End};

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
    }
    FindRoomOutline(wall);
}

void WallMover::FindRoomOutline(const WallController& wall) {
    const auto* room = AbstractController::For<AbstractRoomController>(EditorHelper::ViewedRoom().Get());
    if (!room || room->ParentLevel() != wall.ParentLevel()) return;
    const auto walls = room->GetBoundingWalls();
    const std::vector<Vec2> corners = room->GetRoom().Shape();
    const size_t count = walls.size(), own = size_t(std::ranges::find(walls, wall_) - walls.begin());
    if (own == count || corners.size() != count) return;

    const bool isForward = VectorUtils::Equal(wall_->Start(), corners[own]);
    const size_t next = (own + 1) % count, previous = (own + count - 1) % count;
    RoomOutline outline{room->Shape()};
    for (const auto& each : walls) outline.depths.push_back(each->Depth());
    for (const bool atEnd : {false, true}) {
        const bool isAhead = atEnd == isForward;
        const auto& siblings = ends_[atEnd].siblings;
        const auto found = std::ranges::find(siblings, walls[isAhead ? next : previous], &WallTip::wall);
        if (found == siblings.end()) return;
        outline.corners[atEnd] = isAhead ? next : own, outline.siblings[atEnd] = *found;
    }
    room_ = std::move(outline);
}

std::vector<WallTip> WallMover::Followers(ClickZone zone) const {
    std::vector<WallTip> tips;
    for (const ClickZone end : kEnds)
        if (const auto& own = ends_[end == ClickZone::End].followers; Concerns(zone, end))
            tips.insert(tips.end(), own.begin(), own.end());
    return tips;
}

WallChange WallMover::Change(ClickZone zone) const {
    return {wall_, zone, WallsOf(ends_[0].siblings), WallsOf(ends_[1].siblings)};
}

// ---- Before it moves -------------------------------------------------------------------------------------------

void WallMover::LeaveSiblings() {
    for (End& end : ends_) end.followers.clear();
}

void WallMover::KeepCornersSquare() {
    if (!IsOrthogonal(*wall_)) return;
    const auto isSquare = [&](const WallTip& tip) { return AreSquare(*tip.wall, *wall_); };
    const auto isParallel = [&](const WallTip& tip) { return AreParallel(*tip.wall, *wall_); };
    isOnlyAcross_ =
        std::ranges::any_of(ends_[0].siblings, isSquare) && std::ranges::any_of(ends_[1].siblings, isSquare);
    for (const ClickZone zone : kEnds) {
        End& end = ends_[zone == ClickZone::End];
        if (std::ranges::none_of(end.siblings, isParallel)) continue;
        end.isStepping = isOnlyAcross_ = true;
        room_.reset();  // its outline gets other corners
        std::erase_if(end.followers, std::not_fn(isSquare));
        if (end.followers.size() > 1) continue;
        const Vec2 corner = WallTip{wall_, zone}.Point();
        const auto& finish = wall_->Front() ? wall_->Front()->Material() : wall_->Material();
        const auto step =
            ProjectHelper::CreateWall(corner, corner, wall_->Height(), wall_->Depth(), finish.Get(), true, true);
        level_.Walls().Add(step);
        end.followers.push_back({step, zone}), end.siblings.push_back({step, zone});
    }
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
    if (isOnlyAcross_) offset *= glm::round(glm::abs(wall_->Normal()));
    if (room_) return MoveByOutline(offset, zone);
    SetEnds(wall_->Start() + (Concerns(zone, ClickZone::Start) ? offset : Vec2(0)),
            wall_->End() + (Concerns(zone, ClickZone::End) ? offset : Vec2(0)));
}

void WallMover::MoveByOutline(Vec2 offset, ClickZone zone) {
    std::vector<Vec2> moved = room_->inner;
    for (const ClickZone end : kEnds)
        if (Concerns(zone, end)) moved[room_->corners[end == ClickZone::End]] += offset;
    // How far the middle lines' corner goes. Taking differences keeps those exact that stay.
    const auto wayOf = [&](size_t corner) {
        return VectorUtils::GetShapePoint(moved, room_->depths, int(corner), false) -
               VectorUtils::GetShapePoint(room_->inner, room_->depths, int(corner), false);
    };
    const size_t count = moved.size();
    const auto [start, end] = room_->corners;
    const size_t beforeStart = (2 * start + count - end) % count, behindEnd = (2 * end + count - start) % count;
    SetEnds(wall_->Start() + wayOf(start), wall_->End() + wayOf(end));
    MoveCorner(room_->siblings[0].Other(), wayOf(beforeStart));
    if (behindEnd != beforeStart) MoveCorner(room_->siblings[1].Other(), wayOf(behindEnd));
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
        if (ends_[i].isStepping) Untangle(ends_[i].followers);
    }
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

// With the row of walls that go on in its line from its other end; each of them once.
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
