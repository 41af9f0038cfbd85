/*
 * Decides for three model checks which items to skip and what to do with a model once it is in the
 * scene. FurnitureAdded returns true where there is nothing to look at, and false where the model
 * is to stay. The check of bounds hangs a component on the model that draws its box; the other two
 * open the asset editor and call Reload after it, which takes the check further. Those two also
 * switch the debug furniture setting on while they run.
 */
#include "app/debug/ModelChecks.h"

#include "app/asset_editor/commands/ModelCommands.h"
#include "app/asset_editor/commands/VariationCommands.h"
#include "app/asset_editor/dialog/AssetEditorDialog.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/shell/Main.h"
#include "app/state/EditorHelper.h"
#include "document/core/AppAnalytics.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

// Lines between all corners of its controller's box.
class ShowModelBounds final : public Component {
public:
    void Step() override {
        // Compares with the corners drawn last, so the lines are built anew just when the model
        // has moved or changed its size.
        const auto corners = Owner().Get<AbstractController>()->GetBoxVertices();
        if (corners == drawn_) return;
        drawn_ = corners;
        // Takes away the old lines before new ones are made.
        Destroyed();
        lines_ = SceneObject::Create("ModelBounds");
        const auto material = Make<Material>("Sprites/Default");
        // Each on its own: one that turns back on itself has no width.
        for (size_t a = 0; a < corners.size(); a++)
            for (size_t b = a + 1; b < corners.size(); b++) {
                // Eight corners give 8 * 7 / 2 = 28 lines: 12 edges, 12 diagonals across the sides
                // and 4 through the middle.
                LineRenderer& line = *SceneObject::Create("Line", lines_.Get())->Add<LineRenderer>();
                line.SetSharedMaterial(material);
                line.SetShadows(ShadowMode::Off);
                line.SetColors(Settings::SelectionColor, Settings::SelectionColor);
                line.SetWidth(.004f);
                line.SetPoints({corners[a], corners[b]});
            }
    }
    // The lines are created without a parent, so they don't go with the model and must be
    // destroyed here.
    void Destroyed() override {
        if (lines_) lines_->Destroy();
    }

private:
    WeakRef<SceneObject> lines_;
    std::array<Vec3, 8> drawn_{};
};

}  // namespace

bool DebugCheckModelBounds::Visible() const { return DebugCheckModelBase::Visible() && EditorHelper::Is3D(); }

bool DebugCheckModelBounds::FurnitureAdded(AbstractController& controller) {
    SceneObject &object = controller.Owner(), &eye = Main::MainCamera().Owner();
    object.Add<ShowModelBounds>();
    // Shifts the object by the way from the centre of its box to a point 2 ahead of the camera, as
    // its origin may be elsewhere, say at its feet. With the origin at height 0, the box centre at
    // 1 and the point at 1.5, it goes up by .5.
    object.SetPosition(object.Position() + eye.Position() + 2.f * eye.Forward() - controller.GetBoxCenter());
    return false;
}

// Must be paired with RestoreSettingsAfterClose. Called twice without it, this would remember its
// own `true` and lose the earlier value.
void EditingModelCheck::SetSettingsBeforeStart() {
    editingMode_ = Settings::DebugFurnitureMode();
    Settings::DebugFurnitureMode.Set(true);
}

void EditingModelCheck::RestoreSettingsAfterClose() { Settings::DebugFurnitureMode.Set(editingMode_); }

bool DebugCheckModelShadow::SkipFurniture(const FurnitureInfo& item) const {
    // What hangs from the ceiling or runs along a wall has no place of its own on the floor.
    return !item.ShouldHaveShadow() || item.IsCeilingFurniture() || item.IsPlinthOrCeilingMolding() ||
           item.HasModularThumbnails() || Contains(item.id, "1498");
}

// Lets a model pass if its shadow is among its loaded assets or lies beside it in the resources.
// For others it opens the asset editor and has the shadow rendered there.
bool DebugCheckModelShadow::FurnitureAdded(AbstractController& controller) {
    const auto* shown = dynamic_cast<DraggableFurnitureController*>(&controller);
    if (!shown) return true;
    const Ref<FurnitureVariationInfo> variation = shown->Item().Info();
    const std::string model = Replaced(variation->item->path, "Assets/Resources/", "");
    if (shown->Assets() && shown->Assets()->Find<Texture>(MaterialUtils::GetShadowName(*variation))) return true;
    // "Assets/Resources/Sofas/a.fbx" has become "Sofas/a.fbx" and is looked up as
    // "Sofas/a_shadow".
    if (Resources::Has(model.substr(0, model.rfind('.')) + "_shadow", Resources::Kind::Texture)) return true;

    const auto asset = Make<Asset>(variation->item);
    // The callback holds a reference to this check, so that it still exists when the dialog
    // closes.
    const auto dialog = AssetEditorDialog::Show("Edit", asset, variation->id, nullptr,
                                                [self = Ref(this)] { RunAsync([self] { self->Reload(true); }, .5f); });
    RunAsync(
        [asset, dialog] {
            const auto save = [dialog] {
                if (dialog->Instance()) dialog->SaveAndClose();
            };
            const auto render = Make<ForceRenderShadow>(asset, save);
            // A second has passed since the dialog was opened; it may be closed by now.
            if (!dialog->Instance() || !render->Visible()) return;
            AppAnalytics::LogEvent("AssetEditorDialog", "ForceRenderShadow");
            render->Click();
        },
        1);
    return false;
}

bool DebugCheckModelXmlSize::SkipFurniture(const FurnitureInfo& item) const {
    return DebugCheckModelBase::SkipFurniture(item) || std::ranges::count(item.Tags(), "Plant") > 0 ||
           !EditFurnitureVariation::CanEdit(&item);
}

// A model with valid dimensions passes, as does a controller that can't be dragged and so has no
// item to compare. Otherwise the editor opens on the variation shown, and the check goes on after
// it.
bool DebugCheckModelXmlSize::FurnitureAdded(AbstractController& controller) {
    const auto* shown = dynamic_cast<DraggableFurnitureController*>(&controller);
    if (!shown) return true;
    const Ref<FurnitureVariationInfo> variation = shown->Item().Info();
    const auto asset = Make<Asset>(variation->item);
    if (AssetEditorDialogViewModel::IsDimensionsValid(*asset, shown, .05f)) return true;
    AssetEditorDialog::Show("Edit", asset, variation->id, nullptr, [self = Ref(this)] { self->Reload(false); });
    return false;
}

}  // namespace app
