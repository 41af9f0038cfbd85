#pragma once

#include "engine/canvas/Button.h"
#include "engine/canvas/Label.h"

namespace engine {

enum class Keyboard { Text, Whole, Decimal, Email, Url, Phone };

// For numbers: the digits and points of every script, and the wide letters of Chinese and Japanese input methods, as
// ASCII has them.
char32_t ToAscii(char32_t character);

// A text that people write. Its label, and the placeholder seen while it is empty, stand below it.
class InputField : public Control, public KeyHandler {
public:
    // On every change, by typing or by code.
    Event<const std::string&> Changed;
    // Once, when the field loses the focus or Enter ends it.
    Event<const std::string&> EditEnded;
    // Enter in a field of one line.
    Event<const std::string&> Submitted;

    const std::string& Text() const { return text_; }
    void SetText(std::string text);
    void SetTextSilently(std::string text);
    void SetLabel(PartBelow<Label> label) { label_ = std::move(label), Show(); }
    void SetPlaceholder(PartBelow<Label> label) { placeholder_ = std::move(label), Show(); }
    Label* TextLabel() const { return label_.In(Owner()); }
    Label* Placeholder() const { return placeholder_.In(Owner()); }

    // In characters; 0 for no limit.
    int CharacterLimit() const { return limit_; }
    void SetCharacterLimit(int characters) { limit_ = characters, SetText(text_); }
    bool HasManyLines() const { return hasManyLines_; }
    void SetManyLines(bool many) { hasManyLines_ = many, Show(); }
    // Shows dots, and copies nothing.
    void SetMasked(bool masked) { isMasked_ = masked, Show(); }
    void SetReadOnly(bool readOnly) { isReadOnly_ = readOnly; }
    // Entered by a tap or a key, it has all of its text selected: what is typed takes its place, and Escape brings it
    // back.
    void SetSelectsOnEntry(bool selects) { selectsOnEntry_ = selects; }
    // Whole and Decimal take only what belongs to a number.
    void SetKeyboard(Keyboard keyboard) { keyboard_ = keyboard; }

    // ---- Focus, caret, selection: positions count characters ----
    void Activate();    // takes the focus, the caret behind the text
    void Deactivate();  // ends the editing
    bool IsFocused() const { return isFocused_; }
    int Caret() const { return caret_; }
    int SelectionStart() const { return std::min(caret_, anchor_); }
    int SelectionEnd() const { return std::max(caret_, anchor_); }
    void Select(int from, int to);
    void SelectAll();
    std::string SelectedText() const;

    // The system's clipboard and touch keyboard. Until the platform fills them, texts stay in this process.
    static Hook<std::string()> ReadClipboard;
    static Hook<void(std::string)> WriteClipboard;
    static Hook<void(bool, Keyboard)> ShowKeyboard;

    void Started() override { Show(); }
    void Step() override;
    void ActiveChanged() override;
    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void OnText(std::string_view text) override;
    void OnKey(EditKey key, bool extend, bool byWord) override;
    void OnFocus(bool focused) override;
    void CopyTo(SceneObject& target) const override;

private:
    bool IsForNumbers() const { return keyboard_ == Keyboard::Whole || keyboard_ == Keyboard::Decimal; }
    void Insert(std::string_view text);
    void MoveCaret(int position, bool extend);
    int WordEnd(int from, int step) const;
    bool Accepts(char32_t character, const std::u32string& before, int position) const;
    void Apply(const std::u32string& characters, int caret);
    void Show();
    void KeepCaretInView(Label& label);
    int PositionAt(Vec2 pixels) const;

    std::string text_, entered_;  // the latter when it got the focus
    int limit_ = 0, caret_ = 0, anchor_ = 0;
    bool hasManyLines_ = false, isMasked_ = false, isReadOnly_ = false, isFocused_ = false, selectsOnEntry_ = false;
    Keyboard keyboard_ = Keyboard::Text;
    PartBelow<Label> label_, placeholder_;
    double blinkStart_ = 0;
    bool isCaretSeen_ = false;
    WeakRef<class InputCaret> caretPart_;
};

// The caret and the selection, drawn over the text. Made by the field.
class InputCaret : public Graphic {
public:
    InputCaret() : Graphic(0) { catchesTouches_ = false; }
    void Show(const InputField* field, bool isSeen) { field_ = field, isSeen_ = isSeen, LookChanged(); }

private:
    void Paint(Painter& painter) const override;

    WeakRef<const InputField> field_;
    bool isSeen_ = false;
};

}  // namespace engine
