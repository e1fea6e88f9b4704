/*
 * Checks how position, speed and room change what is heard of 3D sounds. The tests place an
 * emitter relative to the listener, pull frames from the fake device and compare the level of each
 * side or the pitch. Panning and distance have to work with all three kinds of mixing, while the
 * tests of Doppler shift and echo run with the voices. The last test needs no sound system and
 * looks at converted reverb presets alone.
 */
#include "tests/library/sound/SoundSystemRun.h"

namespace ReRuv {
namespace {

class SoundsInSpace : public SoundSystemRun {};

TEST_F(SoundsInSpace, MoveFromLeftToRightAndFadeWithTheDistance) {
    for (const OutputSettings& settings : {OwnMixing, Voices, Buffers}) {
        Restart(settings);
        const int handle = Play(Tone(441, 44100), {.is3D = true});
        const auto hearAt = [&](Vec3F position) {
            EXPECT_EQ(SetSoundHandleEmitter({.position = position}, handle), 0);
            // Leaves out the first frames after the move. At 441 Hz a period has 100 frames, so
            // the 200 pulled next contain the full peak twice.
            Pull(10);
            const std::vector<int> heard = Pull(200);
            return std::pair{Loudest(heard, 0), Loudest(heard, 1)};
        };
        double before = 0;
        for (const float x : {-4.0f, -2.0f, 0.0f, 2.0f, 4.0f}) {
            const auto [left, right] = hearAt({x, 0, 3});
            // The right side's part of the whole, independent of the distance. It has to grow by
            // more than 0.02 with each step to the right and be 0.5 in the middle.
            const double share = double(right) / (left + right);
            EXPECT_GT(share, before + 0.02) << x;
            EXPECT_NEAR(share, x < 0 ? 0.2 : x > 0 ? 0.8 : 0.5, x == 0 ? 0.01 : 0.2) << x;
            before = share;
        }
        const int near = hearAt({0, 0, 3.5f}).first;
        // Twice the distance leaves two thirds of the level, and the same distance behind the
        // listener leaves three quarters. At 15 nothing is left.
        EXPECT_NEAR(hearAt({0, 0, 7}).first, near * 2 / 3, near / 50);
        EXPECT_NEAR(hearAt({0, 0, -3.5f}).first, near * 3 / 4, near / 50); // behind the listener
        EXPECT_EQ(hearAt({0, 0, 15}).first, 0);
        EXPECT_EQ(hearAt({0, NAN, 1}).first, 0); // ignored, so the sound stays where it was
        // Loaded without is3D, so it can't take an emitter.
        EXPECT_EQ(SetSoundHandleEmitter({}, Load(Constant(1, 10))), -1);
    }
}

TEST_F(SoundsInSpace, SoundHigherWhenTheyComeNearer) {
    Restart(Voices);
    const int handle = Play(Tone(1000, 44100), {.is3D = true});
    SetSoundHandleFrequency(22050, handle);
    // Half the frequency makes 500 Hz of the 1000. The sound approaches at a fifth of the speed of
    // sound, which raises the pitch by 1 / (1 - 1 / 5) = 1.25 to 625 Hz.
    SetSoundHandleEmitter({.position = {0, 0, 3}, .velocity = {0, 0, -343.5f / 5}}, handle);
    EXPECT_NEAR(PitchOf(Pull(44100)), 500 * 1.25, 2);
}

// The handle stops after its 4410 frames, but the room goes on for 3 * 44100 = 132300 frames, and
// its level falls meanwhile.
TEST_F(SoundsInSpace, EchoForThreeSecondsAfterTheyStop) {
    Restart(Voices);
    const int handle = Load(Tone(441, 4410), {.is3D = true});
    SetSoundHandleEmitter({.position = {0, 0, 10}}, handle);
    PlaySoundHandle(handle, PlayOnce, 1);
    const int direct = Loudest(Pull(4410));
    EXPECT_EQ(IsSoundHandlePlaying(handle), 0);
    const int echo = Loudest(Pull(22050));
    EXPECT_GT(echo, direct / 50);
    EXPECT_LT(echo, direct);
    EXPECT_LT(Loudest(Pull(44100)), echo / 2);
    Pull(44100);
    // 22050 + 2 * 44100 + 21050 = 131300 frames after the end the echo still has to be there, and
    // 2000 later it has to be exactly 0. Raw samples are read because Pull would round a faint
    // echo to 0.
    EXPECT_NE(audio.Pump(22050 - 1000).back(), 0);
    Pull(2000);
    EXPECT_EQ(audio.Pump(1).back(), 0);
}

TEST_F(SoundsInSpace, EchoAsTheRoomOfTheirHandleDoes) {
    constexpr int NoEcho = 1, Hall = 9;
    Restart(Voices);
    const int handle = Load(Tone(441, 4410), {.is3D = true});
    SetSoundHandleEmitter({.position = {0, 0, 10}}, handle);
    for (const int preset : {Hall, NoEcho}) { // the second starts while the first still echoes
        ASSERT_EQ(SetSoundHandleReverbPreset(preset, handle), 0);
        PlaySoundHandle(handle, PlayOnce, 1);
        // Lets the 4410 frames of the sound pass, so that only an echo can be heard in the next
        // pull. For the second preset this also shows that nothing of the hall is left.
        Pull(5000);
        EXPECT_EQ(Loudest(Pull(4410)) > 10, preset == Hall);
    }
    EXPECT_EQ(SetSoundHandleReverbPreset(ReverbPresetCount, handle), -1);
}

TEST(ReverbPresets, AreConvertedWithinTheLimitsOfAReverb) {
    const ReverbParameters forest = ReverbPreset(0).value();
    EXPECT_EQ(forest.reflectionsDelay, 162u);
    EXPECT_EQ(forest.reverbDelay, 84);
    EXPECT_EQ(forest.lateDiffusion, 11);
    EXPECT_EQ(forest.highEqGain, 7);
    EXPECT_FLOAT_EQ(forest.reverbGain, -6.13f);
    EXPECT_EQ(ReverbPreset(1)->roomFilterMain, -100);
    EXPECT_EQ(ReverbPreset(3)->highEqGain, 4);
    EXPECT_EQ(ReverbPreset(18)->reflectionsDelay, 299u);
    // This decay is lengthened by half, from 1.65 to 2.475 seconds.
    EXPECT_FLOAT_EQ(ReverbPreset(21)->decayTime, 1.65f * 1.5f);
}

} // namespace
} // namespace ReRuv
