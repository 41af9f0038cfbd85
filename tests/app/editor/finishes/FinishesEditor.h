#pragma once

#include "app/editor/finishes/FilterStrip.h"
#include "app/editor/finishes/MaterialList.h"
#include "app/editor/furniture_edit/SelectionEditor.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/catalog/MaterialCatalog.h"

namespace app {

inline constexpr char kSofa[] = "702";
inline const Vec3 kNorth{0, 0, 1}, kEast{1, 0, 0};

// The editor, and a person who chooses from the sheets of finishes.
class FinishesEditor : public SelectionEditor {
protected:
    void Click(const Ref<DomainObject>& object) {
        Select(object, AbstractController::For<AbstractController>(object.Get()));
    }
    // A kind of finish is scrolled to first.
    void Tap(const std::string& what) {
        if (auto* strip = Canvas::PopupLayer().Owner().GetBelow<FilterStrip>())
            if (const auto kind = strip->Buttons().IsButtonExist(Caption::Key(what)))
                strip->Reveal(*kind), driver.Frames(2);
        EXPECT_TRUE(driver.Tap(I18n::Translate(what)));
        driver.Seconds(1);
    }
    void Close() { PopupsManager::DisposeAll(), driver.Seconds(1); }

    // Scrolls to the tile whose id or caption has that text, in whatever list is open, and taps it.
    testing::AssertionResult Pick(const std::string& text) {
        before = Text();
        for (auto* gallery : Canvas::PopupLayer().Owner().GetAllBelow<UIGalleryBase>(false))
            for (const auto& tile : std::vector(gallery->Contents())) {
                if (!Contains(tile->id, text) && tile->caption.Text() != text) continue;
                gallery->SetScrollPos(gallery->IsVertical() ? tile->rect.y - 150 : tile->rect.x - 20);
                driver.Frames(3);
                driver.TapAt(tile->ItemTemplate()->ScreenRect().Center());
                driver.Seconds(1);
                return testing::AssertionSuccess();
            }
        return testing::AssertionFailure() << "no tile " << text << " among " << Join(driver.Texts(), ", ");
    }
    static Ref<MaterialListItem> TileOf(const Ref<ListCommand>& list, const std::string& text) {
        for (const auto& tile : list->Items())
            if (Contains(tile->id, text)) return tile.As<MaterialListItem>();
        throw std::logic_error("no tile " + text);
    }

    // The material that is drawn somewhere on the object with a texture of that name, or none.
    static Ref<Material> Drawn(const Object* object, const std::string& texture) {
        const auto* controller = AbstractController::For<AbstractController>(object);
        for (const MeshRenderer* renderer : controller->Owner().GetAllBelow<MeshRenderer>())
            for (const auto& material : renderer->SharedMaterials())
                if (material && material->MainTexture() && Contains(material->MainTexture()->name, texture))
                    return material;
        return nullptr;
    }
    static bool Has(const Ref<MaterialData>& finish, const std::string& texture) {
        return finish && Contains(TextOf(finish->texturePath), texture);
    }
    // How many faces of the level wear it.
    static int FacesWith(const std::string& texture) {
        return int(std::ranges::count_if(FirstLevel().GetAllWalls(),
                                         [&](const auto& face) { return Has(face->Material(), texture); }));
    }
    static Ref<Furniture> Clicked() { return Session().selection->GetClicked().As<Furniture>(); }
};

}  // namespace app
