#pragma once

#include "app/editor/export/PlanPicture.h"
#include "app/editor/export/share/ShareProject.h"
#include "engine/base/Event.h"

namespace app {

// Takes a picture of all of the viewed level's plan in a style, behind a flash; what is on the screen stays. The
// picture is shared, or kept among the user's photos.
class MakeScreenshot : public ShareProjectFromEditor {
public:
    bool isShare = false;
    void Click() override;

    // Each answers once, with nothing after a failure.
    void LoadProjectPhoto(Loaded action) override;
    void LoadProjectRemoteId(Loaded action) override;

    // Keeps what the screen shows as a photo.
    static void KeepView();

    // The notice of a kept picture was tapped.
    static inline auto& PhotoWanted = *new Event<Ref<document::ProjectData>>();

protected:
    explicit MakeScreenshot(PlanPicture::Style style) : style_(style) { toPng = true; }

private:
    PlanPicture::Style style_;
};

// A photo of the plan in colour, as one sees it.
struct MakeScreenshot2D final : MakeScreenshot {
    MakeScreenshot2D() : MakeScreenshot(PlanPicture::Style::AsSeen) {}
};

// A photo of the plan in black and white, for an advert.
struct MakeRealEstate2D final : MakeScreenshot {
    MakeRealEstate2D() : MakeScreenshot(PlanPicture::Style::RealEstate) {}
    bool CanShareLink() const override { return false; }
};

// A photo of the plan in black and white with all measures, for the builder.
struct MakeDesignProject2D final : MakeScreenshot {
    MakeDesignProject2D() : MakeScreenshot(PlanPicture::Style::Architectural) {}
    bool CanShareLink() const override { return false; }
};

}  // namespace app
