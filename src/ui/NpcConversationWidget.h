#pragma once
#include "ui/Widget.h"

// What an NPC says beside the page that it belongs to: a line of a group, another one at each visit.
class NpcConversationWidget : public Widget {
 public:
  Ref<Text> NpcnameText, NpcConversationText;

  void SetInit(int NPCDefaultScriptGroupID);  // keeps what is shown where the group has no opening line
  void SetEmptyConverationText();
  static ComponentParts Parts();
};
