#include "meta/startup/StartUpPhases.h"

#include <atomic>

#include "base/Crypto.h"
#include "data/ClientConfig.h"
#include "data/FileVersions.h"
#include "net/Net.h"

using namespace Corbeline;

namespace Brindlemark {
namespace {

/// The start, as far as its phases see it.
class Start final : public State {
  public:
    TYPE_NAME(Start)
    void Construct() {
        State::Construct();
        for (const char* done : {StartUpState::ACTION_CLIENT_VERSION_OK, StartUpState::ACTION_PRELOAD_OK})
            SetAction(done, Action(this, &Start::OnDone));
    }
    void OnDone(const std::string& action) { m_done += action; }
    std::string m_done;
};

class StartUpPhases : public NetTest {
  protected:
    void SetUp() override {
        NetTest::SetUp();
        m_machine = New<StateMachine>();
        m_start = New<Start>();
        m_machine->ChangeState(m_start);
        m_machine->Update();
    }
    void TearDown() override {
        m_machine->Destroy();
        m_machine = nullptr;
        m_start = nullptr;
        NetTest::TearDown();
    }
    void DuringStates() override {
        m_machine->Update();
        NetTest::DuringStates();
    }
    static std::string BytesOf(const DataObject& record) { return std::string(AsText(record.ToBSON())); }

    Ref<StateMachine> m_machine;
    Ref<Start> m_start;
};

TEST_F(StartUpPhases, AskAgainForAnUnreadableConfiguration) {
    const std::string readable = BytesOf(*New<ClientConfigData>());
    std::atomic<int> asked = 0;
    const TestServer server(
        [&](const TestRequest& request) { return Signed(request, asked++ == 0 ? "nonsense" : readable); });
    UseServer(server);
    m_start->m_subStateMachine->ChangeState(New<CheckClientVersionState>(0.1f));
    StepUntil([] { return Popup() != nullptr; });
    EXPECT_EQ(PopupTitle(), "Connection error");
    EXPECT_EQ(m_start->m_done, "");
    Popup()->PressButton();
    StepUntil([&] { return !m_start->m_done.empty(); });
    EXPECT_EQ(m_start->m_done, "ACTION_CLIENT_VERSION_OK");
}

TEST_F(StartUpPhases, LetNoOutdatedGameOn) {
    ClientConfigData* config = New<ClientConfigData>();
    config->minimumClientVersion = "999.0";
    const std::string answer = BytesOf(*config);
    const TestServer server([&](const TestRequest& request) { return Signed(request, answer); });
    UseServer(server);
    m_start->m_subStateMachine->ChangeState(New<CheckClientVersionState>(0.1f));
    StepUntil([] { return Popup() != nullptr; });
    for (int i = 0; i < 10; ++i)
        Step();
    EXPECT_EQ(PopupTitle(), "New version available!") << "it stays";
    EXPECT_EQ(m_start->m_done, "");
}

TEST_F(StartUpPhases, KeepNoDamagedFile) {
    std::atomic<int> asked = 0;
    const TestServer server(
        [&](const TestRequest&) { return TestAnswer{.body = asked++ == 0 ? "dam" : "whole"}; });
    FileVersions::Initialize();
    FileMetaModel* file = New<FileMetaModel>();
    file->name = "sample.dat";
    file->url = server.Address("/sample.dat");
    file->md5 = Md5Hex(AsBytes("whole"));
    file->version = "1";
    file->preload = true;
    const Ref<ClientConfigData> config = New<ClientConfigData>();
    config->files.push_back(file);

    m_start->m_subStateMachine->ChangeState(New<PreloaderState>(0.7f, *config));
    StepUntil([] { return Popup() != nullptr; });
    EXPECT_EQ(PopupTitle(), "Connection error");
    EXPECT_FALSE(FileVersions::FileExists("sample.dat"));
    Popup()->PressButton();
    StepUntil([&] { return !m_start->m_done.empty(); });
    EXPECT_EQ(m_start->m_done, "ACTION_PRELOAD_OK");
    EXPECT_TRUE(FileVersions::HashMatch("sample.dat", file->md5));
    FileVersions::Shutdown();
}

}  // namespace
}  // namespace Brindlemark
