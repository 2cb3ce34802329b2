/*
 * Keeps the player in the public and guild chat rooms while a character is signed in, and turns
 * what is said there into lines for the screens. Update compares the login token with the last one
 * it saw and leaves, joins or checks the rooms to match. Pushes bound by BindPublic and BindGuild
 * become ChatMessage values, get their time in OnChannelChat and end in File, which stores and
 * announces them. What the player says runs as a task owned by setting_: it finds the room, asks
 * the server and files the player's own line from the answer. The channels exist only between
 * OnAppStart and OnAppEnd.
 */
#include "multiplayer/ChatManager.h"

#include "base/JsonValues.h"
#include "core/DataManager.h"
#include "core/LogManager.h"
#include "core/util/StringUtil.h"
#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "network/requests/GuildRequests.h"
#include "protocol/BattleRoom.h"
#include "protocol/Characters.h"
#include "protocol/Chat.h"
#include "protocol/Notices.h"
#include "protocol/PlayerState.h"
#include "protocol/Social.h"
#include "rpc/transport/Connection.h"
#include "tables/CharacterTable.h"
#include "tables/Messages.h"

#include <nlohmann/json.hpp>

using namespace ChannelSlice;
using namespace SystemNotify;
using Code = GameSlice::eErrorCode;
using System::Linq::EnumExtensions;
using System::Linq::MessageExtentions;

ComponentParts ChatManagerSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(ChatManagerSetting, ChattingMaintainCount, CheckPingTime);
  return {fields, {}};
}

// Why a line wasn't taken.
static std::string Explain(const ChatAnswer& answer) {
  constexpr int kNotReached = 11000176;
  // The seconds go into the text of the result, so that a message about a lock can name the wait.
  // Without a result there is no code to look up, and the general message stands in.
  return answer.result ? StringUtil::Format(EnumExtensions::GetErrorMessage(*answer.result), answer.seconds)
                       : MessageExtentions::SystemMessage(kNotReached, "");
}

// ---- The rooms

void ChatManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  public_ = std::make_unique<ChatChannel>(kPublicChannel, *this, [this](Servant& pushes) { BindPublic(pushes); });
  guild_ = std::make_unique<ChatChannel>(kGuildChannel, *this, [this](Servant& pushes) { BindGuild(pushes); });
  // Without a network manager the two channels exist but stay idle, since Update returns early for
  // the same reason.
  if (!Global::NetworkManager()) return;
  Global::LogManager()->Setting()->OnDrawExtraMenuGUI.Add(
      {setting_, [this](LogMenu& menu) { menu.push_back({"Close Game\nConnection", [this] { Cut(); }}); }});
  auto& guild = Requests<GuildRequests>();
  // The guild requests reach the guild's room through these two callbacks, when membership begins
  // or ends outside of a login.
  guild.JoinGuildChannel = {setting_, [this] { guild_->Join(); }};
  guild.FinalizeGuildChannelSession = {setting_, [this] { FinalizeGuildChannelSession(); }};
}

// The tasks have to stop first: Send keeps a reference to its channel across each wait, which
// would dangle once the channels are gone. Afterwards public_ is null, which Update tests for.
void ChatManager::OnAppEnd() {
  StopTasks(setting_);
  public_.reset();
  guild_.reset();
}

// The player data may be missing before a login, and a guild_uid of 0 counts as no guild.
static bool HasGuild() {
  const auto& player = Global::DataManager()->GameDataTable();
  return player && player->m_t_guild && player->m_t_guild->guild_uid > 0;
}

void ChatManager::Update() {
  const auto* const network = Global::NetworkManager();
  if (!network || !public_) return;
  // The token stands for the login, and 0 for nobody. Losing HasLoginCharacter therefore looks the
  // same as signing out.
  const std::int64_t session = network->HasLoginCharacter ? network->Access_token() : 0;
  // The exchange stores the new token while comparing the old one, so this block runs once per
  // change. From 0 to 55 there is nothing to leave and the rooms are joined; from 55 to 77 the old
  // rooms and their lines go before the new joins begin; from 55 to 0 the rooms are only left.
  if (std::exchange(session_, session) != session) {
    FinalizeGuildChannelSession();
    FinalizePublicChannelSession();
    // Going to 0 keeps the flag, and a new token clears it. It has to happen before the return
    // below, which reads it.
    isShutOut_ = isShutOut_ && session == 0;  // until the next login
    if (session != 0) public_->Join();
    if (session != 0 && HasGuild()) guild_->Join();
  }
  // After SignOut the token may still be there. Without this return, Check would go on keeping
  // rooms that the server has shut the player out of.
  if (session == 0 || isShutOut_) return;
  public_->Check(Time().unscaledDelta);
  // HasGuild is asked again in each frame, so the guild's room is no longer kept once the player
  // data shows no guild.
  if (HasGuild()) guild_->Check(Time().unscaledDelta);
}

