#pragma once

#include "app/gallery/cards/CardSocial.h"
#include "app/gallery/cards/PinchableImageGalleryItem.h"
#include "app/social/comments/ICommentedCard.h"
#include "app/ui/commands/ProjectList.h"
#include "app/ui/gallery/ItemTypeEnum.h"

namespace app {

class ToolbarCanvasController;

// The card of a project or a photo, in a list or over the whole screen: its picture (the room, its plan, or a panorama
// to look around in), who made it, and what one can do with it. Likes and comments exist only for what is on the
// server.
//
// One class serves several templates: parts are found by name, and a step whose part is missing is skipped. It lives in
// two files: ProjectGalleryItem.cpp loads the picture, ...Layout.cpp fills the parts.
class ProjectGalleryItem : public PinchableImageGalleryItem, public IProjectCard, public ICommentedCard {
public:
    static constexpr float kRetrySeconds = 3;  // after a picture failed
    // Of a card that is only its picture.
    static Vec2 ImageOnlySize();

    explicit ProjectGalleryItem(Ref<document::IProjectData> project);

    // ---- What its list does for it ----
    struct Actions {
        // Opens the project: to look around in it, or to change it.
        std::function<void(ProjectGalleryItem& card, bool visitRoomMode)> editButtonAction;
        std::function<void()> viewButtonAction;                      // between room and plan
        std::function<void(ProjectGalleryItem& card)> loadedAction;  // it has filled a cell
    };
    std::shared_ptr<const Actions> actions;  // the same for all cards of a list; may be none
    // Has its list open the project, if that can.
    void Open(bool visitRoomMode);

    // ---- The project ----
    Ref<document::IProjectData> Record() const override { return project_; }
    // None for a project of this device.
    Ref<OnlineProjectData> OnlineData() const override;
    bool IsMine() const override;
    bool IsPublished() const { return project_->Published(); }
    bool IsPublishedOnline() const;
    // A photo that the server knows.
    bool IsRender() const { return !project_->RemoteId().empty() && project_->IsPhoto(); }
    bool IsPanoramaRender() const override { return project_->IsPanoramaRender(); }
    bool AllowPublish() const { return IsMine() && !IsPublished() && IsRender(); }
    bool AllowEditRoom() const;

    // ---- How it is shown ----
    bool AllowSwitch2D() const { return project_->Supports2DPlanView() && !isImageOnly_; }
    bool Is2DView() const override { return is2DView_ && AllowSwitch2D(); }
    // Its own picture is one.
    virtual bool IsPlan() const { return false; }
    // Counts from the next Reload().
    void SetIs2DView(bool is2D) { is2DView_ = is2D; }
    // Without header, panels and comments.
    bool IsImageOnly() const { return isImageOnly_; }
    void SetIsImageOnly(bool isImageOnly);
    bool CanShowEditPanel() const { return !isImageOnly_ && (IsPublished() || !IsMine()); }
    bool CanShowHeaderPanel() const { return !isImageOnly_ && (IsPublished() || !IsFullScreen()); }
    std::optional<bool> IsTicked() const override { return isTicked_; }
    void SetTicked(std::optional<bool> ticked) override;
    // Fills all parts anew.
    void Refresh();
    // With its picture, while it has a cell.
    void Reload();
    // Puts the menu's button into the header.
    void InitHeaderRightToolbar(const Ref<ProjectList>& projectList);

    // ---- The picture ----
    // What it fetches for its cell; empty for a project of this device.
    std::string Url() const;
    bool IsLargeTextureLoaded() const { return GetTexture() && isLargeTextureLoaded_; }
    // Of a panorama: what is in view now.
    Ref<Texture> GetShownTexture() const;

    // ---- The panorama ----
    // While the person steers it, nothing else of the card is seen and the screen doesn't turn.
    void SetIsControlMode(bool on) override;
    // Ends that, and the view glides back.
    void ResetControlMode();

    // ---- Likes, saved ideas, comments ----
    CardSocial& Social() { return social_; }
    void SendComment(const std::string& text, std::function<void(Ref<CommentInfo>)> callback) override {
        social_.SendComment(text, std::move(callback));
    }
    void DeleteComment(const Ref<CommentInfo>& comment) override { social_.DeleteComment(comment); }
    void EditComment(const Ref<CommentInfo>& comment) override { social_.EditComment(comment); }

    // ---- As a gallery's item ----
    std::string ItemTemplateName() const override;
    Vec2 Size() const override;
    void Load(Rectangle* itemTemplate) override;
    void Unload() override;
    void Dispose() override;
    void SuspendTransition(bool suspend) override;
    float MaxZoom() const override;
    float GetDefaultZoomFactor() const override;
    bool IsShownPopup() const override;

protected:
    void DoubleTapAction(const TouchInfo& touch) override;
    void SwipeDownAction() override;
    void SwipeUpAction() override;
    void LoadContent() override;
    void UpdateImage() override;

private:
    // What goes on for its present cell, and ends with that.
    struct CellWork {
        std::vector<uint64_t> downloads;  // their tickets
        RunningRoutine retry;
        WeakRef<SceneObject> largeSpinner;
        Subscription unitChanged;
    };
    // Made when first asked for.
    CellWork& Work();

    template <class C>
    C* PartWith(std::string_view name) const {
        SceneObject* part = Part(name);
        return part ? part->GetBelow<C>() : nullptr;
    }
    Ref<UserTopInfo> Author() const;

    // ---- The picture ----
    ItemTypeEnum GetItemType() const;
    // A plan is of no use with its edges cut off.
    bool IsWholePlan() const;
    // `then` gets the picture, or none, unless the card has left its cell by then.
    void Fetch(const std::string& url, bool cacheOnly, bool showError, std::function<void(Ref<Texture>)> then);
    void RequestPicture(bool isRepeated);
    void LoadLarge();
    void LoadTexture(Ref<Texture> picture);
    void ShowPanorama();
    void UpdateLoadingLayer();
    void ProcessCheckedIcon();

    // ---- The parts ----
    void RefreshPanoramaButton();
    void RefreshHeader();
    void RefreshEditButton();
    void RefreshViewButton();
    void UpdatePanoramaButtonState();
    void OnClickPanoramaButton();
    void ShowProfile();
    void UpdateAvatar(const Ref<Texture>& picture);

    const Ref<document::IProjectData> project_;
    bool isImageOnly_ = false, is2DView_ = false, isLargeTextureLoaded_ = false;
    bool hasPictureFailed_ = false;
    std::optional<bool> isTicked_;
    int loads_ = 0;  // counts Unload(): an answer for an earlier cell is dropped
    std::unique_ptr<CellWork> work_;
    CardSocial social_{*this};
    WeakRef<ToolbarCanvasController> projectMenuToolbar_;
};

}  // namespace app
