#pragma once
#include "battle/level/BattleWidgets.h"
#include "core/RecycleObject.h"
#include "engine/cutscene/Cutscene.h"

// On the top of every cutscene object of a battle: plays the cutscene that lies below it, counts it among those that
// the battle waits for, and lets a touch skip it. The object goes back to its pool at the end.
class CutsceneController : public Component, public BattleCutscene {
 public:
  bool isEnableSkip = true;
  bool isIntroCutscene = false;  // of the stage
  bool isDeathCutscene = false;  // never while the battle runs
  bool doNotPlayForNetworkGameExceptPlayer = false;
  bool syncPlayerCameraTargetViewOnStop = false;

  // Both take effect at the end of the frame; the last one counts.
  void Play(bool isHoldType) override;
  void Stop() override;
  void PlayImmediate(bool isHoldType);
  void StopImmediate();
  void Rewind() override;
  // For buttons of layouts.
  void Skip();
  void SkipAll();

  void OnStarted() override;
  void OnDisabled() override { Stop(); }
  void OnDestroyed() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  Task PlayDelayed(bool isHoldType);
  Task StopDelayed();
  bool FindCutscene();
  void OnGlobalMessageSend(const std::string& message);
  void OnCutsceneStarted();
  void OnCutsceneStopped();

  Ref<Cutscene> _cutscene;
  Ref<RecycleObject> _recycleObject;
  bool _isPlaying = false;
  bool _hasAddedCutsceneCount = false;
  Task _playCoroutine, _stopCoroutine;
};

// Hides some of the battle's characters while a cutscene runs over it. They show again when it is rewound.
class DirectorHideGameCharacters : public CutsceneClip {
 public:
  bool hideEnemyBoss = false, hideEnemyCompanions = false, hideEnemySummons = false;
  bool hidePlayer = false, hideAllyCompanions = false, hideAllySummons = false;

  void OnEnter() override;
  void OnRewind() override;
  static ComponentParts Parts();

 private:
  std::vector<Ref<Character>> hidden_;
};
