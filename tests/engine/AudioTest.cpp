/*
 * Plays small banks of generated tones into memory and measures the samples that come out. A test
 * writes a bank as text, starts instances of its events, and then listens: Listen gives heights
 * and clicks, ListenFor the strength of one pitch. Both advance Audio by frames and render the
 * same length of sound, so time moves on while a test listens and not by the clock on the wall.
 * Many tests listen twice, once to let a change glide past and once to measure. Banks and device
 * are global, and the fixture closes them.
 */
#include "engine/Audio.h"

#include <filesystem>
#include <fstream>

#include "Long.h"
#include "Scenes.h"
#include "engine/AudioDevice.h"
#include "engine/Bundle.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "support/Damage.h"

namespace Engine {
namespace {

constexpr int kRate = 44100;
constexpr float kFrame = 0.02f;

/// Plays into memory, so that a test hears what a player would.
class AudioTest : public SceneTest {
  protected:
    // The process id keeps test programs that run side by side out of each other's files.
    AudioTest() : m_folder(std::filesystem::temp_directory_path() / ("audio" + std::to_string(getpid()))) {
        std::filesystem::create_directories(m_folder);
        EXPECT_TRUE(AudioDevice::OpenInMemory(kRate));
        WriteTone("low.wav", 441, 1);
        WriteTone("high.wav", 1764, 1);
        WriteTone("short.wav", 441, 0.1f);
    }
    ~AudioTest() override {
        Audio::Close();
        std::filesystem::remove_all(m_folder);
    }

    void Write(const std::string& name, std::string_view bytes) const {
        std::ofstream(m_folder / name, std::ios::binary) << bytes;
    }

    /// A sine wave of half the full height, with one channel.
    void WriteTone(const std::string& name, float pitch, float seconds) const {
        // The length is given because the text contains zeros. It stops within the format part,
        // after its size of 16, uncompressed samples and one channel.
        std::string bytes("RIFF\0\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0", 24);
        // Writes as many bytes as the type has, which is why 2 and 16 are int16_t. The order is
        // that of the machine, and WAV wants little-endian.
        const auto add = [&](auto value) {
            bytes.append(reinterpret_cast<const char*>(&value), sizeof(value));
        };
        const int count = static_cast<int>(seconds * kRate);
        add(kRate), add(kRate * 2), add(int16_t{2}), add(int16_t{16});
        bytes += "data";
        add(count * 2);
        // 441 and 1764 waves both fit into one second exactly, so a looped tone joins up without a
        // jump.
        for (int i = 0; i < count; ++i)
            add(static_cast<int16_t>(16384 * std::sin(static_cast<float>(i) * pitch / kRate * 6.2831853f)));
        // RIFF counts what follows its first 8 bytes, which is known only when the samples are in.
        const auto size = static_cast<uint32_t>(bytes.size() - 8);
        std::memcpy(&bytes[4], &size, 4);
        Write(name, bytes);
    }

    bool LoadBank(std::string_view text) const {
        Write("events.txt", text);
        return Audio::LoadBank(m_folder);
    }

    struct Heard {
        float left = 0, right = 0;  ///< the highest value
        float step = 0;             ///< the greatest difference between neighbours: a click
        float Loudest() const { return std::max(left, right); }
    };

    /// Runs frames and listens to them.
    Heard Listen(float seconds) {
        Heard heard;
        std::vector<float> samples(static_cast<size_t>(kFrame * kRate) * 2);
        // The millisecond keeps rounding from adding a frame: five steps of 0.02 may sum up to a
        // little less than 0.1, which would ask for a sixth.
        for (float time = 0; time < seconds - 0.001f; time += kFrame) {
            Audio::Update(kFrame);
            AudioDevice::Render(samples);
            for (size_t i = 0; i < samples.size(); i += 2) {
                heard.left = std::max(heard.left, std::abs(samples[i]));
                heard.right = std::max(heard.right, std::abs(samples[i + 1]));
                heard.step = std::max(heard.step, std::abs(samples[i] - m_last));
                // Kept between calls, so that a click on the border of two Listen calls is found
                // as well. ListenFor does not update it.
                m_last = samples[i];
            }
        }
        return heard;
    }

