/*
 * Keeps a length label standing in the world at a steady size and readable for whichever camera
 * looks at it. Changes to its points, length, caption or lock pass through UpdateText, which sizes
 * the pill for its text and then forces Fit. LateStep also calls Fit, unforced, so a moving camera
 * is followed without redoing a fit that still holds. The static seenBy_ swaps the camera for all
 * markers at once, and Unit and Fit reach it through Viewer().
 */
#include "app/editor/dimensions/DimensionMarker.h"

#include <algorithm>
#include <cmath>

#include "app/editor/furniture/MarkersHelper.h"
#include "app/ui/GuiUtils.h"
#include "document/core/Distance.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

constexpr float kPadding = 8, kIconWidth = 12;  // interface units
constexpr float kAcrossShare = .7f;             // there is no more room between the wall and the next row of measures
const Color kLineColor = MarkersHelper::SizeMarkerColorOnBlueprint.WithAlpha(.45f);

}  // namespace

DimensionMarker* DimensionMarker::Create(SceneObject& parent, Kind kind, int layer) {
    const auto object = Templates::Instantiate("Marker/SizeMarkerPro", &parent);
    if (!object) return nullptr;
    object->SetName(kind == Size ? "SizeMarkerNew" : "DistanceMarker");
    object->SetLayer(layer, true);
    return object->Add<DimensionMarker>(kind);
}

void DimensionMarker::Created() {
    Listed::Created();
    if (Rectangle* area = Rectangle::Of(&Owner()); area->IsMirrored()) area->Mirror();
    const auto part = [this](const char* name) { return Rectangle::Of(Owner().Find(name).Get()); };
    holder_ = part("SizeMarker"), pill_ = part("TextContainer"), icon_ = part("Icon"), clickArea_ = part("ClickArea");
    text_ = Owner().GetBelow<Label>();
    text_->SetColor(MarkersHelper::SizeMarkerColorOnBlueprint);
    for (const char* end : {"LineLeft", "LineRight"}) part(end)->Owner().SetActive(kind_ == Size);
    // Also gives the lines their first colour, as ShowFrame sets ring and colour together.
    ShowFrame(false);
    // Another unit gives a text of another width, so the pill has to be fitted again, not only
    // relabelled.
    GuiUtils::UseInchesChanged.Subscribe(*this, [this] { UpdateText(); });
}

void DimensionMarker::Place(Vec3 from, Vec3 to, Vec3 normal) {
    // Stored before SetLength, because that ends in Fit, which reads them.
    from_ = from, to_ = to, normal_ = Normalized(normal);
    Owner().SetPosition((from + to) / 2.f);
    SetLength(glm::distance(from, to));
}

void DimensionMarker::SetLength(float metres) {
    // The line keeps its end points, so the number may differ from its span until the next Place.
    length_ = metres;
    UpdateText();
}

void DimensionMarker::SetCaption(std::string caption) {
    // An empty caption brings the length back.
    caption_ = std::move(caption);
    UpdateText();
}

void DimensionMarker::UpdateText() {
    text_->SetText(caption_.empty() ? document::Distance(length_).ToStringMeters({.full = true}) : caption_);
    const float icon = icon_->Owner().IsActive() ? kIconWidth : 0;
    // A text 30 units wide gets a pill of 30 + 16 = 46, or 58 with the lock.
    pill_->SetWidth(text_->PreferredWidth() + 2 * kPadding + icon);
    text_->Area().Fill(icon, 0, 0, 0);
    // Forced, since Fit's own check for changes doesn't look at the pill's width.
    Fit(true);
}

// ---- Look ------------------------------------------------------------------------------------------------------

void DimensionMarker::ChangeLinesColor(Color color) {
    // Only direct children with an image are coloured; what lies deeper keeps its colour.
    for (const auto& child : Owner().Children())
        if (auto* line = child->Get<Image>()) line->SetColor(color);
}

void DimensionMarker::ShowLock(bool isLocked) {
    if (icon_->Owner().IsActive() == isLocked) return;
    icon_->Owner().SetActive(isLocked);
    UpdateText();
}

void DimensionMarker::ShowFrame(bool isShown) {
    Owner().Find("textFrame")->SetActive(isShown);
    ChangeLinesColor(isShown ? MarkersHelper::SizeMarkerColorActive : kLineColor);
}

void DimensionMarker::ShowText(bool isShown) { holder_->Owner().SetActive(isShown); }

void DimensionMarker::TurnTextOnShortLine(bool on) {
    if (std::exchange(turnsText_, on) != on) Fit(true);
}

std::array<Vec3, 4> DimensionMarker::TextCorners() const { return pill_->WorldCorners(); }

Rect DimensionMarker::TextOnScreen() const {
    if (!Viewer()) return {};
    Box box;
    // The pill may be turned on the screen, so the box has to grow around all four corners.
    for (const Vec3 corner : TextCorners()) box.Grow(Viewer()->WorldToScreen(corner));
    return {box.min.x, box.min.y, box.Size().x, box.Size().y};
}

