// The half of ToolBox that deals with colours, pictures, texts and times.

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/Bson.h"
#include "base/Crypto.h"
#include "base/DateTime.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/Platform.h"
#include "engine/Sdk.h"
#include "engine/Texture.h"
#include "framework/ToolBox.h"

using Engine::Color32;
using Engine::Texture;

// --- Colours

Color ToolBox::GetRandomColor() {
    // Takes three draws from the shared generator, so a call shifts what later users of it get.
    Color color;
    for (float* part : {&color.r, &color.g, &color.b})
        *part = SharedRandom().Value() * 0.5f;
    return color;
}

std::string ToolBox::ColorToHex(Color32 color) {
    const uint8_t parts[] = {color.r, color.g, color.b};
    return ToUpper(HexText(parts));
}

Color ToolBox::HexToColor(std::string_view hex) {
    constexpr size_t kDigits = 6;
    if (hex.size() < kDigits) throw std::out_of_range("colour text is too short");
    // Only the first six digits are read, so "FF800080" gives the same colour as "FF8000". Text
    // that is too short and text that can't be read throw different exceptions.
    const std::optional<Color> color = ParseColor(hex.substr(0, kDigits));
    if (!color) throw std::invalid_argument("colour text is no number");
    return *color;
}

namespace {

Color ToColor(Color32 pixel) {
    // 255 becomes exactly 1, which the test for opaque pixels in Sample() relies on.
    const auto part = [](uint8_t value) { return static_cast<float>(value) / 255; };
    return {part(pixel.r), part(pixel.g), part(pixel.b), part(pixel.a)};
}

/// Colours from about every 1 / sampleRatio places.
template <class ColorAt>
std::vector<Color> Sample(int count, ColorAt colorAt, float sampleRatio, float randomFactor,
                          bool ignoreTransparent) {
    // Drawn even when the randomFactor is 0, as are the draws in the loop, so leaving out the
    // randomness doesn't spare the generator.
    const float first = SharedRandom().Value();
    // A ratio of 0.25 gives a step of 4, and ratios above 1 still visit each place once. Ratios
    // near or below 0 get a huge step instead of a division by zero.
    const float step = sampleRatio < 1e-6f ? 1e6f : 1 / std::min(sampleRatio, 1.0f);
    const float stray = std::clamp(randomFactor, 0.0f, 1.0f);
    std::vector<Color> colors;
    // With a randomFactor of 0, a step of 4 and ten colours, the places are 0, 4 and 8. A float
    // would stop growing by steps of 1 at 16777216, which a double doesn't.
    for (double place = step * first * randomFactor; place < count;) {
        const Color color = colorAt(static_cast<int>(place));
        // Anything less than fully opaque counts as transparent here.
        if (!ignoreTransparent || color.a >= 1) colors.push_back(color);
        // With a step of 4 and a stray of 0.5 the next place is 2 to 6 further on. As the stray is
        // at most 1, the walk doesn't go backwards.
        place += step * (stray * SharedRandom().Range(-1.0f, 1.0f) + 1);
    }
    return colors;
}

/// The block that begins at shares of the width and height, and leaves other shares of them out.
Texture* CopyBlock(const Texture* source, Vector2 start, Vector2 leftOut) {
    const Vector2 size(source->Width(), source->Height());
    // Only the share left out is limited here, so the size stays between nothing and the whole
    // picture: leaving out 0.25 of 100 pixels keeps 75. The callers have to pass a start that
    // fits.
    const Vector2 from = start * size, block = (1.0f - glm::clamp(leftOut, 0.0f, 1.0f)) * size;
    const int width = TruncToInt32(block.x), height = TruncToInt32(block.y);
    Texture* copy = New<Texture>(width, height);
    copy->SetPixels(0, 0, width, height,
                    source->Pixels(TruncToInt32(from.x), TruncToInt32(from.y), width, height));
    copy->Apply();
    return copy;
}

}  // namespace

