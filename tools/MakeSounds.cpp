// Composes the sample sounds and music of the game and writes them as OGG files. They are kept in the
// repository, so this is only needed for new ones. Those that are there stay as they are: delete the file of
// one that has to change.
//
//     clang++-19 -O3 -ffast-math -std=c++20 tools/MakeSounds.cpp -lsndfile -o build/make_sounds
//     build/make_sounds assets

#include <sndfile.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <limits>
#include <random>
#include <sstream>
#include <string>
#include <vector>

namespace {

// Samples per second, for each channel. Every length in seconds becomes a count of samples through
// this.
constexpr int kRate = 44100;
// One full turn of a sine in radians. Phases are counted in turns, so that 1 is a whole wave, and
// are multiplied by this only inside the sine.
constexpr double kTurn = 6.283185307179586;
using Wave = std::vector<float>;

// One source of chance for the whole program, so each draw moves all later ones until Save seeds
// it anew from the name of the sound. A fixed first seed makes a second run compose the same as
// the first.
std::minstd_rand g_chance(7);
float Chance(float from, float to) {
    return std::uniform_real_distribution<float>(from, to)(g_chance);
}

// Cuts off the fraction: 0.005 seconds are 220.5 samples and become 220. Times must not be
// negative, since the result has no sign.
size_t Samples(double seconds) {
    return static_cast<size_t>(seconds * kRate);
}

// --- Building blocks

/// Rises to full volume, and falls from `fall` seconds before the end on.
Wave Shaped(Wave wave, float rise, float fall) {
    // The smallest of three slopes wins, and the curve 3s² - 2s³ rounds its corners: a slope of
    // 0.25 gives 0.156, and 0.5 stays 0.5. The first sample is exactly silent and the last one
    // nearly so, which avoids clicks. `rise` and `fall` must be above zero, as both are divisors.
    // If together they are longer than the wave, it stays below full volume.
    for (size_t i = 0; i < wave.size(); ++i) {
        const float time = static_cast<float>(i) / kRate;
        const float left = static_cast<float>(wave.size() - i) / kRate;
        const float shape = std::min({1.0f, time / rise, left / fall});
        wave[i] *= shape * shape * (3 - 2 * shape);
    }
    return wave;
}

/// A sounding body: partials with a pitch, a loudness and a time in which they die away.
struct Partial {
    // `ratio` multiplies the pitch of the body, `volume` is the loudness at the start, and after
    // `seconds` the partial has dropped to e^-5, less than a hundredth of that.
    float ratio, volume, seconds;
};
// Adds up one fading sine for each partial. Nothing is scaled back here, so many loud partials may
// go beyond 1; Write brings the finished sound to its peak.
Wave Strike(float hertz, const std::vector<Partial>& partials, float seconds) {
    Wave wave(Samples(seconds));
    for (const Partial& partial : partials) {
        // Each partial starts somewhere else in its wave, so two strikes with the same numbers
        // still differ. Such a start would be a jump from silence; the rise of one millisecond at
        // the end of this function hides it.
        const float phase = Chance(0, 1);
        for (size_t i = 0; i < wave.size(); ++i) {
            const double time = static_cast<double>(i) / kRate;
            wave[i] += static_cast<float>(partial.volume * std::exp(-5 * time / partial.seconds) *
                                          std::sin(kTurn * (hertz * partial.ratio * time + phase)));
        }
    }
    return Shaped(wave, 0.001f, 0.02f);
}

/// Noise around a pitch that may glide; a higher `width` is less like a whistle.
Wave Wind(float fromHertz, float toHertz, float width, float seconds) {
    // White noise goes through a filter that lets a band around the pitch pass. Both pitches must
    // be above zero, because their quotient is raised to a power, and below half of kRate, where
    // the tangent has its pole.
    Wave wave(Samples(seconds));
    float low = 0, band = 0;
    for (size_t i = 0; i < wave.size(); ++i) {
        const float part = static_cast<float>(i) / static_cast<float>(wave.size());
        // The glide is even to the ear, not in hertz: from 250 to 1000 the pitch is 500 at half
        // time, one octave from either end.
        const float hertz = fromHertz * std::pow(toHertz / fromHertz, part);
        const auto pace = static_cast<float>(std::tan(kTurn / 2 * hertz / kRate));
        // Solves both halves of the filter for this sample at once, which keeps it steady while
        // the pitch moves. `low` and `band` are its memory, and `deep` has to be worked out from
        // the old `low` before that is replaced.
        const float now = (band + pace * (Chance(-1, 1) - low)) / (1 + pace * (pace + width));
        const float deep = low + pace * now;
        band = 2 * now - band;
        low = 2 * deep - low;
        // A narrow band rings louder, by 1 / width at its middle. This factor takes that back, so
        // a change of width alters the character and not the level at the middle.
        wave[i] = now * width;
    }
    return wave;
}

/// A thump whose pitch drops: drums, steps, falling bodies.
Wave Thump(float hertz, float seconds, float skin) {
    Wave wave(Samples(seconds));
    double phase = 0;
    float noise = 0;
    for (size_t i = 0; i < wave.size(); ++i) {
        const float time = static_cast<float>(i) / kRate;
        // The pitch starts at 2.5 times `hertz` and sinks to it within a few hundredths of a
        // second: a thump of 60 begins at 150. Since the pitch changes, the phase is summed up
        // step by step; the time multiplied by the current pitch would give wrong waves.
        phase += hertz * (1 + 1.5 * std::exp(-time * 40)) / kRate;
        // Each sample goes only 15 percent of the way to a new random value, which takes the hiss
        // out of the noise. It fades much faster than the tone, to a twentieth after 0.05 seconds,
        // so it colours just the stroke.
        noise += 0.15f * (Chance(-1, 1) - noise);
        wave[i] = static_cast<float>(std::sin(kTurn * phase)) * std::exp(-6 * time / seconds) +
                  skin * noise * std::exp(-60 * time);
    }
    return Shaped(wave, 0.002f, 0.02f);
}

/// The moment in which a finger or a stick touches wood.
Wave Touch(float volume) {
    // Eight milliseconds of noise, too short to have a pitch of its own. It is shaped first and
    // scaled afterwards, so `volume` changes nothing but the level.
    Wave touch = Shaped(Wind(2600, 1800, 1.6f, 0.008f), 0.0005f, 0.006f);
    for (float& value : touch)
        value *= volume;
    return touch;
}

/// An instrument that holds a note: harmonics, a few players, and how the sound opens with its volume.
struct Instrument {
    // Both are in seconds, and Note divides by them, so they must be above zero. The fields that
    // follow are named in this order wherever an instrument is built, because C++ demands it of
    // such initialisers.
    float rise = 0.05f, fall = 0.1f;
    float dull = 1;     ///< how much softer each higher harmonic is
    // Raises the power to which the volume is taken: with 0.5, at half volume, the first harmonic
    // has 0.35 of its strength and the fifth 0.09.
    float swell = 0;    ///< harmonics that come only with full volume
    float vibrato = 0;  ///< in half tones
    // It is spread over the whole wave, the fall included, so when `seconds` end the pitch is
    // still on its way.
    float bend = 0;     ///< how far the pitch has moved at the end, in half tones
    float die = 0;      ///< plucked strings fade by themselves: the pace
    float finger = 0;   ///< how loud it lets them go
    int players = 1;
    float breath = 0;              ///< noise of the air that is blown
    // Three zeros mean no throat at all. Note looks at the first of them alone, so that one must
    // be set for the others to count.
    std::array<float, 3> vowel{};  ///< pitches that a throat favours
};

// Builds the note harmonic by harmonic for each player, then lays breath and the touch of a finger
// over it. The result is longer than `seconds` by the fall: the note keeps its volume for its
// written length and fades after it, into the next one.
Wave Note(const Instrument& instrument, float hertz, float seconds) {
    Wave wave(Samples(seconds + instrument.fall));
    for (int player = 0; player < instrument.players; ++player) {
        // Several players are each off by up to 0.07 half tones, and these small differences make
        // a group out of copies. One player alone is exactly in tune and draws no chance for it.
        const double tuning = instrument.players > 1 ? std::pow(2, Chance(-0.07f, 0.07f) / 12) : 1;
        // Where the player's wave starts, and how many times in a second the vibrato sways.
        const double start = Chance(0, 1), beat = Chance(4.6f, 5.6f);
        // At most 14 harmonics, and none from 9000 hertz on: a note of 440 has all 14, one of 880
        // stops after the tenth at 8800. That leaves room below half of kRate for pitches that
        // bend upwards.
        for (int harmonic = 1; harmonic <= 14 && hertz * harmonic < 9000; ++harmonic) {
            // With `dull` at 1 the third harmonic has a third of the volume; with the flute's 2.4
            // it has 0.07.
            float volume = std::pow(static_cast<float>(harmonic), -instrument.dull);
            if (instrument.vowel[0] > 0) {
                // A harmonic at a favoured pitch passes almost unchanged, one that is 160 hertz
                // beside it at about 0.41, and those far from all three at 0.04, so that no note
                // falls silent between them.
                float throat = 0.04f;
                for (const float center : instrument.vowel)
                    throat += std::exp(-std::pow((hertz * harmonic - center) / 160, 2.0f));
                volume *= throat;
            }
            // Multiplied by the number of the harmonic, one start shifts the player's whole wave
            // in time and leaves its form as it is.
            double phase = start * harmonic;
            for (size_t i = 0; i < wave.size(); ++i) {
                const double time = static_cast<double>(i) / kRate;
                // The vibrato grows during the first half second, as nobody sways from the first
                // moment on. The bend moves in a straight line from 0 to its full size.
                const double sway =
                    instrument.vibrato * std::min(1.0, time * 2) * std::sin(kTurn * beat * time) +
                    instrument.bend * static_cast<double>(i) / static_cast<double>(wave.size());
                // Each half tone counts as 0.0578 of the pitch, and they are added, not
                // multiplied. That is close for small sways and rougher for large ones: a bend of
                // -4 ends at 0.77 of the pitch.
                phase += hertz * harmonic * tuning * (1 + 0.0578 * sway) / kRate;
                const double shape =
                    std::min({1.0, time / instrument.rise,
                              static_cast<double>(wave.size() - i) / kRate / instrument.fall});
                // The volume goes to a higher power for higher harmonics, so they arrive later in
                // the rise and leave earlier in the fall, and the sound opens and closes. Without
                // a swell the power is 1 for all of them.
                const double open = std::pow(shape, 1 + instrument.swell * harmonic);
                // High harmonics die faster, as on a real string: the tenth at 4.5 times the pace
                // of `die`, the first at 1.35. A `die` of 0 leaves the factor at 1.
                const double fading = std::exp(-instrument.die * time * (1 + 0.35 * harmonic));
                // The division keeps a group as loud as one player, so the volumes in the pieces
                // need not know how many play.
                wave[i] += static_cast<float>(volume * open * fading * std::sin(kTurn * phase)) /
                           static_cast<float>(instrument.players);
            }
        }
    }
    if (instrument.breath > 0) {
        const auto length = static_cast<float>(wave.size()) / kRate;
        // The air is noise an octave above the note. Its length went from samples to seconds and
        // back, which may lose one sample to rounding; hence the smaller of both sizes below.
        const Wave air = Shaped(Wind(hertz * 2, hertz * 2, 0.5f, length), 0.02f, instrument.fall);
        for (size_t i = 0; i < std::min(wave.size(), air.size()); ++i)
            wave[i] += air[i] * instrument.breath;
    }
    if (instrument.finger > 0) {
        // It starts with the note and is not scaled by anything else, so `finger` is the level of
        // the stroke against a string whose first harmonic has 1.
        const Wave touch = Touch(instrument.finger);
        for (size_t i = 0; i < std::min(wave.size(), touch.size()); ++i)
            wave[i] += touch[i];
    }
    return wave;
}

struct Echo {
    // `delay` is in samples and must be above zero: the line is read at once, and its size is a
    // divisor in Push.
    explicit Echo(size_t delay) : line(delay) {}
    // One wall. What went in `delay` samples ago comes out, and goes in again a little softer. The
    // exponent is chosen so that after `seconds` of such rounds a thousandth is left: a delay of
    // 1116 at one second keeps 0.84 in each round. The value is read before Push, which writes
    // over the same place.
    float Reflect(float in, float seconds) {
        // Each round loses some of its treble here, so the hall gets darker while it rings. This
        // is also what is returned, not the raw value from the line.
        dull += 0.4f * (line[place] - dull);
        Push(in + dull * std::pow(0.001f, static_cast<float>(line.size()) / kRate / seconds));
        return dull;
    }
    // One corner. Taking half of `into` from the output balances the half that was fed back, so
    // pitches keep their loudness and are only smeared in time. It does not touch `dull`; an Echo
    // serves either as a wall or as a corner, since both ways share one line.
    float Spread(float in) {
        const float held = line[place];
        const float into = in + held * 0.5f;
        Push(into);
        return held - into * 0.5f;
    }
    void Push(float value) {
        line[place] = value;
        place = (place + 1) % line.size();
    }
    Wave line;
    // The oldest value of the line, which is the next to be read and then replaced.
    size_t place = 0;
    float dull = 0;
};

// --- A recording with two channels. In a loop, what rings on at the end is heard at the beginning.

struct Recording {
    // `right` takes its length from `left`, which works because `left` is declared first. AddHall,
    // Dampen and the rest rely on both channels being equally long.
    explicit Recording(double seconds, bool isLoop = false)
        : left(Samples(seconds)), right(left.size()), loop(isLoop) {}

