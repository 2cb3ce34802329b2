/*
 * Keeps finished face-shaping drags with a cursor, so that they can be replayed backwards and
 * forwards. Entries before the cursor are applied; those from the cursor on have been undone and
 * wait for Redo.
 */
#pragma once
#include "battle/ai/CircularBuffer.h"
#include "battle/appearance/customiser/BoneController.h"

// A finished drag.
struct CustomizerOperation {
  BoneController::EditMode EditMode{};
  CONTROLL_TYPE XControllerType{};
  Vector2 Delta;
  Ref<::BoneController> BoneController;
};

// Drags that can be taken back and done again.
class CustomizerHistory : public CircularBuffer<CustomizerOperation> {
 public:
  using CircularBuffer::CircularBuffer;

  int CurrentOffset() const { return currentOffset_; }  // how many of them are done
  void Push(CustomizerOperation operation) override {
    if (currentOffset_ < Count()) Pop(currentOffset_, true);
    CircularBuffer::Push(std::move(operation));
    // Taken from Count instead of incremented, because a full buffer may not grow.
    currentOffset_ = Count();
  }
  void Clear(bool resetValue) override {
    CircularBuffer::Clear(resetValue);
    currentOffset_ = 0;
  }

  bool Undo() {
    if (currentOffset_ < 1) return false;
    // Undo steps back first and reverts that entry; Redo applies the entry at the cursor and then
    // steps on.
    Do(--currentOffset_, true);
    return true;
  }
  bool Redo() {
    if (currentOffset_ >= Count()) return false;
    Do(currentOffset_++, false);
    return true;
  }

 private:
  void Do(int offset, bool isUndo) {
    const CustomizerOperation& done = (*this)[offset];
    if (done.BoneController)
      done.BoneController->TryUpdateBoth(done.EditMode, done.XControllerType, done.Delta * (isUndo ? -1.f : 1.f));
  }

  int currentOffset_ = 0;
};
