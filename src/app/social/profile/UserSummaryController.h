#pragma once

#include "app/server/account/UserTopInfo.h"
#include "app/social/api/TranslateTextCommand.h"
#include "engine/scene/Component.h"

namespace app {

// What a person says about themselves, in the head of their profile. The user writes their own here, which is saved
// when they have finished; another's takes one line, and can be read whole or translated.
class UserSummaryController final : public Component {
public:
    static constexpr int CharacterLimit = 100;
    static constexpr char EmptyAbout[] = " ";  // what is saved for none

    // On the part "Desc" of `parent`.
    static UserSummaryController* Create(SceneObject& parent, const std::string& placeholderKey,
                                         const Ref<UserTopInfo>& user);
    // The server's. What the user is typing stays.
    void UpdateText(const std::string& text);

    void LateStep() override;
    void Destroyed() override;

private:
    void Start(const std::string& placeholderKey);
    void AddButtons();
    void SetText(const std::string& text);
    void Save(const std::string& text);
    void ShowMore();
    void OnTranslate(const std::string& text);
    bool HasText() const;

    Ref<UserTopInfo> user_;
    Ref<TranslateTextCommand> translate_;
    bool canShowMore_ = false;   // it doesn't fit its line
    bool isBoxWaiting_ = false;  // the box with all of it comes back with the translation
    float measuredAt_ = 0;       // the width for which it is known whether it fits
};

}  // namespace app