    // Adds to what is there, so the order of calls makes no difference to the mix. `at` is in
    // seconds and must not be negative. `side` goes from -1 for left to 1 for right and must stay
    // in that range, or a root of a negative number is taken.
    void Add(double at, const Wave& wave, float volume, float side = 0) {
        for (size_t i = 0; i < wave.size(); ++i) {
            size_t place = Samples(at) + i;
            // In a loop of five seconds a cry of 0.3 that starts at 4.9 goes on at the beginning
            // for 0.2. Waves longer than the loop go round more than once. Without a loop the rest
            // is cut off, so a recording has to leave time for what rings.
            if (place >= left.size()) {
                if (!loop) return;
                place %= left.size();
            }
            // Roots, because power and not height makes the loudness: in the middle each channel
            // gets 0.71, and the squares add up to 1 for any side.
            left[place] += wave[i] * volume * std::sqrt((1 - side) / 2);
            right[place] += wave[i] * volume * std::sqrt((1 + side) / 2);
        }
    }

    /// The hall in which it is played: walls send the sound back and forth, then corners spread it.
    void AddHall(float volume, float seconds) {
        for (Wave* channel : {&left, &right}) {
            // The delays on the right are 23 samples longer, so the two channels ring differently
            // and the hall sounds wide. A new set of echoes for each channel starts out silent.
            const size_t apart = channel == &left ? 0 : 23;
            std::vector<Echo> walls, corners;
            // The walls work side by side and their sum goes on; the corners follow one after the
            // other. Delays without a common rhythm keep the echoes from falling together and
            // ringing like a pipe.
            for (const size_t delay : {1116, 1277, 1422, 1557, 1931})
                walls.emplace_back(delay + apart);
            for (const size_t delay : {556, 341, 225})
                corners.emplace_back(delay + apart);
            // The hall hears this copy and not the channel, to which its own answer is being
            // added.
            const Wave dry = *channel;
            // The first of two rounds only fills the echoes and throws the sound away. In the
            // second, the hall still rings from the end of the loop while its beginning plays, so
            // nothing is missing at the joint. Recordings that aren't loops go straight to the
            // second.
            for (int round = loop ? 0 : 1; round < 2; ++round) {  // a loop begins with its own end
                for (size_t i = 0; i < dry.size(); ++i) {
                    float wet = 0;
                    for (Echo& wall : walls)
                        wet += wall.Reflect(dry[i], seconds);
                    for (Echo& corner : corners)
                        wet = corner.Spread(wet);
                    // The 0.2 makes a mean of the five walls, so `volume` stays a plain share of
                    // the original.
                    if (round == 1) (*channel)[i] += wet * volume * 0.2f;
                }
            }
        }
    }

    /// Takes away what is above the pitch.
    void Dampen(float hertz) {
        // How much of the way to each new value is gone in one sample: 0.25 for 2000 hertz. A
        // lower pitch means smaller steps and a duller sound.
        const float pace = 1 - std::exp(-static_cast<float>(kTurn) * hertz / kRate);
        for (Wave* channel : {&left, &right}) {
            float once = 0, twice = 0;
            // Two smoothers in a row cut more steeply than one. As in AddHall, a loop goes round
            // once without being changed, just to bring both smoothers into the state they have at
            // its end.
            for (int round = loop ? 0 : 1; round < 2; ++round) {
                for (float& value : *channel) {
                    once += pace * (value - once);
                    twice += pace * (once - twice);
                    if (round == 1) value = twice;
                }
            }
        }
    }

    /// Brings what is soft closer to the loudest strokes.
    void Press(float strength) {
        // Both channels are measured together, which keeps the balance between left and right. The
        // curve is steep near zero and flat at the top: with a strength of 2, the loudest value
        // becomes 0.96, and one at a tenth of it 0.20. The recording must not be silent, as its
        // highest value is a divisor.
        const float highest = Highest();
        for (Wave* channel : {&left, &right})
            for (float& value : *channel)
                value = std::tanh(strength * value / highest);
    }

    /// Turns a loop so that it begins and ends where it is quietest: players may join the ends with a click.
    void JoinWhereQuiet() {
        // A window of 220 samples slides over the loop, and the loop is cut in the middle of the
        // quietest one. Times given to Add no longer fit after this, so it comes when everything
        // has been added.
        const size_t window = Samples(0.005);
        double energy = 0, least = std::numeric_limits<double>::max();
        size_t joint = 0;
        const auto loudness = [&](size_t i) {
            return std::pow(left[i % left.size()], 2.0) + std::pow(right[i % left.size()], 2.0);
        };
        // It runs one window past the end, with places that wrap, so that spots across the old
        // joint are looked at as well.
        for (size_t i = 0; i < left.size() + window; ++i) {
            // The new sample comes in and the one that leaves the window goes out, so each step
            // costs the same, however long the window is. The first window is only filled and not
            // judged. Of equally quiet places the first one wins.
            energy += loudness(i) - (i < window ? 0 : loudness(i - window));
            if (i < window || energy >= least) continue;
            least = energy;
            joint = (i - window / 2) % left.size();
        }
        // Both channels are turned by the same amount; otherwise the sides would drift apart in
        // time.
        for (Wave* channel : {&left, &right})
            std::rotate(channel->begin(), channel->begin() + static_cast<std::ptrdiff_t>(joint),
                        channel->end());
    }

    // Over both channels and without regard to the sign; 0 for a recording that is silent or
    // empty.
    float Highest() const {
        float highest = 0;
        for (const Wave* channel : {&left, &right})
            for (const float value : *channel)
                highest = std::max(highest, std::abs(value));
        return highest;
    }

    Wave left, right;
    bool loop;
};

// Where Save puts its files. main sets it before the first sound is made.
std::string g_folder;

// Writes one file and ends the program if it can't be opened. The loudest sample is brought to
// `peak`, so the volumes inside a recording only matter against each other: with a highest value
// of 2.5 and a peak of 0.5, everything is multiplied by 0.2. The recording must contain some
// sound, since the highest value is a divisor.
void Write(const std::string& path, const Recording& recording, float peak, int channels, double quality) {
    Wave mixed;
    float highest = 0;
    for (size_t i = 0; i < recording.left.size(); ++i) {
        // Two channels are stored in turns, left before right, as the library expects frames. For
        // one channel both are added, which is why the highest value is looked for after the
        // mixing and not taken from Highest.
        if (channels == 2) mixed.push_back(recording.left[i]);
        mixed.push_back(channels == 2 ? recording.right[i] : recording.left[i] + recording.right[i]);
    }
    for (const float value : mixed)
        highest = std::max(highest, std::abs(value));
    for (float& value : mixed)
        value *= peak / highest;

    SF_INFO info{};
    // For a new file the library needs rate, channels and format before it opens it.
    info.samplerate = kRate;
    info.channels = channels;
    info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    if (!file) {
        std::fprintf(stderr, "%s can't be written\n", path.c_str());
        std::exit(1);
    }
    // Has to come before the first samples are written. The scale goes from 0 to 1, and a lower
    // quality makes a smaller file.
    sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof(quality));
    constexpr sf_count_t kBlock = 4096;  // the encoder keeps whole writes on its stack
    // A frame is one sample for each channel, so the place in `mixed` moves on by `channels` for
    // each. The last block is shorter: 10000 frames are written as 4096, 4096 and 1808.
    const auto frames = static_cast<sf_count_t>(recording.left.size());
    for (sf_count_t i = 0; i < frames; i += kBlock)
        sf_writef_float(file, mixed.data() + i * channels, std::min(kBlock, frames - i));
    // Closing finishes the stream; what the encoder still holds would otherwise be missing from
    // the file.
    sf_close(file);
}

// Keeps a file that exists, although its sound has been composed by then. It seeds the chance anew
// in both cases, so deleting one file and running again makes the same sound as a run from
// nothing.
void Save(const std::string& name, const Recording& recording, float peak, int channels = 1,
          double quality = 0.3) {
    const std::string path = g_folder + "/" + name + ".ogg";
    if (!std::filesystem::exists(path)) Write(path, recording, peak, channels, quality);
    // What another sound takes from chance changes none of those after it.
    unsigned seed = 7;
    // Mixes the letters into a number that wraps around when it gets too big; "a" gives 7 * 31 +
    // 97 = 314. The sound after this one depends on this name and not on how many draws came
    // before it. To rename or reorder sounds therefore changes those that follow directly.
    for (const char letter : name)
        seed = seed * 31 + static_cast<unsigned char>(letter);
    g_chance.seed(seed);
}

