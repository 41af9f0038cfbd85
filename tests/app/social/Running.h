#pragma once

#include "app/server/SignInAs.h"
#include "app/shell/App.h"
#include "app/start/Application.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "backend/People.h"
#include "document/core/Settings.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"

// The whole application in somebody's hands, from their device's folder, against the real backend.
class Running {
public:
    Running(Driver& driver, const TestBackend& backend, const engine::Path& folder)
        : driver_(driver), application_({.folder = folder, .server = backend.Url()}) {
        document::Settings::OnboardingIsShowed.Set(true);
        Rest();
    }

    // Until no screen is on its way and what slides has arrived.
    void Rest(float seconds = 0.8f) {
        EXPECT_TRUE(driver_.WaitFor([] { return app::App::CurrentScreen() && !app::App::IsNavigating(); }));
        driver_.Seconds(seconds);
    }
    testing::AssertionResult Sees(const std::string& text) {
        driver_.WaitFor([&] { return bool(driver_.Shows(text)); });
        return driver_.Shows(text);
    }
    // As soon as it is there, and no notice lies over it. "-Name" is the toolbar's button for that command.
    testing::AssertionResult Tap(const std::string& what) {
        driver_.WaitFor([&] {
            return driver_.Find(Named(what)) && !app::NotificationBox::IsShown() && !app::PleaseWaitPopup::IsShown();
        });
        Rest();
        return driver_.Tap(Named(what));
    }

private:
    static std::string Named(const std::string& what) {
        if (what.starts_with('-'))
            for (const auto* button : engine::Canvas::Screen().Owner().GetAllBelow<engine::Button>(false))
                if (button->Owner().Name().ends_with(what)) return button->Owner().Name();
        return what;
    }

    Driver& driver_;
    app::Application application_;
};
