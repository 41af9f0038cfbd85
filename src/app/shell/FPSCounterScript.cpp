/*
 * Keeps a frame-rate label on the toolbar layer while debug mode is on: a frame that finds none
 * makes it, each frame rewrites it, and the first frame outside debug mode destroys it.
 */
#include "app/shell/FPSCounterScript.h"

#include "app/shell/Main.h"
#include "document/core/Settings.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

void FPSCounterScript::Step() {
    if (!document::Settings::IsDebug()) return Destroyed();
    if (!label_)
        if (const auto made = Templates::Instantiate("FPSCounter", &Canvas::ToolbarLayer().Owner()))
            label_ = made->Get<Label>();
    if (label_) label_->SetText(Concat("FPS: ", Main::Fps()));
}

void FPSCounterScript::Destroyed() {
    if (label_) label_->Owner().Destroy();
}

}  // namespace app
