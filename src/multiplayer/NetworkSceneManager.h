#pragma once
#include "base/Bytes.h"
#include "base/List.h"
#include "battle/character/NetworkSceneObject.h"
#include "core/ManagerBase.h"

#include <functional>
#include <map>
#include <memory>

namespace GameSlice {
struct DisplayGameTables;
struct raidMonster;
}  // namespace GameSlice
namespace Database::game {
struct t_companion;
}
class RoomSceneObject;

class NetworkSceneManagerSetting : public ManagerSetting {
 public:
  bool useDebugLog = false;  // each relay, in both directions

  static ComponentParts Parts();
};

enum class NetworkGameType { NONE = 0, MULTI_PVE = 1, MULTI_PVP = 2 };
enum class NetworkSyncStep : std::int32_t { None = 0, IntroEnd = 1 };

// The scene that the players of a room share: who takes part, which client decides about whom, and the objects by the
// ids that all clients know them by. The host's client plays the monsters, and whoever has no client.
class NetworkSceneManager : public GlobalManager<NetworkSceneManagerSetting>, public NetworkScene {
 public:
  using Player = std::shared_ptr<GameSlice::DisplayGameTables>;
  using Players = std::map<int, Player>;  // by the id of the player's character

  // The room's loading begins: the battle that starts next is that of these players.
  void OnJoinCompleteForMultiPVE(std::int64_t room_index, Players players);
  void OnJoinCompleteForMultiPVP(std::int64_t room_index, Players players);

  const Players& AlreadyExistsPlayers() const { return players_; }
  const Player& SelfPlayerDisplayGameTable() const { return self_; }
  List<Player> MatchedPlayers() const override;
  std::int64_t NetworkRoomIndex() const { return roomIndex_; }
  bool IsHost() const { return isHost_; }

  // ---- What the room says. It may come at any time: what nobody is there for changes nothing.
  void OnChangedHost(int hostNetworkSceneId);
  void OnChannelLeave(int networkSceneId);  // his connection is lost: the host plays his characters
  void OnReconnected(int networkSceneId);
  void OnLeave(std::int64_t player_uid);  // for good: without the host no battle goes on
  void OnPlayerInfo(int networkSceneId, int cur_hp, int max_hp, const Vector3& position);
  void OnRevive(int networkSceneId, int cur_hp, int max_hp);
  bool OnChannelSessionClosed(std::int64_t room_index, bool duplicated);  // false for another room
  void OnStartGame() { hasStarted_ = true; }
  void OnCondition();

  // ---- The objects. None for an id that nobody has.
  Ref<RoomSceneObject> GetNetworkSceneObject(int networkSceneId) const;
  Ref<Character> CharacterOf(int networkSceneId) const;
  Ref<Character> CopyOf(int networkSceneId) const;  // only where another client decides about it
  // The whole state of what is ours goes out again.
  void TellEverythingAgain();

  // ---- Messages in a form of their own, by their type.
  using MessageHandler = std::function<void(ByteReader& body)>;
  std::map<std::int16_t, MessageHandler> MessageHandlers;
  // To all, or to the player whose character has that id.
  void SendNetworkSceneMessage(std::int16_t type, const std::function<void(ByteWriter& body)>& write,
                               int targetNetworkSceneId = -1);
  void OnChannelPlayBytes(const List<std::uint8_t>& bytes);

  // For modes that defend somebody, and for fights that are only tried. Whom a client of its own plays stays with it.
  Task CreateProtectionCharacter();
  void SetupTestCharacter(const Ref<Character>& character, int networkSceneId, int teamIndex, bool isMyCharacter);

  // For battles.
  bool IsChannelLoadingComplete() const override { return isLoaded_; }
  Task CreateCharacters() override;
  Task SendLoadingProgressComplete(float progress) override;
  bool IsReceivedOnStartGame() const override { return hasStarted_; }
  bool IsSoloPlaying() const override { return isSoloPlaying_; }
  Task SyncIntroEnd() override { return SyncStep(NetworkSyncStep::IntroEnd); }
  void ClearScene() override;
  bool Contains(int networkSceneId) const override { return objects_.contains(networkSceneId); }
  Ref<NetworkSceneObject> AddNetworkSceneObject(const Ref<SceneObject>& object) override;
  int AddNetworkSceneObject(const Ref<NetworkSceneObject>& object);  // under a free id, which it returns
  void SetNetworkSceneObject(int networkSceneId, const Ref<NetworkSceneObject>& object) override;
  void ReplaceNetworkSceneObject(int networkSceneId, const Ref<NetworkSceneObject>& object) override;
  bool RemoveNetworkSceneObject(const Ref<NetworkSceneObject>& object) override;

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnLevelEnd() override;

 private:
  struct Places;  // of those who have been made so far
  void Join(NetworkGameType type, std::int64_t room_index, Players players);
  void UpdateHostNetworkSceneId(int networkSceneId);
  void SetConnected(int networkSceneId, bool isConnected);
  // The host plays the characters of a player who isn't there, until he comes back.
  void Play(int networkSceneId, bool isOurs);
  int OwnNetworkSceneId() const;

  Task SyncStep(NetworkSyncStep step);
  void SendSyncStep(int targetNetworkSceneId);
  void HandleSyncStep(ByteReader& body);
  static void HandlePartBodySelfDamage(ByteReader& body);

  Task CreatePlayer(int networkSceneId, Player player, Places* places);
  Task CreateCompanion(Player owner, int networkSceneId, std::shared_ptr<Database::game::t_companion> record,
                       Places* places);
  Task CreateMonsters();
  void Enter(const Ref<Character>& character, int networkSceneId, const Player& owner, Places& places);
  void Register(const Ref<Character>& character, int networkSceneId, bool isOurs, bool isDestroyed);
  bool IsOwn(const Player& player) const;
  bool IsAlly(const Player& player) const;

  NetworkGameType type_ = NetworkGameType::NONE;
  std::int64_t roomIndex_ = 0;
  Players players_;
  Player self_;
  int hostId_ = -1;
  bool isHost_ = false, isSoloPlaying_ = false, isLoaded_ = false, hasStarted_ = false;
  NetworkSyncStep step_ = NetworkSyncStep::None;
  std::map<int, Ref<RoomSceneObject>> objects_;
};
