/*
 * Keeps logins and characters in memory, answers what clients ask and saves what changes. A client
 * gets a session by its name, then creates or chooses a character and gets a token, by which its
 * later operations are known. Such an operation goes to its rule, which works in Run on a copy of
 * the tables; the copy takes the place of the old tables and is saved, or is dropped if that
 * fails. The answer carries the differences from what the client is known to have. Rules and rooms
 * reach other players through the People functions of State.
 */
#include "server/Accounts.h"

#include "protocol/Accounts.h"
#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/GameServer.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/Profiles.h"
#include "protocol/Skills.h"
#include "server/AccountFiles.h"
#include "server/Delta.h"
#include "server/Rivals.h"
#include "server/Rooms.h"
#include "server/Rules.h"
#include "server/StandInServer.h"

#include <deque>
#include <nlohmann/json.hpp>

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using Database::game::GameTables;
using Tables = std::shared_ptr<const GameTables>;

namespace {

// The id is the aid in the tables of the login's characters. The session is empty until somebody
// signs in, and each new sign-in replaces it, so that an older session is refused.
struct Login {
  std::string name;
  int id;
  std::string session = {};  // of the last sign-in
};

// "known" is null until LoginCharacter sets it along with the token. Whoever dereferences it must
// have found the character by SignedIn.
struct Character {
  Tables tables;           // never changes: an operation makes a new one
  Tables known = {};       // what the client surely has of it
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
  // T must be the type that the member really has: the value is reached by its offset alone, and
  // nothing compares the types.
  const Member* const member = FindMember(operation.in.type, name);
  return member ? reinterpret_cast<const T*>(static_cast<const char*>(in) + member->offset) : nullptr;
}

// Sets all results of that type.
template <class T>
void SetResults(const ::Operation& operation, void* out, const T& value) {
  // There is one type description for each type, so comparing addresses is enough. An operation
  // without a result of type T is left as it is.
  for (const Member& member : operation.out.type.members) {
    if (member.type == &TypeFor<T>::type) *reinterpret_cast<T*>(member.In(out)) = value;
  }
}

// Whether the client has all changes, by the counters that it sends back. Nothing here counts in the third one.
bool IsUpToDate(const ::Operation& operation, const void* in, const GameTables& tables) {
  // An operation that lacks one of the counters counts as not up to date. The client is then sent
  // some changes twice rather than missing one.
  const auto* const changes = Input<int>(operation, in, "lui");
  const auto* const mails = Input<int>(operation, in, "mb_lui");
  return changes && mails && *changes == tables.last_update_increment &&
         *mails == tables.mail_box_last_update_increment;
}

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
  // The index isn't checked here. For characters from files, AccountFiles has made sure that it is
  // within the list.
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

struct Accounts::State final : People {
  explicit State(AccountSettings given)
      : settings(std::move(given)), files(settings.folder), data(settings.tables), random(SecureNumber()) {
    for (const Rule& rule : AllRules()) {
      // The rules are found by the address of their operation. A second one for the same operation
      // would be dropped silently by emplace, so it stops the start instead.
      const bool isOnlyOne = rules.emplace(rule.operation, rule.run).second;
      if (!isOnlyOne) throw std::logic_error(fmt::format("{} has two rules: delete one.", rule.operation->name));
    }
    for (const auto& [name, owned] : files.ReadAll()) {
      // The file holds nothing but characters, and the login's id is taken from the first of them.
      // Without any there is no id, and the name gets a new one when it signs in.
      if (owned.empty()) continue;
      logins.push_back({name, owned[0]->aid});
      for (const Tables& tables : owned) characters.push_back({tables});
    }
  }

  // Throws instead of returning null: the callers' callers turn the Refusal into the result code
  // of the answer.
  Character& Find(const auto& isWanted, Code otherwise) {
    const auto found = std::ranges::find_if(characters, isWanted);
    if (found == characters.end()) throw Refusal{otherwise};
    return *found;
  }
  // Characters that aren't signed in have token 0, so a client that sends 0 must not match them.
  Character& SignedIn(std::int64_t token) {
    return Find([token](const Character& each) { return token != 0 && each.token == token; }, Code::GAME_LOGIN_RELOAD);
  }
  Login& WithSession(const std::string& id) {
    const auto found = std::ranges::find(logins, id, &Login::session);
    if (id.empty() || found == logins.end()) throw Refusal{Code::SESSION_EMPTY};
    return *found;
  }
  // The view refers to the characters themselves, so that LoginCharacter can sign them out through
  // it. The id is copied, and the login needn't outlive the view.
  auto CharactersOf(const Login& login) {
    return characters |
           std::views::filter([id = login.id](const Character& character) { return character.tables->aid == id; });
  }
  List<std::shared_ptr<GameSlice::DisplayGameServerInfo>> Listed(const Login& login) {
    List<std::shared_ptr<GameSlice::DisplayGameServerInfo>> all;
    for (const Character& character : CharactersOf(login)) all.Items().push_back(Display(*character.tables));
    return all;
  }

