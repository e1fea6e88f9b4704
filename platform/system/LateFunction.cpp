/*
 * One symbol is resolved with dlopen and dlsym; a missing library and a missing symbol alike end
 * in null.
 */
#include "platform/system/LateFunction.h"

#include <dlfcn.h>

#include <cstdio>

namespace Platform {

void* FindLateFunction(const char* library, const char* name) {
    void* opened = dlopen(library, RTLD_LAZY | RTLD_LOCAL); // never closed
    void* function = opened ? dlsym(opened, name) : nullptr;
    if (!function) std::fprintf(stderr, "%s: %s\n", name, dlerror());
    return function;
}

} // namespace Platform