// For sounds of one wave: puts it in the middle of a recording of the same length. Should the
// length round down by a sample, Add drops the last one, which is harmless.
void Save(const std::string& name, const Wave& wave, float peak) {
    Recording recording(static_cast<double>(wave.size()) / kRate);
    recording.Add(0, wave, 1);
    Save(name, recording, peak);
}

Wave Mix(Wave a, const Wave& b, float volume, double at = 0) {
    a.resize(std::max(a.size(), b.size() + Samples(at)));
    for (size_t i = 0; i < b.size(); ++i)
        a[i + Samples(at)] += b[i] * volume;
    return a;
}

// --- Notes as text: "D4" is a note, "." holds the last one, "-" is a rest, "D3+F3+A3" a chord.

float Hertz(const std::string& name) {
    // The blanks stand for the black keys, so the place of a letter is its distance from C in half
    // tones: F is 5, A is 9.
    static const std::string kSteps = "C D EF G A B";
    int step = static_cast<int>(kSteps.find(name[0]));
    if (name[1] == '#') ++step;
    if (name[1] == 'b') --step;
    // Counts half tones from A4, which has 440 hertz; twelve make an octave. "F#4" is 6 - 9 = -3
    // and gives 370, "Bb2" is 10 - 9 - 24 = -23 and gives 116.5. The octave is the last character,
    // so it has one digit, and the name must start with a letter from A to G.
    return 440 * std::pow(2.0f, static_cast<float>(step - 9 + 12 * (name.back() - '4')) / 12);
}

// Each word takes one `beat`, in seconds, and the first one starts at `at`. With a beat of 0.5,
// "D4 . . A4" is a D from 0 to 1.5 and an A from 1.5 to 2, and both fade beyond that by the fall
// of their instrument.
void Play(Recording& to, const Instrument& instrument, const std::string& notes, double beat, float volume,
          float side = 0, double at = 0) {
    std::istringstream text(notes);
    std::vector<std::string> words;
    for (std::string word; text >> word;)
        words.push_back(word);
    for (size_t i = 0; i < words.size(); ++i) {
        // Dots were already counted into the note before them. After a rest they just prolong the
        // silence.
        if (words[i] == "." || words[i] == "-") continue;
        // Looks ahead for the dots that follow; `end` is the first word that is something else, so
        // `end - i` beats is the length.
        size_t end = i + 1;
        while (end < words.size() && words[end] == ".")
            ++end;
        // The notes of a chord share start and length, but each is struck with a strength of its
        // own.
        std::istringstream chord(words[i]);
        for (std::string name; std::getline(chord, name, '+');) {
            // Nobody strikes twice the same.
            const float touch = volume * Chance(0.88f, 1);
            const auto length = static_cast<float>(static_cast<double>(end - i) * beat);
            to.Add(at + static_cast<double>(i) * beat, Note(instrument, Hertz(name), length), touch, side);
        }
    }
}

const Instrument kHarp{.rise = 0.003f, .fall = 0.9f, .dull = 1, .die = 1.3f, .finger = 0.5f};
const Instrument kLute{.rise = 0.002f, .fall = 0.15f, .dull = 1.1f, .die = 4, .finger = 0.5f};
// Bowed: half a second of rise, so these suit long chords. Short notes would end before they reach
// full volume.
const Instrument kStrings{.rise = 0.5f, .fall = 0.8f, .dull = 1.1f, .vibrato = 0.12f, .players = 3};
const Instrument kLowStrings{.rise = 0.02f, .fall = 0.06f, .dull = 0.6f, .die = 1.5f, .players = 2};
// A high `dull` leaves little but the first harmonic, and breath fills the rest. The swell keeps
// the start of each note soft.
const Instrument kFlute{
    .rise = 0.08f, .fall = 0.18f, .dull = 2.4f, .swell = 0.3f, .vibrato = 0.2f, .breath = 0.25f};
const Instrument kHorns{
    .rise = 0.07f, .fall = 0.15f, .dull = 0.9f, .swell = 0.5f, .vibrato = 0.05f, .players = 3};
// The low `dull` gives the throat many strong harmonics to choose from; the vowel then decides
// which of them are heard.
const Instrument kChoir{
    .rise = 0.35f, .fall = 0.5f, .dull = 0.5f, .vibrato = 0.25f, .players = 4, .vowel = {650, 1080, 2450}};
// The ratios aren't whole numbers, which tells a bell or a bar from a string. High partials are
// softer and die first. Each entry is ratio, volume and seconds, here and in the tables below.
const std::vector<Partial> kBell{{1, 1, 2}, {2.76f, 0.5f, 1.2f}, {5.4f, 0.25f, 0.6f}, {8.9f, 0.1f, 0.3f}};
const std::vector<Partial> kMetal{{1, 0.7f, 0.35f},    {1.52f, 0.6f, 0.3f}, {2.31f, 0.8f, 0.45f},
                                  {3.67f, 0.6f, 0.3f}, {5.03f, 0.5f, 0.2f}, {7.1f, 0.3f, 0.12f}};
// Wood is over in less than a tenth of a second; the short times make the knock, more than the
// ratios do.
const std::vector<Partial> kWood{{1, 1, 0.07f},         {1.47f, 0.35f, 0.05f}, {2.6f, 0.5f, 0.04f},
                                 {4.1f, 0.25f, 0.025f}, {5.9f, 0.18f, 0.018f}, {8.3f, 0.1f, 0.01f}};

// --- Effects

/// A drum that is heard on small speakers, too: they lose the thump, not the stick and the skin.
Wave Drum(float hertz, float seconds, float skin) {
    // The stick sits at 5.5 times the pitch of the drum, so a drum of 58 knocks at 319 hertz,
    // which small speakers can play. It is mixed in louder than the thump itself.
    const Wave stick =
        Mix(Strike(hertz * 5.5f, kWood, 0.2f), Shaped(Wind(1200, 500, 1.2f, 0.12f), 0.002f, 0.11f), 1.1f);
    return Mix(Thump(hertz, seconds, skin), stick, 1.7f);
}

Wave Clash(float hertz) {
    return Mix(Strike(hertz, kMetal, 0.5f), Shaped(Wind(5000, 2500, 1.5f, 0.08f), 0.001f, 0.07f), 0.8f);
}
Wave Arrow() {
    // The hit starts at 0.16 seconds, while the flight, which lasts 0.22, is already fading. Both
    // overlap, so no gap is heard.
    const Wave flight = Shaped(Wind(2600, 900, 0.5f, 0.22f), 0.03f, 0.12f);
    return Mix(flight, Mix(Thump(150, 0.12f, 1.5f), Strike(420, kWood, 0.1f), 0.4f), 0.9f, 0.16);
}
Wave Step() {
    // Each call draws another pitch, so a crowd of steps doesn't sound like one step repeated.
    return Mix(Thump(Chance(65, 95), 0.1f, 1), Shaped(Wind(1500, 600, 1.2f, 0.07f), 0.004f, 0.05f), 1.2f);
}
/// One shout from far away.
Wave Shout(float hertz) {
    // One factor for all three pitches of the vowel makes a larger or a smaller throat and keeps
    // the vowel itself.
    const float open = Chance(0.85f, 1.15f);
    Instrument throat{.rise = 0.08f, .fall = 0.2f, .dull = 0.6f, .vibrato = 0.5f};
    throat.bend = Chance(-4, 3);
    throat.vowel = {620 * open, 1050 * open, 2500 * open};
    return Note(throat, hertz, Chance(0.15f, 0.45f));
}

