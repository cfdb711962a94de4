#!/bin/sh
# Makes a table, SERIES.TXT, and a picture, SERIES.SVG, of how the corner of the table moves in time.
# From the folder of QUANDEL: examples/plot.sh
${QUANDEL:-./quandel} /RUN-MODE=BATCH examples/series.jnl || exit
export LC_ALL=C  # numbers have a point, whatever the user's country writes

# A record has its name in the first 8 columns and 4 numbers on a line. Of a series the values begin
# with the fifth number; a negative first one is the size of a table.
awk '
  /^[A-Z]/ { record = substr($0, 1, 8); place = 0 }
  record == "RVABSCIS" || record == "RVORDINA" {
    for (at = 9; at < length($0); at += 16) {
      number = substr($0, at, 16) + 0
      if (++place == 1) size = number
      if (size < 0 || place < 5 || place > size) continue
      if (record == "RVABSCIS") time[++times] = number; else value[++values] = number
    }
  }
  END { for (i = 1; i <= times; i++) print time[i], value[i] }
' SERIES.KIF > SERIES.TXT

awk '
  { x[NR] = $1; y[NR] = $2 }
  NR == 1 || $2 < low { low = $2 }
  NR == 1 || $2 > high { high = $2 }
  END {
    width = 600; height = 300
    print "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"-100 -30 " width + 130 " " height + 70 "\">"
    print "<rect width=\"" width "\" height=\"" height "\" fill=\"none\" stroke=\"grey\"/>"
    printf "<polyline fill=\"none\" stroke=\"navy\" points=\""
    for (i = 1; i <= NR; i++)
      printf "%.1f,%.1f ", width * (x[i] - x[1]) / (x[NR] - x[1]), height * (high - y[i]) / (high - low)
    print "\"/>"
    print "<text x=\"-95\" y=\"5\" font-size=\"12\">" high "</text>"
    print "<text x=\"-95\" y=\"" height "\" font-size=\"12\">" low " m</text>"
    print "<text y=\"" height + 20 "\" font-size=\"12\">" x[1] "</text>"
    print "<text x=\"" width - 30 "\" y=\"" height + 20 "\" font-size=\"12\">" x[NR] " s</text>"
    print "</svg>"
  }
' SERIES.TXT > SERIES.SVG
echo "SERIES.TXT and SERIES.SVG are written."
