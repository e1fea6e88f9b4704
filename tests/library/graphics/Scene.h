// A small screen on the software renderer. Its picture is compared as text, with a letter for each colour and
// a dot for black.
#pragma once

#include "library/core/Log.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "library/image/BaseImage.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <string_view>

struct Scene : testing::Test {
    static constexpr int Width = 12, Height = 6;

    void SetUp() override {
        ReRuv::SetLogEnabled(false); // failed loads are part of the tests
        ReRuv::SetScreenMode(Width, Height, 32, 60);
        ASSERT_EQ(ReRuv::Graphics_Initialize(), 0);
        ReRuv::InitializeSoftImages();
    }
    void TearDown() override {
        ReRuv::TerminateSoftImages();
        ReRuv::Graphics_Shutdown();
    }

    static uint32_t ColorOf(char letter) {
        return ReRuv::GetScreenColorValue(0, 0, letter == '.' ? 0 : letter);
    }

    // Makes an image from rows of letters. With alpha, dots are transparent.
    static ReRuv::BaseImage Image(std::initializer_list<std::string_view> rows, bool alpha = false) {
        ReRuv::BaseImage image;
        const int width = int(rows.begin()->size()), height = int(rows.size());
        alpha ? ReRuv::MakeBaseImageARGB8(width, height, image)
              : ReRuv::MakeBaseImageXRGB8(width, height, image);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const char letter = rows.begin()[y][size_t(x)];
                const uint32_t pixel = letter == '.' ? 0 : ReRuv::PackColorARGB(0, 0, letter, 255);
                std::memcpy(image.At(x, y), &pixel, sizeof pixel);
            }
        return image;
    }
    static int Graph(std::initializer_list<std::string_view> rows, bool alpha = false) {
        return ReRuv::CreateGraphFromBaseImage(Image(rows, alpha));
    }

    // Returns what the screen shows, and clears it. "?" stands for a colour that is no letter.
    static std::string Shown() {
        std::string text;
        for (int y = 0; y < Height; ++y) {
            text += "\n";
            for (int x = 0; x < Width; ++x) {
                const auto color = uint32_t(ReRuv::GetDrawScreenPixel(x, y)) & 0xFFFFFF;
                text += color == 0 ? '.' : color < 127 ? char(color) : '?';
            }
        }
        ReRuv::ClearDrawTarget();
        return text;
    }
};