// ---- Cameras ---------------------------------------------------------------------------------------------------

Camera* DimensionMarker::Viewer() { return seenBy_ ? &seenBy_->camera_ : Camera::Main(); }

float DimensionMarker::Unit(Vec3 point) {
    const Camera* camera = Viewer();
    if (!camera) return 0;
    const SceneObject& eye = camera->Owner();
    // Depth along the view, not distance, held at the near plane: a point behind the camera would
    // otherwise give a negative unit.
    const auto depth = [&] { return std::max(camera->nearClip, glm::dot(point - eye.Position(), eye.Forward())); };
    const float seen = 2 * (camera->isOrthographic ? camera->orthographicSize
                                                   : depth() * std::tan(ToRadians(camera->fieldOfView) / 2));
    // An orthographicSize of 5 shows 10 m; on 1000 pixels at a canvas scale of 2, which are 500
    // units, one unit covers .02 m.
    return seen / (seenBy_ ? seenBy_->unitsHigh_ : camera->PixelSize().y / Canvas::Scale());
}

DimensionMarker::SeenBy::SeenBy(Camera& camera, float pixelsPerUnit, std::optional<float> pictureHeight)
    : camera_(camera),
      unitsHigh_(pictureHeight.value_or(camera.PixelSize().y) / pixelsPerUnit),
      before_(std::exchange(seenBy_, this)) {
    for (DimensionMarker* marker : All()) marker->Fit(true);
}

DimensionMarker::SeenBy::~SeenBy() {
    // Put back before fitting, so that Viewer() already gives the former camera. Nested ones must
    // therefore end in reverse order.
    seenBy_ = before_;
    for (DimensionMarker* marker : All()) marker->Fit(true);
}

void DimensionMarker::Fit(bool isForced) {
    const Camera* camera = Viewer();
    // Two equal points have no direction to normalize.
    if (!camera || from_ == to_) return;
    const SceneObject& eye = camera->Owner();
    const Vec3 away = camera->isOrthographic ? eye.Forward() : (from_ + to_) / 2.f - eye.Position();
    const float unit = Unit((from_ + to_) / 2.f);

    // It is read from the left; where it is upright, from below.
    const Vec3 forward = glm::dot(normal_, away) < 0 ? -normal_ : normal_;
    Vec3 right = Normalized(to_ - from_);
    // A wall at the side is seen so aslant that the camera's right says nothing about it.
    const bool isOnWall = !camera->isOrthographic && std::abs(forward.y) < .5f;
    // Along the wall and horizontal, whatever the camera's tilt.
    const Vec3 reading = isOnWall ? glm::cross(kUp, forward) : eye.Right();
    const auto readable = [&](Vec3 way) {
        // Nearly at right angles to the reading direction its sign would flicker, so the camera's
        // up decides there.
        const float across = glm::dot(way, reading);
        return (std::abs(across) > .01f ? across < 0 : glm::dot(way, eye.Up()) < 0) ? -way : way;
    };
    right = readable(right);
    const float units = glm::distance(from_, to_) / unit;
    // With a pill of 60, a line shorter than 45 units turns the text across.
    const bool isAcross = turnsText_ && pill_->Width() * kLeastShare > units;
    const Vec3 level = kind_ == Distance ? reading : isAcross ? readable(glm::cross(forward, right)) : right;
    if (!isForced && unit == unit_ && right == right_ && forward == forward_ && level == level_) return;
    unit_ = unit, right_ = right, forward_ = forward, level_ = level;

    const Vec3 up = glm::cross(forward, right);
    Owner().SetRotation(LookRotation(forward, up));
    // One local unit is now one interface unit, so the width below spans the line's metres again.
    Owner().SetLocalScale(Vec3(unit));
    Rectangle::Of(&Owner())->SetWidth(units);

    const float turn = std::atan2(glm::dot(level, up), glm::dot(level, right));
    // What the turned pill takes up along the line: 60 by 20 needs 60 when level with it and 20
    // when across.
    const float needed = std::abs(std::cos(turn)) * pill_->Width() + std::abs(std::sin(turn)) * pill_->Height();
    const float least = isAcross ? kAcrossShare : kLeastShare;
    textFits_ = needed * least <= units;
    holder_->Owner().SetLocalEuler({0, 0, ToDegrees(turn)});
    // If 50 are needed, a line of 40 shrinks the pill to .8. A line of 30 would ask for .6, gets
    // .75, and textFits_ is false.
    holder_->Owner().SetLocalScale(Vec3(isAcross ? least : std::clamp(units / needed, least, 1.f)));
    // Raised last, so that listeners find the new size, turn and textFits_.
    Fitted.Raise();
}

}  // namespace app
