// Projects from strangers, opened in the real views. Nothing may end the process, throw, or reach the camera as no
// number; the sanitizers see the rest. ROUNDS=5000 searches longer.

#include <gtest/gtest.h>

#include <random>
#include <sstream>

#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/XmlHelper.h"
#include "document/model/ModelServices.h"
#include "document/storage/Backward.h"
#include "engine/resources/Resources.h"
#include "support/Driver.h"
#include "support/Wished.h"

using namespace app;

namespace {

// Holds a sound project as XML text, which a test parses with Fresh, damages through the
// document's nodes and hands to OpenIntoBothViews. The order of the members matters: the
// application is declared after the folder and the driver, so it is destroyed before them.
class DamagedProjects : public testing::Test {
protected:
    void SetUp() override {
        if (!Resources::Has("NewProjects/Square/metadata")) GTEST_SKIP() << "the package isn't made";
        // Built here and not as a plain member, so that nothing is started when the test is
        // skipped.
        application.emplace(Surroundings{.folder = folder.Get()});
        driver.Seconds(1);
        // A small room with something of every kind.
        const auto project = Project::Open(Resources::Read("NewProjects/Square/project.kveproj").value());
        const Level& level = *project->building->Levels()[0];
        const auto home = Project::Open(Resources::Read("NewProjects/Tutorial/project.kveproj").value());
        auto& cabinets = level.Walls()[1]->Front()->Furniture();
        // Borrows the first furniture item that has modules from the tutorial project. Once the
        // wall has it, the IsEmpty check turns the others away.
        Backward::WalkFurniture(*home->building->Levels()[0], [&](Furniture& item) {
            if (cabinets.IsEmpty() && !item.Info()->moduleInfo->IsEmpty()) cabinets.Add(Clone(item));
        });
        level.Rooms()[0]->Floor()->Furniture().Add(ModelServices::Instance().createFurniture("273"));
        // The new project gets a camera position so that the //CameraPosition paths in the tests
        // have an element to match.
        project->initialCameraPosition = Make<CameraPosition>();
        project->initialCameraPosition->orthographicSize = 5;
        sound = project->Save();
    }

    // Parses the sound text again, which drops earlier damage. Nodes taken from the document
    // before this call are no longer valid.
    pugi::xml_node Fresh() {
        document.load_string(sound.c_str());
        return document.document_element();
    }
    // Gives the first match in document order, or a null node when nothing matches. pugixml
    // ignores changes to a null node, so a mistyped path would go unnoticed unless the caller
    // checks it.
    pugi::xml_node At(const char* path) const { return document.select_node(path).node(); }

    void OpenIntoBothViews() {
        std::ostringstream text;
        document.print(text, "", pugi::format_raw);
        const LogCapture log;
        ErrorHelper::ForgetErrors();
        const auto project = ProjectStorage::OpenProjectFromXml(text.str(), "damaged");
        // Refusing a damaged project is a good outcome too, and ends the check here.
        if (!project) return;
        Screens::OpenInEditor(project, Screens::WayBack::Home);
        // Waits for the furniture as well, so that damage to it has taken effect before the views
        // are tried.
        ASSERT_TRUE(driver.WaitFor([] {
            const ProjectController* session = ProjectController::Instance();
            return !App::IsNavigating() && session && session->info.allFurnitureDownloaded;
        }));
        // A session left over from an earlier round would satisfy the wait above, so the project
        // itself is compared.
        EXPECT_EQ(ProjectController::Instance()->project, project);
        for (const char* view : {"Plan2DView", "PanoramaView"}) {
            // The camera is examined before each switch: first as the project's own opening view
            // left it, then as the plan did.
            const Camera& camera = Main::MainCamera();
            // One sum covers the position, field of view and size, because a NaN or an infinity in
            // any of them makes the whole sum not finite.
            EXPECT_TRUE(
                std::isfinite(glm::length(camera.Owner().Position()) + camera.fieldOfView + camera.orthographicSize));
            App::CurrentScreen()->SetCurrentView(view);
            driver.Frames(3);
            EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), view);
        }
        // Errors that were caught and logged don't end the process, so the log is searched for
        // these three signs.
        for (const auto& line : log.Lines())
            for (const char* sign : {"Unable to create domain controller", "is nan", "Invalid CurrentView"})
                EXPECT_FALSE(line.channel == Log::Channel::Error && Contains(line.text, sign)) << line.text;
        // What the editor would save from the damaged project must open again without throwing.
        EXPECT_NO_THROW(Project::Open(ProjectController::Instance()->CreateProjectData()->project));
        // The next round opens another project over this session, which should have no changes
        // left to keep.
        ProjectController::Instance()->SetIsModified(false);
    }

    TemporaryFolder folder;
    Driver driver;
    std::optional<Application> application;
    std::string sound;
    pugi::xml_document document;
};

}  // namespace

