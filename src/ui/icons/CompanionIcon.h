#pragma once
#include "engine/widgets/Box.h"
#include "protocol/Companions.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "protocol/Profiles.h"
#include "tables/CharacterTable.h"
#include "ui/icons/CharacterExpGauge.h"

// A mark for one promotion level, in the colour of its grade.
class PromotionGrade : public Component {
 public:
  Ref<Image> _backgroundImage, _filledImage;

  void Set(int grade, bool filled);
  static ComponentParts Parts();
};

class CompanionElementImage : public Component {
 public:
  std::vector<std::string> _main_Element_Resources;  // of the elements from 2 on
  Ref<Image> _main_Element_Image;

  void Set(int characterid);
  static ComponentParts Parts();
};

// What an icon of a companion shows, whatever tells of the companion.
struct CompanionIconView {
  TBL::CharacterTable::Character::Handle row;
  int level = 1, promotion = 0, evolution = 0;
  bool isGray = false;  // the player doesn't have it yet
};

class CompanionIcon : public Component {
 public:
  Ref<Image> _gradeImage, _iconImage;
  Ref<Text> _levelText, _nameText;
  Ref<Image> _evolutionImage;                    // made as often as it has evolved
  std::vector<std::string> _classiconResources;  // of the classes 1 to 4
  Ref<Image> _classiconImage;
  Ref<CompanionElementImage> _companionElementImage;
  Ref<PromotionGrade> _promotionGrade;  // made for each promotion level of the present grade

  void Show(const CompanionIconView& view);

  using Row = TBL::CharacterTable::Character::Handle;
  // As the player has it; of a character, with the character's own level.
  void SetIcon(const Row& tbl_character);
  void SetIcon(const Row& tbl_character, const Database::game::t_companion& companion);
  void SetIcon(const GameSlice::RedisCompanionBase& companion);
  // Of somebody in a room; hidden where the character isn't theirs.
  void SetIcon(int character_id, const GameSlice::DisplayGameTables* displayGameTables);

  static int GradeOf(int characterid, int promotionLevel);
  static ComponentParts Parts();
};

// The same without a name, for rows of them. Beside a gauge it stands for the character.
class CompanionPortrait : public CompanionIcon, public CharacterThumbnail {
 public:
  void ShowCharacter(int characterId) override { SetIcon(TBL::CharacterTable::Character::Find(characterId)); }
};

// The area of a screen in which its companions stand.
class CompanionInfoUIModule : public Component {
 public:
  Ref<SceneObject> _CompanionGrid;
  static ComponentParts Parts();
};
