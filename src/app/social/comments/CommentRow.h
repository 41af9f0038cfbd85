#pragma once

#include "app/social/comments/CommentCommands.h"
#include "app/social/widgets/ListSheet.h"

namespace app {

// A comment in the sheet: who wrote it, all of its text, and below that its likes and what can be done with it. Its
// translation, and a like that is on its way, outlast its cell.
class CommentRow final : public SheetRow {
public:
    // What it asks of the sheet.
    struct Sheet {
        std::function<void(const Ref<CommentInfo>&)> edit, gone;
        std::function<void()> resized;
    };

    CommentRow(CardRef card, Ref<CommentInfo> comment, std::shared_ptr<const Sheet> sheet)
        : comment(std::move(comment)), card_(std::move(card)), sheet_(std::move(sheet)) {}

    const Ref<CommentInfo> comment;
    // It was edited.
    void UpdateText();

    std::string ItemTemplateName() const override { return "Social/comment-item"; }
    void Load(Rectangle* itemTemplate) override;

protected:
    float Height(float width) const override;

private:
    bool HasBottomBlock() const { return !comment->text.empty() && !comment->id.empty(); }
    const std::string& ShownText() const { return translate_ ? translate_->GetText() : comment->text; }
    void InitBottomBlock(SceneObject& panel);
    void UpdateLikes() const;
    void ShowText();

    CardRef card_;
    std::shared_ptr<const Sheet> sheet_;
    Ref<LikeCommentCommand> like_;  // both from its first cell on
    Ref<TranslateTextCommand> translate_;
    mutable Vec2 measured_{-1};  // a width, and its height there
};

}  // namespace app
