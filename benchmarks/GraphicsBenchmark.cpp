// The software renderer against SDL's blits and pixman, on 32-bit images of a game's screen.
#include "benchmarks/Comparison.h"

#include "library/graphics/software/SoftwareDraw.h"

#include <SDL.h>
#include <cstring>
#include <pixman.h>
#include <random>

using namespace ReRuv;

namespace {

constexpr int Width = 1280, Height = 720;

// The same pixels in the image type of each contender.
struct Image {
    // Holds the pixels for all three: the SDL surface and the pixman image below are views of the
    // same memory with the same pitch. It has to outlive them, and whatever one contender draws
    // the others see.
    SoftwareImage ours;
    SDL_Surface* sdl = nullptr;
    pixman_image_t* pixman = nullptr;

    Image(int width, int height, bool alpha) {
        MemImgSetup(ours, width, height, {.format = Rgb32, .alpha = alpha});
        ours.shared->transparent = alpha;
        const int pitch = ours.shared->pitch;
        sdl = SDL_CreateRGBSurfaceWithFormatFrom(ours.pixels, width, height, 32, pitch,
                                                 alpha ? SDL_PIXELFORMAT_ARGB8888 : SDL_PIXELFORMAT_RGB888);
        // Set for both cases, so that SDL blends exactly those images that carry alpha and copies
        // the others outright.
        SDL_SetSurfaceBlendMode(sdl, alpha ? SDL_BLENDMODE_BLEND : SDL_BLENDMODE_NONE);
        pixman = pixman_image_create_bits(alpha ? PIXMAN_a8r8g8b8 : PIXMAN_x8r8g8b8, width, height,
                                          reinterpret_cast<uint32_t*>(ours.pixels), pitch);
    }

    // A third transparent, a third opaque, a third in between, in runs as real pictures have them.
    void FillLikeAPicture() {
        std::mt19937 random(5);
        // Treats the image as one block of width * height pixels, which requires a pitch of width
        // * 4 without gaps between the rows. The peers that use memcpy and memset on whole images
        // rely on the same.
        auto* pixels = reinterpret_cast<uint32_t*>(ours.pixels);
        for (int i = 0; i < ours.width * ours.height;) {
            const uint32_t kind = random() % 3;
            // A run has 1 to 60 pixels of one kind and may go on into the next row. Within a run
            // of the third kind each pixel draws its own alpha.
            for (int run = 1 + int(random() % 60); run > 0 && i < ours.width * ours.height; --run, ++i) {
                const uint32_t alpha = kind == 0 ? 0 : kind == 1 ? 255 : uint32_t(random() % 256);
                // pixman expects premultiplied colours, so no channel may exceed alpha.
                pixels[i] = alpha << 24 | (alpha / 2) * 0x10101;
            }
        }
    }
};

constexpr SoftwareDrawState Plain{.area = {0, 0, Width, Height}};
constexpr SoftwareDrawState Translucent{.area = Plain.area, .blendMode = BlendAlpha, .blendParam = 128};

template <class Draw>
void ForEachTile(const Draw& draw) {
    // Only whole tiles are drawn: 22 rows of 40, which is 880 tiles. The last row ends at 704, so
    // the lowest 16 lines of the screen stay untouched.
    for (int y = 0; y + 32 <= Height; y += 32)
        for (int x = 0; x < Width; x += 32) draw(x, y);
}

} // namespace

