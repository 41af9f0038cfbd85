/*
 * Keeps a Texture's pixels in graphics memory, as an sRGB form, a plain form or both, each made
 * when first asked for. Update() refills them in place while the size stays, and otherwise drops
 * them and tells the users to ask again. It also sets the size that Make() builds with, so it has
 * to run before the first form is made.
 */
#include "engine/render/GpuTexture.h"

#include "engine/render/SceneShape.h"

namespace engine {

namespace {

using filament::TextureSampler;
using Builder = filament::Texture::Builder;
using Format = filament::Texture::InternalFormat;
using Usage = filament::Texture::Usage;

void Upload(const Texture& texture, filament::Texture* target) {
    // A render target gets its content from drawing, so there is nothing to send.
    if (texture.IsRenderTarget()) return;
    target->setImage(Gpu::Engine(), 0,
                     Handed<filament::Texture::PixelBufferDescriptor>(texture.Pixels(), filament::Texture::Format::RGBA,
                                                                      filament::Texture::Type::UBYTE));
    // The smaller levels come from level 0 and would show the old picture if they weren't made
    // again after each upload.
    if (target->getLevels() > 1) target->generateMipmaps(Gpu::Engine());
}

Texture& Plain(Color color) {
    // The list is never freed, so the references given out stay valid until the program ends,
    // whatever the order in which statics are destroyed.
    static auto* kept = new std::vector<Ref<Texture>>();
    kept->push_back(Texture::Of(color));
    return *kept->back();
}

}  // namespace

Texture& GpuTexture::White() {
    static Texture& white = Plain({});
    return white;
}

Texture& GpuTexture::FlatNormal() {
    static Texture& flat = Plain(Color::Bytes(128, 128, 255));
    return flat;
}

Texture& GpuTexture::MidGrey() {
    static Texture& grey = Plain(Color::Bytes(128, 128, 128));
    return grey;
}

// The pixels may have changed alone: then what materials hold stays valid.
void GpuTexture::Update(bool) {
    hasAnyChanged_ = true;
    if (HasUsers()) SceneShape::NoteChange();
    if (texture_.Width() == width_ && texture_.Height() == height_) {
        if (forLight_) Upload(texture_, forLight_.Get());
        if (asItIs_) Upload(texture_, asItIs_.Get());
        return;
    }
    width_ = texture_.Width(), height_ = texture_.Height();
    // The target draws into asItIs_, so it can't outlast it. Users are told only afterwards: what
    // they ask for then has the new size.
    forLight_ = nullptr, asItIs_ = nullptr, target_ = nullptr;
    TellUsers();
}

filament::Texture* GpuTexture::ForLight() {
    // A linear texture needs no conversion, so both kinds of use share one form.
    if (texture_.IsRenderTarget() || texture_.isLinear) return AsItIs();
    if (!forLight_) forLight_ = Make(true);
    return forLight_.Get();
}

filament::Texture* GpuTexture::AsItIs() {
    if (!asItIs_) asItIs_ = Make(false);
    return asItIs_.Get();
}

filament::RenderTarget* GpuTexture::Target() {
    if (!target_)
        target_ =
            filament::RenderTarget::Builder().texture(filament::RenderTarget::COLOR, AsItIs()).build(Gpu::Engine());
    // The target's colour goes into the very texture that AsItIs() returns, so materials read what
    // a camera drew without a copy.
    return target_.Get();
}

Own<filament::Texture> GpuTexture::Make(bool isForLight) const {
    const auto usage = texture_.IsRenderTarget() ? Usage::COLOR_ATTACHMENT | Usage::SAMPLEABLE : Usage::DEFAULT;
    // A level count of 0xff is cut down to what the size allows: 256 x 64 gets 9 levels. A byte of
    // 128 reads as about 0.22 from the sRGB form and as about 0.5 from the plain one.
    Own<filament::Texture> made(Builder()
                                    .width(uint32_t(width_))
                                    .height(uint32_t(height_))
                                    .levels(texture_.hasMipmaps ? 0xff : 1)
                                    .format(isForLight ? Format::SRGB8_A8 : Format::RGBA8)
                                    .usage(usage)
                                    .build(Gpu::Engine()));
    Upload(texture_, made.Get());
    return made;
}

TextureSampler GpuTexture::Sampler() const {
    using Min = TextureSampler::MinFilter;
    // Point filtering wins over mipmaps: such a texture is read from level 0 even if it has more.
    const bool isPoint = texture_.filter == Texture::Filter::Point;
    // Without anisotropy: it is slow on processors, and a picture's samples together are as sharp.
    return TextureSampler(isPoint                                         ? Min::NEAREST
                          : !texture_.hasMipmaps                          ? Min::LINEAR
                          : texture_.filter == Texture::Filter::Trilinear ? Min::LINEAR_MIPMAP_LINEAR
                                                                          : Min::LINEAR_MIPMAP_NEAREST,
                          isPoint ? TextureSampler::MagFilter::NEAREST : TextureSampler::MagFilter::LINEAR,
                          texture_.wrap == Texture::Wrap::Repeat ? TextureSampler::WrapMode::REPEAT
                                                                 : TextureSampler::WrapMode::CLAMP_TO_EDGE);
}

}  // namespace engine
