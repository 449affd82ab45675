#pragma once

#include "battle/modes/BattleFight.h"
#include "meta/battle/BattleCamera.h"

class PrefabC;
class SoundC;
class TimerC;

namespace Brindlemark {

class BattleState;
class UIBattleStart;
class UIBattleStatScreen;
class UIBlockBattleResults;
class UICPlayerBanner;
class UICRankProgressionButton;
class UIHoldToConfirmButton;
class UIMenuComponents;
class UIRewardScreenContainer;

namespace Data {
class MatchDataObject;
}

/// What battles show over the field: the players' banners, the countdown, a button to surrender, how wild the
/// fighters have grown, and how it ended.
class UIBattleState : public UIBattleCamera {
  public:
    TYPE_NAME(UIBattleState)
    static constexpr const char *ACTION_SURRENDER = "ACTION_SURRENDER", *ACTION_PROCEED = "ACTION_PROCEED";

    void Construct(BattleState* state);
    void Destroy() override;

    // --- Before the fight.
    void CreateLoadingIcon();
    void RemoveLoadingIcon();
    void CreateOpponentBanner(Data::PlayerProfileData* opponentProfile, Data::LevelData* opponentLevelData);
    /// Both players'.
    void TweenBannersOut();
    /// For battles that the player begins; see UIBattleStart.
    virtual void CreateStartAndExitBattleButtons(bool isBattleEnabled, bool isExitEnabled);
    void DestroyStartAndExitBattleButtons();
    /// On which the player rolls another army into view.
    UICanvas* CreateLeftScroller();
    void DestroyLeftScroller();
    /// 3, 2, 1. Calls back when it says "Battle!".
    virtual void StartCountDown(Delegate<void()> callback);

    // --- During the fight.
    virtual void CreateSurrenderButton();
    void DestroySurrenderButton();
    /// Red light closes in from both sides, and a skull at the top grows wilder.
    void BerserkUp(int lvl);

    // --- After it.
    virtual void CreateBattleResultText(BattleFight::EndResult endResult);
    /// Makes room for what the battle has brought.
    virtual void TweenResultTextInPlace();
    virtual void CreateEndScreen(Data::MatchResponseDataObject* resultData);

    /// In place of a screen with the result: the next touch, wherever it is, or the back key.
    void ProceedOnTouch();

    /// What each group has done, for as long as the player looks at it.
    void CreateStatScreen();
    void ExitBattleStat();
    /// Behind what opens over it the result stays, also when armies roll by themselves.
    void HoldResult();
    void ReleaseResult();

    /// Comes before the end screen of a battle that counts as lost, whatever the player has seen of it.
    void TellOfOtherDevice(Data::MatchResponseDataObject* resultData);
    /// The season has changed meanwhile, and the game has to start anew.
    void CreateRestartPopup(Delegate<void()> restartAction);

    Link<UIMenuComponents> m_menuUIComponents{Self()};
    Link<UICPlayerBanner> m_opponentBanner{Self()};
    Link<UIHoldToConfirmButton> m_surrenderButton{Self()};
    Link<UIBattleStart> m_startButtons{Self()};
    Link<UIBlockBattleResults> m_blockBattleResults{Self()};
    /// The rating, once it is counted.
    Handle<UICRankProgressionButton> m_rankProgressionButton;

  protected:
    /// That of the battle's kind.
    virtual UICPlayerBanner* MakeOpponentBanner(const UIPlace& place, Data::PlayerProfileData* profile);
    /// Tells how the fight ended.
    virtual std::string ResultText(BattleFight::EndResult endResult) const;
    /// What the fight showed goes, for a text that tells how it ended.
    void BeginResult(BattleFight::EndResult endResult);
    /// The rest of it, for what the battle has brought.
    void RemoveBerserkSigns();
    /// To players who wait for something, unless it stands there already. The height is a share of what is
    /// free, from below.
    void SayHowToGoOn(UIComponent* screen, float height = 0.06f, const char* text = "tap_to_go_on");
    /// While it does, since a new reward is looked at first. The width is a share of the screen's.
    void SayThatAutoRollWaits(float height, double width = 1);
    void TweenElementsOut();

    Link<BattleState> m_battleState{Self()};
    Link<UICanvas> m_opponentBannerCanvas{Self()}, m_resultTextCanvas{Self()};
    Handle<UITextBase> m_resultText;
    Handle<UIComponent> m_resultGround;
    Link<UIRewardScreenContainer> m_centerContainer{Self()};

  private:
    void ShowCount(int number, float delay);
    void SayBattle(const Delegate<void()>& callback);
    void CreateGradients();
    void CreateSkull();
    void AwaitLastBerserkTick();
    /// One after the other. Nothing happens when there is no skull.
    void PlaySkull(std::initializer_list<std::string> animations);
    void CreateBattleReportButton();
    void CountRating();
    void RatingCounted();
    void SayHowToGoOnToBeginners();

    Link<UICanvas> m_countDownCanvas{Self()}, m_leftScrollerCanvas{Self()};
    Link<Corbeline::UIContainer> m_surrenderContainer{Self()};
    Link<Corbeline::UICTextFitted> m_countDownText{Self()};
    Link<UIFittedSprite> m_loading{Self()};
    Link<Corbeline::UINoticePopup> m_message{Self()};
    Link<UIBattleStatScreen> m_battleStatScreen{Self()};
    Link<Corbeline::UICButton> m_battleReportButton{Self()};
    Handle<Corbeline::UICTextFitted> m_howToGoOn;
    Handle<SoundC> m_countdownSound;
    /// At the left and right edge, with their places.
    Dropped<std::vector<Ref<UICanvas>>> m_gradients{Self()};
    Link<UICanvas> m_middleTopContent{Self()};
    Handle<PrefabC> m_skull;
    Handle<TweenC> m_alphaTween;
    Handle<TimerC> m_animationTimer;
};

}  // namespace Brindlemark
