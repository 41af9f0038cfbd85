// Galleries as people see them, with the catalog's own furniture.
#include <gtest/gtest.h>

#include "app/ui/RectTools.h"
#include "app/ui/Screens.h"
#include "app/ui/commands/IDraggableCommand.h"
#include "app/ui/gallery/FilterListItem.h"
#include "app/ui/gallery/UIHorizontalGalleryContainer.h"
#include "app/ui/toolbars/TabCanvasController.h"
#include "app/ui/toolbars/TabItem.h"
#include "app/ui/toolbars/Toolbar.h"
#include "app/ui/widgets/GalleryWidget.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"

using namespace app;

namespace {

// Raised in FurnitureItem::LoadContent, lowered in Done, and awaited by OnAllScreens before it
// saves a picture.
int loading = 0;  // pictures on their way

class FurnitureItem : public ImageGalleryItem {
public:
    FurnitureItem(Ref<FurnitureInfo> info, const std::string& cell) : info_(std::move(info)) {
        // Reads info_, because the parameter has already been moved from.
        id = info_->id;
        caption = Caption::Key(info_->DefaultCaption());
        SetItemTemplateName("Galleries/" + cell);
    }
    Vec2 Size() const override {
        // Category cells are wide, flat rows and the others nearly square tiles. The template name
        // decides, so it has to be set by the constructor before a gallery asks.
        return ItemTemplateName().ends_with("category-item") ? Vec2(360, 72) : Vec2(160, 172);
    }
    void Load(Rectangle* cell) override {
        ImageGalleryItem::Load(cell);
        // Rounds instead of cutting off, as a product that falls just below a whole number would
        // lose a centimetre.
        const auto centimetres = [](float metres) { return std::to_string(int(std::lround(metres * 100))); };
        const std::pair<const char*, std::string> texts[] = {
            {"name-styled", caption.Text()},
            {"Text", caption.Text()},
            {"size", I18n::Concat({centimetres(info_->width) + " × " + centimetres(info_->depth), " ", "cm"})}};
        // Templates differ in the parts they have: a name that is not found, or has no Label, is
        // skipped.
        for (const auto& [name, text] : texts)
            if (const auto part = cell->Owner().Find(name); part && part->Get<Label>())
                part->Get<Label>()->SetText(text);
    }
    void Unload() override {
        // An unloaded item gets no callback any more, so its pending picture is taken off the
        // count here. Without this the wait for loading == 0 would run until it gave up.
        Done();
        ImageGalleryItem::Unload();
    }

protected:
    void LoadContent() override {
        ImageGalleryItem::LoadContent();
        // Counts an item once even if LoadContent runs again before its picture is there, and does
        // so before the request, so that a callback finds the flag set.
        if (!std::exchange(isLoading_, true)) ++loading;
        LoadImageFromCacheAsync(info_->DefaultVariation()->thumbnail, [this] { Done(); });
    }
    void UpdateImage() override {
        // There may be no cell, no such part or no texture yet; the icon is then left as it is.
        for (const char* name : {"image", "icon"})
            if (const auto part = ItemTemplate() ? ItemTemplate()->Owner().Find(name) : nullptr)
                if (GetTexture()) GuiUtils::SetIcon(*part->Get<Image>(), GetTexture());
    }

private:
    // The exchange yields the old flag and clears it, so a first call takes off 1 and a further
    // one 0. Both the callback and Unload may therefore call it.
    void Done() { loading -= std::exchange(isLoading_, false); }

