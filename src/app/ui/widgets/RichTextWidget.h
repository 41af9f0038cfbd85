/*
 * Fills the label of a template with a text, weight and size that are fixed when the widget is
 * made.
 */
#pragma once

#include "app/ui/widgets/Widget.h"
#include "engine/canvas/Label.h"

namespace app {

// A block of text with markup, already translated.
class RichTextWidget : public Widget {
public:
    explicit RichTextWidget(std::string text, FontWeight weight = FontWeight::Regular, float fontSize = 15)
        : text_(std::move(text)), weight_(weight), fontSize_(fontSize) {}

protected:
    std::string TemplateName() const override { return "Galleries/rich-text-item"; }
    void Load(Rectangle& instance) override {
        // The label is used without a check for null, so the template must contain one.
        auto* label = instance.Owner().GetBelow<Label>();
        label->SetMarkup(text_);
        label->SetWeight(weight_);
        label->SetFontSize(fontSize_);
    }

private:
    std::string text_;
    FontWeight weight_;
    float fontSize_;
};

}  // namespace app
