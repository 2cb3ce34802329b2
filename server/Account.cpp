/*
 * Plays the game server's part for one account whose characters live in memory and, if a file is
 * set, on disk. A client logs in for a session, lists or creates characters with it, and signs in
 * to one for a token that its further operations carry. Such an operation runs its rule on a copy
 * of the character's tables, which replaces the old one if something changed, and the answer holds
 * the difference from what the client is known to have. Refusals are thrown as codes and end up in
 * the results.
 */
#include "server/Account.h"

#include "base/Bzip2.h"
#include "engine/Storage.h"
#include "protocol/Accounts.h"
#include "protocol/Characters.h"
#include "protocol/Classes.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/GameServer.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/Profiles.h"
#include "protocol/Skills.h"
#include "rpc/encoding/BasicStream.h"
#include "server/Delta.h"
#include "server/Rivals.h"
#include "server/Rules.h"
#include "server/StandInServer.h"

#include <cstdio>
#include <filesystem>
#include <sys/file.h>

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using Database::game::GameTables;
using Tables = std::shared_ptr<const GameTables>;

namespace {

constexpr int kAccountId = 1;
// 64 MiB, the most that the account's file may unpack to.
constexpr std::size_t kLargestFile = 64 << 20;

// known is null until LoginCharacter sets it along with the token, so a character found by its
// token has both.
struct Character {
  Tables tables;           // never changes: an operation makes a new one
  Tables known;            // what the client surely has of it
  std::int64_t token = 0;  // while it is signed in
};

std::uint64_t SecureNumber() {
  std::uint64_t number = 0;
  SecureRandomBytes({reinterpret_cast<std::uint8_t*>(&number), sizeof number});
  return number;
}

// A value that an operation has among others, or null.
template <class T>
const T* Input(const ::Operation& operation, const void* in, std::string_view name) {
  // The cast isn't checked: T must be the type that the member has in each operation with that
  // name.
  const Member* const member = FindMember(operation.in.type, name);
  return member ? reinterpret_cast<const T*>(static_cast<const char*>(in) + member->offset) : nullptr;
}

// Sets all results of that type.
template <class T>
void SetResults(const ::Operation& operation, void* out, const T& value) {
  // Types are compared by address, so T must be exactly the declared type of the result. If no
  // result has it, nothing happens.
  for (const Member& member : operation.out.type.members) {
    if (member.type == &TypeFor<T>::type) *reinterpret_cast<T*>(member.In(out)) = value;
  }
}

// Whether the client has all changes, by the counters that it sends back. Nothing here counts in the third one.
bool IsUpToDate(const ::Operation& operation, const void* in, const GameTables& tables) {
  // An operation that lacks either counter proves nothing, so it counts as not up to date.
  const auto* const changes = Input<int>(operation, in, "lui");
  const auto* const mails = Input<int>(operation, in, "mb_lui");
  return changes && mails && *changes == tables.last_update_increment &&
         *mails == tables.mail_box_last_update_increment;
}

// The answer shares objects such as m_t_character with the tables. That works because tables are
// replaced and not changed in place.
std::shared_ptr<GameSlice::DisplayGameServerInfo> Display(const GameTables& tables) {
  constexpr int kTutorialBattle = 1;
  const auto* const tutorial =
      Find(tables.m_t_tutorial->tutorial_list, &Database::game::t_tutorial_item::tutorial_id, kTutorialBattle);
  auto info = std::make_shared<GameSlice::DisplayGameServerInfo>();
  info->uid = tables.uid;
  info->nick_name = tables.nick_name;
  info->tutorial_play = tutorial && tutorial->tutorial_clear;
  info->m_t_user_state = tables.m_t_user_state;
  info->m_t_character = tables.m_t_character;
  info->m_t_equip_List = tables.m_t_equip_preset_List;
  return info;
}

// What other players see.
std::shared_ptr<GameSlice::RedisCharacter> Profile(const GameTables& tables, DateTime now) {
  auto profile = std::make_shared<GameSlice::RedisCharacter>();
  profile->uid = tables.uid;
  profile->nick_name = tables.nick_name;
  profile->character_id = tables.m_t_character->character_id;
  profile->level = tables.m_t_character->level;
  profile->last_api_date = now;
  profile->battle_power = PowerOf(tables);
  const auto& presets = tables.m_t_equip_preset_List;
  // equip_group_uid serves as the position in the list of presets, so it must be within it.
  for (const auto& worn : presets[static_cast<std::size_t>(tables.m_t_character->equip_group_uid)]->item_list) {
    auto& item = Add(profile->equip_item, &GameSlice::RedisInventory::item_id, worn->item_id);
    item.count = worn->count;
    item.enchant_grade = worn->enchant_grade;
    for (const auto& gem : worn->gem_sockets) {
      Add(item.gem_list, &GameSlice::RedisInventoryGem::item_id, gem->equip_item_id);
    }
    for (const auto& skill : worn->skill_list) {
      Add(item.skill_list, &GameSlice::RedisInventorySkill::skill_id, skill->skill_id).level = skill->level;
    }
  }
  const auto party = std::make_shared<GameSlice::RedisCompanion>();
  for (const auto& companion : tables.m_t_companion_List) {
    auto& info = Add(party->info, &GameSlice::RedisCompanionBase::character_id, companion->character_id);
    info.level = companion->level;
    info.promotion_level = companion->promotion_level;
    info.evolution_grade = companion->evolution_grade;
    info.skill_info = companion->skill_list;
    info.battle_power = PowerOf(*companion);
  }
  profile->companion.Items()[0] = party;
  return profile;
}

}  // namespace

