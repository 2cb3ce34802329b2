/*
 * Holds the indicators under the object ids of their characters, with one template for friends and
 * one for enemies. Create adds an indicator, Destroy takes it away by the same id, and LateUpdate
 * passes over entries whose indicator is gone.
 */
#pragma once
#include "battle/level/BattleWidgets.h"
#include "screens/battle/marks/CharacterIndicatorWidget.h"
#include "screens/battle/marks/KeyedMarkers.h"

class CharacterIndicatorManagerWidget : public Component, public CharacterMarks {
 public:
  Ref<CharacterIndicatorWidget> friendcharacterIndicatorWidgetsObj, enemycharacterIndicatorWidgetsObj;  // templates

  void Create(const Ref<Character>& character) override;
  void Destroy(const Ref<Character>& character) override { indicators_.Destroy(character.Id()); }
  Ref<CharacterIndicatorWidget> GetWidget(Engine::ObjectId key) const { return indicators_.Find(key); }

  void OnStarted() override;
  void LateUpdate() override;
  static ComponentParts Parts();

 private:
  KeyedMarkers<CharacterIndicatorWidget> indicators_;
};
