/*
 * Sends the player's mail and survey operations to the game server through Ask and passes the
 * outcome to the caller's callback. Ask reports a plain bool for these, so operations on one mail
 * or survey capture their argument in the lambda and hand it back with the result. The survey
 * check differs: it sends how far the local surveys have come, then merges or replaces them from
 * the answer.
 */
#include "network/requests/MailRequests.h"

#include "core/LogManager.h"
#include "network/Request.h"
#include "protocol/Mail.h"

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

void MailRequests::RequestMailBoxOpen(Mail t_mail_box, Callback<bool, const Mail&> received, RequestFailed exception) {
  Ask<MailBoxOpen>({{}, t_mail_box->uid}, [=](bool isDone) { received(isDone, t_mail_box); }, exception);
}

void MailRequests::RequestMailBoxGetAllAsync(Callback<bool> received, RequestFailed exception) {
  Ask<MailBoxGetAll>({}, received, exception);
}

void MailRequests::RequestMailBoxGetAsync(std::int64_t mail_box_uid, Callback<std::int64_t, bool> received,
                                          RequestFailed exception) {
  Ask<MailBoxGet>({{}, mail_box_uid}, [=](bool isDone) { received(mail_box_uid, isDone); }, exception);
}

void MailRequests::RequestMailBoxRemove(std::int64_t mail_box_uid, Callback<std::int64_t, bool> received,
                                        RequestFailed exception) {
  Ask<MailBoxRemove>({{}, mail_box_uid}, [=](bool isDone) { received(mail_box_uid, isDone); }, exception);
}

void MailRequests::RequestMailBoxRemoveAll(Callback<bool> received, RequestFailed exception) {
  Ask<MailBoxRemoveAll>({}, received, exception);
}

void MailRequests::RequestSurveyCheck(Callback<Code, bool> received, RequestFailed exception) {
  DataManager& data = *Global::DataManager();
  auto& surveys = data.GameSurveyTable;
  // The request at the end reads two increments through `table`, so it must exist by then.
  if (!surveys.table) data.Init(surveys);
  const auto answer = [=, &data, &surveys](Code code, const auto& out) {
    // The surveys change before `received` runs, so the callback already sees the new ones. Codes
    // other than these two leave them untouched.
    if (code == Code::SUCCESS) data.Merge(surveys, out.survey_tables);
    if (code == Code::GAME_SURVEY_INIT) data.Replace(surveys, out.survey_tables);
    // GAME_SURVEY_INIT counts as done too: only FAILURE gives false.
    received(code, code != Code::FAILURE);
  };
  AskForCode<SurveyCheck>({0, surveys.table->init_increment, surveys.table->survey_last_update_increment},
                          {Code::GAME_SURVEY_INIT}, answer, exception);
}

void MailRequests::RequestSurveyCallBack(int survey_id, Callback<int, bool> received, RequestFailed exception) {
  Global::LogManager()->AddLog(LOG_TYPE::PLUGIN, fmt::format("RequestSurveyCallBack({})", survey_id));
  Ask<SurveyCallBack>({{}, survey_id}, [=](bool isDone) { received(survey_id, isDone); }, exception);
}