void MakeEffects() {
    // Three variants of each, so that repeated ones don't sound alike. Clicks go up in fixed
    // steps, 660, 700 and 740 hertz; clashes and arrows differ by chance alone.
    for (int i = 1; i <= 3; ++i) {
        const float hertz = 620 + 40.0f * static_cast<float>(i);
        Save("click_" + std::to_string(i),
             Mix(Mix(Strike(hertz, kWood, 0.09f), Thump(170, 0.06f, 0.3f), 0.5f), Touch(0.9f), 1), 0.6f);
        Save("clash_" + std::to_string(i), Clash(Chance(640, 900)), 0.6f);
        Save("arrow_" + std::to_string(i), Arrow(), 0.55f);
    }
    Save("tick", Mix(Strike(1150, kWood, 0.06f), Touch(0.6f), 1), 0.4f);
    // Two knocks, the second one deeper and 0.06 seconds later, like a lid that falls shut.
    Save("close", Mix(Strike(560, kWood, 0.1f), Strike(390, kWood, 0.12f), 0.9f, 0.06), 0.55f);

    // Two falling notes. The first lasts 0.07 seconds and fades in 0.05, so it is silent exactly
    // when the second starts at 0.12.
    const Instrument reed{.rise = 0.01f, .fall = 0.05f, .dull = 1.3f};
    Save("error", Mix(Note(reed, 392, 0.07f), Note(reed, 294, 0.13f), 1, 0.12), 0.45f);

    const std::vector<Partial> coin{{1, 1, 0.35f}, {1.48f, 0.7f, 0.3f}, {2.71f, 0.3f, 0.12f}};
    Save("coin", Mix(Strike(2350, coin, 0.4f), Strike(2790, coin, 0.45f), 0.9f, 0.07), 0.4f);
    Save("pick_up", Shaped(Wind(500, 1500, 0.8f, 0.12f), 0.04f, 0.05f), 0.35f);
    Save("put_down", Mix(Mix(Thump(110, 0.16f, 1), Strike(520, kWood, 0.1f), 0.9f), Touch(1), 1), 0.6f);
    // Rise and fall take 0.47 of the 0.5 seconds, so it swells and goes with hardly any standstill
    // between.
    Save("whoosh", Shaped(Wind(350, 1600, 0.7f, 0.5f), 0.22f, 0.25f), 0.45f);
    Save("explosion", Mix(Thump(48, 0.9f, 4), Shaped(Wind(900, 120, 1.2f, 0.8f), 0.005f, 0.75f), 1.2f), 0.7f);

    int death = 0;
    // Five voices by pitch, numbered from 1 in this order. The number is counted apart, as the
    // loop goes over the pitches.
    for (const float hertz : {131.0f, 112.0f, 147.0f, 98.0f, 165.0f}) {
        const float open = Chance(0.8f, 1.25f);
        // The pitch sinks by 4 to 9 half tones while the air runs out. The third vowel pitch stays
        // the same for every throat.
        const Instrument groan{.rise = 0.02f,
                               .fall = Chance(0.12f, 0.22f),
                               .dull = 0.7f,
                               .bend = Chance(-9, -4),
                               .vowel = {560 * open, 900 * open, 2300}};
        const Wave voice = Note(groan, hertz, Chance(0.06f, 0.14f));
        const Wave armour = Clash(Chance(480, 760));
        // The armour follows the body by 0.03 seconds; both together come in after the voice has
        // begun.
        const Wave fall = Mix(Thump(Chance(70, 95), 0.25f, 2), armour, Chance(0.1f, 0.3f), 0.03);
        Save("death_" + std::to_string(++death), Mix(voice, fall, 1.1f, Chance(0.14f, 0.22f)), 0.5f);
    }

    // A chest's lid creaks, and what is in it shines.
    const Instrument hinge{
        .rise = 0.03f, .fall = 0.06f, .dull = 0.5f, .vibrato = 2, .bend = 5, .vowel = {700, 1500, 2900}};
    // First the latch, then the hinge that creaks upwards, then the lid that hits at 0.34, and the
    // harp right after it. The hall comes last, so that all of them stand in the same room.
    Recording lid(1.5);
    lid.Add(0, Mix(Strike(480, kWood, 0.12f), Touch(1), 1), 0.9f);
    lid.Add(0.06, Note(hinge, 92, 0.22f), 0.45f);
    lid.Add(0.34, Mix(Thump(120, 0.18f, 1.2f), Strike(390, kWood, 0.12f), 0.8f), 0.8f);
    Play(lid, kHarp, "A5 D6 F#6", 0.05, 0.25f, 0, 0.36);
    lid.AddHall(0.5f, 0.8f);
    Save("lid", lid, 0.55f);

    Recording spill(1.3);
    for (int i = 0; i < 14; ++i) {
        const auto part = static_cast<float>(i) / 14;
        // The square of `part` crowds the coins at the start and spreads them later: the second
        // falls after about 0.005 seconds, the eighth after 0.23, the last after 0.78. They also
        // get softer, as the heap comes to rest.
        spill.Add(0.9 * part * part + Chance(0, 0.03f), Strike(Chance(1900, 3100), coin, 0.35f),
                  (1.1f - part) * Chance(0.5f, 1));
    }
    spill.AddHall(0.2f, 0.4f);
    Save("coins", spill, 0.45f);

    // What comes out of chests; gold has a note more.
    for (const auto& [name, notes] :
         {std::pair{"reward", "D5 F#5 A5 D6"}, {"reward_gold", "D5 F#5 A5 D6 F#6"}}) {
        Recording reward(1.8);
        Play(reward, kHarp, notes, 0.09, 0.7f);
        // The bell comes with the fourth note, at 3 * 0.09 seconds, an octave above its D6.
        reward.Add(0.27, Strike(2349, kBell, 1.4f), 0.2f);
        reward.AddHall(0.5f, 1);
        Save(name, reward, 0.5f);
    }

    Recording upgrade(1.3);  // on the anvil
    // The two strokes are tuned to D5 and A5, an octave above the horns, whose notes start at the
    // same times of 0 and 0.14. A change of the beat below has to move the second stroke, too.
    upgrade.Add(0, Strike(587, kMetal, 0.5f), 0.5f);
    upgrade.Add(0, Touch(1), 0.6f);
    upgrade.Add(0.14, Strike(880, kMetal, 0.7f), 0.7f);
    upgrade.Add(0.14, Touch(1), 0.6f);
    Play(upgrade, kHorns, "D4 A4 .", 0.14, 0.25f);
    upgrade.AddHall(0.4f, 0.8f);
    Save("upgrade", upgrade, 0.7f);

    Recording quest(1.6);  // two horns
    // The same rhythm twice, with a lower second voice. The hall is added after both, so they
    // sound as one group.
    Play(quest, kHorns, "D4 F#4 A4 . .", 0.12, 0.4f, -0.3f);
    Play(quest, kHorns, "A3 D4 F#4 . .", 0.12, 0.35f, 0.3f);
    quest.AddHall(0.5f, 1.1f);
    Save("quest", quest, 0.5f);

    const std::vector<Partial> glass{{1, 1, 1.1f}, {2.32f, 0.35f, 0.6f}, {4.25f, 0.2f, 0.3f}};
    Save("gem", Mix(Mix(Strike(1760, glass, 0.9f), Strike(2637, glass, 0.9f), 0.8f, 0.06), Touch(0.5f), 1),
         0.4f);

    Recording rank(2.6);
    Play(rank, kHorns, "A3+D4 A3+D4 D4+F#4+A4 . . .", 0.14, 0.4f);
    // Harp and drum start at 0.28, two beats of the horns, just when their long chord begins; the
    // bell is a moment later.
    Play(rank, kHarp, "D5 F#5 A5 D6 F#6", 0.07, 0.4f, 0, 0.28);
    rank.Add(0.28, Drum(62, 0.6f, 1), 0.6f);
    rank.Add(0.3, Strike(2349, kBell, 1.8f), 0.12f);
    rank.AddHall(0.7f, 1.4f);
    Save("rank", rank, 0.55f);
}

/// A side for one of many.
float Somewhere() {
    // Stays away from the outermost sides, where a voice would be heard in one ear alone.
    return Chance(-0.8f, 0.8f);
}

/// What is heard of a crowd of animals and monsters.
void MakeVoices() {
    // Spreads the voices evenly over a loop of five seconds, each a little late by chance. `voice`
    // is called anew for each of them, so no two need be alike. The order of the last steps
    // matters: the press also lifts the hall, and the quietest place is looked for in the finished
    // sound.
    const auto save = [](const char* name, int voices, float quiet, float loud,
                         const std::function<Wave()>& voice) {
        Recording crowd(5, true);
        for (int i = 0; i < voices; ++i)
            crowd.Add(5.0 * i / voices + Chance(0, 0.2f), voice(), Chance(quiet, loud), Somewhere());
        crowd.AddHall(0.8f, 0.9f);
        crowd.Press(2);  // else one loud voice keeps all others down
        crowd.JoinWhereQuiet();
        Save(name, crowd, 0.26f, 2);
    };
    save("dogs_loop", 34, 0.15f, 0.8f, [] {
        const Instrument bark{.rise = 0.008f,
                              .fall = 0.07f,
                              .dull = 0.5f,
                              .bend = Chance(-8, -3),
                              .breath = 0.5f,
                              .vowel = {560, 1150, 2500}};
        const Instrument growl{.rise = 0.1f,
                               .fall = 0.2f,
                               .dull = 0.4f,
                               .vibrato = 2.5f,
                               .breath = 0.4f,
                               .vowel = {380, 900, 2100}};
        // About three in ten growl. Of the others, half bark once and half bark twice, with the
        // second bark at 0.17 seconds.
        if (Chance(0, 1) < 0.3f) return Note(growl, Chance(62, 90), Chance(0.3f, 0.6f));
        const Wave first = Note(bark, Chance(190, 280), 0.05f);
        return Chance(0, 1) < 0.5f ? first : Mix(first, Note(bark, Chance(190, 280), 0.05f), 0.9f, 0.17);
    });
    save("monsters_loop", 26, 0.15f, 0.7f, [] {
        const Instrument snarl{.rise = 0.06f,
                               .fall = 0.25f,
                               .dull = 0.35f,
                               .vibrato = 1.8f,
                               .bend = Chance(-7, 2),
                               .players = 2,
                               .breath = 0.6f,
                               .vowel = {450, 980, 2200}};
        return Note(snarl, Chance(78, 135), Chance(0.15f, 0.5f));
    });
    save("crows_loop", 18, 0.1f, 0.6f, [] {
        const Instrument cry{.rise = 0.02f,
                             .fall = 0.15f,
                             .dull = 0.25f,
                             .vibrato = 0.8f,
                             .bend = Chance(-5, -2),
                             .breath = 0.3f,
                             .vowel = {1500, 2700, 3900}};
        return Note(cry, Chance(720, 1050), Chance(0.12f, 0.35f));
    });
    save("toads_loop", 22, 0.2f, 0.8f, [] {
        const Instrument croak{.rise = 0.004f, .fall = 0.02f, .dull = 0.3f, .vowel = {620, 1250, 2300}};
        const float hertz = Chance(85, 130);
        Wave voice;
        // A croak is a row of seven pulses, 0.036 seconds apart, each 3 percent of the first pitch
        // higher. The voice starts empty, and Mix lengthens it with each pulse.
        for (int i = 0; i < 7; ++i)
            voice =
                Mix(voice, Note(croak, hertz * (1 + 0.03f * static_cast<float>(i)), 0.012f), 1, i * 0.036);
        return voice;
    });
    save("beasts_loop", 16, 0.2f, 0.8f, [] {  // old wood that bends, and its twigs
        const Instrument trunk{.rise = 0.25f,
                               .fall = 0.4f,
                               .dull = 0.45f,
                               .vibrato = 1.2f,
                               .bend = Chance(-3, 4),
                               .breath = 0.3f,
                               .vowel = {320, 760, 1700}};
        // One long creak from the trunk, and five knocks of twigs anywhere in the first 0.9
        // seconds, which may lie beyond the end of the creak.
        Wave voice = Note(trunk, Chance(52, 78), Chance(0.4f, 0.9f));
        for (int i = 0; i < 5; ++i)
            voice = Mix(voice, Strike(Chance(420, 900), kWood, 0.08f), 0.35f, Chance(0, 0.9f));
        return voice;
    });
    save("bones_loop", 40, 0.1f, 0.6f, [] {
        Wave rattle;
        // The gap grows with `i` but is drawn anew each time, so the knocks are uneven and may
        // even change places.
        for (int i = 0; i < 6; ++i)
            rattle = Mix(rattle, Strike(Chance(760, 1700), kWood, 0.06f), Chance(0.4f, 1),
                         i * Chance(0.025f, 0.05f));
        return rattle;
    });
}

