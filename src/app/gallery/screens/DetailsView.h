#pragma once

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/shell/ScreenView.h"

namespace app {

class GalleryController;
class Toolbar;

// One project or photo over the whole screen, with its neighbours a swipe away. It is entered with a list of projects
// ("command") whose selected one it shows; "showComment" = "True" opens its comments too. The list stays its owner's.
class DetailsView final : public ScreenView {
public:
    // None while another view is shown.
    static DetailsView* Current();

    // The card that is seen, or none.
    Ref<ProjectGalleryItem> GetProjectItem() const;
    // Where that card shows that its large panorama is still on its way.
    SceneObject* GetLoadingRect() const;
    // One's own photo has dark shades behind the bars' buttons, but not while its panorama is steered. Other cards
    // bring their own.
    void ShowGrounds();

    // The buttons that post or send one's own unpublished photo, when there is room for them beside that caption.
    static bool AllowSocialIcons(const Ref<ProjectGalleryItem>& item, const std::string& text);
    static bool AllowIcons(const Ref<ProjectGalleryItem>& item) { return item && !item->IsControlMode(); }

    // What opens this view on the list's selected project, also when the list is made anew on the way.
    static Parameters ParametersFor(const Ref<ListCommand>& list);

    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void ScreenResolutionChanged() override;
    Parameters GetBackParameters() const override;

private:
    // ---- The bars, in DetailsViewButtons.cpp ----
    using Condition = std::function<bool(const Ref<ProjectGalleryItem>&)>;
    // It is seen while the condition holds for the card that is.
    Ref<Command> While(Condition condition, Ref<Command> command);
    void AddButtons();
    void AddViewModeButtons(bool hasMenu);
    void AddShareButtons();
    void InitGraphicButtons();
    void PlaceSecondToolbar();
    void RestoreBars();

    // ---- The slides ----
    void OnItemsChanged();
    void OnSelectionChanged();
    void NoteSeen();
    void SetBackgroundColor(float seconds);
    void UpdateBackgroundOnCreate();
    static Routine WaitLoadTexture(WeakRef<DetailsView> view);

    Ref<ProjectList> projectList_;
    WeakRef<UISlideShow> slides_;
    WeakRef<GalleryItem> seen_;  // last, and its place in the list then
    int seenIndex_ = 0;
    Ref<Object> controller_;  // binds the two
    WeakRef<Toolbar> secondToolbar_;
    WeakRef<SceneObject> loadingImageParent_, loadingImageParentBottom_;
    RunningRoutine fading_, waiting_, closing_;
    std::vector<Subscription> listening_;
};

}  // namespace app
