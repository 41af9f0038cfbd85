#pragma once

#include <functional>
#include <string>

#include "engine/base/Object.h"
#include "engine/scene/Texture.h"

namespace document {
using namespace engine;

enum class RenderQualityType { HD, FullHD, UltraHD };

// What the card of a project shows, whether the project lies on this device or on the server.
class IProjectData : public Object {
public:
    using PictureCallback = std::function<void(Ref<Texture>)>;

    // What lists and links know it by.
    virtual std::string Id() const = 0;
    // Empty when the server doesn't know the project.
    virtual std::string RemoteId() const = 0;
    virtual std::string Title() const = 0;
    // Metres and square metres.
    virtual float RoomWidth() const = 0;
    virtual float RoomLength() const = 0;
    virtual float RoomArea() const = 0;
    // A render of a project, ordered or finished.
    virtual bool IsPhoto() const = 0;
    virtual document::RenderQualityType RenderQualityType() const = 0;
    virtual bool IsPanoramaRender() const = 0;
    virtual bool Published() const = 0;
    virtual bool Supports2DPlanView() const = 0;
    // Hands over the picture, or none, at once or in a later frame.
    virtual void LoadTextureAsync(PictureCallback callback, bool isFullScreen, bool is2D) = 0;
    // The author's public record (app/social); none for an unknown one.
    virtual Ref<Object> Owner() const = 0;
};

}  // namespace document
