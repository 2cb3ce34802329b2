/*
 * Switches the page between the list of companions and the panel for a single one. Choosing in the
 * list closes it, passes its rows to the panel for paging, and pushes a back step that returns to
 * the list.
 */
#include "screens/companions/CompanionManagementPage1.h"

ComponentParts CompanionManagementPage1::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionManagementPage1, _companionThumnailList, _companionManagement);
  return {fields, {}};
}

Task CompanionManagementPage1::OnEnterPage(Value data) {
  OnCompanionThumnailList(-1);
  co_await Page::OnEnterPage(data);
}

void CompanionManagementPage1::OnExitPage() {
  if (_companionManagement) _companionManagement->OnClose();
  if (_companionThumnailList) _companionThumnailList->OnClose();
  Page::OnExitPage();
}

void CompanionManagementPage1::OnCompanionThumnailList(int characterid) {
  if (_companionManagement) _companionManagement->OnClose();
  if (_companionThumnailList) {
    _companionThumnailList->SetInfo(characterid, {this, &CompanionManagementPage1::OnCompanionStatusInfo});
  }
}

void CompanionManagementPage1::OnCompanionStatusInfo(int chatacterid) {
  std::vector<CompanionView::Row> others;
  if (_companionThumnailList) {
    others = _companionThumnailList->GetCurrentCharacterListTables();
    _companionThumnailList->OnClose();
  }
  if (_companionManagement) _companionManagement->SetInfo(chatacterid, std::move(others));
  // The target is read when the step runs, before OnCompanionThumnailList closes the panel and
  // resets it to -1. The list therefore gets the companion last paged to, not the one first
  // chosen.
  const auto back = [this] {
    OnCompanionThumnailList(_companionManagement ? _companionManagement->GetTarget_Characterid() : -1);
  };
  BackAction.push_back({this, back});
}
