/*
 * Declares how the battle creates, shows and removes gauges. Those of characters and of body parts
 * lie in one container under object ids, so they are found, refreshed and destroyed in the same
 * way.
 */
#pragma once
#include "battle/level/BattleWidgets.h"
#include "screens/battle/marks/HpGaugeWidget.h"
#include "screens/battle/marks/KeyedMarkers.h"

// The gauges that float over characters and breakable parts.
class HpGaugeManagerWidget : public Component, public HpGauges {
 public:
  Ref<HpGaugeWidget> _characterHpGauge, _companionHpGauge, _monsterHpGauge, hpGaugeWidgetForPartBody;  // templates

  void Create(const Ref<Character>& character) override;
  void Destroy(const Ref<Character>& character) override { gauges_.Destroy(character.Id()); }
  void Show(const Ref<Character>& character, bool show) override;
  // This switches the host and leaves the wish of each single gauge as it was.
  void Show(bool show) { SetActive(Host(), show); }  // all of them
  void CreateHpGauge(const Ref<BodyCollider>& body) override;
  void DestroyHpGauge(const Ref<BodyCollider>& body) override { gauges_.Destroy(body.Id()); }
  void SetCurrentBossAggroTarget(const Ref<Character>& target) override;
  Ref<HpGaugeWidget> GetWidget(Engine::ObjectId key) const { return gauges_.Find(key); }

  void OnStarted() override;
  void LateUpdate() override;
  static ComponentParts Parts();

 private:
  KeyedMarkers<HpGaugeWidget> gauges_;
  // The gauge marked last, kept so that the mark can be taken from it when the target changes.
  Ref<HpGaugeWidget> currentAggroTargetHpGauge_;
};
