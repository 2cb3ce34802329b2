/*
 * Turns the description of a request into a NetworkCommunicator and gives it to the NetworkManager
 * to run. Its networkAction prepares fresh inputs with the current token and counters, then starts
 * a RequestCall. A reply lands in a slot shared with the result handlers, TakeReply merges its
 * changes into the player's data, and the delivered callback comes last. A failed call is only
 * noted in the request, for whoever runs it.
 */
#include "network/Request.h"

#include "base/DateTime.h"
#include "engine/Log.h"
#include "engine/Math.h"
#include "engine/Time.h"
#include "protocol/Battles.h"
#include "protocol/Guild.h"
#include "rpc/encoding/BasicStream.h"
#include "tables/Messages.h"

using GameSlice::eErrorCode;

void FillCommonInputs(const Type& type, void* in) {
  // Finds the member by name and writes at its offset. Nothing checks the type, so Value must be
  // exactly the member's type; names that the operation lacks are skipped.
  const auto fill = [&]<class Value>(std::string_view name, Value value) {
    const Member* const member = FindMember(type, name);
    if (member) *reinterpret_cast<Value*>(static_cast<char*>(in) + member->offset) = value;
    return member != nullptr;
  };
  fill("access_token", Global::NetworkManager()->Access_token());
  const DataManager& data = *Global::DataManager();
  const auto& state = data.GameDataTable();
  if (!FindMember(type, "lui")) return;  // without counters, uid is another player's
  // Operations without lui have returned already, so they can be sent before a player's state is
  // loaded.
  if (!state) throw std::runtime_error("The player has left the game.");
  fill("lui", state->last_update_increment);
  fill("mb_lui", state->mail_box_last_update_increment);
  fill("e_lui", state->etc_last_update_increment);
  fill("uid", state->uid);
  const auto& guild = data.GameGuildTable.table;
  // Without a guild table -1 is sent, typed as 64 bits because fill writes as many bytes as its
  // argument has.
  fill("g_lui", guild ? guild->guild_last_update_increment : std::int64_t{-1});
}

// Logs a standard exception and goes on, so that one failing listener neither stops the remaining
// changes nor makes an answered call look failed.
void Deliver(const NetworkCommunicator& request, const std::function<void()>& deliver) {
  try {
    deliver();
  } catch (const std::exception& error) {
    LogError(fmt::format("{}: a change wasn't taken over everywhere: {}", request.packet, error.what()));
  }
}

void TakeReply(NetworkCommunicator& request, const ::Operation& operation, const void* out) {
  // A reply has arrived, so a failure noted before no longer counts.
  request.Communication_excb = nullptr;
  // That operation answers with another guild's tables, which must not be merged into the player's
  // own.
  const bool isOwnGuild = &operation != &GameSlice::GameServer::GuildAnotherInfo::info;
  DataManager& data = *Global::DataManager();
  for (const Member& member : operation.out.type.members) {
    const auto take = [&]<class Value>(auto action) {
      // Members are matched by type, not by name. With two error codes in a reply the later one
      // would win; with none, Communication_rtn stays as it was.
      if (member.type != &TypeFor<Value>::type) return;
      action(*reinterpret_cast<const Value*>(member.In(out)));
    };
    take.operator()<eErrorCode>([&](eErrorCode code) { request.Communication_rtn = code; });
    take.operator()<std::shared_ptr<Database::game::GameTables>>(
        [&](const auto& delta) { Deliver(request, [&] { data.MergeGameDataTable(delta); }); });
    take.operator()<std::shared_ptr<Database::guild::Guilds>>([&](const auto& delta) {
      if (!delta || !isOwnGuild) return;
      Deliver(request, [&] { data.Merge(data.GameGuildTable, delta); });
    });
  }
}

namespace {

// A call of the operation that a request names.
class RequestCall final : public RpcInternal::GameCall {
 public:
  // Keeps the operation by reference, so it must outlive the call. The output value is created
  // here for End to decode into.
  RequestCall(const Rpc::ObjectPrx& session, const Operation& operation, std::shared_ptr<const void> in,
              std::function<void(const std::shared_ptr<void>& out)> onResult, Rpc::FailureHandler onFailure)
      : GameCall(session, std::move(onFailure)),
        operation_(operation),
        in_(std::move(in)),
        out_(operation.out.create()),
        onResult_(std::move(onResult)) {}

 private:
  void Begin(const Rpc::ObjectPrx& proxy, RpcInternal::CallCompleted completed) override {
    const auto write = [this](RpcInternal::BasicStream& stream) { operation_.in.Write(stream, in_.get()); };
    RpcInternal::BeginCall(proxy, {operation_.name, operation_.HasResults()}, write, std::move(completed));
  }
  void End(RpcInternal::CallResult& result) override {
    result.end([this](RpcInternal::BasicStream& stream) { operation_.out.Read(stream, out_.get()); });
    // Has to come after decoding and before onResult_, so that the handlers see the finished
    // values.
    LeaveOutAbsent(operation_.out.type, out_.get());
    onResult_(out_);
  }
  std::string_view Name() const override { return operation_.name; }
  std::string BeginText() const override { return operation_.BeginText(in_.get()); }
  std::string EndText() const override { return operation_.EndText(out_.get()); }

