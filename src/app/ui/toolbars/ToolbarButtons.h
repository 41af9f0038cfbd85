#pragma once

#include "app/ui/toolbars/ToolbarButton.h"
#include "engine/canvas/Colors.h"

// The kinds of toolbar buttons. They differ in their template, and in a colour or a part or two.
namespace app {

// A white button, for bars over a picture or a 3D view.
class WhiteToolbarButton : public ToolbarButton {
public:
    explicit WhiteToolbarButton(Ref<Command> command, document::Caption caption = {}, std::string icon = "")
        : ToolbarButton(std::move(command), std::move(caption), std::move(icon), "Toolbar/ios-white-toolbar-button") {}
};

// A large button in one colour, with two small texts beside its caption where there is more to say.
class RoundedToolbarButton : public ToolbarButton {
public:
    explicit RoundedToolbarButton(Ref<Command> command, document::Caption caption = {}, std::string icon = "",
                                  std::string hintWhiteText = "", std::string hintGrayText = "");
    Color imageColor = Colors::kWhite;
    std::string hintWhiteText, hintGrayText;
    void Load(Rectangle* itemTemplate) override;
};

// A button to sign in with an account of another service.
class SingInToolbarButton : public RoundedToolbarButton {
protected:
    SingInToolbarButton(Ref<Command> command, document::Caption caption, std::string icon, Color ground, Color content);
};
class FBToolbarButton final : public SingInToolbarButton {
public:
    static constexpr Color kMainColor = Color::Bytes(73, 99, 159);
    FBToolbarButton(Ref<Command> command, document::Caption caption, std::string icon, bool isWhite)
        : SingInToolbarButton(std::move(command), std::move(caption), std::move(icon),
                              isWhite ? Colors::kWhite : kMainColor, isWhite ? kMainColor : Colors::kWhite) {
        if (isWhite) color = Color::Bytes(65, 65, 65);
    }
};
class GmailToolbarButton final : public SingInToolbarButton {
public:
    GmailToolbarButton(Ref<Command> command, document::Caption caption, std::string icon)
        : SingInToolbarButton(std::move(command), std::move(caption), std::move(icon), Color::Bytes(66, 133, 244),
                              Colors::kWhite) {}
};
class AppleToolbarButton final : public SingInToolbarButton {
public:
    AppleToolbarButton(Ref<Command> command, document::Caption caption, std::string icon)
        : SingInToolbarButton(std::move(command), std::move(caption), std::move(icon), Color(0, 0, 0, 1),
                              Colors::kWhite) {}
};

// Floats at the editor's edge. Caption and icon come from the command.
class ExtraToolbarButton final : public ToolbarButton {
public:
    explicit ExtraToolbarButton(Ref<Command> command)
        : ToolbarButton(std::move(command), "", "", "Buttons/extra-toolbar-button") {}
};

// A row of the side menu.
class MainMenuToolbarButton : public ToolbarButton {
public:
    MainMenuToolbarButton(Ref<Command> command, document::Caption caption, std::string icon, bool showLine = false,
                          bool showRightArrow = false, std::string itemTemplateName = "")
        : ToolbarButton(std::move(command), std::move(caption), std::move(icon),
                        itemTemplateName.empty() ? "Toolbar/main-menu-item" : std::move(itemTemplateName)),
          showsLine_(showLine),
          showsArrow_(showRightArrow) {}
    void Load(Rectangle* itemTemplate) override;

protected:
    Image* GetIconImage() const override;

private:
    bool showsLine_, showsArrow_;
};

// One of several in the side menu's first row: from `left` to `right`, in shares of its width.
class HeadingMainMenuButton final : public MainMenuToolbarButton {
public:
    HeadingMainMenuButton(Ref<Command> command, document::Caption caption, std::string icon, float left, float right)
        : MainMenuToolbarButton(std::move(command), std::move(caption), std::move(icon), true, false,
                                "Toolbar/main-menu-heading-item"),
          left_(left),
          right_(right) {}
    void Load(Rectangle* itemTemplate) override;

private:
    float left_, right_;
};

// An icon over its name, for the menu beside the selection.
class ContextToolbarButton : public ToolbarButton {
public:
    explicit ContextToolbarButton(Ref<Command> command, document::Caption caption = {}, std::string icon = "",
                                  std::string itemTemplateName = "Buttons/ContextMenuButtonWithCaption")
        : ToolbarButton(std::move(command), std::move(caption), std::move(icon), std::move(itemTemplateName)) {}

protected:
    // On an upright phone a long name gets smaller, not its button wider.
    void UpdateText() override;
};

// A place in the plan where something could stand: tapped, it offers to add it. Decoration is told by its colour.
class LayoutTipsToolbarButton final : public ToolbarButton {
public:
    LayoutTipsToolbarButton(Ref<Command> command, document::Caption caption, std::string icon, bool isDecoration)
        : ToolbarButton(std::move(command), std::move(caption), std::move(icon), "Buttons/layout-tip", Colors::kWhite),
          isDecoration_(isDecoration) {}
    void Load(Rectangle* itemTemplate) override;
    // What others must leave free, in the parent's space.
    Rect ItemRect() const;

protected:
    std::optional<Color> TextColor() const override { return TipColor(); }

private:
    Color TipColor() const { return isDecoration_ ? Color{0, 0, 0, 0.6f} : Color::Bytes(0, 115, 211, 191); }

    bool isDecoration_;
};

// A filter above the lists of finishes: a round picture over its name, with a ring while it is chosen. Without the
// switch `newTexturesGallery` it is a plain icon that takes the colour of its name.
class MaterialFilterToolbarButton final : public ToolbarButton {
public:
    explicit MaterialFilterToolbarButton(Ref<Command> command, document::Caption caption = {}, std::string icon = "",
                                         float preferredWidth = 0);
    bool keepTemplateImageSize = false;
    void Load(Rectangle* itemTemplate) override;
    void SetSelected(bool selected) override;

protected:
    Image* GetIconImage() const override;

private:
    float width_;
    bool isOldStyle_;
};

}  // namespace app
