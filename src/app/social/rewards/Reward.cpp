/*
 * Carries a reward from the preferences through its update and back again. AddUserReward loads the
 * saved state, lets the virtual Update work out the new one, saves it, and opens the dialog when
 * `received` has turned true in between. The saved state is read once and then kept in memory
 * until Reset.
 */
#include "app/social/rewards/Reward.h"

#include <nlohmann/json.hpp>

#include "app/social/rewards/CongratulationsDialogController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/core/JsonApi.h"
#include "document/core/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace app {

using namespace document;

namespace {

// The names of these fields are the keys in the saved JSON, so renaming one loses what users have.
// A key that is missing there reads as 0 or false.
struct RewardEntry {
    int Progress = 0;
    bool Received = false;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(RewardEntry, Progress, Received)

}  // namespace

void Reward::AddUserReward(bool silent) {
    if (!Settings::RewardsSupport() || !IsSupported()) return;
    Load();
    // Taken after Load, which runs Update itself. What the user's data already fulfils at the
    // first call is therefore counted as old here, and no dialog opens for it.
    const bool wasReceived = received;
    Update();
    Save();
    if (received && !wasReceived && !silent) ShowCongratsDialog();
}

void Reward::ShowCongratsDialog() {
    if (!IsSupported()) return;
    // Load also runs Update, which sets the caption arguments that the texts below use.
    Load();
    Make<CongratulationsDialogController>("share/ill_1@2x.png")
        ->Show({.value = PlaceText(),
                .message = I18n::Translate("#RewardCongratulations") + "\r\n" + DialogTitle(),
                .buttonText = I18n::Translate("Continue"),
                .shareText = I18n::Translate("#ShareOn"),
                .shareMessage = ShareTitle(),
                .reward = this});
    AppAnalytics::LogEvent(Id(), "ShowCongrats", DialogLevelKey());
}

std::string Reward::Title() const { return TitleWith(captionParameters); }
std::string Reward::DialogTitle() const { return I18n::Translate(caption + "Dialog", captionParameters); }
std::string Reward::ShareTitle() const { return I18n::Translate(caption + "Share", captionParameters); }

std::string Reward::TitleWith(const std::vector<Caption>& arguments) const {
    // An empty argument leaves two blanks side by side: "Level  reached" becomes "Level reached".
    return Replaced(I18n::Translate(caption, arguments), "  ", " ");
}

// Once received, a reward stays so. With 5 of 5 the progress goes back to 0 and `received` becomes
// true, so there is no half-filled bar for it.
void Reward::Update() {
    if (received || progress < maxProgress) return;
    progress = 0;
    received = true;
}

void Reward::Load() {
    // Marked as loaded before the work, so later calls return here until Reset.
    if (std::exchange(isLoaded_, true)) return;
    if (const std::string text = Settings::GetString(Id()); !text.empty()) {
        RewardEntry entry{progress, received};
        if (const std::string error = JsonApi::TryDeserialize(text, entry); !error.empty())
            Log::Error(Filled("Reward Load Error, data:'{0}', message:'{1}'", {text, error}));
        progress = entry.Progress, received = entry.Received;
    }
    Update();
    Save();
}

// A write goes to the disk, and every piece of furniture earns points.
void Reward::Save() const {
    const std::string text = JsonApi::Serialize(RewardEntry{progress, received});
    if (text != Settings::GetString(Id())) Settings::SetString(Id(), text);
}

void Reward::Reset() {
    // With `isLoaded_` false the next call loads and updates again. A reward whose condition still
    // holds then comes back without a dialog.
    progress = 0, received = false, isLoaded_ = false;
    Settings::ResetSetting(Id());
}

}  // namespace app
