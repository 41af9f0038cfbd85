#include "document/furnishing/CabinetRow.h"

#include <algorithm>

namespace document {

namespace {

constexpr float kTouching = .08f;
// An edge counts as passed only this far beyond it, either way: a trembling finger moves nothing.
constexpr float kClearly = .03f;
// Cabinets that are that little in each other stand side by side. The second is for gaps and rows that are a centimetre
// short.
constexpr float kTight = .002f, kNearly = .015f;
// Who puts a cabinet right before a door misses the next one by no more.
constexpr float kSlip = .05f;

bool IsLevelWith(Rect a, Rect b) { return std::abs(a.Center().y - b.Center().y) < std::max(a.height, b.height) / 2; }

// One that is laid out. All places are those of its left edge.
struct Piece {
    Rect home;
    float wanted, left, right;                     // within what it may be
    std::vector<std::pair<float, float>> taken{};  // by what stays
    bool isAdded = false;
    float least = 0, most = 0, place = 0;

    bool CanMeet(const Rect& other) const { return home.y < other.Top() - kTight && other.y < home.Top() - kTight; }

    // What is in something at home may stay there.
    void KeepOutOf(const Rect& other) {
        if (!CanMeet(other)) return;
        std::pair<float, float> in{other.x - home.width, other.Right()};
        if (!isAdded && home.x > in.first && home.x < in.second)
            (home.x - in.first < in.second - home.x ? in.first : in.second) = home.x;
        taken.push_back(in);
    }

    // To the place of the next one.
    float To(const Piece& next) const {
        if (!CanMeet(next.home)) return -INFINITY;
        return isAdded || next.isAdded ? home.width : std::clamp(next.home.x - home.x, 0.f, home.width);
    }

    // The nearest free place to the right (1) or left (-1). Infinite if there is none.
    float Next(float from, float way, float loose) const {
        float x = way > 0 ? std::max(from, left) : std::min(from, right);
        for (bool isFree = false; !isFree;) {
            const auto in = std::ranges::find_if(
                taken, [&](const auto& each) { return x > each.first + loose && x < each.second - loose; });
            isFree = in == taken.end();
            if (!isFree) x = way > 0 ? in->second : in->first;
        }
        return x > left - loose && x < right + loose ? x : way * INFINITY;
    }

