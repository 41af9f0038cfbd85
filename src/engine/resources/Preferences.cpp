/*
 * Keeps small values as JSON in the data folder, and secrets in the desktop's keyring with a
 * second JSON file to fall back on. Both files go through ValueFile, which holds all values in
 * memory, writes the whole file on a change and reads anew when the data folder is another one.
 * Secrets asks the keyring first when that is turned on, and turns to its file when the keyring
 * fails or has no entry.
 */
#include "engine/resources/Preferences.h"

#include <libsecret/secret.h>

#include <nlohmann/json.hpp>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace engine {

namespace {

// The values of one file that only its owner can read, by key. Follows the data folder when that is changed.
class ValueFile {
public:
    explicit ValueFile(const char* name) : name_(name) {}

    // The other public methods call this before they touch `values_`, since only here does the
    // path follow the data folder. The path starts empty, so the first call reads the file.
    const nlohmann::json& Values() {
        if (const Path path = DataFolder() / name_; path != path_) path_ = path, Read();
        return values_;
    }

    bool Set(const std::string& key, nlohmann::json value) {
        const auto known = Values().find(key);
        // The types are compared too, because the library holds 1 and 1.0 to be equal. After a
        // failed write even an unchanged value is written again.
        if (known != values_.end() && known->type() == value.type() && *known == value && isWritten_) return true;
        values_[key] = std::move(value);
        return Write();
    }

    bool Delete(const std::string& key) {
        if (!Values().contains(key) && isWritten_) return true;
        values_.erase(key);
        return Write();
    }

    bool DeleteAll() {
        // Called for the path alone; without it the empty object could go to the file of an
        // earlier data folder.
        Values();
        values_ = nlohmann::json::object();
        return Write();
    }

private:
    void Read() {
        values_ = nlohmann::json::object();
        isWritten_ = true;
        if (!FileExists(path_)) return;
        const auto text = ReadFile(path_);
        // Without exceptions, broken text parses to a discarded value, which is no object. An
        // unreadable file or a list at the top goes the same way: the values stay empty and the
        // next write starts a new file.
        auto values = nlohmann::json::parse(text.value_or(""), nullptr, false);
        if (values.is_object()) {
            values_ = std::move(values);
        } else {
            const Path aside = path_.string() + ".damaged";
            Log::Error(Concat("Can't read ", path_.string(), "; it is set aside as ", aside.string()));
            RenameFile(path_, aside);
        }
    }

    // Remembers the outcome, so that a later Set or Delete tries again even if it changes nothing.
    // Text that isn't UTF-8 gets replacement characters, where dump would otherwise throw.
    bool Write() {
        return isWritten_ =
                   WriteFile(path_, values_.dump(1, '\t', false, nlohmann::json::error_handler_t::replace), true);
    }

    const char* name_;
    bool isWritten_ = true;  // the file holds what `values_` does
    Path path_;
    nlohmann::json values_;
};

ValueFile& Preferred() {
    static auto* file = new ValueFile("preferences.json");
    return *file;
}

ValueFile& Secret() {
    static auto* file = new ValueFile("secrets.json");
    return *file;
}

// The type is checked first because the conversion throws on a mismatch, such as a text where a
// number is wanted.
template <class T>
T Get(const std::string& key, const T& fallback, bool (nlohmann::json::*isOfType)() const noexcept) {
    const auto& values = Preferred().Values();
    const auto found = values.find(key);
    return found != values.end() && (*found.*isOfType)() ? found->get<T>() : fallback;
}

// ---- The desktop's keyring -------------------------------------------------------------------------------------

bool usesKeyring = false;

// Entries are matched by the schema's name as well as by key, so under another name the stored
// ones would no longer be found.
const SecretSchema* Schema() {
    static const SecretSchema schema = {
        "marbelvine.secret", SECRET_SCHEMA_NONE, {{"key", SECRET_SCHEMA_ATTRIBUTE_STRING}}};
    return &schema;
}

// One keyring serves all data folders, and each of them has an account of its own.
std::string InKeyring(const std::string& key) { return key + " in " + DataFolder().string(); }

// False, and told, when the keyring didn't do it.
bool Succeeded(GError* error) {
    // Takes over the error and frees it. Only the first one in a run is logged.
    if (!error) return true;
    static bool isTold = false;
    if (!std::exchange(isTold, true)) Log::Info(Concat("The keyring can't be used: ", std::string(error->message)));
    g_error_free(error);
    return false;
}

}  // namespace

// True for a value of any type, so GetInt can still return its fallback for such a key.
bool Preferences::Has(const std::string& key) { return Preferred().Values().contains(key); }

int Preferences::GetInt(const std::string& key, const int& fallback) {
    return Get(key, fallback, &nlohmann::json::is_number_integer);
}
std::string Preferences::GetText(const std::string& key, const std::string& fallback) {
    return Get(key, fallback, &nlohmann::json::is_string);
}

bool Preferences::SetInt(const std::string& key, int value) { return Preferred().Set(key, value); }
bool Preferences::SetText(const std::string& key, const std::string& value) { return Preferred().Set(key, value); }
bool Preferences::Delete(const std::string& key) { return Preferred().Delete(key); }
bool Preferences::DeleteAll() { return Preferred().DeleteAll(); }

void Secrets::UseKeyring(bool use) { usesKeyring = use; }

std::optional<std::string> Secrets::Get(const std::string& key) {
    if (usesKeyring) {
        GError* error = nullptr;
        // A missing entry is null without an error. The text has to be copied before the library's
        // own function frees it.
        char* secret = secret_password_lookup_sync(Schema(), nullptr, &error, "key", InKeyring(key).c_str(), nullptr);
        if (Succeeded(error) && secret) {
            std::string text = secret;
            secret_password_free(secret);
            return text;
        }
    }
    const auto& values = Secret().Values();
    const auto found = values.find(key);
    return found != values.end() && found->is_string() ? std::optional(found->get<std::string>()) : std::nullopt;
}

bool Secrets::Set(const std::string& key, const std::string& secret) {
    if (usesKeyring) {
        GError* error = nullptr;
        secret_password_store_sync(Schema(), SECRET_COLLECTION_DEFAULT, ("Marbelvine: " + key).c_str(), secret.c_str(),
                                   nullptr, &error, "key", InKeyring(key).c_str(), nullptr);
        if (Succeeded(error)) return Secret().Delete(key);  // an older one from before there was a keyring
    }
    return Secret().Set(key, secret);
}

bool Secrets::Delete(const std::string& key) {
    bool isGone = true;
    if (usesKeyring) {
        GError* error = nullptr;
        secret_password_clear_sync(Schema(), nullptr, &error, "key", InKeyring(key).c_str(), nullptr);
        isGone = Succeeded(error);
    }
    // The file is cleared first in this expression, so that it happens even when the keyring
    // failed. A key the keyring doesn't know is no error.
    return Secret().Delete(key) && isGone;
}

}  // namespace engine
