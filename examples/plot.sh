#!/bin/sh
# Makes a table, SERIES.TXT, and a picture, SERIES.SVG, of how the corner of the table moves in time.
# Beside the folder examples: examples/plot.sh
# Of a series of your own, here the second one of a file that CREATE SERIES has made:
#   examples/plot.sh MINE.KIF 2
file=${1:-SERIES.KIF} series=${2:-1}
if [ $# -eq 0 ]; then
  quandel=${QUANDEL:-./quandel}
  [ -e "$quandel" ] || quandel=quandel  # one that is installed for all
  "$quandel" /RUN-MODE=BATCH examples/series.jnl || exit
fi
[ -r "$file" ] || { echo "There is no file $file." >&2; exit 1; }
if [ "$(head -c 4096 "$file" | tr -d '\0' | wc -c)" -ne "$(head -c 4096 "$file" | wc -c)" ]; then
  echo "$file is unformatted: choose KIF-FORMATTED in CREATE SERIES." >&2
  exit 1
fi
table=$(mktemp) && trap 'rm -f "$table"' EXIT || exit
export LC_ALL=C  # numbers have a point, whatever the user's country writes

# A record has its name in the first 8 columns and 4 numbers on a line. A negative first one is the
# size of a table. RDSERIES tells which abscissa and ordinate belong together; their values begin with
# the fifth number. A complex one has its imaginary part behind it: the table has both, the picture the
# real one.
awk -v series="$series" -v CONVFMT=%.7g -v OFMT=%.7g '
  function finish(  at, i) {
    if (name == "RDSERIES" && v[1] > 0 && v[2] == series) { abscissa = v[13]; ordinate = v[14] }
    if ((name == "RVABSCIS" || name == "RVORDINA") && v[1] > 0)
      for (at = 5; at <= v[1]; at += 1 + v[4])
        value[name, v[2], ++values[name, v[2]]] = v[at] (v[4] ? " " v[at + 1] : "")
    count = 0
  }
  /^[A-Z]/ { finish(); name = $1 }
  { for (at = 9; at < length($0); at += 16) v[++count] = substr($0, at, 16) + 0 }
  END {
    for (i = 1; i <= values["RVABSCIS", abscissa]; i++)
      print value["RVABSCIS", abscissa, i], value["RVORDINA", ordinate, i]
  }
' "$file" > "$table" || exit
[ -s "$table" ] || { echo "$file has no series $series." >&2; exit 1; }
cat "$table" > SERIES.TXT || exit

awk -v title="$file, series $series" '
  NR == 1 && NF > 2 { title = title ", real part" }
  { x[NR] = $1; y[NR] = $2 }
  NR == 1 || $2 < low { low = $2 }
  NR == 1 || $2 > high { high = $2 }
  END {
    width = 600; height = 300
    if (high == low) high = low + 1
    if (x[NR] == x[1]) x[NR] = x[1] + 1
    print "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"-100 -30 " width + 130 " " height + 70 "\">"
    gsub(/&/, "\\&amp;", title); gsub(/</, "\\&lt;", title)
    print "<text y=\"-10\" font-size=\"14\">" title "</text>"
    print "<rect width=\"" width "\" height=\"" height "\" fill=\"none\" stroke=\"grey\"/>"
    printf "<polyline fill=\"none\" stroke=\"navy\" points=\""
    for (i = 1; i <= NR; i++)
      printf "%.1f,%.1f ", width * (x[i] - x[1]) / (x[NR] - x[1]), height * (high - y[i]) / (high - low)
    print "\"/>"
    print "<text x=\"-95\" y=\"5\" font-size=\"12\">" high + 0 "</text>"
    print "<text x=\"-95\" y=\"" height "\" font-size=\"12\">" low + 0 "</text>"
    print "<text y=\"" height + 20 "\" font-size=\"12\">" x[1] "</text>"
    print "<text x=\"" width - 30 "\" y=\"" height + 20 "\" font-size=\"12\">" x[NR] "</text>"
    print "</svg>"
  }
' SERIES.TXT > SERIES.SVG
echo "SERIES.TXT and SERIES.SVG are written."
