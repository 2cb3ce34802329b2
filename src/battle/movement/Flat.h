/*
 * Drops the height of vectors, for directions along the ground.
 */
#pragma once
#include "engine/Math.h"

// Without its height.
constexpr Vector3 Flat(const Vector3& vector) { return {vector.x, 0, vector.z}; }
inline Vector3 FlatDirection(const Vector3& vector) { return Normalize(Flat(vector)); }
