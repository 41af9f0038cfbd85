/*
 * Follows user-made models from upload and conversion through the catalogue, placed furniture,
 * accounts, caches and restarts. Tests that need a real conversion run against a local back end;
 * others script a TestServer's answers to force one state. Upload hands over the bytes, Settled
 * waits for the conversion, MyItems reads the list, and Start begins a new run of the app, where a
 * repeated name finds what the earlier run stored. The service has to be up before Start, and
 * assets from an earlier run serve afterwards for their ids alone.
 */
#include <nlohmann/json.hpp>

#include "app/asset_editor/Importing.h"
#include "app/asset_editor/import/ThumbnailRenderer.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/gallery/cards/MyProjectsGalleryItem.h"
#include "app/gallery/screens/OpenOnlineProject.h"
#include "app/home/ProjectCommands.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "app/sync/Synced.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/core/CacheProvider.h"
#include "document/storage/AutosaveStorage.h"
#include "support/TestServer.h"

namespace app::test {

using namespace model_files;
using Texts = std::vector<std::string>;

class UserAssets : public Importing {
protected:
    // The back end comes first, so that the app finds it when it starts. A failed ASSERT leaves
    // just this helper: the calling test goes on, without an account.
    void StartSignedIn(Texts environment = {}) {
        StartBackend(environment);
        Start();
        ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    }
    // An empty text from Upload means that the file was accepted. The conversion can still fail,
    // which Settled tells by returning the error's text in place of a status name.
    Ref<Asset> Import(const std::string& name, const std::string& bytes) {
        const auto asset = UserAssetStorage::CreateAsset();
        EXPECT_EQ(Upload(asset, name, bytes), "");
        EXPECT_EQ(Settled(*asset), "Ready");
        return asset;
    }
    void Run(Routine routine) {
        // Waits here for the routine's end, so callers can read what it wrote, and lambdas inside
        // it may refer to their locals.
        const auto running = StartRoutine(ServerApi::Host(), std::move(routine));
        EXPECT_TRUE(driver.WaitFor([&] { return !running.IsRunning(); }));
    }
    // As the home screen does it.
    Ref<Project> Open(const std::string& xml) {
        // The definitions must be in the catalogue before the XML is read, or the furniture that
        // uses them gets no Info. The wait at the end is for the models, which go on loading after
        // the project is open.
        Run(UserAssetEntityStorage::DownloadUserAssets(UserAssetEntityStorage::FindUserAssets(xml), true, true));
        const auto project = ProjectStorage::OpenProjectFromXml(xml, "");
        ProjectController::Open(project);
        EXPECT_TRUE(driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; }));
        return project;
    }
    // Takes the first room of the first level without checks, so the project needs one. The result
    // belongs to the project, which has to outlive it.
    static auto& FurnitureOf(const Project& project) {
        return project.building->Levels()[0]->Rooms()[0]->Floor()->Furniture();
    }
    // A slot that isn't there yields a fresh material instead of null, so a wait can ask for its
    // texture before the model has come. The furniture's controller, however, must exist already.
    static Ref<Material> Worn(const Ref<Furniture>& furniture, const char* slot) {
        const auto part = AbstractController::For<FurnitureController>(furniture.Get())->Asset()->Find(slot);
        return part ? part->Get<MeshRenderer>()->SharedMaterials()[0] : Make<Material>();
    }
};

