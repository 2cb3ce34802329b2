/*
 * Binds handlers to the pushes from a battle's room, which hand the fields on to the scene, to a
 * character or its AI, to RemoteActions or to the room's page. Ids become objects when the push
 * arrives, through `At` and `Copy`. Movement and animation go through `Move`, which leaves alone
 * what this client has authority over; decisions such as damage are passed on without that
 * question. `RoomSession::BindBattlePushes` is the entry: it binds the three groups first and then
 * the events of the room itself, some of which go elsewhere once the game is running.
 */
#include "battle/actions/RemoteActions.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/SceneObject.h"
#include "engine/widgets/Box.h"
#include "multiplayer/ChatManager.h"
#include "multiplayer/ChatMessage.h"
#include "multiplayer/NetworkSceneManager.h"
#include "multiplayer/RoomSceneAnimator.h"
#include "multiplayer/RoomSceneTransform.h"
#include "multiplayer/RoomSession.h"
#include "protocol/BattleRoom.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"

// What a battle's room tells the client: what other clients have decided, and what happens in the room. Ids that nobody
// has, yet or any more, change nothing.

namespace Push = ChannelSlice::GameCallback;

namespace {

using Ids = List<std::int32_t>;
using RemoteActions::AreSound;
constexpr std::size_t kMostIds = 100;  // in a list from outside

NetworkSceneManager& Scene() { return *Global::NetworkSceneManager(); }
Ref<Character> At(int id) { return Scene().CharacterOf(id); }
Ref<Character> Copy(int id) { return Scene().CopyOf(id); }

// The first 100 ids at most: a list of 250 is cut to 100, a list of 3 stays whole. The limit
// bounds the work that one push can cause.
std::vector<int> Few(const Ids& ids) {
  return {ids.begin(), ids.begin() + static_cast<std::ptrdiff_t>(std::min(ids.size(), kMostIds))};
}
// An id that nobody has still adds an entry, an empty Ref, so the result is as long as what `Few`
// returns, and whoever takes it must expect gaps.
RemoteActions::Characters AllAt(const Ids& ids) {
  RemoteActions::Characters all;
  for (const int id : Few(ids)) all.push_back(At(id));
  return all;
}

// ---- Where objects are, and how they move. Each client only believes this of what another one decides about.

template <class In, class Do>
void Move(const In& in, const Do& move) {
  // Objects that this client has authority over are skipped, or another client's word would
  // overwrite what is decided here. `move` runs before this returns, so it may capture the push by
  // reference.
  const Ref<RoomSceneObject> object = Scene().GetNetworkSceneObject(in.networkSceneId);
  if (object && !object->HasAuthority()) move(*object);
}

void BindMoves(Servant& pushes) {
  pushes.On<Push::TF>([](const auto& in) {
    // A push that AreSound refuses is dropped whole, and the object keeps its last place; nothing
    // is applied in part.
    if (!AreSound({in.position_x, in.position_y, in.position_z, in.eulerAngles_x, in.eulerAngles_y, in.eulerAngles_z}))
      return;
    Move(in, [&](RoomSceneObject& object) {
      if (!object.Transform()) return;
      object.Transform()->UnserializeTransform({in.position_x, in.position_y, in.position_z},
                                               FromEuler({in.eulerAngles_x, in.eulerAngles_y, in.eulerAngles_z}));
    });
  });
  pushes.On<Push::TF2>([](const auto& in) {
    if (!AreSound({in.position_x, in.position_z})) return;
    Move(in, [&](RoomSceneObject& object) {
      // This push carries no height, so the object's present one is kept: at height 2, a push with
      // x 5 and z 7 passes on (5, 2, 7).
      const float height = object.Host()->Position().y;
      if (object.Transform())
        object.Transform()->UnserializeTransform({in.position_x, height, in.position_z}, in.eulerAngles_y);
    });
  });
  pushes.On<Push::TF3>([](const auto& in) {
    if (!AreSound({in.position_x, in.position_y, in.position_z})) return;
    Move(in, [&](RoomSceneObject& object) {
      if (object.Transform())
        object.Transform()->UnserializeTransform({in.position_x, in.position_y, in.position_z}, in.eulerAngles_y);
    });
  });
  pushes.On<Push::TL>([](const auto& in) {
    if (!AreSound({in.position_x, in.position_y, in.position_z, in.eulerAngles_x, in.eulerAngles_y, in.eulerAngles_z}))
      return;
    Move(in, [&](RoomSceneObject& object) {
      if (!object.LocalTransform()) return;
      object.LocalTransform()->UnserializeLocalTransform({in.position_x, in.position_y, in.position_z},
                                                         {in.eulerAngles_x, in.eulerAngles_y, in.eulerAngles_z});
    });
  });

  // The first argument only names the push: `Push::AT()` is made to let the compiler deduce `Op`,
  // and its value is never read. `change` is copied into the handler, since this function has
  // returned by the time a push comes; the inner lambda may use references, as `Move` calls it at
  // once.
  const auto animate = [&pushes]<class Op>(Op, auto change) {
    pushes.On<Op>([change](const auto& in) {
      Move(in, [&](RoomSceneObject& object) {
        if (object.Animator()) change(*object.Animator(), in);
      });
    });
  };
  animate(Push::AT(), [](auto& animator, const auto& in) { animator.HandleTrigger(in.triggerHash); });
  animate(Push::AB(), [](auto& animator, const auto& in) { animator.HandleBool(in.parameterHash, in.parameterValue); });
  animate(Push::AI(),
          [](auto& animator, const auto& in) { animator.HandleInteger(in.parameterHash, in.parameterValue); });
  animate(Push::AF(),
          [](auto& animator, const auto& in) { animator.HandleFloat(in.parameterHash, in.parameterValue); });
  animate(Push::AS(),
          [](auto& animator, const auto& in) { animator.HandleAnimState(in.stateHash, in.normalizedTime, in.param); });
  animate(Push::AP(), [](auto& animator, const auto& in) { animator.UnserializeAnimatorParams(in.param, true); });
}

// ---- What the AI of others is at, for the day when it is ours

void BindMinds(Servant& pushes) {
  pushes.On<Push::CT>([](const auto& in) {
    const Ref<Character> character = Copy(in.networkSceneId), target = At(in.targetNetworkSceneId);
    // Both have to be found. With one missing the character keeps its old target, and its camera
    // target too, rather than losing them.
    if (!character || !target) return;
    character->SetTargetCharacter(target);
    character->SetCameraTargetCharacter(target);
  });
  // Works as `animate` does, but finds a character through `Copy` and goes on only if it has an AI
  // controller. Authority isn't asked about.
  const auto think = [&pushes]<class Op>(Op, auto change) {
    pushes.On<Op>([change](const auto& in) {
      const Ref<Character> character = Copy(in.networkSceneId);
      if (character && character->AiController) change(*character->AiController, in);
    });
  };
  think(Push::CAC(), [](AI::AIController& ai, const auto& in) {
    ai.NetworkPhaseIndex = in.phase_index;
    ai.OnPhaseChangedFromNetwork();
  });
  think(Push::CAP(), [](AI::AIController& ai, const auto& in) {
    // Checked before the first assignment, so a refused push leaves the earlier phase and pattern
    // together instead of a mixture. Unlike CAC this only stores the numbers and calls nothing on
    // the controller.
    if (!AreSound({in.phase_ElapsedTime, in.CurrentPatternAge})) return;
    ai.NetworkPhaseIndex = in.phase_index;
    ai.NetworkPhaseAge = in.phase_ElapsedTime;
    ai.NetworkPatternId = in.pattern_id;
    ai.NetworkPatternSkillCount = in.PatternSkillCount;
    ai.NetworkPatternUpdateCount = in.CurrentPatternUpdateCount;
    ai.NetworkPatternAge = in.CurrentPatternAge;
  });
  pushes.On<Push::GT>([](const auto& in) {
    const Ref<Character> character = Copy(in.networkSceneId), target = At(in.aggroTargetNetworkSceneId);
    if (character && target) character->SetAggroTarget(target);
  });
}

// ---- What one client has decided for all

void BindDecisions(Servant& pushes) {
  using namespace RemoteActions;
  pushes.On<Push::CD>([](const auto& in) {
    // A character that isn't found goes on as an empty Ref, here and in the calls below, so the
    // functions of RemoteActions have to take one for either side.
    Damage(At(in.networkSceneId), At(in.attackerNetworkSceneId), in.damage, in.ele_damage,
           {in.hitPosition_x, in.hitPosition_y, in.hitPosition_z}, in.isCritical, in.useHitMotion);
  });
  pushes.On<Push::CH>([](const auto& in) { Heal(At(in.networkSceneId), At(in.healerNetworkSceneId), in.heal, in.hp); });
  pushes.On<Push::CDH>([](const auto& in) { Death(At(in.networkSceneId)); });
  pushes.On<Push::CR>([](const auto& in) { Revive(At(in.networkSceneId), in.healthPoint); });
  pushes.On<Push::MH>([](const auto& in) { MaxHp(At(in.networkSceneId), in.value); });
  pushes.On<Push::RA>([](const auto& in) {
    Reaction(At(in.networkSceneId_target), in.knockBackMotionType,
             {in.knockBackVelocity_x, in.knockBackVelocity_y, in.knockBackVelocity_z}, in.knockBackPowerTimeRemain,
             in.knockBackDamping, in.downTime);
  });
  pushes.On<Push::CUS>([](const auto& in) { UseSkill(At(in.networkSceneId), in.skillInfoIndex); });
  pushes.On<Push::CAS>([](const auto& in) { ActivateSkill(At(in.networkSceneId), in.skillInfoIndex); });
  pushes.On<Push::CDS>([](const auto& in) { DeactivateSkill(At(in.networkSceneId), in.skillInfoIndex); });
  pushes.On<Push::CSS>([](const auto& in) {
    // After the cap, ids below `summonIdDigit` and ids already in the scene fall out. The rest
    // close up: of three ids whose first is taken, SkillSummon gets two, and the second now stands
    // first.
    std::vector<int> ids = Few(in.summonNetworkSceneIds);
    // Whoever has an id keeps it.
    std::erase_if(ids, [](int id) { return id < NetworkScene::summonIdDigit || Scene().Contains(id); });
    SkillSummon(At(in.networkSceneId), in.skillInfoIndex, ids);
  });
  pushes.On<Push::AB3>([](const auto& in) {
    ApplySkillEffect(At(in.networkSceneId), in.skillInfoIndex, At(in.networkSceneId_target), Few(in.buffids));
  });
  pushes.On<Push::AB2>([](const auto& in) {
    // Allies come first and enemies after them, in one list. Each side has its own cap, so up to
    // 200 targets can result. RB2 below keeps the two sides apart instead.
    Characters targets = AllAt(in.allytargets);
    for (const Ref<Character>& enemy : AllAt(in.enemytargets)) targets.push_back(enemy);
    ApplySkillEffects(At(in.networkSceneId), in.skillInfoIndex, targets);
  });
  pushes.On<Push::RB2>([](const auto& in) {
    RemoveSkillBuffs(At(in.networkSceneId), in.skillInfoIndex, AllAt(in.allytargets), AllAt(in.enemytargets));
  });
  pushes.On<Push::ADST>(
      [](const auto& in) { AddStun(At(in.networkSceneId), At(in.networkSceneId_target), in.buff_id); });
  pushes.On<Push::RMST>([](const auto& in) { RemoveStun(At(in.networkSceneId_target)); });
  pushes.On<Push::ECM>([](const auto& in) { EndMetamorphosis(At(in.networkSceneId)); });
  pushes.On<Push::CWM>([](const auto& in) {
    constexpr std::size_t kLongest = 300;
    const Ref<Character> character = At(in.networkSceneId);
    // The length is measured before `Plain` works on the text. One of 300 passes, one of 301 is
    // dropped whole and not cut.
    if (character && in.text.size() <= kLongest) character->AddNoticeMessageText(Plain(in.text));
  });
  pushes.On<Push::B>([](const auto& in) { Scene().OnChannelPlayBytes(in.bytes); });
  pushes.On<Push::OnPlayerItemUse>(
      [](const auto& in) { RemoteActions::UseItem(At(in.network_scene_id), in.item_id, in.item_count); });
  pushes.On<Push::OnPlayerRevival>([](const auto& in) {
    for (const auto& player : in.list) Scene().OnRevive(player->networkSceneId, player->cur_hp, player->max_hp);
  });
  pushes.On<Push::OnPlayerInfo>([](const auto& in) {
    Scene().OnChangedHost(in.host_network_scene_id);
    for (const auto& player : in.list) {
      Scene().OnPlayerInfo(player->networkSceneId, player->cur_hp, player->max_hp,
                           {player->pos_x, player->pos_y, player->pos_z});
    }
  });
}

}  // namespace

