#pragma once
#include "engine/Event.h"
#include "network/ServerList.h"
#include "ui/controls/ButtonUIModule.h"

// A line of the server list.
class ServerListElement : public Component {
 public:
  Ref<Text> server_name_text;
  Ref<ButtonUIModule> _buttonUIModule;

  using Action = Callback<const ServerGroup&>;
  void Set(const ServerGroup& group, Action action);
  void SetServerNameText(std::string name) { SetText(server_name_text, std::move(name)); }
  void OnSelect() { _action(_serverGroup); }
  const ServerGroup& Group() const { return _serverGroup; }
  static ComponentParts Parts();

 private:
  ServerGroup _serverGroup;
  Action _action;
};

// Where the player chooses another server. Only the confirmation hands the choice over.
class ServerListPanel : public Component {
 public:
  Ref<Text> _currselectedServerText;
  Ref<ServerListElement> _serverListElement;  // the first of the list, copied for the others
  Ref<ButtonUIModule> _buttonUIModule;

  using Action = ServerListElement::Action;
  void Set(const ServerGroup& current, const std::vector<ServerGroup>& groups, Action action);
  void OnSelect();
  static ComponentParts Parts();

 private:
  void SetSelectedServerGroup(const ServerGroup& group);
  void SetList(const std::vector<ServerGroup>& groups);

  Action _action;
  ServerGroup _curr_ServerGroup;
  std::vector<Ref<ServerListElement>> elements_;
};
