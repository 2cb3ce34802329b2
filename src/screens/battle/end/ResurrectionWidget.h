#pragma once
#include "ui/Widget.h"

// Offers a fallen player of a party raid to go on, for cash or for tickets, as long as the raid allows and the player
// makes up his mind in time.
class ResurrectionWidget : public Widget {
 public:
  Ref<SceneObject> _ObjPanel;
  Ref<Text> _remainTimeText, _remainReviveCountText, _cashCostText, _ItemCostText;
  Ref<Image> _itemImage;
  Ref<ButtonUIModule> _cashReviveButton, _itemReviveButton, _closeButton;

  void InitializeWidget(const Value& data) override;
  void Update() override;
  static ComponentParts Parts();

 private:
  void Set(int revivalCount, int revivalsLeft);
  void Offer(const Ref<ButtonUIModule>& button, bool canPay, bool usecash);
  void RequestMonsterAssaultDenRevival(bool usecash);

  float _resurrectionWatingTime = 0;  // seconds; 0 is for ever
  float _activetime = 0;
};
