#include <sndfile.h>

#include <chrono>

#include "base/Guard.h"
#include "base/ThreadPool.h"
#include "engine/Audio.h"
#include "engine/AudioDevice.h"
#include "engine/Resources.h"

namespace Engine {
namespace {

/// A sound file in memory, as the decoding library reads it.
class SoundFile {
  public:
    explicit SoundFile(ByteView bytes) : m_bytes(bytes) {
        SF_VIRTUAL_IO calls{Length, Seek, ReadBytes, nullptr, Tell};
        m_file = sf_open_virtual(&calls, SFM_READ, &m_info, this);
    }
    ~SoundFile() {
        if (m_file) sf_close(m_file);
    }
    SoundFile(const SoundFile&) = delete;
    SoundFile& operator=(const SoundFile&) = delete;

    bool IsGood() const {
        return m_file && m_info.frames > 0 && m_info.samplerate > 0 &&
               (m_info.channels == 1 || m_info.channels == 2);
    }
    double Seconds() const { return static_cast<double>(m_info.frames) / m_info.samplerate; }

    Samples Decode() {
        Samples samples{m_info.channels, m_info.samplerate, {}};
        std::vector<float> block(8192);
        while (const sf_count_t count =
                   sf_read_float(m_file, block.data(), static_cast<sf_count_t>(block.size()))) {
            for (sf_count_t i = 0; i < count; ++i) {
                const float value = std::clamp(block[static_cast<size_t>(i)], -1.0f, 1.0f);
                samples.values.push_back(static_cast<int16_t>(std::lrintf(value * 32767)));
            }
        }
        return samples;
    }

  private:
    static SoundFile& Self(void* self) { return *static_cast<SoundFile*>(self); }
    static sf_count_t Length(void* self) { return static_cast<sf_count_t>(Self(self).m_bytes.size()); }
    static sf_count_t Tell(void* self) { return Self(self).m_place; }
    static sf_count_t Seek(sf_count_t offset, int whence, void* self) {
        const sf_count_t base = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? Tell(self) : Length(self);
        return Self(self).m_place = std::clamp<sf_count_t>(base + offset, 0, Length(self));
    }
    static sf_count_t ReadBytes(void* to, sf_count_t count, void* self) {
        count = std::min(count, Length(self) - Tell(self));
        std::copy_n(Self(self).m_bytes.data() + Tell(self), count, static_cast<uint8_t*>(to));
        Self(self).m_place += count;
        return count;
    }

    const ByteView m_bytes;
    sf_count_t m_place = 0;
    SF_INFO m_info{};
    SNDFILE* m_file = nullptr;
};

}  // namespace

struct Sound::Decoding {
    std::future<Samples> samples;
};

Sound::Sound() = default;

Sound::~Sound() {
    Sound::Clear();
}

Sound* Sound::Read(const AssetSource& source) {
    const SoundFile file(source.bytes);
    if (!file.IsGood()) throw std::runtime_error("it is no sound of one or two channels");
    Sound* sound = New<Sound>();
    sound->m_seconds = file.Seconds();
    sound->m_file = source.bytes;
    return sound;
}

void Sound::Prepare() {
    if (!AudioDevice::IsOpen() || m_device == AudioDevice::Number() || IsRetired()) return;
    m_device = AudioDevice::Number();
    m_buffer = 0;
    m_decoding = std::make_unique<Decoding>();
    m_decoding->samples = SharedThreadPool().Run([file = m_file] { return SoundFile(file).Decode(); });
}

bool Sound::IsReady() {
    Prepare();
    if (!m_decoding) return true;
    // In memory no time passes by itself, so there is nothing to gain from going on without the sound.
    if (!AudioDevice::IsInMemory() &&
        m_decoding->samples.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return false;
    const std::unique_ptr<Decoding> done = std::move(m_decoding);
    Guarded("Sound", [&] { m_buffer = AudioDevice::MakeBuffer(done->samples.get()); });
    return true;
}

void Sound::Clear() {
    if (m_buffer && m_device == AudioDevice::Number() && AudioDevice::IsOpen())
        AudioDevice::DropBuffer(m_buffer);
    m_decoding = nullptr;
    m_buffer = 0;
    m_seconds = 0;
    m_file = {};
}

}  // namespace Engine
