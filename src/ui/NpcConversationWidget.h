#pragma once
#include "engine/animation/Animator.h"
#include "ui/Widget.h"

namespace TBL::MessageTable {
struct NPCScript;
}

// What somebody says who stands on a page: an opening line at each visit, and after a while, or at a touch, another
// one. Some lines have more to follow. Its page's row of the page flow says who speaks, or the page does by SetInit.
class NpcConversationWidget : public Widget {
 public:
  Ref<Text> NpcnameText, NpcConversationText;
  Ref<SceneObject> _arrowObject;  // more follows
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<Animator> NpcAnimator;  // of who speaks
  bool _isAutoSetting = true;

  void SetInit(int NPCDefaultScriptGroupID);   // keeps what is shown where the group has no opening line
  void SetNpc(const Ref<SceneObject>& model);  // it moves as he speaks
  void SetIdleScript();
  void SetEmptyConverationText();

  void OnStarted() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  bool Say(int scriptType);
  void Set(const TBL::MessageTable::NPCScript& line);

  int _nPCDefaultScriptGroupID = 0;
  int _curr_tbl_NPCScriptid = -1;
  float _IdleCallTime = 5;  // seconds
  float quiet_ = -1;        // since the last line of a chain; below 0 none has ended
};
