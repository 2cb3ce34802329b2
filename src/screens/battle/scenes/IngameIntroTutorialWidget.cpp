/*
 * Leads the player through a table of steps over a running battle: talks, messages, fades,
 * controls to try and fights. InitProgress loads a step, Initialize arranges the screen for its
 * kind, and NextStep goes on when the time runs out, the talk is tapped or the fight is won.
 * Update drives whatever moves or counts. The end has two parts: EndTutorial shows a popup, and
 * RequestTutorial reports to the server, whose consent leads to EndBattle and the victory.
 */
#include "screens/battle/scenes/IngameIntroTutorialWidget.h"

#include "battle/actions/ActionHelpers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Time.h"
#include "network/requests/SingleGameRequests.h"
#include "network/requests/TutorialRequests.h"
#include "protocol/Matches.h"
#include "screens/battle/IngameBattlePage.h"
#include "tables/CharacterTable.h"
#include "tables/MessageTable.h"
#include "tables/WaveTable.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <cmath>

ComponentParts IngameIntroTutorialWidget::Parts() {
  using Widget = IngameIntroTutorialWidget;
  static constexpr Member fields[] =
      MEMBERS(Widget, _conversationObj, _npcNameText, _npcSubNameText, _conversationText, _messageText, _arrowObject,
              _characterObj, _npcSlotTransform, _fadeInout, _fx, _endPopup, _notTouch, _skipBtn, _animator, _talkSpeed);
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnClickNextTalk), OPERATION(Widget, OnClickSkip),
                                                  OPERATION(Widget, OnClickEndTutorial),
                                                  OPERATION(Widget, OnFadeInOut)};
  return {fields, operations};
}

namespace {

// The places of the battle page's parts that the tutorial shows by themselves.
constexpr int INGAME_HPGAUGE_INDEX = 3, INGAME_CROSSHAIR_INDEX = 5;

IngameManager* Battle() { return Level::IngameManager(); }
Ref<IngameBattlePage> BattlesPage() { return CastTo<IngameBattlePage>(Global::PageManager()->CurrentPage()); }
Ref<IngameControlWidget> Controls() { return BattlesPage() ? BattlesPage()->_ingameControlWidget : nullptr; }
Ref<Character> Player() { return Battle() ? Battle()->PlayerCharacter : nullptr; }
// Without a player the class is Tanker, which InitMessage gives the offset 0.
CharacterClass PlayersClass() { return Player() ? Player()->characterClass : CharacterClass::Tanker; }

void SetHpGauge(bool isShown) {
  if (BattlesPage()) BattlesPage()->SetActiveTutorialHidden(INGAME_HPGAUGE_INDEX, isShown);
}
void SetTargetView(bool isTarget) {
  if (BattlesPage()) BattlesPage()->SetTargetView(isTarget);
}
void ShowSpecialGauge(bool isShown) {
  if (BattlesPage() && BattlesPage()->playerHpGauge) BattlesPage()->playerHpGauge->IsSpShow = isShown;
}
void AddLog(const std::string& line) { Global::LogManager()->AddLog(LOG_TYPE::DEBUG, line); }

}  // namespace

// The kind is the name's place in the list, so the order must match Kind: "Move" gives 2. A name
// that isn't listed gives 5, one past "Battle".
IngameIntroTutorialWidget::Kind IngameIntroTutorialWidget::KindOf(const Step& step) {
  constexpr std::string_view names[] = {"Talk", "Message", "Move", "Fade", "Battle"};
  return static_cast<Kind>(std::ranges::find(names, step.TutorialType) - names);
}

// ---- From step to step

