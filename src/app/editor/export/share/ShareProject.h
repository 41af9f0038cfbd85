#pragma once

#include "app/editor/export/share/ShareCommands.h"
#include "app/ui/commands/ProjectList.h"

namespace document {
class ProjectData;
}

namespace app {

// Shares a project as a picture or as a link, and asks which where a link can be had. What it has begun goes on after
// it was disposed.
class ShareProjectBase : public ShareImageBase {
public:
    // Gets an encoded picture, or the server's id; empty when there is none.
    using Loaded = std::function<void(const std::string&)>;

    bool keepPopups = false;

    // Without one there are no links.
    static bool HasShareSite();
    virtual bool CanShareLink() const { return HasShareSite(); }
    virtual bool CanSharePhoto() const { return true; }

    void Click() override;
    void SharePhoto();
    void ShareLink();

protected:
    virtual void LoadProjectPhoto(Loaded action) = 0;
    virtual void LoadProjectRemoteId(Loaded action) = 0;
};

// The open project, as it is seen now.
class ShareProjectFromEditor : public ShareProjectBase {
public:
    bool Visible() const override;
    void LoadProjectRemoteId(Loaded action) override;

protected:
    void LoadProjectPhoto(Loaded action) override;
};

// The project of a card: the given one, else the one that is chosen in the list.
class ShareProject final : public ShareProjectBase {
public:
    ShareProject(Ref<ProjectList> projectListCmd, bool keepPopups, Ref<GalleryItem> projectItem = nullptr);

    // The id of a finished render; of anything else a copy is uploaded each time, and the record stays as it is.
    static void LoadProjectRemoteId(const Ref<document::ProjectData>& source, Loaded action);

    bool Enabled() const override;
    bool CanSharePhoto() const override;
    void Dispose() override;

protected:
    void LoadProjectPhoto(Loaded action) override;
    void LoadProjectRemoteId(Loaded action) override;

private:
    Ref<GalleryItem> GetSelectedItem() const;

    WeakRef<ProjectList> projectListCmd_;
    Ref<GalleryItem> projectItem_;
};

}  // namespace app
