#pragma once
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/IngameManager.h"
#include "engine/World.h"
#include "render/BackEnd.h"
#include "render/Window.h"

#include <functional>
#include <memory>
#include <string>

// A battlefield without a battle, in which characters are placed, moved and looked at. All places count from its
// middle.
class Stage {
 public:
  static constexpr int kWidth = 1600, kHeight = 900;

  Stage(std::string folder, const std::string& scene);
  ~Stage();

  static IngameManager& battle();
  void Run(float seconds);
  void RunUntil(const std::function<bool()>& condition);

  // They look to the camera unless they are turned.
  Ref<Character> Add(const CharacterRequest& request, float x, float z = 0, float turn = 180);
  Ref<Character> AddMonster(int id, float x, float z = 0, float turn = 180);

  const Vector3& middle() const { return middle_; }
  void Look(const Vector3& from, const Vector3& at, float lens = 35);
  Render::Picture Picture(int width = kWidth, int height = kHeight);
  void Save(const Render::Picture& picture, const std::string& name) const;
  void Shoot(const std::string& name) { Save(Picture(), name); }

 private:
  Ref<Character> Enter(const Ref<Character>& character, CharacterTeam team, float x, float z, float turn);

  World world_;
  Render::Window window_;
  std::unique_ptr<Render::BackEnd> backEnd_;
  std::string folder_;
  Vector3 middle_;
};

// Several pictures in one, each `part` times smaller, and only their middle where they are `square`.
class Sheet {
 public:
  Sheet(int columns, int rows, int part, bool square = false);
  void Add(const Render::Picture& picture);
  const Render::Picture& picture() const { return picture_; }

 private:
  int columns_, part_, width_, height_, count_ = 0;
  Render::Picture picture_;
};