void IngameIntroTutorialWidget::InitializeWidget() {
  Widget::InitializeWidget();
  // Kept so that FinalizeWidget can set the player's own quality again.
  _qraphicQuality = Global::GameManager()->GraphicQuality();
  Global::GameManager()->SetGraphicQuality(2);
  if (IngameManager* const battle = Battle()) {
    // The player's choice of automatic battle is kept until EndBattle gives it back.
    if (battle->PlayerController) _originBattleMode = std::exchange(battle->PlayerController->IsAutoBattleMode, false);
    battle->SetActiveCharacterAIs(false);
    battle->IsTutorial = true;
  }
  ShowSpecialGauge(false);
  // The pause menu's button lies behind the speaker's hat.
  if (_npcSlotTransform) _npcSlotTransform->Host()->GetOrAdd<CanvasGroup>()->blocksRaycasts = false;
  constexpr int kTutorial = 1;
  const auto tutorial = TBL::TutorialInfoTable::Tutorial::Find(kTutorial);
  if (tutorial) {
    StartTask(this, InitProgress(tutorial->StartStep_ID));
  } else {
    AddLog("IngameIntroTutorialWidget InitializeWidget() tutorialTbl !!!");
  }
}

// After a fade the next step begins behind a dark screen.
Task IngameIntroTutorialWidget::InitProgress(int stepID) {
  // Stops the countdown in Update, which would otherwise be able to call NextStep during the dark
  // second below.
  _progressTime = 0;
  // kind_ and _curTable still belong to the step that is ending; the new ones are set further
  // down.
  if (_curTable && kind_ == Kind::Fade) {
    _isFadeScreen = true;
    InitFade(false);
    co_await Seconds(1);
  }
  if (_isFadeScreen) InitFade(true);
  _curTable = Step::Find(stepID);
  if (!_curTable) {
    AddLog(fmt::format("IngameIntroTutorialWidget InitProgress() _curTable null !!! id:{}", stepID));
    co_return EndTutorial();
  }
  // Steps follow each other by number. A gap in the numbers or another StepGroup_ID makes this
  // step the last one, and NextStep then ends the tutorial.
  _nextTable = Step::Find(stepID + 1);
  if (_nextTable && _nextTable->StepGroup_ID != _curTable->StepGroup_ID) _nextTable = nullptr;
  Initialize();
  constexpr int kClosingStep = 130;
  // From step 130 on the controls are released, and isClosing_ sees to it that this happens once,
  // not at each later step.
  if (stepID < kClosingStep || std::exchange(isClosing_, true)) co_return;
  if (Controls()) Controls()->ReleaseAllButtonsGameOver();
  if (BattlesPage()) BattlesPage()->UpdateIngameControlWidget(false);
}

void IngameIntroTutorialWidget::Initialize() {
  // The previous kind decides below what may stay on the screen, so it is taken before the new one
  // replaces it.
  const Kind previous = std::exchange(kind_, KindOf(*_curTable));
  SetActive(_conversationObj, false);
  line_ = {};
  _isFadeScreen = false;
  SetHpGauge(false);
  const auto& characters = Global::DataManager()->DisplayGameServerInfos;
  // Skipping is offered if at least one of the listed characters has tutorial_play set.
  const bool hasPlayed = std::ranges::any_of(characters, [](const auto& entry) { return entry->tutorial_play; });
  SetActive(_skipBtn, hasPlayed && !_isEndTutorial);
  // Who has spoken stays for the next step, but not before the stick and the buttons that it is about.
  const bool isAside = kind_ == Kind::Talk || kind_ == Kind::Fade || kind_ == Kind::Wait;
  if (previous != Kind::Talk || !isAside) SetActive(_characterObj, false);
  // A StepTime of 0 starts no countdown: the step then waits for a tap or for the end of its
  // fight.
  _progressTime = _curTable->StepTime;
  if (previous == Kind::Move) SetActive(FindObject("Tutorial_Move"), false);  // also for who hasn't found it
  SetActive(_notTouch, kind_ == Kind::Message || kind_ == Kind::Fade || kind_ == Kind::Wait);
  if (kind_ == Kind::Talk) {
    InitConversation();
    if (BattlesPage()) BattlesPage()->SetActiveTutorialHidden(-1, false);
  } else {
    ShowTaughtControls();
  }
  if (kind_ == Kind::Message) InitMessage();
  // Overrides StepTime. After a tenth of a second NextStep runs, and InitProgress sees the Fade
  // kind and darkens the screen before it loads the next step.
  if (kind_ == Kind::Fade) _progressTime = 0.1f;
  if (kind_ == Kind::Battle) {
    // Cleared for each fight, since a lesson may have several and the last one left both set.
    _isMonsterSet = _isEndWave = false;
    _battleCheckDelayTime = 1;
    RequestMonsterAiAsync();
    SetTargetView(true);
  }
  // Comes last, because a talk has just hidden the controls and the one that this step names must
  // show again.
  InitClick();
}