int main(int argc, char** argv) {
    // Static, so that the functions given to Compare can use the images without capturing them.
    static Image screen(Width, Height, false), picture(Width, Height, false), sprite(Width, Height, true);
    static Image small(Width / 2, Height / 2, false), smallSprite(Width / 2, Height / 2, true);
    // The screen is not filled because it is only drawn to. No contender clears it, so each one
    // draws over what the last has left.
    for (Image* image : {&picture, &sprite, &small, &smallSprite}) image->FillLikeAPicture();

    Compare("copy",
            [] {
                MemImgBlit({screen.ours, Plain}, picture.ours, 0, 0, false, nullptr);
            },
            {{"SDL2", [] { SDL_BlitSurface(picture.sdl, nullptr, screen.sdl, nullptr); }},
             {"pixman",
              [] {
                  pixman_image_composite32(PIXMAN_OP_SRC, picture.pixman, nullptr, screen.pixman, 0, 0, 0, 0,
                                           0, 0, Width, Height);
              }},
             {"memcpy",
              [] { std::memcpy(screen.ours.pixels, picture.ours.pixels, size_t(Width) * Height * 4); }}});
    Compare("alpha blend",
            [] {
                MemImgBlit({screen.ours, Plain}, sprite.ours, 0, 0, true, nullptr);
            },
            {{"SDL2", [] { SDL_BlitSurface(sprite.sdl, nullptr, screen.sdl, nullptr); }},
             {"pixman", [] {
                  pixman_image_composite32(PIXMAN_OP_OVER, sprite.pixman, nullptr, screen.pixman, 0, 0, 0, 0,
                                           0, 0, Width, Height);
              }}});
    Compare("stretch",
            [] {
                MemImgStretchBlit({screen.ours, Plain}, small.ours, 0, 0, Width, Height, false, nullptr);
            },
            {{"SDL2", [] { SDL_BlitScaled(small.sdl, nullptr, screen.sdl, nullptr); }},
             {"pixman", [] {
                  // A pixman transform leads from the target back to the source, so doubling the
                  // size takes a scale of one half: target column 100 reads source column 50. It
                  // stays set on the image, which is harmless to the other comparisons because
                  // they do not use this image with pixman.
                  pixman_transform_t half;
                  pixman_transform_init_scale(&half, pixman_fixed_1 / 2, pixman_fixed_1 / 2);
                  pixman_image_set_transform(small.pixman, &half);
                  pixman_image_composite32(PIXMAN_OP_SRC, small.pixman, nullptr, screen.pixman, 0, 0, 0, 0, 0,
                                           0, Width, Height);
              }}});
    Compare("stretch with alpha",
            [] {
                MemImgStretchBlit({screen.ours, Plain}, smallSprite.ours, 0, 0, Width, Height, true, nullptr);
            },
            {{"SDL2", [] { SDL_BlitScaled(smallSprite.sdl, nullptr, screen.sdl, nullptr); }},
             {"pixman", [] {
                  pixman_transform_t half;
                  pixman_transform_init_scale(&half, pixman_fixed_1 / 2, pixman_fixed_1 / 2);
                  pixman_image_set_transform(smallSprite.pixman, &half);
                  pixman_image_composite32(PIXMAN_OP_OVER, smallSprite.pixman, nullptr, screen.pixman, 0, 0,
                                           0, 0, 0, 0, Width, Height);
              }}});
    // A map: whole tiles below, tiles with clear pixels above.
    Compare("map of 32 x 32 tiles",
            [] {
                // The order matters: the picture without alpha covers the ground, then the sprite
                // is blended over it.
                for (Image* layer : {&picture, &sprite})
                    ForEachTile([&](int x, int y) {
                        SoftwareImage tile;
                        // Halving the position gives each place its own part of the source, in
                        // steps of 16 pixels, and stays well inside it: the last tile, at (1248,
                        // 672), is read from (624, 336).
                        MemImgMakeSubImage(tile, layer->ours, x / 2, y / 2, 32, 32);
                        MemImgBlit({screen.ours, Plain}, tile, x, y, true, nullptr);
                    });
            },
            {{"SDL2",
              [] {
                  for (Image* layer : {&picture, &sprite})
                      ForEachTile([&](int x, int y) {
                          const SDL_Rect tile{x / 2, y / 2, 32, 32};
                          // Made anew for each tile and not const, because SDL writes the clipped
                          // rectangle back into it.
                          SDL_Rect at{x, y, 32, 32};
                          SDL_BlitSurface(layer->sdl, &tile, screen.sdl, &at);
                      });
              }},
             {"pixman", [] {
                  for (Image* layer : {&picture, &sprite})
                      ForEachTile([&](int x, int y) {
                          // The sprite needs OVER to blend by its alpha. For the picture SRC is
                          // enough, as it replaces the target.
                          pixman_image_composite32(layer == &sprite ? PIXMAN_OP_OVER : PIXMAN_OP_SRC,
                                                   layer->pixman, nullptr, screen.pixman, x / 2, y / 2, 0, 0,
                                                   x, y, 32, 32);
                      });
              }}});
    // SDL expects a finished pixel value, and 0x204060 is one in the screen's format, with red in
    // the third byte from below. The memset writes other bytes and only shows how fast memory can
    // be filled.
    Compare("filled box",
            [] {
                MemImgFillBox({screen.ours, Plain}, nullptr, 0x204060);
            },
            {{"SDL2", [] { SDL_FillRect(screen.sdl, nullptr, 0x204060); }},
             {"memset", [] { std::memset(screen.ours.pixels, 1, size_t(Width) * Height * 4); }}});
    Compare("translucent box",
            [] {
                MemImgFillBox({screen.ours, Translucent}, nullptr, 0x204060);
            },
            {{"pixman", [] {
                  // Channels have 16 bits here and are premultiplied: red 0x20 at half opacity
                  // becomes 0x10, so 0x1000, and likewise for green and blue.
                  const pixman_color_t color{0x1000, 0x2000, 0x3000, 0x8000};
                  const pixman_box32_t box{0, 0, Width, Height};
                  pixman_image_fill_boxes(PIXMAN_OP_OVER, screen.pixman, &color, 1, &box);
              }}});
    return RunComparisons(argc, argv);
}
