/*
 * Turns the text of a bank into events with their layers, and looks up values on the curves they
 * use. OpenBank hides behind one callback whether the files lie in a folder or a bundle, and
 * ReadBank fetches events.txt through it and hands the text to BankReader. There the first word of
 * each line picks a function that changes the current event. What stands before the first layer is
 * collected apart and merged in when the event is finished, at the next event or the end of the
 * text.
 */
#include "engine/AudioBank.h"

#include <stdexcept>

#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Bundle.h"
#include "engine/Files.h"
#include "engine/Resources.h"
#include "engine/WordLines.h"

namespace Engine {

// Straight lines between the points, level beyond the first and last. With 0:0.5 and 1:1, the
// value 0.5 gives 0.75 and the value 3 gives 1. Needs at least one point and rising x, both of
// which Curve sees to.
float SoundCurve::At(float value) const {
    if (value <= points.front().x) return points.front().y;
    for (size_t i = 1; i < points.size(); ++i) {
        const Vector2 from = points[i - 1], to = points[i];
        if (value < to.x) return Lerp(from.y, to.y, (value - from.x) / (to.x - from.x));
    }
    return points.back().y;
}

bool SoundEvent::HasLoop() const {
    return std::any_of(m_layers.begin(), m_layers.end(), [](const SoundLayer& layer) { return layer.loop; });
}

// Answers whether anything is left to play. SoundInstance::Begin counts on each layer having a
// sound.
bool SoundEvent::KeepAudibleLayers() {
    std::erase_if(m_layers, [](const SoundLayer& layer) { return layer.sounds.empty(); });
    return !m_layers.empty();
}

namespace {

/// Reads a bank's text. Each statement has a function of its own.
class BankReader {
  public:
    BankReader(SoundBank& bank, std::string_view text, const BankFiles& files)
        : m_bank(bank), m_lines(text), m_files(files) {}

    void Read() {
        while (m_lines.Next())
            ReadLine();
        // No further "event" line follows the last event, so it is finished here.
        FinishEvent();
        std::vector<std::string> silent;
        for (const auto& [path, event] : m_bank.m_events) {
            if (!event->KeepAudibleLayers()) silent.push_back(path);
        }
        // Removed in a second pass, so that the map doesn't change while it is iterated.
        for (const std::string& path : silent)
            m_bank.m_events.Remove(path);
    }

  private:
    void ReadLine() {
        static constexpr std::pair<std::string_view, void (BankReader::*)()> kStatements[] = {
            {"event", &BankReader::Event},       {"bus", &BankReader::Bus},
            {"distance", &BankReader::Distance}, {"instances", &BankReader::Instances},
            {"apart", &BankReader::Apart},       {"fade", &BankReader::Fade},
            {"layer", &BankReader::Layer},       {"sounds", &BankReader::Sounds},
            {"pick", &BankReader::Pick},         {"loop", &BankReader::Loop},
            {"when", &BankReader::When},         {"volume", &BankReader::Volume},
            {"pitch", &BankReader::Pitch},       {"rise", &BankReader::Rise},
        };
        const std::string_view keyword = m_lines.Word(0, "keyword");
        for (const auto& [name, read] : kStatements) {
            if (name != keyword) continue;
            // The other statements use m_event without asking whether there is one.
            if (!m_event && name != "event") m_lines.Fail(Quoted(keyword) + " before the first event");
            return (this->*read)();
        }
        m_lines.Fail("unknown word " + Quoted(keyword));
    }

    static std::string Quoted(std::string_view word) { return "\"" + std::string(word) + "\""; }

    /// The statement has no more than `count` words behind its keyword.
    void ExpectAtMost(size_t count) const {
        // Count includes the keyword: "fade 2 3" has three words where two are allowed, and the
        // "3" is named in the message.
        if (m_lines.Count() > count + 1) m_lines.Fail(Quoted(m_lines.Word(count + 1, "")) + " is too much");
    }

    float NumberFrom(float least, size_t index, std::string_view what) const {
        const float number = m_lines.Number(index, what);
        if (number < least) m_lines.Fail("the " + std::string(what) + " is too low");
        return number;
    }

