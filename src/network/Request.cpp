#include "network/Request.h"

#include "base/DateTime.h"
#include "engine/Log.h"
#include "engine/Math.h"
#include "engine/Time.h"
#include "protocol/Battles.h"

using GameSlice::eErrorCode;

void FillCommonInputs(const Type& type, void* in) {
  const auto fill = [&]<class Value>(std::string_view name, Value value) {
    const Member* const member = FindMember(type, name);
    if (member) *reinterpret_cast<Value*>(static_cast<char*>(in) + member->offset) = value;
    return member != nullptr;
  };
  fill("access_token", Global::NetworkManager()->Access_token());
  const DataManager& data = *Global::DataManager();
  const auto& state = data.GameDataTable();
  if (!state || !fill("lui", state->last_update_increment)) return;  // without counters, uid is another player's
  fill("mb_lui", state->mail_box_last_update_increment);
  fill("e_lui", state->etc_last_update_increment);
  fill("uid", state->uid);
  const auto& guild = data.GameGuildTable.table;
  fill("g_lui", guild ? guild->guild_last_update_increment : std::int64_t{-1});
}

void Deliver(const NetworkCommunicator& request, const std::function<void()>& deliver) {
  try {
    deliver();
  } catch (const std::exception& error) {
    LogError(fmt::format("{}: a change wasn't taken over everywhere: {}", request.packet, error.what()));
  }
}

void TakeReply(NetworkCommunicator& request, const ::Operation& operation, const void* out) {
  request.Communication_excb = nullptr;
  const bool isOwnGuild = &operation != &GameSlice::GameServer::GuildAnotherInfo::info;
  DataManager& data = *Global::DataManager();
  for (const Member& member : operation.out.type.members) {
    const auto take = [&]<class Value>(auto action) {
      if (member.type != &TypeFor<Value>::type) return;
      action(*reinterpret_cast<const Value*>(static_cast<const char*>(out) + member.offset));
    };
    take.operator()<eErrorCode>([&](eErrorCode code) { request.Communication_rtn = code; });
    take.operator()<std::shared_ptr<Database::game::GameTables>>(
        [&](const auto& delta) { Deliver(request, [&] { data.MergeGameDataTable(delta); }); });
    take.operator()<std::shared_ptr<Database::guild::Guilds>>([&](const auto& delta) {
      if (!delta || !isOwnGuild) return;
      if (!data.GameGuildTable.table) data.Init(data.GameGuildTable);
      Deliver(request, [&] { data.Merge(data.GameGuildTable, delta); });
    });
  }
}

std::shared_ptr<GameSlice::AccelerateCheckInfo> TimingSample() {
  auto sample = std::make_shared<GameSlice::AccelerateCheckInfo>();
  sample->client_time = static_cast<int>((DateTime::UtcNow() - kUnixEpoch).Ticks() / TimeSpan::kTicksPerSecond);
  const float seconds = Time().FrameSeconds();
  if (seconds > 0) sample->frame = ToWhole<int>(1 / seconds);
  return sample;
}

void AskNothing(std::string packet, RequestFailed exception) {
  const auto request = std::make_shared<NetworkCommunicator>();
  request->packet = std::move(packet);
  request->exceptionAction = std::move(exception);
  Global::NetworkManager()->NetworkCommunication(request);
}
