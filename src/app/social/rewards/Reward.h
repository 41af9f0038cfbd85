#pragma once

#include <string>
#include <vector>

#include "document/core/Caption.h"
#include "engine/base/Object.h"

namespace app {

// One of the user's achievements. It works out its progress from the user's data when it is asked to, keeps it in the
// preferences, and congratulates when it has just been received. Rewards.h lists them all.
class Reward : public engine::Object {
public:
    std::string caption;  // the key of its title, and the stem of those for the dialog and for sharing
    std::string icon;     // below Gui/Icons2/Rewards
    int maxProgress, progress = 0;
    bool received = false;

    // Brings it up to date. What turns out to be received at the first call of a run isn't celebrated.
    void AddUserReward(bool silent);
    void ShowCongratsDialog();
    // Back to nothing, also in the preferences.
    void Reset();

    // Its key in the preferences.
    virtual std::string Id() const { return "UserRewards." + engine::ClassName(*this); }
    virtual std::string Title() const;
    virtual std::string DialogTitle() const;
    virtual std::string ShareTitle() const;
    // The level, place or number that the dialog shows; may be empty.
    virtual std::string DialogLevelKey() const { return ""; }
    // The same as the interface's language writes it.
    virtual std::string PlaceText() const { return DialogLevelKey(); }
    virtual bool IsSupported() const { return true; }

protected:
    Reward(std::string caption, std::string icon, int maxProgress)
        : caption(std::move(caption)), icon(std::move(icon)), maxProgress(maxProgress) {}

    // By default: received when the progress is complete.
    virtual void Update();
    // The caption with those arguments, some of which may be empty.
    std::string TitleWith(const std::vector<document::Caption>& arguments) const;

    std::vector<document::Caption> captionParameters;

private:
    void Load();
    void Save() const;

    bool isLoaded_ = false;
};

}  // namespace app
