#pragma once

#include "engine/render/Kept.h"
#include "engine/render/Shaders.h"
#include "engine/scene/Material.h"

namespace engine {

// A material as the graphics library draws it: which of the compiled shaders, with which numbers and textures.
class GpuMaterial : public Kept {
public:
    explicit GpuMaterial(Material& material) : Kept(material.mirror), material_(material) {}

    filament::MaterialInstance* Instance() const { return instance_.Get(); }
    Color MirrorGlass() const { return glass_; }
    bool IsSeeThrough() const;
    bool IsMirror() const { return isMirror_; }
    // 0 is drawn first, 7 last.
    uint8_t Priority() const;

private:
    void Update(bool isOnlyMoved) override;
    bool OnlyServes() const override { return true; }
    void SetLit();
    void SetUnlit();
    void SetDrawing();
    void SetTurn();
    void SetTexture(const char* parameter, std::string_view property, Texture& missing, bool isForLight);
    void SetPlace(const char* parameter, std::string_view property);

    Material& material_;
    Shader shader_{};
    bool isMirror_ = false;
    Own<filament::MaterialInstance> instance_;
    Color glass_;
};

}  // namespace engine
