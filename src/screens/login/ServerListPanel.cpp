/*
 * Lists the servers and holds a provisional choice until it is confirmed. Each element reports a
 * press to SetSelectedServerGroup, which changes only the panel's own copy and the highlights.
 * OnSelect then passes that copy to the action given to Set and hides the panel.
 */
#include "screens/login/ServerListPanel.h"

#include "core/Global.h"
#include "ui/UIManager.h"

ComponentParts ServerListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(ServerListElement, server_name_text, _buttonUIModule);
  return {fields, {}};
}

void ServerListElement::Set(const ServerGroup& group, Action action) {
  _serverGroup = group;
  _action = std::move(action);
  SetServerNameText(group.servername);
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, &ServerListElement::OnSelect});
  SetActive(Host(), true);
}

ComponentParts ServerListPanel::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ServerListPanel, _currselectedServerText, _serverListElement, _buttonUIModule);
  return {fields, {}};
}

void ServerListPanel::Set(const ServerGroup& current, const std::vector<ServerGroup>& groups, Action action) {
  SetActive(Host(), true);
  _action = std::move(action);
  // The list comes before the selection, which marks the elements that SetList has just filled.
  SetList(groups);
  SetSelectedServerGroup(current);
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, &ServerListPanel::OnSelect});
}

void ServerListPanel::SetSelectedServerGroup(const ServerGroup& group) {
  _curr_ServerGroup = group;
  SetText(_currselectedServerText, group.servername);
  for (const Ref<ServerListElement>& element : elements_) {
    if (!element || !element->_buttonUIModule) continue;
    const Ref<Button>& button = element->_buttonUIModule->_button;
    // Groups are matched by name, so two with the same name would both be lit.
    if (button) button->on = element->Group().servername == group.servername;
  }
}

void ServerListPanel::SetList(const std::vector<ServerGroup>& groups) {
  elements_ = Global::UIManager()->GetListElementArray(_serverListElement, static_cast<int>(groups.size()));
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    // Elements and groups share the index, so there must not be more elements than groups.
    elements_[i]->Set(groups[i], {this, &ServerListPanel::SetSelectedServerGroup});
  }
}

void ServerListPanel::OnSelect() {
  // The action gets a copy, which stays unchanged even if it sets the panel anew.
  const ServerGroup chosen = _curr_ServerGroup;
  _action(chosen);
  SetActive(Host(), false);
}
