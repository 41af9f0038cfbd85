#pragma once

#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "support/Driver.h"
#include "support/RecordingNative.h"
#include "support/TestBackend.h"

// The address that was last opened in the browser.
inline std::string OpenedPage(const RecordingNative& native) {
    for (const std::string& call : native.calls | std::views::reverse)
        if (call.starts_with("Open ")) return call.substr(5);
    return "";
}

// The running application signs in, by way of the backend's page and its return link. The welcome is still shown
// afterwards.
inline testing::AssertionResult SignInAs(Driver& driver, const TestBackend& backend, const std::string& name) {
    auto* given = dynamic_cast<RecordingNative*>(&engine::Native::Get());
    const RecordingNative& native = given ? *given : RecordingNative::Use();
    const auto result = std::make_shared<std::optional<bool>>();
    app::SignInDialogController::SignIn(app::SignInType::Google, [result](bool success) { *result = success; });
    const std::string page = OpenedPage(native);
    if (!given) engine::Native::Use(nullptr);
    engine::Native::LinkActivated.Raise(backend.FillInSignInPage(page, name));
    if (driver.WaitFor([&] { return result->has_value(); }) && **result) return testing::AssertionSuccess();
    return testing::AssertionFailure() << name << " couldn't sign in at " << page;
}
