/*
 * Lets the user edit text that a Label shows. The text is kept as UTF-8, while caret_ and anchor_
 * count characters; the selection lies between the two, in either order. Keys, typed text and
 * touches end in Select, which moves the caret, or in Apply, which also replaces the text. Both
 * call Show, which updates the label and placeholder and scrolls the caret into view. OnFocus
 * starts and ends an edit, Step makes the caret blink, and InputCaret paints it together with the
 * selection.
 */
#include "engine/canvas/InputField.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "engine/base/Frame.h"
#include "engine/base/Text.h"
#include "engine/canvas/Painter.h"

namespace engine {

namespace {

constexpr double kBlink = 0.53;  // seconds
constexpr Color kAccent = Color::Bytes(18, 139, 240);

std::string& OwnClipboard() {
    // Made on first use and never destroyed, so the static hooks below can reach it at any time.
    static auto* text = new std::string();
    return *text;
}

bool IsWordCharacter(char32_t character) {
    // Combining marks count as well, or an accent stored as its own character would split a word.
    return u_isalnum(UChar32(character)) || u_getCombiningClass(UChar32(character)) != 0;
}

// Other programs end copied lines and cells with what a field of one line can't hold. Words stay apart there.
std::string Pasted(std::string text, bool hasManyLines) {
    // Accepts drops control characters, so without this two cells would run together.
    text = Replaced(text, "\t", " ");
    if (hasManyLines) return text;
    while (text.ends_with('\n') || text.ends_with('\r')) text.pop_back();
    // Closing line breaks are gone by now and leave no space behind: "a\tb\n" becomes "a b". In
    // "a\r\nb" the \r stays here and is dropped later by Accepts.
    return Replaced(text, "\n", " ");
}

}  // namespace

// Lets number fields take digits of any script and full-width signs: U+0663 becomes '3', and
// U+FF0D becomes 0x0C + '!' = '-'. Other characters come back unchanged.
char32_t ToAscii(char32_t character) {
    if (const int digit = u_charDigitValue(UChar32(character)); digit >= 0) return char32_t(U'0' + digit);
    if (character >= U'\uff01' && character <= U'\uff5e') return character - U'\uff01' + U'!';
    switch (character) {
        case U'\u3002':
        case U'\u066b': return U'.';
        case U'\u3000': return U' ';
        case U'\u2018':
        case U'\u2019':
        case U'\u2032': return U'\'';
        case U'\u201c':
        case U'\u201d':
        case U'\u2033': return U'"';
        default: return character;
    }
}

Hook<std::string()> InputField::ReadClipboard("InputField::ReadClipboard", [] { return OwnClipboard(); });
Hook<void(std::string)> InputField::WriteClipboard("InputField::WriteClipboard",
                                                   [](std::string text) { OwnClipboard() = std::move(text); });
Hook<void(bool, Keyboard)> InputField::ShowKeyboard("InputField::ShowKeyboard");

// ---- Text ----

void InputField::SetText(std::string text) {
    // Compared after cleaning: with a limit of 3 and the text "abc", setting "abcd" changes
    // nothing and raises nothing.
    const std::string before = text_;
    SetTextSilently(std::move(text));
    if (text_ != before) Changed.Raise(text_);
}

// Applies the line and length rules but not Accepts, so a number field takes any text from the
// program. The limit counts characters, not bytes.
void InputField::SetTextSilently(std::string text) {
    std::u32string characters = ToCharacters(text);
    if (!hasManyLines_) std::ranges::replace(characters, U'\n', U' ');
    if (limit_ > 0 && int(characters.size()) > limit_) characters.resize(size_t(limit_));
    text_ = FromCharacters(characters);
    // Shorter text may end before the old caret or anchor, and later edits use both as indices.
    caret_ = std::min(caret_, int(characters.size())), anchor_ = std::min(anchor_, int(characters.size()));
    Show();
}

// The caret has to be set before Show, which scrolls to it. Changed comes last, so that a listener
// finds the field complete and may set the text again.
void InputField::Apply(const std::u32string& characters, int caret) {
    caret_ = anchor_ = caret;
    blinkStart_ = Frame::Now();
    std::string text = FromCharacters(characters);
    const bool isNew = text != text_;
    text_ = std::move(text);
    Show();
    if (isNew) Changed.Raise(text_);
}

// `before` is the text without the selection, and `position` is where the character would go. A
// minus sign fits only at the very start and once; a decimal field takes one separator, either a
// point or a comma.
bool InputField::Accepts(char32_t character, const std::u32string& before, int position) const {
    if (character == U'\n') return hasManyLines_;
    if (character < 0x20 || character == 0x7f) return false;
    if (!IsForNumbers()) return true;
    if (character >= U'0' && character <= U'9') return true;
    if (character == U'-') return position == 0 && before.find(U'-') == before.npos;
    return keyboard_ == Keyboard::Decimal && (character == U'.' || character == U',') &&
           before.find_first_of(U".,") == before.npos;
}

void InputField::Insert(std::string_view text) {
    if (isReadOnly_ || !TakesInput()) return;
    std::u32string characters = ToCharacters(text_);
    // The selection goes first, so its characters make room under the limit.
    characters.erase(size_t(SelectionStart()), size_t(SelectionEnd() - SelectionStart()));
    int caret = SelectionStart();
    for (char32_t character : ToCharacters(text)) {
        if (limit_ > 0 && int(characters.size()) >= limit_) break;
        if (IsForNumbers()) character = ToAscii(character);
        // Each character is checked against what has been inserted so far: "--5" in an empty
        // number field gives "-5", as the second sign is no longer at position 0.
        if (Accepts(character, characters, caret)) characters.insert(characters.begin() + caret++, character);
    }
    Apply(characters, caret);
}

// ---- Caret ----

std::string InputField::SelectedText() const {
    return Characters(text_, SelectionStart(), SelectionEnd() - SelectionStart());
}

// `from` becomes the fixed end and `to` the caret, so `from` may be the larger. Positions outside
// the text are moved to its ends.
void InputField::Select(int from, int to) {
    const int count = CharacterCount(text_);
    anchor_ = std::clamp(from, 0, count), caret_ = std::clamp(to, 0, count);
    blinkStart_ = Frame::Now();
    Show();
}

void InputField::SelectAll() { Select(0, CharacterCount(text_)); }

void InputField::MoveCaret(int position, bool extend) { Select(extend ? anchor_ : position, position); }

// `step` is 1 or -1. Positions lie between characters, so going back looks at the one before.
// First what is between words is skipped, then the word: in "ab, cd" 2 leads forward to 6, and 4
// leads back to 0.
int InputField::WordEnd(int from, int step) const {
    const std::u32string characters = ToCharacters(text_);
    const auto at = [&](int position) { return characters[size_t(step > 0 ? position : position - 1)]; };
    const auto isInside = [&](int position) { return step > 0 ? position < int(characters.size()) : position > 0; };
    while (isInside(from) && !IsWordCharacter(at(from))) from += step;
    while (isInside(from) && IsWordCharacter(at(from))) from += step;
    return from;
}

int InputField::PositionAt(Vec2 pixels) const {
    const Label* label = TextLabel();
    if (!label || text_.empty()) return 0;
    const Vec2 point = label->Area().FromScreen(pixels) - label->Origin();
    // The canvas counts y upwards and the layout downwards.
    return label->Laid().PositionAt({point.x, -point.y});
}

void InputField::OnKey(EditKey key, bool extend, bool byWord) {
    const int count = CharacterCount(text_);
    const Label* label = TextLabel();
    // Null without a label or text; the cases below then do without lines.
    const TextLayout* laid = label && !text_.empty() ? &label->Laid() : nullptr;
    const auto step = [&](int direction) {
        return byWord ? WordEnd(caret_, direction) : std::clamp(caret_ + direction, 0, count);
    };
    const auto remove = [&](int from, int to) {
        if (isReadOnly_ || !TakesInput()) return;
        // A selection takes the place of the given range. Cut relies on this when it passes an
        // empty one.
        if (SelectionStart() != SelectionEnd()) from = SelectionStart(), to = SelectionEnd();
        std::u32string characters = ToCharacters(text_);
        characters.erase(size_t(from), size_t(to - from));
        Apply(characters, from);
    };
    switch (key) {
        case EditKey::Left:
        case EditKey::Right: {
            // In a line that runs from right to left, left is forward.
            const bool isRtl =
                laid && laid->LineCount() > 0 && laid->Lines()[size_t(laid->LineOf(caret_))].isRightToLeft;
            const int direction = (key == EditKey::Right) != isRtl ? 1 : -1;
            // A plain arrow key only closes a selection, at the side it points to; by word or when
            // extending, the caret moves on from where it is.
            if (!extend && caret_ != anchor_ && !byWord)
                MoveCaret(direction > 0 ? SelectionEnd() : SelectionStart(), false);
            else MoveCaret(step(direction), extend);
            break;
        }
        case EditKey::Up:
        case EditKey::Down: {
            if (!laid) break;
            const auto& line = laid->Lines()[size_t(laid->LineOf(caret_))];
            // Aims at the middle of the next line, if that is equally high: for a line at 40 with
            // height 20, up gives 30 and down gives 70. Beyond the first or last line the caret
            // goes to the start or end of the text.
            const float y = line.top + line.height * (key == EditKey::Up ? -0.5f : 1.5f);
            const bool isBeyond = y < 0 || y > laid->Size().y;
            MoveCaret(isBeyond ? (y < 0 ? 0 : count) : laid->PositionAt({laid->CaretAt(caret_).x, y}), extend);
            break;
        }
        case EditKey::Home:
        case EditKey::End: {
            const bool isHome = key == EditKey::Home;
            // By word, or without a layout, Home and End mean the whole text instead of the line.
            const auto* line = laid && !byWord ? &laid->Lines()[size_t(laid->LineOf(caret_))] : nullptr;
            MoveCaret(line ? (isHome ? line->start : line->end) : isHome ? 0 : count, extend);
            break;
        }
        case EditKey::Backspace: remove(step(-1), caret_); break;
        case EditKey::Delete: remove(caret_, step(1)); break;
        case EditKey::Enter:
            if (hasManyLines_) return Insert("\n");
            // Raised while the field still has the focus, so Submitted comes before EditEnded.
            Submitted.Raise(text_);
            Deactivate();
            break;
        case EditKey::Escape:
            // Must come before Deactivate, so that EditEnded reports the restored text.
            if (selectsOnEntry_) SetText(entered_);
            [[fallthrough]];
        case EditKey::Tab: Deactivate(); break;
        case EditKey::SelectAll: SelectAll(); break;
        case EditKey::Copy:
        case EditKey::Cut:
            // Masked text never reaches the clipboard. In a read-only field Cut acts as Copy,
            // since `remove` refuses.
            if (isMasked_ || caret_ == anchor_) break;
            WriteClipboard(SelectedText());
            if (key == EditKey::Cut) remove(caret_, caret_);
            break;
        case EditKey::Paste: Insert(Pasted(MakeValidUtf8(ReadClipboard()), hasManyLines_)); break;
    }
}

void InputField::OnText(std::string_view text) { Insert(text); }

// ---- Focus ----

void InputField::Activate() {
    if (!TakesInput()) return;
    caret_ = anchor_ = CharacterCount(text_);
    EventSystem::SetFocused(&Owner());
}

void InputField::Deactivate() {
    // Without the check this would take the focus from another object.
    if (isFocused_) EventSystem::SetFocused(nullptr);
}

void InputField::OnFocus(bool focused) {
    // A repeated call must not overwrite entered_ or raise EditEnded twice.
    if (isFocused_ == focused) return;
    isFocused_ = focused;
    if (focused) entered_ = text_;
    blinkStart_ = Frame::Now();
    if (!isReadOnly_) ShowKeyboard(focused, keyboard_);
    // The selection ends with the focus, but the caret keeps its place.
    if (!focused) anchor_ = caret_;
    else if (selectsOnEntry_) SelectAll();
    Show();
    if (!focused) EditEnded.Raise(text_);
}

void InputField::ActiveChanged() {
    if (!IsActive()) Deactivate();
    Control::ActiveChanged();
}

// With the focus, drags select text, so the field claims them for itself.
bool InputField::Handles(PointerAction action) const {
    // Before it has the focus, a drag may scroll what it stands in.
    if (action == PointerAction::Drag || action == PointerAction::BeginDrag) return isFocused_;
    return action == PointerAction::Click || Control::Handles(action);
}

void InputField::OnPointer(PointerAction action, PointerEvent& event) {
    Control::OnPointer(action, event);
    if (!TakesInput()) return;
    if (action == PointerAction::Down && isFocused_) MoveCaret(PositionAt(event.position), false);
    if (action == PointerAction::Drag) MoveCaret(PositionAt(event.position), true);
    if (action != PointerAction::Click) return;
    if (!isFocused_) {
        // Focus comes first: where entry selects everything, that selection stays, otherwise the
        // caret goes to the touched place.
        EventSystem::SetFocused(&Owner());
        if (!selectsOnEntry_) MoveCaret(PositionAt(event.position), false);
    }
    // One step further before looking back, so that a caret at a word's start finds this word. In
    // "ab cd" with the caret at 3, going back from 4 gives 3 and forward gives 5; going back from
    // 3 would give 0.
    if (event.clicks == 2) Select(WordEnd(std::min(caret_ + 1, CharacterCount(text_)), -1), WordEnd(caret_, 1));
    if (event.clicks == 3) SelectAll();
}

// ---- Look ----

void InputField::Show() {
    Label* label = TextLabel();
    if (label) {
        std::string shown = text_;
        if (isMasked_) {
            shown.clear();
            // One dot for each character, so positions in the label's layout are also positions in
            // text_.
            for (int i = CharacterCount(text_); i > 0; i--) shown += "\u2022";
        }
        label->SetOrder(TextOrder::Natural);
        label->SetWraps(hasManyLines_);
        label->SetText(std::move(shown));
    }
    if (Label* placeholder = Placeholder()) placeholder->Owner().SetActive(text_.empty());
    // The caret part is made at the first focus. Once it exists, it must also hear that the focus
    // has gone.
    if (!label || (!isFocused_ && !caretPart_)) return;
    if (!caretPart_) {
        Rectangle* area = Rectangle::Create("Caret", &label->Owner());
        area->Fill();
        caretPart_ = area->Owner().Add<InputCaret>();
    }
    isCaretSeen_ = isFocused_;
    caretPart_->Show(this, isCaretSeen_);
    KeepCaretInView(*label);
}

void InputField::KeepCaretInView(Label& label) {
    // The text may just have changed, and the measures below need the new layout.
    Layout::Now();
    const Rectangle* view = label.Area().Parent();
    if (!view || hasManyLines_ || text_.empty()) {
        if (view && !hasManyLines_) label.Area().SetAnchoredPosition({0, label.Area().AnchoredPosition().y});
        return;
    }
    const Vec2 foot = label.Origin() + Vec2(label.Laid().CaretAt(caret_).x, 0);
    const Rect window = view->LocalRect();
    const float x = label.Area().PointIn(*view, foot).x, room = 2;
    float shift = 0;
    // With a window from 0 to 200 and the caret at 230, the text moves by 200 - 2 - 230 = -32. The
    // left edge is checked afterwards and wins in a very narrow window.
    if (x > window.Right() - room) shift = window.Right() - room - x;
    if (x < window.x) shift = window.x - x;
    // Text that fits goes back to its place, even if it was scrolled while longer.
    if (label.Laid().Size().x <= window.width) shift = -label.Area().AnchoredPosition().x;
    if (shift != 0) label.Area().SetAnchoredPosition(label.Area().AnchoredPosition() + Vec2(shift, 0));
}

void InputField::Step() {
    if (!isFocused_ || !caretPart_) return;
    if (Label* label = TextLabel()) KeepCaretInView(*label);  // the field may have another size
    // Seen for the first half of each 1.06 seconds. Edits and caret moves reset blinkStart_, so
    // the caret shows at once: after 0.6 seconds it is hidden, after 1.2 seen again.
    const bool isSeen = std::fmod(Frame::Now() - blinkStart_, 2 * kBlink) < kBlink;
    if (isSeen != isCaretSeen_) caretPart_->Show(this, isCaretSeen_ = isSeen);
}

void InputField::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<InputField>();
    CopySettings(*copy);
    // Focus, selection and the caret part stay with the original; Show makes a caret part when the
    // copy is first focused.
    copy->text_ = text_, copy->limit_ = limit_, copy->hasManyLines_ = hasManyLines_, copy->isMasked_ = isMasked_;
    copy->isReadOnly_ = isReadOnly_, copy->keyboard_ = keyboard_, copy->label_ = label_.Unbound(),
    copy->placeholder_ = placeholder_.Unbound();
}

void InputCaret::Paint(Painter& painter) const {
    const InputField* field = field_.Get();
    const Label* label = field ? field->TextLabel() : nullptr;
    if (!label || !field->IsFocused()) return;
    const Vec2 origin = label->Origin();
    const TextLayout& laid = label->Laid();
    // A piece is measured downwards from the top, while Fill wants the lower edge, hence the
    // height is taken off too: with the origin at 0, a piece at 20 with height 20 starts at -40.
    for (const Rect& piece : laid.Between(field->SelectionStart(), field->SelectionEnd()))
        painter.Fill({origin.x + piece.x, origin.y - piece.y - piece.height, piece.width, piece.height}, {},
                     kAccent.WithAlpha(0.22f));
    // Blinking hides only the bar; the selection above stays.
    if (!isSeen_) return;
    const Vec2 foot = laid.CaretAt(field->Caret());
    // Close to kAscent + kDescent of Fonts. At font size 20 this is 24.2, and the bar is 22.2
    // high, with 1 left free at each end.
    const float height = label->FontSize() * 1.21f;
    painter.Fill({origin.x + foot.x - 0.75f, origin.y - foot.y + 1, 1.5f, height - 2}, {}, kAccent);
}

}  // namespace engine
