#pragma once

#include <functional>
#include <memory>
#include <string>

#include "app/editor/export/share/ShareProject.h"
#include "engine/base/Event.h"

namespace app {

// Puts the editor into a style for a moment, takes a picture of it behind a flash, and brings back what was there. The
// picture is shared, or kept among the user's photos.
class MakeScreenshot : public ShareProjectFromEditor {
public:
    MakeScreenshot() { toPng = true; }

    bool isShare = false;
    void Click() override;

    // Each answers once, with nothing after a failure.
    void LoadProjectPhoto(Loaded action) override;
    void LoadProjectRemoteId(Loaded action) override;

    // The notice of a kept picture was tapped.
    static inline auto& PhotoWanted = *new Event<Ref<document::ProjectData>>();

protected:
    virtual void ChangeBefore() {}
    // The camera has arrived; the picture is taken a frame later.
    virtual void FitToPicture() {}
    // Also when the project was closed in between.
    virtual void ChangeAfter(bool /*isStillOpen*/) {}

private:
    using Take = std::function<void(Loaded done)>;
    static Routine PrepareForShot(Ref<MakeScreenshot> command, Take takeShot, Loaded action);
};

// All of the viewed level's plan, as one sees it.
class MakeScreenshot2D : public MakeScreenshot {
public:
    MakeScreenshot2D();
    ~MakeScreenshot2D() override;

protected:
    virtual const char* ViewName() const { return "Plan2DView"; }
    void ChangeBefore() override;
    void FitToPicture() override;
    void ChangeAfter(bool isStillOpen) override;

private:
    class PrintedTexts;
    std::unique_ptr<PrintedTexts> texts_;
    bool wasIn3D_ = false;
};

// In black and white.
class MakeRealEstate2D : public MakeScreenshot2D {
public:
    bool CanShareLink() const override { return false; }

protected:
    const char* ViewName() const override { return "RealEstate2DView"; }
};

// And with all measures.
class MakeDesignProject2D final : public MakeRealEstate2D {
protected:
    void ChangeBefore() override;
    void ChangeAfter(bool isStillOpen) override;
};

}  // namespace app
