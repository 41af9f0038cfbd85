#pragma once

#include "app/onboarding/welcome/OnboardingController.h"
#include "app/shell/AppScreen.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/SlidesNavigatorController.h"
#include "app/ui/gallery/UISlideShow.h"

namespace app {

// Goes to the next slide; from the last one to the questions, where there are any, or else to the home page.
class NextSlide final : public Command, public ICaptionCommand {
public:
    NextSlide(UIGalleryBase& slides, bool questionsFollow) : slides_(&slides), questionsFollow_(questionsFollow) {}
    document::Caption Caption() const override { return IsLast() && !questionsFollow_ ? "START" : "NEXT"; }
    void Click() override;

private:
    bool IsLast() const { return !slides_ || slides_->SelectionIndex() + 1 >= int(slides_->Contents().size()); }

    WeakRef<UIGalleryBase> slides_;
    bool questionsFollow_;
};

class PrevSlide : public Command {
public:
    explicit PrevSlide(UIGalleryBase& slides) : slides_(&slides) {}
    bool Visible() const override { return slides_ && slides_->SelectionIndex() > 0; }
    void Click() override;

protected:
    WeakRef<UIGalleryBase> slides_;
};

// Goes back among the welcome's questions, but not to the page that only greets.
class PrefBack final : public PrevSlide {
public:
    using PrevSlide::PrevSlide;
    bool Visible() const override;
};

// A slide show across the whole screen.
class SlidesScreen : public AppScreen {
public:
    void Started() override;
    void Dispose() override;
    void OnScreenResolutionChanged() override;
    void Destroyed() override;

protected:
    virtual Ref<ListCommand> CreateList(UISlideShow& show) = 0;
    virtual void AddToolbarButtons(UISlideShow& show) = 0;
    virtual void DisposeGallery();

private:
    void LoadGallery(int index);
    void OnBackKey() override;

    WeakRef<UISlideShow> show_;
    Ref<GalleryController> controller_;
};

// The welcome's slides.
class OnboardingAppScreen final : public SlidesScreen {
    Ref<ListCommand> CreateList(UISlideShow& show) override;
    void AddToolbarButtons(UISlideShow& show) override;
    void DisposeGallery() override;

    WeakRef<SceneObject> navigatorPanel_;
    Ref<SlidesNavigatorController> navigator_;
};

// The welcome's questions.
class OnboardingPrefAppScreen final : public SlidesScreen {
    Ref<ListCommand> CreateList(UISlideShow& show) override;
    void AddToolbarButtons(UISlideShow& show) override;
};

}  // namespace app
