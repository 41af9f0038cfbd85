#pragma once

#include "app/editor/finishes/LoadCustomImage.h"
#include "document/model/Furniture.h"

// Commands that ask for a photo and make an item of it, in place of `toReplace` if there is one.
namespace app {

using namespace document;

// A framed picture on the wall.
class AddCustomPicture : public LoadCustomImage {
public:
    static inline auto& Added = *new Event<>();

    explicit AddCustomPicture(Ref<Furniture> toReplace) : toReplace_(std::move(toReplace)) {}

protected:
    void OnImageLoaded(const std::string& path, int width, int height, const std::string& fileName) override;

    const Ref<Furniture> toReplace_;
};

class AddCustomRug final : public AddCustomPicture {
public:
    using AddCustomPicture::AddCustomPicture;

private:
    void OnImageLoaded(const std::string& path, int width, int height, const std::string& fileName) override;
};

// A flat, standing figure. Its background can be taken away first; its size is asked for afterwards.
class AddCustomObjects2D final : public AddCustomPicture {
public:
    using AddCustomPicture::AddCustomPicture;

private:
    void OnImageLoaded(const std::string& path, int width, int height, const std::string& fileName) override;
    void OnBackgroundRemoved(const std::string& path, int width, int height) const;
};

}  // namespace app