std::vector<Color> ToolBox::SampleColorsFromTexture(const Texture* tex, float sampleRatio, float randomFactor,
                                                    bool ignoreTransparent) {
    const int width = tex->Width();
    // Places count along the rows: in a picture 10 pixels wide, place 23 is x 3 and y 2.
    const auto colorAt = [&](int place) { return ToColor(tex->Pixel(place % width, place / width)); };
    return Sample(width * tex->Height(), colorAt, sampleRatio, randomFactor, ignoreTransparent);
}

std::vector<Color> ToolBox::SampleColorsFromArray(const std::vector<Color>& colorsArray, float sampleRatio,
                                                  float randomFactor, bool ignoreTransparent) {
    const auto colorAt = [&](int place) { return colorsArray[static_cast<size_t>(place)]; };
    return Sample(static_cast<int>(colorsArray.size()), colorAt, sampleRatio, randomFactor,
                  ignoreTransparent);
}

Color ToolBox::AverageColorOfColorArray(const std::vector<Color>& colors) {
    // Keeps the division below from dividing by zero.
    if (colors.empty()) return kClear;
    Color sum = kClear;
    for (const Color& color : colors)
        sum = sum + color;
    // Alpha is averaged like the other parts and doesn't weigh them.
    return sum * (1 / static_cast<float>(colors.size()));
}

Color ToolBox::GetAverageColorFromTexture(const Texture* tex, float sampleRatio, float randomFactor,
                                          bool ignoreTransparent) {
    // When no sample is left because none is opaque, the result is the clear colour.
    return AverageColorOfColorArray(
        SampleColorsFromTexture(tex, sampleRatio, randomFactor, ignoreTransparent));
}

Texture* ToolBox::CropTexture(const Texture* origTexture, Vector2 cropAmount, Vector2 align) {
    // The align shares out the cut: cropping 0.2 of the width with an align of 0.5 starts at 0.1
    // and leaves out 0.1 at the right as well.
    return CopyBlock(origTexture, cropAmount * glm::clamp(align, 0.0f, 1.0f), cropAmount);
}

Texture* ToolBox::CropTexture(const Texture* origTexture, float cropLeft, float cropRight, float cropTop,
                              float cropBottom) {
    // The block starts at the left and bottom because y counts upwards. Cutting 0.25 from both the
    // left and right keeps the middle half; cuts that add up to more than 1 leave a size of 0.
    return CopyBlock(origTexture, glm::clamp(Vector2(cropLeft, cropBottom), 0.0f, 1.0f),
                     {cropLeft + cropRight, cropTop + cropBottom});
}

// --- Text

std::string ToolBox::PrintBytes(const Bytes* byteArray) {
    // None and empty differ: an empty array still gets its braces, with nothing but spaces between
    // them.
    if (!byteArray) return "Null";
    std::vector<std::string> numbers;
    for (const uint8_t byte : *byteArray)
        numbers.push_back(IntText(byte));
    return "new byte[] { " + Join(numbers, ", ") + " }";
}

std::string ToolBox::ReverseString(std::string_view str) {
    // Reversing the UTF-8 bytes themselves would tear apart letters that take more than one byte.
    std::u16string units = ToUtf16(str);
    std::reverse(units.begin(), units.end());
    return FromUtf16(units);
}

std::string ToolBox::RemoveSpecialCharacters(std::string_view str) {
    // Other bytes are dropped, not replaced, so "a b-c.txt" becomes "abc.txt" and different texts
    // can end up the same. The result may be empty.
    const auto isKept = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_' ||
               c == '.';
    };
    std::string kept;
    std::copy_if(str.begin(), str.end(), std::back_inserter(kept), isKept);
    return kept;
}

std::string ToolBox::replaceCommasInsideBracketsAndRemoveBrackets(std::string_view line) {
    std::string result(line);
    // What moves into a removed quote's place is not looked at.
    for (size_t i = 0; i < result.size(); ++i) {
        if (result[i] != '"') continue;
        // The text a,"b,c",d becomes a,b|c,d. A quote without a partner is only removed, and the
        // commas after it stay.
        const size_t end = result.find('"', i + 1);
        if (end != std::string::npos) {
            std::replace(result.begin() + static_cast<ptrdiff_t>(i),
                         result.begin() + static_cast<ptrdiff_t>(end), ',', '|');
            // The closing quote goes first, because removing the opening one would shift its
            // position.
            result.erase(end, 1);
        }
        result.erase(i, 1);
    }
    return result;
}

