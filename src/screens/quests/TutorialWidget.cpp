/*
 * Runs one tutorial step at a time, either a typed line of speech or a darkened screen around one
 * object, and hands over to the next. InitializeWidget resets the timers and branches by type;
 * Update then drives typing, shades, countdown and skip button. OnClickNext asks the manager for
 * the next step, or reports the group to the server after its last one. Once a touch leads to a
 * next step, _isClickNext holds off further ones until that step begins or the widget is
 * finalized.
 */
#include "screens/quests/TutorialWidget.h"

#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Time.h"
#include "engine/widgets/Toggle.h"
#include "network/requests/TutorialRequests.h"
#include "screens/quests/TutorialManager.h"
#include "tables/MessageTable.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/rewards/Rewards.h"

ComponentParts TutorialWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(TutorialWidget, _rectBG, _highlightObj, _copyPanel, _finger, _notTouchObj, _skipBtn, _conversationObj,
              _characterObj, _conversationBtn, _arrowObject, _npcSlotTransform, _npcNameText, _npcSubNameText,
              _conversationText, _talkSpeed);
  static constexpr NamedOperation operations[] = {OPERATION(TutorialWidget, OnClickNext),
                                                  OPERATION(TutorialWidget, OnClickSkip),
                                                  OPERATION(TutorialWidget, OnClickConfirm)};
  return {fields, operations};
}

// ---- A step begins

void TutorialWidget::InitializeWidget(const Value& data) {
  const auto* const step = data.Get<Step::Handle>();
  // A repeated notice must not restart the step that is showing. While the countdown to the next
  // step runs, no other is let in either; UpdateNextStep asks for the next one only when
  // _nextStepTime is spent, so that one passes.
  if (!step || !*step || *step == _curTable || (_isClickNext && _nextStepTime > 0)) return;
  Widget::InitializeWidget(data);
  _curTable = *step;
  // Steps follow each other by id: after step 12 comes 13, if it exists and has the same group.
  // Otherwise _nextTable is null, which marks the group's last step.
  _nextTable = Step::Find(_curTable->TutorialStep_ID + 1);
  if (_nextTable && _nextTable->StepGroup_ID != _curTable->StepGroup_ID) _nextTable = nullptr;
  line_ = {};
  _targetBtn = nullptr;
  _processTime = _skipTime = _nextStepTime = 0;
  _isClickNext = false;

  const bool isTalk = _curTable->TutorialType == "Talk", isClick = _curTable->TutorialType == "click";
  SetActive(_conversationObj, isTalk);
  SetActive(_characterObj, isTalk);
  SetActive(_notTouchObj, isClick);
  for (const Ref<SceneObject>& object : {_highlightObj, _copyPanel, _skipBtn}) SetActive(object, false);
  const Ref<Widget> chat = Global::PageManager()->GetWidget("Widgets/ChatWidget");
  // Later steps find the chat hidden already and leave hidesChat_ as it is, so FinalizeWidget
  // still knows to bring it back.
  if (chat && chat->Host()->IsActiveSelf()) {
    hidesChat_ = true;
    SetActive(chat->Host(), false);
  }
  if (isTalk) return InitConversation();
  if (isClick) return void(StartTask(this, InitClick()));
  Global::LogManager()->AddLog(LOG_TYPE::ERROR, fmt::format("A tutorial step can't be a {}.", _curTable->TutorialType));
  OnRemoveSelf();  // it belongs to the battle
}

void TutorialWidget::FinalizeWidget() {
  npc_.Release();
  _curTable = _nextTable = nullptr;
  _targetBtn = nullptr;
  _isClickNext = false;
  Widget::FinalizeWidget();
  if (!std::exchange(hidesChat_, false)) return;
  if (const Ref<Widget> chat = Global::PageManager()->GetWidget("Widgets/ChatWidget")) SetActive(chat->Host(), true);
}

void TutorialWidget::InitConversation() {
  const auto script = TBL::MessageTable::NPCScript::Find(_curTable->NPCScript_ID);
  line_.Begin(script ? script->Script : "");
  SetActive(_conversationBtn, _curTable->NPCScript_Button);
  SetActive(_arrowObject, _nextTable && _nextTable->NPCScript_ID > 0);
  if (!script) return;
  SetText(_npcNameText, script->NPC_Name);
  SetText(_npcSubNameText, script->NPC_SubName);
  npc_.Show(NpcStand::IndexOf(script->NPC_ID), _npcSlotTransform);
}

