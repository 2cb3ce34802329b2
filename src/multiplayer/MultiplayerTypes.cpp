/*
 * Registers the component types of the multiplayer rooms in one call; those that stand in for a
 * NetworkScene type name it after Component, and the others are registered alone.
 */
#include "multiplayer/MultiplayerTypes.h"

#include "multiplayer/RoomSceneAnimator.h"
#include "multiplayer/RoomSceneCharacter.h"
#include "multiplayer/RoomSceneTransform.h"
#include "multiplayer/RoomSession.h"

void RegisterMultiplayerTypes() {
  RegisterComponent<RoomSceneObject, Component, NetworkSceneObject>();
  RegisterComponent<RoomSceneTransform>();
  RegisterComponent<RoomSceneLocalTransform, Component, NetworkSceneLocalTransform>();
  RegisterComponent<RoomSceneAnimator, Component, NetworkSceneAnimator>();
  RegisterComponent<RoomSceneCharacter, Component, NetworkSceneCharacter>();
  RegisterComponent<RoomSession>();
}
