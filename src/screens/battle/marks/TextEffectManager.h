#pragma once
#include "screens/battle/marks/BuffTextEffectWidget.h"
#include "screens/battle/marks/TextEffectWidget.h"

#include <vector>

// The texts that rise over a battle. They come from pools.
class TextEffectManager : public Component, public TextEffects {
 public:
  std::vector<Ref<TextEffectWidget>> textEffectInfos;  // a template for each kind and view; the last one serves
  Ref<BuffTextEffectWidget> buffTextEffect;            // the template

  void AddTextEffect(TextEffectType type, const std::string& text, const Vector3& position, bool isPlayerAttack,
                     bool isPlayerDamaged) override;
  void AddTextBuffEffect(TextEffectType type, const std::string& text, const Ref<Character>& owner,
                         bool useMainResource) override;
  void Preload() override;

  void OnStarted() override;
  static ComponentParts Parts();

 private:
  Ref<TextEffectWidget> TemplateOf(TextEffectType type, TextEffectView view) const;
  float ClearHeight(const Vector3& position);

  std::vector<Ref<TextEffectWidget>> recent_;
  std::vector<Ref<BuffTextEffectWidget>> buffTexts_;
};
