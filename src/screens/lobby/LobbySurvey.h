#pragma once
#include "engine/widgets/Box.h"
#include "protocol/PlayerState.h"
#include "protocol/ResultCodes.h"

// Surveys that the player can answer for a reward. Their pages open in the platform's web view, which tells when one
// was answered.
class LobbySurvey {
 public:
  explicit LobbySurvey(Component* page) : page_(page) {}
  Ref<Component> TaskOwner() const { return page_; }

  // At each entry. The first one after a login asks the server what there is.
  void Enter(const Ref<Button>& button);
  // Shows the button while there is a survey for the player's level.
  void Refresh();
  // The web view has sent a text. Nothing happens while none of the surveys is open.
  void Answer(const std::string& text);

 private:
  void Open();
  void Request();
  void ReceivedSurveyCallBack(int survey_id, bool result);
  void ReceivedSurveyCheck(GameSlice::eErrorCode errorCode, bool result);

  Component* page_;
  Ref<Button> button_;
  int survey_id_ = -1;  // whose page is open
};
