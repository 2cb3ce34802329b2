/*
 * Plays two fixed lists of touches and checks that the player's belongings are the same after the
 * next start. Play takes the steps in order: it runs frames until the widget of a step is seen,
 * lets the screen rest, passes its name to keep and touches the widget; between tries it clears
 * notices away. PlayFirstDay stores what Belongings tells at its end and PlayNextStart compares
 * with that, so both must be called on the same object, in this order.
 */
#include "app/ScreenTour.h"

#include "app/Tourist.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "ui/PageManager.h"

#include <chrono>
#include <fmt/format.h>
#include <span>

namespace {

using Watch = std::chrono::steady_clock;

constexpr std::chrono::minutes kLongestStep{5};  // a battle that somebody watches

struct Step {
  // Only a label for pictures, the log and errors: it isn't compared with the page that is open. A
  // step is recognised by its touch alone.
  const char* screen;
  const char* touch;
  double stay = 0.7;                // seconds, until what flies in has come to rest
  const char* meanwhile = nullptr;  // touched as long as there is nothing else to touch
};

constexpr Step firstDay[] = {
    {"login", "Sign in"},
    {"start", "Play"},
    {"characters", "Create"},
    {"making", "_createButtonUIModule"},
    {"character", "Set sail"},
    {"lesson", "OnClickNextTalk", 2},
    {"learned", "To the harbour", 0.7, "MeleeAttackButtons"},
    {"lobby", "Campaign", 2},
    {"campaign", "Crabs for breakfast"},
    {"stage", "EditParty"},
    {"party", "Strongest"},
    {"strongest", "Done"},
    {"ready", "Start"},
    {"battle", "autoBattleToggle", 2},
    {"fight", "focusButton", 6},
    {"result", "Again", 3},
    {"second-battle", "_pauseMenuButton", 4},
    {"pause", "Leave the battle"},
    {"defeat", "Stages", 1},
    {"next-stage", "UIBackButton"},
    {"map", "UIBackButton"},
    {"evening", "Campaign"},
};

constexpr Step nextStart[] = {
    {"login-again", "Sign in"},
    {"start-again", "Play"},
    {"characters-again", "Set sail"},
    {"lobby-again", "Campaign"},
};

// What comes between the steps, and only wants to be read.
constexpr const char* kNotices[] = {"OK", "Continue", "Skip", "OnClickNextTalk", "_today_login_Mark", "OnRemoveSelf"};

void Play(std::span<const Step> steps, const ScreenTour::Look& look, const ScreenTour::Keep& keep) {
  const Tourist tourist(look);
  const auto stay = [&](double seconds) {
    // Counts the game's time, so the stay ends only if look() moves that time on. The limit of a
    // step goes by the steady clock instead.
    for (const double end = Time().sinceStart + seconds; Time().sinceStart < end;) look();
  };
  const auto visit = [&](const std::string& screen, const char* touch, double seconds) {
    stay(seconds);
    if (!Tourist::Sees(touch)) return false;  // something has come over it
    keep(screen);
    LogMessage(fmt::format("The tour is at \"{}\" and touches \"{}\".", screen, touch));
    return tourist.Touches(touch);
  };
  for (const Step& step : steps) {
    const Watch::time_point start = Watch::now();
    while (!Tourist::Sees(step.touch) || !visit(step.screen, step.touch, step.stay)) {
      // The first of kNotices that is seen is taken, in the order of the list. On the way to the
      // step "lobby" its picture is called "before-lobby".
      const auto notice = std::ranges::find_if(kNotices, Tourist::Sees);
      if (notice != std::end(kNotices)) visit(fmt::format("before-{}", step.screen), *notice, 0.7);
      if (step.meanwhile && Tourist::Sees(step.meanwhile)) tourist.Touches(step.meanwhile);
      look();
      // Looked at once in each pass, after a frame at least, and counted anew for each step. A
      // stay or a wait that has begun is finished first.
      if (Watch::now() - start < kLongestStep) continue;
      keep("lost");
      throw std::runtime_error(fmt::format("The tour looks for \"{}\" at \"{}\" in vain. {} shows {}.", step.touch,
                                           step.screen, Global::PageManager()->CurrentPageResourcePath(),
                                           Tourist::Reads()));
    }
  }
}

// What a player would miss. Gold and items may have become more: it may be another day.
std::string Belongings() {
  const Database::game::GameTables& player = *Global::DataManager()->GameDataTable();
  return fmt::format("{} with {} experience, {} companions and {} stages", player.nick_name, player.m_t_character->exp,
                     player.m_t_companion_List.size(), player.m_t_dictionary_hunt_List.size());
}

}  // namespace

void ScreenTour::PlayFirstDay() {
  Play(firstDay, look_, keep_);
  belongings_ = Belongings();
}

void ScreenTour::PlayNextStart() const {
  Play(nextStart, look_, keep_);
  const std::string found = Belongings();
  // Compared as whole texts, so a companion more counts as a difference just as one less does.
  if (found != belongings_) {
    throw std::runtime_error(fmt::format("The player had {}, and after the next start {}.", belongings_, found));
  }
  LogMessage(fmt::format("The tour ends with {}.", found));
}