    float Nearest(float from, float to, float loose) const {
        const float start = wanted < from - loose ? from : wanted > to + loose ? to : wanted;
        const float up = Next(start, 1, loose), down = Next(start, -1, loose);
        if (up > to + loose) return down;
        return down > from - loose && start - down < up - start ? down : up;
    }
};

// From left to right; `first` gets its place before the others. Each could stand from where it is when all before it
// are as far to the left as they can be, to where it is when all behind it are to the right.
bool Arrange(std::vector<Piece>& row, size_t first, float loose) {
    const auto after = [&](size_t i, size_t from, float Piece::*at) {
        float x = -INFINITY;
        for (size_t k = from; k < i; k++) x = std::max(x, row[k].*at + row[k].To(row[i]));
        return x;
    };
    const auto before = [&](size_t i, float Piece::*at) {
        float x = INFINITY;
        for (size_t k = i + 1; k < row.size(); k++) x = std::min(x, row[k].*at - row[i].To(row[k]));
        return x;
    };
    for (size_t i = 0; i < row.size(); i++) row[i].least = row[i].Next(after(i, 0, &Piece::least), 1, loose);
    for (size_t i = row.size(); i-- > 0;) row[i].most = row[i].Next(before(i, &Piece::most), -1, loose);
    if (std::ranges::any_of(row, [&](const Piece& each) { return !(each.least < each.most + loose); })) return false;
    for (size_t i = first; i < row.size(); i++)
        row[i].place = row[i].Nearest(std::max(row[i].least, after(i, first, &Piece::place)), row[i].most, loose);
    for (size_t i = first; i-- > 0;)
        row[i].place = row[i].Nearest(row[i].least, std::min(row[i].most, before(i, &Piece::place)), loose);
    return true;
}

}  // namespace

void CabinetRow::Leave() {
    for (Cabinet& each : cabinets_) each.shift = 0, each.side = 0, each.isPassed = false;
}

void CabinetRow::Follow(Rect dragged) {
    const float x = dragged.Center().x;
    for (Cabinet& each : cabinets_) {
        const float side = float(each.side), beyondEdge = (each.home.Center().x - x) * side + each.home.width / 2;
        if (each.kind != GivesWay || !IsLevelWith(each.home, dragged)) each.side = 0, each.isPassed = false;
        else if (each.side == 0 || IsBeyondGroup(each, dragged))
            each.side = x < each.home.x ? -1 : x > each.home.Right() ? 1 : 0, each.isPassed = false;
        else if (std::abs(beyondEdge) > kClearly) each.isPassed = beyondEdge > 0;
    }
    // It gets the place of the last one that it has passed. Who has a place that it can't have needn't make way.
    while (Cabinet* last = LastPassed()) {
        const Rect& home = last->home;
        const auto way = LayOut(dragged, last->side < 0 ? home.Right() - dragged.width : home.x);
        if (way && dragged.x + *way < home.Right() - kTight && dragged.Right() + *way > home.x + kTight) return;
        last->isPassed = false;
    }
    for (Cabinet& each : cabinets_) each.shift = 0;
}

CabinetRow::Cabinet* CabinetRow::LastPassed() {
    Cabinet* last = nullptr;
    for (Cabinet& each : cabinets_)
        if (each.isPassed && (!last || (each.home.x - last->home.x) * float(each.side) < 0)) last = &each;
    return last;
}

std::optional<float> CabinetRow::LayOut(Rect added, float wanted) {
    const auto moves = [&](const Cabinet& each) { return each.kind == GivesWay && IsLevelWith(each.home, added); };
    std::vector<Cabinet*> moving;
    for (Cabinet& each : cabinets_)
        if (each.shift = 0; moves(each)) moving.push_back(&each);
    std::ranges::sort(moving, {}, [](const Cabinet* each) { return each->home.Center().x; });
    const auto behind = std::ranges::stable_partition(moving, [&](const Cabinet* each) {
        return each->side == 0 ? each->home.Center().x < added.Center().x : (each->side > 0) != each->isPassed;
    });
    const size_t own = size_t(behind.begin() - moving.begin());
    moving.insert(behind.begin(), nullptr);

    std::vector<Piece> row;
    for (const Cabinet* each : moving) {
        if (each) {
            const Rect& home = each->home;
            row.push_back({home, home.x + (each->isPassed ? float(each->side) * added.width : 0),
                           std::min(left_, home.x), std::max(right_ - home.width, home.x)});
        } else {
            row.push_back({added, wanted, left_, right_ - added.width, {}, true});
        }
        for (const Cabinet& other : cabinets_)
            if (other.kind != IsFlat && !moves(other)) row.back().KeepOutOf(other.home);
    }
    if (!Arrange(row, own, kTight) && !Arrange(row, own, kNearly)) return {};
    for (size_t i = 0; i < row.size(); i++)
        if (moving[i]) moving[i]->shift = row[i].place - row[i].home.x;
    return row[own].place - added.x;
}

std::optional<float> CabinetRow::WayOut(Rect dragged) const {
    const auto nearest = [&](bool avoids) {
        Piece own{dragged, dragged.x, std::min(left_, dragged.x), std::max(right_ - dragged.width, dragged.x),
                  {},      true};
        for (const Cabinet& each : cabinets_)
            if (each.kind != IsFlat && (avoids || each.kind != IsAvoided))
                own.KeepOutOf({each.home.x + each.shift, each.home.y, each.home.width, each.home.height});
        const auto wayTo = [&](float loose) { return own.Nearest(-INFINITY, INFINITY, loose) - dragged.x; };
        const float tight = wayTo(kTight), nearly = wayTo(kNearly);
        return std::abs(tight) <= std::abs(nearly) + kNearly ? tight : nearly;
    };
    // Only what a hand puts right into a washing machine or before a door stays there.
    const bool isMeant = std::ranges::any_of(cabinets_, [&](const Cabinet& each) {
        const float in = std::min(dragged.Right(), each.home.Right()) - std::max(dragged.x, each.home.x);
        return each.kind == IsAvoided && IsLevelWith(each.home, dragged) &&
               in > .75f * std::min(dragged.width, each.home.width);
    });
    const float beside = nearest(true), past = nearest(false);
    // Nor does one leave its corner, where it has not quite enough room, for the other side of a door.
    const bool isFar = std::abs(beside) > dragged.width;
    const float way = (isMeant || isFar) && std::abs(past) <= kSlip ? past : beside;
    return std::isfinite(way) ? std::optional(way) : std::nullopt;
}

std::optional<float> CabinetRow::ComeIn(Rect dragged) {
    constexpr float kLittle = .15f;  // so far the others always move along
    const auto isFurther = [](float way) { return [=](const Cabinet& each) { return std::abs(each.shift) > way; }; };
    const auto out = WayOut(dragged);
    if ((out && std::abs(*out) < dragged.width / 2) || std::ranges::any_of(cabinets_, isFurther(0))) return out;
    // None of the others moves further than half the way that this one would else have to go past them, or back.
    const float most = out ? std::max(kLittle, std::abs(*out) / 2) : dragged.width;
    CabinetRow anew = *this;
    const auto way = anew.Insert(dragged, most);
    if (!way || (out && std::abs(*way) > std::abs(*out) - kNearly)) return out;
    if (std::ranges::any_of(anew.cabinets_, isFurther(most))) return out;
    *this = std::move(anew);
    return way;
}

std::optional<float> CabinetRow::MakeRoomFor(Rect added) {
    for (Cabinet& each : cabinets_)
        if (each.kind == IsAvoided) each.kind = IsFlat;
    return Insert(added, INFINITY);
}

int CabinetRow::TouchedSideOf(Rect place, bool isCorner) const {
    const int end = std::abs(place.x - left_) < kNearly ? -1 : std::abs(place.Right() - right_) < kNearly ? 1 : 0;
    if (isCorner && end != 0) return end;
    for (const int side : {-1, 1})
        for (const Cabinet& each : cabinets_) {
            const float gap = side < 0 ? place.x - each.home.Right() : each.home.x - place.Right();
            if (each.kind == GivesWay && IsLevelWith(each.home, place) && std::abs(gap) < kNearly) return side;
        }
    return end;
}

std::optional<float> CabinetRow::Insert(Rect added, float most) {
    constexpr float kPerMoved = .2f;  // moving another one is as bad as that much way
    std::vector<float> places{added.x};
    for (const Cabinet& each : cabinets_)
        if (each.kind != IsFlat)
            for (const float share : {0.f, .5f})  // or both sides move, each by half
                places.insert(places.end(),
                              {each.home.Right() - share * added.width, each.home.x - (1 - share) * added.width});
    const auto effort = [&](float place) {
        const auto way = LayOut(added, place);
        float sum = way ? std::abs(*way) : INFINITY;
        for (const Cabinet& each : cabinets_)
            if (each.shift != 0) sum += std::abs(each.shift) > most ? INFINITY : kPerMoved + std::abs(each.shift);
        return sum;
    };
    return LayOut(added, std::ranges::min(places, {}, effort));
}

bool CabinetRow::IsBeyondGroup(const Cabinet& cabinet, Rect dragged) const {
    const float way = -float(cabinet.side);
    const Cabinet* last = &cabinet;
    for (bool hasGrown = true; hasGrown;) {
        const auto next = std::ranges::find_if(cabinets_, [&](const Cabinet& other) {
            const float apart = (other.home.Center().x - last->home.Center().x) * way;
            return other.kind == GivesWay && apart > 0 && IsLevelWith(other.home, dragged) &&
                   std::abs(apart - (other.home.width + last->home.width) / 2) < kTouching;
        });
        if ((hasGrown = next != cabinets_.end())) last = &*next;
    }
    // There the dragged one stands beside the last, or nearly: its magnet finds them at home.
    return (dragged.Center().x - last->home.Center().x) * way > (last->home.width + dragged.width) / 2 - 2 * kClearly;
}

}  // namespace document
