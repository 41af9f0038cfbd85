/*
 * Lets one pending request at a time be waited for, stopped, or turned into an action. Await makes
 * the answer and its box, a popup that stays inactive for half a second; the answer counts as
 * awaited as long as that box has an instance. Take closes the box quietly, while destroying the
 * popup also calls the `stopped` callback. Open waits until navigation and touches are over, then
 * takes the answer and acts.
 */
#include "app/shell/LateAnswer.h"

#include "app/shell/App.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/popups/Popup.h"
#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Label.h"

namespace app {

namespace {

// Weak, so that this pointer doesn't prolong a wait: when the last Ref goes, OnDestroy ends it.
WeakRef<LateAnswer>& TheOne() {
    static auto* answer = new WeakRef<LateAnswer>();
    return *answer;
}

}  // namespace

// Unseen at first: most answers are quick.
class LateAnswer::Box final : public Popup {
public:
    explicit Box(std::function<void()> stopped) : Popup("Popup/late-answer"), stopped_(std::move(stopped)) {}
    bool IsModal() const override { return true; }
    // The person stops it, or goes elsewhere.
    void DestroyPopup() override {
        // Taken out before End, which empties stopped_ as well. The callback thus runs once, after
        // the popup has closed.
        const auto stopped = std::exchange(stopped_, nullptr);
        End();
        if (stopped) stopped();
    }
    void End() {
        stopped_ = nullptr;
        // The indicator is ended only if the box got as far as appearing, and the exchange keeps a
        // second End from ending it twice.
        if (std::exchange(isSeen_, false)) PleaseWaitPopup::End();
        Popup::DestroyPopup();
    }

private:
    void Init() override {
        Popup::Init();
        if (!Instance()) return;
        InitBackgroundPanel(false);
        Instance()->GetBelow<Label>()->SetText(I18n::Translate("Cancel"));
        Instance()->Get<Button>()->Clicked.Subscribe(*this, [this] { Dispose(); });
        Instance()->SetActive(false);
        StartRoutine(*this, Appearing());
    }
    Routine Appearing() {
        co_await Seconds(.5f);
        if (!Instance()) co_return;  // who waits still holds this
        Instance()->SetActive(true);
        isSeen_ = true;
        // What else has shown the wait indicator takes it away when that is done.
        for (; Instance(); co_await NextFrame())
            if (!PleaseWaitPopup::IsShown()) PleaseWaitPopup::Begin();
    }

    std::function<void()> stopped_;
    bool isSeen_ = false;
};

LateAnswer::~LateAnswer() = default;
void LateAnswer::OnDestroy() { Take(); }

Ref<LateAnswer> LateAnswer::Await(std::function<void()> stopped) {
    if (!App::CurrentScreen()) App::Navigate(App::HomePage);  // something to come back to
    // An earlier wait is ended first, and its `stopped` callback called, before the new answer is
    // registered.
    Drop();
    const auto answer = Make<LateAnswer>();
    answer->box_ = Make<Box>(std::move(stopped));
    TheOne() = answer;
    return answer;
}

void LateAnswer::Drop() {
    const Ref<LateAnswer> answer = TheOne().Lock();
    // The additional Ref keeps the box alive while its callback runs, even if that callback lets
    // go of the box's owner.
    if (answer && answer->IsAwaited()) Ref(answer->box_)->DestroyPopup();
}

bool LateAnswer::IsAwaited() const { return box_ && box_->Instance(); }

bool LateAnswer::Take() {
    const bool isAwaited = IsAwaited();
    // box_ is emptied before the popup closes, so IsAwaited is already false for whatever the
    // closing sets off.
    if (const auto box = std::exchange(box_, nullptr); isAwaited) box->End();
    return isAwaited;
}

void LateAnswer::Open(std::function<void()> action) {
    // The routine holds its own Ref, so the wait goes on after the caller lets go of the answer.
    const auto open = [](Ref<LateAnswer> self, std::function<void()> action) -> Routine {
        // Nobody is taken away in the middle of a drag.
        while (self->IsAwaited() && (App::IsNavigating() || GestureSystem::TouchCount() > 0)) co_await EndOfFrame();
        if (self->Take()) App::CheckModified(std::move(action));
    };
    StartRoutine(RoutineHost(), open(this, std::move(action)));
}

void LateAnswer::BringToFront() {
    if (IsAwaited()) box_->Instance()->SetAsLastSibling();
}

}  // namespace app
