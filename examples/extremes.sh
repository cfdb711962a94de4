#!/bin/sh
# Lists the lowest and highest displacement and stress of each result case, and where they are.
#   WRITE KIF-FORMATTED ' ' OUT ALL       in QUANDEL, then
#   examples/extremes.sh OUT.KIF
[ $# -eq 1 ] || { echo "Usage: examples/extremes.sh FILE.KIF" >&2; exit 2; }
export LC_ALL=C  # numbers have a point, whatever the user's country writes

# A record has its name in the first 8 columns and 4 numbers on a line; it ends where the next name
# begins.
awk '
  function finish(  i, kind, width) {
    if (name == "GNODE") node[v[2]] = v[1]
    if (name == "GELMNT1") element[v[2]] = v[1]
    if (name == "RDRESREF") { run[v[2]] = v[3]; number[v[2]] = v[4]; complex[v[2]] = v[6] }
    if (name == "RDNODRES" || name == "RDSTRESS")
      for (i = 1; i <= v[3]; i++) component[name, v[2], i] = v[3 + i]
    if (name == "RDNODRES" || name == "RDSTRESS") components[name, v[2]] = v[3]
    if (v[1] > 0 && name == "RVNODDIS") look("RDNODRES", v[4], "displacement", node[v[3]])
    if (v[1] > 0 && name == "RVSTRESS") look("RDSTRESS", v[5], "stress", element[v[3]])
    delete v; count = 0
  }
  # The values begin with the sixth number. Behind the real part of a complex one stands the other.
  function look(kind, description, what, place,  i, at, key) {
    for (i = 0; 6 + i * (1 + complex[v[2]]) <= v[1]; i++) {
      at = v[6 + i * (1 + complex[v[2]])]
      key = v[2] SUBSEP what SUBSEP component[kind, description, i % components[kind, description] + 1]
      if (!(key in low)) keys[++found] = key
      if (!(key in low) || at < low[key]) { low[key] = at; lowPlace[key] = place }
      if (!(key in high) || at > high[key]) { high[key] = at; highPlace[key] = place }
    }
  }
  /^[A-Z]/ { finish(); name = $1 }
  { for (at = 9; at < length($0); at += 16) v[++count] = substr($0, at, 16) + 0 }
  END {
    split("X Y Z RX RY RZ", axis); split("XX YY ZZ XY XZ YZ", plane)
    print "case run what                 lowest at           highest at"
    for (i = 1; i <= found; i++) {
      split(keys[i], part, SUBSEP)
      name = part[2] == "stress" ? plane[part[3]] : axis[part[3]]
      if (name == "") name = part[3]
      printf "%4d %3d %-12s %-3s %12.5g %-8d %12.5g %d\n", number[part[1]], run[part[1]], part[2], name,
        low[keys[i]], lowPlace[keys[i]], high[keys[i]], highPlace[keys[i]]
    }
  }
' "$1"