  // Writes all characters of the account, since they share a file, and takes them from the list: a
  // change must be in there before this is called. The login with that id must exist.
  void Save(int id) {
    AccountFiles::Characters owned;
    for (const Character& character : characters) {
      if (character.tables->aid == id) owned.push_back(character.tables);
    }
    files.Write(std::ranges::find(logins, id, &Login::id)->name, owned);
  }

  // The account of that name. One that is older than names belongs to the first who comes.
  Login& LoginOf(const std::string& name) {
    if (const auto known = std::ranges::find(logins, name, &Login::name); known != logins.end()) return *known;
    if (const auto first = std::ranges::find(logins, "", &Login::name); first != logins.end()) {
      files.Rename("", name);
      first->name = name;
      return *first;
    }
    // One more than the highest id: with 1 and 4 it is 5, and the first login of all gets 1.
    int last = 0;
    for (const Login& login : logins) last = std::max(last, login.id);
    return logins.emplace_back(Login{name, last + 1});
  }

  void Answer(const PkvalLogin2::In& in, PkvalLogin2::Out& out) {
    // With false for exceptions, malformed text gives a value that is no object, and thus a
    // refused login instead of a throw.
    const auto document = nlohmann::json::parse(in.authJson, nullptr, false);
    const auto name = document.is_object() ? document.find("username") : document.end();
    const bool hasName = name != document.end() && name->is_string() && *name != "";
    out.ret = hasName && (!in.dev_login || settings.developmentLogin);
    if (!out.ret) return;
    Login& login = LoginOf(*name);
    // Two numbers of 16 hexadecimal digits each make a session of 32.
    login.session = fmt::format("{:016x}{:016x}", SecureNumber(), SecureNumber());
    out.session = login.session;
    out.aid = login.id;
  }

  void Answer(const ServerInfo::In& in, ServerInfo::Out& out) {
    out.server_info_list = Listed(WithSession(in.session_id));
    out.now = settings.clock().Ticks();
  }

  void Answer(const CreateCharacter::In& in, CreateCharacter::Out& out) {
    const Login& login = WithSession(in.session_id);
    const auto tables = CreateContainer<GameTables>();
    tables->aid = login.id;
    tables->nick_name = in.nick_name;
    if (in.nick_name.empty()) throw Refusal{Code::FAILURE};
    // Nicknames are unique among all accounts, while the same character_id is refused only within
    // one account, below. The loop also finds the highest uid: after 7, the new character gets 8.
    for (const Character& other : characters) {
      if (other.tables->nick_name == in.nick_name) throw Refusal{Code::GAME_NICK_NAME_ALREADY};
      tables->uid = std::max(tables->uid, other.tables->uid);
    }
    for (const Character& other : CharactersOf(login)) {
      if (other.tables->m_t_character->character_id == in.character_id) throw Refusal{Code::GAME_CHARACTER_ALREADY};
    }
    ++tables->uid;
    Player player(data, random, *tables, settings.clock(), this);
    player.Begin(in.character_id, in.customize_data);
    if (settings.prepare) settings.prepare(player);
    // Settle comes last, so that it also covers what Begin and prepare have done to the tables.
    player.Settle();
    // Save collects the characters from this list, so the new one must be in it before. If writing
    // fails, it is taken out again, and the client can't see a character that isn't kept.
    characters.push_back({tables});
    try {
      Save(login.id);
    } catch (...) {
      characters.pop_back();
      throw;
    }
    out.server_info_list = Listed(login);
  }

