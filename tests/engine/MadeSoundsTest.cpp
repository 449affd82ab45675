/*
 * Decodes the game's sound files and checks length, level, hiss and loss on small speakers against
 * limits for each kind of sound. Listen reads a file with libsndfile and sends each channel
 * through pairs of high-pass filters while it sums up energy. The test also compares the table
 * kKinds with the folder, so a sound without an entry fails, as does an entry without a sound.
 * Paths are relative, so it has to run where assets/ lies.
 */
#include <gtest/gtest.h>
#include <sndfile.h>

#include <cmath>
#include <filesystem>
#include <set>
#include <sstream>
#include <vector>

namespace {

/// What a listener notices of a sound. Levels are in decibels below full scale.
struct Heard {
    // A file that cannot be opened gives zeros throughout, which the test rejects, as no kind
    // allows a length of 0.
    double seconds = 0;
    double loudest = 0;    ///< of its twentieths of a second
    double hiss = 0;       ///< the share of its energy above 16 kHz, in percent
    double lostWhenSmall;  ///< what small speakers, which play nothing below 400 Hz, take from the loudest
};

/// Lets pass what lies above a frequency; two in a row fall by 24 dB with each octave below it.
class HighPass {
  public:
    // Coefficients of a second-order filter, divided by 1 + width so that the newest output needs
    // no factor. hertz must lie below half of perSecond. steepness is the gain at hertz itself:
    // 0.54 and 1.31 in a row make 0.71, a loss of 3 dB.
    HighPass(double hertz, int perSecond, double steepness) {
        const double turn = 2 * M_PI * hertz / perSecond, width = std::sin(turn) / 2 / steepness;
        m_in = (1 + std::cos(turn)) / 2 / (1 + width);
        m_before = -2 * std::cos(turn) / (1 + width);
        m_earlier = (1 - width) / (1 + width);
    }
    // Index 0 holds the previous sample, index 1 the one before. The inputs weigh 1, -2 and 1, so
    // a constant level cancels out.
    double operator()(double in) {
        const double out =
            m_in * (in - 2 * m_ins[0] + m_ins[1]) - m_before * m_outs[0] - m_earlier * m_outs[1];
        m_ins[1] = std::exchange(m_ins[0], in);
        m_outs[1] = std::exchange(m_outs[0], out);
        return out;
    }

  private:
    double m_in, m_before, m_earlier, m_ins[2]{}, m_outs[2]{};
};

double Decibels(double energy) {
    // The energy is a mean square, hence 10 and not 20: 0.01 gives -20. The lower bound turns
    // silence into -120 instead of minus infinity.
    return 10 * std::log10(std::max(energy, 1e-12));
}

Heard Listen(const std::filesystem::path& path) {
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file) return {};
    std::vector<float> samples(static_cast<size_t>(info.frames * info.channels));
    for (sf_count_t done = 0, read = 1; read > 0; done += read)
        read = sf_readf_float(file, samples.data() + done * info.channels,
                              std::min<sf_count_t>(4096, info.frames - done));
    sf_close(file);

    const size_t frames = samples.size() / static_cast<size_t>(info.channels);
    const auto block = static_cast<size_t>(info.samplerate / 20);
    double all = 0, high = 0, loudest = 0, loudestWhenSmall = 0;
    for (int channel = 0; channel < info.channels; ++channel) {
        // Filters remember past samples, so each channel gets its own, starting from silence.
        HighPass small[]{{400, info.samplerate, 0.54}, {400, info.samplerate, 1.31}};
        HighPass hiss[]{{16000, info.samplerate, 0.54}, {16000, info.samplerate, 1.31}};
        double whole = 0, bright = 0;
        for (size_t i = 0; i < frames; ++i) {
            const double value =
                samples[i * static_cast<size_t>(info.channels) + static_cast<size_t>(channel)];
            all += value * value;
            high += std::pow(hiss[1](hiss[0](value)), 2);
            whole += value * value;
            bright += std::pow(small[1](small[0](value)), 2);
            // The sums below are closed at the last frame of a block, such as 2,399 at 48,000 a
            // second, or of the file. exchange then empties them for the next block.
            if (i % block < block - 1 && i + 1 < frames) continue;
            loudest = std::max(loudest, std::exchange(whole, 0));
            loudestWhenSmall = std::max(loudestWhenSmall, std::exchange(bright, 0));
        }
    }
    // The level is the mean square of the loudest block in any channel. The loss on small speakers
    // compares two sums over the same block length, so it needs no division; the two may come from
    // different blocks.
    return {static_cast<double>(frames) / info.samplerate, Decibels(loudest / static_cast<double>(block)),
            100 * high / all, Decibels(loudest) - Decibels(loudestWhenSmall)};
}