void IngameIntroTutorialWidget::NextStep() {
  if (_isEndTutorial) return;
  // The first call during a typed line only completes it. If that call came from the countdown,
  // the time is used up, and a talk then waits for a tap.
  if (line_.IsTyping()) return line_.End(_conversationText);
  if (kind_ == Kind::Battle) SetTargetView(false);
  if (!_nextTable) return EndTutorial();
  StartTask(this, InitProgress(_nextTable->TutorialStep_ID));
}

// For cutscenes, the pause menu and the victory. False while there is nothing to see of the lesson.
bool IngameIntroTutorialWidget::MakeRoom() {
  const bool isSeen = !Battle() || (Battle()->ShowIngameUIs() && !Battle()->IsPaused());
  const Ref<CanvasGroup> group = Host()->GetOrAdd<CanvasGroup>();
  group->alpha = isSeen ? 1 : 0;
  group->blocksRaycasts = isSeen;
  SetActive(_npcSlotTransform, isSeen);  // its model isn't part of the canvas
  return isSeen;
}

void IngameIntroTutorialWidget::Update() {
  // While a cutscene or the pause covers the lesson, everything below rests: typing, fades, the
  // countdown and the check of the fight.
  if (!MakeRoom()) return;
  line_.Update(_conversationText, _talkSpeed);
  UpdateFade();
  UpdateMessage();
  UpdateHighlight();
  if (kind_ == Kind::Battle) UpdateBattle();
  if (_progressTime <= 0) return;
  _progressTime -= Time().delta;
  if (_progressTime <= 0) NextStep();
}

// ---- Its end

void IngameIntroTutorialWidget::EndTutorial() {
  // From here on NextStep returns at once, so a late tap or countdown can't start another step.
  _isEndTutorial = true;
  SetActive(_conversationObj, false);
  SetActive(_characterObj, false);
  SetActive(_endPopup, true);
  TakeSpecialSkill();
}

void IngameIntroTutorialWidget::OnClickSkip() {
  _isEndTutorial = true;
  SetActive(_skipBtn, false);
  // Reports without the popup that EndTutorial shows; it appears here only if the report fails.
  RequestTutorial();
}

// One that isn't heard can be sent again.
void IngameIntroTutorialWidget::RequestTutorial() {
  if (!_curTable) return EndBattle();  // tables without a lesson
  // Stays set after a success, so repeated taps send one request. A failure clears it.
  if (std::exchange(isReported_, true)) return;
  const auto fail = [this](GameSlice::eErrorCode code, const std::exception_ptr&) {
    isReported_ = false;
    SetActive(_endPopup, true);
    Global::UIManager()->ShowError(code);
  };
  const auto received = [this, fail](int, bool isDone) {
    // A refusal by the server takes the same way as a failed request.
    if (!isDone) return fail(GameSlice::eErrorCode::FAILURE, nullptr);
    EndBattle();
  };
  Requests<TutorialRequests>().RequestTutorialUpdateState(_curTable->StepGroup_ID, false, {this, received},
                                                          {this, fail});
}

void IngameIntroTutorialWidget::EndBattle() {
  SetActive(_endPopup, false);
  SetTargetView(true);
  IngameManager* const battle = Battle();
  if (!battle) return;
  if (battle->PlayerController) battle->PlayerController->IsAutoBattleMode = _originBattleMode;
  battle->GameOver(GameSlice::eGameResult::GameResult_Win);
}

void IngameIntroTutorialWidget::FinalizeWidget() {
  Global::GameManager()->SetGraphicQuality(_qraphicQuality);
  npc_.Release();
  Widget::FinalizeWidget();
}