    /// "volume by Parameter 0:0.5 1:1"
    SoundCurve Curve() const {
        // Word 1 is the "by" that the caller has seen, so the parameter is word 2 and the points
        // begin at 3.
        SoundCurve curve{std::string(m_lines.Word(2, "parameter")), {}};
        // Asked for although the result is dropped: the loop alone would accept a line without
        // points, and SoundCurve::At reads the first one unasked.
        m_lines.Word(3, "point");
        for (size_t i = 3; i < m_lines.Count(); ++i) {
            const std::string_view word = m_lines.Word(i, "point");
            const size_t colon = word.find(':');
            if (colon == word.npos) m_lines.Fail(Quoted(word) + " is no point like 0:1");
            const Vector2 point{m_lines.ToNumber(word.substr(0, colon), "point"),
                                m_lines.ToNumber(word.substr(colon + 1), "point")};
            if (point.y < 0) m_lines.Fail("a point is below 0");
            // Two points with the same x would make At divide by 0.
            if (!curve.points.empty() && point.x <= curve.points.back().x)
                m_lines.Fail("the points don't rise");
            curve.points.push_back(point);
        }
        return curve;
    }

    void Event() {
        // Has to come first, while m_event is still the previous event.
        FinishEvent();
        m_event = New<SoundEvent>();
        m_lines.Word(1, "name");
        for (size_t i = 1; i < m_lines.Count(); ++i) {
            const std::string path = "event:/" + std::string(m_lines.Word(i, "name"));
            if (m_bank.m_events.Contains(path)) m_lines.Fail("a second " + path);
            // All names on the line share one event object, and with it the time of the last
            // start, the limit of instances and the turn of its sounds.
            m_bank.m_events.Set(path, m_event);
        }
    }

    void Bus() {
        ExpectAtMost(1);
        m_event->m_bus = "bus:/" + std::string(m_lines.Word(1, "name"));
    }

    void Distance() {
        ExpectAtMost(2);
        m_event->m_hasPlace = true;
        m_event->m_minimumDistance = NumberFrom(0, 1, "distance");
        m_event->m_maximumDistance = m_lines.Number(2, "second distance");
        // DistanceVolume divides by the difference, so equal distances are refused too.
        if (m_event->m_maximumDistance <= m_event->m_minimumDistance)
            m_lines.Fail("the second distance must be higher");
    }

    void Instances() {
        ExpectAtMost(1);
        // Starts at 1, since 0 stands for no limit in MakeRoomFor. Fractions are cut: 2.7 becomes
        // 2.
        m_event->m_maximumInstances = TruncToInt32(NumberFrom(1, 1, "number"));
    }

    void Apart() {
        ExpectAtMost(1);
        m_event->m_secondsApart = NumberFrom(0, 1, "time");
    }

    void Fade() {
        ExpectAtMost(1);
        m_event->m_fadeSeconds = NumberFrom(0, 1, "time");
    }

    void Layer() {
        ExpectAtMost(0);
        m_event->m_layers.emplace_back();
    }

    /// What is said before the first layer is said for all of them; sounds that are named there make a layer.
    SoundLayer& CurrentLayer() { return m_event->m_layers.empty() ? m_common : m_event->m_layers.back(); }
    // Merges m_common into the event and empties it for the next one. Does nothing before the
    // first event.
    void FinishEvent() {
        if (!m_event) return;
        std::vector<SoundLayer>& layers = m_event->m_layers;
        // Only the sounds are copied into the new first layer. Its flags and ranges come from the
        // loop below, as for the other layers.
        if (!m_common.sounds.empty()) layers.emplace(layers.begin())->sounds = m_common.sounds;
        for (SoundLayer& layer : layers) {
            // Flags add up: a layer has what either it or the common part states.
            layer.loop |= m_common.loop;
            layer.rises |= m_common.rises;
            layer.inTurn |= m_common.inTurn;
            // A layer must meet the common ranges as well as its own.
            layer.ranges.insert(layer.ranges.end(), m_common.ranges.begin(), m_common.ranges.end());
        }
        // Kept apart from the layers' shapes, with which it is multiplied during play: a common
        // volume of 0.5 and a layer's 0.8 are heard as 0.4.
        m_event->m_shape = m_common.shape;
        m_common = {};
    }

