#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {

// A text, or any bytes, that a bundle holds under a name.
class TextAsset : public Object {
public:
    explicit TextAsset(std::string text) : text(std::move(text)) {}
    std::string text;
};

struct Asset {
    std::string name;
    Ref<Object> object;  // a SceneObject (a model to clone), a Texture, a Material or a TextAsset
};

// What belongs to one model, in order. The models in it are templates and die with it; their clones, the textures and
// the meshes live on with whoever holds them.
class Bundle : public Object {
public:
    explicit Bundle(std::vector<Asset> assets = {}) : assets_(std::move(assets)) {}

    const std::vector<Asset>& Assets() const { return assets_; }
    void Add(std::string name, Ref<Object> object) { assets_.push_back({std::move(name), std::move(object)}); }
    // The other one is empty afterwards.
    void TakeAll(Bundle& other) {
        for (Asset& asset : std::exchange(other.assets_, {})) assets_.push_back(std::move(asset));
    }
    // The first T of that name; the first T of all without a name.
    template <class T>
    Ref<T> Find(std::string_view name = {}) const {
        for (const Asset& asset : assets_)
            if (name.empty() || asset.name == name)
                if (auto found = asset.object.As<T>()) return found;
        return nullptr;
    }

private:
    void OnDestroy() override;

    std::vector<Asset> assets_;
};

// Model files: binary glTF 2.0. Its world is right-handed with the same up, and ours is its mirror image in x: an
// item's front looks along +z in both. A material's name is the name of its slot.
//
// A picture is either inside the file or named by a packaged resource path without extension ("Textures/wood/oak").
// What glTF has no word for (shader, kind of blending, lights, inactive parts, texts) stands in its "extras".
class Models {
public:
    // None when the file isn't whole; the log then names it `name`. Instances share meshes, materials and textures.
    static Ref<Bundle> Load(std::string_view file, std::string_view name);

    // Meshes, materials, lights and places of each SceneObject with all below it, and all textures and texts. A texture
    // whose name has a "/" is written as that resource path and needs no pixels. Empty when something can't be written.
    static std::string Save(const std::vector<Asset>& assets);
};

}  // namespace engine
