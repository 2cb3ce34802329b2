/*
 * Picks the one survey to offer, opens its page in the web view and, when that page sends back a
 * text, reports the answer to the server. Enter ties this to the page's button, Open notes in
 * survey_id_ whose page was opened, and Answer does nothing while that is -1. A good reply shows
 * the rewards, clears survey_id_ and asks for the surveys again, after which Refresh can offer the
 * next one.
 */
#include "screens/lobby/LobbySurvey.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/util/StringUtil.h"
#include "network/requests/MailRequests.h"
#include "platform/PluginManager.h"
#include "platform/SdkG3d.h"
#include "protocol/Characters.h"
#include "protocol/Containers.h"
#include "protocol/Surveys.h"
#include "tables/SurveyTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/rewards/RewardItemCollection.h"

#include <algorithm>

using Code = GameSlice::eErrorCode;
using Database::game::t_survey;
using Database::game::t_survey_info;

namespace {

// The first one that the player hasn't answered and is high enough for, or none.
std::shared_ptr<t_survey_info> FindSurvey() {
  const auto& surveys = Global::DataManager()->GameSurveyTable.table;
  const auto& player = Global::DataManager()->GameDataTable();
  if (!surveys || !player) return nullptr;
  for (const auto& survey : surveys->m_t_survey_info_List) {
    // A row in the player's own list is enough to count as answered.
    if (FindRow(player->m_t_survey_List, &t_survey::survey_id, survey->survey_id)) continue;
    const auto row = TBL::SurveyTable::Survey::Find(survey->survey_id);
    // A survey without a row in the client's table is passed over, since its level isn't known.
    // With a show_lv of 10, a player of level 10 gets it and one of level 9 doesn't.
    if (row && row->show_lv <= player->m_t_character->level) return survey;
  }
  return nullptr;
}

std::string Encode(std::string_view text) {
  std::string encoded;
  for (const char letter : text) {
    const bool isPlain = (letter >= '0' && letter <= '9') || (letter >= 'A' && letter <= 'Z') ||
                         (letter >= 'a' && letter <= 'z') || letter == '-' || letter == '_' || letter == '.';
    // Without the cast a byte above 127 could be a negative char and be written with a minus sign.
    // A space becomes "%20", and a letter of two UTF-8 bytes becomes two such groups.
    encoded += isPlain ? std::string(1, letter) : fmt::format("%{:02X}", static_cast<unsigned char>(letter));
  }
  return encoded;
}

// What a web page says, for a message: short, and without colours of its own.
std::string PlainText(std::string text) {
  // Counts bytes, not letters. If a letter of three bytes begins at byte 199, the cut at 200 would
  // split it, so it moves back by one and 199 bytes stay.
  std::size_t length = 200;
  if (text.size() > length) {
    while (length > 0 && (text[length] & 0xC0) == 0x80) --length;  // keeps the last letter whole
    text.resize(length);
  }
  std::erase(text, '<');
  return text;
}

}  // namespace

void LobbySurvey::Enter(const Ref<Button>& button) {
  button_ = button;
  survey_id_ = -1;
  Refresh();
  // Without the table, Refresh has just hidden the button, and it stays so until the reply calls
  // Refresh again.
  if (Global::DataManager()->GameSurveyTable.table) return;
  // The player has asked for nothing, so what goes wrong is only logged.
  const auto log = [](Code code, const std::exception_ptr&) {
    Global::LogManager()->AddLog(LOG_TYPE::NETWORK, fmt::format("Surveys: result {}", static_cast<int>(code)));
  };
  const auto received = [this](Code, bool result) {
    if (result) Refresh();
  };
  Requests<MailRequests>().RequestSurveyCheck({page_, received}, {page_, log});
}

void LobbySurvey::Refresh() {
  const auto survey = FindSurvey();
  SetActive(button_, survey != nullptr);
  if (!survey || !button_) return;
  // Refresh runs again and again for the same button. Handlers left from before would add up, and
  // one tap would open the page several times.
  button_->onClick.RemoveAll();
  button_->onClick.Add({page_, [this] { Open(); }});
}

void LobbySurvey::Open() {
  // Searched anew, as the player's data may have changed since the button was shown. When nothing
  // is left, Refresh hides the button.
  const auto survey = FindSurvey();
  if (!survey) return Refresh();
  survey_id_ = survey->survey_id;
  PluginManager& plugin = *Global::PluginManager();
  if (!plugin.HasSdkG3dLogin()) return;
  if (!survey->survey_url.starts_with("https://")) return plugin.LogError("A survey's address isn't safe.");
  using KqHubSdk::Stage3d::ConstProp, KqHubSdk::Stage3d::SdkG3d;
  const std::string uid = Encode(SdkG3d::getPropStr(ConstProp::UID).value_or(""));
  plugin.SendSdkG3dWebView(StringUtil::Format("{0}?uid={1}&t={2}", survey->survey_url, uid, DateTime::Now().Ticks()));
}

void LobbySurvey::Answer(const std::string& text) {
  if (survey_id_ == -1) return;
  Global::UIManager()->OnPopUp(ePopup::OneBtn, PlainText(text));
  Requests<MailRequests>().RequestSurveyCallBack(survey_id_, {this, &LobbySurvey::ReceivedSurveyCallBack},
                                                 ShowFailure());
}

void LobbySurvey::ReceivedSurveyCallBack(int survey_id, bool result) {
  constexpr int kTitle = 130331;
  if (!result) return;
  const auto& surveys = Global::DataManager()->GameSurveyTable.table;
  // The rewards shown come from the survey's row. Without one their window is left out, but the
  // surveys are still asked for again.
  const auto survey = surveys ? FindRow(surveys->m_t_survey_info_List, &t_survey_info::survey_id, survey_id) : nullptr;
  if (survey) {
    std::vector<RewardItemCollection::Item> items;
    for (const auto& item : survey->reward_item_list) items.push_back({item->item_id, item->count});
    const auto rewards = std::make_shared<RewardItemCollection>();
    rewards->AddRewards({.gold = survey->reward_gold, .cash = survey->reward_cash}, items);
    Global::UIManager()->ShowRewards(UIExtension::TextExtension::GetText(kTitle), rewards);
  }
  survey_id_ = -1;
  Requests<MailRequests>().RequestSurveyCheck({this, &LobbySurvey::ReceivedSurveyCheck}, ShowFailure());
}

void LobbySurvey::ReceivedSurveyCheck(Code errorCode, bool result) {
  if (!result) return Global::UIManager()->ShowError(errorCode);
  Refresh();
}