// ---- What happens in the room. During a battle whoever leaves concerns the battle, before it the page.

void RoomSession::BindBattlePushes(Servant& pushes, RoomSession& session) {
  BindMoves(pushes);
  BindMinds(pushes);
  BindDecisions(pushes);

  pushes.On<Push::OnChat>([](const auto& in) {
    if (!in.msg.empty()) Global::ChatManager()->OnChannelChat(LineOf(in, ChannelSlice::eChannelType::Game));
  });

  using Events = RoomEvents;
  // The handlers copy this pointer. With `[=]` the reference itself would copy the whole
  // RoomSession, and changes such as `hasBegun_` would miss the real one. The session must
  // therefore outlive the handlers.
  RoomSession* const room = &session;
  // `Tell` gets the event's name as text and the member beside it. The two don't match everywhere,
  // as OnChangeGameTable shows, so one can't be derived from the other.
  pushes.On<Push::OnJoin>(
      [=](const auto& in) { room->Tell("OnJoinCallback", &Events::OnJoinCallback, in.player_info); });
  pushes.On<Push::OnLeave>([=](const auto& in) {
    // The scene gets just the network id; the page also gets the room index, the uid and the name.
    // Only one of them hears of a push.
    if (Global::IsInGame()) return Scene().OnChannelLeave(in.network_scene_id);
    room->Tell("OnChannelLeaveCallback", &Events::OnChannelLeaveCallback, in.room_index, in.uid, in.player_name,
               in.network_scene_id);
  });
  pushes.On<Push::OnRoomExit>([=](const auto& in) {
    if (Global::IsInGame()) return Scene().OnChannelLeave(in.network_scene_id);
    room->Tell("OnRoomExitCallback", &Events::OnRoomExitCallback, in.room_index, in.player_uid, in.network_scene_id);
  });
  pushes.On<Push::OnReady>(
      [=](const auto& in) { room->Tell("OnReadyCallback", &Events::OnReadyCallback, in.player_uid, in.ready); });
  pushes.On<Push::OnChangeOwner>(
      [=](const auto& in) { room->Tell("OnChangeOwnerCallback", &Events::OnChangeOwnerCallback, in.player_uid); });
  pushes.On<Push::OnRoomOpenState>(
      [=](const auto& in) { room->Tell("OnRoomOpenState", &Events::OnRoomOpenState, in.openflag); });
  pushes.On<Push::OnChangeGameTable>([=](const auto& in) {
    room->Tell("OnChangeGameTableCallBack", &Events::OnChangeGameTable, in.room_index, in.player_info);
  });
  pushes.On<Push::OnSetCompanion>([=](const auto& in) {
    room->Tell("OnSetCompanionCallback", &Events::OnSetCompanionCallback, in.player_uid, in.companion_info);
  });
  pushes.On<Push::OnUnsetCompanion>([=](const auto& in) {
    room->Tell("OnUnsetCompanionCallback", &Events::OnUnsetCompanionCallback, in.player_uid, in.companion_id);
  });
  pushes.On<Push::OnMonsterDenRoomInfoChanged>([=](const auto& in) {
    room->Tell("OnGameRoomInfoChangedCallback", &Events::OnGameRoomInfoChangedCallback, in.room_info);
  });
  pushes.On<Push::OnGuildRaidRoomInfoChanged>([=](const auto& in) {
    room->Tell("OnSetGuildRaidRoomInfo", &Events::OnGuildRaidGameRoomInfoChangedCallback, in.room_info,
               in.uid_network_scene_id_map);
  });
  pushes.On<Push::OnChangeSlot>([=](const auto& in) {
    room->Tell("OnChangeSlotCallback", &Events::OnChangeSlotCallback, in.change_user_list, in.empty_slots);
  });
  pushes.On<Push::OnStartLoading>([=](const auto& in) {
    // `std::exchange` sets the flag and returns its old value, so while the flag stands a second
    // start push does nothing: it neither clears the result again nor tells the page twice. The
    // old result goes before the page hears of the start.
    if (std::exchange(room->hasBegun_, true)) return;
    room->result_.reset();
    room->Tell("OnStartLoading", &Events::OnStartLoadingCallback, in.host_network_scene_id, in.list);
  });

  pushes.On<Push::OnStartGame>([](const auto&) { Scene().OnStartGame(); });
  // Whoever couldn't follow the others is still on the page, and not ready any more, either.
  pushes.On<Push::OnGameEnd>([=](const auto& in) {
    room->OnGameEndCallBack(in.game_result);
    room->Tell("OnReadyCallback", &Events::OnReadyCallback, Global::DataManager()->GameDataTable()->uid, false);
  });
  pushes.On<Push::OnReconnected>([](const auto& in) { Scene().OnReconnected(in.networkSceneId); });
  pushes.On<Push::OnGamePlayersStatus>([](const auto& in) {
    // Host first, then who is there, then who is gone. An id in both lists ends as having left,
    // since that loop runs last.
    Scene().OnChangedHost(in.host_network_scene_id);
    for (const int id : in.connected_users) Scene().OnReconnected(id);
    for (const int id : in.disconnected_users) Scene().OnChannelLeave(id);
  });
  pushes.On<Push::OnCondition>([](const auto&) { Scene().OnCondition(); });
  pushes.On<Push::OnClosed>([](const auto& in) { Scene().OnChannelSessionClosed(in.room_index, in.duplicated); });
}