void MakeLoops() {
    Recording steps(3, true), clashes(3, true), crowd(6, true);
    // Sixty steps at 0.05 seconds fill the three seconds exactly; a last one that is late runs
    // over into the beginning. The other crowds here are spaced in the same way: the number times
    // the distance is about the length of the loop.
    for (int i = 0; i < 60; ++i)
        steps.Add(i * 0.05 + Chance(0, 0.04f), Step(), Chance(0.3f, 1), Somewhere());
    steps.JoinWhereQuiet();
    Save("steps_loop", steps, 0.57f, 2);

    for (int i = 0; i < 26; ++i) {
        // Steel and the dull blow draw their moments apart, so they don't sound like one thing.
        clashes.Add(i * 0.115 + Chance(0, 0.08f), Clash(Chance(560, 1250)), Chance(0.15f, 0.8f), Somewhere());
        clashes.Add(i * 0.115 + Chance(0, 0.08f), Thump(Chance(80, 140), 0.12f, 1.5f), Chance(0.2f, 0.6f),
                    Somewhere());
    }
    clashes.AddHall(0.5f, 0.6f);
    clashes.JoinWhereQuiet();
    Save("clash_loop", clashes, 0.57f, 2);

    for (int i = 0; i < 150; ++i)
        crowd.Add(i * 0.04, Shout(Chance(105, 230)), Chance(0.1f, 0.7f), Somewhere());
    crowd.AddHall(1, 1.2f);
    crowd.JoinWhereQuiet();
    Save("crowd_loop", crowd, 0.45f, 2);

    MakeVoices();

    Recording wind(8, true), water(4, true);
    // A gust starts each second and lasts three, so about three of them always overlap and the
    // wind never stops. The last two reach into the beginning of the loop.
    for (int i = 0; i < 8; ++i)
        wind.Add(i, Shaped(Wind(Chance(250, 500), Chance(250, 500), 0.5f, 3), 1.4f, 1.5f), 1,
                 Chance(-0.6f, 0.6f));
    wind.Dampen(2000);  // its hiss would lie over the music
    Save("wind_loop", wind, 0.3f, 2, 0.1);
    // Each bed of noise lasts a second and the next starts at half of it, so one rises while the
    // other falls. The curves of Shaped add up to nearly 1 there, and the level stays even.
    for (int i = 0; i < 8; ++i)
        water.Add(i * 0.5, Shaped(Wind(1800, 1500, 1.8f, 1), 0.49f, 0.49f), 0.8f);
    // Drops: single short tones at random places, where the next loop may take up the end of one.
    for (int i = 0; i < 90; ++i)
        water.Add(Chance(0, 4), Shaped(Strike(Chance(700, 2200), {{1, 1, 0.05f}}, 0.05f), 0.004f, 0.02f),
                  0.35f);
    Save("water_loop", water, 0.35f);

    // The camp: its fire crackles, canvas flaps, and now and then a bird calls.
    Recording camp(24, true);
    for (int i = 0; i < 24; ++i)
        camp.Add(i, Shaped(Wind(Chance(120, 200), Chance(120, 200), 1.2f, 2), 0.9f, 1), 0.35f, -0.2f);
    // The third power makes most crackles faint and a few loud: 0.3 becomes 0.03, while 1 stays 1.
    // They lie to the left, where the fire is.
    for (int i = 0; i < 150; ++i)
        camp.Add(Chance(0, 24), Shaped(Wind(Chance(1400, 3800), 900, 1.6f, 0.02f), 0.0005f, 0.018f),
                 std::pow(Chance(0.3f, 1), 3.0f), Chance(-0.4f, 0));
    // Fixed times, far apart and uneven, so that the loop isn't noticed as a pattern. The birds
    // below are placed between them.
    for (const double at : {4.1, 11.6, 19.3}) {
        for (int i = 0; i < 4; ++i)
            camp.Add(at + i * Chance(0.13f, 0.16f),
                     Shaped(Wind(Chance(180, 320), 120, 1.4f, 0.14f), 0.02f, 0.1f), Chance(0.3f, 0.7f), 0.5f);
    }
    const Instrument bird{.rise = 0.015f, .fall = 0.04f, .dull = 3, .bend = -4};
    for (const double at : {7.2, 8.9, 16.4, 22.1}) {
        for (int i = 0; i < 3; ++i)
            camp.Add(at + i * 0.15, Note(bird, Chance(2500, 2900), 0.06f), 0.14f, 0.7f);
    }
    // The press comes after the dampening, since it would otherwise lift hiss that is to be taken
    // away.
    camp.AddHall(0.15f, 0.7f);
    camp.Dampen(3500);
    camp.Press(2);
    Save("camp_loop", camp, 0.45f, 2, 0.2);
}

// --- Music

/// Each chord, such as "D3+A3+D4", note by note: the order counts them from 0.
std::string Broken(const std::string& chords, const std::string& order) {
    // Turns "D3+A3+D4" with the order "0.12" into "D3 . A3 D4 ", ready for Play. Each digit must
    // be smaller than the number of notes in the chord. The blank at the end lets results be
    // joined.
    std::istringstream text(chords);
    std::string notes;
    for (std::string chord; text >> chord;) {
        std::vector<std::string> names;
        std::istringstream parts(chord);
        for (std::string name; std::getline(parts, name, '+');)
            names.push_back(name);
        for (const char place : order)
            notes += (place == '.' ? "." : names[static_cast<size_t>(place - '0')]) + " ";
    }
    return notes;
}

/// In the lobby, too: a dance in three, in G. Lutes begin, a flute joins, and horns have the middle.
void MakeDance() {
    // Five parts of eight bars make the 40: verse, verse, answer, middle, answer. What joins later
    // is given its start in bars.
    const double bar = 1.8;
    Recording dance(40 * bar, true);
    const std::string verse =
        "G2+D3+G3+B3+D4 D3+A3+D4+F#4+A4 E3+B3+E4+G4+B4 C3+G3+C4+E4+G4 "
        "G2+D3+G3+B3+D4 C3+G3+C4+E4+G4 D3+A3+D4+F#4+A4 G2+D3+G3+B3+D4 ";
    const std::string answer =
        "G2+D3+G3+B3+D4 D3+A3+D4+F#4+A4 E3+B3+E4+G4+B4 C3+G3+C4+E4+G4 "
        "E3+B3+E4+G4+B4 C3+G3+C4+E4+G4 D3+A3+D4+F#4+A4 G2+D3+G3+B3+D4 ";
    const std::string middle =
        "E3+B3+E4+G4+B4 B2+F#3+B3+D4+F#4 C3+G3+C4+E4+G4 G2+D3+G3+B3+D4 "
        "A2+E3+A3+C4+E4 E3+B3+E4+G4+B4 C3+G3+C4+E4+G4 D3+A3+D4+F#4+A4 ";
    // Six notes a bar for the lute and three held ones for the harp, from the same chords, so a
    // change of a chord reaches both. Strings, flute and horns are written out and have to be
    // changed by hand.
    Play(dance, kLute, Broken(verse + verse + answer + middle + answer, "023432"), bar / 6, 0.4f, -0.3f);
    Play(dance, kHarp, Broken(verse + verse + answer + middle + answer, "0.1.2."), bar / 6, 0.3f, 0.25f);
    Play(dance, kStrings,
         "D3+B3 D3+A3 E3+B3 E3+G3 D3+B3 E3+G3 D3+A3 D3+B3 D3+B3 D3+A3 E3+B3 E3+G3 E3+B3 E3+G3 D3+A3 D3+B3 "
         "E3+B3 D3+B3 E3+C4 D3+B3 E3+C4 E3+B3 E3+G3 D3+A3 D3+B3 D3+A3 E3+B3 E3+G3 E3+B3 E3+G3 D3+A3 D3+B3",
         bar, 0.16f, 0.3f, 8 * bar);
    const std::string first = "D5 . . . B4 . A4 . . . D5 . B4 . . A4 G4 . E4 . . . G4 . ";
    // `first` is four bars long, 24 words of a sixth of a bar. With its two endings it fills bars
    // 8 to 24; then the horns take over for eight bars, and the flute returns at 32.
    Play(dance, kFlute,
         first + "B4 . . . D5 . E5 . . D5 C5 . A4 . . B4 C5 . B4 . . . . - " +  //
             first + "B4 . . . E5 . G5 . . E5 D5 . C5 . . A4 F#4 . G4 . . . . -",
         bar / 6, 0.27f, 0.1f, 8 * bar);
    Play(dance, kHorns,
         "G4 . . . F#4 . F#4 . . E4 D4 . E4 . . . C4 . D4 . . . . - "
         "C4 . . . E4 . B3 . . . G3 . A3 . . G3 E3 . F#3 . . G3 A3 .",
         bar / 6, 0.16f, -0.1f, 24 * bar);
    Play(dance, kFlute, first + "B4 . . . E5 . G5 . . E5 D5 . C5 . . A4 F#4 . G4 . . . . -", bar / 6, 0.27f,
         0.1f, 32 * bar);
    // The drum waits until the first verse is over. Its lighter stroke falls on the third beat,
    // two thirds into the bar.
    for (int i = 8; i < 40; ++i) {
        dance.Add(i * bar, Drum(78, 0.3f, 0.5f), 0.1f, 0.15f);
        dance.Add((i + 2 / 3.0) * bar, Drum(104, 0.2f, 0.5f), 0.05f, 0.2f);
    }
    dance.AddHall(0.6f, 1.5f);
    Save("music_dance", dance, 0.5f, 2, 0.2);
}

/// And a slow one in E, for the end of a long day: a harp, a flute, and men who hum.
void MakeEvening() {
    // Twenty-four slow bars: twice the verse and once the middle. The flute has the second part
    // and the choir the third, eight bars each, so they don't sing over one another.
    const double bar = 3.2;
    Recording evening(24 * bar, true);
    const std::string verse =
        "E2+B2+E3+G3+B3 A2+E3+A3+C#4+E4 E2+B2+E3+G3+B3 B2+F#3+B3+D4+F#4 "
        "G2+D3+G3+B3+D4 D3+A3+D4+F#4+A4 A2+E3+A3+C#4+E4 E2+B2+E3+G3+B3 ";
    const std::string middle =
        "G2+D3+G3+B3+D4 D3+A3+D4+F#4+A4 A2+E3+A3+C#4+E4 E2+B2+E3+G3+B3 "
        "G2+D3+G3+B3+D4 D3+A3+D4+F#4+A4 B2+F#3+B3+D4+F#4 E2+B2+E3+G3+B3 ";
    Play(evening, kHarp, Broken(verse + verse + middle, "01234321"), bar / 8, 0.42f, -0.25f);
    Play(evening, kStrings,
         "E3+G3 E3+C#4 E3+G3 D3+B3 D3+B3 D3+F#3 E3+C#4 E3+B3 E3+G3 E3+C#4 E3+G3 D3+B3 D3+B3 D3+F#3 E3+C#4 "
         "E3+B3 "
         "D3+B3 D3+A3 E3+C#4 E3+B3 D3+B3 D3+A3 D3+F#3 E3+B3",
         bar, 0.18f, 0.3f);
    Play(evening, kFlute,
         "B4 . . A4 C#5 . . B4 G4 . A4 B4 F#4 . . - D5 . . B4 A4 . F#4 A4 C#5 . B4 A4 B4 . . -", bar / 4,
         0.27f, 0.1f, 8 * bar);
    Play(evening, kChoir,
         "B3 . D4 . A3 . D4 . C#4 . E4 . B3 . . - G4 . . D4 F#4 . E4 D4 F#4 . D4 B3 E4 . . -", bar / 4, 0.3f,
         -0.05f, 16 * bar);
    // Four bars of melody at the very start, while the flute is still silent.
    Play(evening, kHarp, "E5 . B4 . . . D5 . C#5 . . . E5 . A4 . B4 . . G4 . . B4 . F#5 . . . D5 . . .",
         bar / 8, 0.28f, 0.35f);
    evening.AddHall(0.8f, 2);
    Save("music_evening", evening, 0.5f, 2, 0.2);
}

