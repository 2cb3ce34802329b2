#include "screens/characters/Nickname.h"

#include "base/Numbers.h"
#include "base/Regex.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/util/GuidExtension.h"
#include "network/CharacterRequests.h"
#include "network/NetworkManager.h"
#include "tables/BannedWords.h"
#include "tables/Messages.h"
#include "tables/RandomNickName.h"
#include "ui/UIManager.h"

namespace {

void AddError(const std::string& line) { Global::LogManager()->AddLog(LOG_TYPE::ERROR, line); }

// Of a row chosen anew for each part.
std::string RandomPart(std::string TBL::RandomNickName::RandomNickName::* part, bool mayBeEmpty = false) {
  std::vector<std::string> parts;
  for (const auto& row : TBL::RandomNickName::RandomNickName::Rows()) {
    if (mayBeEmpty || !(row.*part).empty()) parts.push_back(row.*part);
  }
  return parts.empty() ? "" : Rpc::Extensions::GuidExtension::RandomValue(parts);
}

// A damaged pattern, or one that takes too long, keeps nobody from a name.
bool Matches(const std::string& pattern, std::string_view nickname) {
  try {
    const Regex regex(pattern);
    const bool isIn = regex.IsIn(nickname);
    if (regex.GaveUp()) AddError("The banned word '" + pattern + "' takes too long to look for.");
    return isIn;
  } catch (const std::invalid_argument& fault) {
    AddError(fault.what());
    return false;
  }
}

bool IsBanned(std::string_view nickname) {
  for (const auto& row : TBL::BannedWords::regex::Rows()) {
    if (Matches(row.text, nickname)) return true;
  }
  return DataManager::IsBannedWordsCheck(nickname);
}

}  // namespace

std::string Nickname::Random(int characterid) {
  using Row = TBL::RandomNickName::RandomNickName;
  const bool isMan = characterid == 1 || characterid == 2;
  return RandomPart(&Row::last_name) + RandomPart(&Row::special_letters, true) +
         RandomPart(isMan ? &Row::men : &Row::women);
}

void Nickname::CreateCharacter(const Ref<InputField>& field, int characterid, std::vector<std::int64_t> customize_data,
                               Callback<bool> received, Callback<> offline) {
  constexpr int kBanned = 10000029;
  const std::string nickname(field ? Numbers::Trim(field->text) : "");
  if (nickname.empty()) return;
  if (IsBanned(nickname)) {
    Global::UIManager()->OnPopUp(ePopup::OneBtn,
                                 System::Linq::MessageExtentions::SystemMessage(kBanned, "Banned Words"));
    return field->Set("");
  }
  if (!Global::GameManager()->Setting()->isNetworkServerVersion) return offline();
  const auto logInfo = Global::NetworkManager()->GetLogInfo();
  if (!logInfo) return AddError("OnCreateCharacter LogInfo == null");
  const auto failed = [](GameSlice::eErrorCode code, const std::exception_ptr&) {
    Global::UIManager()->ShowError(code);
  };
  Requests<CharacterRequests>().RequestCreateCharacter(characterid, nickname, std::move(customize_data), logInfo,
                                                       std::move(received), {field, failed});
}
