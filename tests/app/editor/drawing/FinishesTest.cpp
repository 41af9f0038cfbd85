/*
 * Lays the finishes of one catalog group out as a grid of squares, takes one orthographic picture
 * from above, and checks that a finish with a texture also has it on its material. The groups come
 * in as test parameters. The application is started on a temporary folder before the catalog is
 * read.
 */
#include <algorithm>
#include <cstdlib>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/start/Application.h"
#include "document/catalog/MaterialCatalog.h"
#include "engine/base/Text.h"
#include "engine/render/Drawing.h"
#include "engine/resources/Resources.h"
#include "support/KeepPicture.h"

namespace app {
namespace {

// Every finish of the catalog on a square of 2 m, side by side. With PICTURES=folder the sheets are written there.
class Finishes : public Drawing, public testing::WithParamInterface<const char*> {};

TEST_P(Finishes, OnASheet) {
    const TemporaryFolder data;
    const Application application({.folder = data.Get()});
    if (!Resources::Has("Index")) GTEST_SKIP() << "the package isn't made";
    const auto finishes = MaterialCatalog::GetMaterials(GetParam());
    ASSERT_FALSE(finishes.empty());
    constexpr int kColumns = 6;
    // Rounds up, so that 13 finishes get (13 + 5) / 6 = 3 rows.
    const int rows = (int(finishes.size()) + kColumns - 1) / kColumns;
    for (size_t i = 0; i < finishes.size(); i++) {
        const auto tile = SceneObject::Create(TextOf(finishes[i]->caption));
        tile->Add<MeshRenderer>(MeshUtils::CreateMeshFromVertices({{0, 0}, {0, 2}, {2, 2}, {2, 0}}), Make<Material>());
        tile->SetPosition({float(i % kColumns) * 2.1f, 0, -float(i / kColumns) * 2.1f});
        MaterialUtils::SetMaterial(*tile, finishes[i]);
        const auto material = tile->Get<MeshRenderer>()->SharedMaterials()[0];
        EXPECT_TRUE(material->MainTexture() || !finishes[i]->HasTexture()) << TextOf(finishes[i]->texturePath);
    }
    Camera& camera = PlanCamera();
    camera.background = {1, 1, 1, 1};
    // This is half the height in view, at 2.1 m a row. Three rows reach from z = 2 down to -4.2,
    // and their middle is 2.05 - 3.15 = -1.1, where the camera stands.
    camera.orthographicSize = float(rows) * 1.05f;
    camera.Owner().SetPosition({kColumns * 1.05f - .05f, 10, 2.05f - float(rows) * 1.05f});
    const int width = std::getenv("PICTURES") ? 1260 : 126;
    const auto picture = camera.TakePicture(width, width * rows / kColumns);
    KeepPicture(*picture, Concat("finishes-", Replaced(GetParam(), "/", "-")));
}
INSTANTIATE_TEST_SUITE_P(, Finishes, testing::Values("Textures/floor", "Textures/wall", "Textures/furniture"));

}  // namespace
}  // namespace app