void MakeLobbyMusic() {
    const double bar = 8.0 / 3;
    Recording music(24 * bar, true);
    // One entry for each of the 24 bars, eight notes in each. The loop below places every bar by
    // its number, so an entry more or less would no longer fit the length of the recording.
    static constexpr std::array kHarpBars = {
        "D3 A3 D4 F4 A4 F4 D4 A3",    "Bb2 F3 Bb3 D4 F4 D4 Bb3 F3", "F2 C3 F3 A3 C4 A3 F3 C3",
        "C3 G3 C4 E4 G4 E4 C4 G3",    "D3 A3 D4 F4 A4 F4 D4 A3",    "Bb2 F3 Bb3 D4 F4 D4 Bb3 F3",
        "F2 C3 F3 A3 C4 A3 F3 C3",    "C3 G3 C4 E4 G4 E4 C4 G3",    "G2 D3 G3 Bb3 D4 Bb3 G3 D3",
        "D3 A3 D4 F4 A4 F4 D4 A3",    "Bb2 F3 Bb3 D4 F4 D4 Bb3 F3", "A2 E3 A3 D4 E4 C#4 A3 E3",
        "F2 C3 F3 A3 C4 A3 F3 C3",    "C3 G3 C4 E4 G4 E4 C4 G3",    "G2 D3 G3 Bb3 D4 Bb3 G3 D3",
        "D3 A3 D4 F4 A4 F4 D4 A3",    "F2 C3 F3 A3 C4 A3 F3 C3",    "C3 G3 C4 E4 G4 E4 C4 G3",
        "Bb2 F3 Bb3 D4 F4 D4 Bb3 F3", "F2 C3 F3 A3 C4 A3 F3 C3",    "G2 D3 G3 Bb3 D4 Bb3 G3 D3",
        "D3 A3 D4 F4 A4 F4 D4 A3",    "G2 D3 G3 Bb3 E4 Bb3 G3 E3",  "A2 E3 A3 D4 E4 C#4 A3 E3",
    };
    for (size_t i = 0; i < kHarpBars.size(); ++i)
        Play(music, kHarp, kHarpBars[i], bar / 8, 0.45f, -0.25f, static_cast<double>(i) * bar);
    Play(music, kStrings,
         "D3+A3+F4 Bb2+F3+D4 F3+A3+C4 C3+G3+E4 D3+A3+F4 Bb2+F3+D4 F3+A3+C4 C3+G3+E4 "
         "G2+D3+Bb3 D3+A3+F4 Bb2+F3+D4 A2+E3+C#4 F3+C4+A4 C3+G3+E4 G2+D3+Bb3 D3+A3+F4 "
         "F3+C4+A4 C3+G3+E4 Bb2+F3+D4 F3+A3+C4 G2+D3+Bb3 D3+A3+F4 G2+E3+Bb3 A2+E3+C#4",
         bar, 0.2f, 0.3f);
    // The flute has the tune; the harp answers where it rests.
    Play(music, kFlute,
         "- - - - - - - - - - - - - - - - "
         "A4 . . F4 G4 A4 Bb4 . C5 . D5 . C5 . . - "
         "D5 . Bb4 . A4 . F4 . G4 . F4 G4 A4 . E4 . "
         "- - - - - - - - - - - - - - - - "
         "C5 . A4 C5 E5 . D5 C5 D5 . F5 . C5 . . A4 "
         "Bb4 . D5 . A4 . F4 A4 Bb4 . A4 G4 A4 . . -",
         bar / 4, 0.28f, 0.1f);
    // The first four bars, in which the flute has sixteen beats of rest. The next Play does the
    // same at bar 12, where it rests again.
    Play(music, kHarp, "F5 . E5 D5 . . A4 . D5 . C5 Bb4 . . F4 . C5 . Bb4 A4 . . C5 . G4 . A4 Bb4 C5 . . .",
         bar / 8, 0.32f, 0.35f);
    Play(music, kHarp, "A4 . C5 F5 . E5 C5 . E5 . D5 C5 G4 . . . D5 . Bb4 G4 . A4 Bb4 . A4 . F4 E4 D4 . . .",
         bar / 8, 0.36f, 0.35f, 12 * bar);
    for (int i = 0; i < 24; ++i) {  // a soft frame drum comes in with the flute
        // Drums begin at bar 4 and then stay, also when the flute rests in the middle.
        if (i < 4) continue;
        const double at = i * bar;
        music.Add(at, Drum(74, 0.35f, 0.5f), 0.1f, 0.15f);
        music.Add(at + bar * 3 / 8, Drum(98, 0.2f, 0.5f), 0.05f, 0.2f);
        music.Add(at + bar * 6 / 8, Drum(98, 0.2f, 0.5f), 0.06f, 0.2f);
    }
    music.AddHall(0.7f, 1.8f);
    Save("music_lobby", music, 0.5f, 2, 0.2);

    MakeDance();
    MakeEvening();

    // Somebody gets a name: a flute alone, over a harp that thinks.
    Recording naming(8 * bar, true);
    // The same four bars twice: `half * 4 + i` is the number of the bar, from 0 to 7. The flute
    // keeps silent in the first half and plays in the second.
    for (const int half : {0, 1})
        for (const int i : {0, 1, 2, 3})
            Play(naming, kHarp,
                 std::array{"F3 C4 F4 A4 C5 A4 F4 C4", "D3 A3 D4 F4 A4 F4 D4 A3",
                            "Bb2 F3 Bb3 D4 F4 D4 Bb3 F3", "C3 G3 C4 F4 G4 E4 C4 G3"}[static_cast<size_t>(i)],
                 bar / 8, 0.42f, -0.2f, (half * 4 + i) * bar);
    Play(naming, kStrings, "F3+C4 D3+A3 Bb2+F3 C3+G3 F3+C4 D3+A3 Bb2+F3 C3+G3", bar, 0.16f, 0.3f);
    Play(naming, kFlute, "- - - - - - - - - - - - - - - - C5 . A4 . F4 . G4 A4 Bb4 . D5 . C5 . . .", bar / 4,
         0.26f, 0.1f);
    naming.AddHall(0.8f, 1.8f);
    Save("music_naming", naming, 0.45f, 2, 0.2);

    // A pedlar at the road: lutes, and a drum that walks.
    const double step = 1.8;
    Recording offer(8 * step, true);
    Play(
        offer, kLute,
        "D4 F#4 A4 D5 A4 F#4 E4 F#4 G4 B4 D5 B4 G4 B4 A4 G4 A4 C#5 E5 C#5 A4 C#5 B4 A4 F#4 A4 D5 A4 F#4 E4 "
        "D4 . "
        "D4 F#4 A4 D5 F#5 D5 A4 F#4 B4 D5 F#5 D5 B4 A4 G4 B4 E4 G4 B4 G4 A4 C#5 E5 C#5 D5 A4 F#4 A4 D4 . . .",
        step / 8, 0.45f, -0.15f);
    Play(offer, kLowStrings,
         "D2 A2 D3 A2 G2 D3 G2 D3 A2 E3 A2 E3 D2 A2 D3 A2 D2 A2 D3 A2 B2 F#3 G2 D3 E2 B2 A2 E3 D2 A2 D2 .",
         step / 4, 0.4f, 0.15f);
    // Four strokes a bar; the first of each four is deeper and about twice as loud, and so marks
    // the bar.
    for (int beat = 0; beat < 32; ++beat)
        offer.Add(beat * step / 4, Drum(beat % 4 ? 104 : 76, 0.25f, 0.6f), beat % 4 ? 0.07f : 0.15f, 0.1f);
    offer.AddHall(0.4f, 0.8f);
    Save("music_offer", offer, 0.45f, 2, 0.2);
}

/// Four recordings of the same length that sound well together and alone.
void MakeBattleMusic() {
    const double bar = 2;
    // The same length and the same start, so that the four can run side by side. JoinWhereQuiet
    // must not be used on them: it would turn each by another amount, and they would fall out of
    // step.
    Recording drums(8 * bar, true), horns(8 * bar, true), lutes(8 * bar, true), choir(8 * bar, true);
    for (int beat = 0; beat < 64; ++beat) {
        const double at = beat * bar / 8;
        // Three bars of the plain pattern, then one that is fuller and leads into the next four. A
        // large X is the deep drum, a small one the high drum, and a dot leaves just the soft
        // noise that goes with every beat.
        const std::string pattern = beat % 32 < 24 ? "X..x..X." : "X.xx.xXx";
        const char stroke = pattern[static_cast<size_t>(beat % 8)];
        if (stroke == 'X') drums.Add(at, Drum(58, 0.6f, 1.2f), 1, -0.2f);
        if (stroke == 'x') drums.Add(at, Drum(92, 0.35f, 1.2f), 0.6f, 0.25f);
        drums.Add(at, Shaped(Wind(3800, 3000, 1.2f, 0.05f), 0.002f, 0.045f), beat % 2 ? 0.08f : 0.04f, 0.3f);
    }
    Play(drums, kLowStrings,
         "D2 D2 D3 D2 F2 D2 A2 D2 D2 D2 D3 D2 F2 D2 C3 A2 Bb1 Bb1 Bb2 Bb1 D2 Bb1 F2 Bb1 C2 C2 C3 C2 E2 C2 G2 "
         "C2 "
         "D2 D2 D3 D2 F2 D2 A2 D2 D2 D2 D3 D2 F2 D2 C3 A2 G2 G2 G3 G2 Bb2 G2 D3 G2 A2 A2 A3 A2 C#3 A2 E3 A2",
         bar / 8, 0.28f);
    drums.AddHall(0.4f, 1);
    // After the hall, so that its ring is lifted as well. A strength of 4 is high: what has a
    // tenth of the top comes out at 0.38.
    drums.Press(4);  // they carry the music below a fight
    Save("battle_drums", drums, 0.6f, 2, 0.2);

    Play(horns, kHorns,
         "D4 . . A3 D4 . F4 . E4 . D4 . A3 . . - D4 . F4 . Bb4 . A4 . G4 . E4 . C4 . . - "
         "D4 . . A3 D4 . F4 . A4 . G4 F4 D4 . . - Bb4 . . A4 G4 . D4 . E4 . . F4 E4 . C#4 .",
         bar / 8, 0.4f, -0.45f);
    horns.AddHall(0.6f, 1.4f);
    Save("battle_horns", horns, 0.57f, 2, 0.2);

    // Two halves of four bars. The first two bars are alike in both; `end` picks other notes for
    // the third and fourth bar of the second half, so that it closes on A.
    for (const double at : {0.0, 4 * bar}) {
        for (const int i : {0, 1})
            Play(lutes, kLute, "D4 A4 D5 A4 F5 D5 A4 D5 E5 D5 A4 F4 D4 F4 A4 D5", bar / 16, 0.4f, 0.45f,
                 at + i * bar);
        const bool end = at > 0;
        Play(lutes, kLute,
             end ? "G4 Bb4 D5 Bb4 G5 D5 Bb4 D5 F5 D5 Bb4 G4 D4 G4 Bb4 D5"
                 : "F4 Bb4 D5 Bb4 F5 D5 Bb4 D5 F5 D5 Bb4 F4 D4 F4 Bb4 D5",
             bar / 16, 0.4f, 0.45f, at + 2 * bar);
        Play(lutes, kLute,
             end ? "E4 A4 C#5 A4 E5 C#5 A4 C#5 E5 C#5 A4 E4 C#4 E4 A4 C#5"
                 : "E4 G4 C5 G4 E5 C5 G4 C5 E5 C5 G4 E4 C4 E4 G4 C5",
             bar / 16, 0.4f, 0.45f, at + 3 * bar);
    }
    lutes.AddHall(0.4f, 0.8f);
    Save("battle_lutes", lutes, 0.48f, 2, 0.2);

    // Played once for each side, not copied: tuning and strength are drawn anew, so two groups of
    // singers stand there. The bells after them mark the bars, with a higher one in each fourth.
    for (const float side : {-0.75f, 0.75f})
        Play(choir, kChoir, "D4+A4 . D4+F4 . D4+Bb4 . E4+G4 . D4+A4 . F4+A4 . D4+Bb4 . C#4+A4 .", bar / 2,
             0.28f, side);
    for (int i = 0; i < 8; ++i)
        choir.Add(i * bar, Strike(Hertz(i % 4 == 3 ? "E5" : "D5"), kBell, 2.5f), 0.08f, i % 2 ? 0.3f : -0.3f);
    choir.AddHall(0.9f, 2);
    Save("battle_choir", choir, 0.55f, 2, 0.2);
}

