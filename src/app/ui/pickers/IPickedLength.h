#pragma once

namespace app {

// A length as the wheels see it, in metres.
class IPickedLength {
public:
    virtual ~IPickedLength() = default;
    virtual float Value() const = 0;
    virtual void SetValue(float metres) = 0;
    virtual float MaxValue() const = 0;
    // It is chosen in the small unit alone: centimetres or inches.
    virtual bool OnlyInches() const = 0;
    // The wheels go back from a shorter one.
    virtual float LeastPicked() const { return 0; }
};

}  // namespace app