void IngameIntroTutorialWidget::OnDisabled() {
  // CutsceneController reads this flag too and lets no touch skip a cutscene while it is set, so
  // it mustn't outlast the lesson.
  if (Battle()) Battle()->IsTutorial = false;
  Widget::OnDisabled();
}

// ---- Talking

void IngameIntroTutorialWidget::InitConversation() {
  const auto script = TBL::MessageTable::NPCScript::Find(_curTable->NPCScript_ID);
  // Without a script the line is empty and both the text and the speaker are hidden.
  line_.Begin(script ? script->Script : "");
  SetActive(_conversationObj, script != nullptr);
  SetActive(_characterObj, script != nullptr);
  if (!script) return;
  if (BattlesPage()) BattlesPage()->EndNotices();  // they would lie over the speaker, as a message does
  _messageTime = 0;
  SetActive(_animator, false);
  SetText(_npcNameText, script->NPC_Name);
  SetText(_npcSubNameText, script->NPC_SubName);
  // Shows if the next step has a script number, whatever its kind: messages and fights use the
  // same field for their sequence and wave.
  SetActive(_arrowObject, _nextTable && _nextTable->NPCScript_ID > 0);
  // The model is loaded into its place when the speaker changes; further lines of the same one
  // leave it standing.
  if (std::exchange(_npcID, script->NPC_ID) != script->NPC_ID) {
    npc_.Show(NpcStand::IndexOf(script->NPC_ID), _npcSlotTransform);
  }
}

void IngameIntroTutorialWidget::OnClickNextTalk() {
  // Only talks go on by a tap, and not while the screen is dark between two steps.
  if (kind_ == Kind::Talk && !_isFadeScreen) NextStep();
}

// ---- Messages and fades

// Each class has its own.
void IngameIntroTutorialWidget::InitMessage() {
  using enum CharacterClass;
  const CharacterClass type = PlayersClass();
  // The offset is added to the step's number: with 1000, a Melee player gets sequence 1100, Range
  // 1200, Supporter 1300 and any other class 1000.
  const int offset = type == Supporter ? 300 : type == Range ? 200 : type == Melee ? 100 : 0;
  const auto sequence = TBL::MessageTable::MessageSequence::Find(_curTable->NPCScript_ID + offset);
  if (!sequence || std::empty(sequence->messageID)) return;
  // Counts apart from _progressTime, so the message can leave before its step ends.
  _messageTime = sequence->messageTime[0];
  const auto message = TBL::MessageTable::Message::Find(sequence->messageID[0]);
  if (!message || message->Text.empty()) return;
  SetText(_messageText, message->Text);
  SetActive(_animator, true);
  if (_animator) _animator->Play(true);
}

void IngameIntroTutorialWidget::UpdateMessage() {
  if (_messageTime <= 0) return;
  _messageTime -= Time().delta;
  if (_messageTime <= 0) SetActive(_animator, false);
}

// fadeWay_ is the opacity of the dark cover and fadeTo_ its goal. Fading in starts at 1 and goes
// to 0; fading out starts at 0 and goes to 1.
void IngameIntroTutorialWidget::InitFade(bool fadeIn) {
  SetActive(_fadeInout, true);
  fadeWay_ = fadeIn ? 1 : 0;
  fadeTo_ = 1 - fadeWay_;
}

Task IngameIntroTutorialWidget::FadeInOut() {
  _isFadeScreen = true;
  InitFade(false);
  co_await Seconds(1);
  InitFade(true);
  _isFadeScreen = false;
}

void IngameIntroTutorialWidget::UpdateFade() {
  if (!_fadeInout || !_fadeInout->Host()->IsActiveSelf()) return;
  // Opacity changes by 1 a second, so a whole fade takes as long as the waits in InitProgress and
  // FadeInOut.
  fadeWay_ = std::clamp(fadeWay_ + (fadeTo_ > 0 ? 1 : -1) * Time().delta, 0.f, 1.f);
  _fadeInout->alpha = fadeWay_;
  // A cover that has become clear is switched off; a dark one stays until the next fade in.
  if (fadeWay_ <= 0) SetActive(_fadeInout, false);
}

// ---- Controls

