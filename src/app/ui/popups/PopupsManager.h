#pragma once

#include <functional>

#include "engine/canvas/Rectangle.h"

namespace app {

using namespace engine;

// Something that floats above the screens and closes on the device's back key: sheets, notices, boxes.
class IPopup : public Object {
public:
    // Nothing beside it can be used.
    virtual bool IsModal() const { return false; }
    // Its root; none once that is gone.
    virtual SceneObject* Instance() const = 0;
    // Closes it at once.
    virtual void DestroyPopup() = 0;
    // Out of sight, but still open.
    virtual void HidePopup() { DestroyPopup(); }
    // Closes it as a person sees it, with its animation where it has one.
    virtual void Dispose() { DestroyPopup(); }
    // The person wants to leave it, by the back key or a tap beside it. It may ask them first.
    virtual void Leave() { Dispose(); }
};

// All popups that are open, in the order in which they came. The last one is the active one. Each keeps itself in step:
// it adds itself when it opens and removes itself when it closes. One whose root was destroyed is closed and dropped.
class PopupsManager {
public:
    using Predicate = std::function<bool(IPopup&)>;

    static void AddPopup(Ref<IPopup> popup);
    static void RemovePopup(const IPopup& popup);

    static bool IsAnyActive();
    static bool Any(const Predicate& predicate);
    static Ref<IPopup> GetActivePopup();
    // The earliest that is a T, or none.
    template <class T>
    static Ref<T> GetActive() {
        Ref<T> found;
        Any([&](IPopup& popup) { return bool(found = dynamic_cast<T*>(&popup)); });
        return found;
    }
    template <class T>
    static bool IsShown() {
        return bool(GetActive<T>());
    }

    // Those that the predicate names; without one all.
    static void DisposeAll(const Predicate& predicate = nullptr);
    template <class T>
    static void DisposePopup() {
        if (const auto popup = GetActive<T>()) popup->Dispose();
    }
    template <class T>
    static void HidePopup() {
        if (const auto popup = GetActive<T>()) popup->HidePopup();
    }
    static void DestroyAll();
    static void DestroyLast();
};

}  // namespace app