TEST_F(UserAssets, AreImportedEditedPlacedAndOpenedElsewhere) {
    StartSignedIn();
    const auto table = Import("table.zip", Zip(ObjTable())), sail = Import("sail.gltf", GltfSail());
    // Assets measure in centimetres and placed furniture in metres: this 80 is the .8 that later
    // tests expect as a width.
    EXPECT_EQ(table->Size(), Vec3(80, 45, 50));
    EXPECT_EQ(sail->Size(), Vec3(100, 200, 50));

    // A second colour needs pictures; a name and a price don't.
    table->AddVariation(table->DefaultVariation()->Clone());
    const FurnitureMaterialCategory foot{"", {"foot"}};
    const auto painted = FurnitureMaterialHelper::CreateCustomMaterialVariation(
        *table->variations[1]->info, Make<MaterialData>(Color{1, 1, 0}), nullptr, &foot);
    // SetVariationMaterials gets nothing but this object, so the id has to say which variation is
    // meant: the clone, listed below as @2.
    painted->id = "2";
    table->SetVariationMaterials(*painted);
    AssetProcessor::SetEditingAsset(table);
    EXPECT_EQ(Save(*table), "");
    EXPECT_EQ(Settled(*table), "Ready");
    table->caption = "Side table";
    EXPECT_EQ(Save(*table), "");
    // Read at once, without Settled: a new caption must not send the asset back to rendering.
    EXPECT_EQ(table->GetStatus(), AssetStatus::Ready);
    const Texts mine = {table->id + "@1", table->id + "@2", sail->id + "@1"};
    EXPECT_EQ(MyItems(), mine);

    const auto project = PlanOfRooms();
    FurnitureOf(*project).Add(FurnitureCatalog::GetFurnitureById(table->id)->GetVariations()[1]->CreateFurniture());
    FurnitureOf(*project).Add(FurnitureCatalog::GetFurnitureById(sail->id)->GetVariations()[0]->CreateFurniture());
    const std::string xml = project->Save();
    // Opens a document and tells the models by what they wear: the table's picture and its yellow
    // foot, which has no blue, and the sail's cloth, which has no red. The thumbnail must be a
    // file of the back end, and the table's shadow must be in the scene.
    const auto expectShown = [&](const std::string& document) {
        const auto opened = Open(document);
        const auto& furniture = FurnitureOf(*opened);
        ASSERT_TRUE(furniture[0]->Info() && furniture[1]->Info());
        EXPECT_EQ(furniture[0]->Info()->caption, "Side table");
        EXPECT_TRUE(furniture[0]->Info()->thumbnail.starts_with(backend->Url("/files/")));
        ASSERT_TRUE(Worn(furniture[0], "top")->MainTexture());
        EXPECT_LT(Worn(furniture[0], "top")->MainTexture()->PixelAt(0, 0).g, .1f);
        EXPECT_LT(Worn(furniture[0], "foot")->MainColor().b, .1f);
        EXPECT_LT(Worn(furniture[1], "cloth")->MainColor().r, .1f);
        EXPECT_TRUE(SceneObject::FindInScene(table->id + "_shadow"));
    };
    // Another device with nobody signed in: the references in the project are enough to fetch the
    // models.
    Start("second");
    expectShown(xml);
    EXPECT_EQ(MyItems(), Texts()) << "they are somebody else's";
    ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    EXPECT_TRUE(driver.WaitFor([&] { return MyItems() == mine; }));

    // The third device has neither a cached model nor a service, so the furniture stays
    // unresolved. Saving it must keep the references, which the second device then resolves from
    // what it downloaded earlier, the back end still being down.
    backend->Kill();
    Start("third");
    const auto unresolved = Open(xml);
    EXPECT_FALSE(FurnitureOf(*unresolved)[0]->Info());
    const std::string savedAgain = unresolved->Save();
    Start("second");
    expectShown(savedAgain);
}

TEST_F(UserAssets, ComeWithAProjectOnEveryWayToIt) {
    StartSignedIn();
    // The order matters, as key is derived from id. The token in ada is for posting the public
    // project further down.
    const std::string id = Import("sail.gltf", GltfSail())->id, ada = backend->SignIn("Ada"),
                      key = UserAssetEntityStorage::GetXmlCachePath(id);
    const auto project = PlanOfRooms();
    FurnitureOf(*project).Add(FurnitureCatalog::GetFurnitureById(id)->GetVariations()[0]->CreateFurniture());
    // Copies the XML when it is created, so the stored record doesn't depend on what later becomes
    // of the project.
    const auto keep = [xml = project->Save()] {
        const auto record = Make<ProjectData>();
        record->title = "Harbour", record->roomType = "bedroom", record->project = xml;
        EXPECT_TRUE(synced::Storage().SaveProjectData(record, true, true));
    };
    const auto expectShown = [&](const char* way) {
        // An open project isn't enough: navigation and loading must be over as well, because Worn
        // needs the furniture's controller.
        ASSERT_TRUE(driver.WaitFor([] {
            return ProjectController::Instance() && !App::IsNavigating() &&
                   SceneObjectFactory::AllLoadingAssetObjectsCount() == 0;
        })) << way;
        const Ref<Furniture> sail = FurnitureOf(*ProjectController::Instance()->project)[0];
        ASSERT_TRUE(sail->Info()) << way;
        EXPECT_TRUE(driver.WaitFor([&] { return Worn(sail, "cloth")->MainColor().r < .1f; })) << way;
    };
    const auto open = [&](const char* way) {
        OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(synced::Storage().Projects().at(0)));
        expectShown(way);
    };

    // Bob has a room with Ada's model: none of it comes by his account's list.
    Start("second");
    keep();
    open("from the disk");
    // Leaves an autosave behind, which the next start under this name offers to recover.
    AutosaveStorage::SaveNow(synced::Storage().Projects().at(0), nullptr, false);
    Start("second");
    ASSERT_TRUE(driver.Tap("Recover"));
    expectShown("after a crash");
    Start("second");
    ASSERT_TRUE(SignInAs(driver, *backend, "Bob"));
    ASSERT_EQ(synced::Sync(driver), synced::Status::Ready);

    // A new device without debug mode. The project reaches it with the second account's sync,
    // which has to bring the model along although that account doesn't own it.
    Start("third", false);
    ASSERT_TRUE(SignInAs(driver, *backend, "Bob"));
    ASSERT_EQ(synced::Sync(driver), synced::Status::Ready);
    EXPECT_TRUE(CacheProvider::Exists(key, true)) << "by the sync, for good, and in every mode";
    open("without debug mode");

    Form link;
    link.Add("type", "link"), link.Add("public", "true"), link.Add("project", project->Save());
    // Nobody signs in here and nothing is stored under this name, so the posted project's id is
    // the one way to the room.
    Start("fourth");
    const std::string linked = JsonText(ParseJson(backend->Ask("POST", "/projects/", link, ada).body), "_id");
    OpenOnlineProject::PerformOpen(linked, "");
    expectShown("by a link");

    // Unlike Kill, this leaves the next run with no back end configured, as HasBackend confirms.
    // The definition cached on the second device must outlast such a start and still give the
    // furniture its Info.
    backend.reset();
    Start("second");
    ASSERT_FALSE(ServerApi::HasBackend());
    driver.Seconds(1);
    EXPECT_TRUE(CacheProvider::Exists(key));
    OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(synced::Storage().Projects().at(0)));
    ASSERT_TRUE(driver.WaitFor([] { return ProjectController::Instance() && !App::IsNavigating(); }));
    EXPECT_TRUE(FurnitureOf(*ProjectController::Instance()->project)[0]->Info()) << "without a backend";
}

