/*
 * Shows the supported rewards as a list of tiles, the received ones on top. Fill brings each
 * reward up to date, sorts them by a score and replaces all items; it runs at Init and whenever
 * the profile reports a new top. A tap on a received one opens its congratulations again.
 */
#include "app/social/rewards/RewardsList.h"

#include <algorithm>

#include "app/server/account/UserProfile.h"
#include "app/social/rewards/Rewards.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "engine/canvas/Slider.h"

namespace app {

void RewardsListItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    const SceneObject& cell = itemTemplate->Owner();
    social::SetText(cell, "Title", reward->Title());
    GuiUtils::SetIcon(*Part<Image>(cell, "Picture"),
                      std::string(IMAGES_FOLDER) + (reward->received ? "" : PASSIVE_IMAGE_PREFIX) + reward->icon);
    ShowPart(cell, "Glow", reward->received);
    Slider& bar = *cell.GetBelow<Slider>();
    // A reward that the default Update has completed is back at 0, so it has no bar.
    bar.Owner().SetActive(reward->progress > 0);
    bar.SetRange(0, float(reward->maxProgress));
    bar.SetValue(float(reward->progress));
}

void RewardsList::Init() {
    ListCommand::Init();
    SetRowsPattern({{1}});
    Fill();
    // The callback holds a bare `this`, so Dispose has to end the subscription.
    top_ = UserProfile::TopUpdated.Subscribe([this] { Fill(); });
}

// One place further down the list weighs as much as one point of progress.
void RewardsList::Fill() {
    std::multimap<int, Ref<GalleryItem>, std::greater<>> byScore;
    int position = 0;
    for (const auto& reward : Rewards::All()) {
        position++;
        if (!reward->IsSupported()) continue;
        // Silent, so that filling the list opens no dialogs. It must come before the score, which
        // reads the fresh progress.
        reward->AddUserReward(true);
        // Received in third place with no progress gives 0 + 1000 - 3 = 997; one in first place
        // with 40 points gives 39 and comes below. Unsupported rewards are left out but still use
        // up a position. Equal scores keep the order of the list.
        byScore.emplace(reward->progress + (reward->received ? 1000 : 0) - position, Make<RewardsListItem>(reward));
    }
    ItemList items;
    for (const auto& [score, item] : byScore) items.push_back(item);
    SetItems(std::move(items));
}

int RewardsList::ReceivedRewardCount() const {
    return int(std::ranges::count_if(
        Items(), [](const Ref<GalleryItem>& item) { return item.As<RewardsListItem>()->reward->received; }));
}

void RewardsList::SetSelectedItem(Ref<GalleryItem> item) {
    if (const auto tile = item.As<RewardsListItem>(); tile && tile->reward->received)
        tile->reward->ShowCongratsDialog();
}

void RewardsList::Dispose() {
    ListCommand::Dispose();
    top_.End();
}

}  // namespace app
