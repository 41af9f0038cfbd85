#pragma once

#include "app/social/comments/ICommentedCard.h"
#include "app/ui/commands/Command.h"

// What can be done with a comment that the server has.
namespace app {

// Once: there is no taking it back.
class LikeCommentCommand final : public Command, public ICaptionCommand {
public:
    LikeCommentCommand(CardRef projectItem, Ref<CommentInfo> commentInfo, std::function<void()> onLiked)
        : projectItem_(std::move(projectItem)), commentInfo_(std::move(commentInfo)), onLiked_(std::move(onLiked)) {}
    document::Caption Caption() const override { return "#Like"; }
    bool Visible() const override;
    void Click() override;

private:
    CardRef projectItem_;
    Ref<CommentInfo> commentInfo_;
    std::function<void()> onLiked_;
};

class DeleteCommentCommand final : public Command {
public:
    DeleteCommentCommand(CardRef projectItem, Ref<CommentInfo> commentInfo, std::function<void()> onDeleted)
        : projectItem_(std::move(projectItem)),
          commentInfo_(std::move(commentInfo)),
          onDeleted_(std::move(onDeleted)) {}
    // For the user's own.
    static bool IsVisible(const CommentInfo& commentInfo);
    bool Visible() const override { return Command::Visible() && IsVisible(*commentInfo_); }
    void Click() override;

private:
    CardRef projectItem_;
    Ref<CommentInfo> commentInfo_;
    std::function<void()> onDeleted_;
};

// Offers to edit or delete one's own, and to report another's.
class ShowCommentMenu final : public Command {
public:
    // `onGone`: it was deleted or reported, and the card has dropped it.
    ShowCommentMenu(CardRef projectItem, Ref<CommentInfo> commentInfo, std::function<void()> onEdit,
                    std::function<void()> onGone)
        : projectItem_(std::move(projectItem)),
          commentInfo_(std::move(commentInfo)),
          onEdit_(std::move(onEdit)),
          onGone_(std::move(onGone)) {}
    bool Visible() const override;
    void Click() override;

private:
    void Report() const;

    CardRef projectItem_;
    Ref<CommentInfo> commentInfo_;
    std::function<void()> onEdit_, onGone_;
};

}  // namespace app
