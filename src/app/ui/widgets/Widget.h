#pragma once

#include <string>
#include <vector>

#include "engine/canvas/Rectangle.h"

namespace app {

using namespace engine;

// A piece of a panel, with further pieces in it: a gallery, a strip of tabs, a button, a text. It is made when it is
// shown and gone when it is hidden, any number of times.
class Widget : public Object {
public:
    virtual void Show(Rectangle& container);
    virtual void Hide();
    // Also the pieces in it, and the commands that it was given.
    virtual void Dispose();

    bool IsLoaded() const { return isLoaded_; }
    Rectangle* Container() const { return container_.Get(); }
    Rectangle* Instance() const { return instance_.Get(); }

    std::vector<Ref<Widget>> widgets;

protected:
    // The template that it is made from; empty: CreateInstance finds or makes something else.
    virtual std::string TemplateName() const { return ""; }
    virtual Rectangle* CreateInstance();
    virtual void DestroyInstance();
    // Fills what was made.
    virtual void Load(Rectangle& /*instance*/) {}
    virtual void Unload() {}
    virtual Rectangle* GetWidgetsContainer(const Widget& /*widget*/) const { return Instance(); }

private:
    WeakRef<Rectangle> container_, instance_;
    bool isLoaded_ = false;
};

}  // namespace app
