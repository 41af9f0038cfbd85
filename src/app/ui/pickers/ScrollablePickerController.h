#pragma once

#include <string>
#include <vector>

#include "app/ui/pickers/IPickedLength.h"
#include "app/ui/pickers/InfiniteVerticalScrollController.h"

namespace app {

// Wheels side by side: two for a length (metres and centimetres, or feet and inches), one for a length in the small
// unit alone or for a list of texts.
class ScrollablePickerController final : public Component {
public:
    // A new one below `parent`; none without its template.
    static ScrollablePickerController* Create(SceneObject& parent);

    // What the wheels stop at is given to the length at once; they go back from one that it can't have. The length
    // must outlive this. False, and it is logged, when it has no value to show.
    bool SetContent(IPickedLength& length);
    // Shows the length as it is now. It does so by itself when the unit changes.
    void Rebuild();

    // A negative index chooses the first.
    void SetContent(std::vector<std::string> texts, int currentIndex);
    int CurrentIndex() const { return primary_->CurrentIndex(); }

    void Created() override;
    void Destroyed() override;

private:
    void ApplyLength();

    WeakRef<InfiniteVerticalScrollController> primary_, secondary_;
    IPickedLength* length_ = nullptr;
};

}  // namespace app
