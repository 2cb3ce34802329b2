/*
 * Picks and shows what a speaker on a page says, with name, animation and voice. Opening and idle
 * lines both go through Say, which draws one of the group's lines by type and weight, and Set,
 * which shows it. Set also decides what comes next: a line with a follower waits for a touch,
 * while the end of a chain starts the clock quiet_, which Update runs until an idle line is due.
 * Nothing is drawn until SetInit or OnStarted has given a group other than 0.
 */
#include "ui/NpcConversationWidget.h"

#include "base/Random.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "core/util/StringUtil.h"
#include "engine/Math.h"
#include "engine/Time.h"
#include "tables/Lookups.h"
#include "tables/MessageTable.h"
#include "tables/TableIndex.h"
#include "ui/PageManager.h"
#include "ui/controls/UISound.h"

using TBL::MessageTable::NPCScript;

static constexpr int kOpening = 1, kIdle = 2;

ComponentParts NpcConversationWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(NpcConversationWidget, NpcnameText, NpcConversationText, _arrowObject,
                                             _buttonUIModule, NpcAnimator, _isAutoSetting);
  return {fields, {}};
}

// ---- Who speaks, and when

void NpcConversationWidget::OnStarted() {
  _IdleCallTime = UIExtension::Table::GlobalWeight::Function::GetValue("NPC_ScriptWaitingTime", _IdleCallTime);
  // A group that SetInit has already given goes before the one of the page's row.
  if (!_isAutoSetting || _nPCDefaultScriptGroupID != 0) return;
  if (const auto page = FindPageByPath(Global::PageManager()->CurrentPageResourcePath())) {
    SetInit(page->NPCDefaultScriptGroupID);
  }
}

void NpcConversationWidget::OnEnabled() {
  Widget::OnEnabled();
  quiet_ = -1;
  _curr_tbl_NPCScriptid = -1;
  if (!Say(kOpening) && !_isAutoSetting) SetEmptyConverationText();
}

void NpcConversationWidget::OnDisabled() {
  quiet_ = -1;
  Widget::OnDisabled();
}

void NpcConversationWidget::Update() {
  if (quiet_ < 0) return;
  quiet_ += Time().delta;
  if (quiet_ > _IdleCallTime) SetIdleScript();
}

void NpcConversationWidget::SetInit(int NPCDefaultScriptGroupID) {
  _nPCDefaultScriptGroupID = NPCDefaultScriptGroupID;
  _curr_tbl_NPCScriptid = -1;
  Say(kOpening);
}

void NpcConversationWidget::SetNpc(const Ref<SceneObject>& model) {
  NpcAnimator = model ? model->GetBelow<Animator>(Visit::All) : nullptr;
}

void NpcConversationWidget::SetIdleScript() {
  // Stopped first: where the group has no idle line, Set isn't reached, and Update would otherwise
  // come back here every frame.
  quiet_ = -1;
  Say(kIdle);
}

// ---- What is said

// Not what was said last, where there is anything else.
bool NpcConversationWidget::Say(int scriptType) {
  std::vector<const NPCScript*> lines;
  int sum = 0;
  if (_nPCDefaultScriptGroupID == 0) return false;
  for (const NPCScript* line : TableIndex<&NPCScript::NPCDefaultScriptGroupID>::Find(_nPCDefaultScriptGroupID)) {
    if (line->Script_Type != scriptType) continue;
    lines.push_back(line);
    sum += line->ScriptRatio;
  }
  if (lines.empty()) return false;
  // Each ratio weighs the line behind it, and the last one the first.
  const int drawn = sum > 0 ? SharedRandom().Between(0, sum) : 0;
  // Example: with ratios 30 and 70 and nothing said yet, a draw of 20 passes the first line, as 0
  // is below 20, and takes the second at 30. A draw of 50 passes both and leaves the first.
  int before = 0;
  const NPCScript* chosen = lines.front();
  for (const NPCScript* line : lines) {
    if (before >= drawn && line->Script_ID != _curr_tbl_NPCScriptid) {
      chosen = line;
      break;
    }
    before += line->ScriptRatio;
  }
  Set(*chosen);
  return true;
}

void NpcConversationWidget::Set(const NPCScript& line) {
  _curr_tbl_NPCScriptid = line.Script_ID;
  SetText(NpcnameText, line.NPC_Name);
  SetText(NpcConversationText, line.Script);
  if (NpcAnimator && !line.NPCAniPath.empty()) {
    // The trigger is what follows the last "@": "npc@wave" sets "wave".
    NpcAnimator->SetTrigger(NameHash(StringUtil::Split(line.NPCAniPath, "@").back()));
  }
  if (!line.NPCVoicePath.empty()) {
    PlayUISound(Global::ResourceManager()->LoadAsset<AudioClip>(line.NPCVoicePath, false), Host()->Name());
  }
  const auto next = line.NextScript_ID != 0 ? NPCScript::Find(line.NextScript_ID) : nullptr;
  // Only the end of a chain starts the clock, so no idle line cuts off one that has more to
  // follow.
  quiet_ = next ? -1 : 0;
  SetActive(_arrowObject, next != nullptr);
  if (!_buttonUIModule) return;
  _buttonUIModule->SetButtonAction(true, {this, [this, next] { next ? Set(*next) : SetIdleScript(); }});
}

void NpcConversationWidget::SetEmptyConverationText() {
  SetText(NpcnameText, "");
  SetText(NpcConversationText, "");
}