// "IngameControlWidget/Skill01" names a control: from now on the player has it.
void IngameIntroTutorialWidget::InitClick() {
  const std::string& path = _curTable->ClickObject_Path;
  const std::size_t slash = path.find('/');
  highlighted_ = nullptr;
  highlightedFor_ = 0;
  if (slash != std::string::npos) {
    // Takes what lies between the first slash and the second: "IngameControlWidget/Skill01/Icon"
    // gives "Skill01". Without a second slash the length becomes huge, and substr stops at the end
    // of the path.
    const std::string name = path.substr(slash + 1, path.find('/', slash + 1) - slash - 1);
    // The skill comes first, so that the button already has it when it is shown.
    if (name == "SpecialSkill") GiveSpecialSkill();
    ShowControl(name);
    highlighted_ = ControlOf(name);
    // Kept once each, for ShowTaughtControls to bring back at every step that isn't a talk.
    if (!std::ranges::count(taught_, name)) taught_.push_back(name);
  }
  SetActive(_fx, highlighted_ != nullptr);
}

// Talking has hidden them all. With the newest one alone nobody could fight.
void IngameIntroTutorialWidget::ShowTaughtControls() {
  for (const std::string& name : taught_) ShowControl(name);
}

// Gives the button's index among the skill buttons: "Evasion" is 3 and "SpecialSkill" 4. Other
// names give -1, which the callers pass on as it is.
static int SkillButtonOf(std::string_view name) {
  constexpr std::string_view names[] = {"Skill01", "Skill02", "Skill03", "Evasion", "SpecialSkill"};
  const auto found = std::ranges::find(names, name);
  return found == std::end(names) ? -1 : static_cast<int>(found - names);
}

void IngameIntroTutorialWidget::ShowControl(std::string_view name) {
  const Ref<IngameControlWidget> controls = Controls();
  if (!controls) return;
  if (name == "MovingTouchStickWidget") {
    SetActive(controls->movingStick, true);
  } else if (name == "AttackBtn") {
    controls->SetActiveAttackBtn(PlayersClass());
    const bool aims = PlayersClass() == CharacterClass::Range || PlayersClass() == CharacterClass::Supporter;
    // The page needs no check here, since the controls were reached through it.
    if (aims) BattlesPage()->SetActiveTutorialHidden(INGAME_CROSSHAIR_INDEX, true);
  } else {
    controls->SetActiveSkillBtn(SkillButtonOf(name));
  }
}

Ref<SceneObject> IngameIntroTutorialWidget::ControlOf(std::string_view name) {
  const Ref<IngameControlWidget> controls = Controls();
  if (!controls) return nullptr;
  if (name == "AttackBtn") return controls->GetActiveAttackBtn(PlayersClass());
  if (name != "MovingTouchStickWidget") return controls->GetActiveSkillBtn(SkillButtonOf(name));
  // The highlight goes to the inner touchStick, while ShowControl switches the whole moving stick.
  const Ref<TouchStickWidget>& stick = controls->movingStick;
  return stick && stick->touchStick ? stick->touchStick->Host() : nullptr;
}

// It follows the control, wherever that lies; but not the thumb that walks.
void IngameIntroTutorialWidget::UpdateHighlight() {
  constexpr float kOnStick = 2;
  highlightedFor_ += Time().delta;
  if (kind_ == Kind::Move && highlightedFor_ > kOnStick) return SetActive(_fx, false);
  const Ref<Box> mark = _fx ? _fx->Get<Box>() : nullptr, control = highlighted_ ? highlighted_->Get<Box>() : nullptr;
  if (!mark || !control) return;
  const auto middle = [](Box& box) { return box.ScreenPosition() + box.Size() / 2.f; };
  // Shifts the mark by the way between the two centres: from (100, 50) to (160, 90) it adds (60,
  // 40). Once they meet it adds nothing, so it can run every frame.
  mark->offset += middle(*control) - middle(*mark);
  // Swings between 0.92 and 1.08 of the size, about once a second, as a full turn of the sine
  // takes 2π / 6 seconds.
  const float beat = 1 + 0.08f * static_cast<float>(std::sin(Time().now * 6));
  _fx->SetLocalScale({beat, beat, beat});
}

