#pragma once

#include "app/server/account/UserTopInfo.h"
#include "app/social/api/TranslateTextCommand.h"
#include "engine/base/Clock.h"

namespace app {

// One comment on a published project. Its text comes from somebody else; show it plain.
class CommentInfo final : public Object {
public:
    using List = std::vector<Ref<CommentInfo>>;

    explicit CommentInfo(Ref<UserTopInfo> sender) : sender_(std::move(sender)) {}

    std::string id;  // empty until the server has it
    int likesCount = 0;
    bool liked = false;  // by the user
    std::string lang, text;
    int64_t created = Clock::LocalNow();  // local ticks

    Ref<UserTopInfo> Sender() const { return UserTopInfo::FixCurrent(sender_); }
    void SetSender(Ref<UserTopInfo> sender) { sender_ = std::move(sender); }

    // Made by the first call, with that call's callback.
    const Ref<TranslateTextCommand>& GetTranslateCommand(TranslateTextCommand::Show onTranslate);
    // Forgets that command.
    void Dispose();

private:
    Ref<UserTopInfo> sender_;
    Ref<TranslateTextCommand> translateCommand_;
};

}  // namespace app
