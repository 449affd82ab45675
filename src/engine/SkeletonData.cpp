/*
 * Turns the texts of atlases and skeletons into the objects that the playing code uses. An atlas
 * becomes a list of texture rectangles. For a skeleton, SkeletonReader takes the text line by
 * line, fills bones, slots and skins at once and keeps the animations as curves of keys. Finish
 * must follow the outermost Read: it computes the setup values and then samples each curve into
 * rows of numbers at even times, so that playing needs no curves. Errors in the text are thrown
 * from wherever they are found and end the whole reading.
 */
#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Resources.h"
#include "engine/Skeleton.h"
#include "engine/SkeletonPose.h"
#include "engine/WordLines.h"

namespace Engine {

// --- Atlas

namespace {

/// The numbers behind "name:", or nothing when the line is another one.
std::vector<float> NumbersOf(std::string_view line, std::string_view name, size_t count) {
    // A line with another name gives an empty list, so that callers can try it for something else.
    // Once the name and colon fit, a wrong count or a bad number throws: a part that can't be
    // parsed becomes NAN and fails the isfinite test.
    if (!line.starts_with(name)) return {};
    line.remove_prefix(name.size());
    if (!line.starts_with(':')) return {};
    std::vector<float> numbers;
    for (const std::string& part : Split(line.substr(1), ','))
        numbers.push_back(ParseFloat(part).value_or(NAN));
    const bool right = numbers.size() == count &&
                       std::all_of(numbers.begin(), numbers.end(), [](float n) { return std::isfinite(n); });
    if (!right) throw std::runtime_error("\"" + std::string(name) + std::string(line) + "\" is damaged");
    return numbers;
}

std::vector<SkeletonAtlas::Region> ReadRegions(std::string_view text, const Texture* texture) {
    std::vector<std::string> lines;
    for (const std::string& line : Split(text, '\n')) {
        // Blank lines are dropped here, so the code below can rely on the line after a name being
        // its bounds.
        if (!Trim(line).empty()) lines.emplace_back(Trim(line));
    }

    Vector2 size(0);
    // The texture's size is only the start; a "size" line in the text replaces it. The bounds are
    // then divided by the size that the text was written for, even if the texture has another.
    if (texture) size = {texture->Width(), texture->Height()};
    size_t at = 1;  // the first line names the page
    // Looks one line ahead, because a region's name stands before its bounds. The loop stops with
    // `at` on the first region's name.
    for (; at + 1 < lines.size() && !lines[at + 1].starts_with("bounds"); ++at) {
        const std::vector<float> numbers = NumbersOf(lines[at], "size", 2);
        if (!numbers.empty()) size = {numbers[0], numbers[1]};
    }
    if (size.x <= 0 || size.y <= 0) throw std::runtime_error("the page has no size");

    std::vector<SkeletonAtlas::Region> regions;
    while (at < lines.size()) {
        SkeletonAtlas::Region region{lines[at++]};
        const std::vector<float> bounds =
            at < lines.size() ? NumbersOf(lines[at++], "bounds", 4) : std::vector<float>();
        if (bounds.empty()) throw std::runtime_error("\"" + region.name + "\" has no bounds");
        // The text counts y from the top and texture coordinates count from the bottom. On a page
        // of 100 by 200, bounds of 10, 20, 30, 40 give x 0.1, y 1 - 60 / 200 = 0.7, width 0.3 and
        // height 0.2.
        region.uv = {bounds[0] / size.x, 1 - (bounds[1] + bounds[3]) / size.y, bounds[2] / size.x,
                     bounds[3] / size.y};
        // The line is optional, so `at` moves on only if it was one; otherwise it is the next
        // region's name.
        const std::vector<float> offsets =
            at < lines.size() ? NumbersOf(lines[at], "offsets", 4) : std::vector<float>();
        if (!offsets.empty()) {
            ++at;
            if (offsets[2] <= 0 || offsets[3] <= 0)
                throw std::runtime_error("\"" + region.name + "\" has no size");
            // The offsets hold the left and bottom borders and then the whole size. A region of 30
            // by 40 with offsets 5, 10, 40, 80 keeps x 0.125, y 0.125, width 0.75 and height 0.5
            // of the whole.
            region.kept = {offsets[0] / offsets[2], offsets[1] / offsets[3], bounds[2] / offsets[2],
                           bounds[3] / offsets[3]};
        }
        regions.push_back(std::move(region));
    }
    return regions;
}

}  // namespace

SkeletonAtlas* SkeletonAtlas::FromText(std::string_view text, Texture* texture, Material* material,
                                       std::string name) {
    return Resources::ReadOrReport(kTypeName, name, [&] {
        SkeletonAtlas* atlas = New<SkeletonAtlas>(name);
        atlas->m_regions = ReadRegions(text, texture);
        atlas->m_texture = texture;
        atlas->m_material = material;
        return atlas;
    });
}

SkeletonAtlas* SkeletonAtlas::Read(const AssetSource& source) {
    // The page lies beside the text.
    const std::string_view page = Trim(source.Text().substr(0, source.Text().find('\n')));
    // With no slash in the path, rfind gives npos, and adding 1 makes that 0, so the folder is
    // empty. The page's ending is cut off because textures are loaded by path without it:
    // "rigs/hero" with the page "hero.png" loads "rigs/hero".
    const std::string folder = source.path.substr(0, source.path.rfind('/') + 1);
    Texture* texture = Resources::Load<Texture>(folder + std::string(page.substr(0, page.rfind('.'))));
    if (!texture) return nullptr;
    return FromText(source.Text(), texture, Resources::Load<Material>("materials/Sprite"), source.path);
}

const SkeletonAtlas::Region* SkeletonAtlas::Find(std::string_view name) const {
    for (const Region& region : m_regions) {
        if (region.name == name) return &region;
    }
    return nullptr;
}

void SkeletonAtlas::Clear() {
    m_regions.clear();
    m_texture = nullptr;
    m_material = nullptr;
}

void SkeletonSkin::Add(const SkeletonSkin& other) {
    // Grows to the longer of the two before copying and never shrinks. Parts are matched by index
    // alone, which means the same picture only within one skeleton.
    m_parts.resize(std::max(m_parts.size(), other.m_parts.size()));
    for (size_t i = 0; i < other.m_parts.size(); ++i) {
        if (other.m_parts[i].present) m_parts[i] = other.m_parts[i];
    }
}

// --- Reading skeletons

namespace {

/// How a value goes from one key to the next.
enum class Way { Smooth, Line, Step, In, Out };

// In the lists of keys the times rise strictly. The divisions by the time between two keys depend
// on it.
struct CurveKey {
    float time, value;
    Way way;  ///< from the key before it
};

/// The slope of a smooth curve at key `i`: level at peaks, so that nothing overshoots.
float SmoothSlope(const std::vector<CurveKey>& keys, size_t i) {
    // The first and last key have a neighbour on one side only and are level. For loops, Closed
    // adds neighbours so that this doesn't happen at the seam.
    if (i == 0 || i + 1 >= keys.size()) return 0;
    const float before = keys[i].time - keys[i - 1].time, after = keys[i + 1].time - keys[i].time;
    const float slopeBefore = (keys[i].value - keys[i - 1].value) / before;
    const float slopeAfter = (keys[i + 1].value - keys[i].value) / after;
    // The slopes have different signs at a peak and one of them is 0 beside a flat stretch.
    // Returning here also keeps 0 out of the divisions below.
    if (slopeBefore * slopeAfter <= 0) return 0;
    // A weighted harmonic mean, which leans towards the flatter side: slopes 1 and 3 with equal
    // times give 6 / (3 + 1) = 1.5. It never exceeds three times either slope, and within that
    // limit the cubic curve in ValueAt stays between its two keys.
    const float weightBefore = before + 2 * after, weightAfter = 2 * before + after;
    return (weightBefore + weightAfter) / (weightBefore / slopeBefore + weightAfter / slopeAfter);
}

// Needs at least one key, which ReadKeys makes sure of. Outside of the keys the nearest value
// holds. At exactly a key's time that key is already `a`, so a step shows its new value from that
// moment on.
float ValueAt(const std::vector<CurveKey>& keys, float time) {
    size_t next = 0;
    while (next < keys.size() && keys[next].time <= time)
        ++next;
    if (next == 0) return keys.front().value;
    if (next == keys.size()) return keys.back().value;
    const CurveKey &a = keys[next - 1], &b = keys[next];
    const float span = b.time - a.time, t = (time - a.time) / span, change = b.value - a.value;
    // The way belongs to the key that is being reached. From 0 to 10, halfway through, Line gives
    // 5, In gives 2.5 and Out gives 7.5.
    switch (b.way) {
        case Way::Line:
            return a.value + change * t;
        case Way::Step:
            return a.value;
        case Way::In:
            return a.value + change * t * t;
        case Way::Out:
            return a.value + change * t * (2 - t);
        case Way::Smooth:
            break;
    }
    // Slopes are per second and t runs from 0 to 1, hence the factor `span`. The cubic starts with
    // slopeA and arrives with slopeB; at t = 1 the slopes cancel out and exactly `change` is left.
    const float slopeA = SmoothSlope(keys, next - 1) * span, slopeB = SmoothSlope(keys, next) * span;
    return a.value +
           t * (slopeA + t * (3 * change - 2 * slopeA - slopeB + t * (slopeA + slopeB - 2 * change)));
}

/// The keys of a loop with those of the rounds before and after it, so that it closes smoothly.
std::vector<CurveKey> Closed(const std::vector<CurveKey>& keys, float length) {
    // A last key one full length after the first would meet the first key's copy at the same time
    // and break the rising order. It is dropped, and the first key takes over its way, since that
    // is now how the round's start is reached.
    std::vector<CurveKey> once = keys;
    if (once.back().time - once.front().time >= length) {  // the last key is the first one again
        once.front().way = once.back().way;
        once.pop_back();
    }
    std::vector<CurveKey> all;
    // With length 2, keys at 0.5 and 1.5 become -1.5, -0.5, 0.5, 1.5, 2.5 and 3.5. Time 0 then
    // lies between two keys instead of before the first, and the slopes at both ends of the round
    // see the same neighbours.
    for (const float shift : {-length, 0.0f, length}) {
        for (CurveKey key : once) {
            key.time += shift;
            all.push_back(key);
        }
    }
    return all;
}

}  // namespace

/// Reads a skeleton's text. Sampling waits for the end, since a skeleton may change what it took from
/// another.
class SkeletonReader {
  public:
    // The reader works on the model inside `data`, so `data` must outlive it.
    SkeletonReader(SkeletonData& data, SkeletonAtlas* atlas, float scale)
        : m_data(data), m_model(*data.m_model), m_atlas(atlas), m_scale(scale) {}

