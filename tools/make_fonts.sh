#!/bin/sh
# The fonts that ship with the content, cut out of Debian's: make_fonts.sh CONTENT [Korean] [EastAsian] adds these two,
# of 1.8 and 7 MB.
#   Latin, Korean, EastAsian   Noto Sans CJK (SIL OFL 1.1)
#   Pictures.ttf               Noto Color Emoji (SIL OFL 1.1): those that players write most
#   Icons.ttf, icons.txt       Material Design Icons (SIL OFL 1.1, CC BY: credit materialdesignicons.com), and their names
set -e
cd "$(dirname "$0")/.."
content=$1
shift
share=/usr/share to=$content/fonts
mkdir -p "$to" "$content/resources/Icons"
tr -d '\n' <$share/fonts-materialdesignicons-webfont/css/materialdesignicons.css |
  grep -oE '\.mdi-[a-z0-9-]+:before *\{ *content: *"\\[0-9A-Fa-f]+' | sed -E 's/\.mdi-([a-z0-9-]+):before.*\\/\1 /' >$to/icons.txt
cp $share/fonts/truetype/materialdesignicons-webfont/materialdesignicons-webfont.ttf $to/Icons.ttf
python3 - $to "$@" <<'P'
import sys
span = lambda a, b: {chr(c) for c in range(a, b)}
def han(encoding, first, last):  # what a national standard counts among the common ones
    found = set()
    for a in range(first, last):
        for b in range(0xa1, 0xff):
            try: found.add(bytes([a, b]).decode(encoding))
            except UnicodeDecodeError: pass
    return found
latin = span(0x20, 0x7f) | span(0xa0, 0x180) | span(0x2010, 0x2040) | span(0x2190, 0x2200)
korean = latin | span(0x370, 0x460) | span(0x2460, 0x24ff) | span(0x25a0, 0x2670) | span(0x3000, 0x3100) | span(0x3131, 0x318f) | span(0xac00, 0xd7a4) | span(0xff00, 0xffef)
written = span(0x1f600, 0x1f650) | span(0x1f3fb, 0x1f400) | span(0x1f910, 0x1f930) | span(0x1f970, 0x1f97b) | span(0x1f440, 0x1f451) | span(0x1f493, 0x1f4a0)
written |= set("❤🧡🖤🤍✨⭐🌟🔥💥⚡💯💢💤💩💀👻👽👑💰💎🎁🎉🎂🎄🎃🎮🎯🏆🚀⚓⚔🛡🏹🌊🌙🌈🌹🍀🍺🍻🍕🍗🐟🦀🐙🐶🐱🐰🐻🐲✅❌❗❓")
sets = {"Latin": latin, "Pictures": written}
if "Korean" in sys.argv: sets["Korean"] = korean
if "EastAsian" in sys.argv: sets["EastAsian"] = korean | han("gb2312", 0xb0, 0xf8) | han("euc_jp", 0xb0, 0xf5)
for name, characters in sets.items(): open(f"{sys.argv[1]}/{name}.set", "w").write("".join(sorted(characters)))
P
# Faces of the collection: 0 Japanese, 1 Korean, 2 simplified Chinese, 3 Taiwan, 4 Hong Kong. Their forms differ.
for set in Latin "$@"; do
  case $set in EastAsian) face=2 ;; *) face=1 ;; esac
  hb-subset --face-index=$face --text-file=$to/$set.set --output-file=$to/$set.otf $share/fonts/opentype/noto/NotoSansCJK-Regular.ttc
done
hb-subset --text-file=$to/Pictures.set --output-file=$to/Pictures.ttf $share/fonts/truetype/noto/NotoColorEmoji.ttf
rm $to/*.set
# the names under the portraits, and digits, as pictures
names="Hadrik Yssa Corvel Mirune Old.Bosk Pelka Quillan Sennet Torrel Tide.Wolf 0 1 2 3 4 5 6 7 8 9"
for name in $names; do
  hb-view --font-file=$to/Latin.otf --font-size=44 --margin=4 --background=00000000 --foreground=ffffffff --output-format=png \
    --output-file="$content/resources/Icons/Name_$(echo $name | tr -d .).png" "$(echo $name | tr . ' ')"
done
