#pragma once

#include <string>
#include <vector>

#include "app/ui/commands/DomainCommand.h"
#include "app/ui/pickers/IPickedLength.h"

namespace app {

// One length that a person can type or pick, in metres. Setting it changes the plan in one undo step; a length that
// can't be had is refused with a notice and changes nothing.
class ChangeDimensionBase : public DomainCommand, public IPickedLength {
public:
    // Lengths that differ by less are the same.
    static constexpr float kSame = 1e-4f;

    const document::Caption& Title() const { return title_; }

    float Value() const override { return 0; }
    void SetValue(float) override {}
    float MaxValue() const override { return 100; }
    virtual float MinValue() const { return .01f; }
    // A length that may be longer, since its wall grows for it, is hardly meant to be so.
    virtual float LikelyMost() const { return MaxValue(); }
    // A larger number that is typed in metres may have been meant in centimetres.
    virtual float LargestUsual() const { return 20; }
    // Value() is only a proposal: typing the same counts as a change.
    virtual bool IsOnlySuggested() const { return false; }
    // What "Reset" brings back.
    virtual float OriginalValue() const { return Value(); }
    virtual void Reset() { SetValue(OriginalValue()); }
    bool OnlyInches() const override { return false; }
    virtual void SetOnlyInches(bool) {}
    // Which length of its object it is. A typed value goes along to another tab where the row has the same.
    virtual int Dim() const { return 0; }

    // Opens the size picker for this length alone.
    void Click() override;

protected:
    explicit ChangeDimensionBase(document::Caption title) : title_(std::move(title)) {}

private:
    document::Caption title_;
};

// Up to three lengths that are edited together, in the order of their rows.
struct SizePickerTab {
    document::Caption title;  // needed where there are several tabs
    std::vector<Ref<ChangeDimensionBase>> dims;
};

}  // namespace app
