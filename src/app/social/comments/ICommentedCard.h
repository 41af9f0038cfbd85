#pragma once

#include "app/social/api/CommentInfo.h"

namespace app {

class OnlineProjectData;

// What comments and reports need of a project's card, which is an Object too.
class ICommentedCard {
public:
    virtual ~ICommentedCard() = default;

    // None for a project of this device.
    virtual Ref<OnlineProjectData> OnlineData() const = 0;
    // The callback gets the new comment, or none when the text was blank or didn't arrive.
    virtual void SendComment(const std::string& text, std::function<void(Ref<CommentInfo>)> callback) = 0;
    // After the server has done so.
    virtual void DeleteComment(const Ref<CommentInfo>& comment) = 0;
    virtual void EditComment(const Ref<CommentInfo>& comment) = 0;
};

// Keeps such a card alive.
class CardRef {
public:
    CardRef(ICommentedCard* card) : card_(card), object_(dynamic_cast<Object*>(card)) {}
    template <class Card>
    CardRef(const Ref<Card>& card) : CardRef(card.Raw()) {}

    ICommentedCard* operator->() const { return card_; }
    // Of its project on the server; empty without one.
    std::string RemoteId() const;

private:
    ICommentedCard* card_;
    Ref<Object> object_;
};

}  // namespace app
