#pragma once

namespace Engine {
class Object;
class SceneObject;
class Component;
class Asset;
class World;
class Task;
struct ComponentType;
struct Vector2;
struct Vector3;
struct Quaternion;
struct Color;
struct Rect;
struct Bounds;
template <class T>
class Ref;
}  // namespace Engine

// Game code is written in the engine's vocabulary.
using namespace Engine;
