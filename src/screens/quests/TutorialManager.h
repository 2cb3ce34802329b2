#pragma once
#include "core/ManagerBase.h"
#include "engine/Task.h"
#include "tables/TutorialInfoTable.h"

class TutorialManagerSetting : public ManagerSetting {};

// Leads the player through a group of steps of the tutorial outside battles: to the page of each step, where the
// tutorial's widget shows it. Whoever leaves a group begins it again after the next start.
class TutorialManager : public GlobalManager<TutorialManagerSetting> {
 public:
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;

  // Begins the group, or goes on with it. Notices call it again and again.
  void Initialize(int groupID);
  // The step comes now, or with the notices of the page that it belongs to.
  void InitProgress(int stepID);
  void Clear();             // for another character
  void Clear(int groupID);  // it is done; harmless once another one has begun

 private:
  using Step = TBL::TutorialInfoTable::TutorialStep;
  enum class Move;
  bool MoveToScene(const std::string& scene);
  void JumpRestartPoint();
  Task OpenTutorialScene(Step::Handle step);

  Step::Handle _curTable;
  bool _isFirstTutorial = true;  // no step has come yet since the start, or since the last group
  Task opening_;
};
