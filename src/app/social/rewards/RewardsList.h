#pragma once

#include "app/social/rewards/Reward.h"
#include "app/ui/commands/ListCommand.h"

namespace app {

// The tile of a reward: its picture, grey until it is received, its title, and how far the user has come.
class RewardsListItem final : public GalleryItem {
public:
    static constexpr char IMAGES_FOLDER[] = "Rewards/", PASSIVE_IMAGE_PREFIX[] = "empty_";

    explicit RewardsListItem(Ref<Reward> reward) : reward(std::move(reward)) { id = this->reward->Id(); }
    const Ref<Reward> reward;

    std::string ItemTemplateName() const override { return "Galleries/reward-gallery-item"; }
    Vec2 Size() const override { return {300, 400}; }
    void Load(Rectangle* itemTemplate) override;
};

// The rewards that can be earned, received ones first. It follows the rankings. Choosing a received one celebrates it
// again.
class RewardsList final : public ListCommand {
public:
    int ReceivedRewardCount() const;
    void SetSelectedItem(Ref<GalleryItem> item) override;
    void Dispose() override;

protected:
    void Init() override;

private:
    void Fill();

    Subscription top_;
};

}  // namespace app