void ChatManager::Cut() {
  const auto session = Global::NetworkManager()->NetworkGameSessionProxy();
  const Rpc::ObjectPrx room = session ? session->GameChannelRoomPrx() : Rpc::ObjectPrx();
  // A room's proxy may have no connection yet, hence the second test. The guild's room isn't
  // touched, and the public one is joined again by later checks.
  if (const auto connection = room ? room.rpc_getCachedConnection() : nullptr) connection->close(true);
  FinalizePublicChannelSession();
}

bool ChatManager::Leave(ChatChannel& channel) {
  // Returning here also skips the clearing, so leaving a room that was never joined raises no
  // refresh event.
  if (!channel.Leave()) return false;
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, ToTranslation(channel.kind.type) + ": the room was left.");
  if (&channel == guild_.get()) return Clear(eChannelType::Guild), true;
  using enum eChannelType;
  // Whispers, system lines and invitations arrive through the public room, so they go with it, and
  // the battle's lines go too. Guild lines have a room of their own and stay.
  for (const eChannelType type : {Public, Whisper, Game, System, Invite}) Clear(type);
  return true;
}

void ChatManager::Clear(eChannelType type) {
  lines_[static_cast<std::size_t>(type)].clear();
  // Whispers are stored by conversation, and File puts none into lines_. Clearing that kind has to
  // empty the map instead.
  if (type == eChannelType::Whisper) whispers_.clear();
  OnRefreshEvent(0);
}

void ChatManager::SignOut(Code reason) {
  // The flag is set before the message opens, so that Update stops checking the rooms while the
  // player is still reading.
  isShutOut_ = true;
  Global::Screens().ShowMessage(EnumExtensions::GetErrorMessage(reason),
                                [] { Global::NetworkManager()->GotoLoginPage(); });
}

// ---- What the rooms tell

// What the notice says to a key that it lacks stays as it is.
template <class Notice>
static std::optional<Notice> ReadNotice(const std::string& body) {
  // Broken JSON or a value of the wrong type ends in an empty result, so one bad notice is dropped
  // without disturbing the push handler.
  try {
    const Json json = ParseJson(body);
    Notice notice;
    // The loop goes by the members of the notice and not by the keys of the JSON, so keys that the
    // type doesn't know are ignored.
    for (const Member& member : TypeFor<Notice>::type.members) {
      if (const auto value = json.find(member.name); value != json.end()) {
        FromJson(*member.type, member.In(&notice), *value);
      }
    }
    return notice;
  } catch (const std::exception&) {
    return std::nullopt;
  }
}

static ChatMessage LineOf(const muliplaygameInvite& invitation) {
  ChatMessage line;
  line.eChannelType = eChannelType::Invite;
  line.player_uid = invitation.from_uid;
  // The name comes from another player, so it is cut and made a single line as in other pushes.
  line.player_name = AsName(invitation.from_name);
  line.player_Level = invitation.character_level;
  line.class_type = invitation.class_type;
  line.guild_position = GameSlice::GuildPositionType::General;
  line.message = "Invite";
  line.multi_type = invitation.contentsType;
  line.room_index = invitation.room_index;
  line.contents_index = invitation.contents_index;
  return line;
}

static std::optional<ChatMessage> LineOf(const notifyContentsState& state) {
  using enum eMultiPlayType;
  constexpr int kIsOpen = 11000337, kIsClosed = 11000338, kDen = 110093, kDuel = 120054;
  const bool isDen =
      state.contentsType == MultiPlayType_Quick_MonsterDen || state.contentsType == MultiPlayType_Room_MonsterDen;
  // News of other contents makes no line. Both kinds of den share one name in the text below.
  if (!isDen && state.contentsType != MultiPlayType_Arena_DualMatch) return std::nullopt;
  ChatMessage line;
  line.eChannelType = eChannelType::System;
  line.message = StringUtil::Format(MessageExtentions::SystemMessage(state.openFlag ? kIsOpen : kIsClosed, "{0}"),
                                    MessageExtentions::UITextMessage(isDen ? kDen : kDuel));
  line.multi_type = state.contentsType;
  return line;
}

