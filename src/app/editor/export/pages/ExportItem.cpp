/*
 * Fills the slots of an export item from its loader or from stored renders, and keeps a PNG and a
 * small preview of each picture. LoadTextures starts the routine Loading, which gets the textures
 * and awaits Packing for one slot after the other; Packing leaves the pixel work to another thread
 * and looks once a frame whether it is done. Both routines hold the item weakly and test it before
 * they use it again after a wait. A slot and its cell are matched by index alone.
 */
#include "app/editor/export/pages/ExportItem.h"

#include <future>

#include "app/editor/export/pages/ExportLists.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "document/core/Device.h"
#include "document/core/TextureUtils.h"
#include "document/storage/ProjectData.h"
#include "engine/resources/Pictures.h"

namespace app {

using namespace document;

namespace {

void LayOnWhite(Texture& texture) {
    // The exchange reads the flag and clears it in one go, so a texture without alpha, or one that
    // was already laid on white, is left alone.
    if (!std::exchange(texture.hasAlpha, false)) return;
    uint8_t* pixel = texture.MutablePixels().data();
    for (const uint8_t* end = pixel + texture.Pixels().size(); pixel != end; pixel += 4) {
        if (pixel[3] == 255) continue;
        // The distance from white shrinks with alpha: 55 at alpha 51 gives 255 - 200 * 51 / 255 =
        // 215, and alpha 0 gives plain white.
        for (int i = 0; i < 3; i++) pixel[i] = uint8_t(255 - (255 - pixel[i]) * pixel[3] / 255);
        pixel[3] = 255;
    }
}

// The texture is left as its own preview. Touches nothing else, so it may run on any core.
std::string Pack(Texture& texture, float previewSide) {
    LayOnWhite(texture);
    // Must come before the shrinking, which changes this same texture: the PNG has the full size.
    std::string png = Pictures::EncodePng(texture);
    const Vec2 size(texture.Width(), texture.Height());
    // At a side of 640, a picture of 2000 x 1 gets the scale 0.32 and becomes 640 x 1, since max()
    // lifts the height that would round to 0. Pictures that already fit keep their size.
    if (const float scale = previewSide / std::max(size.x, size.y); scale < 1)
        TextureUtils::Shrink(texture, std::max(1, Round(size.x * scale)), std::max(1, Round(size.y * scale)));
    return png;
}

}  // namespace

ExportItem::ExportItem(std::string filter, std::string room, std::string title, int slots, Loader loader)
    : filter(std::move(filter)),
      room(std::move(room)),
      translatedTitle(std::move(title)),
      pictures_(size_t(std::max(slots, 0))),
      loader_(std::move(loader)) {}

// The null loader marks an item of renders, and Loading tells the two kinds apart by it. The slots
// are counted before the records are moved into their field.
ExportItem::ExportItem(std::string filter, std::string title, Records projects)
    : ExportItem(std::move(filter), "", std::move(title), int(projects.size()), nullptr) {
    projects_ = std::move(projects);
}

ExportItem::~ExportItem() = default;

std::string ExportItem::PdfTitle(int number) const {
    std::vector<Caption> parts{translatedTitle};
    if (!room.empty()) parts.insert(parts.begin(), {room, ":", " "});
    if (number > 0) parts.insert(parts.end(), {" ", ToText(number)});
    return parts.size() == 1 ? translatedTitle : I18n::Concat(parts);
}

// Null before SetCommand, after the list was disposed, and for a slot beyond its cells, so callers
// must test it.
ExportPlanGalleryItem* ExportItem::Cell(size_t slot) const {
    if (!command_ || command_->IsDisposed() || slot >= command_->Items().size()) return nullptr;
    return dynamic_cast<ExportPlanGalleryItem*>(command_->Items()[slot].Get());
}

bool ExportItem::GetWantToExport(int slot) const {
    const ExportPlanGalleryItem* cell = Cell(size_t(slot));
    return !cell || cell->CheckForExport();
}

int ExportItem::WantedCount() const {
    int count = 0;
    for (int slot = 0; slot < int(pictures_.size()); slot++) count += GetWantToExport(slot);
    return count;
}

// Hands over the previews that were made before the cells were known; Packing delivers the later
// ones.
void ExportItem::SetCommand(const Ref<PagesCommand>& command) {
    command_ = command;
    for (size_t slot = 0; slot < pictures_.size(); slot++)
        if (pictures_[slot].preview && Cell(slot)) Cell(slot)->OnTextureLoaded(pictures_[slot].preview);
}

void ExportItem::LoadTextures() {
    if (state_ != State::Waiting) return;
    state_ = State::Loading;
    StartRoutine(*this, Loading(this));
}

Routine ExportItem::Loading(WeakRef<ExportItem> item) {
    // Also after a failure, or those who wait would do so for ever.
    struct Ending {
        WeakRef<ExportItem> item;
        ~Ending() {
            if (item) item->state_ = State::Loaded;
        }
    } const ending{item};

    std::vector<Ref<Texture>> drawn;
    // A loader that answers nullopt is asked again in the next frame. Items of renders have no
    // loader and skip this loop.
    while (item && item->loader_) {
        // Not before the models have come, or boxes would stand in the furniture's place.
        if (auto all = SceneObjectFactory::AllLoadingAssetObjectsCount() > 0 ? std::nullopt : item->loader_()) {
            drawn = std::move(*all);
            break;
        }
        co_await NextFrame();
    }
    if (!item) co_return;
    // A loader may give fewer pictures than there are slots, such as none once its room is gone.
    // The missing ones become null and end as empty slots.
    drawn.resize(item->pictures_.size());
    for (size_t slot = 0; item && slot < drawn.size(); slot++) {
        Ref<Texture> texture = std::exchange(drawn[slot], nullptr);
        if (!item->loader_) {
            // The outer optional says whether the answer has come, the Ref inside whether there is
            // a picture. It is shared because the callback may outlive this routine.
            const auto photo = std::make_shared<std::optional<Ref<Texture>>>();
            item->projects_[slot]->LoadTextureAsync([photo](Ref<Texture> loaded) { *photo = loaded; }, true, false);
            while (!*photo) co_await NextFrame();
            texture = **photo ? (**photo)->Copy() : nullptr;  // others may show it
        }
        co_await Packing(item, slot, std::move(texture));
    }
}

Routine ExportItem::Packing(WeakRef<ExportItem> item, size_t slot, Ref<Texture> texture) {
    Picture picture;
    if (texture && !texture->IsEmpty()) {
        // 320 is the width of a cell. A scale of 1 or 2 gives a side of 640, a scale of 3 gives
        // 960.
        const float previewSide = 320 * std::max(2.f, Device::DpiScale());
        // The thread works on the texture itself, which the routine's parameter keeps alive. If
        // the routine's frame is destroyed meanwhile, the future's destructor first waits for the
        // thread to end.
        auto packing = std::async(std::launch::async, Pack, std::ref(*texture), previewSide);
        while (packing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) co_await NextFrame();
        picture = {packing.get(), texture};
    }
    if (!item) co_return;
    // The cell is told even without a picture, since null is its sign that none will come. This
    // reads the preview, so it has to stand before the move.
    if (ExportPlanGalleryItem* cell = item->Cell(slot)) cell->OnTextureLoaded(picture.preview);
    item->pictures_[slot] = std::move(picture);
}

std::vector<Ref<ExportItem>> ItemsOf(const ExportList& list) {
    std::vector<Ref<ExportItem>> items;
    for (const ExportEntry& entry : list) items.insert(items.end(), entry.items.begin(), entry.items.end());
    return items;
}

}  // namespace app
