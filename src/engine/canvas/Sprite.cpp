/*
 * Finds the sprite for a resource path and keeps it for later calls. Load looks in the store
 * first, then takes an icon font glyph, either named by the path or listed in icons.xml, and
 * otherwise a packaged picture. Failures are stored as null. ForgetUnused empties the store of
 * what nobody else holds.
 */
#include "engine/canvas/Sprite.h"

#include <pugixml.hpp>

#include <map>

#include "engine/base/Log.h"
#include "engine/canvas/Fonts.h"
#include "engine/canvas/Templates.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"

namespace engine {

namespace {

struct IconGlyph {
    std::string glyph;
    Color tint;
    std::string picture;  // a packaged one, in place of a glyph
};

struct Store {
    std::map<std::string, IconGlyph, std::less<>> icons;  // by normalized resource path
    std::map<std::string, Ref<Sprite>, std::less<>> loaded;
    bool areIconsRead = false;
};

Store& All() {
    static auto* store = new Store();
    return *store;
}

// "gui/icons/other/back@2x.png" is the icon "other/back".
std::string IconPath(std::string path) {
    for (const std::string_view folder : {"gui/icons/", "gui/icons2/"})
        if (path.starts_with(folder)) path.erase(0, folder.size());
    // The extension goes first, as it stands behind "@2x"; a dot in a folder's name is left alone.
    if (const size_t dot = path.rfind('.'); dot != std::string::npos && path.find('/', dot) == std::string::npos)
        path.erase(dot);
    if (path.ends_with("@2x") || path.ends_with("@3x")) path.erase(path.size() - 3);
    return path;
}

const IconGlyph* FindIcon(const std::string& path) {
    Store& store = All();
    if (!store.areIconsRead) {
        // Set before reading, so that a missing or damaged file isn't read at every lookup.
        store.areIconsRead = true;
        pugi::xml_document document;
        const auto text = Resources::Read("icons.xml");
        if (text && !document.load_buffer(text->data(), text->size())) Log::Error("icons.xml is damaged");
        for (const auto icon : document.document_element().children("Icon")) {
            Color tint;
            if (const auto color = icon.attribute("tint"))
                Guarded("icons.xml", [&] { tint = Templates::Parse<Color>(color.value()); });
            // The path is used as written, so it must already have IconPath's short form to be
            // found.
            store.icons[icon.attribute("path").value()] = {icon.attribute("glyph").value(), tint,
                                                           icon.attribute("picture").value()};
        }
    }
    // The pointer stays good, since map nodes don't move and the icons are filled in once.
    const auto found = store.icons.find(IconPath(path));
    return found == store.icons.end() ? nullptr : &found->second;
}

}  // namespace

Sprite::Sprite(Ref<Texture> texture, Vec2 pivot, float pixelsPerUnit)
    : Sprite(texture, texture ? Rect{0, 0, float(texture->Width()), float(texture->Height())} : Rect(), pivot,
             pixelsPerUnit) {}

Sprite::Sprite(Ref<Texture> texture, Rect pixels, Vec2 pivot, float pixelsPerUnit)
    : texture_(std::move(texture)), pixels_(pixels), pivot_(pivot), pixelsPerUnit_(pixelsPerUnit) {}

Ref<Sprite> Sprite::Load(std::string_view resourcePath) {
    const std::string path = Resources::Normalized(resourcePath);
    const auto [entry, isNew] = All().loaded.try_emplace(path);
    // A stored null goes on: a glyph is tried again, while a picture is not, because isNew guards
    // it below.
    if (!isNew && (entry->second || path.empty())) return entry->second;
    const bool isGlyph = path.starts_with("icon:");
    const IconGlyph* icon = isGlyph ? nullptr : FindIcon(path);
    const bool isPicture = icon && !icon->picture.empty();
    if (isGlyph || (icon && !isPicture)) {
        const uint32_t glyph = Fonts::IconGlyph(isGlyph ? path.substr(5) : icon->glyph);
        if (glyph) return entry->second = Make<Sprite>(glyph, icon ? icon->tint : Color());
        Log::Warning("Sprite: the icon font has no glyph for " + path);
    }
    const Ref<Texture> texture = isNew ? Pictures::Packaged(isPicture ? icon->picture : path) : nullptr;
    if (texture && !texture->IsEmpty()) entry->second = Make<Sprite>(texture);
    return entry->second;
}

void Sprite::ForgetUnused() {
    auto& loaded = All().loaded;
    for (auto entry = loaded.begin(); entry != loaded.end();) {
        // With the store's own reference gone, Lock succeeds only if someone else holds the
        // sprite. Null entries go too, so a picture not found before is tried again at the next
        // Load.
        const WeakRef<Sprite> held = entry->second;
        entry->second = nullptr;
        entry->second = held.Lock();
        entry = entry->second ? std::next(entry) : loaded.erase(entry);
    }
}

}  // namespace engine