void ChatManager::BindPublic(Servant& pushes) {
  using namespace PublicCallback;
  pushes.OnHeartbeat([this] { public_->Heard(); });
  pushes.On<P>([this](const auto& in) {
    // The push brings the server's time. Now() gives the receiveTime of lines, so this keeps them
    // on the server's clock.
    Global::NetworkManager()->SetNow(in.now);
    public_->Heard();
  });
  pushes.On<C>([this](const auto& in) {
    if (!in.msg.empty()) OnChannelChat(LineOf(in, eChannelType::Public));
  });
  pushes.On<OnWhisper>([this](const auto& in) { OnChannelChat(LineOf(in, eChannelType::Whisper)); });
  pushes.On<PublicCallback::OnChatRemoveAll>([this](const auto& in) { OnChatRemoveAll(in.uid); });
  pushes.On<OnSystem>([this](const auto& in) {
    ChatMessage line;
    line.eChannelType = eChannelType::System;
    line.message = in.msg;
    OnChannelChat(std::move(line));
  });
  // The type decides how the body is read. Other types, and bodies that can't be read, leave no
  // line.
  pushes.On<OnSystemNotify>([this](const auto& in) {
    if (in.type == eNotifyType::eNotifyType_invite) {
      if (const auto notice = ReadNotice<muliplaygameInvite>(in.body)) OnChannelChat(LineOf(*notice));
    } else if (in.type == eNotifyType::eNotifyType_contents) {
      const auto notice = ReadNotice<notifyContentsState>(in.body);
      if (const auto line = notice ? LineOf(*notice) : std::nullopt) OnChannelChat(*line);
    }
  });
  pushes.On<OnClosed>([this](const auto& in) {
    if (in.duplicated) {
      // With this flag gone, the next Update sees a token of 0, leaves the guild's room as well
      // and joins nothing.
      Global::NetworkManager()->HasLoginCharacter = false;  // the server has ended this login for the other one
      SignOut(Code::LOGIN_DUPLICATED);
    }
    // This runs for an ordinary close too. The login is still valid then, so the next checks can
    // bring the room back.
    FinalizePublicChannelSession();
  });
  pushes.On<OnKickOut>([this](const auto&) { SignOut(Code::KICKOUT); });
  pushes.On<ClientReloadExcelRequest>([this](const auto&) { SignOut(Code::RELOAD_EXCEL_TABLE_NOTIFY); });
  // The two pushes are different types with the same fields, so one generic lambda serves both.
  const auto refreshGuild = [](const auto& in) {
    Requests<GuildRequests>().OnRefreshGuildInfo(in.target_uid, in.msgType, in.guild_uid, in.msg);
  };
  pushes.On<OnApprovalGuild>(refreshGuild);
  pushes.On<OnRefreshGuild>(refreshGuild);
  pushes.On<PublicCallback::OnBundlePatch>([this](const auto&) { OnBundlePatch(); });
}

void ChatManager::BindGuild(Servant& pushes) {
  using namespace GuildCallback;
  pushes.OnHeartbeat([this] { guild_->Heard(); });
  // Only a sign of life here; the clock is set by the public room.
  pushes.On<P>([this](const auto&) { guild_->Heard(); });
  pushes.On<OnChat>([this](const auto& in) {
    if (!in.msg.empty()) OnChannelChat(LineOf(in, eChannelType::Guild));
  });
  pushes.On<OnClosed>([this](const auto&) { FinalizeGuildChannelSession(); });
}

// ---- Lines

Conversation ChatManager::AddWhisperChatMessage(std::int64_t playeruid, const std::string& playername, int playerLevel,
                                                GameSlice::eCharacterClassType type) {
  // Looking up a new player creates an empty pointer, which tells a new conversation from an old
  // one. An old one is returned as it is, and the name, level and class passed in are ignored.
  Conversation& conversation = whispers_[playeruid];
  if (conversation) return conversation;
  conversation = std::make_shared<WhisperMessage>();
  conversation->player_uid = playeruid;
  conversation->player_name = playername;
  conversation->player_Level = playerLevel;
  conversation->class_type = type;
  conversation->receiveTime = Global::NetworkManager()->Now();
  // A conversation begins as read, because the player may have opened it himself. OnChannelChat
  // marks it unread when a line comes in.
  conversation->_isRead = true;
  return conversation;
}

