#!/bin/sh
# make_content.sh FOLDER lays out the game's content there: the texts of content/, its drawings as pictures, and beside
# them the models, clips, sounds and fonts that scripts make. Each is made anew when what it is made from has changed.
set -e
cd "$(dirname "$0")/.."
mkdir -p "$1"
to=$(realpath "$1")
find content -type f | sed 's,^content/,,; s,svg$,png,' | LC_ALL=C sort >"$to/texts.new"
[ ! -f "$to/texts" ] || (cd "$to" && LC_ALL=C comm -23 texts texts.new | tr '\n' '\0' | xargs -0r rm -f)

# make NAME SOURCES... -- COMMANDS: runs the commands unless they ran for the same sources before
make() {
  name=$1 sum=$(cat $2 | sha256sum)
  [ "$(cat "$to/$name.made" 2>/dev/null)" != "$sum" ] || return 0
  $name
  echo "$sum" >"$to/$name.made"
}
models() {
  rm -rf "$to/resources/Weapons" "$to/resources/Bullets"
  python3 tools/models/make_characters.py "$to/resources"
  python3 tools/models/make_clips.py "$to/resources"
  python3 tools/models/make_places.py "$to/resources/Scenes"
  python3 tools/models/make_water.py "$to/resources/Scenes/Water"
  mkdir -p "$to/resources/Effects"
  python3 tools/models/make_particles.py "$to/resources/Effects/Particles.png"
}
templates() {
  python3 tools/templates/make_templates.py "$to/resources" content/tables
  python3 tools/templates/make_levels.py "$to/scenes" content/tables
}
sounds() {
  mkdir -p "$to/resources/Sounds" "$to/builtin/Sounds"
  find "$to/resources/Sounds" "$to/builtin/Sounds" -type f ! -name '*.json' -delete
  tools/sounds/make_sounds.py "$to/resources/Sounds"
  # Those of the first scenes, and of touches everywhere
  (cd "$to/resources/Sounds" && mv title.ogg victory.ogg defeat.ogg click.ogg confirm.ogg refuse.ogg page.ogg "$to/builtin/Sounds")
}
fonts() { tools/make_fonts.sh "$to" Korean EastAsian; }
townsfolk() { python3 tools/models/make_townsfolk.py "$to/resources"; }
make models "$(ls tools/models/*.py | grep -v make_townsfolk)"
make townsfolk "tools/models/make_townsfolk.py tools/models/make_characters.py tools/models/people.py tools/models/shapes.py"
# After the models, which begin by emptying folders.
(cd content && find . -type f ! -name '*.svg' -print0 | xargs -0 cp -u --parents --preserve=timestamps -t "$to")
python3 tools/templates/item_places.py "$to/tables"
# A drawing says itself how large its picture is. 256 colours are enough for each.
find content -name '*.svg' | while read -r drawing; do
  picture=$to/${drawing#content/}
  [ "${picture%svg}png" -nt "$drawing" ] || printf '%s\0' "$drawing" "${picture%svg}png"
done | xargs -0r -n 2 -P "$(nproc)" sh -ec '
  mkdir -p "$(dirname "$1")"
  rsvg-convert -o "$1.new" "$0"
  OMP_NUM_THREADS=1 pngquant --force -o "$1.new" "$1.new"
  mv "$1.new" "$1"'
mv "$to/texts.new" "$to/texts"
make templates "$(ls tools/templates/*.py) content/effects.json content/lights.json content/layers.txt $to/models.made $(ls content/tables/*.json)"
make sounds "$(ls tools/sounds/*.py) content/tunes.txt"
make fonts tools/make_fonts.sh