std::string ToolBox::Base64Encode(ByteView bytes) {
    // The leading colons pick the free function; without them this would call itself for ever.
    return ::Base64Encode(bytes);
}

std::string ToolBox::SHA256Sum(ByteView toEncrypt) {
    return Sha256Hex(toEncrypt);
}

std::string ToolBox::SHA256Sum(std::string_view strToEncrypt) {
    return Sha256Hex(strToEncrypt);
}

std::string ToolBox::AsString(const ObjectId& oid) {
    return oid.Text();
}

DateTime ToolBox::GetDateTime(const ObjectId& oid) {
    // The first four bytes hold the seconds, highest byte first: 0, 0, 1, 2 gives 258. With 64
    // bits, neither a set top bit nor the step to milliseconds overflows.
    int64_t seconds = 0;
    for (size_t i = 0; i < 4; ++i)
        seconds = seconds << 8 | oid.bytes[i];
    return DateTime::FromUnixMilliseconds(seconds * 1000);
}

// --- Time and counting

std::string ToolBox::GetTimerStringFromSeconds(int seconds, bool space) {
    const auto divide = [](int value, float by) {
        return TruncToInt32(std::floor(static_cast<float>(value) / by));
    };
    const auto units = [&](int large, const char* largeUnit, int small, const char* smallUnit) {
        return IntText(large) + largeUnit + (space ? " " : "") + IntText(small) + smallUnit;
    };
    // These are totals, not remainders: 90061 seconds are 1501 minutes, 25 hours and 1 day. The
    // lines below subtract the larger unit again, so 25 hours show as a day and an hour, and what
    // is smaller is dropped.
    const int minutes = divide(seconds, 60), hours = divide(minutes, 60), days = divide(hours, 24);
    // Negative times end up here too, as rounding down puts their minutes below 1: -5 gives "-5s".
    if (minutes < 1) return IntText(seconds) + "s";
    if (hours < 1) return units(minutes, "m", seconds - 60 * minutes, "s");
    if (days < 1) return units(hours, "h", minutes - 60 * hours, "m");
    return units(days, "d", hours - 24 * days, "h");
}

std::string ToolBox::getTimeStringFromSeconds(double seconds) {
    const TimeSpan time = TimeSpan::FromSeconds(seconds);
    // Minutes are those within the hour, so 3665 seconds show as "01:05.000", and 3605 as
    // "05.000".
    const std::string minutes = time.Minutes() < 1 ? "" : IntText(time.Minutes(), 2) + ":";
    return minutes + IntText(time.Seconds(), 2) + "." + IntText(time.Milliseconds(), 3);
}

std::string ToolBox::AddOrdinal(int num) {
    if (num < 1) return IntText(num);
    // Here tens holds the last two digits, so that the teens are caught before the last digit
    // counts: 111 gives "111th", but 121 gives "121st".
    const int tens = num % 100, ones = num % 10;
    const bool isTeen = tens >= 11 && tens <= 13;
    const char* suffix = isTeen ? "th" : ones == 1 ? "st" : ones == 2 ? "nd" : ones == 3 ? "rd" : "th";
    return IntText(num) + suffix;
}

std::string ToolBox::GetTimestamp(const DateTime& value) {
    // With the largest unit first and fixed widths, sorting such texts also sorts them by time.
    return value.Format("yyyyMMddHHmmssffff");
}

// --- Platform

bool ToolBox::RequestForReview() {
    RequestManuallyFullReviewAndroid();
    // Tells nothing about whether a rating was given; the result is the same in the editor, where
    // no request is launched.
    return true;
}

void ToolBox::RequestManuallyFullReviewAndroid() {
    if (!Engine::Platform::Info().inEditor) Engine::Sdk::review->Launch({});
}
