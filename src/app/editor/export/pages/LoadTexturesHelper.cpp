/*
 * Works through a queue with a single routine, which ends when the queue is empty and is started
 * again by the next item.
 */
#include "app/editor/export/pages/LoadTexturesHelper.h"

namespace app {

void LoadTexturesHelper::RunAsync(Ref<ExportItem> item) {
    waiting_.push_back(std::move(item));
    if (!runner_.IsRunning()) runner_ = StartRoutine(*this, Running());
}

Routine LoadTexturesHelper::Running() {
    // The first three items wait 3 frames each, later ones 10.
    for (; !waiting_.empty(); waiting_.pop_front()) {
        // The first ones are those that are seen.
        for (int frames = passedCounter_++ < 3 ? 3 : 10; frames > 0; frames--) co_await EndOfFrame();
        waiting_.front()->LoadTextures();
        while (!waiting_.front()->IsLoaded()) co_await EndOfFrame();
    }
}

}  // namespace app
