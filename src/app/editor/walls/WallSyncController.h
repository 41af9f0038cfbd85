#pragma once

#include <array>
#include <unordered_map>

#include "document/model/WallSide.h"

namespace app {

using namespace document;

// A door or window is seen from both sides of its wall: each of the two long faces has an opening for it, the mirror
// image of the other. This keeps them so, whichever of them changes. The n-th opening of one face belongs to the n-th
// of the other; niches don't count, since they are only on one side.
//
// The history records both faces, so they are left alone while it replays a step.
class WallSyncController {
public:
    // Each gets what it lacks of the other's openings.
    WallSyncController(Ref<WallSide> front, Ref<WallSide> back);
    WallSyncController(const WallSyncController&) = delete;

private:
    void Watch(Opening* opening);
    void OpeningsChanged(int face, const CollectionChange& change);
    void OpeningChanged(const Opening& opening, std::string_view property);
    void AddMirror(int face, const Opening& opening);
    bool IsLocked() const;

    std::array<Ref<WallSide>, 2> faces_;
    std::array<Subscription, 2> lists_;
    std::unordered_map<const Object*, Subscription> openings_;
    bool isMirroring_ = false;
};

}  // namespace app
