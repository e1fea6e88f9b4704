// Attributes for functions whose loops the compiler turns into vector code.
#pragma once

// Clang vectorises such loops anyway.
#ifdef __clang__
#define VECTOR_LOOPS
#else
#define VECTOR_LOOPS __attribute__((optimize("O3")))
#endif

// Compiles the function a second time for processors with AVX2. Not by Clang, which can't do that with
// templates, and not under the thread sanitizer: the program chooses the version before the sanitizer has
// started, and would crash.
#if defined(__x86_64__) && !defined(__clang__) && !defined(__SANITIZE_THREAD__)
#define ALSO_FOR_AVX2 __attribute__((target_clones("avx2", "default")))
#else
#define ALSO_FOR_AVX2
#endif
