#include <dlfcn.h>

#include <cstdlib>

#include "engine/render/Gpu.h"

// The graphics library reserves room for some 3,000 parts of a scene, has no setting for it, and writes past the end
// when there are more. So its two stores are made here, several times as large: a program's own functions go before
// those of the same name in a shared library.

namespace engine {

namespace {

constexpr size_t kTimes = 8;
bool isQueueWide = false, areHandlesMany = false;

template <class Function>
Function* Original(Function*, const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

#define QUEUE "_ZN8filament7backend18CommandBufferQueueC1Emm"
#define HANDLES "_ZN8filament12OpenGLDriver15HandleAllocatorC1ERKN5utils8HeapAreaE"

// What one pass tells the driver. `least`: bytes that are free when a pass begins.
void MakeQueue(void* queue, size_t least, size_t all) asm(QUEUE);
void MakeQueue(void* queue, size_t least, size_t all) {
    Original(MakeQueue, QUEUE)(queue, least * kTimes, all * kTimes);
    isQueueWide = true;
}

// What stands for each buffer, material and part. `area`: its begin and its end; the library frees it.
void MakeHandles(void* handles, char** area) asm(HANDLES);
void MakeHandles(void* handles, char** area) {
    const size_t size = size_t(area[1] - area[0]) * kTimes;
    if (auto* larger = static_cast<char*>(std::malloc(size))) {
        std::free(area[0]);
        area[0] = larger, area[1] = larger + size;
        areHandlesMany = true;
    }
    Original(MakeHandles, HANDLES)(handles, area);
}

// The next limit is its list of what to draw: 16,384 parts, and it doesn't look there either.
int Gpu::MostParts() { return isQueueWide && areHandlesMany ? 15000 : 2900; }

}  // namespace engine