TEST_F(UserAssets, TheNextRunListsThemWithoutTheService) {
    StartSignedIn();
    const auto kept = Import("sail.gltf", GltfSail()), deleted = Import("table.zip", Zip(ObjTable()));
    EXPECT_EQ(Save(*kept), "");
    // Outcome returns the text that is passed to end. Binding an empty one makes Delete's callback
    // report success.
    EXPECT_EQ(Outcome([&](auto end) { deleted->Storage().Delete(std::bind_front(end, "")); }), "");
    // From here on the list can come from local data alone.
    backend->Kill();
    Start();
    EXPECT_EQ(MyItems(), Texts{kept->id + "@1"});
    EXPECT_EQ(UserProfile::Current().assets.Count(), 1u);
    // Other tests wait for this to become empty as the sign that an import is finished; neither
    // the kept nor the deleted asset may turn up as unfinished.
    EXPECT_TRUE(UserAssetStorage::GetAssets(true).empty());
}

TEST_F(UserAssets, AFailedUploadOrConversionLeavesTheEarlierModelWhole) {
    StartSignedIn();
    const auto asset = Import("table.zip", Zip(ObjTable()));
    const std::string first = asset->id;
    // Refused before anything is replaced: the error comes straight from Upload, and the asset
    // stays Ready.
    EXPECT_EQ(Upload(asset, "broken.zip", "no archive"), "Unable to zip model");
    EXPECT_TRUE(driver.WaitFor([&] { return bool(driver.Shows("Unable to zip model")); }));
    EXPECT_EQ(asset->GetStatus(), AssetStatus::Ready);

    // This file is accepted and fails in the conversion. By then the asset has a new id, so the
    // list holds two entries: the earlier model, still usable, and the failed one.
    EXPECT_EQ(Upload(asset, "letter.fbx", "Dear Ada, this is no model at all."), "");
    EXPECT_TRUE(Contains(Settled(*asset), "can’t be read as a model"));
    EXPECT_EQ(MyItems(), (Texts{first + "@1", asset->id + "@1"}));
    EXPECT_EQ(Make<Asset>(FurnitureCatalog::GetFurnitureById(first))->GetStatus(), AssetStatus::Ready);
    const auto project = PlanOfRooms();
    FurnitureOf(*project).Add(FurnitureCatalog::GetFurnitureById(first)->GetVariations()[0]->CreateFurniture());
    ProjectController::Open(project);
    EXPECT_TRUE(driver.WaitFor([&] { return bool(Worn(FurnitureOf(*project)[0], "top")->MainTexture()); }));

    // Success is what retires the earlier model: it leaves the list, though not the catalogue.
    EXPECT_EQ(Upload(asset, "sail.gltf", GltfSail()), "");
    EXPECT_EQ(Settled(*asset), "Ready");
    EXPECT_TRUE(driver.WaitFor([&] { return MyItems() == Texts{asset->id + "@1"}; }));
    EXPECT_TRUE(FurnitureCatalog::GetFurnitureById(first)) << "for the projects that hold it";
}

TEST_F(UserAssets, OneThatReplacesAnotherStillDoesWhenItIsConvertedInTheNextRun) {
    StartSignedIn();
    const auto asset = Import("table.zip", Zip(ObjTable()));
    // A million seconds, more than eleven days, between two checks keeps the processor from
    // noticing the finished conversion, so the asset is still in BundleAwaited when the run ends.
    Processor()->checkModelsPeriodInSeconds = 1e6f;
    EXPECT_EQ(Upload(asset, "sail.gltf", GltfSail()), "");
    ASSERT_EQ(asset->GetStatus(), AssetStatus::BundleAwaited);
    // Taken after the upload, so this is the new id. The table's earlier one has to be gone from
    // the list at the end.
    const Texts left = {asset->id + "@1"};
    Start();
    // Set after Start, since it is the new run that has to check quickly and finish the
    // replacement.
    Processor()->checkModelsPeriodInSeconds = 1;
    EXPECT_TRUE(Eventually([&] { return MyItems() == left; })) << Join(MyItems(), ", ");
}