    void Read(std::string_view text);
    void Finish();

  private:
    // The keys stay in units of the file until Sample, relative to a setup that later lines may
    // still change.
    struct Curve {
        SkeletonModel::Component component;  // of a bone
        int bone, slot, channel;             // or a channel of a slot's colour; the other one is -1
        std::vector<CurveKey> keys;
    };
    struct Motion {
        Ref<SkeletonMotion> motion;
        bool loops;
        std::vector<Curve> curves;
    };

    void ReadLine(const WordLines& line);
    void ReadUse(const WordLines& line);
    void ReadBone(const WordLines& line);
    void ReadSlot(const WordLines& line);
    void ReadSkin(const WordLines& line);
    void ReadPart(const WordLines& line);
    void ReadMotion(const WordLines& line);
    void ReadCurve(const WordLines& line, SkeletonModel::Component component);
    void ReadScale(const WordLines& line);
    void ReadColor(const WordLines& line);
    void ReadShow(const WordLines& line);
    void ReadOrder(const WordLines& line);
    void ReadEvent(const WordLines& line);

    int Bone(const WordLines& line, std::string_view name) const;
    int Slot(const WordLines& line, std::string_view name) const;
    int Picture(int slot, std::string_view name);
    Motion& Current(const WordLines& line);
    float Time(const WordLines& line, std::string_view word);
    template <class Take>
    void ReadKeys(const WordLines& line, size_t first, Take take);
    void Sample(const Motion& motion);

