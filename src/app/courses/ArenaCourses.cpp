/*
 * Describes courses through the arena and the dens as data: the touches to make, the preparation
 * and, for the arena, a check of the player's state. Each AddCourse is a static object,
 * constructed when the program starts. The checks read State() when they are called and report
 * through Expect. They compare running totals with fixed numbers, so they fit only a player whom
 * ComeFar leaves with the matching start: no league fights or duels counted yet.
 */
#include "app/courses/Course.h"
#include "protocol/Arena.h"
#include "protocol/Companions.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "server/ComeFar.h"

// All five rounds of a challenge, one after the other.
static const AddCourse trials({
    .name = "trials",
    .steps =
        {
            {"lobby", "Arena"},
            {"arena", "Trials"},
            {"entrance", "To the rounds"},
            {"round-1", "Fight"},
            {"won-1", "Continue"},
            {"round-2", "Fight"},
            {"won-2", "Continue"},
            {"round-3", "Fight"},
            {"won-3", "Continue"},
            {"round-4", "Fight"},
            {"won-4", "Continue"},
            {"round-5", "Fight"},
            {"won-5", "Continue"},
            {"all-won", "Go on"},
            {"entrance-again", "UIBackButton"},
        },
    .prepare = ComeFar,
    .check =
        [] {
          // What the five rounds bring together: 1,500.
          constexpr int kWon = 100 + 200 + 300 + 400 + 500;
          // At least 1,001,500 gold is needed, which counts on a player who starts with a million.
          // More is accepted, so gold from elsewhere doesn't fail the check.
          Expect(State().m_t_player->gold >= 1'000'000 + kWon, "The rounds that were won brought nothing.");
        },
});

// The companions fight, and what they win can be taken.
static const AddCourse league({
    .name = "league",
    .steps =
        {
            {"lobby", "Arena"},
            {"arena", "League"},
            {"standing", "Opponents"},
            {"opponents", "Fight"},
            {"result", "Go on"},
            {"opponents-again", "OnRemoveSelf"},
            {"standing-again", "UIBackButton"},
        },
    .prepare = ComeFar,
    .check =
        [] {
          const auto& league = *State().m_t_companion_battle;
          // Exactly one fight must be counted, whichever way it ended; a draw will do.
          Expect(league.win + league.draw + league.lose == 1, "The fight doesn't count.");
          // Honor is asked for only after a win: with one win it must be above zero, while a fight
          // that is lost or drawn passes without any.
          Expect(league.win == 0 || league.honor > 0, "Nobody was beaten.");  // once in some hundred fights it is lost
        },
    .fights = true,
});

// What the duels count in the end.
static std::function<void()> HasFought(int won, int lost) {
  // Copies both numbers, because the check is called after HasFought has returned and its
  // parameters are gone.
  return [=] {
    const auto& duels = *State().m_t_arena_dual_match;
    // Both counts must match exactly, so a duel that is counted twice, or on the wrong side, fails
    // as well. The message gives the counts that were found.
    Expect(duels.accum_win_count == won && duels.accum_lose_count == lost,
           fmt::format("{} duels count as won, {} as lost.", duels.accum_win_count, duels.accum_lose_count));
  };
}

// The result page comes up twice under the name "won": first its opponent is opened and closed
// again, then the page itself is left. The duel must count as one win and no loss.
static const AddCourse duel({
    .name = "duel",
    .steps = {{"lobby", "Arena"},
              {"standing", "Fight"},
              {"won", "Opponent"},
              {"opponent", "_closeButtonUIModule"},
              {"won", "Go on"},
              {"standing-again", "UIBackButton"}},
    .prepare = ComeFar,
    .check = HasFought(1, 0),
});

// The battle is left through the pause menu after a stay of two seconds. Giving up must count as
// one loss and no win.
static const AddCourse lostDuel({
    .name = "duel-lost",
    .steps = {{"lobby", "Arena"},
              {"standing", "Fight"},
              {"battle", "_pauseMenuButton", 2},
              {"pause", "Give up"},
              {"lost", "Go on"},
              {"standing-again", "UIBackButton"}},
    .prepare = ComeFar,
    .check = HasFought(0, 1),
    .fights = true,
});

// From the list of dens to what its treasure has brought. Others come as soon as the room is open to them.
static const AddCourse raid({
    .name = "raid",
    .steps = {{"lobby", "Dungeons"},
              {"dungeons", "Den"},
              {"dens", "The lamp thief"},
              {"den", "New room"},
              {"room", "Invite"},
              {"friends", "OnRemoveSelf"},
              {"own-room", "Open"},
              {"question", "OK"},
              {.screen = "reward", .touch = "To the others", .meanwhile = "Start"},
              {"room-again", "UIBackButton"},
              {"question", "OK"},
              {"dens-again", "UIBackButton"}},
    .prepare = ComeFar,
});

// Only who is invited comes to a private room.
static const AddCourse invitation({
    .name = "invitation",
    .steps = {{"lobby", "Dungeons"},
              {"dungeons", "Den"},
              {"dens", "The lamp thief"},
              {"den", "New room"},
              {"room", "Invite"},
              {"friends", "Invite"},
              {"invited", "OnRemoveSelf"},
              {.screen = "reward", .touch = "To the others", .meanwhile = "Start"},
              {"room-again", "Invite"}},
    .prepare = ComeFar,
});
