// A function of a large C library that most games never need. The library is loaded at the first call and
// stays, so the start waits neither for it nor for the many libraries that it needs.
#pragma once

#include <mutex>
#include <utility>

namespace Platform {

// Loads the library if necessary and returns the function. If the library is not installed, it prints a line
// and returns null. Changes of LD_LIBRARY_PATH after the program's start have no effect.
void* FindLateFunction(const char* library, const char* name);

template <class Pointer>
// Gives the type of a function without its attributes, which template arguments can't have.
Pointer PlainPointer(Pointer function);

template <class Pointer>
class LateFunction {
public:
    constexpr LateFunction(const char* library, const char* name) : library(library), name(name) {}

    // Can be called from any thread. Returns zero if the library is missing, so callers fail to create its
    // objects.
    template <class... Arguments>
    auto operator()(Arguments&&... arguments) {
        std::call_once(lookedFor,
                       [&] { found = reinterpret_cast<Pointer>(FindLateFunction(library, name)); });
        using Result = decltype(found(std::forward<Arguments>(arguments)...));
        return found ? found(std::forward<Arguments>(arguments)...) : Result();
    }

private:
    const char *library, *name;
    std::once_flag lookedFor;
    Pointer found = nullptr;
};

} // namespace Platform

// Declares a late function in `Platform`, where it hides the one from the library's header. Calls look the
// same.
#define LATE_FUNCTION(library, name)                                                                         \
    inline LateFunction<decltype(PlainPointer(::name))> name { library, #name }
