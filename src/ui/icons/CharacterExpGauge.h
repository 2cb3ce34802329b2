#pragma once
#include "engine/widgets/Box.h"

#include <cstdint>
#include <string>

// Who stands for a character beside its gauge.
struct CharacterThumbnail {
  virtual ~CharacterThumbnail() = default;
  virtual void ShowCharacter(int characterId) = 0;
};

// The level and experience of the player's character or a companion. What was just gained fills in within some frames,
// also over the border of a level.
class CharacterExpGauge : public Component {
 public:
  Ref<SceneObject> _companionThumnailListElement;  // with a CharacterThumbnail
  Ref<Image> _expGaugeImage;
  Ref<Text> _levelText;
  Ref<SceneObject> _levelUpImage;
  Ref<Text> _expText;
  int _sliderIncreseRatio = 5;  // frames

  void Set(int CharacterId, std::int64_t gain_Exp = 0);
  void Disable();
  void Update() override;
  void OnDisabled() override;
  static ComponentParts Parts();

 private:
  void Show(std::int64_t exp);

  int characterId_ = 0;
  std::int64_t from_ = 0, target_ = 0;
  int step_ = 0;  // of _sliderIncreseRatio; all of them are done when the gauge rests
  int shownLevel_ = 0;
};
