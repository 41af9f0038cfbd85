#pragma once

#include <deque>

#include "app/editor/export/pages/ExportItem.h"

namespace app {

// Has the pictures of items made one item after the other, some frames apart, so that the sheet stays lively. What is
// still waiting goes with it.
class LoadTexturesHelper final : public Object {
public:
    void RunAsync(Ref<ExportItem> item);

private:
    Routine Running();

    std::deque<Ref<ExportItem>> waiting_;
    RunningRoutine runner_;
    int passedCounter_ = 0;
};

}  // namespace app
