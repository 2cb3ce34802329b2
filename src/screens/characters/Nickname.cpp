/*
 * Draws random names for a new hero, and checks and sends the name that the player settles on. The
 * two functions keep no state between calls. A name is checked on the device first, and the
 * request goes out when nothing has stopped it.
 */
#include "screens/characters/Nickname.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Math.h"
#include "network/NetworkManager.h"
#include "network/requests/CharacterRequests.h"
#include "protocol/Characters.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"
#include "ui/UIManager.h"

#include <algorithm>

// No hero of this player has that name already, as far as there are enough names.
std::string Nickname::Random(int characterid) {
  const auto& own = Global::DataManager()->DisplayGameServerInfos;
  std::string name;
  // The first pass draws without a test, and each later one runs while the last draw is among the
  // player's own names. After 20 draws the last one is returned even if it is taken, so this can't
  // loop for ever.
  for (int i = 0; i < 20 && (i == 0 || std::ranges::count(own, name, &GameSlice::DisplayGameServerInfo::nick_name));
       ++i) {
    name = RandomNickName(characterid == 1 || characterid == 2, SharedRandom());
  }
  return name;
}

void Nickname::CreateCharacter(const Ref<InputField>& field, int characterid, std::vector<std::int64_t> customize_data,
                               Callback<bool> received, Callback<> offline) {
  constexpr int kBanned = 10000029;
  const std::string nickname(field ? Numbers::Trim(field->text) : "");
  if (nickname.empty()) return;
  // A name that isn't empty means that the field exists, so it can be cleared below without
  // another test.
  if (HasBannedWord(nickname) || DataManager::IsBannedWordsCheck(nickname)) {
    Global::UIManager()->OnPopUp(ePopup::OneBtn,
                                 System::Linq::MessageExtentions::SystemMessage(kBanned, "Banned Words"));
    return field->Set("");
  }
  if (!Global::GameManager()->Setting()->isNetworkServerVersion) return offline();
  const auto logInfo = Global::NetworkManager()->GetLogInfo();
  if (!logInfo) return Global::LogManager()->AddLog(LOG_TYPE::ERROR, "OnCreateCharacter LogInfo == null");
  Requests<CharacterRequests>().RequestCreateCharacter(characterid, nickname, std::move(customize_data), logInfo,
                                                       std::move(received), ShowFailure());
}
