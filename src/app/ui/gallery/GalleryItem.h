#pragma once

#include <any>
#include <optional>
#include <string>
#include <vector>

#include "document/core/Caption.h"
#include "engine/canvas/Rectangle.h"
#include "engine/scene/Texture.h"

namespace app {

using namespace engine;

// What stands behind one cell of a list, a gallery, a tab strip or a toolbar: what it shows and what it stands for.
//
// Whoever shows the item makes its cell from the template and calls Load(); the item fills it. When the cell goes away,
// Unload() frees what was loaded; the item stays. Both may happen any number of times.
class GalleryItem : public Object {
public:
    std::string id;             // also names its choice in usage events
    document::Caption caption;  // also names the cell's object
    std::vector<std::string> tags;
    std::any data;  // whatever the list's owner attaches
    Rect rect;      // its place in a gallery's content, for the gallery

    // The cell's template.
    virtual std::string ItemTemplateName() const { return itemTemplateName_; }
    virtual void SetItemTemplateName(std::string name) { itemTemplateName_ = std::move(name); }
    virtual Ref<Texture> GetTexture() const { return texture_; }
    virtual void SetTexture(Ref<Texture> texture) { texture_ = std::move(texture); }
    virtual bool IsSelected() const { return isSelected_; }
    virtual void SetSelected(bool selected) { isSelected_ = selected; }
    // By default the texture's.
    virtual Vec2 Size() const;
    virtual void SetSize(Vec2 /*size*/) {}

    // None when no cell could be made.
    virtual void Load(Rectangle* itemTemplate);
    virtual void Unload();
    bool IsLoaded() const { return isLoaded_; }
    // The cell, while there is one.
    Rectangle* ItemTemplate() const { return itemTemplate_.Get(); }
    virtual void Dispose();
    bool IsDisposed() const { return isDisposed_; }

    // While its list moves, the cell doesn't react or light up.
    virtual void SuspendTransition(bool suspend);
    // Once a frame while its gallery is shown: how far it scrolled, and for how far a notch of the wheel counts.
    virtual void OnScrollGallery(Vec2 /*scrolled*/, float /*sensitivity*/) {}
    // Of the texture; worked out once.
    Color GetAverageColor(Color fallback);

protected:
    // The part of Load that needs no cell.
    virtual void LoadContent() { isLoaded_ = true; }

private:
    std::string itemTemplateName_;
    Ref<Texture> texture_;
    WeakRef<Rectangle> itemTemplate_;
    bool isSelected_ = false, isLoaded_ = false, isDisposed_ = false;
    std::optional<Color> averageColor_;
};

}  // namespace app