TEST_F(UserAssets, OneThatIsConvertedWhenSomebodyElseIsSignedInWaitsForItsOwner) {
    StartSignedIn();
    const auto become = [&](const char* name) {
        UserProfile::SignOut();
        ASSERT_TRUE(SignInAs(driver, *backend, name));
    };
    const auto sail = UserAssetStorage::CreateAsset();
    Processor()->checkModelsPeriodInSeconds = 1e6f;
    ASSERT_EQ(Upload(sail, "sail.gltf", GltfSail()), "");
    std::optional<ConversionTask> task;
    // With the app's own checks put off, the test asks for the task itself until the bundle is
    // complete, and keeps the last answer for the step below.
    ASSERT_TRUE(Eventually([&] {
        Run(ImportServiceApi::RequestTasks({sail->id}, [&](const auto& tasks) { task = *tasks->Find(sail->id); }));
        return task->status == TaskStatus::bundle_complete;
    }));
    become("Bob");
    // Delivers the finished bundle while the wrong account is signed in, the moment at which it
    // could land in a stranger's list.
    Run(ModelUploader::ProcessBundleComplete(sail, *task));
    EXPECT_EQ(MyItems(), Texts());

    // Nothing is being edited when the owner returns, so the stored import has to be taken up by
    // the regular check.
    AssetProcessor::SetEditingAsset(nullptr);
    become("Ada");
    Processor()->checkModelsPeriodInSeconds = 1;
    EXPECT_TRUE(Eventually([&] { return UserAssetStorage::GetAssets(true).empty() && !MyItems().empty(); }));
    EXPECT_EQ(MyItems(), Texts{sail->id + "@1"});
}

TEST_F(UserAssets, OneThatWasBegunUnderAnotherIdOfTheSamePersonIsTheirs) {
    StartBackend();
    Start();
    // The asset must be begun under the device's own id, which arrives some time after the start,
    // and not under the account's.
    ASSERT_TRUE(Eventually([] { return !UserProfile::Current().ServerUserId().empty(); })) << "a device has one, too";
    const auto sail = UserAssetStorage::CreateAsset();
    EXPECT_FALSE(sail->Storage().IsSaved());
    ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    EXPECT_EQ(Upload(sail, "sail.gltf", GltfSail()), "");
    EXPECT_EQ(Settled(*sail), "Ready");

    bool isOut = false;
    // The callback and the new device id can come at different times. Both are needed before the
    // next save, or it would be tried in between two identities.
    UserProfile::SignOut([&](bool) { isOut = true; });
    ASSERT_TRUE(Eventually([&] { return isOut && !UserProfile::Current().ServerUserId().empty(); }));
    EXPECT_THROW(sail->Storage().SaveXml(), AssetFailure) << "the device's id is nobody's again";
    ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    EXPECT_NO_THROW(sail->Storage().SaveXml());
}

TEST_F(UserAssets, OneThatIsPlacedWhileItIsConvertedAppearsAfterwards) {
    StartSignedIn();
    // The first pass places an asset that has had no model yet, the second one whose earlier model
    // is being replaced. Both must show a placeholder first and the table afterwards.
    for (const bool isAnew : {false, true}) {
        SCOPED_TRACE(isAnew);
        const auto asset = isAnew ? Import("table.zip", Zip(ObjTable())) : UserAssetStorage::CreateAsset();
        // Keeps the conversion unnoticed while the placeholder is examined. Settled further down
        // still brings the asset to Ready.
        Processor()->checkModelsPeriodInSeconds = 1e6f;
        EXPECT_EQ(Upload(asset, "table.zip", Zip(ObjTable())), "");
        ASSERT_EQ(asset->GetStatus(), AssetStatus::BundleAwaited);
        const auto project = PlanOfRooms();
        FurnitureOf(*project).Add(FurnitureCatalog::GetFurnitureById(asset->id)->GetVariations()[0]->CreateFurniture());
        ProjectController::Open(project);
        driver.Seconds(1);
        // Looked up anew at every call, because the furniture may have another controller once the
        // model has come.
        const auto shown = [&] { return AbstractController::For<FurnitureController>(FurnitureOf(*project)[0]); };
        const auto picture = [&] { return Worn(FurnitureOf(*project)[0], "top")->MainTexture(); };
        EXPECT_FALSE(picture());
        EXPECT_GT(shown()->GetDimensions().Size().x, .1f) << "there is something to see and to take hold of";
        EXPECT_GT(shown()->Owner().Find("furnitureObj")->Position().y, .1f) << "the plan has it above the floor";
        EXPECT_EQ(Settled(*asset), "Ready");
        driver.Seconds(11);
        ASSERT_TRUE(driver.WaitFor([&] { return bool(picture()); })) << "with what the new model brings";
        EXPECT_LT(picture()->PixelAt(0, 0).g, .1f);
        EXPECT_NEAR(shown()->GetDimensions().Size().x, .8f, .001f);
        ProjectController::Open(project);
        EXPECT_TRUE(driver.WaitFor([&] { return bool(picture()); })) << "on the way back";
        // Reads the width back from saved XML: it has to be the model's .8 and not the size of the
        // placeholder.
        EXPECT_EQ(FurnitureOf(*Open(project->Save()))[0]->Width(), .8f);
    }
}