// A conversation that isn't kept keeps no lines.
void ChatManager::File(ChatLine line, std::int64_t conversation) {
  constexpr std::size_t kSpare = 100;  // so that lists don't change with each line
  const auto keep = [&](std::vector<ChatLine>& lines) {
    // With a count of 2000, a list grows to 2100 lines. The next line cuts it to the newest 2000
    // and is then added as number 2001, so trimming happens once in 100 lines.
    if (lines.size() >= static_cast<std::size_t>(setting_->ChattingMaintainCount) + kSpare) {
      lines.erase(lines.begin(), lines.end() - setting_->ChattingMaintainCount);
      OnRefreshEvent(0);  // before the new line is there: panels add it by the event that follows
    }
    lines.push_back(line);
  };
  if (line->eChannelType != eChannelType::Whisper) {
    keep(lines_[static_cast<std::size_t>(line->eChannelType)]);
  } else if (const auto found = whispers_.find(conversation); found != whispers_.end()) {
    keep(found->second->_chatMessages);
  }
  // The line is already stored here, so a listener that throws costs neither the line nor the work
  // of the caller. The event is raised even for a whisper that has no conversation.
  try {
    OnChannelChatEvent(line);
  } catch (const std::exception& error) {
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, error.what());
  }
}

void ChatManager::OnChannelChat(ChatMessage chatMessage) {
  chatMessage.receiveTime = Global::NetworkManager()->Now();
  // The time has to be set before this, since the line is constant once it is shared.
  const auto line = std::make_shared<const ChatMessage>(std::move(chatMessage));
  if (line->eChannelType == eChannelType::Whisper) {
    const Conversation conversation =
        AddWhisperChatMessage(line->player_uid, line->player_name, line->player_Level, line->class_type);
    // An existing conversation came back unchanged, so the sender's present name, level and class
    // are copied in. This and the unread mark come before File, so that listeners to its event
    // find them up to date.
    conversation->player_name = line->player_name;
    conversation->player_Level = line->player_Level;
    conversation->class_type = line->class_type;
    conversation->_isRead = false;
    conversation->isOnLine = true;
  }
  File(line, line->player_uid);
  // Only system lines from the server open the widget. AddSystemErrorMessage goes straight to File
  // and doesn't.
  if (line->eChannelType == eChannelType::System) Global::Screens().Open("Widgets/SystemNotifyMessageWidget", line);
}

// Takes the player's lines out of the shared lists and drops the whole conversation with him. The
// event carries his uid, so a panel can tell this from a general refresh.
void ChatManager::OnChatRemoveAll(std::int64_t uid) {
  for (auto& lines : lines_) std::erase_if(lines, [uid](const ChatLine& line) { return line->player_uid == uid; });
  whispers_.erase(uid);
  OnRefreshEvent(uid);
}

// Needs the player data and its character, which are used here without a test; callers ask
// HasCharacter first.
ChatMessage ChatManager::OwnLine(const std::string& msg, eChannelType type) const {
  const auto& player = *Global::DataManager()->GameDataTable();
  const auto character = TBL::CharacterTable::Character::Find(player.m_t_character->character_id);
  ChatMessage line;
  line.eChannelType = type;
  line.player_uid = player.uid;
  line.player_name = player.nick_name;
  line.player_Level = player.m_t_character->level;
  // A character that the table lacks keeps the default class.
  if (character) line.class_type = static_cast<GameSlice::eCharacterClassType>(character->class_type);
  line.message = msg;
  line.receiveTime = Global::NetworkManager()->Now();
  return line;
}

static bool HasCharacter() {
  const auto& player = Global::DataManager()->GameDataTable();
  return player && player->m_t_character;
}

void ChatManager::AddSelfChatMessage(const std::string& msg, eChannelType type, std::int64_t targetUId) {
  if (!HasCharacter()) return;
  // The server has taken a whisper to this player, so he is there. The mark is set before File
  // tells the listeners.
  if (const auto found = whispers_.find(targetUId); found != whispers_.end()) found->second->isOnLine = true;
  File(std::make_shared<const ChatMessage>(OwnLine(msg, type)), targetUId);
}

void ChatManager::AddSystemErrorMessage(const std::string& msg) {
  if (!HasCharacter()) return;
  const std::string red = fmt::format("<color=#ff0000ff>{}</color>", msg);
  File(std::make_shared<const ChatMessage>(OwnLine(red, eChannelType::System)), 0);
}

// ---- What the player says

