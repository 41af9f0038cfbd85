/*
 * Measures one comment and fills whichever cell currently shows it. The height depends on the
 * shown text and is kept for one width until that text changes. The like and translate commands
 * belong to the row, not to the cell, so each new cell picks up their present state. A changed
 * text drops the kept height, rewrites the cell if there is one, and then has the sheet lay out
 * its rows again.
 */
#include "app/social/comments/CommentRow.h"

#include "app/social/comments/CommentsPopup.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"
#include "engine/canvas/Colors.h"

namespace app {

using namespace social;

namespace {

// As the template has them.
constexpr float kBesideText = 72 + 16, kAroundText = 10 + 22 + 6, kBottomBlock = 32, kLeast = 56;
constexpr TextStyle kText{.size = 15, .order = TextOrder::Natural};

// Most comments are a few plain words, which need no shaping to be known as one line.
float TextHeight(const std::string& text, float width) {
    static const float line = TextLayout("x", kText).Size().y;
    // Takes each character as wide as the font size. At a width of 312, 20 characters give 300 and
    // count as one line; 21 give 315 and are laid out in full. A line break isn't in the accepted
    // range, so such a text is laid out too.
    const bool isShort = float(text.size()) * kText.size < width &&
                         std::ranges::all_of(text, [](char letter) { return letter >= ' ' && letter <= '~'; });
    return text.empty() ? 0 : isShort ? line : TextLayout(text, kText, width).Size().y;
}

}  // namespace

float CommentRow::Height(float width) const {
    if (measured_.x == width) return measured_.y;
    const float text = TextHeight(ShownText(), std::max(width - kBesideText, 1.f));
    measured_ = {width, std::max(kLeast, std::ceil(kAroundText + text + (HasBottomBlock() ? kBottomBlock : 0)))};
    return measured_.y;
}

void CommentRow::Load(Rectangle* itemTemplate) {
    SheetRow::Load(itemTemplate);
    if (!itemTemplate) return;
    SceneObject& cell = itemTemplate->Owner();
    CommentsPopup::InitCommentTemplate(comment, cell, true, true, false);
    // Replaces the original text that the template has just filled in, so that a translation shows
    // again in a new cell.
    SetPlainText(cell, "Text", ShownText());
    ShowPart(cell, "Text", !comment->text.empty());
    ShowPart(cell, "Below", HasBottomBlock());
    if (HasBottomBlock()) InitBottomBlock(*cell.Find("CommentBottomPanel"));
}

void CommentRow::InitBottomBlock(SceneObject& panel) {
    // The commands hold the row weakly because the row owns them; a Ref back would keep both alive
    // forever.
    if (!like_) {
        like_ = Make<LikeCommentCommand>(card_, comment, [row = WeakRef(this)] {
            if (row) row->UpdateLikes();
        });
        translate_ =
            Make<TranslateTextCommand>(comment->text, comment->lang, [row = WeakRef(this)](const std::string&) {
                if (row) row->ShowText();
            });
    }
    const auto menu = Make<ShowCommentMenu>(card_, comment, std::bind_front(sheet_->edit, comment),
                                            std::bind_front(sheet_->gone, comment));
    constexpr char kButton[] = "Social/text-button";
    auto& buttons = ToolbarCanvasController::Create(panel);
    buttons.AddButton(Make<ToolbarButton>(like_, "", "", kButton));
    buttons.AddButton(Make<ToolbarButton>(translate_, "", "", kButton));
    buttons.AddButton(
        Make<ToolbarButton>(menu, "", "filter/dialog/icon/more_horizontal@2x.png", kButton, Colors::kAccent));
    UpdateLikes();
}

void CommentRow::UpdateLikes() const {
    // An answer may come while the row has no cell. The count is then shown by the next Load.
    if (!ItemTemplate()) return;
    ShowPart(ItemTemplate()->Owner(), "LikeBlock", comment->likesCount > 0);
    SetText(ItemTemplate()->Owner(), "LikeCount", std::to_string(comment->likesCount));
}

void CommentRow::UpdateText() {
    if (translate_) translate_->UpdateOriginText(comment->text);
    ShowText();
}

void CommentRow::ShowText() {
    // No real width equals -1, so the next Height measures anew. This has to happen before
    // resized(), which makes the sheet lay out its rows.
    measured_ = Vec2(-1);
    if (ItemTemplate()) SetPlainText(ItemTemplate()->Owner(), "Text", ShownText());
    sheet_->resized();
}

}  // namespace app