TEST_F(UserAssets, OneThatIsPlacedWithoutAModelIsTheOneThatItGetsLater) {
    StartSignedIn();
    const auto asset = UserAssetStorage::CreateAsset();
    asset->caption = "Later";
    EXPECT_EQ(Save(*asset), "");
    const auto project = PlanOfRooms(), closed = PlanOfRooms();
    // The open project's list is named twice and so gets two pieces; the closed project gets one.
    for (auto* placed : {&FurnitureOf(*project), &FurnitureOf(*project), &FurnitureOf(*closed)})
        placed->Add(FurnitureCatalog::GetFurnitureById(asset->id)->GetVariations()[0]->CreateFurniture());
    // The placeholder is .5 wide, so -3 makes 1.5 m, mirrored. This document stays closed during
    // the upload and is opened at the end with the old id in it.
    FurnitureOf(*closed)[0]->SetScale({-3, 1, 1});
    const std::string stored = closed->Save();
    auto& session = ProjectController::Open(project);
    const Ref<Furniture> kept = FurnitureOf(*project)[0], removed = FurnitureOf(*project)[1];
    const auto of = [](const Ref<Furniture>& item) { return AbstractController::For<FurnitureController>(item.Get()); };
    // Asks for the controller before Worn, which relies on it; a piece taken off the plan may have
    // none.
    const auto shows = [&](const Ref<Furniture>& item) { return of(item) && Worn(item, "top")->MainTexture(); };
    using enum IChangeLengthController::Dimension;
    driver.Seconds(1);
    EXPECT_EQ(of(kept)->GetDimensions().Size(), Vec3(.5f)) << "there is something to see and to take hold of";
    EXPECT_EQ(FurnitureDimensions::SizeOf(*kept), Vec3(.5f));
    EXPECT_EQ(of(kept)->GetOriginalLength(Length), .5f);
    // Stretches .5 to 1.2, a scale of 2.4. Kept as a scale, that would make the .8 model 1.92
    // long, so the 1200 below proves that the typed length is what lasts.
    EXPECT_TRUE(of(kept)->SetLength(1.2f, Length));
    driver.Frames(2);
    EXPECT_NEAR(of(kept)->GetLength(Length), 1.2f, .001f);
    FurnitureOf(*project).Remove(removed);
    // Cleared, so that the check after the upload sees a change that came with the new model.
    session.SetIsModified(false);

    EXPECT_EQ(Upload(asset, "letter.fbx", "Dear Ada, this is no model at all."), "");
    EXPECT_TRUE(Contains(Settled(*asset), "can’t be read as a model"));
    EXPECT_EQ(Upload(asset, "table.zip", Zip(ObjTable())), "");
    EXPECT_EQ(Settled(*asset), "Ready");
    driver.Seconds(11);
    EXPECT_TRUE(driver.WaitFor([&] { return shows(kept); }));
    EXPECT_EQ(kept->Info()->item->id, asset->id);
    EXPECT_TRUE(session.IsModified() || !project->directoryPath.empty())
        << "it is saved, for other devices know it by its new id only";
    // Checks that the stored width is the model's own .8 and that the height isn't stretched, then
    // gives the length in whole millimetres: 1.2 becomes 1200.
    const auto length = [&](const Ref<Furniture>& item) {
        EXPECT_EQ(item->Width(), .8f);
        EXPECT_NEAR(FurnitureDimensions::SizeOf(*item).x, of(item)->GetLength(Length), .001f);
        EXPECT_NEAR(of(item)->GetLength(Height), of(item)->GetOriginalLength(Height), .001f);
        return std::round(of(item)->GetLength(Length) * 1000);
    };
    EXPECT_EQ(length(kept), 1200) << "as it was typed";
    // Steps are undone in reverse: first the removal, which brings back a piece that was off the
    // plan when the model came, then the typed length. Both pieces must then measure .8, not the
    // placeholder's .5.
    session.History().Undo();
    EXPECT_TRUE(driver.WaitFor([&] { return shows(removed); }));
    EXPECT_EQ(length(removed), 800);
    session.History().Undo();
    EXPECT_EQ(length(kept), 800);
    session.History().Redo();
    EXPECT_EQ(length(kept), 1200);
    EXPECT_FALSE(Contains(project->Save(), "FurnitureId=\"temp"));

    Start();
    bool isOut = false;
    UserProfile::SignOut([&](bool) { isOut = true; });
    ASSERT_TRUE(driver.WaitFor([&] { return isOut; }));
    // Opened while signed out and by the earlier id, which must lead to the new model all the
    // same. The length of 1.5 m stays, which over .8 is a scale of -1.875.
    const Ref<Furniture> later = FurnitureOf(*Open(stored))[0];
    ASSERT_TRUE(later->Info());
    EXPECT_TRUE(driver.WaitFor([&] { return shows(later); }));
    EXPECT_EQ(length(later), 1500);
    EXPECT_LT(later->Scale().x, 0) << "still mirrored";
}

