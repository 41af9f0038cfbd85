#pragma once

#include "app/editor/catalog_ui/CatalogEditor.h"
#include "document/core/I18n.h"
#include "support/RecordingNative.h"
#include "support/TestServer.h"

namespace app {

// The editor among shops. One server stands for them all and for the backend, with answers written by hand.
class AmongShops : public CatalogEditor {
protected:
    ~AmongShops() override { Kill(), I18n::SetCultureName("en-US"), Native::Use(nullptr); }

    // Anew, with the same folder.
    void StartIn(const char* culture, const std::function<void(ShopAddresses&)>& change = nullptr) {
        Kill();
        // What the ended one has left on the screen.
        for (const auto* layer : {&Canvas::BackgroundLayer(), &Canvas::ToolbarLayer()})
            for (const auto& left : std::vector(layer->Owner().Children())) left->Destroy();
        I18n::SetCultureName(culture);
        ServerAddresses addresses(server.Url(""));
        addresses.shops = {
            .store = server.Url("/store"), .search = server.Url("/find"), .national = {{"tr", server.Url("/tr")}}};
        if (change) change(addresses.shops);
        application.emplace(Surroundings{.folder = folder.Get(), .server = addresses});
        AppScreen::RegisterView<test::PanoramaView>();
        native = &RecordingNative::Use();
        driver.Seconds(2);
    }
    // Runs it to its end.
    void Run(Routine routine) {
        const auto running = StartRoutine(*Main::Instance(), std::move(routine));
        EXPECT_TRUE(driver.WaitFor([&] { return !running.IsRunning(); }));
    }
    int Asked(const std::string& part) const {
        return int(std::ranges::count_if(server.Requests(),
                                         [&](const auto& each) { return Contains(AddressOf(each), part); }));
    }
    static std::string AddressOf(const TestServer::Request& request) {
        return request.path + "?" + UriUnescaped(request.query);
    }

    // The first whose text is part of the address answers. Else there is an American store, and nothing more.
    std::vector<std::pair<std::string, TestServer::Answer>> answers;
    TestServer server{[this](const TestServer::Request& request) {
        for (const auto& [part, answer] : answers)
            if (Contains(AddressOf(request), part)) return answer;
        return request.path.starts_with("/find/us/") ? TestServer::Answer{"{}"} : TestServer::Answer{.status = 404};
    }};
    RecordingNative* native = nullptr;
    LogCapture log;
};

}  // namespace app