    void Sounds() {
        m_lines.Word(1, "file name");
        for (size_t i = 1; i < m_lines.Count(); ++i) {
            // A sound that can't be had is left out and the rest of the bank still loads. Read
            // drops the layers and events that end up without any.
            if (Sound* sound = FindSound(std::string(m_lines.Word(i, "file name"))))
                CurrentLayer().sounds.emplace_back(sound);
        }
    }

    void Pick() {
        ExpectAtMost(1);
        const std::string_view how = m_lines.Word(1, "way");
        if (how != "random" && how != "in-turn") m_lines.Fail("pick is random or in-turn");
        CurrentLayer().inTurn = how == "in-turn";
    }

    void Loop() {
        ExpectAtMost(0);
        CurrentLayer().loop = true;
    }

    void Rise() {
        ExpectAtMost(0);
        CurrentLayer().rises = true;
    }

    void When() {
        ExpectAtMost(3);
        const float from = m_lines.Number(2, "value");
        // With one number the range is that value alone: "when Speed 3" matches exactly 3.
        CurrentLayer().ranges.push_back(
            {std::string(m_lines.Word(1, "parameter")), from, m_lines.Number(3, "value", from)});
    }

    void Volume() {
        // Several curves can be given, one line each; their results are multiplied.
        if (m_lines.Word(1, "volume") == "by") return CurrentLayer().shape.volumeCurves.push_back(Curve());
        ExpectAtMost(1);
        CurrentLayer().shape.volume = NumberFrom(0, 1, "volume");
    }

    void Pitch() {
        if (m_lines.Word(1, "pitch") == "by") return CurrentLayer().shape.pitchCurves.push_back(Curve());
        ExpectAtMost(2);
        SoundShape& shape = CurrentLayer().shape;
        // A single number fixes the pitch; with "0.9 1.1" one in between is drawn for each start.
        shape.lowestPitch = NumberFrom(0.01f, 1, "pitch");
        shape.highestPitch = m_lines.Number(2, "second pitch", shape.lowestPitch);
        if (shape.highestPitch < shape.lowestPitch) m_lines.Fail("the second pitch must be higher");
    }

    Sound* FindSound(const std::string& name) {
        if (const Ref<Sound>* known = m_sounds.Find(name)) return *known;
        const std::string path = m_bank.m_path + "/" + name;
        std::optional<Bytes> bytes = m_files(name);
        if (!bytes) Resources::Report(Sound::kTypeName, path, "is missing");
        Sound* sound = bytes ? Resources::Read<Sound>({path, {}, std::move(*bytes)}) : nullptr;
        // A null result is stored too, so a file that is missing is reported once however often it
        // is named.
        m_sounds.Set(name, sound);
        return sound;
    }

    SoundBank& m_bank;
    WordLines m_lines;
    const BankFiles& m_files;
    OrderedMap<std::string, Ref<Sound>> m_sounds;
    // Not owned here; the bank's map holds it under its names.
    SoundEvent* m_event = nullptr;
    // What the current event states before its first layer.
    SoundLayer m_common;
};

}  // namespace

SoundBank* ReadBank(const std::string& path, const BankFiles& files) {
    const std::optional<Bytes> text = files("events.txt");
    if (!text) {
        LogError(path + " holds no events.txt");
        return nullptr;
    }
    SoundBank* bank = New<SoundBank>();
    bank->m_path = path;
    try {
        BankReader(*bank, AsText(*text), files).Read();
    } catch (const std::runtime_error& error) {
        // One bad line rejects the whole bank, so a caller never gets half of one.
        LogError(path + ", " + error.what());
        return nullptr;
    }
    return bank;
}

SoundBank* OpenBank(const std::string& path) {
    if (Files::FolderExists(path)) {
        return ReadBank(path, [&](const std::string& name) {
            const std::string file = path + "/" + name;
            return Files::Exists(file) ? Files::Read(file) : std::nullopt;
        });
    }
    const Ref<Bundle> bundle = Bundle::Open(path);
    if (!bundle) return nullptr;
    // The callback refers to the local bundle, which is enough because ReadBank uses it only until
    // it returns.
    return ReadBank(path, [&](const std::string& name) -> std::optional<Bytes> {
        const Bundle::Entry* file = bundle->Find(name);
        if (!file) return std::nullopt;
        // A copy of its own, so the sound's bytes don't depend on the bundle staying open.
        return Bytes(file->content.begin(), file->content.end());
    });
}

}  // namespace Engine
