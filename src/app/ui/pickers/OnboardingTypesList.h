#pragma once

#include "app/ui/commands/ProjectList.h"
#include "app/ui/gallery/ImageGalleryItem.h"

namespace app {

// One of the answers to a question.
struct OnboardingSlideGalleryItemData {
    std::string id;        // empty: the text stands for it
    std::string iconPath;  // a packaged picture
    std::string text;      // a key
    std::string subtext;   // translated
    bool textUpperCase = false;
};

// An answer as a picture over its name, with a tick while it is the chosen one.
class OnboardingRoomTypeGalleryItem : public ImageGalleryItem {
public:
    OnboardingRoomTypeGalleryItem(std::string iconPath, const std::string& untranslatedCaption, bool textUpperCase);
    const std::string iconPath;

    std::string ItemTemplateName() const override { return "Projects/onboarding-room-type-item"; }
    Vec2 Size() const override { return {100, 130}; }
    void Load(Rectangle* itemTemplate) override;
    void UpdateCheckmark(bool show);

protected:
    void LoadContent() override;
    void UpdateImage() override;

private:
    SceneObject* Part(const char* name) const;
};

// The tile of a style: wider than that of a kind of room, with its name on a white stripe.
class OnboardingRedesignGalleryItem final : public OnboardingRoomTypeGalleryItem {
public:
    using OnboardingRoomTypeGalleryItem::OnboardingRoomTypeGalleryItem;
    std::string ItemTemplateName() const override { return "Projects/onboarding-redesign-item"; }
    Vec2 Size() const override { return {100, 90}; }
};

// The answers to a question, as tiles. The id of the chosen one is kept in the preferences.
class OnboardingTypesList : public ProjectList {
public:
    // `nextCmd` is clicked after a choice, and may be none. `logEventId` is also the preference's key.
    OnboardingTypesList(std::vector<OnboardingSlideGalleryItemData> galleryItems, bool whiteStripe,
                        Ref<Command> nextCmd, std::string logEventId, int startPadding);

    // For the present screen. Below 1: the usual padding at the start.
    virtual void UpdatePaddings(int startPadding);
    std::vector<std::vector<int>> RowsPattern() const override;

    void SetSelectedItem(Ref<GalleryItem> item) override;
    // Without keeping it as the answer.
    void BaseSelectedItemSet(Ref<GalleryItem> item) { ProjectList::SetSelectedItem(std::move(item)); }
    Ref<Command> GetOpenCommand() override { return nextCmd_; }
    std::string GetLogEventId() const override;

protected:
    void Init() override;
    virtual void OnSelectionChanged();

private:
    void LoadGallery();

    std::vector<OnboardingSlideGalleryItemData> galleryItemsData_;
    bool whiteStripe_;
    Ref<Command> nextCmd_;
    std::string logEventId_;
    int firstPadding_;
};

}  // namespace app
