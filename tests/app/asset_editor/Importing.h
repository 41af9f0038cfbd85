/*
 * Runs the whole application against a test backend and turns its asynchronous imports into calls
 * that return a result. StartBackend comes first where a backend is wanted, then Start; Upload,
 * Save and Settled work on the running application. Operations report through callbacks, which
 * Outcome waits for and returns as text, with an empty text for success.
 */
#pragma once

#include "app/asset_editor/import/AssetProcessor.h"
#include "app/asset_editor/import/ModelUploader.h"
#include "app/asset_editor/model/AbstractAssetStorage.h"
#include "app/server/SignInAs.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "engine/resources/Resources.h"
#include "support/ModelFiles.h"
#include "support/StandIn.h"

namespace app::test {

// The application in debug mode, on one of several devices, and the real backend.
class Importing : public testing::Test {
protected:
    // The application stops before its files are deleted. The authoring folder is a global
    // setting, so it is cleared for the next test, and the catalog is reloaded only after that.
    ~Importing() override {
        Stop();
        if (const Path authored = AssetSettings::AuthoringFolder(); !authored.empty()) {
            DeleteFileOrFolder(authored);
            Resources::Mount(authored);
            AssetSettings::SetAuthoringFolder({});
        }
        FurnitureCatalog::Reload();
    }

    void StartBackend(std::vector<std::string> environment = {}) {
        environment.push_back(thumbnailer.Setting());
        backend.emplace(std::vector<std::string>(), environment);
    }
    void Start(const std::string& device = "first", bool isDebug = true) {
        Stop();
        Settings::SetIsDebug(isDebug);
        FurnitureCatalog::Reload();
        // A device is a folder: the same name finds again what an earlier start stored, and
        // another name begins empty. The server address is taken now, so a backend started later
        // is not used.
        application.emplace(Surroundings{.folder = folder / device,
                                         .native = std::make_unique<RecordingNative>(),
                                         .server = backend ? ServerAddresses(backend->Url()) : server});
        Settings::OnboardingIsShowed.Set(true);
        if (AssetSettings::IsAuthoring()) Settings::DebugFurnitureMode.Set(true);
        ASSERT_TRUE(
            driver.WaitFor([&] { return App::CurrentScreen() && !App::IsNavigating() && (!isDebug || Processor()); }));
    }
    void Stop() {
        application.reset();
        driver.Frames(2);
    }
    static AssetProcessor* Processor() { return Main::Instance()->Owner().Get<AssetProcessor>(); }

    // Workers take their time on a busy machine.
    bool Eventually(const std::function<bool()>& condition) {
        // One WaitFor may give up too early, so it is repeated until 120 seconds have passed.
        for (const double end = Clock::Steady() + 120; Clock::Steady() < end;)
            if (driver.WaitFor(condition)) return true;
        return false;
    }
    // What an operation ends with: nothing, or its error.
    std::string Outcome(const std::function<void(std::function<void(const std::string&)>)>& operation) {
        // The result is shared with the callback, which may still be called after the wait has
        // given up and this function has returned.
        const auto error = std::make_shared<std::optional<std::string>>();
        operation([error](const std::string& text) { *error = text; });
        return Eventually([&] { return error->has_value(); }) ? **error : "it never ended";
    }
    std::string Save(Asset& asset) {
        // Success calls back without a text, so an empty one is bound to it; failure passes its
        // error on.
        return Outcome([&](auto end) { asset.Storage().Save(std::bind_front(end, ""), end); });
    }
    std::string Upload(const Ref<Asset>& asset, const std::string& name, const std::string& bytes) {
        WriteFile(folder / name, bytes);
        AssetProcessor::SetEditingAsset(asset);
        return Outcome([&](auto end) { ModelUploader::UploadModel(asset, folder / name, end); });
    }
    // The status in which its import comes to rest.
    std::string Settled(const Asset& asset) {
        Processor()->checkModelsPeriodInSeconds = 1;
        Eventually([&] {
            return asset.GetStatus() == AssetStatus::Ready || asset.GetStatus() == AssetStatus::BundleError ||
                   asset.GetStatus() == AssetStatus::ThumbnailsError;
        });
        return asset.GetStatus() == AssetStatus::Ready ? "Ready" : asset.metaInfo->statusText;
    }
    // The variations that the catalog lists under "My Items".
    static std::vector<std::string> MyItems() {
        std::vector<std::string> ids;
        const auto request = Make<SearchInfo>(*FurnitureCategoriesStorage::GetCategory("My Items"));
        for (auto found = FurnitureCatalog::SearchFurnitureVariations(request); found.Next();)
            if (found.Value()) ids.push_back(found.Value()->UniqueId());
        return ids;
    }

    // Members are destroyed from the last to the first: the application goes before the backend it
    // talks to, the backend before the thumbnailer, and the folder last.
    TemporaryFolder folder;
    Driver driver;
    ServerAddresses server;  // while there is no backend
    const StandIn thumbnailer = StandIn::Thumbnailer(Pictures::EncodeJpeg(*Texture::Of({1, 1, 1})));
    std::optional<TestBackend> backend;
    std::optional<Application> application;
};

}  // namespace app::test
