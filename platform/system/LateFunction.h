// A function of a large C library that most games never need. The library is loaded at the first call and
// stays, so the start waits neither for it nor for the many libraries that it needs.
#pragma once

#include <mutex>
#include <utility>

namespace Platform {

// Null, and a line on the terminal, when the library is not installed. The library is searched where the
// system searched at the program's start.
void* FindLateFunction(const char* library, const char* name);

template <class Pointer>
Pointer PlainPointer(Pointer function); // without its attributes, which a template does not take

template <class Pointer>
class LateFunction {
public:
    constexpr LateFunction(const char* library, const char* name) : library(library), name(name) {}

    // For any thread. Without its library it answers zero: the library's objects can't be made.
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

// For use in `Platform`, where it hides the function of the library's header: calls look the same as without
// it.
#define LATE_FUNCTION(library, name)                                                                         \
    inline LateFunction<decltype(PlainPointer(::name))> name { library, #name }
