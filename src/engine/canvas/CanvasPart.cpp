/*
 * Enters a part in its rectangle's list and takes it out again, asking for a redraw and, if its
 * roles affect layout, a new layout whenever it comes, goes or changes activity.
 */
#include "engine/canvas/CanvasPart.h"

#include "engine/canvas/Layout.h"

namespace engine {

void CanvasPart::Created() {
    area_ = Owner().GetOrAdd<Rectangle>();
    area_->parts_.push_back(this);
    LookChanged(true);
    LayoutChanged();
}

void CanvasPart::Destroyed() {
    std::erase(area_->parts_, this);
    LookChanged(true);
    LayoutChanged();
}

void CanvasPart::ActiveChanged() {
    LookChanged(true);
    LayoutChanged();
}

void CanvasPart::LayoutChanged() const {
    if (roles_ & (Measures | Arranges | Fits)) Layout::Queue(*area_);
}

}  // namespace engine