  void Answer(const LoginCharacter::In& in, LoginCharacter::Out& out) {
    const Login& login = WithSession(in.session_id);
    // The uid alone isn't enough: the character must also belong to the account of this session.
    Character& character =
        Find([&](const Character& each) { return each.tables->uid == in.uid && each.tables->aid == login.id; },
             Code::FAILURE);
    const auto leaveTrial = [](Player& player, auto&&...) { player.tables.m_t_arena_challenge->game_aoid.clear(); };
    Run(character, leaveTrial, nullptr, nullptr);  // brings a new day's news too
    // Whoever had signed in before hears so.
    for (Character& each : CharactersOf(login)) SignOut(each, true);
    // Set after the loop above, which would clear it again. The shift leaves 63 bits, so that the
    // signed token isn't negative.
    character.token = static_cast<std::int64_t>(SecureNumber() >> 1);
    // The client gets the complete tables with this answer, so later differences start from here.
    character.known = character.tables;
    if (rooms) rooms->Admit(in.uid, fmt::format("{:016x}{:016x}", SecureNumber(), SecureNumber()));
    // A copy, because the flags and the Player below change it, while the kept tables must stay as
    // they are.
    out.game_tables = CopyTables(*character.tables);
    SetDirtyFlag(*out.game_tables, InternalBase::eDirtyFlag::CHANGE);
    out.out_access_token = character.token;
    out.out_event_id_list = LoginRewards(Player(data, random, *out.game_tables, settings.clock()));
  }

  void Answer(const LogoutCharacter::In& in, LogoutCharacter::Out&) { SignOut(SignedIn(in.access_token), false); }

  void SignOut(Character& character, bool isForAnother) {
    // The exchange makes a second call harmless: the rooms hear of it once, and not at all for a
    // character that wasn't signed in.
    if (std::exchange(character.token, 0) != 0 && rooms) rooms->Dismiss(character.tables->uid, isForAnother);
  }

  void Answer(const CharacterInfo::In& in, CharacterInfo::Out& out) {
    // Called for its refusal alone: who asks must be signed in, but may ask about others, rivals
    // included.
    SignedIn(in.access_token);
    const Tables tables = StateOf(in.uid);
    if (!tables) throw Refusal{Code::FAILURE};
    out.redis_character = Profile(*tables, settings.clock());
  }

  // Everything else. Only the operations of who is signed in have a token.
  std::shared_ptr<const void> Answer(const ::Operation& operation, const void* in) {
    const std::shared_ptr<void> out = Services::EmptySuccess(operation);
    const auto* const token = Input<std::int64_t>(operation, in, "access_token");
    if (!token) return out;
    SetResults(operation, out.get(), std::shared_ptr<GameTables>());
    try {
      Character& character = SignedIn(*token);
      // The client's counters tell of the state before this operation, so they are compared before
      // the rule changes it.
      if (IsUpToDate(operation, in, *character.tables)) character.known = character.tables;
      // Set already before the rule runs: if it refuses, the answer still brings what the client
      // lacks, and the catch below changes only the code. After Run the differences are taken once
      // more, with the rule's own changes.
      SetResults(operation, out.get(), ChangesBetween(*character.known, *character.tables));
      const auto rule = rules.find(&operation);
      if (rule == rules.end()) return out;
      Run(character, rule->second, in, out.get());
      SetResults(operation, out.get(), ChangesBetween(*character.known, *character.tables));
    } catch (const Refusal& refusal) {
      SetResults(operation, out.get(), refusal.code);
    }
    return out;
  }

  // The rule works on a copy, so it may throw halfway and the character stays as it was. If
  // nothing has changed at the end, nothing is counted or written.
  void Run(Character& character, const auto& rule, const void* in, void* out) {
    const auto tables = CopyTables(*character.tables);
    Player player(data, random, *tables, settings.clock(), this);
    rule(player, in, out);
    player.Settle();
    const auto delta = ChangesBetween(*character.tables, *tables);
    const auto changes = ChangedMembers(*delta);
    // Clients' screens aren't told of these two.
    const bool hasOthers = delta->m_t_companion_battle || !delta->m_t_dictionary_dailydunjeon_List.empty();
    if (changes.empty() && !hasOthers) return;
    // The mailbox has a counter of its own. If only mails have changed, only that one goes up;
    // mails together with anything else raise both; without mails only the general one goes up.
    // IsUpToDate compares both.
    const bool hasMails = std::ranges::find(changes, "m_t_mail_box_List") != changes.end();
    if (hasMails) ++tables->mail_box_last_update_increment;
    if (!hasMails || changes.size() > 1 || hasOthers) ++tables->last_update_increment;
    // The new tables are put in before Save, which reads them from the character. The old ones
    // come back if writing fails, so that memory and file agree.
    const Tables before = std::exchange(character.tables, tables);
    try {
      Save(tables->aid);
    } catch (...) {
      character.tables = before;
      throw;
    }
  }

