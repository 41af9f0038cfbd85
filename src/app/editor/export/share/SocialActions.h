#pragma once

#include <functional>
#include <string>

// Hand a JPEG or a text to a social network, then run `action` without waiting for what the person does there. The
// first two need that network's application on a phone or a tablet; elsewhere they only log, and aren't offered.
namespace app {

struct FacebookAction {
    static bool IsPossible();
    // The picture may be empty.
    static void Run(const std::string& jpeg, const std::string& text, const std::function<void()>& action);
};

struct InstagramAction {
    static bool IsPossible();
    // Its application takes no text.
    static void Run(const std::string& jpeg, const std::string& text, const std::function<void()>& action);
};

// Opens the network in the browser.
struct TwitterAction {
    static void Run(const std::string& text, const std::function<void()>& action);
};

}  // namespace app
