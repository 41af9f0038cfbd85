/*
 * Collects the ticked pictures of some items as pages and hands them on once all those items have
 * loaded. Gather() notes the wanted slots, then a routine goes through the items in order, has the
 * missing ones drawn and renews the popup's count between frames. The popup is made only when
 * there is something to wait for, and closing it ends the routine before `done` is called.
 */
#include "app/editor/export/pages/ExportProgress.h"

#include <algorithm>

#include "app/state/EditorHelper.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"

namespace app {

namespace {

struct Choice {
    Ref<ExportItem> item;
    std::vector<size_t> slots;

    // An empty picture is one that isn't made yet or couldn't be made.
    bool Has(size_t slot) const { return !item->Pictures()[slot].png.empty(); }
    int Made() const {
        return int(std::ranges::count_if(slots, [this](size_t slot) { return Has(slot); }));
    }
};

// An item's pages are numbered where it has several.
std::vector<ExportProgress::Page> PagesOf(const std::vector<Choice>& choices) {
    std::vector<ExportProgress::Page> pages;
    for (const Choice& choice : choices) {
        // Only pictures that exist are numbered: if one of three fails, the others become 1 and 2.
        // A single one passes 0.
        int number = 0;
        for (const size_t slot : choice.slots)
            if (choice.Has(slot))
                pages.push_back(
                    {choice.item->PdfTitle(choice.Made() == 1 ? 0 : ++number), choice.item->Pictures()[slot].png});
    }
    return pages;
}

Routine Gathering(std::vector<Choice> choices, ExportProgress::Done done) {
    int count = 0, passed = 0;
    for (const Choice& choice : choices) count += int(choice.slots.size());

    Ref<ExportProgress> progress;
    for (const Choice& choice : choices) {
        while (!choice.item->IsLoaded()) {
            if (!progress) progress = Make<ExportProgress>();
            progress->Show(passed + choice.Made(), count);
            co_await EndOfFrame();
            co_await NextFrame();  // it is seen before anything is drawn
            // Popup and project may both have gone during the two waits, so this comes before the
            // item is touched again.
            if (!progress->Instance() || !EditorHelper::IsLoaded()) co_return progress->DestroyPopup();
            choice.item->LoadTextures();
        }
        // Failed pictures count as passed too, otherwise the bar would fall behind.
        passed += int(choice.slots.size());
    }
    if (progress) progress->DestroyPopup();

    auto pages = PagesOf(choices);
    if (pages.empty()) co_return NotificationBox::Show("#ExportPicturesError", true);
    // The pages that did succeed are still handed on.
    if (int(pages.size()) < count) MessageBox::Show("#ExportPicturesMissing", "", nullptr, false);
    done(std::move(pages));
}

}  // namespace

void ExportProgress::Gather(const std::vector<Ref<ExportItem>>& items, Done done) {
    std::vector<Choice> choices;
    for (const auto& item : items) {
        Choice choice{item};
        for (size_t slot = 0; slot < item->Pictures().size(); slot++)
            if (item->GetWantToExport(int(slot))) choice.slots.push_back(slot);
        if (!choice.slots.empty()) choices.push_back(std::move(choice));
    }
    if (!choices.empty()) StartRoutine(RoutineHost(), Gathering(std::move(choices), std::move(done)));
}

void ExportProgress::Init() {
    Popup::Init();
    InitBackgroundPanel(true);
    SceneObject& cancel = *Instance()->Find("Cancel");
    cancel.GetBelow<Label>()->SetText(I18n::Translate("Cancel"));
    cancel.Get<Button>()->Clicked.Subscribe(*this, [this] { Dispose(); });
}

void ExportProgress::Show(int made, int count) {
    if (!Instance()) return;
    // Names the picture in work: with 2 of 5 made it says 3 of 5, and with 5 made it stays at 5.
    Instance()->Find("Text")->Get<Label>()->SetText(
        I18n::Translate("#ExportProgress", {ToText(std::min(made + 1, count)), ToText(count)}));
    // Mirrored, the bar grows from the right: a share of .4 reaches from .6 to 1.
    const float share = std::max(.03f, float(made) / float(count)), from = Templates::IsMirrored() ? 1 - share : 0;
    Rectangle::Of(Instance()->Find("Done").Get())->SetAnchors({from, 0}, {from + share, 1});
}

}  // namespace app
