#pragma once

#include "document/model/ServerRoomInfo.h"
#include "engine/base/Event.h"

namespace app {

using namespace document;

// What the designs in the gallery are to be like. Every setter that changes something raises FilterChange.
class RoomFilterInfo {
public:
    using ColorList = std::vector<RoomColors>;
    using Categories = std::optional<std::vector<std::string>>;
    static constexpr float RangeInPercent = 0.1f;  // by so much of it a side may be longer or shorter
    static constexpr float MaxAreaSize = 1000;     // as an upper bound it stands for none

    Event<> FilterChange;

    // ---- Size, in metres and square metres. A side of 0 may be any ----
    float AreaFrom() const { return areaFrom_; }
    void SetAreaFrom(float area) { Set(areaFrom_, area); }
    float AreaTo() const { return areaTo_; }
    void SetAreaTo(float area) { Set(areaTo_, area); }
    float Length() const { return room_.length; }
    void SetLength(float length) { Set(room_.length, length); }
    float Width() const { return room_.width; }
    void SetWidth(float width) { Set(room_.width, width); }

    // ---- Looks ----
    const ColorList& Colors() const { return room_.colors; }
    void SetColors(ColorList colors) { Replace(room_.colors, std::move(colors)); }
    const ColorList& WallColors() const { return room_.wallColors; }
    void SetWallColors(ColorList colors) { Replace(room_.wallColors, std::move(colors)); }
    const ColorList& FloorColors() const { return room_.floorColors; }
    void SetFloorColors(ColorList colors) { Replace(room_.floorColors, std::move(colors)); }
    const std::vector<RoomStyles>& Styles() const { return room_.styles; }
    void SetStyles(std::vector<RoomStyles> styles) { Replace(room_.styles, std::move(styles)); }
    std::optional<RoomMaterialTypes> FloorMaterialType() const { return room_.floorMaterialType; }
    void SetFloorMaterialType(std::optional<RoomMaterialTypes> type) { Set(room_.floorMaterialType, type); }
    // Categories of the catalog that the room has; with a "-" in front, that it hasn't.
    const Categories& Furniture() const { return room_.furniture; }
    void SetFurniture(Categories categories) { Replace(room_.furniture, std::move(categories)); }

    // ---- Which designs, and in which order ----
    bool UseRecentlyDesign() const { return useRecentlyDesign_; }  // the newest first, else the best liked
    void SetUseRecentlyDesign(bool on) { Set(useRecentlyDesign_, on); }
    bool ShowOnlyEditable() const { return showOnlyEditable_; }
    void SetShowOnlyEditable(bool on) { Set(showOnlyEditable_, on); }
    bool ShowOnlyFollowing() const { return showOnlyFollowing_; }
    void SetShowOnlyFollowing(bool on) { Set(showOnlyFollowing_, on); }
    bool ShowOnlyPano() const { return showOnlyPano_; }
    void SetShowOnlyPano(bool on) { Set(showOnlyPano_, on); }

    // Size and looks as the backend is asked for them; and the same as pairs of a query, each beginning with "&".
    ServerRoomInfo::Params GetServerParams() const;
    std::string GetUrlParamsString() const;

private:
    template <class T>
    void Replace(T& field, T value) {
        field = std::move(value);
        FilterChange.Raise();
    }
    template <class T>
    void Set(T& field, T value) {
        if (field != value) Replace(field, value);
    }
    void Set(float& field, float value);

    ServerRoomInfo room_;
    float areaFrom_ = 0, areaTo_ = MaxAreaSize;
    bool useRecentlyDesign_ = true, showOnlyEditable_ = false, showOnlyFollowing_ = false, showOnlyPano_ = false;
};

}  // namespace app
