#pragma once

#include "document/model/DomainObject.h"
#include "engine/scene/Component.h"

namespace app {

using namespace document;

// A scene controller as the rest of the editor sees it: the component that shows one object of the plan.
class IDomainController : public Component {
public:
    virtual Ref<DomainObject> Domain() const = 0;
    // It no longer follows its object, though it may still be on the screen.
    virtual bool IsDisposed() const { return IsDestroyed(); }

    // What a click on it selects: a wall for one of its sides, the whole cabinet for one of its modules.
    virtual Ref<DomainObject> SelectedByClick() const { return Domain(); }
    // Where it was clicked matters (a wall's corner or its middle), so that a second click selects anew.
    virtual bool HasSelectableParts() const { return false; }
};

}  // namespace app
