/*
 * Builds the list of notifications: sorts them by date, puts each under the first heading that
 * fits, and turns them into rows. The grouping is done once, in Init, from the list's own copy, so
 * later arrivals don't appear in it. A row fills its cell in Load and gets its picture later
 * through a callback. A tap on a row arrives as a change of selection and ends in Click, while
 * taps on the photo and the avatars have handlers of their own.
 */
#include "app/social/notifications/NotificationList.h"

#include <algorithm>

#include "app/gallery/screens/GalleryNavigation.h"
#include "app/social/notifications/NotificationTypes.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/gallery/TitleGalleryItem.h"
#include "document/core/DateTimeHelper.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Layout.h"

namespace app {

using namespace document;
using namespace social;

namespace {

// In the order of the tests in BlockOf, whose result is an index into this. A new heading needs a
// test at the same place.
constexpr const char* kBlocks[] = {"#NewNotifications", "#Today", "#Yesterday", "#ThisWeek", "#ThisMonth", "#Earlier"};
constexpr Color kUnread = Color::Bytes(237, 237, 239);

// An index of kBlocks; none for a month that is still to come.
std::optional<size_t> BlockOf(const Notification& notification, int64_t now) {
    // Both are cut to whole days before subtracting, so the calendar day counts and not the hours
    // between: 23:50 seen at 00:10 gives 1, though only twenty minutes have passed.
    const int64_t daysAgo = now / Clock::kTicksPerDay - notification.date / Clock::kTicksPerDay;
    const DateParts today = Clock::Split(now), then = Clock::Split(notification.date);
    // The first test that passes wins, so a new one from today stands under the new ones only. The
    // last test needs the year: for 28 December seen on 10 January, 12 < 1 fails, but the smaller
    // year puts it among the earlier ones.
    const bool tests[] = {notification.isNew,
                          daysAgo == 0,
                          daysAgo == 1,
                          DateTimeHelper::GetWeekOfYear(notification.date) == DateTimeHelper::GetWeekOfYear(now),
                          then.month == today.month,
                          then.month < today.month || then.year < today.year};
    const auto* passed = std::ranges::find(tests, true);
    return passed == std::end(tests) ? std::nullopt : std::optional(size_t(passed - tests));
}

void ShowPicture(const SceneObject& cell, const Ref<Texture>& picture) {
    // Without a picture the cell stays as it is, and its "Photo" part isn't switched on.
    if (!picture || picture->IsEmpty()) return;
    ShowPart(cell, "Photo", true);
    Part<Image>(cell, "Icon")->SetSprite(Make<Sprite>(picture));
    // Divided as floats: 400 by 300 gives 1.33, where whole numbers would give 1.
    Part<AspectFitter>(cell, "Icon")->SetRatio(float(picture->Width()) / float(picture->Height()));
}

}  // namespace

// ---- A row ----

void NotificationGalleryItem::Load(Rectangle* itemTemplate) {
    SheetRow::Load(itemTemplate);
    if (!itemTemplate) return;
    SceneObject& cell = itemTemplate->Owner();
    // The picture may come when the cell is already gone, hence the weak reference. The row itself
    // isn't captured.
    notification_->LoadThumbnail([cell = WeakRef(&cell)](const std::string& bytes, const Ref<Texture>& texture) {
        // A texture is taken as it is, and bytes are decoded only without one. With neither, the
        // null texture goes on and ShowPicture ignores it.
        if (cell) ShowPicture(*cell, texture || bytes.empty() ? texture : TextureUtils::LoadFromBytes(bytes));
    });
    OnTap(cell, "Photo", [this] { NavigateProject(); });
    UpdateAvatars(cell);
    auto* text = Part<Label>(cell, "Text");
    text->SetMarkup(notification_->Text());
    text->SetWeight(notification_->unread ? FontWeight::Semibold : FontWeight::Regular);
    UpdateColor();
}

void NotificationGalleryItem::UpdateAvatars(const SceneObject& cell) const {
    const auto show = [&](const char* part, const Ref<UserTopInfo>& user) {
        ShowAvatar(Part<Image>(*cell.Find(part), "Avatar"), *user);
        // The handler outlives this call, so it holds the notification and the user by value
        // rather than the references of `show`.
        OnTap(cell, part, [notification = notification_, user] { notification->NavigateToSender(user); });
    };
    const auto* combined = dynamic_cast<const ICombinedNotification*>(notification_.Get());
    // Above one, so that authors[0] and authors[1] exist. Of three or more authors only these two
    // get an avatar.
    const bool isOfSeveral = combined && combined->authors.size() > 1;
    ShowPart(cell, "OneMode", !isOfSeveral);
    ShowPart(cell, "MultipleMode", isOfSeveral);
    if (isOfSeveral) show("FirstAvatar", combined->authors[0]), show("SecondAvatar", combined->authors[1]);
    else show("OneMode", notification_->Sender());
}

void NotificationGalleryItem::UpdateColor() const {
    // A row has no template while it isn't loaded; Load sets the colour when it gets one.
    if (ItemTemplate())
        ItemTemplate()->Owner().Get<Image>()->SetColor(notification_->unread ? kUnread : Colors::kClear);
}

void NotificationGalleryItem::Click() {
    // Opening a notification may close the list and let go of this row. The reference keeps it
    // alive for UpdateColor.
    const Ref<NotificationGalleryItem> self = this;
    notification_->DoClick();
    UpdateColor();
}

void NotificationGalleryItem::NavigateProject() const {
    // Null for a notification that isn't about a project, such as a new follower; the tap then
    // does nothing.
    if (const auto about = notification_.As<ProjectBaseNotification>(); about && about->project)
        NavigatePhoto(about->project->remoteId, false);
}

// ---- The list ----

void NotificationList::Init() {
    ListCommand::Init();
    SetRowsPattern({{1}});
    forceSelectionChanged = true;
    SelectionChanged.Subscribe(*this, [this] {
        // Headings are items of the same list, but of another type, so choosing one does nothing.
        if (const auto row = SelectedItem().As<NotificationGalleryItem>()) row->Click();
    });

    // Newest first. Being stable, the sort leaves equal dates in the order of the store, where the
    // last to come is first.
    std::ranges::stable_sort(notifications_, std::greater(), [](const auto& each) { return each->date; });
    // Taken once, so that all rows are judged by the same moment even around midnight.
    const int64_t now = Clock::LocalNow();
    ItemList blocks[std::size(kBlocks)], rows;
    for (const auto& notification : notifications_)
        if (const auto block = BlockOf(*notification, now))
            blocks[*block].push_back(Make<NotificationGalleryItem>(notification));
    for (size_t i = 0; i < std::size(kBlocks); i++) {
        // Empty blocks get no heading. The flag is false for the first heading only. With two from
        // today and one earlier, the rows are a heading with false, two items, a heading with
        // true, and one item.
        if (!blocks[i].empty()) rows.push_back(Make<TitleGalleryItem>(kBlocks[i], !rows.empty()));
        rows.insert(rows.end(), blocks[i].begin(), blocks[i].end());
    }
    SetItems(std::move(rows));
}

}  // namespace app
