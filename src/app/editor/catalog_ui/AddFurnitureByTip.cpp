/*
 * Offers a suggested item at a point of a floor, ceiling or wall side, and adds what the user
 * picks for it. AddFurnitureByTip works out its caption, icon and position and hides while its
 * place is taken; a click opens the popup with an AddOrReplaceLayoutTipsFurnitureList. That list
 * starts from a placeholder which isn't in the plan, so the first choice adds furniture and later
 * ones replace it. It writes the chosen piece back to the tip as `added`.
 */
#include "app/editor/catalog_ui/AddFurnitureByTip.h"

#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/catalog_ui/ReplaceSimilarPopup.h"
#include "app/editor/furniture/CarrierSearch.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureDimensions.h"
#include "engine/base/Text.h"

namespace app {

namespace {

constexpr float kRaised = .2f;  // metres above the floor: it isn't on a rug or a platform

// One of what an English category holds: "Chest of Drawers", "Basket or Box".
std::string Singular(const std::string& title) {
    std::vector<std::string> words = Split(title, " ");
    for (std::string& word : words) {
        // What follows "of" is the content and stays plural: "Chests of Drawers" becomes "Chest of
        // Drawers".
        if (word == "of") break;
        // The longer endings come before the plain "s", or "Benches" would end as "Benche".
        // "Shelves" gives "Shelf" and "Boxes" gives "Box"; "Niches" is kept from the second rule
        // and loses just its "s".
        if (word == "and") word = "or";
        else if (word.ends_with("lves")) word.replace(word.size() - 3, 3, "f");
        else if ((word.ends_with("ches") && word != "Niches") || word.ends_with("xes")) word.erase(word.size() - 2);
        else if (word.ends_with('s') && !word.ends_with("'s")) word.pop_back();
    }
    return Join(words, " ");
}

}  // namespace

// ---- AddFurnitureByTip ----

AddFurnitureByTip::AddFurnitureByTip(Ref<FurnitureInfo> meant, Ref<BasePlainController> plain, Point position,
                                     float rotation, float offset)
    : item(std::move(meant)),
      plain(std::move(plain)),
      furniturePosition(position),
      furnitureRotation(rotation),
      height(offset > kRaised && CarrierSearch::BelongsOnFurniture(*item) ? offset : 0) {
    const auto found = FurnitureCategoriesStorage::GetCategoryByTags(item->Tags());
    if (!found) return;
    std::string title = found->GetTranslatedTitle();
    // The title goes into the middle of a caption. German keeps its capitals, as nouns are written
    // with them.
    if (I18n::LanguageCodeUI() == "en") title = Singular(title);
    else if (I18n::LanguageCodeUI() != "de") title = ToLower(title);
    caption = I18n::Translate("#AddFurnitureButton", {title});
    // A gray "new/sofa@2x" leads to "new/white/sofa_a@2x"; without a gray one the coloured
    // thumbnail serves.
    icon = found->thumbnailGray.empty()
               ? found->thumbnail
               : Replaced(Replaced(found->thumbnailGray, "new/", "new/white/"), "@2x", "_a@2x");
    if (!icon.empty()) icon = "FurnitureCatalog/Categories/" + icon;
    category = found->name;
}

Vec3 AddFurnitureByTip::Position() const {
    // On a wall the point of such an item is at its foot, so the marker goes up by half its
    // height: for a door 2 high, from 0 to 1. `height` is above 0 just for items that belong on
    // furniture.
    const bool stands = plain.As<WallSideController>() && (item->IsFloorFurniture() || item->IsOpening());
    return plain->ProjectTo3D(Point(Vec2(furniturePosition) + Vec2(0, stands ? item->height / 2 : 0))) + kUp * height;
}

bool AddFurnitureByTip::IsDecoration() const {
    return item->IsDecorationFurniture() ||
           EntityStorage::HasTagsMatch(
               {"Mirror|CeilingLamp|WallSconces|FloorLamp|ReadingFloorLamp|TableLamp|CeilingToys|"
                "Toys|Basket|WallShelve|Primitives"},
               item->Tags());
}

// The tip can outlast its plain, so that is asked first. While one plain is being edited, tips of
// others stay hidden.
bool AddFurnitureByTip::Visible() const {
    if (!plain || plain->IsDisposed() || !plain->IsShown()) return false;
    const BasePlainController* shown = EditingContext::CurrentPlain();
    return DomainCommand::Visible() && (!shown || shown == plain.Get());
}

void AddFurnitureByTip::OnSelectionChanged() { SetVisible(plain && !plain->IsDisposed() && IsPlaceFree()); }

bool AddFurnitureByTip::IsPlaceFree() const {
    const bool isOnWall = bool(plain.As<WallSideController>());
    // The mean of both sides as seen on the plain: width and height on a wall, width and depth
    // elsewhere.
    const auto sizeOnPlane = [&](Vec3 size) { return (size.x + (isOnWall ? size.y : size.z)) / 2; };
    // Carpets and pictures count as .4 whatever their size. A rug of 3 by 2 would otherwise ask
    // for .8 * 2.5 = 2 around it.
    const float own = item->IsCarpet() || item->IsAbstractPicture() ? .4f : sizeOnPlane(item->Size());
    const auto isInTheWay = [&](const Furniture& other) {
        return glm::distance(Vec2(other.Position()), Vec2(furniturePosition)) <
               .8f * std::max(own, sizeOnPlane(FurnitureDimensions::SizeOf(other)));
    };
    // A raised tip needs something under it that can carry the item, and is done once its own
    // piece is in the plain. If that piece is removed, the tip can return.
    if (height > 0 &&
        (plain->Plain().Furniture().Contains(added) || !CarrierSearch::At(*item, *plain, furniturePosition)))
        return false;
    // For a raised tip, what stands on the floor isn't in the way, or the very table that is to
    // carry the item would block it.
    for (const Furniture* other : plain->Plain().Furniture())
        if (isInTheWay(*other) && (height == 0 || other->PlaneOffset() > kRaised)) return false;
    for (const Opening* other : plain->Plain().Openings())
        if (isOnWall && isInTheWay(*other)) return false;
    return true;
}

void AddFurnitureByTip::Click() {
    if (ProjectController::Instance()) ReplaceSimilarPopup::Create(-1, Make<AddOrReplaceLayoutTipsFurnitureList>(this));
}

// ---- AddOrReplaceLayoutTipsFurnitureList ----

AddOrReplaceLayoutTipsFurnitureList::AddOrReplaceLayoutTipsFurnitureList(Ref<AddFurnitureByTip> tip)
    : AddOrReplaceFurnitureList(CreateSearchInfoForSimilarFurniture(*tip->item)), tip_(std::move(tip)) {}

// The placeholder is set after the base class has done its part, so that it is what the list
// starts from.
void AddOrReplaceLayoutTipsFurnitureList::Init() {
    AddOrReplaceFurnitureList::Init();
    furniture = clickedFurniture = placeholder_ = FurnitureAdding::CreateFurniture(tip_->item->DefaultVariation());
}

// While the placeholder stands in, no variation is reported as the present one.
Ref<FurnitureVariationInfo> AddOrReplaceLayoutTipsFurnitureList::Value() {
    return furniture == placeholder_ ? nullptr : AddOrReplaceFurnitureList::Value();
}

// `old` is the placeholder until a piece has been chosen; any other piece is simply replaced.
// Returns null without an open project or if nothing could be added.
Ref<Furniture> AddOrReplaceLayoutTipsFurnitureList::ReplaceFurniture(const Ref<Furniture>& old,
                                                                     const Ref<Furniture>& replacement) {
    ProjectController* session = ProjectController::Instance();
    if (!session) return nullptr;
    // IsPlaceFree looks for this piece to tell whether a raised tip has been used.
    tip_->added = replacement;
    const auto own = tip_->plain.As<WallSideController>();
    WallSideController* side = own ? own.Get() : EditingContext::EditingWallSide();
    if (old != placeholder_) return ProjectHelper::ReplaceFurniture(old, replacement, side);

    // Adding and moving into place make one transaction, so they are undone together. A return
    // before the commit would leave it open.
    session->History().OpenTransaction();
    AbstractRoomController* room = BaseEditorView::ViewRoom();
    const bool isOnCeiling = bool(tip_->plain.As<CeilingController>());
    Point start = tip_->furniturePosition;
    // On the floor the start is counted from the middle of the room: a tip at (5, 3) in a room
    // with its middle at (4, 1) gives (1, 2). Walls and ceilings take the point as it is.
    if (room && !own && !isOnCeiling) start = start - Point(ProjectHelper::MiddleOf(*room));
    const auto added = ProjectHelper::AddFurniture(replacement, room, side, BaseEditorView::ViewLevel(), start,
                                                   bool(own), isOnCeiling);
    // What is free there for the search may be a little further, or on another wall.
    if (auto* shown = AbstractController::For<DraggableFurnitureController>(added.Get())) {
        std::optional<ItemPlacement> place{
            {tip_->plain.Get(), tip_->furniturePosition, added->PlaneOffset(), tip_->furnitureRotation}};
        if (tip_->height > 0) {
            // Looks first on what stands at the point, then anywhere in the room. If neither has a
            // place, the piece stays where it was added.
            const AbstractRoomController& there = *tip_->plain->ParentRoom();
            place = CarrierSearch::Find(*shown, there,
                                        CarrierSearch::At(*tip_->item, *tip_->plain, tip_->furniturePosition));
            if (!place) place = CarrierSearch::Find(*shown, there);
        }
        if (place) shown->PutAt(*place);
    }
    session->History().CommitTransaction();
    if (!added)
        ErrorHelper::LogError("added furniture is null in ReplaceFurniture, type:" + replacement->Info()->UniqueId());
    return added;
}

}  // namespace app
