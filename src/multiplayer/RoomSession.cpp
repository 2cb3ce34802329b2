/*
 * Runs the client's side of a battle room: connecting, passing the room's events to a page, ending
 * the battle and coming back after a lost connection. Player requests run as tasks under Guard,
 * which turns an exception into a message and may close the session. A result is merely stored
 * when it comes, and Update ends the battle with it. After a loss isCutOff_ makes Update hold the
 * battle still until Reconnect has succeeded.
 */
#include "multiplayer/RoomSession.h"

#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/GameManager.h"
#include "core/LogManager.h"
#include "engine/SceneObject.h"
#include "multiplayer/ChatManager.h"
#include "multiplayer/ChatMessage.h"
#include "multiplayer/NetworkSceneManager.h"
#include "multiplayer/RepeatRoomCall.h"
#include "protocol/BattleRoom.h"
#include "protocol/Matches.h"
#include "tables/Messages.h"

using namespace ChannelSlice;
using Code = GameSlice::eErrorCode;
using GameSlice::eGameResult;

static std::string SystemText(int id) { return System::Linq::MessageExtentions::SystemMessage(id, ""); }

// ---- What the room tells

void RoomSession::Tell(std::string_view event, const std::function<void(RoomEvents&)>& tell) {
  // Held events are neither logged nor run; name and handler are queued in order of arrival.
  if (areEventsHeld_) {
    heldEvents_.emplace_back(event, tell);
    return;
  }
  Global::LogManager()->AddLog(LOG_TYPE::NETWORK, event);
  // The local copy keeps the handler on one page even if page_ changes while it runs. Without a
  // page the event is only logged.
  if (const Ref<RoomEvents> page = page_) RunHook(*page, event, [&] { tell(*page); });
}

void RoomSession::OnGameEndCallBack(eGameResult result) {
  hasBegun_ = false;
  if (!Global::GameManager()->Setting()->isNetworkServerVersion) return;
  // A value outside the range from Lose to None is taken as None.
  const bool isKnown = result >= eGameResult::GameResult_Lose && result <= eGameResult::GameResult_None;
  result_ = isKnown ? result : eGameResult::GameResult_None;
}

void RoomSession::Update() {
  IngameManager* const battle = Level::IngameManager();
  if (isCutOff_) SetDeciding(false);
  if (!result_ || !battle || !battle->IsInBattle()) return;
  // A result that comes too early waits for the battle. The exchange empties result_ before
  // GameOver runs, so each result is used once.
  battle->GameOver(*std::exchange(result_, std::nullopt));
}

// ---- Coming and going

Task RoomSession::Run(Task routine, AfterFailure after) { return StartTask(this, Guard(std::move(routine), after)); }

// The routine is taken by value, so it lives in this coroutine's frame for as long as it is
// awaited.
Task RoomSession::Guard(Task routine, AfterFailure after) {
  try {
    co_await routine;
  } catch (const std::exception& failure) {
    Global::LogManager()->AddLog(LOG_TYPE::EXCEPTION, std::string("Coroutine Error _ ") + failure.what());
    Global::Screens().ShowWaiting(false);
    Global::Screens().ShowMessage(TextForPlayer(std::current_exception()));
    if (after == AfterFailure::Close) CloseSession();
  }
}

// Not a coroutine itself: without an address it throws at the call, not when the task is awaited.
// OnLost is set before Open, so that a loss soon after opening is heard.
Task RoomSession::Connect() {
  if (address_.empty()) throw RoomRefusal(Code::GAME_ROOM_NO_PLAYING);
  connection_.OnLost = {this, &RoomSession::ReconnectGameChannel};
  return connection_.Open(address_);
}

