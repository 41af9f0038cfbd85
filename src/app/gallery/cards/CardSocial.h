#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Routine.h"
#include "engine/canvas/InputField.h"

namespace app {

using namespace engine;

class CommentInfo;
class OnlineProjectData;
class ProjectGalleryItem;

// What people say about a project: the likes on its card, the heart for saved ideas, the comments and the field to
// write one. The card owns it, and tells it what happens to the cell that they share.
class CardSocial {
public:
    explicit CardSocial(ProjectGalleryItem& card) : card_(card) {}

    // Fills its parts of the cell anew.
    void Refresh();
    // The card leaves its cell.
    void Unload() { inputEvents_.clear(); }
    void Dispose();

    // ---- Likes ----
    // Those of a newer record.
    void TakeLikes(const OnlineProjectData& newer);
    // As two taps on the picture do, which never take a like back.
    void LikeOnce();

    // ---- Comments: see ICommentedCard ----
    void SendComment(const std::string& text, std::function<void(Ref<CommentInfo>)> callback);
    void DeleteComment(const Ref<CommentInfo>& comment);
    void EditComment(const Ref<CommentInfo>& comment);
    // Those with bad words never leave this device: only who wrote them sees them.
    void ForgetUnsentComments();
    static std::string GetDateCaption(const OnlineProjectData& record);

    // The field takes no touches until a tap on its place wakes it: so scrolling over a card opens no keyboard.
    void SuspendInput();
    // Meanwhile the card's buttons are off.
    bool IsTyping() const { return isTyping_; }

private:
    SceneObject* Part(std::string_view name) const;
    template <class C>
    C* PartWith(std::string_view name) const {
        SceneObject* part = Part(name);
        return part ? part->GetBelow<C>() : nullptr;
    }

    void RefreshLikeButtons();
    void UpdateLikeButton();
    void Like(bool showsHeart);
    void RefreshFavoritesButton();
    void UpdateFavoritesButton(bool added);
    void ToggleFavorite();

    size_t CommentCount() const;
    void SortComments();
    void UpdateCommentPanel();
    void UpdateAllCommentButton();
    void ShowComments();
    void ShowPanels(bool visible);

    void InitCommentInput();
    // Who has signed out since leaves no words to the next person.
    void ForgetOthersDraft();
    void ExpandMyComment(bool expand);
    void SendTypedComment();
    Routine Typing(WeakRef<InputField> input);

    ProjectGalleryItem& card_;
    std::vector<Subscription> inputEvents_;  // of the present cell
    std::string draft_;                      // typed and not sent yet, for the next cell
    int signOuts_ = 0;                       // before that
    bool isLikeOnItsWay_ = false, isTyping_ = false;
};

}  // namespace app
