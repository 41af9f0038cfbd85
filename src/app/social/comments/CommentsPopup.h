#pragma once

#include "app/social/comments/CommentRow.h"

namespace engine {
class InputField;
}

namespace app {

// All comments on a published project, below its author, and a field in which to write one or to edit one's own.
class CommentsPopup final : public ListSheet {
public:
    // Nothing opens for a project of this device.
    static void Create(const CardRef& projectItem);
    // Its row comes to the top, as far as the list reaches.
    void ScrollToComment(const Ref<CommentInfo>& comment);

    // ---- Rows that project cards have too (CommentTemplates.cpp) ----
    // Fills the parts that the row has: "Avatar" within a button; "Name" and "Text", or both in one in "Text" or in
    // "TextInput". That one is cut to about two lines: a tap then runs `showCommentsAction`, and else translates it.
    static void InitCommentTemplate(const Ref<CommentInfo>& commentData, SceneObject& row, bool showAvatar,
                                    bool enablePadding, bool isInput,
                                    std::function<void()> showCommentsAction = nullptr);
    // The user's avatar, and the row's first field. Return runs `onInputDone`; `sendButton` shows whether there is
    // something to send.
    static void InitInputComment(SceneObject& row, std::function<void()> onInputDone, Image* sendButton,
                                 bool showBorder, bool enablePadding);
    static int GetCharacterCountInLines(float width) { return int(width * 105 / 378); }

    explicit CommentsPopup(CardRef projectItem)
        : ListSheet("CommentPanel", "Header"), projectItem_(std::move(projectItem)) {}
    void DestroyPopup() override;

protected:
    void Init() override;
    Vec2 PreferredSize() const override;

private:
    const CommentInfo::List& Comments() const;
    InputField& Input() const;
    Ref<CommentRow> RowOf(const Ref<CommentInfo>& comment) const;
    // From the project's comments; rows that are there stay.
    void UpdateRows();

    void OnEditComment(const Ref<CommentInfo>& comment);
    // None: what is typed is a new one.
    void SetEdited(const Ref<CommentInfo>& comment);
    void OnCommentGone(const Ref<CommentInfo>& comment);
    void SendComment();
    // A new one that isn't sent yet: it outlives the sheet.
    std::string& Draft() const;
    void SendNew(const std::string& text);
    void SendEdit(const std::string& text);
    void SetSending(bool isSending);
    // Unless something else was typed meanwhile.
    void ClearInput(const std::string& sent) const;

    CardRef projectItem_;
    std::shared_ptr<const CommentRow::Sheet> forRows_;
    Ref<CommentInfo> authorRow_;  // without a text; first unless the author's own comment is
    Ref<CommentInfo> editedComment_;
    bool isSending_ = false;
};

}  // namespace app