void MakeEndings() {
    Recording won(4), lost(4), drawn(3);
    // The last chord is the eighth word and starts at 7 * 0.18 = 1.26 seconds, where the second
    // drum falls. In the defeat it is 6 * 0.28 = 1.68. A new beat needs new times for the drums.
    Play(won, kHorns, "D4 D4 D4 F#4+A4 . D4+G4 . F#4+A4+D5 . . . . .", 0.18, 0.4f);
    Play(won, kStrings, "D3+A3 . G3+B3 D3+A3+D4 . .", 0.4, 0.25f);
    won.Add(0, Drum(58, 0.6f, 1), 0.5f);
    won.Add(1.26, Drum(58, 0.8f, 1), 0.7f);
    Play(lost, kStrings, "D3+F4 . C3+E4 . Bb2+D4 . A2+C#4 . . .", 0.28, 0.4f);
    Play(lost, kHorns, "A4 . G4 . F4 . E4 . . .", 0.28, 0.3f);
    lost.Add(1.68, Drum(46, 1.2f, 0.6f), 0.3f);
    Play(drawn, kHorns, "D4+A4 . C4+G4 . D4+A4 . . . .", 0.22, 0.35f);
    // By pointer, since the hall has to change the recordings themselves and not copies in a list.
    for (Recording* ending : {&won, &lost, &drawn})
        ending->AddHall(0.7f, 1.6f);
    Save("won", won, 0.55f);
    Save("lost", lost, 0.5f);
    Save("drawn", drawn, 0.5f);
}

/// What the logos sound like; both wait for what is seen.
void MakeLogos() {
    Recording publisher(10), maker(3.2);
    publisher.Add(0, Shaped(Wind(700, 1300, 1.6f, 3), 0.5f, 1.5f), 0.05f);
    publisher.Add(0.3, Thump(82, 0.4f, 0.8f), 0.4f);
    // Eight quick notes, the last at 1.11 seconds, over a chord of strings that starts soon after
    // the first.
    Play(publisher, kHarp, "D4 F#4 A4 B4 D5 F#5 A5 D6", 0.08, 0.6f, 0, 0.55);
    Play(publisher, kStrings, "D3+A3+F#4 . .", 0.7, 0.2f, 0, 0.7);
    // Rings on until the game has loaded and its title is sung.
    Play(publisher, Instrument{.rise = 1.5f, .fall = 3.5f, .dull = 1.2f, .vibrato = 0.12f, .players = 3},
         "D3+A3+D4", 4.5, 0.12f, 0, 1.6);
    publisher.Add(1.85, Strike(2349, kBell, 1.6f), 0.22f, -0.3f);
    publisher.AddHall(0.6f, 1.6f);
    // The name leads out of the folder of the sounds, up two levels and into the one for splashes,
    // which main has to create beforehand.
    Save("../../splash/pelbrook", publisher, 0.5f);

    int step = 0;
    for (const char* note : {"D5", "A5", "F#5", "B5", "E5", "A5", "D6", "F#6"}) {
        // From 1.32 to 1.81 seconds in steps of 0.07. Each bell gets a wooden knock an octave
        // below it, which gives it a start that is easy to hear.
        const double at = 1.32 + 0.07 * step++;
        maker.Add(at, Strike(Hertz(note), kBell, 0.5f), 0.3f, Chance(-0.5f, 0.5f));
        maker.Add(at, Strike(Hertz(note) / 2, kWood, 0.15f), 0.6f);
    }
    maker.AddHall(0.4f, 0.8f);
    Save("../../splash/quillane", maker, 0.4f);
}

/// The strips of fields: stones that roll, the gear that turns them, and how they come to rest.
void MakeSliding() {
    Recording stones(2, true), gear(1, true);
    for (int i = 0; i < 60; ++i)
        stones.Add(i / 30.0 + Chance(0, 0.03f), Thump(Chance(42, 78), 0.3f, 2.5f), Chance(0.2f, 0.6f));
    // A bed of noise under the stones, with overlapping halves as for the water, so that no gap is
    // heard between them.
    for (int i = 0; i < 4; ++i)
        stones.Add(i * 0.5, Shaped(Wind(190, 160, 1.4f, 1), 0.49f, 0.49f), 0.9f);
    Save("slide_loop", stones, 0.5f);

    for (int i = 0; i < 8; ++i) {
        // Teeth alternate between two pitches. Their number is even, so the change goes on across
        // the joint of the loop.
        gear.Add(i / 8.0, Strike(i % 2 ? 395 : 430, kWood, 0.09f), 0.8f);
        gear.Add(i / 8.0 + 0.02, Thump(150, 0.09f, 1), 0.6f);
    }
    Save("gear_loop", gear, 0.4f);

    Wave landed = Mix(Thump(42, 0.7f, 3), Shaped(Wind(700, 150, 1.3f, 0.5f), 0.005f, 0.45f), 0.9f);
    // Three smaller knocks follow while the heavy one still sounds, closer and closer together.
    for (const double at : {0.13, 0.21, 0.27})
        landed = Mix(landed, Mix(Strike(360, kWood, 0.1f), Thump(120, 0.1f, 1), 0.8f), 0.35f, at);
    Recording stop(1.8);
    stop.Add(0, landed, 1);
    stop.AddHall(0.5f, 1.2f);
    Save("slide_stop", stop, 0.65f);
}

void MakeBattleCalls() {
    Recording count(1.4);  // until the next one
    count.Add(0, Drum(88, 0.4f, 1.6f), 1);
    // The roll goes from 0.08 to about 1.24 seconds and nearly doubles its volume, towards the
    // next count.
    for (int i = 0; i < 22; ++i)  // a roll, far below
        count.Add(0.08 + i * 0.055, Thump(Chance(66, 74), 0.14f, 0.9f),
                  0.05f + 0.002f * static_cast<float>(i));
    count.AddHall(0.7f, 1.2f);
    Save("count", count, 0.6f);

    Recording charge(1.8);
    Play(charge, kHorns, "A3+D4 D4+A4 . . . -", 0.13, 0.4f);
    charge.Add(0, Thump(58, 0.5f, 1.2f), 0.5f);
    charge.Add(0.13, Thump(52, 0.8f, 1.6f), 0.8f);
    charge.AddHall(0.6f, 1.2f);
    Save("charge", charge, 0.6f);

    Recording cheer(3.4);
    for (int i = 0; i < 80; ++i) {
        const float open = Chance(0.9f, 1.2f);
        const Instrument throat{.rise = 0.1f,
                                .fall = 0.35f,
                                .dull = 0.6f,
                                .vibrato = 0.4f,
                                .bend = Chance(1, 5),
                                .vowel = {720 * open, 1150 * open, 2600 * open}};
        // Fifty voices start almost together; the other thirty join between 0.8 and 1.6 seconds,
        // so the cheer has a second wave.
        const float start = i < 50 ? Chance(0, 0.35f) : Chance(0.8f, 1.6f);
        cheer.Add(start, Note(throat, Chance(130, 290), Chance(0.5f, 1.2f)), Chance(0.2f, 0.7f),
                  Chance(-0.7f, 0.7f));
    }
    cheer.AddHall(0.9f, 1.2f);
    Save("cheer", cheer, 0.55f);

    Recording berserk(2.2);
    const Instrument growl{.rise = 0.06f,
                           .fall = 0.6f,
                           .dull = 0.35f,
                           .vibrato = 0.7f,
                           .bend = -4,
                           .players = 3,
                           .vowel = {420, 820, 2200}};
    Play(berserk, growl, "D2+A2+D3", 0.8, 0.6f);
    berserk.Add(0, Thump(44, 1, 2), 0.9f);
    for (int i = 0; i < 9; ++i)  // its teeth
        berserk.Add(0.5 + i * 0.055, Strike(Chance(620, 840), kWood, 0.08f), 0.3f);
    berserk.AddHall(0.8f, 1.5f);
    Save("berserk", berserk, 0.6f);

    Save("stamp", Mix(Mix(Thump(125, 0.18f, 1.2f), Touch(1), 1), Strike(1175, kBell, 0.7f), 0.45f, 0.02),
         0.5f);
    Save("bell", Mix(Strike(1175, kBell, 1.1f), Strike(1568, kBell, 1.4f), 0.9f, 0.14), 0.5f);
}

/// The guide's: few syllables, and teeth that clack.
void MakeSkull() {
    const float vowels[][3] = {{620, 1050, 2400}, {420, 800, 2300}, {500, 1600, 2500}, {360, 700, 2300}};
    for (int i = 1; i <= 3; ++i) {
        Recording talk(1.2);
        double time = 0;
        for (int syllable = 0; syllable < 5; ++syllable) {
            // The step of 3 through four vowels never gives the same one twice in a row, and `i`
            // makes each recording begin elsewhere: the first one takes 1, 0, 3, 2, 1.
            const float* vowel = vowels[(syllable * 3 + i) % 4];
            const Instrument voice{.rise = 0.015f,
                                   .fall = 0.05f,
                                   .dull = 0.6f,
                                   .bend = Chance(-3, 2),
                                   .vowel = {vowel[0], vowel[1], vowel[2]}};
            const float seconds = Chance(0.06f, 0.11f);
            talk.Add(time, Note(voice, Chance(105, 140), seconds), 0.8f);
            // The teeth meet where the voice starts to fade. At the longest draws the last sound
            // ends after about a second, so 1.2 are enough.
            talk.Add(time + seconds, Strike(Chance(700, 950), kWood, 0.05f), 0.25f);
            time += seconds + Chance(0.06f, 0.1f);
        }
        Save("skull_talks_" + std::to_string(i), talk, 0.5f);
    }
    Recording appears(0.8);
    appears.Add(0, Shaped(Wind(250, 1300, 0.7f, 0.35f), 0.2f, 0.12f), 0.8f);
    for (int i = 0; i < 4; ++i)
        appears.Add(0.34 + i * 0.06, Strike(Chance(600, 900), kWood, 0.08f), 0.5f);
    Save("skull_appears", appears, 0.5f);
}

