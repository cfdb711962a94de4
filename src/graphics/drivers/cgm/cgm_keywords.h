// cgm_keywords.h: the names of the elements in clear text.
#pragma once
#include <array>
#include <cstddef>
#include <string_view>

namespace quandel::cgm {

// By class, each from element 1 on.
inline constexpr std::array<std::array<std::string_view, 35>, 8> CGMKEY = {{
    {"Beg_MF", "End_MF", "BegPic", "BegPicBody", "EndPic"},
    {"MF_Version", "MF_Desc", "VDC_Type", "INTEGER_Prec", "REAL_Prec", "INDEX_Prec", "ColrPrec",
     "ColrIndexPrec", "MaxColrIndex", "ColrValueExt", "MF_ElemList", "BegMF_Defaults", "FontList",
     "CharSetList", "CharCoding"},
    {"ScaleMode", "ColrMode", "LineWidthMode", "MarkerSizeMode", "EdgeWidthMode", "VDC_Ext",
     "BackColr"},
    {"VDC_IntegerPrec", "VDC_RealPrec", "AUX_Colr", "Transparency", "ClipRect", "Clip"},
    {"Line", "DisjtLine", "Marker", "Text", "RestrText", "ApndText", "Polygon", "PolygonSet",
     "CellArray", "GDP", "Rect", "Circle", "Arc3pt", "Arc3ptClose", "ArcCtr", "ArcCtrClose",
     "Ellipse", "EllipArc", "EllipArcClose"},
    {"LineIndex",    "LineType",        "LineWidth",  "LineColr",      "MarkerIndex", "MarkerType",
     "MarkerSize",   "MarkerColr",      "TextIndex",  "TextFontIndex", "TextPrec",    "CharExpan",
     "CharSpace",    "TextColr",        "CharHeight", "CharOri",       "TextPath",    "TextAlign",
     "CharSetIndex", "AltCharSetIndex", "FillIndex",  "IntStyle",      "FillColr",    "HatchIndex",
     "PatIndex",     "EdgeIndex",       "EdgeType",   "EdgeWidth",     "EdgeColr",    "EdgeVis",
     "FillRefPt",    "PatTable",        "PatSize",    "ColrTable",     "ASF"},
    {"ESCAPE"},
    {"Message", "ApplData"},
}};
// Kept outside the table because the start and the end of the defaults are the same element, (1,
// 12); CGKEYW picks this name when the defaults are already open.
inline constexpr std::string_view endOfDefaultsKeyword = "EndMF_Defaults";

// The class indexes the table directly, while numbers count from 1, hence the subtraction: (4, 12)
// is "Circle" and (5, 34) is "ColrTable". The caller must keep to classes 0 to 7 and numbers 1 to
// 35, as the indexes are used as they come. A number past the last name of its class still lies
// inside the row of 35 and yields an empty name.
constexpr std::string_view keyword(int elementClass, int id) {
  return CGMKEY[elementClass][id - 1];
}

}  // namespace quandel::cgm
