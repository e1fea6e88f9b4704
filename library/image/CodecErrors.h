// libpng and libjpeg report errors by a `longjmp`, which skips destructors. So functions that call them hold
// only plain data, and objects that own memory live in the callers of those functions.
#pragma once

#include <csetjmp>
#include <cstdio>

#include <jpeglib.h> // needs the one before
#include <png.h>

namespace ReRuv {

[[noreturn]] inline void JumpBackFromPng(png_structp png, png_const_charp) { png_longjmp(png, 1); }
inline void IgnorePngWarning(png_structp, png_const_charp) {}

struct JpegErrors : jpeg_error_mgr {
    std::jmp_buf recovery;

    [[noreturn]] static void JpegErrorExit(j_common_ptr jpeg) {
        std::longjmp(static_cast<JpegErrors*>(jpeg->err)->recovery, 1);
    }

    JpegErrors() {
        jpeg_std_error(this);
        error_exit = JpegErrorExit;
        output_message = [](j_common_ptr) {};
    }
};

} // namespace ReRuv
