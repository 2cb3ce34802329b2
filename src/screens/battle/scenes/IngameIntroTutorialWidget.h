#pragma once
#include "tables/TutorialInfoTable.h"
#include "ui/TypedLine.h"
#include "ui/Widget.h"
#include "ui/controls/Effects.h"
#include "ui/icons/NpcStand.h"

class IngameBattlePage;
class IngameControlWidget;
class Skill;

// The first battle of a new character. The tables tell its steps: somebody talks, a message explains, the player walks
// to a place or fights a wave, and the controls come one after another. At the end the server hears of it, and the
// battle is won.
class IngameIntroTutorialWidget : public Widget {
 public:
  // From its layout.
  Ref<SceneObject> _conversationObj;
  Ref<Text> _npcNameText, _npcSubNameText, _conversationText, _messageText;
  Ref<SceneObject> _arrowObject;  // says that more is to come
  Ref<SceneObject> _characterObj;
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<CanvasGroup> _fadeInout;
  Ref<SceneObject> _fx;  // lies on what the player is to touch
  Ref<SceneObject> _endPopup, _notTouch, _skipBtn;
  Ref<TweensController> _animator;  // of the message
  float _talkSpeed = 7;             // letters for each fixed step, shown frame by frame; -1 shows the whole line

  // The closing steps have begun: the controls are gone for good.
  bool IsEndTutorial() const { return isClosing_; }
  void NextStep();

  void InitializeWidget() override;
  void FinalizeWidget() override;
  void OnDisabled() override;
  void Update() override;
  void OnClickNextTalk();
  void OnClickSkip();
  void OnClickEndTutorial() { RequestTutorial(); }
  void OnFadeInOut() { StartTask(this, FadeInOut()); }  // the screen darkens and clears
  static ComponentParts Parts();

 private:
  using Step = TBL::TutorialInfoTable::TutorialStep;
  enum class Kind : std::uint8_t { Talk, Message, Move, Fade, Battle, Wait };
  static Kind KindOf(const Step& step);

  bool MakeRoom();
  Task InitProgress(int stepID);
  void Initialize();
  void EndTutorial();
  void RequestTutorial();
  void EndBattle();

  void InitConversation();
  void InitMessage();
  void UpdateMessage();
  void InitFade(bool fadeIn);
  Task FadeInOut();
  void UpdateFade();

  void InitClick();
  void ShowTaughtControls();
  void ShowControl(std::string_view name);
  Ref<SceneObject> ControlOf(std::string_view name);
  void GiveSpecialSkill();
  void TakeSpecialSkill();
  void UpdateHighlight();

  void RequestMonsterAiAsync();
  void InitBattle(int waveGroupID);
  void UpdateBattle();

  Step::Handle _curTable, _nextTable;
  Kind kind_ = Kind::Wait;
  float _progressTime = 0;  // until the step goes on by itself; 0 is never
  bool _isEndTutorial = false, isClosing_ = false, isReported_ = false;

  NpcStand npc_{this};
  int _npcID = 0;
  TypedLine line_;
  float _messageTime = 0;
  float fadeWay_ = 0, fadeTo_ = 0;
  bool _isFadeScreen = false;

  std::vector<std::string> taught_;  // the controls that the player knows
  Ref<SceneObject> highlighted_;
  float highlightedFor_ = 0;  // seconds
  std::shared_ptr<Skill> _specialSkill;

  bool _isWaveStart = false, _isEndWave = false, _isMonsterSet = false;
  float _battleCheckDelayTime = 0;

  bool _originBattleMode = false;
  int _qraphicQuality = 0;
};
