#!/bin/sh
# Lists the lowest and highest displacement and stress of each result case, and the node or element that
# has it; of complex values the amplitudes.
#   WRITE KIF-FORMATTED ' ' OUT ALL       in QUANDEL, then
#   examples/extremes.sh OUT.KIF
[ $# -eq 1 ] || { echo "Usage: examples/extremes.sh FILE.KIF" >&2; exit 2; }
export LC_ALL=C  # numbers have a point, whatever the user's country writes

# A record has its name in the first 8 columns and 4 numbers on a line, of 16 columns each, or of 24 when
# they have more than 8 decimals; it ends where the next name begins.
awk '
  function number(text) {
    if (text ~ /[0-9][+-]/) sub(/[+-][0-9]+ *$/, "E&", text)  # 1.00000000+120
    sub(/D/, "E", text)
    return text + 0
  }
  function finish(  i, kind, width) {
    if (name == "GNODE") node[v[2]] = v[1]
    if (name == "GELMNT1") element[v[2]] = v[1]
    if (name == "RDRESREF") { run[v[2]] = v[3]; caseNumber[v[2]] = v[4]; complex[v[2]] = v[6] }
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
      if (complex[v[2]]) at = sqrt(at ^ 2 + v[7 + 2 * i] ^ 2)
      key = v[2] SUBSEP what SUBSEP component[kind, description, i % components[kind, description] + 1]
      if (!(key in low)) keys[++found] = key
      if (!(key in low) || at < low[key]) { low[key] = at; lowPlace[key] = place }
      if (!(key in high) || at > high[key]) { high[key] = at; highPlace[key] = place }
    }
  }
  /^[A-Z]/ { finish(); name = $1 }
  {
    width = substr($0, 9, 24) ~ /^ *-?[0-9]*\.[0-9][0-9][0-9][0-9][0-9][0-9][0-9][0-9][0-9]/ ? 24 : 16
    for (at = 9; at < length($0); at += width) v[++count] = number(substr($0, at, width))
  }
  END {
    if (!found) {
      print FILENAME " has no displacements or stresses that WRITE KIF-FORMATTED has written." > "/dev/stderr"
      exit 1
    }
    split("X Y Z RX RY RZ", axis); split("XX YY ZZ XY XZ YZ", plane)
    plane[24] = "RR"; plane[25] = "RZ"; plane[26] = "HOOP"  # after TRANSFORM
    print "case run what                 lowest at           highest at"
    for (i = 1; i <= found; i++) {
      split(keys[i], part, SUBSEP)
      name = part[2] == "stress" ? plane[part[3]] : axis[part[3]]
      if (name == "") name = part[3]
      printf "%4d %3d %-12s %-3s %12.5g %-8s %12.5g %s\n", caseNumber[part[1]], run[part[1]], part[2], name,
        low[keys[i]], lowPlace[keys[i]], high[keys[i]], highPlace[keys[i]]
    }
  }
' "$1"
