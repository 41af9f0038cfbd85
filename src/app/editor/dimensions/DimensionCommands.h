#pragma once

#include <functional>
#include <optional>

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "app/editor/scene/IChangeLengthController.h"
#include "engine/base/PerRun.h"

// The sizes of what is selected or viewed. Those behind the labels in the plan are in MarkerCommands.h.
namespace app {

class AbstractController;
class AbstractRoomController;

// A size of the selected item, wall or face. -1 while nothing with sizes is selected.
class ChangeDimension : public ChangeDimensionBase {
public:
    // Whether lengths were last typed in the small unit: those of walls, those of furniture.
    static inline PerRun<std::optional<bool>> onlyInchesRoom, onlyInchesFurniture;

    ChangeDimension(IChangeLengthController::Dimension dim, bool onlyInches, document::Caption title)
        : ChangeDimensionBase(std::move(title)), dim_(dim), onlyInches_(onlyInches) {}

    float Value() const override;
    void SetValue(float metres) override;
    float MinValue() const override;
    float MaxValue() const override;
    float OriginalValue() const override;
    void Reset() override;
    bool OnlyInches() const override { return Preference().value_or(onlyInches_); }
    void SetOnlyInches(bool only) override { Preference() = only; }
    int Dim() const override { return dim_; }

    // None when it is disposed.
    virtual IChangeLengthController* GetLengthController() const;
    bool IsFurniture() const;

private:
    std::optional<bool>& Preference() const { return IsFurniture() ? *onlyInchesFurniture : *onlyInchesRoom; }

    IChangeLengthController::Dimension dim_;
    bool onlyInches_;
};

// A size of the wall that is selected, also by its face or its outline in the plan.
class ChangeWallDimension final : public ChangeDimension {
public:
    using ChangeDimension::ChangeDimension;

    IChangeLengthController* GetLengthController() const override;
    float LeastPicked() const override { return .049f; }
    // It stands free, and its other face has another length.
    bool HasSecondaryLength() const;

private:
    void OnSelectionChanged() override { SetVisible(GetLengthController()); }
};

// A size of a room; without one, of whichever is viewed.
class ChangeRoomDimension final : public ChangeDimensionBase {
public:
    enum Dimension {
        Width,
        Length,
        CeilingHeight,  // of the whole level
        WallThickness   // 0 unless all its walls agree
    };
    // Somebody typed or picked one.
    static inline auto& Resized = *new Event<>();

    // `at`: the face of a wall at which its width or length is typed.
    ChangeRoomDimension(Dimension dim, document::Caption title, AbstractRoomController* room = nullptr,
                        Ref<document::WallSide> at = nullptr);

    float Value() const override;
    void SetValue(float metres) override;
    float MinValue() const override;
    float MaxValue() const override;
    int Dim() const override { return dim_; }

private:
    AbstractRoomController* GetRoom() const;

    Dimension dim_;
    Ref<IDomainController> room_;
    Ref<document::WallSide> at_;
};

// The real length of a segment that was laid over the viewed level's picture: scales the picture.
class ChangeBlueprintDimension final : public ChangeDimensionBase {
public:
    // The picture has grown by that factor: what was measured on it has to follow.
    static inline auto& Scaled = *new Event<float>();

    // `oldSize`: the segment's length in the plan. `callback` runs after the picture was scaled.
    ChangeBlueprintDimension(float oldSize, std::function<void()> callback, document::Caption title)
        : ChangeDimensionBase(std::move(title)), oldSize_(oldSize), callback_(std::move(callback)) {}

    void SetValue(float metres) override;
    float MinValue() const override { return .3f; }  // nobody knows less on a plan
    float MaxValue() const override;

private:
    float oldSize_;
    std::function<void()> callback_;
};

// Any other length. Either function may be missing.
class ChangeCustomDimension final : public ChangeDimensionBase {
public:
    // `originalValue` 0: the present one.
    ChangeCustomDimension(std::function<void(float)> valueSetter, std::function<float()> valueGetter,
                          document::Caption title, bool onlyInches = false, float originalValue = 0)
        : ChangeDimensionBase(std::move(title)),
          set_(std::move(valueSetter)),
          get_(std::move(valueGetter)),
          onlyInches_(onlyInches),
          originalValue_(originalValue) {}

    float Value() const override { return get_ ? get_() : 0; }
    void SetValue(float metres) override;
    float OriginalValue() const override { return originalValue_ != 0 ? originalValue_ : Value(); }
    bool OnlyInches() const override { return onlyInches_; }

private:
    std::function<void(float)> set_;
    std::function<float()> get_;
    bool onlyInches_;
    float originalValue_;
};

// The thickness of the walls that are drawn from now on, until the project is closed.
class ChangeDefaultWallThickness final : public ChangeDimensionBase {
public:
    explicit ChangeDefaultWallThickness(document::Caption title) : ChangeDimensionBase(std::move(title)) {}

    float Value() const override;
    void SetValue(float metres) override;
    float MinValue() const override;
    float MaxValue() const override;
};

// The controller of what is selected in the editor, or none.
AbstractController* ActiveController();

// While it lives a room may get another size: if that takes it or others that are viewed out of sight, or leaves them
// small there, the plan then shows all of them again.
class KeptInSight {
public:
    explicit KeptInSight(AbstractRoomController* room);
    ~KeptInSight();
    KeptInSight(const KeptInSight&) = delete;
    KeptInSight& operator=(const KeptInSight&) = delete;

private:
    struct Seen {
        WeakRef<AbstractRoomController> room;
        std::vector<Vec2> shape;
        float beyond;  // the screen; interface units
    };
    std::vector<Seen> rooms_;
    float fill_ = 0;
    bool isTyped_;
};

}  // namespace app
