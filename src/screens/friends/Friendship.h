#pragma once
#include "base/DateTime.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/lists/DynamicListGrid.h"

#include <cstdint>
#include <string>

// What all screens that name other players say and do about them.
struct Friendship {
  static int Limit();  // how many friends a player can have
  static int Count();
  static bool IsFull() { return Count() >= Limit(); }
  static bool Has(std::int64_t uid);

  // A button that asks a player to be friends, once in a run of the program. Where that can't be it is locked, and says
  // why; where several things are in the way, `friendFirst` says which of them counts.
  static void BindRequest(const Ref<ButtonUIModule>& button, std::int64_t uid, const std::string& name,
                          bool friendFirst = false);

  // "3 h ago"
  static std::string LastSeen(DateTime last_api_date);
};

// Somebody's name within a message.
std::string MessageAbout(int messageId, const std::string& name);

// A row that names another player: portrait, name, level, and a button that tells more.
class PlayerElement : public DynamicListElement {
 public:
  Ref<Text> _nameText, _levelText, _last_api_dateText;
  Ref<Image> _iconImage;
  Ref<ButtonUIModule> _userInfo_ButtonUIModule;

  // Any record that has `uid`, `nick_name`, `character_id` and `level`.
  template <class Record>
  void SetPlayer(const Record& record) {
    SetPlayer(record.uid, record.nick_name, record.character_id, record.level);
  }
  void SetPlayer(std::int64_t uid, const std::string& name, int characterId, int level);
  static ComponentParts Parts();
};
