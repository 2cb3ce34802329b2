/*
 * Keeps an icon in step with the buff it shares: Set takes picture and count, then Update follows
 * the count until the buff is marked as deleted.
 */
#include "screens/battle/marks/BuffIcon.h"

#include "base/Numbers.h"
#include "ui/UIExtension.h"

ComponentParts BuffIcon::Parts() {
  static constexpr Member fields[] = MEMBERS(BuffIcon, buffIconImages, buffStackCountTexts);
  return {fields, {}};
}

void BuffIcon::Set(const std::shared_ptr<Tolvane::NewBuff::Buff>& buff) {
  buff_ = buff;
  // Without a picture SetIcon has destroyed the host, so no count is written.
  if (SetIcon(buff->Info->buffIcon)) SetCountText(buff->stackCount);
}

bool BuffIcon::SetIcon(const std::string& sprite) {
  if (sprite.empty()) {
    Destroy(Host());
    return false;
  }
  SetActive(Host(), true);
  UIExtension::ImageExtension::SetSprite(buffIconImages, sprite);
  return true;
}

void BuffIcon::SetCountText(int count) {
  shownCount_ = count;
  // A single stack shows no number; from 2 on the count appears.
  SetText(buffStackCountTexts, count < 2 ? "" : Numbers::Format(std::int64_t{count}, "n0"));
}

void BuffIcon::Update() {
  if (!buff_) return;
  if (buff_->isDeleted) {
    buff_ = nullptr;
    return Destroy(Host());
  }
  if (buff_->stackCount != shownCount_) SetCountText(buff_->stackCount);
}