// ---- What is to be touched

Ref<SceneObject> TutorialWidget::FindTarget(std::string_view path) {
  Ref<SceneObject> found;
  for (const std::string& name : StringUtil::Split(std::string(path), "/")) {
    found = found ? found->FindBelow(name) : FindObject(name);
    // Without this stop, the name after a missing one would be sought afresh by FindObject, and
    // might yield a wrong object.
    if (!found) break;
  }
  return found;
}

// The page may still be making it. What isn't found is looked for again with the next notice.
Task TutorialWidget::InitClick() {
  constexpr int kTries = 6;
  co_await Seconds(0.2);
  // Six tries, from about 0.2 to 0.7 seconds after the step begins.
  for (int tries = 0; tries < kTries && !_targetBtn; ++tries) {
    if (tries > 0) co_await Seconds(0.1);
    _targetBtn = FindTarget(_curTable->ClickObject_Path);
  }
  if (!_targetBtn) {
    LogWarning(fmt::format("TutorialWidget targetObj is null [step id] {}", _curTable->TutorialStep_ID));
    co_return OnRemoveSelf();
  }
  // Above zero, the next step waits this long after the touch; at zero it follows at once, as it
  // does after talk, which leaves this at zero.
  _nextStepTime = _curTable->StepTime;
  SetActive(_highlightObj, true);
  SetActive(_copyPanel, true);
  UpdateHighlight();
}

// Puts a box between two corners on the screen.
static void Cover(const Ref<SceneObject>& object, glm::vec2 from, glm::vec2 to) {
  const Ref<Box> box = object ? object->Get<Box>() : nullptr;
  if (!box) return;
  // A target that reaches past the screen's edge gives crossed corners: from 0 to -20 becomes 0.01
  // wide. The move is measured from where the box stands now.
  const glm::vec2 size = glm::max(to - from, glm::vec2(0.01f)), way = from - box->ScreenPosition();
  if (size == glm::vec2(box->look.width.units, box->look.height.units) && way == glm::vec2(0)) return;
  box->look.width.units = size.x;
  box->look.height.units = size.y;
  box->look.at += way;
  box->Changed();
}

// The shades close in within a second, and follow what still moves.
void TutorialWidget::UpdateHighlight() {
  const Ref<Box> target = _targetBtn ? _targetBtn->Get<Box>() : nullptr;
  const Ref<Box> screen = _highlightObj ? _highlightObj->Get<Box>() : nullptr;
  if (!target || !screen || _isClickNext) return;
  if (!_targetBtn->IsActiveInScene()) return OnRemoveSelf();  // the player went another way
  _processTime += Time().delta;
  const float part = std::min(_processTime, 1.f);
  const glm::vec2 corner = screen->ScreenPosition(), end = corner + screen->Size();
  // With a screen from 0 to 1000 and a target from 400 to 600, the gap after 0.25 seconds runs
  // from 100 to 900; from one second on it is the target itself.
  const glm::vec2 from = glm::mix(corner, target->ScreenPosition(), part),
                  to = glm::mix(end, target->ScreenPosition() + target->Size(), part);
  // In the order of _rectBG. The side shades are only as high as the gap while the other two span
  // the full width, so none overlap.
  const std::pair<glm::vec2, glm::vec2> shades[] = {{{corner.x, from.y}, {from.x, to.y}},
                                                    {{to.x, from.y}, {end.x, to.y}},
                                                    {corner, {end.x, from.y}},
                                                    {{corner.x, to.y}, end}};
  for (std::size_t i = 0; i < std::min(_rectBG.size(), std::size(shades)); ++i) {
    Cover(_rectBG[i], shades[i].first, shades[i].second);
  }
  Cover(_copyPanel, target->ScreenPosition(), target->ScreenPosition() + target->Size());
  if (const Ref<Box> finger = _finger ? _finger->Get<Box>() : nullptr) {  // it stays on the screen
    // The last offset is taken out first, so that it doesn't feed into the new one. A finger 100
    // wide at 950, on a screen ending at 1000, gets -50; one that fits gets 0.
    const glm::vec2 place = finger->ScreenPosition() - finger->offset;
    finger->offset = glm::min(glm::vec2(0), end - place - finger->Size());
  }
  if (part >= 1) SetActive(_notTouchObj, false);
}

