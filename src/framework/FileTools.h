#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"
#include "base/Delegate.h"
#include "base/OrderedMap.h"

/// What the server learns about the device.
class DeviceInfo {
  public:
    static constexpr float TABLET_MINIMUM_DIAGONAL_SIZE_INCHES = 6.85f;

    /// "" where the platform doesn't tell it.
    static const std::string& GetManufacturer();
    /// "desktop", "tablet" or "phone".
    static const char* GetDeviceType();
    static float GetDiagonalSizeInInches();
};

/// Packs bytes into one block: their count in four bytes, the lowest first, then a zip archive with the entry
/// "LevelData".
class FilePacker {
  public:
    /// The level runs from 0 (stored) to 9 (smallest).
    static Bytes ZipBytes(ByteView input, int compressionLevel);
    /// Absent for what is no such block.
    static std::optional<Bytes> UnZipBytes(ByteView packed);

    /// Names beside joined bytes; "FILE_SIZES" holds the length of each part: "3,0,5".
    using HeaderTable = OrderedMap<std::string, std::string>;
    /// Throws when the table has sizes already.
    static Bytes CombineByteArrays(const std::vector<Bytes>& byteArrays, HeaderTable& header);
    static Bytes AddByteArrayToExistingByteArray(ByteView oldBytes, ByteView newBytes, HeaderTable& header);
};

/// Texts that people look at while the game is being made.
class WriteToFile {
  public:
    /// Tells the callback, if there is one, whether it worked. A callback that fails on the good news is
    /// called again with the bad.
    static void Write(std::string_view text, const std::string& fileName,
                      const Delegate<void(bool)>& callback);
    static std::string GetSaveFilePath(const std::string& fileName);
};