struct Account::State {
  explicit State(AccountSettings given) : settings(std::move(given)), data(settings.tables), random(SecureNumber()) {
    for (const Rule& rule : AllRules()) {
      // emplace keeps the first rule and reports false for a second one, which would otherwise be
      // dropped unnoticed.
      const bool isOnlyOne = rules.emplace(rule.operation, rule.run).second;
      if (!isOnlyOne) throw std::logic_error(fmt::format("{} has two rules: delete one.", rule.operation->name));
    }
    if (!settings.file.empty()) Open();
  }

  // A bare file name has no parent path, so it is made absolute first; the folder is then the
  // current one.
  Engine::Storage Folder() const {
    return {.contentFolder = {}, .dataFolder = std::filesystem::absolute(settings.file).parent_path()};
  }
  std::string FileName() const { return std::filesystem::path(settings.file).filename(); }

  void Open() {
    if (!LockFile()) {
      // exchange hands the name to the warning and empties the setting in one step. With no file
      // name, Save does nothing, so the other server's file stays untouched.
      warning = fmt::format("Another server uses the account in {}. This one has a new account, which isn't kept.",
                            std::exchange(settings.file, ""));
      return;
    }
    const auto packed = Folder().ReadData(FileName());
    if (!packed) return;
    try {
      Load(*packed);
    } catch (const std::exception& error) {
      // The file is moved away before a later Save can overwrite it; an older .damaged file is
      // replaced. Load may have added some characters before it failed, hence the clear.
      const std::string aside = settings.file + ".damaged";
      std::filesystem::rename(settings.file, aside);
      characters.clear();
      warning = fmt::format("The account in {} can't be read ({}). It begins anew, and the old file is now {}.",
                            settings.file, error.what(), aside);
    }
  }

  // Whether no other server has the file: each would undo what the other writes.
  bool LockFile() {
    std::filesystem::create_directories(Folder().dataFolder);
    // The e closes the file in programs that this process starts. They would otherwise inherit the
    // lock and hold it after this server has ended.
    lock.reset(std::fopen((settings.file + ".lock").c_str(), "we"));
    if (!lock) throw std::system_error(errno, std::generic_category(), settings.file);
    // LOCK_NB makes a taken lock fail at once instead of waiting. The lock lasts as long as the
    // file is open and goes with the process, so a leftover .lock file does no harm.
    return flock(fileno(lock.get()), LOCK_EX | LOCK_NB) == 0;
  }

  void Load(std::string_view packed) {
    std::vector<std::uint8_t> bytes = Bzip2::Decompress(ToBytes(packed), kLargestFile);
    RpcInternal::BasicStream stream(context, Rpc::Util::Encoding_1_0, bytes);
    std::vector<std::shared_ptr<GameTables>> all;
    // Reads what Save writes, in the same order and encoding. The check for null comes after
    // readPendingObjects, since the pointers may not be filled before.
    stream.Read(all);
    stream.readPendingObjects();
    for (const auto& tables : all) {
      if (!tables) throw DataError("a character is missing");
      ArrangeContainer(*tables);
      characters.push_back({tables, {}, 0});
    }
  }

  // Writes all characters anew each time. It may throw, and the callers then take back their
  // change, so that memory doesn't run ahead of the file.
  void Save() {
    if (settings.file.empty()) return;
    std::vector<std::shared_ptr<GameTables>> all;
    for (const Character& character : characters) all.push_back(std::const_pointer_cast<GameTables>(character.tables));
    RpcInternal::BasicStream stream(context, Rpc::Util::Encoding_1_0);
    stream.Write(all);
    stream.writePendingObjects();
    Folder().WriteData(FileName(), ToText(Bzip2::Compress(stream.Bytes())));
  }

