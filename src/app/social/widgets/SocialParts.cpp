#include "app/social/widgets/SocialParts.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/TextMarkup.h"

namespace app::social {

namespace {

Label* LabelIn(const SceneObject& root, std::string_view name) {
    const auto part = root.Find(name);
    return part ? part->GetBelow<Label>() : nullptr;
}

// Beside an avatar's image: counts what was asked for, of which only the last is shown.
struct AvatarRequests final : Component {
    int count = 0;
};

}  // namespace

void SetText(const SceneObject& root, std::string_view name, std::string text) {
    if (Label* label = LabelIn(root, name)) label->SetText(std::move(text));
}

void SetPlainText(const SceneObject& root, std::string_view name, std::string text) {
    Label* label = LabelIn(root, name);
    if (!label) return;
    label->SetOrder(TextOrder::Natural);
    label->SetText(std::move(text));
}

void OnTap(const SceneObject& root, std::string_view name, std::function<void()> action) {
    Button* button = Part<Button>(root, name);
    if (!button) return;
    button->Clicked.Clear();
    button->Clicked.Subscribe(*button, std::move(action));
}

void ShowAvatar(Image* image, const UserTopInfo& user) {
    if (!image) return;
    auto* requests = image->Owner().GetOrAdd<AvatarRequests>();
    user.LoadAvatar([image = WeakRef(image), requests = WeakRef(requests),
                     own = ++requests->count](Ref<Texture> picture) {
        if (!picture || !image || !requests || requests->count != own) return;
        const float width = float(picture->Width()), height = float(picture->Height()), side = std::min(width, height);
        image->SetSprite(Make<Sprite>(picture, Rect{(width - side) / 2, (height - side) / 2, side, side}));
        image->SetColor({1, 1, 1, 1});
    });
}

std::string ShortName(const UserTopInfo& user, int maxLength) {
    // The backend calls everybody so who has no account.
    const bool isGuest = !user.loggedIn && user.Name() == "Guest";
    const std::string name = isGuest ? I18n::Translate("#Guest") : user.Name();
    return GuiUtils::GetTruncatedTitle(Replaced(Replaced(name, "\r", ""), "\n", " "), maxLength);
}

std::string TitleName(const UserTopInfo& user) { return ShortName(user, Device::IsPortraitPhone() ? 17 : 22); }

std::string BoldName(const UserTopInfo& user) {
    // Among what steers the direction of letters, these four could end the isolation or outlast it.
    std::u32string characters = ToCharacters(ShortName(user));
    std::erase_if(characters, [](char32_t character) { return character >= U'\u2066' && character <= U'\u2069'; });
    std::ranges::replace(characters, U'|', U'\u01C0');  // its likeness: in a translation a bar begins a new line
    const bool mayTurn = std::ranges::any_of(characters, [](char32_t character) { return character >= U'\u0590'; });
    if (mayTurn) characters = U'\u2068' + characters + U'\u2069';
    return "<b>" + Literal(FromCharacters(characters)) + "</b>";
}

}  // namespace app::social
