#pragma once
#include "engine/widgets/InputField.h"

#include <cstdint>
#include <string>
#include <vector>

// What the screens for new characters share.
namespace Nickname {

// The characters 1 and 2 are men.
std::string Random(int characterid);

// Asks the server for a character with the name in the field. A name that can't be used is removed and the player told;
// an empty one does nothing. `received` hears whether the character was made. Without a game server only `offline` is
// called.
void CreateCharacter(const Ref<InputField>& field, int characterid, std::vector<std::int64_t> customize_data,
                     Callback<bool> received, Callback<> offline = {});

}  // namespace Nickname