    SkeletonData& m_data;
    SkeletonModel& m_model;
    SkeletonAtlas* m_atlas;
    float m_scale;
    // Runs parallel to m_model.bones, in units of the file; Finish turns it into the setup.
    std::vector<std::array<float, 3>> m_bonePlaces;  // x, y, turn
    std::vector<Motion> m_motions;
    // Points into m_motions, so it must be set again whenever that list changes.
    Motion* m_current = nullptr;
    int m_depth = 0;
};

void SkeletonReader::Read(std::string_view text) {
    WordLines line(text);
    while (line.Next())
        ReadLine(line);
}

void SkeletonReader::ReadLine(const WordLines& line) {
    using Reading = void (SkeletonReader::*)(const WordLines&);
    // One table leads from a line's first word to the method that reads it, so a new word needs an
    // entry here. The curve words have a table of their own because they share a method and differ
    // only in the component.
    static constexpr std::pair<std::string_view, Reading> kReadings[] = {
        {"use", &SkeletonReader::ReadUse},     {"bone", &SkeletonReader::ReadBone},
        {"slot", &SkeletonReader::ReadSlot},   {"skin", &SkeletonReader::ReadSkin},
        {"part", &SkeletonReader::ReadPart},   {"animation", &SkeletonReader::ReadMotion},
        {"scale", &SkeletonReader::ReadScale}, {"color", &SkeletonReader::ReadColor},
        {"show", &SkeletonReader::ReadShow},   {"order", &SkeletonReader::ReadOrder},
        {"event", &SkeletonReader::ReadEvent},
    };
    static constexpr std::pair<std::string_view, SkeletonModel::Component> kCurves[] = {
        {"x", SkeletonModel::X},           {"y", SkeletonModel::Y},           {"turn", SkeletonModel::Turn},
        {"scalex", SkeletonModel::ScaleX}, {"scaley", SkeletonModel::ScaleY},
    };
    const std::string_view kind = line.Word(0, "word");
    for (const auto& [name, reading] : kReadings) {
        if (name == kind) return (this->*reading)(line);
    }
    for (const auto& [name, component] : kCurves) {
        if (name == kind) return ReadCurve(line, component);
    }
    // These may come again, and the last one counts; a skeleton can thus replace the size and
    // blend time of one that it uses.
    if (kind == "size") {
        m_data.m_size = {line.Number(1, "width"), line.Number(2, "height")};
    } else if (kind == "blend") {
        m_data.m_blendTime = line.Number(1, "blend time");
    } else {
        line.Fail("unknown word \"" + std::string(kind) + "\"");
    }
}

void SkeletonReader::ReadUse(const WordLines& line) {
    const std::string_view path = line.Word(1, "path");
    AssetSource source;
    // Nesting stops at 8 levels, which also ends a circle of files that would otherwise go on
    // without end.
    if (m_depth == 8) line.Fail("the skeletons use each other");
    if (!Resources::ReadSource(path, SkeletonData::kEndings, source))
        line.Fail("there is no skeleton " + std::string(path));
    ++m_depth;
    try {
        // The other text is read into the same model, as if its lines stood here. `source` ends
        // with this method, so the reading methods copy the names they keep into strings.
        Read(source.Text());
    } catch (const std::runtime_error& error) {
        // Puts the path before the message. With nested files, the paths line up from the
        // outermost to the damaged one.
        line.Fail(std::string(path) + ": " + error.what());
    }
    --m_depth;
    // The nested reading may have moved or replaced the animations. Curves after a "use" line need
    // an "animation" line first.
    m_current = nullptr;
}

void SkeletonReader::ReadBone(const WordLines& line) {
    const std::string_view name = line.Word(1, "name"), parentName = line.Word(2, "parent");
    // The parent has to be known already, so parents always stand before their children in the
    // list.
    const int parent = parentName == "-" ? -1 : Bone(line, parentName);
    const std::array<float, 3> place = {line.Number(3, "x"), line.Number(4, "y"), line.Number(5, "turn", 0)};
    const int known = m_data.FindBone(name);
    if (known < 0) {
        m_model.bones.push_back({std::string(name), parent});
        m_bonePlaces.push_back(place);
    } else if (m_model.bones[static_cast<size_t>(known)].parent == parent) {
        // A bone named again is moved but keeps its index, so slots and curves that refer to it
        // stay right. That is how a skeleton changes the proportions of one that it uses. Another
        // parent is refused, since it could stand behind the child.
        m_bonePlaces[static_cast<size_t>(known)] = place;
    } else {
        line.Fail("the bone has another parent");
    }
}

void SkeletonReader::ReadSlot(const WordLines& line) {
    const std::string_view name = line.Word(1, "name");
    for (const SkeletonModel::Slot& slot : m_model.slots) {
        if (slot.name == name) line.Fail("the slot is there already");
    }
    // The slot is added before its picture, because Picture needs the slot's index. "-" leaves the
    // index -1, for a slot that starts empty; without a word the picture has the slot's name.
    m_model.slots.push_back({std::string(name), Bone(line, line.Word(2, "bone")), -1});
    const std::string_view picture = line.Count() > 3 ? line.Word(3, "picture") : name;
    if (picture == "-") return;
    m_model.slots.back().picture = Picture(static_cast<int>(m_model.slots.size()) - 1, picture);
}

void SkeletonReader::ReadSkin(const WordLines& line) {
    const std::string_view name = line.Word(1, "name");
    if (m_data.FindSkin(name)) line.Fail("the skin is there already");
    m_data.m_skins.push_back(New<SkeletonSkin>(std::string(name)));
}

void SkeletonReader::ReadPart(const WordLines& line) {
    // Parts go to the skin that was added last, which may come from a used file.
    if (m_data.m_skins.empty()) line.Fail("a part outside of a skin");
    const std::string_view word = line.Word(1, "slot"), regionName = line.Word(2, "region");
    // "hand/fist" means the picture "fist" in the slot "hand", and "hand" alone means the picture
    // "hand" in it.
    const size_t slash = word.find('/');
    const int slot = Slot(line, word.substr(0, slash));
    const int picture = Picture(slot, slash == std::string_view::npos ? word : word.substr(slash + 1));
    const Vector2 center(line.Number(3, "x"), line.Number(4, "y"));
    const Vector2 size(line.Number(5, "width"), line.Number(6, "height"));
    const float turn = line.Number(7, "turn", 0) * kDegreesToRadians;
    const SkeletonAtlas::Region* region = m_atlas ? m_atlas->Find(regionName) : nullptr;
    // Comes after the reading of all words, so a damaged line fails even if the atlas lacks the
    // region. The picture has its index by now too; the skin just gets no part for it.
    if (!region) return;

    SkeletonSkin::Part part;
    part.present = true;
    const Rect &kept = region->kept, &uv = region->uv;
    // Shown joins the corners as 0, 1, 2 and 0, 2, 3, so they must go round the rectangle in
    // order.
    static constexpr Vector2 kCorners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    for (size_t i = 0; i < 4; ++i) {
        const Vector2 corner = kCorners[i];
        // Width and height are those of the whole picture with its clear borders, and its middle
        // sits at `center`. With a kept x of 0.125, a kept width of 0.75 and a size of 40, the
        // corners lie at -15 and 15 before the turn.
        const Vector2 place =
            (Vector2(kept.x + kept.width * corner.x, kept.y + kept.height * corner.y) - 0.5f) * size;
        const Vector2 turned(std::cos(turn) * place.x - std::sin(turn) * place.y,
                             std::sin(turn) * place.x + std::cos(turn) * place.y);
        part.corners[i] = (center + turned) * m_scale;
        part.uvs[i] = {uv.x + uv.width * corner.x, uv.y + uv.height * corner.y};
    }
    std::vector<SkeletonSkin::Part>& parts = m_data.m_skins.back()->m_parts;
    // Entries that the growing skips stay without `present` and show nothing.
    parts.resize(std::max(parts.size(), static_cast<size_t>(picture) + 1));
    parts[static_cast<size_t>(picture)] = part;
}

void SkeletonReader::ReadMotion(const WordLines& line) {
    static constexpr float kLongest = 600;
    SkeletonMotion* motion = New<SkeletonMotion>();
    // A name may have several words, so the line is read from its end. In "animation walk fast 1.2
    // loops" the length is word 3, and words 1 and 2 make the name. The max keeps word 1 for the
    // name when the line is too short, so that the missing length is what gets reported.
    const bool loops = line.Word(line.Count() - 1, "") == "loops";
    const size_t length = std::max<size_t>(line.Count() - (loops ? 2 : 1), 2);
    motion->m_name = line.Word(1, "name");
    for (size_t i = 2; i < length; ++i)
        motion->m_name.append(" ").append(line.Word(i, "name"));
    motion->m_length = line.Number(length, "length");
    if (motion->m_length < 0 || motion->m_length > kLongest) line.Fail("the length must be 0 to 600 seconds");
    // An animation of the same name is replaced as a whole, with its curves and events, so a
    // skeleton can redo one that it took over. This may leave m_current pointing at nothing until
    // it is set below.
    std::erase_if(m_motions, [&](const Motion& other) { return other.motion->m_name == motion->m_name; });
    m_motions.push_back({motion, loops, {}});
    m_current = &m_motions.back();
}

SkeletonReader::Motion& SkeletonReader::Current(const WordLines& line) {
    if (!m_current) line.Fail("this belongs into an animation");
    return *m_current;
}

float SkeletonReader::Time(const WordLines& line, std::string_view word) {
    const float time = line.ToNumber(word, "time");
    // Both ends belong to the animation.
    if (time < 0 || time > Current(line).motion->m_length)
        line.Fail("the time lies outside of the animation");
    return time;
}

/// Calls take(time, value word, way) for each "time:value"; a word before it says how the value gets there.
template <class Take>
void SkeletonReader::ReadKeys(const WordLines& line, size_t first, Take take) {
    static constexpr std::pair<std::string_view, Way> kWays[] = {
        {"line", Way::Line}, {"step", Way::Step}, {"in", Way::In}, {"out", Way::Out}};
    Way way = Way::Smooth;
    // Below any time that is allowed, so that a first key at 0 passes and the end of the method
    // can tell that no key came.
    float last = -1;
    for (size_t i = first; i < line.Count(); ++i) {
        const std::string_view word = line.Word(i, "key");
        const size_t colon = word.find(':');
        if (colon == std::string_view::npos) {
            const auto found = std::find_if(std::begin(kWays), std::end(kWays),
                                            [&](const auto& known) { return known.first == word; });
            if (found == std::end(kWays)) line.Fail("\"" + std::string(word) + "\" is no key");
            way = found->second;
            continue;
        }
        const float time = Time(line, word.substr(0, colon));
        // Equal times are refused too, since ValueAt and SmoothSlope divide by the difference.
        if (time <= last) line.Fail("the keys are not in order");
        take(time, word.substr(colon + 1), way);
        last = time;
        // A word holds for one key. "0:5 step 1:8 2:5" jumps to 8 at 1 and then goes smoothly back
        // to 5.
        way = Way::Smooth;
    }
    if (last < 0) line.Fail("no keys");
}

void SkeletonReader::ReadCurve(const WordLines& line, SkeletonModel::Component component) {
    Curve curve{component, Bone(line, line.Word(1, "bone")), -1, 0, {}};
    ReadKeys(line, 2, [&](float time, std::string_view word, Way way) {
        curve.keys.push_back({time, line.ToNumber(word, "value"), way});
    });
    Current(line).curves.push_back(std::move(curve));
}

void SkeletonReader::ReadScale(const WordLines& line) {
    // The line is read twice, which gives two curves with the same keys.
    ReadCurve(line, SkeletonModel::ScaleX);
    ReadCurve(line, SkeletonModel::ScaleY);
}

void SkeletonReader::ReadColor(const WordLines& line) {
    const int slot = Slot(line, line.Word(1, "slot"));
    Curve channels[4];
    for (int i = 0; i < 4; ++i)
        channels[i] = {SkeletonModel::X, -1, slot, i, {}};
    ReadKeys(line, 2, [&](float time, std::string_view word, Way way) {
        const std::optional<Color> color = ParseColor(word);
        if (!color) line.Fail("\"" + std::string(word) + "\" is no colour");
        const float values[] = {color->r, color->g, color->b, color->a};
        for (size_t i = 0; i < 4; ++i)
            channels[i].keys.push_back({time, values[i], way});
    });
    for (Curve& channel : channels)
        Current(line).curves.push_back(std::move(channel));
}

void SkeletonReader::ReadShow(const WordLines& line) {
    const int slot = Slot(line, line.Word(1, "slot"));
    ReadKeys(line, 2, [&](float time, std::string_view word, Way) {
        // Pictures switch at once, so the way is dropped; -1 shows none. Several lines add their
        // keys one after the other, so the times rise within a line but not through the whole
        // list.
        Current(line).motion->m_pictures.push_back({time, slot, word == "-" ? -1 : Picture(slot, word)});
    });
}

void SkeletonReader::ReadOrder(const WordLines& line) {
    const float time = Time(line, line.Word(1, "time"));
    // Each order starts from that of the slots in the file, not from the order before it. The
    // moves of one line do build on each other.
    std::vector<int> order(m_model.slots.size());
    std::iota(order.begin(), order.end(), 0);
    for (size_t i = 2; i < line.Count(); ++i) {
        const std::string_view word = line.Word(i, "slot");
        const size_t colon = word.find(':');
        if (colon == std::string_view::npos) line.Fail("\"" + std::string(word) + "\" says no places");
        const auto place = std::find(order.begin(), order.end(), Slot(line, word.substr(0, colon)));
        // The places count from where the slot stands now, and more means drawn later. With slots
        // a, b, c, d, "a:2" has the target 2: taking a out leaves b, c, d, and putting it in at 2
        // gives b, c, a, d.
        const auto target =
            (place - order.begin()) + std::lround(line.ToNumber(word.substr(colon + 1), "places"));
        if (target < 0 || target >= static_cast<ptrdiff_t>(order.size()))
            line.Fail("there are not so many slots");
        const int slot = *place;
        order.erase(place);
        order.insert(order.begin() + target, slot);
    }
    std::vector<SkeletonMotion::OrderKey>& orders = Current(line).motion->m_orders;
    // Orders must be listed by rising time, over all "order" lines of an animation.
    if (!orders.empty() && orders.back().time >= time) line.Fail("the orders are not in order");
    orders.push_back({time, std::move(order)});
}

void SkeletonReader::ReadEvent(const WordLines& line) {
    const float time = Time(line, line.Word(1, "time"));
    Current(line).motion->m_events.push_back({time, std::string(line.Word(2, "name"))});
}

int SkeletonReader::Bone(const WordLines& line, std::string_view name) const {
    const int bone = m_data.FindBone(name);
    if (bone < 0) line.Fail("there is no bone " + std::string(name));
    return bone;
}

int SkeletonReader::Slot(const WordLines& line, std::string_view name) const {
    for (size_t i = 0; i < m_model.slots.size(); ++i) {
        if (m_model.slots[i].name == name) return static_cast<int>(i);
    }
    line.Fail("there is no slot " + std::string(name));
}

// Names count within their slot, so two slots may each have a "fist" with different indices. An
// unknown name is added at the end. Indices never change afterwards, which lets skins and
// animations store them while the reading goes on.
int SkeletonReader::Picture(int slot, std::string_view name) {
    for (size_t i = 0; i < m_model.pictures.size(); ++i) {
        const SkeletonModel::Picture& picture = m_model.pictures[i];
        if (picture.slot == slot && picture.name == name) return static_cast<int>(i);
    }
    m_model.pictures.push_back({slot, std::string(name)});
    return static_cast<int>(m_model.pictures.size()) - 1;
}

void SkeletonReader::Finish() {
    const size_t count = m_model.bones.size();
    // Filled with 1, which is right for the scales and for the slots' colours, white and opaque.
    // Only place and turn are then set from the file, and the turn isn't scaled.
    m_model.setup.assign(SkeletonModel::kComponents * count + 4 * m_model.slots.size(), 1);
    for (size_t i = 0; i < count; ++i) {
        const int bone = static_cast<int>(i);
        m_model.setup[m_model.ValueOf(bone, SkeletonModel::X)] = m_bonePlaces[i][0] * m_scale;
        m_model.setup[m_model.ValueOf(bone, SkeletonModel::Y)] = m_bonePlaces[i][1] * m_scale;
        m_model.setup[m_model.ValueOf(bone, SkeletonModel::Turn)] = m_bonePlaces[i][2];
    }
    for (const Motion& motion : m_motions) {
        // The setup above has to be complete, since Sample adds it to the keys.
        Sample(motion);
        for (SkeletonMotion::OrderKey& key : motion.motion->m_orders) {
            // An order read with 3 slots gets 3 and 4 at its end if there are 5 by now. Shown
            // looks up an entry for each slot, so a shorter list would be read past its end.
            for (size_t slot = key.slots.size(); slot < m_model.slots.size(); ++slot)
                key.slots.push_back(static_cast<int>(slot));  // added after the animation was read
        }
        m_data.m_motions.push_back(motion.motion);
    }
}

void SkeletonReader::Sample(const Motion& source) {
    SkeletonMotion& motion = *source.motion;
    std::vector<std::vector<CurveKey>> curves;
    for (const Curve& curve : source.curves) {
        const bool ofBone = curve.bone >= 0;
        const size_t value = ofBone ? m_model.ValueOf(curve.bone, curve.component)
                                    : m_model.ColorOf(curve.slot) + static_cast<size_t>(curve.channel);
        // These tests lean on Component listing X and Y first, then Turn, then the scales.
        const bool moves = ofBone && curve.component <= SkeletonModel::Y;
        const bool adds = ofBone && curve.component <= SkeletonModel::Turn;
        // A length of 0 would lay the three copies of the keys on the same times.
        std::vector<CurveKey> keys =
            source.loops && motion.m_length > 0 ? Closed(curve.keys, motion.m_length) : curve.keys;
        // Place and turn are given as distances from the setup, scales and colours as the values
        // themselves. With a scale of 0.0075, a bone at x 40 and a key of 10 give 0.3 + 0.075 =
        // 0.375.
        for (CurveKey& key : keys)
            key.value = key.value * (moves ? m_scale : 1) + (adds ? m_model.setup[value] : 0);
        // Names the column: the n-th number of each row belongs to the n-th entry here, so both
        // lists must be filled in the same order.
        motion.m_values.push_back(static_cast<uint32_t>(value));
        curves.push_back(std::move(keys));
    }
    // Rounded up, plus one for the end. If length times rate is 30.3, there are 31 steps and 32
    // samples.
    motion.m_samples = static_cast<int>(std::ceil(motion.m_length * SkeletonMotion::kSamplesPerSecond)) + 1;
    for (int sample = 0; sample < motion.m_samples; ++sample) {
        // Spreads the samples evenly, so that the last one falls on the end even if the length is
        // no whole number of steps. A length of 0 has one sample, at 0.
        const float share =
            motion.m_samples > 1 ? static_cast<float>(sample) / static_cast<float>(motion.m_samples - 1) : 0;
        for (const std::vector<CurveKey>& keys : curves)
            motion.m_rows.push_back(ValueAt(keys, share * motion.m_length));
    }
}

// --- Skeletons

SkeletonData::SkeletonData(std::string name)
    : Asset(std::move(name)), m_model(std::make_unique<SkeletonModel>()), m_scale(kImportScale) {}

// Here SkeletonModel is known in full, which deleting the unique_ptr's object needs; the header
// only declares it.
SkeletonData::~SkeletonData() = default;

SkeletonData* SkeletonData::FromText(std::string_view text, SkeletonAtlas* atlas, std::string name,
                                     float scale) {
    return Resources::ReadOrReport(kTypeName, name, [&] {
        SkeletonData* data = New<SkeletonData>(name);
        data->m_atlas = atlas;
        data->m_scale = scale;
        SkeletonReader reader(*data, atlas, scale);
        reader.Read(text);
        // Runs once, after all nested files; until then the data has neither a setup nor
        // animations.
        reader.Finish();
        return data;
    });
}

SkeletonData* SkeletonData::Read(const AssetSource& source) {
    SkeletonAtlas* atlas = Resources::Load<SkeletonAtlas>(source.path);
    // Without its atlas the skeleton isn't read at all, unlike in FromText, which goes on without
    // one and leaves out the parts.
    return atlas ? FromText(source.Text(), atlas, source.path) : nullptr;
}

int SkeletonData::FindBone(std::string_view name) const {
    // The reader calls this while bones are still being added, so it sees those read so far.
    for (size_t i = 0; i < m_model->bones.size(); ++i) {
        if (m_model->bones[i].name == name) return static_cast<int>(i);
    }
    return -1;
}

SkeletonSkin* SkeletonData::FindSkin(std::string_view name) const {
    for (const Ref<SkeletonSkin>& skin : m_skins) {
        if (skin->Name() == name) return skin;
    }
    return nullptr;
}

SkeletonMotion* SkeletonData::FindMotion(std::string_view name) const {
    for (const Ref<SkeletonMotion>& motion : m_motions) {
        if (motion->m_name == name) return motion;
    }
    return nullptr;
}

std::vector<std::string> SkeletonData::AnimationNames() const {
    std::vector<std::string> names;
    for (const Ref<SkeletonMotion>& motion : m_motions)
        names.push_back(motion->m_name);
    return names;
}

// The model is emptied but stays allocated, since Model() and FindBone use it without asking.
void SkeletonData::Clear() {
    *m_model = {};
    m_skins.clear();
    m_motions.clear();
    m_atlas = nullptr;
}

}  // namespace Engine
