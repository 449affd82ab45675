#include "net/DeepLink.h"

#include "base/Guard.h"
#include "data/InstallationTest.h"
#include "engine/Preferences.h"
#include "engine/Sdk.h"

namespace {

class DeepLinkTest : public InstallationTest {};

TEST_F(DeepLinkTest, LaunchLinksAreHandedOverOnce) {
    DeepLink::Launch::SetLaunchUrl("varnhold://clan/7");
    Engine::Preferences::SetText("DLNotification", "wagon");
    EXPECT_EQ(DeepLink::Launch::GetLaunchUrl(), "varnhold://clan/7");
    EXPECT_EQ(DeepLink::Launch::GetLaunchUrl(), "");
    EXPECT_EQ(DeepLink::Launch::GetNotificationPayload(), "wagon");
    EXPECT_EQ(DeepLink::Launch::GetNotificationPayload(), "");
}

TEST_F(DeepLinkTest, TextsAndPicturesGoToOthers) {
    struct Phone : Engine::AndroidBridge {
        void ShareText(const std::string& subject, const std::string& text) override {
            m_shared += "[" + subject + "] " + text + ";";
        }
        void ShareImage(const std::string& file, const std::string&, const std::string&,
                        const std::string& text) override {
            const std::optional<Bytes> picture = Engine::Files::Read(file);
            m_shared += text + " " + (picture ? std::string(AsText(*picture)) : "no picture") + ";";
        }
        std::string m_shared;
    } phone;
    const ScopedValue<Engine::AndroidBridge*> replaced(Engine::Sdk::android, &phone);
    DeepLink::Share::ShareTextOnPlatform("My army");
    DeepLink::Share::ShareImageOnPlatform({'P', 'N', 'G'}, "Look!");
    EXPECT_EQ(phone.m_shared, "[] My army;Look! PNG;");
}

}  // namespace