    Ref<FurnitureInfo> info_;
    bool isLoading_ = false;
};

class FurnitureList : public ListCommand, public IDraggableCommand {
public:
    bool IsDraggable() const override { return true; }
    // Does nothing, but the list has to be draggable for the gallery to let an item be pulled out
    // in the Dragging test.
    void DragStart(const Ref<GalleryItem>&, Vec2) override {}
    explicit FurnitureList(std::string cell, int count = 32) : cell_(std::move(cell)), count_(count) {}
    Caption EmptyItemsTitle() const override { return "#NoPhotosYet"; }
    Caption EmptyItemsMessage() const override { return "#DrawFromScratchInfo"; }
    Ref<ToolbarButton> EmptyItemsButton() override { return button_; }

protected:
    void Init() override {
        ListCommand::Init();
        button_ = Make<ToolbarButton>(Make<CustomActionCommand>([] {}), "#MakePhoto", "", "Buttons/blue-button");
        static constexpr const char* kIds[] = {"701", "761", "801", "721", "841", "781", "867", "868"};
        ItemList items;
        // The ids are used in turn: 32 items go round the eight of them four times, and 12 items
        // take all eight and then the first four. Unknown ids are left out, so the list can be
        // shorter than count_, or empty.
        for (int i = 0; i < count_; i++)
            if (const auto info = FurnitureCatalog::GetFurnitureById(kIds[i % 8]))  // none before the package is made
                items.push_back(Make<FurnitureItem>(info, cell_));
        SetItems(std::move(items));
    }

private:
    std::string cell_;
    int count_;
    Ref<ToolbarButton> button_;
};

// The scene owns the new rectangle through its parent; the reference is good for as long as that
// parent keeps it.
Rectangle& Ground(SceneObject& parent, const char* name, Color color) {
    Rectangle* ground = Rectangle::Create(name, &parent);
    ground->Fill();
    ground->Owner().Add<Image>()->SetColor(color);
    return *ground;
}

// The catalog beside the plan; on a phone it covers the plan.
struct CatalogPanel {
    explicit CatalogPanel(Ref<ListCommand> list, const std::string& title) {
        Rectangle& plan = Ground(Canvas::BackgroundLayer().Owner(), "Plan", Colors::kCanvas);
        Rectangle& panel = Ground(Canvas::PopupLayer().Owner(), "Catalog", Colors::kWhite);
        (void)plan;
        if (!Device::IsPortraitPhone()) {
            // Anchors and pivot share this side, 1 for right and 0 for left, so the width of 360
            // extends inwards from the screen's edge. The line goes on the opposite side, where
            // the panel meets the plan.
            const float side = I18n::IsRtl() ? 0 : 1;
            panel.SetAnchors({side, 0}, {side, 1});
            panel.SetPivot({side, 0.5f});
            panel.SetSizeDelta({360, 0});
            SetAnchors(*Rectangle::Of(Templates::Instantiate("Line", &panel.Owner()).Get()),
                       I18n::IsRtl() ? Side::Right : Side::Left, 1);
        }
        Toolbar& toolbar = Toolbar::Create(panel.Owner());
        toolbar.SetOffsets(true, false);
        toolbar.SetTitle(I18n::Translate(title));
        toolbar.Left().AddButton(Make<ToolbarButton>(Make<CustomActionCommand>([] {}), "", "other/back"));
        toolbar.Right().AddButton(
            Make<ToolbarButton>(Make<CustomActionCommand>([] {}), "", "icon_3d_editor/close_grey@2x.png"));
        const auto tabs = Make<Tabs>();
        strip = TabCanvasController::Create(tabs, toolbar.Panel("FiltersToolbar"));
        // The toolbar's height is read in the next statement and must already include the strip of
        // tabs just added.
        Layout::Now();
        gallery = UIGalleryBase::Create<UITileGallery>(
            panel.Owner(), {.hasHandle = true, .top = Rectangle::Of(&toolbar.Owner())->Height()});
        controller = Make<GalleryController>(*gallery, std::move(list));
    }

    class Tabs : public ListCommand {
        void Init() override {
            ListCommand::Init();
            ItemList items;
            for (const char* key : {"#RoomAll", "#RoomKitchen", "#RoomBath"}) items.push_back(Make<TabItem>(key, key));
            // Passed on as a copy, since the first item is still needed for the selection.
            SetItems(items);
            SetSelectedItem(items[0]);
        }
    };
    // Held so that all three last as long as the panel is shown. Members go in reverse order, so
    // the controller is released before its gallery.
    Ref<TabCanvasController> strip;
    Ref<UITileGallery> gallery;
    Ref<GalleryController> controller;
};

// Runs show once for each screen in English and in Arabic, which is written from right to left.
// What show returns is kept until the picture is saved and goes before the screen does, so it
// should hold on to whatever must stay visible.
template <class Show>
void OnAllScreens(const char* name, const Show& show) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            OnScreen on(screen, language);
            const auto shown = show();
            // Comes before the wait, as loading is also 0 while no cell has asked for its picture
            // yet.
            on.driver.Seconds(0.5f);
            EXPECT_TRUE(on.driver.WaitFor([] { return loading == 0; }));
            on.SavePicture(name);
        }
}

}  // namespace

TEST(GalleryLook, Tiles) {
    OnAllScreens("tiles", [] {
        const auto list = Make<FurnitureList>("catalog-furniture-item");
        list->SetRowsPadding(16);
        list->SetCellMargin(12);
        list->SetRowsPattern({{1}, {2}});
        return CatalogPanel(list, "#RoomLivingroom");
    });
}

