/*
 * Gives each marker that carries a value its Parts(), a table holding the one field named in its
 * MARKER line.
 */
#include "battle/hits/Markers.h"

#define MARKER(Name, field)                                  \
  ComponentParts Name::Parts() {                             \
    static constexpr Member fields[] = MEMBERS(Name, field); \
    return {.fields = fields};                               \
  }
MARKER(EffectAnchor, effectAnchorType)
MARKER(PersistentEffect, persistentEffectType)
MARKER(TransformAnchor, transformAnchorType)
MARKER(WeaponAnchor, anchorName)
#undef MARKER