void RoomSession::EndSession() {
  // Tasks stop first, so that no reconnect or request goes on while the rest is taken down.
  StopTasks(this);
  if (IngameManager* const battle = Level::IngameManager()) battle->GameEnd();
  // From here on ReconnectGameChannel returns at once, whatever the closing sets off.
  isLive_ = false;
  connection_.Close();
  Global::ChatManager()->Clear(eChannelType::Game);
  Destroy(Host());
}

// Also covers a host that is destroyed without EndSession.
void RoomSession::OnDestroyed() {
  connection_.Close();
  Global::Screens().ShowWaiting(false);
}

// ---- A lost connection

// Who can't tell the others what happens here lets nothing happen, whatever begins meanwhile.
void RoomSession::SetDeciding(bool isDeciding) {
  IngameManager* const battle = Level::IngameManager();
  if (!battle || !battle->IsInBattle()) return;
  SetEnabled(battle->PlayerController, isDeciding);
  battle->SetActiveCharacterAIs(isDeciding);
  battle->SetActiveIngameControl(isDeciding);
}

void RoomSession::ReconnectGameChannel() {
  if (!isLive_) return;
  // A further loss during a reconnect drops that try and starts over, so only one runs at a time.
  reconnecting_.Stop();
  isCutOff_ = true;
  Global::Screens().Open("Widgets/ToastMessageWidget", SystemText(11000354));
  Global::Screens().ShowWaiting(true, SystemText(11000355));
  reconnecting_ = StartTask(this, Reconnect());
}

Task RoomSession::Reconnect() {
  constexpr double kLongestWait = 30;
  bool isWaiting = false;
  try {
    // The 30 seconds limit only the wait for the internet, checked every half second; connecting
    // afterwards isn't counted.
    const double end = Time().sinceStart + kLongestWait;
    for (std::string why; !NetworkManager::IsInternetConnected(why); co_await RealSeconds(0.5)) {
      if (Time().sinceStart >= end) throw RoomRefusal(Code::FAILURE);
    }
    co_await Connect();
    co_await RealSeconds(1);
    const auto room = co_await RepeatRoomCall<GameChannelRoom::RequestRoomState>({}, {.tellsRefusal = true});
    // Only noted here and used after the try block, once the battle runs again.
    isWaiting = room.status == eChannelState::Waiting;
  } catch (const std::exception&) {
    Global::Screens().ShowWaiting(false);
    // The player may answer after the session is gone, hence the Ref and the check. Since
    // isCutOff_ stays set on this way out, Update goes on holding the battle still.
    Global::Screens().ShowMessage(TextForPlayer(std::current_exception()), [self = Ref(this)] {
      if (self) self->CloseSession();
    });
    co_return;
  }
  Global::Screens().ShowWaiting(false);
  // Has to be cleared along with the call below, or the next Update would take control away again.
  isCutOff_ = false;
  SetDeciding(true);
  Global::NetworkSceneManager()->TellEverythingAgain();
  if (isWaiting && page_) JoinAgain();  // nobody who was away is ready
}

// ---- What the player asks for

void RoomSession::RequestGiveup() { Run(GiveUp(), AfterFailure::Close); }

Task RoomSession::GiveUp() {
  co_await RepeatRoomCall<GameChannelRoom::RequestGiveup>({}, {.pause = 0.5, .tellsRefusal = true});
  // Reached only if the call didn't throw; Update then ends the battle as lost. After a failure no
  // result is set and Guard closes the session.
  if (Level::IngameManager()) result_ = eGameResult::GameResult_Lose;
}

void RoomSession::InviteUserAsync(std::int64_t uid, Callback<Code> received) {
  Run(Invite(uid, std::move(received)), AfterFailure::GoOn);
}

Task RoomSession::Invite(std::int64_t uid, Callback<Code> received) {
  const auto answer =
      co_await RepeatRoomCall<GameChannelRoom::MultyplaygameInvite>({uid, room_index}, {.isAskedAgain = false});
  // Called only when an answer has come; if the call throws, the player sees Guard's message and
  // the session goes on.
  received(answer.ret);
}
