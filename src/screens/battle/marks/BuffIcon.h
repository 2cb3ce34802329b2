#pragma once
#include "battle/buffs/Buff.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

// A buff of a character on its gauge. Goes with the buff.
class BuffIcon : public Component {
 public:
  Ref<Image> buffIconImages;
  Ref<Text> buffStackCountTexts;

  void Set(const std::shared_ptr<Tolvane::NewBuff::Buff>& buff);
  bool SetIcon(const std::string& sprite);  // without one it goes
  void SetCountText(int count);
  void Update() override;
  static ComponentParts Parts();

 private:
  std::shared_ptr<Tolvane::NewBuff::Buff> buff_;
  int shownCount_ = 0;
};