// The fourth of the character's skills, for this battle alone.
void IngameIntroTutorialWidget::GiveSpecialSkill() {
  const Ref<Character> player = Player();
  const auto row = player ? TBL::CharacterTable::Character::Find(player->characterTableIDX) : nullptr;
  // A skill that was already given isn't given twice, even if several steps name it.
  if (!row || _specialSkill) return;
  const auto info = SkillInfoHelper::Create(player, row->Skill_Info[3]);
  if (!info) return;
  info->learn_CharLevel = 0;  // nobody knows it yet at the beginning
  _specialSkill = std::make_shared<Skill>();
  _specialSkill->ApplyActionTask(player, info);
  player->Battle->SetSkillPoint(0);
  // The list and _specialSkill share one object, which is how TakeSpecialSkill finds the right
  // entry to erase.
  player->Battle->Skills.push_back(_specialSkill);
  if (Controls()) Controls()->SetSkill(SkillButtonOf("SpecialSkill"), _specialSkill);
  ShowSpecialGauge(true);
}

void IngameIntroTutorialWidget::TakeSpecialSkill() {
  if (const Ref<Character> player = Player()) std::erase(player->Battle->Skills, _specialSkill);
  _specialSkill = nullptr;
}

// ---- Fighting

void IngameIntroTutorialWidget::RequestMonsterAiAsync() {
  using Wave = TBL::WaveTable::WaveTable;
  // For a fight the step's NPCScript_ID is the number of a wave.
  const auto wave = Wave::FindIf([this](const Wave& row) { return row.WaveID == _curTable->NPCScript_ID; });
  if (!wave) {
    AddLog(fmt::format("RequestMonsterAiAsync failed() ID !!!{}", _curTable->NPCScript_ID));
    // A fight without a wave could never be won, so the lesson goes on.
    return NextStep();
  }
  const auto failed = [this](GameSlice::eErrorCode code, const std::exception_ptr&) {
    // The error gets this method as its callback, so that the request can be sent again.
    Global::UIManager()->ShowError(code, {this, &IngameIntroTutorialWidget::RequestMonsterAiAsync});
  };
  const auto received = [this, failed, group = wave->WaveGroup](bool isDone) {
    if (!isDone) return failed(GameSlice::eErrorCode::FAILURE, nullptr);
    InitBattle(group);
    SetHpGauge(true);
    SetTargetView(true);
  };
  Requests<SingleGameRequests>().RequestMonsterAiAsync(wave->WaveGroup, {this, received}, {this, failed});
}

void IngameIntroTutorialWidget::InitBattle(int waveGroupID) {
  if (!Battle()) return;
  // The end of the wave is noted a second after the battle reports it.
  const auto endWave = [this] { CallLater(this, 1, [this] { _isEndWave = true; }); };
  // The first fight sets the wave up with its group and callback; later ones find _isWaveStart set
  // and just start it.
  if (!std::exchange(_isWaveStart, true)) Battle()->InitManualWave(waveGroupID, {this, endWave});
  Battle()->StartManualWave();
}

// It is won once all monsters of the wave have come and none of them lives.
void IngameIntroTutorialWidget::UpdateBattle() {
  const Ref<Character> player = Player();
  if (!player) return;
  const auto& monsters = Battle()->EnemySummons;
  const auto living = std::ranges::find_if(
      monsters, [](const Ref<Character>& monster) { return monster && !monster->Battle->IsDeathState; });
  // Until the player has a target, the fight isn't judged at all. The first living monster becomes
  // that target, so an empty field before the wave arrives doesn't pass for a victory.
  if (!_isMonsterSet) {
    if (living != monsters.end()) player->SetTargetCharacter(*living);
    _isMonsterSet = player->TargetCharacter() != nullptr;
    return;
  }
  // Runs only after a target was found, so at least a second lies between that and the victory.
  _battleCheckDelayTime -= Time().delta;
  if (_battleCheckDelayTime > 0 || !_isEndWave || living != monsters.end()) return;
  // Lets go of the dead monster before the next step begins.
  player->SetTargetCharacter(nullptr);
  NextStep();
}
