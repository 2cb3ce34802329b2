#pragma once

enum class CharacterManagementType { info = 0, skill = 1, inven = 2, attribGem = 3 };

// The tab that "CharacterManagementPage" opens on.
struct CharacterManagementDataType {
  CharacterManagementType _characterManagementType = CharacterManagementType::info;
};
