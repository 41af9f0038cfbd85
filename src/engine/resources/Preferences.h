#pragma once

#include <optional>
#include <string>

namespace engine {

// Small values that survive a restart, each a whole number, a number or a text, in one file of the data folder. A write
// is on the disk when it returns, and false when it isn't. A damaged file is set aside, and the log tells it.
class Preferences {
public:
    static bool Has(const std::string& key);
    // The fallback stands in for a missing value and for one of another type.
    static int GetInt(const std::string& key, const int& fallback = 0);
    static std::string GetText(const std::string& key, const std::string& fallback = "");
    static bool SetInt(const std::string& key, int value);
    static bool SetText(const std::string& key, const std::string& value);
    static bool Delete(const std::string& key);
    static bool DeleteAll();
};

// Passwords and tokens: in the desktop's keyring, else in a file that nobody but the user can read.
class Secrets {
public:
    // The application turns it on; tests must not touch the keyring of whoever runs them.
    static void UseKeyring(bool use);

    static std::optional<std::string> Get(const std::string& key);
    static bool Set(const std::string& key, const std::string& secret);
    static bool Delete(const std::string& key);
};

}  // namespace engine
