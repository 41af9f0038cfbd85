/*
 * Checks single gallery items without a gallery: when their pictures arrive, how their ids are
 * formed and how navigator dots look. The tests load and unload the items by hand, with cells that
 * Cell makes from named templates on the popup layer, so a Driver has to exist first.
 */
#include <gtest/gtest.h>

#include "app/ui/gallery/ImageGalleryItem.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Templates.h"
#include "support/Driver.h"

using namespace app;

namespace {

class Photo : public ImageGalleryItem {
public:
    explicit Photo(std::string file) : file_(std::move(file)) {}
    int arrived = 0;

protected:
    void LoadContent() override {
        ImageGalleryItem::LoadContent();
        // The callback does nothing but count, so a test can tell a picture that arrived from one
        // that was dropped.
        LoadImageFromCacheAsync(file_, [this] { ++arrived; });
    }

private:
    std::string file_;
};

class Sample : public BaseCustomGalleryItem {
public:
    using BaseCustomGalleryItem::BaseCustomGalleryItem;
};

Rectangle* Cell(const char* name) {
    return Rectangle::Of(Templates::Instantiate(name, &Canvas::PopupLayer().Owner()).Get());
}

}  // namespace

TEST(Items, PicturesComeLaterAndOnlyToThoseStillShown) {
    Driver driver;
    const TemporaryFolder folder;
    const Path file = folder / "photo.png";
    WriteFile(file, document::TextureUtils::SaveAsPng(Make<Texture>(3, 2)));
    // Both ask for the same file, so only the early Unload can explain why one of them gets no
    // picture.
    const auto seen = Make<Photo>(file.string()), gone = Make<Photo>(file.string());
    Rectangle* cell = Cell("Projects/render-gallery-item");
    seen->Load(cell);
    gone->Load(nullptr);
    gone->Unload();
    EXPECT_TRUE(driver.WaitFor([&] { return seen->arrived == 1; }));
    // Extra frames give a late callback for the unloaded item the chance to show up.
    driver.Frames(10);
    EXPECT_EQ(gone->arrived, 0);
    EXPECT_FALSE(gone->GetTexture());
    EXPECT_EQ(seen->Size(), Vec2(3, 2));
    EXPECT_EQ(cell->Owner().GetAllBelow<Image>().back()->ShownSprite()->GetTexture(), seen->GetTexture());
    seen->Unload();
    EXPECT_FALSE(seen->GetTexture());
}

TEST(Items, AreKnownByTheirPictures) {
    // The id is the name of the derived class, an underscore and the file name without its folder,
    // so renaming Sample changes what is expected here.
    EXPECT_EQ(Make<Sample>("a/b.png", "rooms/c.png")->id, "Sample_c.png");
    EXPECT_EQ(Make<Sample>("a/b.png", "")->id, "Sample_b.png");
    EXPECT_EQ(Make<Sample>("", "")->id, "Sample_");
}

TEST(Items, FurtherDotsAreSmaller) {
    const Driver driver;
    const auto dot = Make<NavigatorItem>(true);
    dot->Load(Cell("navigator-item"));
    const auto part = dot->ItemTemplate()->Owner().Find("Image");
    // The chosen dot is white at full size, its neighbour is full size but half-transparent black,
    // and a distant one shrinks to three quarters.
    for (const auto& [distance, scale, color] :
         {std::tuple(0, 1.f, Color{1, 1, 1, 1}), {1, 1.f, Color{0, 0, 0, .5f}}, {9, 0.75f, Color{0, 0, 0, .5f}}}) {
        dot->SetSelectedDistance(distance);
        EXPECT_FLOAT_EQ(part->LocalScale().x, scale) << distance;
        EXPECT_EQ(part->Get<Image>()->GetColor(), color) << distance;
    }
}
