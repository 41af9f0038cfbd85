/*
 * Declares the click sequence that reports share, and three commands that differ in what they
 * report. Click is final and hands the chosen reason to the virtual Send, so a further kind of
 * report needs only its ids and its own Send. The constructors take the ids out of what they are
 * given, so no command depends on a card or comment that lives on.
 */
#pragma once

#include "app/social/comments/ICommentedCard.h"
#include "app/ui/commands/Command.h"

namespace app {

// Asks for a reason, tells the backend's moderators, and says whether that worked. It may be disposed right after its
// click.
class ReportCommand : public Command {
public:
    // With "Insult", "Violence", "Pornography", "Piracy" or "Other"; not when the person cancels.
    static void AskForReason(std::function<void(const std::string& reason)> onReasonSelected);
    void Click() final;

protected:
    using Done = std::function<void(bool success)>;

    explicit ReportCommand(std::function<void()> onReported) : onReported_(std::move(onReported)) {}
    // An implementation has to see that `done` is called with the outcome, since both the notice
    // and onReported_ wait for it.
    virtual void Send(const std::string& reason, Done done) const = 0;

private:
    // May be empty; runs after a successful report.
    std::function<void()> onReported_;
};

class ReportCommentCommand final : public ReportCommand {
public:
    // A comment is reported by two ids, its project's and its own.
    ReportCommentCommand(const CardRef& projectItem, const CommentInfo& commentInfo,
                         std::function<void()> onReported = nullptr)
        : ReportCommand(std::move(onReported)), projectId_(projectItem.RemoteId()), commentId_(commentInfo.id) {}

protected:
    void Send(const std::string& reason, Done done) const override;

private:
    std::string projectId_, commentId_;
};

class ReportProjectCommand final : public ReportCommand {
public:
    explicit ReportProjectCommand(const CardRef& projectItem, std::function<void()> onReported = nullptr)
        : ReportCommand(std::move(onReported)), projectId_(projectItem.RemoteId()) {}

protected:
    void Send(const std::string& reason, Done done) const override;

private:
    std::string projectId_;
};

class ReportProfileCommand final : public ReportCommand {
public:
    explicit ReportProfileCommand(std::string profileId, std::function<void()> onReported = nullptr)
        : ReportCommand(std::move(onReported)), profileId_(std::move(profileId)) {}

protected:
    void Send(const std::string& reason, Done done) const override;

private:
    std::string profileId_;
};

}  // namespace app
