#pragma once
#include "tables/TutorialInfoTable.h"
#include "ui/TypedLine.h"
#include "ui/Widget.h"
#include "ui/icons/NpcStand.h"

// Shows a step of the tutorial over the page: somebody says something, or all but one thing darkens and a touch presses
// that. The tutorial's manager opens it with each step.
class TutorialWidget : public Widget {
 public:
  std::vector<Ref<SceneObject>> _rectBG;  // the shades: left, right, top, bottom
  Ref<SceneObject> _highlightObj;         // holds them
  Ref<SceneObject> _copyPanel;            // lies on what is to be touched, and takes the touch
  Ref<SceneObject> _finger;               // taps there
  Ref<SceneObject> _notTouchObj;          // keeps touches away while a step is prepared
  Ref<SceneObject> _skipBtn;              // for whom a touch doesn't help
  Ref<SceneObject> _conversationObj, _characterObj, _conversationBtn, _arrowObject;
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<Text> _npcNameText, _npcSubNameText, _conversationText;
  float _talkSpeed = 7;  // letters for each fixed step, shown frame by frame; -1 shows the whole line

  using Step = TBL::TutorialInfoTable::TutorialStep;
  bool IsShowing(const Step& step) const { return IsActive && _curTable.get() == &step; }

  void InitializeWidget(const Value& step) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void Update() override;
  void OnClickNext();
  void OnClickSkip() { RequestTutorial(true); }
  void OnClickConfirm();  // ends the group and shows what it brings
  static ComponentParts Parts();

  // What a step points at: "LobbyPage/CampaignButton" are the names of a visible object, and of others below it.
  static Ref<SceneObject> FindTarget(std::string_view path);

 private:
  void InitConversation();
  Task InitClick();
  void UpdateHighlight();
  void UpdateNextStep();
  void OnClickInvoke();
  void RequestTutorial(bool isSkip);
  void End(int groupID);

  Step::Handle _curTable, _nextTable;
  TypedLine line_;
  Ref<SceneObject> _targetBtn;
  float _processTime = 0;   // since the shades began to close in
  float _skipTime = 0;      // since the step began
  float _nextStepTime = 0;  // after the touch, until the next step
  bool _isClickNext = false;
  bool hidesChat_ = false;
  NpcStand npc_{this, NpcStand::Own};
};
