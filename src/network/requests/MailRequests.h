#pragma once
#include "network/RequestTypes.h"

namespace Database::game {
struct t_mail_box;
}

// Mail and surveys.
struct MailRequests {
  using Mail = std::shared_ptr<Database::game::t_mail_box>;

  void RequestMailBoxOpen(Mail t_mail_box, Callback<bool, const Mail&> received, RequestFailed exception);
  // What is in the mails goes to the player.
  void RequestMailBoxGetAllAsync(Callback<bool> received, RequestFailed exception);
  void RequestMailBoxGetAsync(std::int64_t mail_box_uid, Callback<std::int64_t, bool> received,
                              RequestFailed exception);
  void RequestMailBoxRemove(std::int64_t mail_box_uid, Callback<std::int64_t, bool> received, RequestFailed exception);
  void RequestMailBoxRemoveAll(Callback<bool> received, RequestFailed exception);

  // Brings DataManager's surveys up to date, or all of them anew: then the result is GAME_SURVEY_INIT.
  void RequestSurveyCheck(Callback<GameSlice::eErrorCode, bool> received, RequestFailed exception);
  // The player has answered a survey.
  void RequestSurveyCallBack(int survey_id, Callback<int, bool> received, RequestFailed exception);
};