  // The reference points into the vector, so it must not be kept once a character is added.
  Character& Find(const auto& isWanted, Code otherwise) {
    const auto found = std::ranges::find_if(characters, isWanted);
    if (found == characters.end()) throw Refusal{otherwise};
    return *found;
  }
  Character& SignedIn(std::int64_t token) {
    // Characters that aren't signed in have the token 0, so a request with 0 would find one of
    // them without this test.
    return Find([token](const Character& each) { return token != 0 && each.token == token; }, Code::GAME_LOGIN_RELOAD);
  }
  Character& WithUid(std::int64_t uid) {
    return Find([uid](const Character& each) { return each.tables->uid == uid; }, Code::FAILURE);
  }
  void CheckSession(const std::string& id) const {
    // Before the first login the session is empty, and an empty id would match it.
    if (session.empty() || id != session) throw Refusal{Code::SESSION_EMPTY};
  }
  List<std::shared_ptr<GameSlice::DisplayGameServerInfo>> AllCharacters() const {
    List<std::shared_ptr<GameSlice::DisplayGameServerInfo>> all;
    for (const Character& character : characters) all.Items().push_back(Display(*character.tables));
    return all;
  }

  void Answer(const PkvalLogin2::In& in, PkvalLogin2::Out& out) {
    // Only a development login can fail here, when the settings don't allow it. A success replaces
    // the session, so the former id is refused from then on.
    out.ret = !in.dev_login || settings.developmentLogin;
    if (!out.ret) return;
    session = fmt::format("{:016x}{:016x}", SecureNumber(), SecureNumber());
    out.session = session;
    out.aid = kAccountId;
  }

  void Answer(const ServerInfo::In& in, ServerInfo::Out& out) {
    CheckSession(in.session_id);
    out.now = settings.clock().Ticks();
    out.server_info_list = AllCharacters();
  }

  void Answer(const CreateCharacter::In& in, CreateCharacter::Out& out) {
    CheckSession(in.session_id);
    // The new tables stay out of characters until they are complete, so a refusal on the way
    // leaves the account as it was.
    const auto tables = CreateContainer<GameTables>();
    tables->aid = kAccountId;
    tables->nick_name = in.nick_name;
    if (in.nick_name.empty()) throw Refusal{Code::FAILURE};
    for (const Character& other : characters) {
      if (other.tables->nick_name == in.nick_name) throw Refusal{Code::GAME_NICK_NAME_ALREADY};
      if (other.tables->m_t_character->character_id == in.character_id) throw Refusal{Code::GAME_CHARACTER_ALREADY};
      tables->uid = std::max(tables->uid, other.tables->uid);
    }
    // One above the largest uid in use: after 1 and 3 comes 4.
    ++tables->uid;
    Player player(data, random, *tables, settings.clock());
    player.Begin(in.character_id, in.customize_data);
    // The hook runs before Settle, which then covers its changes too.
    if (settings.prepare) settings.prepare(player);
    player.Settle();
    // Save writes what is in characters, so the new one must be there first; it is removed again
    // if saving fails.
    characters.push_back({tables, {}, 0});
    try {
      Save();
    } catch (...) {
      characters.pop_back();
      throw;
    }
    out.server_info_list = AllCharacters();
  }

  void Answer(const LoginCharacter::In& in, LoginCharacter::Out& out) {
    CheckSession(in.session_id);
    Character& character = WithUid(in.uid);
    // This may replace character.tables, so it has to come before they are copied for the answer.
    Run(character, [](auto&&...) {}, nullptr, nullptr);  // what a new day brings
    for (Character& each : characters) each.token = 0;   // whoever had signed in before hears so
    // The shift drops one of 64 random bits, so that the signed token is never negative.
    character.token = static_cast<std::int64_t>(SecureNumber() >> 1);
    character.known = character.tables;
    // A copy, since the flags set next must not reach the stored tables. It holds everything, so
    // known can be the current tables.
    out.game_tables = CopyTables(*character.tables);
    SetDirtyFlag(*out.game_tables, InternalBase::eDirtyFlag::CHANGE);
    out.out_access_token = character.token;
    out.out_event_id_list = LoginRewards(Player(data, random, *out.game_tables, settings.clock()));
  }

  void Answer(const LogoutCharacter::In& in, LogoutCharacter::Out&) { SignedIn(in.access_token).token = 0; }

  void Answer(const CharacterInfo::In& in, CharacterInfo::Out& out) {
    SignedIn(in.access_token);
    const std::vector<Rival> rivals = AllRivals(data);
    // A rival's uid comes first; any other must belong to one of the account's own characters, or
    // the request is refused.
    const auto rival = std::ranges::find(rivals, in.uid, &Rival::uid);
    out.redis_character =
        Profile(rival == rivals.end() ? *WithUid(in.uid).tables : *StateOf(*rival, data), settings.clock());
  }

