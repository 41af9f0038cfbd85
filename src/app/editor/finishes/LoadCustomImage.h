#pragma once

#include "app/ui/commands/Command.h"

namespace app {

// Lets the person pick a picture, scales it down and keeps it among their own, so that it outlives its file. One that
// can't be read or kept gets a notice and counts as not picked.
class LoadCustomImage : public Command {
public:
    // The path for a finish, the size in pixels as it was kept, and the name of the picked file.
    using Loaded = std::function<void(const std::string& path, int width, int height, const std::string& fileName)>;

    explicit LoadCustomImage(Loaded onLoadImage = nullptr, std::function<void()> onCancel = nullptr)
        : onLoadImage_(std::move(onLoadImage)), onCancel_(std::move(onCancel)) {}

    int maxSize = 1024;  // pixels of the longer side

    // The command lives on until the picker has answered.
    void Click() override;

protected:
    virtual void OnImageLoaded(const std::string& path, int width, int height, const std::string& fileName);

private:
    Loaded onLoadImage_;
    std::function<void()> onCancel_;
};

}  // namespace app
