#include "app/ScreenTour.h"

#include "app/Tourist.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "ui/PageManager.h"

#include <chrono>
#include <fmt/format.h>

namespace {

using Watch = std::chrono::steady_clock;

constexpr std::chrono::minutes kLongestStep{5};  // a battle that somebody watches

struct Step {
  const char* screen;
  const char* touch;
  double stay = 0.7;                // seconds of the game: what flies in has come to rest
  const char* meanwhile = nullptr;  // touched as long as there is nothing else to touch
};

constexpr Step steps[] = {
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
    {"result", "To the map", 3},
    {"next-stage", "UIBackButton"},
    {"map", "UIBackButton"},
    {"evening", "Campaign"},
};

// What comes between the steps, and only wants to be read.
constexpr const char* kNotices[] = {"OK", "Continue", "Skip", "OnClickNextTalk"};

}  // namespace

void TourScreens(const std::function<void()>& look, const std::function<void(const std::string& screen)>& keep) {
  const Tourist tourist(look);
  const auto stay = [&](double seconds) {
    for (const double end = Time().now + seconds; Time().now < end;) look();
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
      const auto notice = std::ranges::find_if(kNotices, Tourist::Sees);
      if (notice != std::end(kNotices)) visit(fmt::format("before-{}", step.screen), *notice, 0.7);
      if (step.meanwhile && Tourist::Sees(step.meanwhile)) tourist.Touches(step.meanwhile);
      look();
      if (Watch::now() - start < kLongestStep) continue;
      keep("lost");
      throw std::runtime_error(fmt::format("The tour looks for \"{}\" at \"{}\" in vain. {} shows {}.", step.touch,
                                           step.screen, Global::PageManager()->CurrentPageResourcePath(),
                                           Tourist::Reads()));
    }
  }
}
