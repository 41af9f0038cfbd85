/*
 * Makes an instance at the first Show and keeps it until Hide; showing again only sets the
 * container and shows the pieces.
 */
#include "app/ui/widgets/Widget.h"

#include "engine/canvas/Templates.h"

namespace app {

void Widget::Show(Rectangle& container) {
    container_ = &container;
    if (!isLoaded_) {
        // Set even when nothing gets made, so that CreateInstance isn't asked again before a Hide.
        isLoaded_ = true;
        instance_ = CreateInstance();
        if (instance_) Load(*instance_);
    }
    for (const auto& widget : std::vector(widgets))
        if (Rectangle* place = GetWidgetsContainer(*widget)) widget->Show(*place);
}

void Widget::Hide() {
    // The pieces go first, while the instance that may hold them still exists.
    for (const auto& widget : std::vector(widgets)) widget->Hide();
    if (!std::exchange(isLoaded_, false)) return;
    Unload();
    DestroyInstance();
    instance_ = nullptr;
}

void Widget::Dispose() {
    Hide();
    for (const auto& widget : std::vector(widgets)) widget->Dispose();
}

Rectangle* Widget::CreateInstance() {
    const std::string name = TemplateName();
    const auto object = name.empty() ? nullptr : Templates::Instantiate(name, &Container()->Owner());
    return Rectangle::Of(object.Get());
}

void Widget::DestroyInstance() {
    if (instance_) instance_->Owner().Destroy();
}

}  // namespace app
