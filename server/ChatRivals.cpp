#include "server/ChatRivals.h"

static std::string OneOf(std::span<const char* const> lines, Random& random) {
  return lines[random.Between<std::size_t>(0, lines.size())];
}

std::string RivalLine(const Database::game::GameTables&, Random& random) {
  constexpr const char* lines[] = {"Anybody for the lamp thief?", "The fog is thick tonight.",
                                   "Who sells timber?",           "That last boss hit hard!",
                                   "Good morning, harbour.",      "My archer finally made it to silver."};
  return OneOf(lines, random);
}

std::string RivalAnswer(const Database::game::GameTables&, const std::string&, Random& random) {
  constexpr const char* lines[] = {"In a fight, write you later!", "Hello!", "Invite me, I'll come."};
  return OneOf(lines, random);
}
