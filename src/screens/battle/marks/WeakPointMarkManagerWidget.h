/*
 * Declares the keeper of the weak point marks: it makes them from one template and stores them by
 * the object id of the collider they belong to.
 */
#pragma once
#include "battle/level/BattleWidgets.h"
#include "screens/battle/marks/KeyedMarkers.h"
#include "screens/battle/marks/WeakPointMarkWidget.h"

class WeakPointMarkManagerWidget : public Component, public WeakPointMarks {
 public:
  Ref<WeakPointMarkWidget> weakPointMarkWidgetObject;  // the template

  void ShowWeakPointMark(const Ref<BodyCollider>& body, bool isWeakState, bool isGroggyWeakPointState) override;
  void DestroyWeakPointMark(const Ref<BodyCollider>& body) override { marks_.Destroy(body.Id()); }
  // The key is the collider's id, as in ShowWeakPointMark, not the mark's own.
  Ref<WeakPointMarkWidget> GetWidget(Engine::ObjectId key) const { return marks_.Find(key); }

  void OnStarted() override;
  void LateUpdate() override;
  static ComponentParts Parts();

 private:
  KeyedMarkers<WeakPointMarkWidget> marks_;
};