TEST_F(UserAssets, OneThatStandsAtAWallComesOffItWhenItGetsALargerModel) {
    StartSignedIn();
    const auto project = PlanOfRooms();
    // Saves an asset without a model, so what is placed from it is a cube of .5 until an upload
    // replaces it.
    const auto create = [&](const char* tag) {
        const auto asset = UserAssetStorage::CreateAsset();
        asset->caption = tag;
        asset->tags.push_back(tag);
        EXPECT_EQ(Save(*asset), "");
        return asset;
    };
    const auto place = [&](const Asset& asset) {
        const auto placed = FurnitureCatalog::GetFurnitureById(asset.id)->GetVariations()[0]->CreateFurniture();
        placed->SetPosition({2, 2});
        FurnitureOf(*project).Add(placed);
        return placed;
    };
    const auto asset = create("SideTable");
    const auto table = place(*asset), other = place(*asset), lamp = place(*create("TableLamp"));
    // Opened after the furniture was added, so the transaction below is the first step in the
    // history.
    auto& history = ProjectController::Open(project).History();
    history.OpenTransaction();
    // Half of the placeholder's width is .25, so the table's side is at .1. The lamp is lifted to
    // .5, the placeholder's top.
    table->SetPosition({.35f, 2});
    lamp->SetPosition({.35f, 2});
    lamp->SetPlaneOffset(.5f);
    history.CommitTransaction();
    EXPECT_EQ(Upload(asset, "table.zip", Zip(ObjTable())), "");
    EXPECT_EQ(Settled(*asset), "Ready");
    EXPECT_TRUE(driver.WaitFor([&] { return table->Width() == .8f && other->Width() == .8f; }));

    // Half of the new width is .4, so the centre moves from .35 to .5 and the side stays at .1.
    // The lamp sinks to the model's height of .45, and the table in the middle of the room keeps
    // its place.
    const auto expectOffWall = [&] {
        EXPECT_NEAR(table->Position().X, .5f, .001f);
        EXPECT_NEAR(lamp->PlaneOffset(), .45f, .002f) << "it still stands on that";
        EXPECT_EQ(other->Position(), Point(2, 2));
    };
    expectOffWall();
    // The correction joins the step that moved the furniture: one undo takes back both, and redo
    // has to give the corrected places, not the ones first chosen.
    EXPECT_EQ(history.Count(), 1);
    history.Undo();
    EXPECT_EQ(table->Position(), Point(2, 2));
    EXPECT_EQ(lamp->PlaneOffset(), 0);
    history.Redo();
    expectOffWall();
}

TEST_F(UserAssets, AChosenColourStaysWhenTheModelIsUploadedAgain) {
    StartSignedIn();
    const auto table = Import("table.zip", Zip(ObjTable()));
    const auto& variation = table->variations[0];
    const FurnitureMaterialCategory top{"", {"top"}};  // which the model gives a picture
    const auto painted = FurnitureMaterialHelper::CreateCustomMaterialVariation(
        *variation->info, Make<MaterialData>(Color{1, 1, 0}), nullptr, &top);
    // With the original's id the paint goes to the first variation itself.
    painted->id = variation->id;
    table->SetVariationMaterials(*painted);
    // Searches by slot name in the materials that the variation has at the moment of the call, so
    // it can be asked both during and after the conversion.
    const auto isYellow = [&] {
        return std::ranges::any_of(variation->materialsData, [](const AssetMaterial& each) {
            return each.materialName == "top" && each.materialData->color == Color{1, 1, 0};
        });
    };
    EXPECT_EQ(Upload(table, "table.zip", Zip(ObjTable())), "");
    EXPECT_TRUE(isYellow()) << "while it is converted";
    EXPECT_EQ(Settled(*table), "Ready");
    EXPECT_TRUE(isYellow());
}

