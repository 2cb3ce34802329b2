#pragma once
#include "screens/companions/CompanionView.h"
#include "ui/icons/DetailViewer.h"

enum class CompanionManagementType : std::int32_t { none = 0, Status = 1, LevelPotion = 2, Equipment = 3, Skill = 4 };

// One companion with all that can be done for him, a tab for each kind.
class CompanionManagement : public CompanionView {
 public:
  std::vector<Ref<ButtonUIModule>> _toggleButtonUIModules;  // of the tabs, in their order
  Ref<DetailViewerButton> _deTailButtonUIModule;
  Ref<SceneObject> _DevAlarm;                               // in place of the tabs of one who isn't in use
  std::vector<Ref<ButtonUIModule>> _changeButtonUIModules;  // previous, next
  std::vector<Ref<SceneObject>> _notifyImages;              // of gear, skills, stones
  Ref<Text> _companionNameText;

  // The buttons at his sides lead through the others of the list.
  void SetInfo(int characterid, std::vector<Row> tbl_characters);
  void OnClose();
  int GetTarget_Characterid() const { return target_; }  // -1 for none
  void OnCompanionInfo(int characterid);
  // Ignored while another tab is being opened.
  void OnCompanionManagementType(int etype);
  void OnCSChangeGameDataTable(const ChangedNames&) override;
  bool IsReady() const override { return CompanionView::IsReady() && !opening_.IsRunning(); }
  static ComponentParts Parts();

 private:
  void SetChangeButtons();
  void ShowButtons();
  void SetNotify();
  void ShowChosen();
  void OpenTab();
  Task OpenTabAgain();
  void ClearWidgets();
  void OnModelShown() override { SetDeTailButtonUIModule(); }
  void SetDeTailButtonUIModule();

  CompanionManagementType type_ = CompanionManagementType::Status;
  std::vector<Row> others_;
  Ref<Widget> tab_;
  Task opening_;
  int target_ = -1;
};
