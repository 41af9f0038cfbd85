/*
 * Lists the properties of the selected item in blocks and lets the user change them. Init builds
 * the rows first, then subscribes to changes and fills in the values. Step runs late in each
 * frame: it ends a finished turn, finds the item's controller again if it was replaced, listens to
 * new distance markers, and closes the sheet when the item is no longer selected. The sliders work
 * through Turn, which opens a turn on its first call, and EndTurning, which completes it; both
 * share turning_ and controller_.
 */
#include "app/editor/catalog_ui/FurnitureInfoPopup.h"

#include <algorithm>

#include "app/editor/catalog_ui/AddCurtains.h"
#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/catalog_ui/FurniturePropertyLists.h"
#include "app/editor/catalog_ui/SheetCommands.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/MarkerControllers.h"
#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/finishes/StreetViewPopup.h"
#include "app/editor/furniture/CeilingFurnitureController.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/editor/furniture/WallFurnitureController.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/furniture_edit/ItemCommands.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/furniture_edit/markers/DistanceMarkers.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/state/EditorHelper.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/PopupsManager.h"
#include "app/ui/widgets/RotationSliderController.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/FurnitureFacts.h"
#include "engine/base/Numbers.h"

namespace app {

namespace {

// Unless something else has opened meanwhile.
void ComeBack() {
    if (!PopupsManager::IsAnyActive()) FurnitureInfoPopup::Create();
}

}  // namespace

void FurnitureInfoPopup::Create() {
    // Another kind of controller, or none, gives a null cast, and no sheet opens.
    auto* controller = dynamic_cast<DraggableFurnitureController*>(ActiveController());
    if (controller && controller->Info()) Make<FurnitureInfoPopup>(*controller);
}

// The item is kept beside its controller, because controllers may be replaced while the sheet is
// open and the item is the key to finding the current one.
FurnitureInfoPopup::FurnitureInfoPopup(DraggableFurnitureController& controller)
    : controller_(&controller), furniture_(&controller.Item()) {}

FurnitureInfoPopup::~FurnitureInfoPopup() = default;

void FurnitureInfoPopup::Init() {
    PropertiesSheet::Init();
    AppHooks::HideContextToolbar();
    const std::string category = FurnitureFacts::GetCategoryCaption(*controller_->Info());
    InitTitle(category.empty() ? I18n::Translate("#Properties")
                               : I18n::Concat({"#Properties", ":", " ", Caption::Key(category)}));
    InitSettingBlock();
    InitLocationBlock();
    InitDimensionsBlock();
    InitInfoBlock();
    InitOtherBlock();

    furniture_->PropertyChanged.Subscribe(*Instance(),
                                          [this](DomainObject&, const PropertyChange&) { UpdateIconData(); });
    Frame::On(Frame::Phase::Late).Subscribe(*Instance(), [this] { Step(); });
    // Both updates write into rows that the blocks above have made, so they cannot come earlier.
    UpdateAllData();
    UpdateIconData();
    Show();
}

void FurnitureInfoPopup::Step() {
    // No event tells that a turn is over; it is taken as over once no finger is down and nothing
    // has the focus.
    if (GestureSystem::TouchCount() == 0 && !EventSystem::Focused()) EndTurning();
    // Has to come before the distances and the check for selection, which would otherwise judge by
    // a disposed controller.
    if (!controller_ || controller_->IsDisposed())
        controller_ = AbstractController::For<DraggableFurnitureController>(furniture_.Get());
    ListenToDistances();
    // Asking IsClosing first keeps Dispose from being called again in every frame while the sheet
    // closes.
    if (!IsClosing() && (!controller_ || controller_->IsDisposed() || !controller_->IsSelected())) Dispose();
}

void FurnitureInfoPopup::DestroyPopup() {
    // A turn may still be open when the sheet goes; it is completed while the controller can still
    // be looked up.
    EndTurning();
    if (flip_) std::exchange(flip_, nullptr)->Dispose();
    if (planeOffset_) std::exchange(planeOffset_, nullptr)->Dispose();
    PropertiesSheet::DestroyPopup();
}

// ---- The blocks ----

void FurnitureInfoPopup::InitSettingBlock() {
    SceneObject& block = InitBlock("#Properties");
    const auto colors = Make<FurnitureColors>();
    colorRow_ = &InitToolbar(
        block, "Color", [colors] { colors->Click(); }, true);
    colorRow_->SetActive(colors->Visible());
    // What a row does captures the item and not the sheet, which may have closed by then. When the
    // finishes close, ComeBack opens the properties again.
    const auto paint = [this](const FurnitureMaterialCategory& part) {
        const ReplaceColorOptions options{.category = part, .isShowBackCommand = false, .onClose = ComeBack};
        return [options, item = furniture_] { ShowFinishes(item, options); };
    };
    // An item with a single part needs no rows of its own for it; the colour row above is enough.
    if (const auto parts = FurnitureMaterialHelper::GetMaterialCategories(*furniture_, controller_.Get());
        parts.size() > 1 && colors->Visible())
        for (const FurnitureMaterialCategory& part : parts)
            UpdateFinish(InitToolbar(block, part.title, paint(part), true),
                         FurnitureMaterialHelper::GetMaterial(*furniture_, &part, false, false));

    flip_ = Make<FurnitureDirectionList>(nullptr, furniture_);
    flipRow_ = &InitToolbar(block, I18n::Concat({flip_->Caption(), " ", "(", "Flip", ")"}), [this] { flip_->Click(); });
    flipRow_->SetActive(flip_->Visible());

    const auto curtains = Make<AddCurtains>();
    AddButton(block, curtains, "Curtains");
    AddButton(block, Make<ReplaceStreetView>(), "#SelectView");
    block.SetActive(colorRow_->IsActive() || flip_->Visible() || curtains->Visible());
}

void FurnitureInfoPopup::InitLocationBlock() {
    const bool isOpening = controller_->Info()->IsOpening();
    const bool hasDistances = Distance(0) || Distance(1) || Distance(2) || Distance(3);
    // Leaves before InitBlock, so that an opening with nothing to set gets no empty block.
    if (isOpening && !controller_->IsRotatable() && !hasDistances) return;
    SceneObject& block = InitBlock("#Location");
    if (!isOpening) {
        planeOffset_ = Make<ChangeDimension>(IChangeLengthController::PlaneOffset, true, PlaneOffsetTitle());
        offsetRow_ = &InitToolbar(block, PlaneOffsetTitle(), [this] {
            // The keypad may call this after the sheet has gone, hence the weak reference and the
            // check of the instance.
            const auto update = [self = WeakRef(this)] {
                if (self && self->Instance()) self->UpdateAllData();
            };
            OpenNumericKeypadPopup({planeOffset_}, PlaneOffsetTitle(), update, false);
        });
    }
    static constexpr const char* kTitles[] = {"Top", "Right", "Bottom", "Left"};
    // The index is also the marker's direction: 0 is top, 1 right, 2 bottom, 3 left. A row is made
    // only where a marker exists now.
    for (size_t i = 0; i < std::size(kTitles); i++)
        if (Distance(i))
            distances_[i].row = &InitToolbar(block, kTitles[i], [this, i] {
                // The marker is looked up at the tap, not captured, because it may have been
                // replaced since the row was made. A distance of 0 opens nothing.
                if (auto* marker = Distance(i); marker && marker->Length() > 0) marker->ShowPopup();
            });
    ListenToDistances();
    if (!controller_->IsRotatable()) return;
    AddSlider(block, false);
    const bool isOnWall = controller_->DomainPlacement().IsOnWall();  // flat
    if (!isOnWall && controller_->Info()->SupportsTilt()) AddSlider(block, true);
}

// Only of what is on a wall, and seen from the front.
MarkerFurnitureController* FurnitureInfoPopup::Distance(size_t direction) const {
    if (!controller_ || controller_->IsDisposed() || EditorHelper::IsFloor2D()) return nullptr;
    const auto* markers = dynamic_cast<DistanceMarkers*>(controller_->Markers(AbstractMarkers::Distance));
    return markers && controller_->DomainPlacement().IsOnWall() ? markers->Controller(direction) : nullptr;
}

// The measures are made anew when the item comes to another wall.
void FurnitureInfoPopup::ListenToDistances() {
    for (size_t i = 0; i < distances_.size(); i++) {
        auto& [row, heard] = distances_[i];
        MarkerFurnitureController* marker = row ? Distance(i) : nullptr;
        // A marker already heard is skipped; without this, each frame would add another
        // subscription to it.
        if (!marker || heard.Get() == marker) continue;
        heard = marker;
        const auto update = [&row = *row, marker] { UpdateValue(row, marker->Length()); };
        marker->OnUpdateLength.Subscribe(*row, update);
        // The event reports later changes only, so the present length is written at once.
        update();
    }
}

const char* FurnitureInfoPopup::PlaneOffsetTitle() const {
    const DraggableFurnitureController* controller = controller_.Get();
    // The wall and ceiling kinds are asked first, so that the general title cannot win over a more
    // exact one. No controller at all ends in "Offset".
    if (dynamic_cast<const WallFurnitureController*>(controller)) return "#WallOffset";
    if (dynamic_cast<const CeilingFurnitureController*>(controller)) return "#CeilingOffset";
    return dynamic_cast<const FurnitureController*>(controller) ? "#PlaneOffset" : "Offset";
}

void FurnitureInfoPopup::InitDimensionsBlock() {
    SceneObject& block = InitBlock("Dimensions");
    const auto titles = FurnitureDimensions::GetFurnitureDimensions(*furniture_->Info(), false);
    for (size_t i = 0; i < titles.size(); i++) {
        if (titles[i].IsEmpty()) continue;
        // Dimensions without a title are left out, so a position in dims_ need not equal `i`: if
        // the second of three has no title, dims_[1] is Dimension(2).
        dims_.push_back(
            Make<ChangeDimension>(IChangeLengthController::Dimension(i), !controller_->Info()->IsOpening(), titles[i]));
        AddDimension(block, titles[i], dims_.back());
    }
    // Comes after the loop, since it is given the finished dims_. After a reset all values are
    // read again.
    AddButton(block, Make<ResetSizeFurniture>(dims_, [this] { UpdateAllData(); }), "Reset button");
}

void FurnitureInfoPopup::InitInfoBlock() {
    SceneObject& block = InitBlock("#Information");
    // Made for openings alone; for other items areaRow_ stays null and UpdateAllData passes over
    // it.
    if (controller_->Info()->IsOpening()) areaRow_ = &InitInfoToolbar(block, "#Area");
    AddButton(block, Make<FurnitureDetailsInfo>(), "#ViewDetails");
}

void FurnitureInfoPopup::InitOtherBlock() {
    SceneObject& block = InitBlock("#OtherItem");
    AddButton(block, Make<CloneFurniture>(), "Clone");
    AddButton(block, Make<ReplaceSimilarFurniture>(), "Replace");
    AddButton(block, Make<RemoveItem>(), "Remove", true);
}

void FurnitureInfoPopup::UpdateAllData() {
    PropertiesSheet::UpdateAllData();
    if (offsetRow_ && planeOffset_) UpdateValue(*offsetRow_, planeOffset_->Value(), Measure::Length, true);
    // Multiplies the first two titled dimensions, 0.9 by 2.1 giving 1.89, and so relies on an
    // opening having at least two.
    if (areaRow_) UpdateValue(*areaRow_, dims_[0]->Value() * dims_[1]->Value(), Measure::Area);
}

void FurnitureInfoPopup::UpdateIconData() {
    // DestroyPopup takes flip_ away, so a change of the item that is still reported afterwards
    // ends here.
    if (!flip_ || !furniture_->Info()) return;
    UpdateFinish(*colorRow_, furniture_->Info()->GetColorMaterial());
    UpdateText(*flipRow_, flip_->SideCaption());
}

// ---- Turning and tilting ----

void FurnitureInfoPopup::AddSlider(SceneObject& block, bool isTilt) {
    // The slider tells where it begins while it is made.
    const auto isMade = std::make_shared<bool>(false);
    // The flag is shared because the closure is copied into the slider before it is set. Without
    // it, making the slider would already begin a turn.
    const auto moved = [this, isTilt, isMade](int degrees) {
        if (*isMade) Turn(float(degrees), isTilt);
    };
    const auto typed = [this, isTilt](const std::string& text) {
        // Text that is no number counts as 0, and the rest is held to the range: "400" gives 359
        // and "-5" gives 0. A typed angle is a complete turn, so it is ended at once.
        Turn(float(std::clamp(ParseInt(text).value_or(0), 0, 359)), isTilt);
        EndTurning();
    };
    const float angle = isTilt ? furniture_->Tilt() : furniture_->Rotation();
    // Brings any angle into one circle and drops the fraction: -90 becomes 270, 450 becomes 90,
    // and 45.7 becomes 45.
    const auto slider = Make<RotationSliderController>(block, moved, std::trunc(angle - 360 * std::floor(angle / 360)),
                                                       typed, isTilt ? 90 : 0);
    slider->SetTitle(isTilt ? "TiltAngle" : "RotationModel");
    *isMade = true;
}

void FurnitureInfoPopup::Turn(float degrees, bool isTilt) {
    if (!controller_ || controller_->IsDisposed()) return;
    // Only the first step of a turn comes in here. The pivot is taken once, so that all later
    // steps turn about the same point even though the item moves.
    if (!turning_) {
        turning_.emplace(*EditorHelper::OpenProject()->history);
        pivot_ = controller_->Pivot();
        if (!isTilt) controller_->StartRotate();
    }
    if (isTilt) {
        furniture_->SetTilt(degrees);
        // The tilt must be set first: what the item needs as distance from the plane below depends
        // on how it leans.
        furniture_->SetPlaneOffset(Stacking(*controller_).OffsetBelow(controller_->DomainPlacement()));
        UpdateAllData();
    } else {
        controller_->RotateTo(degrees, pivot_);
        controller_->ShowAt({});
    }
}

// Only then is it clear what it stands on, or beside: what it has merely passed stays where it is.
void FurnitureInfoPopup::EndTurning() {
    // Step calls this in every frame without a touch, so with no turn open it must do nothing.
    if (!turning_) return;
    if (auto* turned = AbstractController::For<DraggableFurnitureController>(furniture_.Get())) turned->EndRotate();
    // Looked up a second time, because ending the turn may have given the item another controller.
    controller_ = AbstractController::For<DraggableFurnitureController>(furniture_.Get());
    // Reset last, so that what EndRotate changes still falls within the same turn.
    turning_.reset();
}

}  // namespace app