void TutorialWidget::Update() {
  constexpr float SKIP_BUTTON_SHOWTIME = 10;
  line_.Update(_conversationText, _talkSpeed);
  UpdateHighlight();
  UpdateNextStep();
  if (!_curTable || _curTable->TutorialType != "click" || _isClickNext) return;
  _skipTime += Time().delta;
  if (_skipTime < SKIP_BUTTON_SHOWTIME) return;
  SetActive(_skipBtn, true);
  SetActive(_notTouchObj, false);
}

// ---- From step to step

void TutorialWidget::OnClickNext() {
  if (_isClickNext || !_curTable) return;
  // The first touch only completes a line that is still being typed.
  if (line_.IsTyping()) return line_.End(_conversationText);
  if (!_nextTable) return RequestTutorial(false);
  _isClickNext = true;
  SetActive(_notTouchObj, true);
  // Both are copied now, because the press can finalize the widget and clear _nextTable. If a wait
  // is set, UpdateNextStep asks for the step instead.
  const bool goesOn = _nextStepTime <= 0;
  const int next = _nextTable->TutorialStep_ID;
  OnClickInvoke();  // the page may change, and this widget close
  if (goesOn) Global::TutorialManager()->InitProgress(next);
}

void TutorialWidget::UpdateNextStep() {
  if (!_isClickNext || _nextStepTime <= 0) return;
  _nextStepTime -= Time().delta;
  // Reached once for each touch, as the check above stops a spent countdown. _nextTable is set
  // here, because OnClickNext raises _isClickNext only when it is.
  if (_nextStepTime <= 0) Global::TutorialManager()->InitProgress(_nextTable->TutorialStep_ID);
}

void TutorialWidget::OnClickInvoke() {
  // Emptied before the press, so the object is pressed only once and UpdateHighlight doesn't close
  // the widget when it vanishes.
  const Ref<SceneObject> target = std::exchange(_targetBtn, nullptr);
  if (!target) return;
  SetActive(_highlightObj, false);
  SetActive(_copyPanel, false);
  if (const Ref<Button> button = target->Get<Button>()) button->Click();
  // Asked again, as the click may have removed the object.
  if (target) SetToggle(target->Get<Toggle>(), true);
}

// ---- The end of a group

void TutorialWidget::End(int groupID) {
  if (IsActive) OnRemoveSelf();
  Global::TutorialManager()->Clear(groupID);
}

// What the last step points at is pressed once the server knows of its end.
void TutorialWidget::RequestTutorial(bool isSkip) {
  if (!_curTable) return;
  // Works with the id from the answer, since _curTable may be gone by then. A refusal is logged,
  // but the group ends here all the same.
  const auto received = [this, isSkip](int id, bool result) {
    Global::LogManager()->AddLog(LOG_TYPE::DEBUG,
                                 fmt::format("tutorial save id ({}){}", id, result ? "True" : "False"));
    if (!result) LogError(fmt::format("Received{}Tutorial [Group id] Failed{}", isSkip ? "Skip" : "", id));
    if (!isSkip) OnClickInvoke();
    End(id);
  };
  Requests<TutorialRequests>().RequestTutorialUpdateState(_curTable->StepGroup_ID, isSkip, {this, received},
                                                          ShowFailure());
}

void TutorialWidget::OnClickConfirm() {
  constexpr int kRewards = 120080;
  // Unlike RequestTutorial, this doesn't press the target. Rewards need a successful answer, a
  // known group and something in the collection; the group ends either way.
  const auto received = [this](int id, bool result) {
    const auto group = TBL::TutorialInfoTable::Tutorial::Find(id);
    const auto rewards = group ? std::make_shared<RewardItemCollection>(GetRewardCollection(*group)) : nullptr;
    if (result && rewards && rewards->Count() > 0) {
      Global::UIManager()->ShowRewards(UIExtension::TextExtension::GetText(kRewards), rewards);
    }
    End(id);
  };
  if (!_curTable) return;
  Requests<TutorialRequests>().RequestTutorialUpdateState(_curTable->StepGroup_ID, false, {this, received},
                                                          ShowFailure());
}