TEST_F(DamagedProjects, ThoseThatOnceEndedTheProcess) {
    const auto set = [&](const char* path, const char* name, const char* value) {
        // Without this check, a path that matches nothing would leave the project sound, and the
        // case would prove nothing.
        ASSERT_TRUE(At(path)) << path;
        XmlHelper::SetAttribute(At(path), name, value);
    };
    const auto addModule = [&](const char* path) {
        const std::string modules = "<Modules><Module><name>a</name><furnitureId>842</furnitureId></Module></Modules>";
        ASSERT_TRUE(At(path).append_buffer(modules.data(), modules.size())) << path;
    };
    // The entries are functions because they must run on the document that Fresh has just parsed.
    // Each looks up its nodes when it is called.
    const std::function<void()> damages[] = {
        [&] { At("//Rooms").append_child("Room"); },
        [&] { At("//Room").remove_child("Floor"); },
        [&] { At("//Room").remove_child("Ceiling"); },
        [&] { At("//Levels").remove_children(); },
        [&] { addModule("//Opening/Info"), addModule("//Wall/Info"), addModule("//Plinth/Info"); },
        [&] {
            // The copies become first children, ahead of the element's own Info, so a lookup of
            // the first Info finds one with modules where none belong.
            At("//Wall").prepend_copy(At("//Info[Modules]")),
                At("//Opening").prepend_copy(At("//Furniture/Info[Modules]"));
        },
        [&] { At("//Module/furnitureId").text() = "1499"; },
        [&] { set("//Wall", "Width", "1e9"), set("//Wall[2]", "Width", "-1e9"); },
        [&] { set("/Project", "ViewName", "Plan2DView"), set("//CameraPosition", "OrtographicSize", "3e38"); },
        [&] { set("/Project", "ViewName", "MyProjectsView"); },
        [&] { set("//CameraPosition", "FieldOfView", "NaN"), set("//Building", "Altitude", "NaN"); },
        [&] { set("//Opening", "Width", "3e38"), set("//Wall/Position", "X", "2147483647"); },
        [&] { set("//Module/Scale", "x", "-1e30"), set("//Info[Modules]", "Price", "1e30"); }};
    for (size_t i = 0; i < std::size(damages); i++) {
        SCOPED_TRACE(i);
        Fresh();
        damages[i]();
        OpenIntoBothViews();
    }
}

TEST_F(DamagedProjects, ByChance) {
    const char* values[] = {"NaN", "-Infinity", "3e38", "-1e9", "2147483647", "0", "-1", "1e-30", "250", "", "x"};
    // The round number is the seed and the document starts out sound each time, so a failure
    // reported for seed 17 comes back in round 17 of any later run that gets that far.
    for (int round = 0; round < Wished("ROUNDS").value_or(20); round++) {
        SCOPED_TRACE(Concat("seed ", round));
        std::mt19937 chance{uint32_t(round)};
        // Fresh returns the root element, so this one call both resets the document and sets the
        // opening view, which alternates between rounds.
        XmlHelper::SetAttribute(Fresh(), "ViewName", round % 2 ? "Plan2DView" : "PanoramaView");
        // First a kind, then one of that kind: else nearly all damage would be to finishes.
        const auto any = [&] {
            // Kinds are keyed by parent and element name, such as "Rooms/Room". They are gathered
            // anew for each pick, as earlier damage may have removed nodes. The map is sorted, so
            // the same seed picks the same kind.
            std::map<std::string, std::vector<pugi::xml_node>> kinds;
            for (const auto& each : document.select_nodes("/Project//*"))
                kinds[std::string(each.parent().name()) + "/" + each.node().name()].push_back(each.node());
            // Removals can leave the root without descendants; the null node returned then makes
            // the damage below do nothing.
            if (kinds.empty()) return pugi::xml_node();
            const auto& nodes = std::next(kinds.begin(), long(chance() % kinds.size()))->second;
            return nodes[chance() % nodes.size()];
        };
        // The twelve damages pile up in one document, so later ones may hit copies made by earlier
        // ones.
        for (int i = 0; i < 12; i++) {
            pugi::xml_node node = any();
            // Of eight equal chances, one removes the node, one duplicates it, one puts a random
            // Info in front of another's siblings, and five overwrite about half of the node's
            // attributes.
            switch (chance() % 8) {
                case 0: node.parent().remove_child(node); break;
                case 1: node.parent().append_copy(node); break;
                case 2:
                    if (const auto infos = document.select_nodes("//Info"); !infos.empty())
                        infos[chance() % infos.size()].parent().prepend_copy(infos[chance() % infos.size()].node());
                    break;
                default:
                    for (auto attribute : node.attributes())
                        if (chance() % 2) attribute = values[chance() % std::size(values)];
            }
        }
        OpenIntoBothViews();
    }
}
