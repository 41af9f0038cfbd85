/*
 * Opens a project's scene from the building down and gives untitled levels their names. Open()
 * makes the tree first and then runs one update over it. Later, a change in the collection of
 * levels marks the building dirty, and its update marks each level dirty in turn. A title follows
 * from a level's distance to the ground floor and from the user's language and country.
 */
#include "app/editor/scene/BuildingController.h"

#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneUpdates.h"
#include "document/core/I18n.h"
#include "engine/base/Text.h"

namespace app {

Ref<BuildingController> BuildingController::Open(const Project& project) {
    const auto building =
        AbstractController::Create(FactoryOf<BuildingController>(), project.building, nullptr, nullptr);
    SceneUpdates::DomainUpdate();  // for what depends on objects that were made later
    return building.As<BuildingController>();
}

void BuildingController::Build(AbstractController* parent) {
    AbstractController::Build(parent);
    Owner().SetName("Building");
    levels_ = std::make_unique<CollectionController>(Domain<Building>().Levels(), Shown::Level, *this);
    changes_ = levels_->CollectionChanged.Subscribe([this](const CollectionChange&) { SetDirty(); });
}

void BuildingController::DomainUpdate() {
    AbstractController::DomainUpdate();
    for (auto* level : levels_->All()) level->SetDirty();
}

void BuildingController::Dispose() {
    if (IsDisposed()) return;
    // Disposes the level controllers before the base class disposes the building itself.
    levels_ = nullptr;
    AbstractController::Dispose();
}

int BuildingController::GroundIndex() const {
    const auto& levels = Domain<Building>().Levels();
    // Relies on lower levels coming first, as counting stops at the first level that isn't one.
    // Without levels it is 0.
    int ground = 0;
    while (ground < levels.Count() && levels[ground]->IsLowerLevel()) ++ground;
    return ground;
}

std::string BuildingController::GetLevelTitleByIndex(int index) const { return GetLevelTitle(index, GroundIndex()); }

std::string BuildingController::GetLevelTitle(int index, int ground) {
    const std::string language = I18n::LanguageCode(), country = ToLower(I18n::CountryCode());
    // Where people say "ground floor", the first floor is the one above it.
    static constexpr std::string_view kWithGroundFloor[] = {"ar", "da", "de", "es", "fr", "he", "it",
                                                            "nl", "pl", "pt", "ro", "sv", "tr"};
    const bool countsFromZero = I18n::LanguageCodeUI() == "en"
                                    ? language == "en" && country != "us" && country != "ca"
                                    : std::ranges::count(kWithGroundFloor, I18n::LanguageCodeUI()) > 0;
    // With ground 1, index 2 gives 1 where people count from zero, else 2.
    int number = index - ground + (countsFromZero ? 0 : 1);
    const bool hasNoFourth = Contains(language, "zh") || country == "hk" || country == "my" || country == "sg" ||
                             country == "tw" || country == "cn";
    // Numbers above four move up too, so they stay distinct: 4 becomes 5, and 5 becomes 6.
    if (number >= 4 && hasNoFourth) ++number;
    // Index 0 with ground 1 is lower level 1 either way: its number is -1 or 0.
    if (number < 0 || (number == 0 && !countsFromZero)) return I18n::Translate("#LowerLevel", {ToText(ground - index)});
    return I18n::Translate(Concat("#Floor", number));
}

}  // namespace app
