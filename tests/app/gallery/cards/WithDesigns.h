/*
 * Lets a test publish designs at a test backend and look at them in the running application.
 * Publish posts a design as Ada, waits for its rendering and makes it public; OpenGallery and
 * OpenDetails then navigate to it, wait until it can be seen and return its card, on which PartOf,
 * Has and TapPart work. The backend and Ada's session exist as soon as the fixture does, but the
 * application runs only after a test has called Start with the address of a backend. The waiting
 * helpers note a failure and go on, except Shown, which throws when there is no card.
 */
#pragma once

#include <nlohmann/json.hpp>
#include <thread>

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/server/OnlineApplication.h"
#include "app/shell/AppScreen.h"
#include "document/core/Device.h"
#include "engine/canvas/Canvas.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "support/StandIn.h"

namespace app {

// The application before a backend in which Ada publishes designs.
class WithDesigns : public OnlineApplication {
protected:
    static std::string Jpeg(int width, int height) {
        const auto picture = Make<Texture>(width, height);
        // The colours change every 8 pixels, so the picture isn't flat. At 640 by 480 red falls
        // from 200 to 121 and green rises from 120 to 179; a width beyond 1608 would take red
        // below zero.
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) picture->SetPixel(x, y, Color::Bytes(200 - x / 8, 120 + y / 8, 110));
        return Pictures::EncodeJpeg(*picture);
    }
    // The furnished bedroom of the package, with a photo and a plan. Its id.
    std::string Publish(const std::string& title, std::map<std::string, std::string> fields = {}) {
        // insert leaves keys alone that are already there, so the caller's fields win over these
        // defaults.
        fields.insert({{"type", "render"},
                       {"project", Resources::Read("NewProjects/Square/project.kveproj").value()},
                       {"export", "<Scene/>"},
                       {"title", title},
                       {"room", "all"},
                       {"roomTypes", "bedroom"},
                       {"area", "14.4"}});
        Form form;
        for (const auto& [name, value] : fields) form.Add(name, value);
        form.AddFile("floor", Jpeg(300, 200)), form.AddFile("feet", Jpeg(360, 200));
        const std::string id = AsAda("POST", "/projects/", form)["_id"];
        // The photo is made in the background, and the design is published after it. The wait ends
        // after 3000 rounds at the latest, at least 30 seconds.
        for (int i = 0; i < 3000 && AsAda("GET", "/projects/" + id + "/rendering.complete") != true; i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        AsAda("POST", "/projects/" + id + "/publish/");
        return id;
    }
    void Comment(const std::string& id, const std::string& text) {
        Form form;
        form.Add("text", text);
        AsAda("POST", "/projects/" + id + "/comments/", form);
    }
    Json AsAda(const std::string& method, const std::string& path, const Form& form = {}) {
        return ParseJson(backend_.Ask(method, path, form, ada_).body);
    }
    TestBackend& Backend() { return backend_; }

    testing::AssertionResult Arrives(const std::string& view) {
        return driver_->WaitFor([&] {
            return !App::IsNavigating() && App::CurrentScreen() && App::CurrentScreen()->CurrentViewName() == view;
        }) << " for "
           << view << " at " << App::Path();
    }
    // Those that have a cell.
    static std::vector<Ref<ProjectGalleryItem>> Cards() {
        std::vector<Ref<ProjectGalleryItem>> cards;
        // Looks through every gallery on the layer. Cards without a cell are left out because
        // PartOf goes through the cell and needs one.
        for (const auto* gallery : Canvas::BackgroundLayer().Owner().GetAllBelow<UIGalleryBase>())
            for (const auto& item : gallery->Contents())
                if (const auto card = item.As<ProjectGalleryItem>(); card && card->ItemTemplate())
                    cards.push_back(card);
        return cards;
    }
    // The first card, once it has its picture.
    Ref<ProjectGalleryItem> OpenGallery() {
        App::Navigate("/HomeAppScreen?ScreenView=OnlineProjectsView");
        EXPECT_TRUE(Arrives("OnlineProjectsView"));
        EXPECT_TRUE(driver_->WaitFor([] { return !Cards().empty() && Cards()[0]->GetTexture(); }));
        driver_->Seconds(.5f);
        return Cards().at(0);
    }
    Ref<ProjectGalleryItem> OpenDetails(const std::string& id) {
        const WeakRef<AppScreen> before = App::CurrentScreen();
        App::Navigate("marbelvine://project/" + id);
        // It stays until the backend has answered, and may show another card.
        EXPECT_TRUE(driver_->WaitFor([&] { return before.Get() != App::CurrentScreen(); }));
        return Shown();
    }
    Ref<ProjectGalleryItem> Shown() {
        EXPECT_TRUE(Arrives("DetailsView"));
        const auto card = DetailsView::Current() ? DetailsView::Current()->GetProjectItem() : nullptr;
        if (!card) throw std::runtime_error("No card is shown");
        EXPECT_TRUE(driver_->WaitFor([&] { return card->IsLargeTextureLoaded(); }));
        driver_->Frames(2);
        return card;
    }
    static SceneObject& PartOf(const Ref<ProjectGalleryItem>& card, const char* name) {
        return *card->ItemTemplate()->Owner().Find(name);
    }
    static bool Has(const Ref<ProjectGalleryItem>& card, const char* name) {
        return PartOf(card, name).IsActiveInHierarchy();
    }
    static Vec2 Middle(const SceneObject& part) { return Rectangle::Of(&part)->ScreenRect().Center(); }
    void TapPart(const Ref<ProjectGalleryItem>& card, const char* name) { driver_->TapAt(Middle(PartOf(card, name))); }
    testing::AssertionResult Says(const std::string& text) {
        // The result of the wait is dropped on purpose: asking Shows once more returns an answer
        // that can explain a failure.
        driver_->WaitFor([&] { return bool(driver_->Shows(text)); });
        return driver_->Shows(text);
    }
    void DoubleTap(Vec2 pixels) { driver_->TapAt(pixels), driver_->TapAt(pixels); }

private:
    // The order of these three matters, as members are made from top to bottom: the backend needs
    // the photographer's setting, and Ada signs in at the backend.
    const StandIn photographer_ = StandIn::Photographer(Jpeg(640, 480));
    TestBackend backend_{{}, {photographer_.Setting()}};
    const std::string ada_ = backend_.SignIn("Ada");
};

}  // namespace app