TEST(GalleryLook, Dragging) {
    // Has its own loop, because the picture must be taken in the middle of a drag, with the button
    // still down.
    for (const Screen& screen : kScreens) {
        OnScreen on(screen, "en");
        const auto list = Make<FurnitureList>("catalog-furniture-item");
        list->SetRowsPadding(16);
        list->SetRowsPattern({{1}, {2}});
        const CatalogPanel panel(list, "#RoomLivingroom");
        on.driver.Frames(2);
        // Without the catalog package there are no items, and Items()[2] would not exist.
        if (list->Items().empty()) continue;
        const Vec2 from = list->Items()[2]->ItemTemplate()->ScreenRect().Center();
        Input::MouseMove(from);
        Input::MouseDown(MouseButton::Left);
        on.driver.Frames();
        for (int i = 1; i <= 5; i++) {
            // Five steps of a fifth add up to one finger's width, sideways because the gallery
            // itself scrolls up and down. A frame after each step lets the gallery follow the
            // movement.
            Input::MouseMove(from - Vec2(0.2f * Device::FingerSizeInPixels() * float(i), 0));
            on.driver.Frames();
        }
        EXPECT_TRUE(SceneObject::FindInScene("DragDropObject"));
        on.SavePicture("dragging");
    }
}

TEST(GalleryLook, Rows) {
    OnAllScreens("list", [] { return CatalogPanel(Make<FurnitureList>("catalog-category-item"), "#RoomLivingroom"); });
}

TEST(GalleryLook, Filters) {
    OnAllScreens("filters", [] {
        Ground(Canvas::BackgroundLayer().Owner(), "Plan", Colors::kCanvas);
        Rectangle& panel = Ground(Canvas::PopupLayer().Owner(), "Catalog", Colors::kWhite);
        panel.SetAnchors({0.5f, 0}, {0.5f, 1});
        // At most 390 wide and centred; a narrower screen is filled from side to side.
        panel.SetSizeDelta({std::min(390.f, GuiUtils::ScreenSize().x), 0});
        panel.Owner().Add<VerticalGroup>()->SetExpand(true, false);
        const auto list = Make<FurnitureList>("catalog-furniture-item");
        list->SetRowsPadding(16);
        list->SetCellMargin(12);
        list->SetRowsPattern({{1}, {2}});
        const auto strip = Make<Tags>();
        ListCommand::ItemList filters;
        for (const auto& [name, icon] : {std::pair("Color", "color_new"),
                                         {"Size", "menu_size"},
                                         {"Curtains", "add_window"},
                                         {"Wall", "corner"},
                                         {"Lock", "close"},
                                         {"Copy", "copy"}})
            filters.push_back(Make<FilterListItem>(
                name,
                std::string("icon_3d_editor/") + (icon[0] == 'm' ? "menu/" : "edit_furniture/") + icon + "@2x.png"));
        strip->SetItems(filters);
        strip->preferredGalleryHeight = 105;
        strip->SetSelectedItem(filters[0]);
        // The strip joins the list before the widget is made from it.
        list->filter = strip;
        const auto widget = Make<GalleryWidget>(list);
        widget->Show(panel);
        return widget;
    });
}

TEST(GalleryLook, Nothing) {
    // With a count of 0 the list has no items, so the title, message and button it offers for that
    // case are what the picture shows.
    OnAllScreens("empty", [] { return CatalogPanel(Make<FurnitureList>("", 0), "#MyPhotosTab"); });
}

TEST(GalleryLook, Strips) {
    OnAllScreens("strips", [] {
        Rectangle& screen = Ground(Canvas::BackgroundLayer().Owner(), "Ideas", Colors::kCanvas);
        Rectangle& page = *Rectangle::Create("Page", &screen.Owner());
        page.SetAnchors({0, 1}, {1, 1});
        // Pinned to the top edge with its pivot there, the page grows downwards as the size fitter
        // takes its height from the strips.
        page.SetPivot({0.5f, 1});
        page.SetSizeDelta({0, 0});
        page.Owner().Add<VerticalGroup>()->SetExpand(true, false);
        page.Owner().Get<VerticalGroup>()->SetSpacing(12);
        page.Owner().Add<SizeFitter>()->SetFit(SizeFitter::Fit::Free, SizeFitter::Fit::Preferred);
        screen.Owner().Add<ScrollView>()->SetContent(&page);
        std::vector<Ref<UIHorizontalGalleryContainer>> strips;
        for (const char* title : {"#RoomLivingroom", "#RoomDining", "#RoomBedroom"})
            strips.push_back(Make<UIHorizontalGalleryContainer>(Make<FurnitureList>("catalog-furniture-item", 12),
                                                                page.Owner(), title, 196.f,
                                                                std::vector<std::vector<int>>{}, 16));
        // Returning the containers keeps them alive until the picture is saved.
        return strips;
    });
}
