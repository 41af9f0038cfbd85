/*
 * Shows a random praise with its emoji and, for furniture, a second line that gives a reason. The
 * flags for recommended and popular have to be set before ShowPraise, which clears them at its
 * end.
 */
#include "app/onboarding/flow/SuggestPraiseController.h"

#include "app/state/EditorHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/I18n.h"
#include "engine/base/Clock.h"

namespace app {

namespace {

constexpr struct {
    const char *text, *emoji;
} kFirstParts[] = {{"#GreatChoice", "emoji_thumbs_up@2x.png"},
                   {"#LooksGreat", "emoji_ok@2x.png"},
                   {"#ILikeThisColor", "emoji_love@2x.png"},
                   {"#SameChoice", "emoji_stars@2x.png"}};

// A key, or empty.
const char* SecondPart() {
    // Recommended goes before popular when a tile is both.
    if (SuggestPraiseController::isRecommended) return "#SameTaste";
    if (SuggestPraiseController::isPopular) return Random::Next(2) ? "#OtherAlsoChooseIt" : "#OneOfMostPopular";
    const Ref<Project> project = EditorHelper::OpenProject();
    const bool isTraditional = project && std::ranges::count(project->styles, RoomStyles::Traditional) > 0;
    // Zero gives stylish, one gives modern, two gives no second line. In a traditional project one
    // gives none either.
    const int pick = Random::Next(3);
    return pick == 0 ? "#LooksStylish" : pick == 1 && !isTraditional ? "#LooksModern" : "";
}

}  // namespace

void SuggestPraiseController::ShowPraise(bool fromFurniture) {
    // Minus one equals no pick, so the first praise is taken as drawn.
    static int before = -1;
    const int count = int(std::size(kFirstParts)), pick = Random::Next(count);
    // Never the same praise twice running: if 3 is drawn after 3, (3 + 1) % 4 gives 0.
    before = pick == before ? (pick + 1) % count : pick;
    NotificationBoxEmoji::Show(I18n::Translate(kFirstParts[before].text),
                               fromFurniture ? I18n::Translate(SecondPart()) : "", kFirstParts[before].emoji);
    ClearFlags();
}

}  // namespace app
