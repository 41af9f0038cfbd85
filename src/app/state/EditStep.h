#pragma once

#include "app/state/EditorHelper.h"
#include "document/model/OneStep.h"

namespace app {

// One undo step of the open project; harmless without one.
class EditStep final : public OneStep {
public:
    explicit EditStep(HistoryManager::Place place = HistoryManager::Place::current())
        : OneStep(EditorHelper::OpenProject() ? EditorHelper::OpenProject()->history : nullptr, place) {}
};

}  // namespace app
