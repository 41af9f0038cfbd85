#pragma once

#include "engine/canvas/Rectangle.h"

namespace engine {

class Painter;

// The base of everything that stands on a rectangle and measures, arranges, draws or clips.
class CanvasPart : public Component {
public:
    // The object's rectangle; made when the first part is added.
    Rectangle& Area() const { return *area_; }

    // A group around the rectangle doesn't arrange it.
    virtual bool IsLeftAlone() const { return false; }

    void Created() override;
    void Destroyed() override;
    void ActiveChanged() override;

protected:
    // What a part does; the others of its functions are never called.
    enum Role {
        Measures = 1,   // Measure
        Arranges = 2,   // Arrange, for the children
        Fits = 4,       // Arrange, for its own rectangle; done before
        Paints = 8,     // Paint
        Clips = 16,     // ClipRadius
        Fades = 32,     // Opacity
        TakesTouches = 64
    };
    explicit CanvasPart(int roles) : roles_(roles) {}

    // The rectangle, or one around it, has to be laid out again before the frame is drawn.
    void LayoutChanged() const;
    // It has to be drawn again; `elsewhere`: its painted area may be another one.
    void LookChanged(bool elsewhere = false) const { area_->LookChanged(elsewhere); }
    bool Has(int role) const { return (roles_ & role) && IsEnabled(); }

    // Setters in one line: nothing happens for an equal value.
    template <class T>
    void SetLook(T& field, std::type_identity_t<T> value) {
        if (field == value) return;
        field = std::move(value);
        LookChanged();
    }
    template <class T>
    void SetLayout(T& field, std::type_identity_t<T> value) {
        if (field == value) return;
        field = std::move(value);
        LookChanged(true);
        LayoutChanged();
    }

private:
    friend class Layout;
    friend class Painter;
    friend class EventSystem;
    friend class Rectangle;

    // axis 0: width; 1: height, asked after all widths are set.
    virtual Wanted Measure(int /*axis*/) const { return {}; }
    // Where several parts of an object measure, the highest one with an answer counts.
    virtual int MeasurePriority() const { return 0; }
    virtual void Arrange(int /*axis*/) {}
    virtual void Paint(Painter& /*painter*/) const {}
    // What it paints on, in its own space.
    virtual Rect PaintedArea() const { return area_->LocalRect(); }
    virtual float ClipRadius() const { return 0; }
    virtual float Opacity() const { return 1; }

    Ref<Rectangle> area_;
    int roles_;
};

// A part of an element that stands below it, such as a slider's handle: given by code, or by its name in a template. A
// copy of the element finds its own by that name.
template <class T>
class PartBelow {
public:
    PartBelow() = default;
    explicit PartBelow(std::string name) : name_(std::move(name)) {}
    PartBelow(T* part) : part_(part) {
        if (part) name_ = part->Owner().Name();
    }

    T* In(const SceneObject& element) const {
        if (!part_ && !name_.empty())
            if (const auto found = element.Find(name_)) part_ = found->template Get<T>();
        return part_.Get();
    }
    PartBelow Unbound() const { return PartBelow(name_); }
    friend bool operator==(const PartBelow& a, const PartBelow& b) { return a.part_ == b.part_ && a.name_ == b.name_; }

private:
    mutable WeakRef<T> part_;
    std::string name_;
};

}  // namespace engine