  // ---- For rules and rooms

  Tables StateOf(std::int64_t uid) const override {
    // Looks among the characters first, signed in or not, then among the rivals; null if the uid
    // is neither.
    const auto found = std::ranges::find(characters, uid, [](const Character& each) { return each.tables->uid; });
    if (found != characters.end()) return found->tables;
    const auto rival = std::ranges::find(rivals, uid, &Rival::uid);
    if (rival == rivals.end()) return nullptr;
    // A rival's tables are made when first asked for and kept, so that later calls get the same
    // ones. This is why the map is mutable.
    Tables& state = rivalStates[uid];
    if (!state) state = ::StateOf(*rival, data);
    return state;
  }

  bool Change(std::int64_t uid, const std::function<void(Player&)>& change) override {
    // Only characters of the accounts can be changed; for a rival this returns false. The change
    // goes through Run, so it is counted and saved like that of a rule.
    const auto found = std::ranges::find(characters, uid, [](const Character& each) { return each.tables->uid; });
    if (found == characters.end()) return false;
    Run(*found, [&](Player& player, const void*, void*) { change(player); }, nullptr, nullptr);
    return true;
  }

  std::vector<std::int64_t> Present() const override {
    std::vector<std::int64_t> all;
    for (const Character& character : characters) {
      if (character.token != 0) all.push_back(character.tables->uid);
    }
    if (!settings.hasRivals) return all;
    // The first rival isn't listed as present, though StateOf finds it.
    for (const Rival& rival : rivals | std::views::drop(1)) all.push_back(rival.uid);
    return all;
  }

  std::string AddressOf(std::int64_t uid, const std::string& room) const override {
    if (!rooms) throw Refusal{Code::FAILURE};
    return rooms->AddressOf(uid, room);
  }
  // This and Battles need the rooms, which Serve makes; AddressOf refuses without them.
  ChatRooms& Chats() override { return rooms->chats; }
  BattleRooms& Battles() override { return rooms->battles; }

  // The order of these members counts: files and data are made from settings, and rivals from
  // data. The rooms refer to this object and come after the characters, so that they are destroyed
  // before them.
  AccountSettings settings;
  AccountFiles files;
  const GameData data;
  const std::vector<Rival> rivals = AllRivals(data);
  std::unordered_map<const ::Operation*, std::function<void(Player&, const void*, void*)>> rules;

  // Only the server's thread touches these once it serves.
  std::deque<Login> logins;
  // A deque, because functions hand out references to its elements, and adding or removing at the
  // end doesn't move the others.
  std::deque<Character> characters;
  mutable std::unordered_map<std::int64_t, Tables> rivalStates;
  std::unique_ptr<Rooms> rooms;
  Random random;
};

std::function<DateTime()> ClockAhead(int days) {
  // The days are added to the present time at each call, so the clock goes on running.
  return [ahead = TimeSpan(days * TimeSpan::kTicksPerDay)] { return DateTime::Now() + ahead; };
}

Accounts::Accounts(AccountSettings settings) : state_(std::make_unique<State>(std::move(settings))) {}
Accounts::~Accounts() = default;

const std::string& Accounts::Warning() const { return state_->files.Warning(); }

void Accounts::CutOff(StandInServer& server, std::string nickname, int seconds) {
  // The characters belong to the server's thread, so the search is handed to it. The task has its
  // own copy of the nickname. Serve must have made the rooms before.
  server.Do([state = state_.get(), nickname = std::move(nickname), seconds] {
    for (const Character& character : state->characters) {
      if (character.token != 0 && character.tables->nick_name == nickname)
        state->rooms->battles.CutOff(character.tables->uid, TimeSpan::Seconds(seconds));
    }
  });
}

void Accounts::Serve(StandInServer& server) {
  if (!state_->rooms) {
    state_->rooms = std::make_unique<Rooms>(server, *state_, state_->data, state_->settings.clock);
    server.SetRooms(*state_->rooms);
  }
  // Registers one operation: the type of its input chooses the Answer, and a Refusal becomes the
  // code in the result. Other exceptions aren't caught here.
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
