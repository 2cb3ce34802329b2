#include "ui/NpcConversationWidget.h"

#include "base/Random.h"
#include "engine/Math.h"
#include "tables/MessageTable.h"

using TBL::MessageTable::NPCScript;

ComponentParts NpcConversationWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(NpcConversationWidget, NpcnameText, NpcConversationText);
  return {fields, {}};
}

void NpcConversationWidget::SetInit(int NPCDefaultScriptGroupID) {
  constexpr int kOpening = 1;
  std::vector<const NPCScript*> lines;
  int sum = 0;
  for (const NPCScript& line : NPCScript::Rows()) {
    if (NPCDefaultScriptGroupID == 0 || line.NPCDefaultScriptGroupID != NPCDefaultScriptGroupID) continue;
    if (line.Script_Type != kOpening) continue;
    lines.push_back(&line);
    sum += line.ScriptRatio;
  }
  if (lines.empty()) return;
  // Each ratio weighs the line behind it, and the last one the first.
  const int drawn = SharedRandom().Between(0, sum);
  int before = 0;
  const NPCScript* chosen = lines.front();
  for (const NPCScript* line : lines) {
    if (before >= drawn) {
      chosen = line;
      break;
    }
    before += line->ScriptRatio;
  }
  SetText(NpcnameText, chosen->NPC_Name);
  SetText(NpcConversationText, chosen->Script);
}

void NpcConversationWidget::SetEmptyConverationText() {
  SetText(NpcnameText, "");
  SetText(NpcConversationText, "");
}
