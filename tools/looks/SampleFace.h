/*
 * Helps to try out the face customiser on a character of the sample game. CustomizerHost ties the
 * one shared customiser to the life of a component, and AddCheeks gives a stiff face the bones
 * that can be moved. AddCheeks changes the renderer it is given but works on a copy of its mesh.
 */
#pragma once
#include "battle/appearance/customiser/CharacterCustomizer.h"
#include "battle/character/Character.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/graphics/Renderer.h"

#include <algorithm>
#include <cmath>

// Runs the customiser on a character for as long as it exists.
class CustomizerHost : public Component {
 public:
  bool Open(const Ref<SceneObject>& character) {
    // If the scene can't be made, Close clears away whatever was begun, and Open returns false.
    Customizer().CreateScene(character) ? Customizer().OnBeginSimulation() : Close();
    return Customizer().IsPlaying();
  }
  void OnCreated() override { Global::GameManager()->CharacterCustomizer = &Customizer(); }
  void Update() override { Customizer().OnUpdate(); }
  void OnDestroyed() override { Close(); }

  static CharacterCustomizer& Customizer() { return CharacterCustomizer::Instance(); }

 private:
  // Can run twice, after a failed Open and again on destruction, so the simulation is ended only
  // if it is playing.
  static void Close() {
    if (Customizer().IsPlaying()) Customizer().OnEndSimulation();
    Customizer().DestroyScene();
    Global::GameManager()->CharacterCustomizer = nullptr;
  }
};

// Gives a face of the sample game, which is one stiff piece, a pair of bones that move its cheeks.
inline void AddCheeks(const Character& character, SkinnedRenderer& face) {
  const Ref<SceneObject> head = character.Host()->FindBelow("Bip001 Head");
  const auto add = [](const char* name, const Ref<SceneObject>& parent) {
    const Ref<SceneObject> bone = SceneObject::Create(name, parent);
    bone->SetParent(parent, Placement::KeepLocal);
    return bone;
  };
  const Ref<Mesh> shaped = CreateAsset<Mesh>("Cheeks");
  const Mesh& old = *face.mesh;
  shaped->vertices = old.vertices, shaped->normals = old.normals, shaped->uvs = old.uvs, shaped->colors = old.colors;
  shaped->triangles = old.triangles, shaped->boneWeights = old.boneWeights, shaped->bindPoses = old.bindPoses;
  // The head has to be among the face's bones: otherwise this is the index past the last one.
  const auto headIndex = static_cast<std::size_t>(std::ranges::find(face.bones, head) - face.bones.begin());
  // Takes mesh corners to where the head holds them now, whatever its pose.
  const glm::mat4 toWorld = WorldMatrix(*head) * old.bindPoses.at(headIndex);
  const Ref<SceneObject> group = add("Face_Cheek_Group", add("Face_Cheek_DummyGroup", head));
  for (const float side : {-1.f, 1.f}) {  // the character's left, and its right
    const std::string name = side < 0 ? "Face_L_Cheek" : "Face_R_Cheek";
    const Ref<SceneObject> dummy = add((name + "_Dummy").c_str(), group), bone = add(name.c_str(), dummy);
    const Vector3 middle{side * 0.1f, 1.335f - 0.07f, 0.12f};
    // x leads down, y ahead, z to the character's left.
    dummy->SetPosition(TransformPoint(toWorld, middle));
    dummy->SetRotation(
        LookRotation(TransformDirection(toWorld, {-1, 0, 0}), {}, TransformDirection(toWorld, {0, 0, 1})));
    face.bones.push_back(bone);
    // Chosen so that the bone's matrix times its bind pose equals toWorld. The face thus keeps its
    // shape until the bone is moved.
    shaped->bindPoses.push_back(glm::inverse(WorldMatrix(*bone)) * toWorld);
    for (std::size_t i = 0; i < old.vertices.size(); ++i) {
      // Falls off with distance: 1 in the middle, about 0.19 at 0.1 away, and below the limit of
      // 0.05 from about 0.134 on.
      const float share = std::exp(-SquaredLength(old.vertices[i] - middle) / 0.006f);
      BoneWeights& weights = shaped->boneWeights[i];
      const auto least = static_cast<std::size_t>(std::ranges::min_element(weights.weights) - weights.weights.begin());
      if (share < 0.05f) continue;
      // Makes room for the new bone: weights 1, 0, 0, 0 with a share of 0.4 become 0.6, 0.4, 0, 0.
      // The sum is kept where the least slot was empty, since its old weight is replaced.
      for (float& weight : weights.weights) weight *= 1 - share;
      weights.weights[least] = share;
      // Bone indices are bytes, so the face can have at most 256 bones.
      weights.bones[least] = static_cast<std::uint8_t>(face.bones.size() - 1);
    }
  }
  shaped->Changed();
  face.mesh = shaped;
  // The coarse mesh wasn't given the cheek bones.
  face.coarseMesh = nullptr;
}
