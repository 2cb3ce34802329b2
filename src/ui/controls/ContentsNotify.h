#pragma once
#include "engine/ComponentType.h"
#include "player/badges/Badges.h"

// The mark on a button that leads to some content: for what the player hasn't looked at yet, or else for what can be
// done there.
class ContentsNotify : public Component {
 public:
  std::vector<ContentsConditionsAttrib> _new_contentsConditionsAttribs, _contentsConditionsAttribs;
  Ref<SceneObject> _newNotifyImage, _notifyImage, _hotTimeImage;
  int tbl_eventScheduler_EventType_Value = 0;  // whose hot time is shown before all else; 0 for none, 200 for any

  void OnNotify();
  void OnEnabled() override;
  void OnStarted() override { OnNotify(); }  // its screen has bound the button by now
  void OnDisabled() override;
  static ComponentParts Parts();
};