  // Everything else. Only the operations of who is signed in have a token; rooms have none.
  std::shared_ptr<const void> Answer(const ::Operation& operation, const void* in) {
    const std::shared_ptr<void> out = Services::EmptySuccess(operation);
    const auto* const token = Input<std::int64_t>(operation, in, "access_token");
    if (!token) return out;
    SetResults(operation, out.get(), std::shared_ptr<GameTables>());
    try {
      Character& character = SignedIn(*token);
      // If the client sends back 7 and 2 and the tables have 7 and 2, it has received everything,
      // and later differences start here. If an answer was lost, the counters differ, known stays,
      // and the missed changes go out again.
      if (IsUpToDate(operation, in, *character.tables)) character.known = character.tables;
      // Set before the rule runs, so that a refusal by the rule still brings the changes that the
      // client lacks.
      SetResults(operation, out.get(), ChangesBetween(*character.known, *character.tables));
      const auto rule = rules.find(&operation);
      if (rule == rules.end()) return out;
      Run(character, rule->second, in, out.get());
      // Run may have replaced the tables, so the difference is taken again. known stays behind
      // until the client's counters confirm the answer.
      SetResults(operation, out.get(), ChangesBetween(*character.known, *character.tables));
    } catch (const Refusal& refusal) {
      SetResults(operation, out.get(), refusal.code);
    }
    return out;
  }

  void Run(Character& character, const auto& rule, const void* in, void* out) {
    // The rule and Settle work on a copy. If either throws, the copy is dropped and the character
    // remains as it was.
    const auto tables = CopyTables(*character.tables);
    Player player(data, random, *tables, settings.clock());
    rule(player, in, out);
    player.Settle();
    // Compared before the counters move, so that they don't count as changes themselves.
    const auto changes = ChangedMembers(*ChangesBetween(*character.tables, *tables));
    if (changes.empty()) return;
    const bool hasMails = std::ranges::find(changes, "m_t_mail_box_List") != changes.end();
    if (hasMails) ++tables->mail_box_last_update_increment;
    // A change to mails alone raises only the mail counter, a change elsewhere only the other one,
    // and a change to both raises both.
    if (!hasMails || changes.size() > 1) ++tables->last_update_increment;
    // Save writes character.tables, so the new ones go in first. The old ones are still whole and
    // return if it fails.
    const Tables before = std::exchange(character.tables, tables);
    try {
      Save();
    } catch (...) {
      character.tables = before;
      throw;
    }
  }

  // Must stay before data, which is initialised from it; members are initialised in the order of
  // their declaration. The same goes for classes and context.
  AccountSettings settings;
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> lock{nullptr, std::fclose};
  const GameData data;
  // The key is the address of the operation's description, so a lookup needs that very object and
  // not a copy.
  std::unordered_map<const ::Operation*, std::function<void(Player&, const void*, void*)>> rules;
  const RpcInternal::ClassRegistry classes{ProtocolClasses()};
  RpcInternal::StreamContext context{classes};

  // Only the server's thread touches these once it serves.
  std::vector<Character> characters;
  std::string session;
  Random random;
  std::string warning;
};

std::function<DateTime()> ClockAhead(int days) {
  // Now is asked at each call, so the clock keeps running, shifted by whole days.
  return [ahead = TimeSpan(days * TimeSpan::kTicksPerDay)] { return DateTime::Now() + ahead; };
}

Account::Account(AccountSettings settings) : state_(std::make_unique<State>(std::move(settings))) {}
// Defined here because unique_ptr needs the complete State to delete it.
Account::~Account() = default;

const std::string& Account::Warning() const { return state_->warning; }

// The handlers keep a plain pointer to the state, so the account must outlive the server's use of
// them.
void Account::Serve(StandInServer& server) {
  // The argument only carries the type of the operation, and Op::In then picks the overload of
  // Answer. A refusal becomes a code in the results; other exceptions pass on to the server.
  const auto serve = [&]<class Op>(const Op&) {
    server.On<Op>([state = state_.get()](const typename Op::In& in) {
      auto out = StandInServer::Success<Op>();
      try {
        state->Answer(in, out);
      } catch (const Refusal& refusal) {
        SetResults(Op::info, &out, refusal.code);
      }
      return out;
    });
  };
  serve(PkvalLogin2());
  serve(ServerInfo());
  serve(CreateCharacter());
  serve(LoginCharacter());
  serve(LogoutCharacter());
  serve(CharacterInfo());
  server.OnOther(
      [state = state_.get()](const auto& operation, const void* in) { return state->Answer(operation, in); });
}
