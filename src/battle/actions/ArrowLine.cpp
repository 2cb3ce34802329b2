/*
 * Keeps the arrow at its start, turned toward its end, and stretches the shaft with the time that
 * has passed.
 */
#include "battle/actions/ArrowLine.h"

#include "engine/Time.h"

#include <algorithm>

ComponentParts ArrowLine::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ArrowLine, startPoint, endPoint, arrivalTime, arrowConeBaseSize, arrowLineBaseSize, arrowLine);
  return {.fields = fields};
}

void ArrowLine::Update() {
  elapsedTime_ += Time().delta;
  UpdateArrow();
}

void ArrowLine::UpdateArrow() {
  // Passing this test also means that arrivalTime is above zero, so the division below is sound.
  if (!startPoint || !endPoint || elapsedTime_ >= arrivalTime) return Destroy(Host());
  const Vector3 way = endPoint->Position() - startPoint->Position();
  Host()->SetPosition(startPoint->Position());
  Host()->SetRotation(LookRotation(way, Host()->Rotation(), startPoint->Up()));
  if (!arrowLine || arrowLineBaseSize <= 0) return;
  // With base sizes of 2 and 10 m to go, half the time gives 0.5 * 10 - 2 = 3 and a scale of 1.5.
  // Early on the length is negative, hence the minimum.
  const float length = elapsedTime_ / arrivalTime * Length(way) - arrowConeBaseSize;
  arrowLine->SetLocalScale({1, 1, std::max(0.01f, length / arrowLineBaseSize)});
}
