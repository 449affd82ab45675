/*
 * Measures what the game plays while a test walks through it. The fixture opens an audio device in
 * memory and gives m_player a callback that takes a step of the game, then renders the sound due
 * for it and hands it to m_meter, so waiting is also listening. The meter keeps energy and peak by
 * tenths of a second and works out loudness, peak and silence from them on request.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <utility>

#include "common/Settings.h"
#include "common/Splash.h"
#include "engine/AudioDevice.h"
#include "engine/Time.h"
#include "main/MainRoad.h"

namespace Brindlemark {
namespace {

constexpr int kRate = 48000;

/// Hears as the meters of broadcasters do: treble counts more, the deepest bass hardly, and pauses not at
/// all.
class LoudnessMeter {
  public:
    // Expects interleaved stereo in whole pairs, as even places go to one ear and odd ones to the
    // other. A tenth closes after 4800 pairs; an unfinished one stays in the members until the
    // next call.
    void Hear(const std::vector<float>& stereo) {
        for (size_t i = 0; i < stereo.size(); ++i) {
            m_peak = std::max<double>(m_peak, std::abs(stereo[i]));
            m_energy += std::pow(m_ears[i % 2].Hear(stereo[i]), 2);
            if (i % 2 == 0 || ++m_count < kRate / 10) continue;
            m_tenths.push_back(std::exchange(m_energy, 0) / std::exchange(m_count, 0));
            m_peaks.push_back(std::exchange(m_peak, 0));
        }
    }
    /// In decibels below full scale, without the loudest tenth of a second: chance may bring many blows
    /// together.
    double Peak() const {
        // Sorts a copy, as the method is const. Two finished tenths are needed at least.
        std::vector<double> peaks = m_peaks;
        std::ranges::nth_element(peaks, peaks.begin() + 1, std::greater());
        return 20 * std::log10(peaks[1]);
    }
    double Loudness() const {
        std::vector<double> blocks;
        // Blocks last 0.4 seconds and start a tenth apart: ten tenths give seven blocks.
        for (size_t i = 3; i < m_tenths.size(); ++i)
            blocks.push_back((m_tenths[i - 3] + m_tenths[i - 2] + m_tenths[i - 1] + m_tenths[i]) / 4);
        // Blocks above -70 give a first mean, then those above that mean less 10 give the result.
        // If the first is -18, blocks at -28 or lower drop out, so pauses don't pull the loudness
        // down.
        return Decibels(MeanAbove(blocks, Decibels(MeanAbove(blocks, -70)) - 10));
    }
    /// In seconds.
    double LongestSilence() const {
        int longest = 0, running = 0;
        for (const double tenth : m_tenths)
            longest = std::max(longest, running = Decibels(tenth) < -60 ? running + 1 : 0);
        return 0.1 * longest;
    }

  private:
    struct Filter {
        // The last two middle values live in before, so a filter must serve one channel and hear
        // its samples in order.
        double in[3], out[2], before[2]{};
        double operator()(double sample) {
            const double middle = sample - out[0] * before[0] - out[1] * before[1];
            const double result = in[0] * middle + in[1] * before[0] + in[2] * before[1];
            before[1] = std::exchange(before[0], middle);
            return result;
        }
    };
    /// For 48,000 samples a second.
    struct Ear {
        Filter treble{{1.53512485958697, -2.69169618940638, 1.19839281085285},
                      {-1.69065929318241, 0.73248077421585}};
        Filter bass{{1, -2, 1}, {-1.99004745483398, 0.99007225036621}};
        double Hear(double sample) { return bass(treble(sample)); }
    };
    // The floor keeps the logarithm finite: full silence comes out as -120.691.
    static double Decibels(double energy) { return -0.691 + 10 * std::log10(std::max(energy, 1e-12)); }
    static double MeanAbove(const std::vector<double>& blocks, double decibels) {
        double sum = 0;
        int count = 0;
        for (const double block : blocks) {
            if (Decibels(block) <= decibels) continue;
            sum += block;
            ++count;
        }
        return count ? sum / count : 0;
    }

    std::array<Ear, 2> m_ears;
    double m_peak = 0, m_energy = 0;
    int m_count = 0;
    std::vector<double> m_tenths, m_peaks;
};

/// Plays with the sound on.
class Soundtrack : public MainRoad {
  protected:
    void SetUp() override {
        PreparePlayer([](Data::PlayerData& player) {
            player.gachaSlots[0]->keys = player.gachaSlots[0]->maxProgression;
        });
        MainRoad::SetUp();
        ASSERT_TRUE(Engine::AudioDevice::OpenInMemory(kRate));
        m_player = Player([this] {
            Step();
            Listen();
        });
    }
    /// It takes long to load the game.
    void StayWithLogos() {
        auto& isOver = PelbrookLogoAnimation::OnSplashAnimationComplete;
        // While the callback is taken out, an animation that ends can't lead on; afterwards it is
        // put back and called by hand.
        const auto goOn = std::exchange(isOver, {});
        m_player.Wait(6.5);
        isOver = goOn;
        isOver();
    }
    void Listen() {
        m_due += Engine::Time::UnscaledDelta() * kRate;
        const auto count = static_cast<size_t>(m_due);
        // Carries the fraction over, or sound would fall behind: a step of 1/144 second is due
        // 333.3 pairs, gets 333 and leaves 0.3.
        m_due -= static_cast<float>(count);
        std::vector<float> samples(2 * count);
        Engine::AudioDevice::Render(samples);
        m_meter.Hear(samples);
    }
    /// A battle that is looked at for a while before it is decided.
    void Fight(bool isWon) {
        const BattleState* battle = BeginBattle();
        WaitFor(battle, BattleSubState::BATTLE);
        m_player.Wait(20);
        isWon ? DefeatOpponent() : DefeatOwnArmy();
        WaitForResult(battle);
        m_player.Wait(10);
        ComeHome();
    }

    double LoudnessOf(double seconds) {
        m_meter = {};
        m_player.Wait(seconds);
        return m_meter.Loudness();
    }
    /// Those who bear most, and now all.
    static void LeaveOneOfEach() {
        for (const bool isEnemy : {true, false}) {
            std::vector<Ref<Unit>> units;
            ForEachUnit(isEnemy, [&](Unit* unit) { units.emplace_back(unit); });
            const auto strength = [](const Ref<Unit>& unit) {
                return unit->m_data->doNotCountTowardsWinCondition ? 0 : unit->m_uli.maxHealth;
            };
            // Units that don't count towards the win rank as 0, since the battle could end with
            // one of them left alone. Either side must have a unit, or there is no maximum to
            // take.
            const Ref<Unit> last = *std::ranges::max_element(units, {}, strength);
            last->m_uli.health = last->m_uli.maxHealth = 1e9f;
            for (const Ref<Unit>& unit : units)
                if (unit != last) unit->Die(nullptr, DamageType::Undefined, false, false, false);
        }
    }

    LoudnessMeter m_meter;
    float m_due = 0;  ///< samples
};
INSTANTIATE_TEST_SUITE_P(WideScreen, Soundtrack, kWide);

TEST_P(Soundtrack, IsNeverSilentAndAlwaysAsLoud) {
    StayWithLogos();
    GoToCamp();
    m_player.Wait(10);
    m_player.Tap("Gacha slot 1");
    OpenChests();
    m_player.Tap(Lobby()->Find(LobbyControl::Shop));
    m_player.Wait(10);
    m_player.Press(Engine::Key::Escape);
    Fight(true);
    Fight(false);
    // The meter has run since the logos without a reset. Five quiet tenths in a row pass, six
    // don't.
    EXPECT_LE(m_meter.LongestSilence(), 0.5);
    EXPECT_LT(m_meter.Peak(), -1);
    EXPECT_GE(m_meter.Loudness(), -20);
    EXPECT_LE(m_meter.Loudness(), -16);
}

TEST_P(Soundtrack, CarriesAFightUntilItIsDecided) {
    constexpr double kMusicLasts = 16;
    GoToCamp();
    Corbeline::Settings::muteSound = true;  // so the music is alone
    const BattleState* battle = BeginBattle();
    WaitFor(battle, BattleSubState::BATTLE);
    m_player.Wait(2);
    const double beginning = LoudnessOf(kMusicLasts / 2);
    LeaveOneOfEach();
    // The first stretch ran from second 2 to 10 and this wait lasts until 18, so the next begins
    // 16 seconds after the first did.
    m_player.Wait(kMusicLasts / 2);
    const double end = LoudnessOf(kMusicLasts / 2);  // the same bars again
    ASSERT_EQ(battle->m_subState, BattleSubState::BATTLE);
    EXPECT_GT(end, beginning - 3);
}

}  // namespace
}  // namespace Brindlemark
