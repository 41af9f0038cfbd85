/*
 * Gathers a description of the machine from the kernel, the system's files and the graphics
 * driver. Read fills the texts first and then lets ReadGraphics open a hidden window with a
 * context of its own, because the driver answers only while a context is current. Whatever can't
 * be found out keeps its empty or zero default.
 */
#include "engine/native/SystemFacts.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_opengl.h>
#include <glib.h>
#include <sys/utsname.h>

#include "engine/base/Files.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace engine {

namespace {

// Drivers tell their memory in one of two ways.
int GraphicsMemory() {
    constexpr GLenum kKilobytesOnTheCard = 0x9047;
    constexpr int kMegabytesOfTheRenderer = 0x8187;
    GLint kilobytes = 0;
    // Asking a driver for a value it doesn't know would raise a GL error, so the extension is
    // checked first.
    if (SDL_GL_ExtensionSupported("GL_NVX_gpu_memory_info"))
        if (const auto get = reinterpret_cast<decltype(&glGetIntegerv)>(SDL_GL_GetProcAddress("glGetIntegerv")))
            get(kKilobytesOnTheCard, &kilobytes);
    // Kilobytes become whole megabytes: 8,388,608 gives 8192. Zero means this way told nothing,
    // and the other one is tried.
    if (kilobytes > 0) return kilobytes / 1024;
    using Query = int (*)(int, unsigned*);
    const auto query = reinterpret_cast<Query>(SDL_GL_GetProcAddress("glXQueryCurrentRendererIntegerMESA"));
    unsigned megabytes = 0;
    return query && query(kMegabytesOfTheRenderer, &megabytes) ? int(megabytes) : 0;
}

// Only a context can be asked, and the renderer keeps its own to itself.
void ReadGraphics(SystemFacts& facts) {
    // The library stays loaded: the renderer needs it next.
    if (!SDL_WasInit(SDL_INIT_VIDEO) || SDL_GL_LoadLibrary(nullptr) != 0) return;
    // The window is never shown; it exists because a context needs one.
    SDL_Window* window = SDL_CreateWindow("", 0, 0, 1, 1, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    if (!window) return;
    if (const SDL_GLContext context = SDL_GL_CreateContext(window)) {
        const auto get = reinterpret_cast<decltype(&glGetString)>(SDL_GL_GetProcAddress("glGetString"));
        const auto text = [&](GLenum name) {
            const GLubyte* value = get ? get(name) : nullptr;
            return value ? reinterpret_cast<const char*>(value) : "";
        };
        // The driver owns these texts, so they are copied into the facts before the context goes.
        facts.graphics = text(GL_RENDERER);
        facts.shaderLevel = text(GL_SHADING_LANGUAGE_VERSION);
        facts.graphicsMemory = GraphicsMemory();
        SDL_GL_DeleteContext(context);
    }
    SDL_DestroyWindow(window);
}

}  // namespace

SystemFacts SystemFacts::Read() {
    SystemFacts facts;
    utsname kernel{};
    uname(&kernel);
    facts.name = kernel.nodename;
    // The file ends with a line break, which Trimmed takes off. Where it can't be read, the
    // processor's architecture stands in, such as "x86_64".
    facts.model = Trimmed(ReadFile("/sys/class/dmi/id/product_name").value_or(kernel.machine));
    facts.system = Concat(std::string(kernel.sysname), " ", std::string(kernel.release));
    // The distribution goes in front, as in "Debian GNU/Linux 12 (bookworm), Linux 6.1.0". GLib
    // allocates the text, so it is freed here.
    if (char* distribution = g_get_os_info(G_OS_INFO_KEY_PRETTY_NAME)) {
        facts.system = Concat(std::string(distribution), ", ", facts.system);
        g_free(distribution);
    }
    ReadGraphics(facts);
    return facts;
}

}  // namespace engine
