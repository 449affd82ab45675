#include "framework/FileTools.h"

#include <gtest/gtest.h>

#include "base/Guard.h"
#include "base/Zip.h"
#include "engine/Files.h"
#include "engine/Platform.h"

namespace {

TEST(FilePacker, GivesBackWhatItPacked) {
    Bytes text;
    for (int i = 0; i < 5000; ++i)
        text.push_back(static_cast<uint8_t>(i % 7));
    for (const Bytes& content : {Bytes(), text}) {
        for (const int level : {0, 1, 9}) {
            const Bytes packed = FilePacker::ZipBytes(content, level);
            EXPECT_EQ(FilePacker::UnZipBytes(packed), content);
            EXPECT_EQ(packed[0] | packed[1] << 8, static_cast<int>(content.size()));
            EXPECT_EQ(ZipReader(Bytes(packed.begin() + 4, packed.end())).Names(),
                      std::vector<std::string>{"LevelData"});
        }
    }
}

TEST(FilePacker, RefusesLengthsThatAreNotTheContents) {
    const Bytes packed = FilePacker::ZipBytes(Bytes(10, 1), 9);
    for (const Bytes& length :
         {Bytes{9, 0, 0, 0}, Bytes{11, 0, 0, 0}, Bytes{10, 0, 0, 0x80}, Bytes{255, 255, 255, 255}}) {
        Bytes changed = packed;
        std::copy(length.begin(), length.end(), changed.begin());
        EXPECT_EQ(FilePacker::UnZipBytes(changed), std::nullopt);
    }
    EXPECT_EQ(FilePacker::UnZipBytes(Bytes(3)), std::nullopt);
    EXPECT_EQ(FilePacker::UnZipBytes(Bytes(40)), std::nullopt);
}

TEST(FilePacker, JoinedBytesComeWithTheirSizes) {
    FilePacker::HeaderTable header;
    const Bytes joined = FilePacker::CombineByteArrays({{1, 2, 3}, {}, {4}}, header);
    EXPECT_EQ(joined, (Bytes{1, 2, 3, 4}));
    EXPECT_EQ(header.At("FILE_SIZES"), "3,0,1");
    EXPECT_EQ(FilePacker::AddByteArrayToExistingByteArray(joined, Bytes{5}, header), (Bytes{1, 2, 3, 4, 5}));
    EXPECT_EQ(header.At("FILE_SIZES"), "3,0,1,1");
    EXPECT_THROW(FilePacker::CombineByteArrays({}, header), std::invalid_argument);

    FilePacker::HeaderTable fresh;
    FilePacker::AddByteArrayToExistingByteArray({}, Bytes(12), fresh);
    EXPECT_EQ(fresh.At("FILE_SIZES"), "12");
}

TEST(DeviceInfo, TellsTabletsFromPhonesByTheirDiagonal) {
    ScopedValue<Engine::PlatformInfo> kept(Engine::Platform::Info(), Engine::PlatformInfo());
    Engine::PlatformInfo& info = Engine::Platform::Info();
    EXPECT_STREQ(DeviceInfo::GetDeviceType(), "desktop");
    info.type = Engine::DeviceType::Handheld;
    info.SetScreen(1080, 1920);
    info.dotsPerInch = 320;
    EXPECT_STREQ(DeviceInfo::GetDeviceType(), "tablet");
    info.dotsPerInch = 480;
    EXPECT_STREQ(DeviceInfo::GetDeviceType(), "phone");
}

struct Writer final : Object {
    void Told(bool success) {
        m_told += success ? '+' : '-';
        if (success && m_fails) throw std::runtime_error("a callback of a test fails");
    }
    std::string m_told;
    bool m_fails = false;
};

TEST(WriteToFile, TellsWhetherItWorked) {
    const Ref<Writer> writer = New<Writer>();
    const Delegate<void(bool)> told(writer, &Writer::Told);
    WriteToFile::Write("text", "notes/today.txt", told);
    EXPECT_EQ(AsText(*Engine::Files::Read(Engine::Files::PersistentFolder() + "/VH/notes/today.txt")),
              "text");
    WriteToFile::Write("text", "notes/today.txt/below a file", told);
    WriteToFile::Write("text", "silent", {});
    EXPECT_EQ(writer->m_told, "+-");
    writer->m_fails = true;
    WriteToFile::Write("text", "again", told);
    EXPECT_EQ(writer->m_told, "+-+-");
}

}  // namespace