void ChatManager::SendChattingMassage(const std::string& msg, eChannelType type) {
  // The task gets its own copy of the text, since the caller's string may be gone by the time the
  // room is joined. Kinds without a branch here are ignored.
  if (type == eChannelType::Public || type == eChannelType::Guild) StartTask(setting_, Send(msg, type));
  if (type == eChannelType::Game) StartTask(setting_, SendToParty(msg));
}

// Other results than these two aren't told.
Task ChatManager::Send(std::string msg, eChannelType type) {
  ChatChannel& channel = type == eChannelType::Guild ? *guild_ : *public_;
  co_await channel.Join();
  // Join doesn't say whether it worked, so the room is asked for afterwards, and without one the
  // text is dropped.
  const Rpc::ObjectPrx room = channel.Room();
  if (!room) co_return;
  const auto answer = std::make_shared<ChatAnswer>();
  co_await channel.kind.say(room, Global::Screens().CurrentPageResourcePath(), msg, answer);
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, fmt::format("{}: {} bytes sent.", ToTranslation(type), msg.size()));
  // The player's words appear only once the server has accepted them.
  if (answer->result == Code::SUCCESS) AddSelfChatMessage(msg, type);
  // Under a lock, the explanation with the remaining seconds is filed where the words would have
  // stood.
  if (answer->result == Code::CHAT_LOCK_CD) AddSelfChatMessage(Explain(*answer), type);
}

// Nobody hears of a room that is gone.
Task ChatManager::SendToParty(std::string msg) {
  const auto session = Global::NetworkManager()->NetworkGameSessionProxy();
  const Rpc::ObjectPrx room = session ? session->GameChannelRoomPrx() : Rpc::ObjectPrx();
  if (!room) co_return;
  const auto answer = std::make_shared<ChatAnswer>();
  // This room belongs to the game session and isn't joined here. A failed call leaves the result
  // empty, and nothing is filed.
  co_await Rpc::Call<GameChannelRoom::C>(room, {msg}, ToLine(answer), {});
  if (!answer->result) co_return;
  // Unlike in Send, any refusal is shown in the list, not only a lock.
  AddSelfChatMessage(answer->result == Code::SUCCESS ? msg : Explain(*answer), eChannelType::Game);
}

void ChatManager::WhisperAsync(std::int64_t uid, const std::string& msg, Callback<const std::string&, bool> failed) {
  StartTask(setting_, Whisper(uid, msg, std::move(failed)));
}

Task ChatManager::Whisper(std::int64_t uid, std::string msg, Callback<const std::string&, bool> failed) {
  co_await public_->Join();
  const auto answer = std::make_shared<ChatAnswer>();
  // Without a room the answer stays empty, and the code below reports that like a failed call.
  if (const Rpc::ObjectPrx room = public_->Room()) {
    co_await Rpc::Call<PublicChannelRoom::Whisper>(room, {Global::Screens().CurrentPageResourcePath(), uid, msg},
                                                   ToLine(answer), {});
  }
  if (answer->result == Code::SUCCESS) co_return AddSelfChatMessage(msg, eChannelType::Whisper, uid);
  // The second argument is true only when the server says that the other player isn't signed in; a
  // lost connection gives false.
  failed(Explain(*answer), answer->result == Code::NOT_LOGIN_USER);
}

void ChatManager::GetOnlnePlayersAsync(List<std::int64_t> players, Callback<const List<std::int64_t>&> result,
                                       Callback<const std::exception_ptr&> exception) {
  StartTask(setting_, AskWhoIsOnline(std::move(players), std::move(result), std::move(exception)));
}

Task ChatManager::AskWhoIsOnline(List<std::int64_t> players, Callback<const List<std::int64_t>&> result,
                                 Callback<const std::exception_ptr&> exception) {
  co_await public_->Join();
  const Rpc::ObjectPrx room = public_->Room();
  // A missing room is reported through the callback, so the caller has one place for failures.
  if (!room) co_return exception(std::make_exception_ptr(std::runtime_error("There is no public channel.")));
  // The lambdas hold copies of the callbacks, so they don't depend on this coroutine's frame.
  co_await Rpc::Call<PublicChannelRoom::GetOnlineUsers>(
      room, {players}, [result](const auto& out) { result(out.ret); },
      [exception](const std::exception_ptr& failure) { exception(failure); });
}

void ChatManager::IsValidJoinGameChannelAsync(Callback<bool> result) {
  StartTask(setting_, CheckIsJoined(std::move(result)));
}

Task ChatManager::CheckIsJoined(Callback<bool> result) {
  co_await public_->Join();
  // Join may end without a room, so the answer comes from the connection itself.
  result(IsJoined());
}
