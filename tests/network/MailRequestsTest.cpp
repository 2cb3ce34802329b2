/*
 * Asks for mail and survey actions one at a time and compares what goes out and what the callbacks
 * hear with short texts. In the table test a failed result still names the mail or survey that was
 * asked for. The survey test gives the server a new handler for each round and carries two
 * counters from one round to the next, so its rounds depend on their order.
 */
#include "protocol/Mail.h"
#include "protocol/Surveys.h"
#include "tests/network/RequestTable.h"

using GameSlice::GameServer::SurveyCheck;
using Code = GameSlice::eErrorCode;
using MailRequestsTest = RequestTableTest;

TEST_F(MailRequestsTest, EachAsksForWhatItIsNamedAfter) {
  const auto mail = std::make_shared<Database::game::t_mail_box>();
  mail->uid = 7;
  Check({
      {[=](auto& network, auto hear) { network.RequestMailBoxOpen(mail, hear, hear); }, "MailBoxOpen 7", "true, exist",
       "false, exist"},
      {[](auto& network, auto hear) { network.RequestMailBoxGetAllAsync(hear, hear); }, "MailBoxGetAll", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestMailBoxGetAsync(7, hear, hear); }, "MailBoxGet 7", "7, true",
       "7, false"},
      {[](auto& network, auto hear) { network.RequestMailBoxRemove(7, hear, hear); }, "MailBoxRemove 7", "7, true",
       "7, false"},
      {[](auto& network, auto hear) { network.RequestMailBoxRemoveAll(hear, hear); }, "MailBoxRemoveAll", "true",
       "false"},
      {[](auto& network, auto hear) { network.RequestSurveyCallBack(12, hear, hear); }, "SurveyCallBack 12", "12, true",
       "12, false"},
  });
}

// Each check starts from what the last one has left.
TEST_F(MailRequestsTest, SurveysAreMergedOrSentAnew) {
  struct Case {
    Code result;
    int survey;  // what the server sends
    const char* heard;
    std::vector<int> surveys;  // what the client has then
  };
  // After two rounds the list reads 1, 2 although 2 came first. The failure leaves it alone,
  // GAME_SURVEY_INIT drops it for the new survey, and GAME_TABLE_NO_SURVEY ignores what came
  // along.
  const Case cases[] = {{Code::SUCCESS, 2, "SUCCESS, true", {2}},
                        {Code::SUCCESS, 1, "SUCCESS, true", {1, 2}},
                        {Code::FAILURE, 3, "FAILURE, false", {1, 2}},
                        {Code::GAME_SURVEY_INIT, 3, "GAME_SURVEY_INIT, true", {3}},
                        {Code::GAME_TABLE_NO_SURVEY, 4, "GAME_TABLE_NO_SURVEY, no failure", {3}}};
  Global::DataManager()->InitGameDataTables();
  const auto& surveys = Global::DataManager()->GameSurveyTable;
  int init_increment = 0, last_update_increment = 0;
  for (const Case& test : cases) {
    // The request must carry the counters of the table as the round before left them; both are 0
    // at first.
    server.On<SurveyCheck>([&](const auto& in) {
      EXPECT_EQ(in.sv_ii, init_increment);
      EXPECT_EQ(in.sv_lui, last_update_increment);
      auto out = StandInServer::Success<SurveyCheck>();
      out.ret = test.result;
      out.survey_tables->init_increment = 10 + test.survey;
      out.survey_tables->survey_last_update_increment = 20 + test.survey;
      const auto survey = std::make_shared<Database::game::t_survey_info>();
      survey->eflag = InternalBase::eDirtyFlag::CHANGE;
      survey->survey_id = test.survey;
      out.survey_tables->m_t_survey_info_List = {survey};
      return out;
    });
    heard.clear();
    requests->RequestSurveyCheck(Hear(root, heard), Hear(root, heard));
    Wait();
    EXPECT_EQ(heard, Lines{test.heard});
    std::vector<int> ids;
    for (const auto& survey : surveys.table->m_t_survey_info_List) ids.push_back(survey->survey_id);
    EXPECT_EQ(ids, test.surveys);
    init_increment = surveys.table->init_increment;
    last_update_increment = surveys.table->survey_last_update_increment;
  }
  // The counter follows the rounds that were taken over: 22, 21, still 21, then 23 from survey 3.
  // The 24 of the last round leaves no trace.
  EXPECT_EQ(last_update_increment, 23);
}
