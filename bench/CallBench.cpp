/*
 * Measures what a remote call costs above its network traffic. Call and BareEcho both use a
 * counting semaphore as a window: a permit is taken before each request and given back when a
 * reply arrives. The run through the frame loop sends one call at a time and advances frames until
 * its reply is noticed.
 */
#include "engine/World.h"
#include "protocol/Classes.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"
#include "rpc/bridge/Call.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/invocation/Communicator.h"
#include "rpc/invocation/Invocation.h"
#include "server/StandInServer.h"

#include <asio.hpp>
#include <benchmark/benchmark.h>
#include <semaphore>

// Calls to a server on this machine, 64 on their way at a time, and the bare exchange of the same bytes.

using GameSlice::GameServer::MailBoxOpen;

static constexpr int kInFlight = 64;
static constexpr std::size_t kRequestSize = 84, kReplySize = 34;  // of MailBoxOpen without a delta

static void Call(benchmark::State& state) {
  StandInServer server;
  Rpc::Properties properties;
  Rpc::Communicator communicator({.properties = properties, .logger = {}, .classes = ProtocolClasses()});
  const auto proxy = communicator.stringToProxy(fmt::format("G:tcp -h 127.0.0.1 -p {}", server.port()));
  std::counting_semaphore<> inFlight(kInFlight);
  for (auto _ : state) {
    inFlight.acquire();
    RpcInternal::BeginCall<MailBoxOpen>(proxy, {}, [&](RpcInternal::CallResult result) {
      benchmark::DoNotOptimize(RpcInternal::EndCall<MailBoxOpen>(result));
      inFlight.release();
    });
  }
  // Taking all 64 permits waits for the last replies. The callbacks refer to inFlight, so it
  // mustn't be destroyed before they have run.
  for (int i = 0; i < kInFlight; ++i) inFlight.acquire();
  state.SetItemsProcessed(state.iterations());
}
// Real time, since the calling thread sleeps while it waits for a permit, and its processor time
// would leave that out.
BENCHMARK(Call)->UseRealTime();

// One call after the other from the game thread, at 60 frames a second.
static void CallThroughTheFrameLoop(benchmark::State& state) {
  World world;
  RegisterComponent<CoroutineDelegator>();
  CoroutineDelegator::Instance()->Init({});
  StandInServer server;
  Rpc::Communicator communicator({.properties = {}, .logger = {}, .classes = ProtocolClasses()});
  const auto proxy = communicator.stringToProxy(fmt::format("G:tcp -h 127.0.0.1 -p {}", server.port()));
  int frames = 0;
  for (auto _ : state) {
    const auto wait = Rpc::Call<MailBoxOpen>(proxy, {}, {}, {});
    for (; wait->keepWaiting(); ++frames) {
      // 16,667 microseconds are one frame at 60 a second, so a call that isn't done at once takes
      // at least a whole frame, however fast the server answers.
      std::this_thread::sleep_for(std::chrono::microseconds(16'667));
      world.RunFrame(1.0 / 60);
    }
  }
  state.counters["frames"] = benchmark::Counter(frames, benchmark::Counter::kAvgIterations);
}
BENCHMARK(CallThroughTheFrameLoop)->Iterations(100)->UseRealTime()->Unit(benchmark::kMillisecond);

static void BareEcho(benchmark::State& state) {
  asio::io_context serving;
  // Port 0 lets the system choose a free one. In this single thread connect can come before
  // accept, because the listening socket queues the connection.
  asio::ip::tcp::acceptor acceptor(serving, {asio::ip::address_v4::loopback(), 0});
  asio::ip::tcp::socket client(serving), peer(serving);
  client.connect(acceptor.local_endpoint());
  acceptor.accept(peer);
  // Without no_delay, small packets could be held back to be joined with later ones, which would
  // distort the comparison.
  for (auto* socket : {&client, &peer}) socket->set_option(asio::ip::tcp::no_delay(true));

  std::jthread server([&] {
    std::array<char, kRequestSize> request;
    std::array<char, kReplySize> reply{};
    asio::error_code error;
    while (asio::read(peer, asio::buffer(request), error)) asio::write(peer, asio::buffer(reply), error);
  });
  // Declared before the reader, whose destructor joins its thread, so the semaphore outlives the
  // thread that releases it.
  std::counting_semaphore<> inFlight(kInFlight);
  std::jthread reader([&] {
    std::array<char, kReplySize> reply;
    asio::error_code error;
    while (asio::read(client, asio::buffer(reply), error)) inFlight.release();
  });
  const std::array<char, kRequestSize> request{};
  for (auto _ : state) {
    inFlight.acquire();
    asio::write(client, asio::buffer(request));
  }
  for (int i = 0; i < kInFlight; ++i) inFlight.acquire();
  // Ends the blocked reads of both threads, which leave their loops on the error. Without it the
  // destructors of the threads would wait for ever.
  client.shutdown(asio::ip::tcp::socket::shutdown_both);
  peer.shutdown(asio::ip::tcp::socket::shutdown_both);
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(BareEcho)->UseRealTime();
