#pragma once
#include "core/EventHanlder.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/CompanionIcon.h"

// The player's party as a row of icons, with a button to its editor. It saves a party that has changed.
class PartyMemberEdit : public EventHanlder {
 public:
  std::vector<Ref<CompanionIcon>> CompanionIcons;  // the player's character, then its companions
  Ref<ButtonUIModule> _buttonUIModule;

  void OnEnabled() override;
  void OnConnectHandler() override { Log("OnConnectHandler"); }
  void OnDisconnectHandler() override { Log("OnDisconnectHandler"); }
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  static ComponentParts Parts();

 protected:
  virtual void Set();
  virtual void SetPartyIcons();
  virtual void PartyGroupSetting();                                          // opens the editor
  virtual void OnPartyGroupSetting(const std::vector<int>& groupMemberids);  // hears what it has made
  virtual void Save(const std::vector<int>& groupMemberids);                 // a party that has changed

  void OpenEditor(std::string path, std::vector<int> members);

 private:
  void Log(std::string_view step) const;
};
