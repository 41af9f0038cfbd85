/*
 * Shows a label beside a point of the screen with a person's height, worked out from the height of
 * the eyes. The first Show makes the label, later ones reuse and move it, and Hide destroys it.
 */
#include "app/editor/views3d/PersonHeightMarker.h"

#include "document/core/Device.h"
#include "document/core/Distance.h"
#include "document/core/I18n.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

void PersonHeightMarker::Show(Vec2 pixels, float personHeight) {
    if (!object_) {
        object_ = Templates::Instantiate("Marker/PersonHeightMarker", &Canvas::BackgroundLayer().Owner());
        if (!object_) return;
        object_->SetName("PersonHeightMarker");
        object_->SetAsFirstSibling();
        object_->Get<Rectangle>()->SetPivot({1, .5f});
        object_->Find("Title")->Get<Label>()->SetText(I18n::Translate("#PersonHeight"));
    }
    // Eyes at 1.6 m read as 1.7 m.
    constexpr float kAboveEyes = .1f;  // people know how tall they are
    object_->Find("Text")->Get<Label>()->SetText(
        Distance::FromMeters(personHeight + kAboveEyes).ToStringMeters({.full = true}));
    // Half a finger to the left of the point; the pivot at the right edge makes the label end
    // there.
    object_->Get<Rectangle>()->SetAnchoredPosition((pixels - Vec2(Device::FingerSizeInPixels() / 2, 0)) /
                                                   Device::DpiScale());
}

void PersonHeightMarker::Hide() {
    if (object_) object_->Destroy();
}

}  // namespace app