TEST_F(UserAssets, OneWithoutAModelLastsAndIsListedOnce) {
    StartSignedIn();
    auto asset = UserAssetStorage::CreateAsset();
    asset->caption = "Later";
    EXPECT_EQ(Save(*asset), "");
    bool isOut = false;
    UserProfile::SignOut([&](bool) { isOut = true; });
    ASSERT_TRUE(driver.WaitFor([&] { return isOut; }));
    Start();
    Run(UserAssetEntityStorage::DownloadUserAssets({asset->id}, true, true));  // for a room that it stands in
    ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    // Fetching it for the room while signed out must not make it pass for a finished model.
    EXPECT_EQ(AssetInfoStorage::Get(asset->id, true, nullptr)->status, AssetStatus::Empty);
    Start();
    // An empty list of models must not sweep away an asset that has none to be listed, nor may the
    // copy fetched for the room appear as a second entry.
    UserProfile::Current().UpdateModels(Json::array(), false);
    ASSERT_EQ(MyItems(), Texts{asset->id + "@1"});

    // Taken from the present run's storage, for the object held so far belongs to an earlier run.
    asset = UserAssetStorage::GetAssets(false).at(0);
    AssetProcessor::SetEditingAsset(asset);
    EXPECT_EQ(Upload(asset, "sail.gltf", GltfSail()), "");
    Start();  // its import goes on in the next run
    Processor()->checkModelsPeriodInSeconds = 1;
    UserProfile::SaveChanges(true);
    ASSERT_TRUE(
        Eventually([&] { return UserAssetStorage::GetAssets(true).empty() && MyItems() == Texts{asset->id + "@1"}; }));

    asset = UserAssetStorage::GetAssets(false).at(0);
    EXPECT_EQ(asset->caption, "Later");
    driver.Seconds(1);
    // Without the service neither saving nor deleting may succeed, and the item has to stay in the
    // list. Once the back end is up again, the same deletion goes through.
    backend->Kill();
    EXPECT_NE(Save(*asset), "");
    // Called without a callback, so the failure has to reach the user as a message.
    asset->Storage().Delete();
    EXPECT_TRUE(driver.WaitFor([&] { return bool(driver.Shows("The item couldn’t be deleted.")); }));
    EXPECT_EQ(MyItems().size(), 1u);
    backend->Start();
    EXPECT_EQ(Outcome([&](auto end) { asset->Storage().Delete(std::bind_front(end, "")); }), "");
    EXPECT_EQ(MyItems(), Texts());
}

TEST_F(UserAssets, CostNothingWithoutDebugMode) {
    // Answers 404 to everything, but keeps the requests for the check at the end.
    TestServer recording([](const TestServer::Request&) { return TestServer::Answer{"", 404}; });
    server = recording.Url("");
    Start("first", false);
    const auto ids =
        UserAssetEntityStorage::FindUserAssets(R"(<a FurnitureId="701"/><a FurnitureId="Models/sofas/702/702"/>)");
    Run(UserAssetEntityStorage::DownloadUserAssets(ids, true, true));
    // Just over a minute of app time, for a periodic check to give itself away.
    driver.Seconds(61);
    EXPECT_FALSE(Processor());
    EXPECT_TRUE(FurnitureCategoriesStorage::GetCategory("My Items")->hidden);
    for (const auto& request : recording.Requests()) EXPECT_FALSE(request.path.starts_with("/tasks")) << request.path;
}

TEST_F(UserAssets, OneThatIsUploadedAgainIsntEndedByWhatTheModelBeforeStillAwaited) {
    using enum AssetStatus;
    // The old task keeps running and the new one is unknown, so neither answer can move the asset
    // forward.
    TestServer service([&](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path == "/tasks/before") return {R"({"id": "before", "status": "running"})"};
        return {"", 404};
    });
    server = service.Url("");
    Start();
    const ConversionTask pictures{.id = "before", .status = TaskStatus::complete, .shadow = service.Url("/shadow.jpg")};
    using Step = std::function<Routine(const Ref<Asset>&)>;
    // Two points at which an earlier import can still be waiting: while its pictures are being
    // made, and while finished ones are being fetched.
    for (const auto& [status, step] : {std::pair<AssetStatus, Step>{BundleReady, ThumbnailRenderer::MakeThumbnails},
                                       {ThumbnailsAwaited, [&](const auto& asset) {
                                            return ThumbnailRenderer::ProcessRenderingComplete(asset, pictures);
                                        }}}) {
        const auto asset = UserAssetStorage::CreateAsset();
        asset->Storage().UpdateServerId("before");
        asset->metaInfo->bundlePath = "model.glb";
        asset->SetStatus(status);
        const auto running = StartRoutine(ServerApi::Host(), step(asset));
        // The step must be under way before the ids are swapped, or there would be no late outcome
        // to guard against.
        ASSERT_TRUE(running.IsRunning());
        // The state after a new upload: another server id and BundleAwaited. The old routine may
        // end, but must not write its own outcome over this.
        asset->Storage().UpdateServerId("next");
        asset->SetStatus(BundleAwaited);
        ASSERT_TRUE(driver.WaitFor([&] { return !running.IsRunning(); }));
        EXPECT_EQ(asset->GetStatus(), BundleAwaited) << "after " << NameOf(status);
    }
}

