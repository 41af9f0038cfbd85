#pragma once

#include "app/ui/commands/Command.h"
#include "document/core/TextureUtils.h"

namespace app {

// Asks the person for a picture of theirs. A file that is broken, empty or too large gets a notice, and counts as none.
class ImportTexture final : public Command {
public:
    using Picked = std::function<void(const document::Texture2DData&)>;

    // The picture's longer side has at most `maxSize` pixels.
    ImportTexture(Picked picked, std::function<void()> cancelled, int maxSize)
        : picked_(std::move(picked)), cancelled_(std::move(cancelled)), maxSize_(maxSize) {}

    // The command lives on until the picker has answered.
    void Click() override;

private:
    void OnImage(const Path& file) const;
    void Refuse(const char* why) const;

    Picked picked_;
    std::function<void()> cancelled_;
    int maxSize_;
};

}  // namespace app