struct Kind {
    const char* files;
    double shortest, longest, softest, loudest, mostHiss, mostLostWhenSmall;
};
// Where shortest equals longest, as with 16 and 16 for the battle music, the length must match
// exactly. A new .ogg file needs its name in here.
constexpr Kind kKinds[] = {
    {"click_1 click_2 click_3 tick close pick_up put_down", 0.05, 0.2, -23, -16, 0.5, 6},
    {"error count stamp bell coin elixir", 0.2, 1.6, -19, -9, 0.5, 6},
    {"clash_1 clash_2 clash_3 arrow_1 arrow_2 arrow_3 whoosh", 0.2, 0.6, -20, -14, 0.5, 8},
    {"death_1 death_2 death_3 death_4 death_5", 0.4, 0.9, -19, -14, 0.5, 6},
    {"spell_fire_1 spell_fire_2 spell_fire_3 spell_frost_1 spell_frost_2 spell_frost_3 spell_lightning_1 "
     "spell_lightning_2 spell_lightning_3 spell_light spell_dark",
     0.3, 1.5, -22, -13, 1.5, 6},
    {"explosion heart_breaks slide_stop fire_bursts_1 fire_bursts_2 fire_bursts_3 ice_bursts_1 ice_bursts_2 "
     "ice_bursts_3",
     0.3, 2, -20, -11, 1.5, 12},
    {"reward reward_gold rank lid coins charge gem quest upgrade", 0.5, 4, -22, -14, 0.5, 6},
    {"won lost drawn cheer berserk", 2, 4.5, -18, -13, 0.5, 8},
    {"boss_appears boss_falls boss_escapes", 2, 3.5, -15, -11, 0.5, 6},
    {"skull_appears skull_talks_1 skull_talks_2 skull_talks_3", 0.7, 1.3, -23, -14, 0.5, 6},
    {"title_men title_women", 5, 6, -17, -12, 0.5, 6},
    {"crowd_loop clash_loop steps_loop dogs_loop monsters_loop crows_loop toads_loop beasts_loop bones_loop",
     3, 6, -22, -14, 0.5, 6},
    {"gear_loop slide_loop prayers_loop wind_loop water_loop camp_loop", 1, 30, -23, -13, 0.5, 13},
    {"battle_drums battle_horns battle_lutes battle_choir", 16, 16, -20, -9, 0.5, 6.5},
    {"music_lobby music_dance music_evening music_naming music_offer music_rest", 14, 80, -18, -13, 0.5, 6},
};

/// Whoever composes them anew hears a few; the others are measured.
TEST(MadeSounds, HaveALevelALengthAndNoHiss) {
    std::set<std::string> unknown;
    for (const auto& entry : std::filesystem::directory_iterator("assets/sounds/Game.bank"))
        if (entry.path().extension() == ".ogg") unknown.insert(entry.path().stem());
    for (const Kind& kind : kKinds) {
        std::istringstream files(kind.files);
        for (std::string name; files >> name;) {
            SCOPED_TRACE(name);
            const Heard heard = Listen("assets/sounds/Game.bank/" + name + ".ogg");
            EXPECT_GE(heard.seconds, kind.shortest);
            EXPECT_LE(heard.seconds, kind.longest);
            EXPECT_GE(heard.loudest, kind.softest);
            EXPECT_LE(heard.loudest, kind.loudest);
            EXPECT_LE(heard.hiss, kind.mostHiss);
            EXPECT_LE(heard.lostWhenSmall, kind.mostLostWhenSmall);
            unknown.erase(name);
        }
    }
    // The message is put together only on failure, so begin() is not read from an empty set.
    EXPECT_TRUE(unknown.empty()) << *unknown.begin() << " is of no kind";
}

}  // namespace
