#!/usr/bin/env python3
"""make_templates.py RESOURCES TABLES writes the object templates that the game's tables name: characters, what they hold and
shoot, effects. What differs from one to the next comes from its row and its model; what a kind has in common stands here once."""
from characters import make_characters, make_townsfolk
from effects import make_effects
from weapons import make_weapons

make_effects()
make_characters()
make_townsfolk()
make_weapons()
