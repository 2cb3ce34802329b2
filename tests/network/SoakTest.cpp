/*
 * Checks that requests over a misbehaving server each get exactly one answer and that memory does
 * not creep up. Every turn of the loop may disturb the server, sends one request and waits for it
 * to settle, after which the counts of requests and answers must agree. The choices come from one
 * generator with a fixed seed, while the number of turns depends on the clock.
 */
#include "base/Random.h"
#include "network/Request.h"
#include "tests/network/RequestTable.h"

#include <cstdlib>
#include <malloc.h>
#if __has_feature(address_sanitizer)
#include <sanitizer/allocator_interface.h>
#endif

using namespace GameSlice::GameServer;

// AddressSanitizer replaces the allocator, so glibc's own figures would miss the memory in use;
// its interface has to be asked instead.
static std::size_t AllocatedBytes() {
#if __has_feature(address_sanitizer)
  return __sanitizer_get_current_allocated_bytes();
#else
  return mallinfo2().uordblks;
#endif
}

// Random requests over connections that break at random. It takes a second, or SOAK_SECONDS.
class SoakTest : public RequestTableTest {
 protected:
  void Ask() {
    using Row = void (*)(const std::function<void(bool)>& received, const RequestFailed& exception);
    // Lambdas without captures turn into plain function pointers, which lets different operations
    // share one array. The leading colons are needed because the member Ask hides the free
    // function.
    constexpr Row rows[] = {
        [](auto& received, auto& exception) { ::Ask<MailBoxOpen>({{}, 1}, received, exception); },
        [](auto& received, auto& exception) { ::Ask<ItemSell>({{}, 1, 2}, received, exception); },
        [](auto& received, auto& exception) { ::Ask<FriendSearch>({{}, "Mina"}, received, exception); },
        [](auto& received, auto& exception) { ::Ask<SingleGameStart>({{}, 1, nullptr}, received, exception); },
        [](auto& received, auto& exception) { ::Ask<GuildList>({{}, true, "", 0, 10}, received, exception); },
        [](auto& received, auto& exception) { ::Ask<GuildInfo>({}, received, exception); },
    };
    ++asked;
    // Either callback counts as an answer, so a request that is answered twice fails the test just
    // like one that is never answered.
    rows[random.Between<std::size_t>(0, std::size(rows))](
        [this](bool) { ++answered; }, {root, [this](GameSlice::eErrorCode, const auto&) { ++answered; }});
  }

  void Disturb() {
    const auto some = [this](std::size_t most) { return random.Between<std::size_t>(0, most); };
    // Seven cases out of 70 numbers: about nine turns in ten leave the connection alone.
    switch (random.Between(0, 70)) {
      case 0:
        return server.Cut();
      case 1:
        return server.Close();
      case 2:
        return server.BehaveNext({.cutAfter = some(400)});
      case 3:
        return server.BehaveNext({.pause = std::chrono::milliseconds(1), .cutAfter = some(100)});
      case 4:
        return server.BehaveNext({.reply = FrameFault::Missing});
      case 5:
        return server.BehaveNext({.reply = static_cast<FrameFault>(random.Between(0, 13))});
      case 6:
        return server.BehaveNext({.close = static_cast<Behaviour::Close>(random.Between(0, 4))});
    }
  }

  Random random{1};
  int asked = 0, answered = 0;
};

TEST_F(SoakTest, NothingIsLostOrStuckAndMemoryStaysFlat) {
  using Clock = std::chrono::steady_clock;
  const char* const seconds = std::getenv("SOAK_SECONDS");
  const auto length = std::chrono::seconds(seconds ? std::atoi(seconds) : 1);
  const auto begin = Clock::now();
  std::size_t early = 0;
  while (Clock::now() - begin < length) {
    Disturb();
    Ask();
    Wait(0.005);
    ASSERT_FALSE(network->IsNotworkProcessing()) << "request " << asked;
    ASSERT_EQ(answered, asked);
    // Taken once, after a fifth of the time, so that what is allocated while starting up does not
    // count as growth.
    if (early == 0 && Clock::now() - begin > length / 5) early = AllocatedBytes();
    // The server keeps a record of calls. Unless it is emptied now and then, and again before the
    // last measurement, the record itself would look like a leak.
    if (asked % 1000 == 0) server.TakeCalls();
  }
  server.TakeCalls();
  const std::size_t late = AllocatedBytes();
  fmt::print("{} requests, {} connections, {} KB at first, {} KB in the end\n", asked, server.GetTraffic().connections,
             early / 1024, late / 1024);
  EXPECT_LT(late, early + 1024 * 1024);
}