  const Operation& operation_;
  const std::shared_ptr<const void> in_;
  const std::shared_ptr<void> out_;
  const std::function<void(const std::shared_ptr<void>& out)> onResult_;
};

std::shared_ptr<void> Copy(const OperationValues& values, const void* from) {
  const std::shared_ptr<void> copy = values.create();
  CopyValue(values.type, from, copy.get());
  return copy;
}

}  // namespace

static std::shared_ptr<NetworkCommunicator> Make(AnyRequest row) {
  const Operation& operation = *row.operation;
  // Shares no list with the caller, who may go on with it while it is on its way.
  const std::shared_ptr<const void> in = Copy(operation.in, row.in);
  // The handlers below are built before any reply exists, so they share this slot and look into it
  // when they run. Until a reply replaces it, it holds a newly created output value rather than
  // null.
  const auto out = std::make_shared<std::shared_ptr<void>>(operation.out.create());
  const auto request = std::make_shared<NetworkCommunicator>();
  request->packet = std::move(row.packet);
  request->exceptionAction = std::move(row.exception);
  request->forcedAction = std::move(row.forcedAction);
  request->IsNeedCommunication_rtn = row.IsNeedCommunication_rtn;
  request->ControlLoadingWidget = row.ControlLoadingWidget;
  for (auto& [code, handler] : row.results) {
    // An empty handler still gets an entry for its code. If a code is listed twice, the later one
    // replaces the earlier.
    request->conditions[code] = [handler = std::move(handler), out] {
      if (handler) handler(out->get());
    };
  }
  // The request is passed in as self instead of being captured: it owns this function, and a
  // captured shared pointer to it would keep it alive forever.
  request->networkAction = [&operation, in, refresh = std::move(row.refresh), delivered = std::move(row.delivered),
                            out](const Rpc::ObjectPrx& session, const std::shared_ptr<NetworkCommunicator>& self) {
    // Works on a copy for each run, so the kept inputs stay as the caller gave them while counters
    // are filled in anew. The refresh function comes after that and can override them.
    const std::shared_ptr<void> values = Copy(operation.in, in.get());
    FillCommonInputs(operation.in.type, values.get());
    if (refresh) refresh(values.get());
    const auto take = [&operation, self, out, delivered](const std::shared_ptr<void>& reply) {
      // A reply to a request that is already over is dropped before it can touch the slot or the
      // player's data.
      if (self->isOver) return;
      *out = reply;
      // Merges first, so that the delivered callback finds the tables up to date.
      TakeReply(*self, operation, out->get());
      if (delivered) Deliver(*self, [&] { delivered(out->get()); });
    };
    const auto fail = [self](const std::exception_ptr& failure) { self->Communication_excb = failure; };
    return std::make_shared<RequestCall>(session, operation, values, take, fail)->Start();
  };
  return request;
}

void Start(AnyRequest row) { Global::NetworkManager()->NetworkCommunication(Make(std::move(row))); }

std::shared_ptr<NetworkCommunicator> MakeRequestForNews() {
  using GameSlice::GameServer::AlarmItemRemove;
  const AlarmItemRemove::In nothing;
  // Names no items and has no handlers; the use lies in the changes that TakeReply merges from the
  // reply. The local input may go out of scope because Make copies it.
  return Make({&AlarmItemRemove::info, &nothing, {}, {}, {}, {}, {}, false, false, "News"});
}

std::shared_ptr<GameSlice::AccelerateCheckInfo> TimingSample() {
  auto sample = std::make_shared<GameSlice::AccelerateCheckInfo>();
  sample->client_time = static_cast<int>((DateTime::UtcNow() - kUnixEpoch).Ticks() / TimeSpan::kTicksPerSecond);
  const float seconds = Time().FrameSeconds();
  // Frames per second from the length of one frame: 0.03125 seconds give 32. A length of zero is
  // skipped, as it can't be divided by.
  if (seconds > 0) sample->frame = ToWhole<int>(1 / seconds);
  return sample;
}

// Picks the message by the error code alone and ignores the exception. The follow-up may be empty,
// and runs once ShowMessage has returned.
RequestFailed ShowFailure(std::function<void()> then) {
  return {Global::SceneObject(), [then = std::move(then)](eErrorCode code, const std::exception_ptr&) {
            Global::Screens().ShowMessage(System::Linq::EnumExtensions::GetErrorMessage(code));
            if (then) then();
          }};
}

// Sets no networkAction and no conditions, so the request brings no call of its own. It still goes
// the usual way through the NetworkManager, and is dropped like others while another request runs.
void AskNothing(std::string packet, RequestFailed exception) {
  const auto request = std::make_shared<NetworkCommunicator>();
  request->packet = std::move(packet);
  request->exceptionAction = std::move(exception);
  Global::NetworkManager()->NetworkCommunication(request);
}