    /// How much of a pitch is in the next tenth of a second.
    float ListenFor(float pitch) {
        // Correlates the left channel with a sine and a cosine of the pitch. Twice the hypotenuse
        // of both sums, divided by the number of samples, is the height of the tone whatever its
        // phase: about 0.5 for a wave of half the full height.
        std::vector<float> samples(static_cast<size_t>(kFrame * kRate) * 2);
        double sine = 0, cosine = 0;
        int time = 0;
        for (int frame = 0; frame < 5; ++frame) {
            Audio::Update(kFrame);
            AudioDevice::Render(samples);
            for (size_t i = 0; i < samples.size(); i += 2, ++time) {
                sine += samples[i] * std::sin(6.2831853 * pitch * time / kRate);
                cosine += samples[i] * std::cos(6.2831853 * pitch * time / kRate);
            }
        }
        return static_cast<float>(2 * std::hypot(sine, cosine) / time);
    }

    std::filesystem::path m_folder;
    float m_last = 0;
};

Handle<SoundInstance> StartNew(std::string_view path) {
    SoundInstance* instance = Audio::NewInstance(path);
    if (instance) instance->Start();
    return instance;
}

TEST_F(AudioTest, VolumePauseAndStopAreHeardWithoutClicks) {
    ASSERT_TRUE(LoadBank("event Tone\n sounds low.wav\n loop"));
    Handle<SoundInstance> tone = Audio::NewInstance("event:/Tone");
    EXPECT_EQ(Listen(0.1f).Loudest(), 0) << "not started";
    tone->Start();
    // Long enough to hear the tone of one second begin again, so the step measured here covers the
    // seam as well.
    const Heard full = Listen(1.2f);
    EXPECT_GT(full.Loudest(), 0.1f);
    tone->SetVolume(0.5f);
    // The first listening covers the change, which must not make a step much beyond those of the
    // wave itself; the second measures the new volume.
    EXPECT_LT(Listen(0.1f).step, full.step * 1.1f);
    EXPECT_NEAR(Listen(0.1f).Loudest(), full.Loudest() / 2, 0.01f);
    const double time = tone->TimelinePosition();
    tone->SetPaused(true);
    EXPECT_LT(Listen(0.1f).step, full.step);
    EXPECT_EQ(Listen(0.5f).Loudest(), 0);
    // The position was read before the pause, so fading out must not move it on either.
    EXPECT_EQ(tone->TimelinePosition(), time);
    tone->SetPaused(false);
    const Heard resumed = Listen(0.1f);
    EXPECT_NEAR(resumed.Loudest(), full.Loudest() / 2, 0.01f);
    EXPECT_LT(resumed.step, full.step);
    tone->Stop();
    EXPECT_LT(Listen(0.1f).step, full.step);
    EXPECT_EQ(Listen(0.1f).Loudest(), 0);
    EXPECT_FALSE(tone->IsPlaying());
    tone->Start();
    EXPECT_GT(Listen(0.1f).Loudest(), 0.1f) << "it can be started again";
}

TEST_F(AudioTest, ManySoundsAtOnceDoNotCrackle) {
    ASSERT_TRUE(LoadBank("event Tone\n sounds low.wav"));
    // A single tone gets above 0.1, so twenty in step would add up to more than 2. What is heard
    // must stay within 1.
    for (int i = 0; i < 20; ++i)
        StartNew("event:/Tone");
    const Heard crowd = Listen(0.5f);
    EXPECT_GT(crowd.Loudest(), 0.5f);
    EXPECT_LE(crowd.Loudest(), 1);
}

TEST_F(AudioTest, SoundsKeepApart) {
    ASSERT_TRUE(LoadBank("event Tick\n sounds low.wav\n apart 0.09"));
    std::string heard;
    for (int frame = 0; frame < 12; ++frame) {
        for (int i = 0; i < 2; ++i) {
            const Handle<SoundInstance> tick = StartNew("event:/Tick");
            heard += tick->IsPlaying() ? 'x' : '-';
            tick->Release();
            EXPECT_EQ(bool(tick), heard.back() == 'x') << "one that stays silent isn't kept";
        }
        Listen(kFrame);
    }
    // Two tries in each frame of 0.02. The second of a frame is too close, and so are those 0.08
    // later; after five frames, 0.1, the next one sounds. That makes ten tries from one x to the
    // next.
    EXPECT_EQ(heard, "x---------x---------x---");
}

TEST_F(AudioTest, FadesOutInTheEventsTime) {
    ASSERT_TRUE(LoadBank("event Tone\n sounds low.wav\n loop\n fade 1"));
    Handle<SoundInstance> tone = StartNew("event:/Tone");
    const float full = Listen(0.2f).Loudest();
    tone->Release();
    // Released already, yet it lives until the fade is over. With true the event fades in its own
    // second, so half the volume is left after half of it.
    tone->Stop(true);
    Listen(0.5f);
    EXPECT_NEAR(Listen(0.02f).Loudest(), full / 2, full * 0.05f);
    EXPECT_TRUE(tone);
    Listen(0.6f);
    EXPECT_FALSE(tone) << "a released instance frees itself";
    EXPECT_EQ(Listen(0.1f).Loudest(), 0);
}

TEST_F(AudioTest, ARisingLayerBeginsUnheard) {
    ASSERT_TRUE(LoadBank("event Wind\n loop\n fade 1\n layer\n  sounds low.wav\n  rise"));
    StartNew("event:/Wind");
    EXPECT_LT(Listen(0.1f).Loudest(), 0.1f);
    Listen(0.4f);
    // Half a second into a rise of one second, so the full height is about twice this.
    const float half = Listen(kFrame).Loudest();
    Listen(0.6f);
    EXPECT_NEAR(Listen(0.1f).Loudest(), 2 * half, 0.05f);
}

TEST_F(AudioTest, PlacesAreHeard) {
    ASSERT_TRUE(
        LoadBank("event Here\n sounds low.wav\n loop\n distance 10 30\n"
                 "event Everywhere\n sounds low.wav\n loop"));
    Handle<SoundInstance> tone = StartNew("event:/Here");
    EXPECT_EQ(tone->MinimumDistance(), 10);
    EXPECT_EQ(tone->MaximumDistance(), 30);
    tone->SetPosition({0, 0, 5});
    const float full = Listen(0.2f).Loudest();
    struct Case {
        Vector3 position;
        float volume;
        int side;
    };
    // Full up to 10 and silent from 30, in a straight line between: at 20 that is (30 - 20) / (30
    // - 10) = 0.5. For the two places at the side the volume is not looked at, just which ear is
    // louder.
    for (const Case& each :
         {Case{{0, 0, 20}, 0.5f, 0}, {{-20, 0, 0}, 0, -1}, {{20, 0, 1}, 0, 1}, {{0, 31, 0}, 0, 0}}) {
        tone->SetPosition(each.position);
        Listen(0.1f);
        const Heard heard = Listen(0.1f);
        SCOPED_TRACE(each.position.x);
        if (each.side == 0) {
            EXPECT_NEAR(heard.Loudest(), full * each.volume, 0.02f);
        } else {
            EXPECT_EQ(heard.left > heard.right * 2, each.side < 0);
            EXPECT_EQ(heard.right > heard.left * 2, each.side > 0);
        }
    }

    tone->SetPosition({20, 0, 0});
    // The tone is 20 from the listener, which would halve it, but 0 from the point given for
    // distances. After the half turn, what was on the right is on the left.
    Audio::SetListener({0, 0, 0}, FromEuler({0, 180, 0}), {20, 0, 0});
    Listen(0.1f);
    const Heard turned = Listen(0.1f);
    EXPECT_GT(turned.left, turned.right * 2) << "the listener has turned round";
    EXPECT_GT(turned.left, full) << "distances are measured from the other point";

    tone->Stop();
    Handle<SoundInstance> flat = StartNew("event:/Everywhere");
    flat->SetPosition({1000, 0, 0});
    Listen(0.1f);
    EXPECT_NEAR(Listen(0.1f).Loudest(), full, 0.2f * full);
}

TEST_F(AudioTest, ParametersMixAndChooseLayers) {
    ASSERT_TRUE(
        LoadBank("event Music\n loop\n fade 0.2\n"
                 " layer\n  sounds low.wav\n  volume by Calm 0:0 2:1\n"
                 " layer\n  sounds high.wav\n  when Track 1 2\n"));
    Handle<SoundInstance> music = Audio::NewInstance("event:/Music");
    // 5 is beyond the last point, so the volume stays at the 1 given there, while Parameter gives
    // back the 5 itself.
    music->SetParameter("Calm", 5);
    EXPECT_EQ(music->Parameter("Calm"), 5);
    EXPECT_EQ(music->Parameter("Track"), 0);
    music->Start();
    const float full = ListenFor(441);
    EXPECT_GT(full, 0.1f);
    EXPECT_LT(ListenFor(1764), 0.01f);
    music->SetParameter("Calm", 1);
    // Calm 1 lies halfway between 0:0 and 2:1, and Track 1.5 is within 1 to 2, so the second layer
    // comes in. Listening for 0.3 outlasts the fade of 0.2.
    music->SetParameter("Track", 1.5f);
    Listen(0.3f);
    EXPECT_NEAR(ListenFor(441), full / 2, 0.01f);
    EXPECT_NEAR(ListenFor(1764), full, 0.02f);
    music->SetParameter("Track", 3);
    Listen(0.3f);
    EXPECT_LT(ListenFor(1764), 0.01f);
    music->SetParameter("Calm", 0);
    Listen(0.3f);
    EXPECT_EQ(Listen(0.1f).Loudest(), 0);
    EXPECT_TRUE(music->IsPlaying()) << "an event with a loop goes on until it is stopped";
}

TEST_F(AudioTest, LayersStayTogetherToTheSample) {
    // The same tone twice; the second layer joins late, and both together are exactly twice as loud.
    ASSERT_TRUE(
        LoadBank("event Pair\n loop\n fade 0\n volume 0.3\n layer\n  sounds low.wav\n"
                 " layer\n  sounds low.wav\n  volume by More 0:0 1:1"));
    Handle<SoundInstance> pair = StartNew("event:/Pair");
    const float one = Listen(0.33f).Loudest();
    std::vector<float> odd(2 * 333);
    AudioDevice::Render(odd);  // frames and the device's time are never quite the same
    pair->SetParameter("More", 1);
    Listen(0.1f);
    // A wave is 100 samples long. With the layers two samples apart, the sum would miss 2 * (1 -
    // cos 3.6°) = 0.004 of one tone, twice what is allowed.
    EXPECT_NEAR(Listen(0.1f).Loudest(), one * 2, one * 0.002f);
}

TEST_F(AudioTest, PicksSoundsInTurnAndPitch) {
    ASSERT_TRUE(
        LoadBank("event Turn\n sounds low.wav high.wav\n pick in-turn\n"
                 "event Deep\n sounds high.wav\n pitch 0.25"));
    Handle<SoundInstance> turn = Audio::NewInstance("event:/Turn");
    for (const float pitch : {441, 1764, 441}) {
        // Starting the playing instance anew takes the next sound: low, high, low.
        turn->Start();
        EXPECT_GT(ListenFor(pitch), 0.1f);
    }
    turn->Stop();
    Listen(0.1f);
    // At a quarter of its pitch the high tone sounds like the low one: 1764 * 0.25 = 441.
    StartNew("event:/Deep");
    EXPECT_GT(ListenFor(441), 0.1f);
}

TEST_F(AudioTest, BusesRuleWhatIsBelowThem) {
    ASSERT_TRUE(
        LoadBank("event Music\n bus Music/Battle\n sounds low.wav\n loop\n fade 0.2\n"
                 "event Click\n sounds high.wav\n loop\n fade 0.2"));
    Handle<SoundInstance> music = StartNew("event:/Music"), click = StartNew("event:/Click");
    // The music is on Music/Battle, so bus:/Music reaches it from one level up. The click names no
    // bus and answers to the root alone.
    Handle<SoundBus> all = Audio::Bus("bus:/"), above = Audio::Bus("bus:/Music");
    EXPECT_EQ(Audio::Bus("event:/Music"), nullptr);
    const float full = ListenFor(441);
    const auto hears = [&](bool low, bool high) {
        Listen(0.1f);
        EXPECT_NEAR(ListenFor(441), low ? full : 0, 0.01f);
        EXPECT_NEAR(ListenFor(1764), high ? full : 0, 0.02f);
    };
    hears(true, true);
    double time = music->TimelinePosition();
    above->SetMuted(true);
    hears(false, true);
    EXPECT_GT(music->TimelinePosition(), time);
    above->SetMuted(false);
    all->SetPaused(true);
    // Muting let the event run on unheard; pausing has to hold its time too, from this moment on.
    time = music->TimelinePosition();
    hears(false, false);
    EXPECT_EQ(music->TimelinePosition(), time);
    all->SetPaused(false);
    hears(true, true);
    // With true the sound fades and still counts as playing; with false, further down, it ends at
    // once.
    above->StopAll(true);
    EXPECT_TRUE(music->IsPlaying());
    Listen(0.2f);
    hears(false, true);
    all->StopAll(false);
    EXPECT_FALSE(click->IsPlaying());
    hears(false, false);
}

TEST_F(AudioTest, SoundsEndWithAndWithoutADevice) {
    for (const bool device : {true, false}) {
        SCOPED_TRACE(device);
        // The second round has no device, so the end has to come from the time that Audio::Update
        // is given.
        if (!device) AudioDevice::Close();
        ASSERT_TRUE(LoadBank("event Short\n sounds short.wav"));
        Handle<SoundInstance> released = StartNew("event:/Short"), kept = StartNew("event:/Short");
        released->Release();
        // 0.08 of the sound's 0.1 are over after this, and 0.14 after the next listening. The
        // released one is then freed, while the kept one stays until its own Release.
        Listen(0.08f);
        EXPECT_TRUE(released && released->IsPlaying());
        Listen(0.06f);
        EXPECT_FALSE(released);
        ASSERT_TRUE(kept);
        EXPECT_FALSE(kept->IsPlaying());
        kept->Release();
        EXPECT_FALSE(kept) << "at once, since it doesn't play";
    }
}

TEST_F(AudioTest, TheOldestMakesRoomAtTheEventsLimit) {
    ASSERT_TRUE(LoadBank("event Hit\n sounds low.wav\n instances 2"));
    Handle<SoundInstance> hits[3];
    for (Handle<SoundInstance>& hit : hits)
        hit = StartNew("event:/Hit");
    EXPECT_FALSE(hits[0]->IsPlaying());
    EXPECT_TRUE(hits[1]->IsPlaying() && hits[2]->IsPlaying());
    // If this counted as a third instance, one of the two would have to stop.
    hits[1]->Start();
    EXPECT_TRUE(hits[1]->IsPlaying() && hits[2]->IsPlaying()) << "a restart needs no further room";
}

TEST_F(AudioTest, MusicIsHeardThroughMoreHitsThanTheDeviceHasVoices) {
    ASSERT_TRUE(
        LoadBank("event Music\n sounds low.wav\n loop\n volume 0.3\n"
                 "event Hit\n sounds high.wav\n volume 0.01\n"
                 "event Loud\n sounds high.wav\n volume 0.02"));
    StartNew("event:/Music");
    const float alone = ListenFor(441);
    // Quieter than the crowd that follows, so it may go without a voice. It must still count as
    // playing until its second is over.
    Handle<SoundInstance> first = StartNew("event:/Hit");
    for (int i = 0; i < 300; ++i)
        StartNew("event:/Loud")->Release();
    EXPECT_NEAR(ListenFor(441), alone, 0.02f);
    EXPECT_TRUE(first->IsPlaying());
    Listen(1);
    EXPECT_FALSE(first->IsPlaying()) << "time passes also for what isn't heard";
    EXPECT_TRUE(StartNew("event:/Hit"));
    EXPECT_GT(ListenFor(1764), 0.002f) << "the voices are free again";
}

TEST_F(AudioTest, AMissingEventIsLoggedOnce) {
    const LogReader log;
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(Audio::NewInstance("event:/Nothing"), nullptr);
    EXPECT_EQ(log.Lines().size(), 1u);
}

TEST_F(AudioTest, DamagedBanksAreRefusedWithTheirPlace) {
    struct Case {
        const char* text;
        const char* problem;
    };
    const Case kCases[] = {
        {"volume 1", "line 1: \"volume\" before the first event"},
        {"event A\nvolme 1", "line 2: unknown word \"volme\""},
        {"event A\nvolume loud", "line 2: \"loud\" is no number for the volume"},
        {"event A\nvolume -1", "line 2: the volume is too low"},
        {"event A\nvolume by", "line 2: no parameter"},
        {"event A\nvolume by P 0:1 0:2", "line 2: the points don't rise"},
        {"event A\nloop 3", "line 2: \"3\" is too much"},
        {"event A\ndistance 5 5", "line 2: the second distance must be higher"},
        {"event A\nsounds low.wav\nevent A", "line 3: a second event:/A"},
        {"\x1f\x8b\x08\xff\xfe", "line 1: unknown word"},
    };
    // A refused bank logs one line, which names the folder, the line of the text counted from 1,
    // and the problem.
    for (const Case& each : kCases) {
        const LogReader log;
        EXPECT_FALSE(LoadBank(each.text));
        ASSERT_EQ(log.Lines().size(), 1u) << each.text;
        EXPECT_NE(log.Lines()[0].find(each.problem), std::string::npos) << log.Lines()[0];
        EXPECT_NE(log.Lines()[0].find(m_folder), std::string::npos) << log.Lines()[0];
    }
    const LogReader log;
    EXPECT_FALSE(Audio::LoadBank(m_folder / "None.bank"));
    Write("Text.bank", "event A");
    EXPECT_FALSE(Audio::LoadBank(m_folder / "Text.bank"));
    EXPECT_EQ(log.Lines().size(), 2u);
    EXPECT_TRUE(Audio::LoadedBanks().empty());
}

TEST_F(AudioTest, MissingAndDamagedSoundsAreLeftOut) {
    Write("broken.ogg", "OggS and then nothing that makes sense");
    const LogReader log;
    ASSERT_TRUE(LoadBank("event Whole\n sounds gone.wav low.wav broken.ogg\nevent Silent\n sounds gone.wav"));
    // Two events name gone.wav, but it is reported once; the other line is about broken.ogg.
    EXPECT_EQ(log.Lines().size(), 2u);
    StartNew("event:/Whole");
    EXPECT_GT(ListenFor(441), 0.1f);
    EXPECT_EQ(Audio::NewInstance("event:/Silent"), nullptr);
}

TEST_F(AudioTest, NoDamageBreaksTheDecoder) {
    const LogReader log;
    const Bytes whole = *Files::Read("assets/sounds/Game.bank/arrow_1.ogg");
    Random random(3);
    int decoded = 0;
    for (int i = 0; i < WholeOrShort(20000, 200); ++i) {
        const Ref<Sound> sound = Resources::Read<Sound>({"damaged", ".ogg", Damaged(whole, random)});
        decoded += sound && sound->IsReady() && sound->Buffer();
    }
    // Some damaged files must still decode, or the loop would have tried nothing but the refusal.
    EXPECT_GT(decoded, 0);
}

TEST_F(AudioTest, BanksAreReplacedWhileTheirSoundsPlay) {
    ASSERT_TRUE(LoadBank("event Music\n sounds low.wav\n loop"));
    Handle<SoundInstance> music = StartNew("event:/Music");
    Listen(0.1f);

    Audio::UnloadBank(m_folder.string());
    ASSERT_TRUE(LoadBank("event Music\n sounds high.wav\n loop"));
    EXPECT_FALSE(LoadBank("nonsense")) << "a damaged bank leaves the old one in place";
    EXPECT_GT(ListenFor(441), 0.1f) << "it plays on";
    music->Start();
    Listen(0.1f);
    EXPECT_GT(ListenFor(1764), 0.1f) << "and has the new sound from the next start on";

    Audio::UnloadAllBanks();
    Listen(0.1f);
    EXPECT_EQ(Listen(0.1f).Loudest(), 0);
    // The instance outlives its bank, but Start finds no event to play.
    ASSERT_TRUE(music);
    music->Start();
    EXPECT_FALSE(music->IsPlaying());
}

TEST_F(AudioTest, LoadsFoldersAndPackedFiles) {
    const std::string text = "event Packed\n sounds low.wav";
    const std::optional<Bytes> sound = Files::Read(m_folder / "low.wav");
    const std::string packed = m_folder / "Packed.bank";
    ASSERT_TRUE(Bundle::Write(packed, {{"events.txt", Bundle::Kind::Text, AsBytes(text)},
                                       {"low.wav", Bundle::Kind::Text, *sound}}));
    ASSERT_TRUE(Audio::LoadBank(packed));
    ASSERT_TRUE(LoadBank("event Loose\n sounds low.wav"));
    // In the order of loading, the packed bank by the path of its file and the loose one by its
    // folder.
    EXPECT_EQ(Audio::LoadedBanks(), (std::vector<std::string>{packed, m_folder}));
    StartNew("event:/Packed");
    EXPECT_GT(ListenFor(441), 0.1f);
    Audio::UnloadBank(packed);
    EXPECT_EQ(Audio::LoadedBanks(), std::vector<std::string>{m_folder});
    EXPECT_EQ(Audio::NewInstance("event:/Packed"), nullptr);
}

TEST_F(AudioTest, ASourcePlaysAPlainSoundUntilItIsDestroyed) {
    SceneObject* object = SceneObject::Create();
    SoundSource* source = object->Add<SoundSource>();
    source->Play();
    EXPECT_FALSE(source->IsPlaying()) << "it has no sound";
    source->m_sound = Resources::Read<Sound>({"low", ".wav", *Files::Read(m_folder / "low.wav")});
    source->Play();
    EXPECT_GT(ListenFor(441), 0.1f);
    // A copy of the object gets the source, but doesn't start to play with it.
    EXPECT_FALSE(object->Copy()->Find<SoundSource>()->IsPlaying());
    // The tone lasts a second and not half of it is over, so the silence below comes from the
    // destroying.
    object->DestroyNow();
    Listen(0.1f);
    EXPECT_EQ(Listen(0.1f).Loudest(), 0);
}

TEST_F(AudioTest, TheListenerFollowsItsObject) {
    ASSERT_TRUE(LoadBank("event Here\n sounds low.wav\n loop\n distance 1 10"));
    SceneObject* camera = SceneObject::Create();
    SoundListener* listener = camera->Add<SoundListener>();
    StartNew("event:/Here");
    camera->SetPosition({100, 0, 0});
    // The listener passes its place on during Scene::Update, so a moved camera needs one before
    // the change can be heard.
    Scene::Update();
    EXPECT_EQ(Listen(0.1f).Loudest(), 0);
    // Distances now count from an object at 0, where the event is, while the direction still comes
    // from the camera at 100. Hence the sound is loud and on the left.
    listener->m_distancesFrom = SceneObject::Create();
    Scene::Update();
    const Heard heard = Listen(0.1f);
    EXPECT_GT(heard.left, 0.1f);
    EXPECT_GT(heard.left, heard.right * 2);
}

TEST_F(AudioTest, TheSampleBankIsWhole) {
    const LogReader log;
    ASSERT_TRUE(Audio::LoadBank(Files::ShippedFolder() + "/streaming/Game.bank"));
    ASSERT_TRUE(log.Lines().empty()) << log.Lines()[0];
    for (const char* name : {"UIButtonGeneral", "UIButtonClose", "MusicMenu", "Music_Battle", "UnitDamage",
                             "Countdown", "Berserk_Step", "VictoryCheer", "Sliding_Stop"}) {
        Handle<SoundInstance> instance = StartNew(std::string("event:/") + name);
        ASSERT_TRUE(instance) << name;
        EXPECT_GT(Listen(0.3f).Loudest(), 0.01f) << name;
        // Silences this event before the next one starts, so that a silent event can't pass on the
        // sound of the one before.
        instance->Stop();
        Listen(0.1f);
    }
}

}  // namespace
}  // namespace Engine