/// Of raids: what their bosses have to say, their hearts of glass, and elixirs.
void MakeBosses() {
    // `seconds` sets only the fall, to half of it; how long the roar is held is up to the beat in
    // Play. The callers give similar numbers for both.
    const auto roar = [](float seconds, float bend) {
        return Instrument{.rise = 0.12f,
                          .fall = seconds * 0.5f,
                          .dull = 0.3f,
                          .vibrato = 0.9f,
                          .bend = bend,
                          .players = 4,
                          .vowel = {480, 900, 2300}};
    };
    Recording appears(2.6);
    appears.Add(0, Shaped(Wind(1400, 200, 0.8f, 0.4f), 0.25f, 0.1f), 0.5f);
    appears.Add(0.36, Thump(38, 1.1f, 3), 1.3f);
    appears.Add(0.38, Shaped(Wind(500, 110, 1.3f, 0.8f), 0.01f, 0.7f), 0.8f);
    Play(appears, roar(1.3f, -3), "D2+A2+D#3", 1.1, 0.7f, 0, 0.75);
    appears.AddHall(0.9f, 1.6f);
    Save("boss_appears", appears, 0.75f);

    Recording falls(3.2);
    Play(falls, roar(1.2f, -11), "A2+E3+A#3", 1.2, 0.6f);
    // Three blows that get higher and closer, as a large body comes down in parts.
    for (const auto& [at, hertz] : {std::pair{1.95, 34.0f}, {2.12, 48.0f}, {2.2, 60.0f}})
        falls.Add(at, Thump(hertz, 0.9f, 3), 1.1f);
    falls.Add(1.97, Shaped(Wind(600, 120, 1.3f, 0.9f), 0.01f, 0.8f), 0.9f);
    falls.AddHall(0.9f, 1.6f);
    Save("boss_falls", falls, 0.75f);

    Recording escapes(2.6);
    Play(escapes, roar(0.7f, 5), "D2+G#2+D3", 0.8, 0.7f, 0, 0.25);
    escapes.Add(1.5, Thump(46, 0.6f, 2.5f), 1);
    escapes.Add(1.55, Shaped(Wind(180, 2400, 0.8f, 0.9f), 0.1f, 0.6f), 0.8f);
    escapes.AddHall(0.9f, 1.4f);
    Save("boss_escapes", escapes, 0.7f);

    // The blow with a burst of bright noise, then twelve splinters over it. Their gaps are drawn
    // anew each time, so they may overtake each other.
    Wave heart = Mix(Thump(60, 0.5f, 3), Shaped(Wind(6000, 2500, 1.4f, 0.25f), 0.001f, 0.22f), 0.7f);
    for (int i = 0; i < 12; ++i)  // splinters
        heart = Mix(heart, Strike(Chance(1500, 4200), kBell, 0.5f), 0.16f, 0.02 + i * Chance(0.02f, 0.05f));
    Save("heart_breaks", heart, 0.65f);

    Wave elixir = Strike(880, kWood, 0.07f);  // the cork, and what comes out of the bottle
    for (int i = 0; i < 3; ++i) {
        // Each gulp slides up, and each one starts 60 hertz above the last, as in a bottle that
        // empties.
        const Instrument gulp{.rise = 0.01f, .fall = 0.04f, .dull = 2.5f, .bend = 7};
        elixir =
            Mix(elixir, Note(gulp, 260.0f + 60.0f * static_cast<float>(i), 0.05f), 0.9f, 0.08 + i * 0.09);
    }
    Save("elixir", elixir, 0.5f);
}

/// What comes out of a mage's hands.
void MakeSpells() {
    for (const char* number : {"_1", "_2", "_3"}) {  // groups cast at once
        Wave fire = Shaped(Wind(Chance(220, 300), Chance(1300, 1700), 1.3f, 0.45f), 0.04f, 0.36f);
        for (int i = 0; i < 7; ++i)  // it crackles
            fire = Mix(fire, Shaped(Wind(Chance(1800, 3600), 900, 1.6f, 0.03f), 0.001f, 0.025f), 0.5f,
                       Chance(0.03f, 0.35f));
        Save(std::string("spell_fire") + number, fire, 0.5f);

        Wave frost = Shaped(Wind(5200, 2600, 0.7f, 0.5f), 0.03f, 0.4f);
        // One tuning for all four bells of a spell, and 2 percent more for each of them: variants
        // differ as a whole, while the chord stays recognisable.
        const float tuning = Chance(0.94f, 1.06f);
        for (const float hertz : {2093.0f, 2489.0f, 3136.0f, 3729.0f})
            frost = Mix(frost, Strike(hertz * tuning * Chance(0.98f, 1.02f), kBell, 0.45f), 0.3f,
                        Chance(0, 0.12f));
        Save(std::string("spell_frost") + number, frost, 0.45f);

        Wave lightning = Mix(Thump(70, 0.4f, 3), Shaped(Wind(6500, 500, 1.5f, 0.4f), 0.001f, 0.36f), 0.8f);
        for (int i = 0; i < 12; ++i)
            lightning = Mix(lightning, Shaped(Wind(6500, 3000, 1.8f, 0.02f), 0.001f, 0.015f),
                            Chance(0.5f, 1.2f), Chance(0, 0.3f));
        Save(std::string("spell_lightning") + number, lightning, 0.55f);

        // How the balls end.
        const float deep = Chance(70, 86);
        const Wave flames = Shaped(Wind(Chance(1300, 1700), 200, 1.2f, 0.5f), 0.005f, 0.45f);
        Save(std::string("fire_bursts") + number, Mix(Thump(deep, 0.55f, 4), flames, 1.2f), 0.7f);
        Wave ice =
            Mix(Thump(Chance(85, 100), 0.3f, 3), Shaped(Wind(7000, 3600, 1.4f, 0.17f), 0.001f, 0.15f), 0.7f);
        for (int i = 0; i < 8; ++i)
            ice = Mix(ice, Strike(Chance(2200, 5800), kBell, 0.3f), 0.16f, 0.01 + i * Chance(0.015f, 0.035f));
        Save(std::string("ice_bursts") + number, ice, 0.65f);
    }

    Recording light(1.3);
    Play(light, kHarp, "A4+E5 A5+C#6", 0.06, 0.5f);
    light.Add(0, Shaped(Wind(1200, 3200, 0.6f, 0.5f), 0.2f, 0.25f), 0.25f);
    light.AddHall(0.6f, 0.8f);
    Save("spell_light", light, 0.4f);

    // Eight beats of half a second fill the four seconds, for the harp and for the choir. Both
    // lines must keep eight words to stay inside the loop.
    Recording prayers(4, true);  // of many at once
    Play(prayers, kHarp, "A4 C#5 E5 A5 E5 C#5 B4 E5", 0.5, 0.4f);
    Play(prayers, kChoir, "A3+E4 . . . B3+E4 . . .", 0.5, 0.3f);
    prayers.AddHall(0.9f, 1.5f);
    Save("prayers_loop", prayers, 0.4f);

    const Instrument moan{.rise = 0.12f,
                          .fall = 0.25f,
                          .dull = 0.8f,
                          .vibrato = 0.6f,
                          .bend = -5,
                          .players = 2,
                          .vowel = {380, 760, 2200}};
    Save("spell_dark", Mix(Note(moan, 165, 0.3f), Shaped(Wind(900, 260, 0.8f, 0.5f), 0.1f, 0.35f), 0.9f),
         0.45f);
}

/// While players look at what a battle has brought. The fanfare comes first; chords without a third go with
/// victories and defeats.
void MakeRest() {
    // The lead of 3.4 seconds belongs to the loop and returns with it. Its harp has eight notes of
    // 0.425 each, so the A comes at 1.7, close to the last chord of the defeat at 1.68.
    const double bar = 8.0 / 3, start = 3.4;
    Recording rest(start + 8 * bar, true);
    // Below the fanfare, and between two rounds: chords without a third, as all of it.
    Play(rest, kStrings, "D3+A3", start - 0.4, 0.2f, -0.2f);
    // Only A from where a defeat's last chord sounds.
    Play(rest, kHarp, "D3 A3 D4 . A2 A3 A4 A3", start / 8, 0.24f, -0.2f);
    static constexpr std::array kBars = {
        "D3 A3 D4 E4 A4 E4 D4 A3",
        "G2 D3 G3 A3 D4 A3 G3 D3",
        "C3 G3 C4 D4 G4 D4 C4 G3",
        "A2 E3 A3 B3 E4 B3 A3 E3",
    };
    // The four bars come twice, but the eighth is replaced by one that comes home to D and is
    // held.
    for (size_t i = 0; i < 8; ++i)
        Play(rest, kHarp, i < 7 ? kBars[i % 4] : "D3 A3 D4 . . . . .", bar / 8, 0.4f, -0.2f,
             start + static_cast<double>(i) * bar);
    Play(rest, kStrings, "D3+A3+E4 G2+D3+A3 C3+G3+D4 A2+E3+B3 D3+A3+E4 G2+D3+A3 C3+G3+D4 D3+A3+D4", bar, 0.2f,
         0.25f, start);
    rest.AddHall(0.7f, 1.8f);
    Save("music_rest", rest, 0.52f, 2, 0.2);
}

/// Men or women sing when the game's title appears.
void MakeTitle() {
    // Shared by both calls of `sing`, which set nothing but the vowel; the rest is the same for
    // men and women.
    Instrument singers{.rise = 0.08f, .fall = 0.4f, .dull = 0.5f, .vibrato = 0.2f, .players = 5};
    const auto sing = [&](const char* name, std::array<float, 3> vowel, const char* melody) {
        singers.vowel = vowel;
        Recording title(5.5);
        title.Add(0.2, Thump(58, 0.7f, 0.8f), 0.35f);
        Play(title, singers, melody, 0.2, 0.5f);
        // A soft chord rings on until the lobby's music begins.
        Play(title, Instrument{.rise = 0.5f, .fall = 2.5f, .dull = 1.5f, .vibrato = 0.12f, .players = 3},
             "D3+A3+D4", 2.4, 0.12f, 0, 0.2);
        title.AddHall(0.7f, 1.4f);
        Save(name, title, 0.5f);
    };
    sing("title_men", {600, 1000, 2450}, "D3 A3 . . . .");
    sing("title_women", {800, 1180, 2800}, "A4 D5 . . . .");
}

}  // namespace

int main(int count, char** arguments) {
    // The name of the program counts as well, so this asks for exactly one argument: the folder of
    // the assets.
    if (count != 2) {
        std::fprintf(stderr, "usage: make_sounds ASSETS\n");
        return 1;
    }
    g_folder = std::string(arguments[1]) + "/sounds/Game.bank";
    // The folder has to exist before the next line, whose path goes through it and back up.
    // Folders that are there already are left as they are.
    std::filesystem::create_directories(g_folder);
    std::filesystem::create_directories(g_folder + "/../../splash");  // for the logos
    // The order counts: chance is seeded from the name saved last, so the first sound of each of
    // these depends on the last one of the function before it.
    MakeEffects();
    MakeLoops();
    MakeLobbyMusic();
    MakeBattleMusic();
    MakeEndings();
    MakeLogos();
    MakeSliding();
    MakeBattleCalls();
    MakeSkull();
    MakeBosses();
    MakeSpells();
    MakeRest();
    MakeTitle();
}
