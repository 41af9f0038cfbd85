#include "app/gallery/filters/RoomStylesList.h"

#include "app/editor/session/ProjectController.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/shell/App.h"
#include "app/shell/Screens.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"

namespace app {

namespace {

bool IsOnlineProjectsView() { return AppHooks::CurrentViewName() == "OnlineProjectsView"; }

// None outside the editor.
Project* EditedProject() {
    const auto* session = ProjectController::Instance();
    return Screens::IsShown(Screens::Editor) && session ? session->project.Get() : nullptr;
}

const std::vector<RoomStyles>& ChosenStyles() {
    const Project* project = EditedProject();
    return project ? project->styles : RoomBuilderState::Current().Filter().Styles();
}

bool IsChosen(const std::string& name) {
    return std::ranges::any_of(ChosenStyles(), [&](RoomStyles style) { return NameOf(style) == name; });
}

std::vector<OnboardingSlideGalleryItemData> GetItems(const std::string& roomType) {
    const std::string shown = roomType == RoomTypes::Bedroom || roomType == RoomTypes::Livingroom ? roomType : "all";
    std::vector<OnboardingSlideGalleryItemData> items;
    for (const RoomStyles style : {RoomStyles::Contemporary, RoomStyles::Other, RoomStyles::Traditional})
        items.push_back({.id = NameOf(style),
                         .iconPath = "Assets/Resources/DesignStyles/" + NameOf(style) + "-" + shown + ".jpg.bytes",
                         .text = "#" + NameOf(style) + "StyleName",
                         .textUpperCase = !IsOnlineProjectsView() && !EditedProject()});
    return items;
}

}  // namespace

RoomStylesList::RoomStylesList(const std::string& roomType)
    : OnboardingTypesList(GetItems(roomType), false, nullptr, roomType, Device::IsLandscapePhone() ? 10 : 20) {}

void RoomStylesList::Init() {
    OnboardingTypesList::Init();
    UpdateCheckmarks();
}

bool RoomStylesList::IsAvailableType(std::string_view roomType) {
    constexpr std::string_view types[] = {RoomTypes::AnyRoom,    RoomTypes::Kitchen,     RoomTypes::Bedroom,
                                          RoomTypes::Livingroom, RoomTypes::BabyAndKids, RoomTypes::HomeOffice,
                                          RoomTypes::Bathroom,   RoomTypes::Hall,        RoomTypes::Dining};
    return std::ranges::count(types, roomType) > 0;
}

// ---- Choosing ----

void RoomStylesList::UpdateCheckmarks() {
    for (const auto& item : Items()) {
        item->SetSelected(IsChosen(item->id));
        item.As<OnboardingRoomTypeGalleryItem>()->UpdateCheckmark(item->IsSelected());
    }
}

void RoomStylesList::OnSelectionChanged() {
    const Ref<GalleryItem> item = SelectedItem();
    // Among the filters a second tap takes the choice back; elsewhere it's a "yes".
    const bool isWanted = item && !(IsOnlineProjectsView() && IsChosen(item->id));
    const auto styles = isWanted ? SplitStyles(item->id) : std::vector<RoomStyles>();
    if (Project* project = EditedProject()) project->styles = styles;
    else RoomBuilderState::Current().Filter().SetStyles(styles);
    AppAnalytics::LogEvent(item ? item->id : "Skip", "RoomStyleIcon");
    UpdateCheckmarks();
    if (!IsOnlineProjectsView()) Dialog::HideAllPopups();
}

// ---- Arrangement ----

bool RoomStylesList::IsOneColGallery() {
    if (IsOnlineProjectsView() || EditedProject()) return false;
    return Device::IsPortraitPhone() || (Device::IsPortrait() && Device::IsWideAspectRatio());
}

// Among the filters the tiles keep their proportions, and the section is as high as they are.
float RoomStylesList::FitColumns() const { return IsOnlineProjectsView() ? 0 : IsOneColGallery() ? 3 : 1; }

void RoomStylesList::UpdatePaddings(int startPadding) {
    OnboardingTypesList::UpdatePaddings(startPadding);
    if (IsOnlineProjectsView()) SetStartPadding(4);
}

int RoomStylesList::RowsPadding() const { return IsOnlineProjectsView() ? 3 : Device::IsPortraitPhone() ? 20 : 0; }
int RoomStylesList::CellMargin() const { return Device::IsPortraitPhone() || IsOnlineProjectsView() ? 10 : 20; }

int RoomStylesList::EndPadding() const {
    if (IsOnlineProjectsView()) return 10;
    return EditedProject() ? 0 : StartPadding() + int(std::nearbyint(Device::DpiScale() * Device::BottomOffset())) + 50;
}

std::vector<std::vector<int>> RoomStylesList::RowsPattern() const {
    if (IsOneColGallery()) return {{1}};
    return {{1}, {2}, {3}};
}

}  // namespace app
