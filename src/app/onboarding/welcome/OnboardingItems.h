#pragma once

#include "app/onboarding/welcome/OnboardingController.h"
#include "app/ui/gallery/GalleryController.h"

namespace app {

// A slide: a picture across the screen, with a title and a line of text.
class OnboardingGalleryItem : public BaseCustomGalleryItem {
public:
    explicit OnboardingGalleryItem(OnboardingSlideInfo slideInfo);
    std::string ItemTemplateName() const override;
    Vec2 Size() const override;
    void Load(Rectangle* itemTemplate) override;

protected:
    // None where the template has no such part.
    SceneObject* Part(const char* name) const;

    const OnboardingSlideInfo info_;
};

// A page of the questions: the same, with answers as tiles or on a slider, and a button of its own to go on.
class OnboardingPrefGalleryItem final : public OnboardingGalleryItem {
public:
    OnboardingPrefGalleryItem(OnboardingSlideInfo slideInfo, Ref<Command> nextSlideCmd)
        : OnboardingGalleryItem(std::move(slideInfo)), nextSlideCmd_(std::move(nextSlideCmd)) {}
    std::string ItemTemplateName() const override;
    void Load(Rectangle* itemTemplate) override;
    void Unload() override;

private:
    void ShowAnswers(SceneObject& place);
    void OnNextButtonClick();

    Ref<Command> nextSlideCmd_;
    Ref<GalleryController> answers_;
};

// The size of the room, on a slider under a picture of it. The answer is kept whenever the slider is moved.
class OnboardingRoomSliderController final : public Component {
public:
    OnboardingRoomSliderController(std::vector<OnboardingSlideGalleryItemData> items, std::string logId)
        : items_(std::move(items)), logId_(std::move(logId)) {}
    void Created() override;

private:
    void ShowPicture(size_t index) const;

    std::vector<OnboardingSlideGalleryItemData> items_;
    std::string logId_;
};

// The slides that are visible, the first one selected; with `nextSlideCmd` they are pages.
class OnboardingItemList final : public ListCommand {
public:
    OnboardingItemList(const std::vector<OnboardingSlideInfo>& slides, const Ref<Command>& nextSlideCmd);

private:
    void Init() override;

    ItemList tiles_;
};

}  // namespace app
