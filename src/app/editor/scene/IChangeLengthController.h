#pragma once

namespace app {

// A controller of something whose sizes can be read and typed: walls, their faces, furniture. Metres.
class IChangeLengthController {
public:
    enum Dimension {
        Length = 0,
        Height = 1,
        Depth = 2,  // of a wall: its thickness
        PlaneOffset = 3,
        SecondaryLength = 4  // of a wall: along its other face
    };

    virtual ~IChangeLengthController() = default;
    virtual float GetLength(Dimension which) const = 0;
    virtual float GetMinLength(Dimension which) const = 0;
    virtual float GetMaxLength(Dimension which) const = 0;
    // What else stands against that length; says so to the user.
    virtual bool Allows(float /*metres*/, Dimension) const { return true; }
    // False, and nothing has changed, when it can't be so long.
    virtual bool SetLength(float metres, Dimension which) = 0;
};

}  // namespace app