TEST_F(UserAssets, ABrokenDefinitionIsAskedForAgainAndTasksComeTwentyAtATime) {
    bool isMended = false;
    TestServer service([&](const TestServer::Request& request) -> TestServer::Answer {
        // Gives a page that is no definition until isMended is set, although the task itself is
        // known all the time.
        if (request.path == "/a.xml")
            return {isMended ? R"(<Item Tags="Sofa,Debug"><Variations><Item Id="1.5"/></Variations></Item>)"
                             : "<html>"};
        if (!request.path.starts_with("/tasks/a")) return {"", 404};
        // The picture's key is the variation's id 1.5 with the dot escaped as %2E, so it has to be
        // decoded before the two match.
        return {Json{{"a",
                      {{"id", "a"},
                       {"definition", server.backend + "/a.xml"},
                       {"updated", "2024-02-03T12:00:00Z"},
                       {"thumbs", {{"1%2E5", "http://t"}}}}}}
                    .dump()};
    });
    server = service.Url("");
    Start();
    Texts ids = {"a"};
    // These 44 names run from b0 to b38, and five of them come twice. With a that is 40 different
    // ids, or two requests of twenty; with the duplicates left in, 45 would take three.
    for (int i = 0; i < 44; ++i) ids.push_back(Concat("b", i % 39));
    Run(UserAssetEntityStorage::DownloadUserAssets(ids, false, true));
    EXPECT_EQ(
        std::ranges::count_if(service.Requests(), [](const auto& each) { return each.path.starts_with("/tasks/"); }),
        2);
    EXPECT_FALSE(UserAssetEntityStorage::TryGet("a"));
    isMended = true;
    // The failure must not be remembered: the same request now has to yield the item.
    Run(UserAssetEntityStorage::DownloadUserAssets({"a"}, false, true));
    const auto item = FurnitureCatalog::GetFurnitureById("a");
    ASSERT_TRUE(item);
    // Debug is dropped from the definition's tags and UserAsset is added. The picture and the date
    // come from the task, not from the definition.
    EXPECT_EQ(item->Tags(), (Texts{"Sofa", "UserAsset"}));
    EXPECT_EQ(item->GetVariations()[0]->thumbnail, "http://t");
    EXPECT_EQ(Clock::Split(item->dateAdded).year, 2024);
}

TEST_F(UserAssets, EveryAnswerOfTheServiceMovesAnImportAsItShould) {
    using enum AssetStatus;
    // One row gives the state before, the service's answer with its age, and the state and text
    // that must follow. Its index makes the task id, from t0 to t6.
    struct Case {
        AssetStatus before;
        const char* task;
        int minutesOld;
        AssetStatus after;
        const char* text;
    };
    // The limit for a running task is tested from both sides: at 1199 minutes it is still awaited,
    // at 1201 it has failed. The last row is an answer that would lead backwards, and it ends in
    // an error too.
    const Case cases[] = {{BundleAwaited, "error", 0, BundleError, "Unable to process model"},
                          {BundleAwaited, "running", 1199, BundleAwaited, ""},
                          {BundleAwaited, "running", 1201, BundleError, "Timeout after 1200 min"},
                          {BundleAwaited, "definition_complete", 0, BundleAwaited, ""},
                          {BundleAwaited, "complete", 0, BundleError, "Bundle was not loaded. It holds no model."},
                          {ThumbnailsAwaited, "running", 1201, ThumbnailsError, "Timeout after 1200 min"},
                          {ThumbnailsAwaited, "bundle_complete", 0, ThumbnailsError,
                           "Can't change status from ThumbnailsAwaited to BundleReady"}};
    Json tasks;
    // An age becomes a time in the past: 1201 minutes are 72060 seconds, which are then turned
    // into ticks.
    for (size_t i = 0; i < std::size(cases); ++i)
        tasks[Concat("t", i)] = {
            {"id", Concat("t", i)},
            {"status", cases[i].task},
            {"updated", ToRoundTripText(Clock::LocalNow() - cases[i].minutesOld * 60 * Clock::kTicksPerSecond)}};
    TestServer service([answer = tasks.dump()](const TestServer::Request& request) -> TestServer::Answer {
        return request.path.starts_with("/tasks/") ? TestServer::Answer{answer} : TestServer::Answer{"", 404};
    });
    server = service.Url("");
    Start();
    std::vector<Ref<Asset>> assets;
    for (const Case& each : cases) {
        const auto asset = assets.emplace_back(UserAssetStorage::CreateAsset());
        // The asset is in the vector already, hence size() - 1: the first one gets t0 and with it
        // the first row.
        asset->Storage().UpdateServerId(Concat("t", assets.size() - 1));
        asset->SetStatus(each.before);
        asset->Storage().SaveXml();
    }
    int changes = 0;
    // Subscribed after the set-up, whose SetStatus calls must not count. Five of the seven rows
    // change their state; the two that stay in BundleAwaited add nothing.
    const auto counting = AssetProcessor::StatusChanged.Subscribe([&](const auto&) { ++changes; });
    // Raised by hand, so that the processor takes up the assets that were just saved.
    UserProfile::UserAssetsChanged.Raise();
    EXPECT_TRUE(driver.WaitFor([&] { return changes == 5; }));
    for (size_t i = 0; i < assets.size(); ++i) {
        EXPECT_EQ(assets[i]->GetStatus(), cases[i].after) << i;
        EXPECT_EQ(assets[i]->metaInfo->statusText, cases[i].text) << i;
    }
}

}  // namespace app::test
