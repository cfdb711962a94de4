/*
 * Finds the catalogue entry of a datatype by its name, in tables that are complete at compile
 * time. `catalogue` holds the groups by position, each with its code; `byName` holds the same
 * names packed into integers and sorted, with the way back to the catalogue. cataloguedGroup()
 * packs the wanted name alike, searches `byName` by halving and answers the entry or null. A new
 * group needs just its pair in one of the lists: the count and the index follow from the table.
 */
#include "database/results/data_group_catalogue.h"

#include <algorithm>
#include <array>
#include <cstdint>

namespace quandel {
namespace {

// Also bounds what IndexEntry::place must hold: indices to 199 fit into its 8 bits, while more
// than 256 positions would be cut by the cast.
constexpr std::size_t positions = 200;

struct Placed {
  int position;
  std::string_view name;
};

// Puts the groups of one code at their positions.
template <std::size_t count>
constexpr void place(std::array<CataloguedGroup, positions>& table, int code,
                     const Placed (&groups)[count]) {
  // Positions count from 1 and the table from 0. As this runs at compile time, a position of 0 or
  // above 200 stops the build. One that is given twice goes unnoticed: the later group replaces
  // the earlier.
  for (const Placed& group : groups) {
    table[group.position - 1] = {group.name, code};
  }
}

// A function called on the spot, so that the table can be filled in steps and still be constant.
// Positions that no list has, such as 44 and 57, keep an empty name, by which they are passed over
// below.
constexpr std::array<CataloguedGroup, positions> catalogue = [] {
  std::array<CataloguedGroup, positions> table;
  // The order within a list is free, since each pair brings its position; the second argument is
  // the code that all groups of the list get.
  place(table, 0,
        {{2, "CPDATA"}, {50, "GGELDES"}, {52, "CADATA"}, {60, "ASTR"}, {153, "RSUMMASS"}});
  place(table, 1, {{88, "AMATRIX"},   {101, "HIERARCH"}, {102, "HSUPTRAN"}, {103, "HSUPSTAT"},
                   {124, "AMDFREQ"},  {132, "SCONCEPT"}, {133, "SCONMESH"}, {134, "SCONPLIS"},
                   {135, "SPROSELE"}, {136, "SPROSECT"}, {137, "SPROMATR"}, {138, "SPROSEGM"},
                   {139, "SPROHYDR"}, {140, "SPROCODE"}, {141, "SPROORIE"}, {142, "SPROECCE"},
                   {143, "SPROPILE"}, {144, "SPROSOIL"}, {151, "RSUMLOAD"}, {152, "RSUMREAC"},
                   {161, "WDRESREF"}});
  place(table, 2,
        {{172, "W1PANEL"},
         {173, "W1MOTION"},
         {174, "W1VELOCI"},
         {175, "W1ACCELE"},
         {181, "RVFATDAM"}});
  place(table, 3,
        {{31, "AMDSTIFF"},
         {32, "AMDMASS"},
         {33, "AMDDAMP"},
         {34, "AMDLOAD"},
         {90, "GSETMEMB"},
         {121, "AMDDISP"},
         {122, "AMDACCL"},
         {123, "AMDVELO"},
         {171, "W1PANPRE"}});
  place(table, 20,
        {{1, "IDENT"},    {10, "GBEAMG"},  {11, "GIORH"},   {12, "GUSYI"},   {13, "GCHAN"},
         {14, "GBOX"},    {15, "GPIPE"},   {16, "GBARM"},   {17, "GTONP"},   {18, "MISOSEL"},
         {19, "MISOPL"},  {20, "MISOHL"},  {21, "MISOHNL"}, {22, "MISOEML"}, {23, "MISOAL"},
         {24, "MORSMEL"}, {25, "MORSSEL"}, {26, "MAXSPR"},  {27, "MAXDMP"},  {28, "MGSPRNG"},
         {29, "MGDAMP"},  {58, "GLMASS"},  {62, "BROT"},    {68, "MORSSOL"}, {75, "ACFD"},
         {78, "GDOBO"},   {79, "GLSEC"},   {80, "GIORHR"},  {81, "GCHANR"},  {82, "GLSECR"},
         {83, "MSHGLSP"}, {84, "MGLMASS"}, {85, "MGLDAMP"}, {86, "MGMASS"},  {87, "MCNT"}});
  place(table, 21, {{6, "GCOORD"},     {8, "GELREF1"},    {9, "GELTH"},     {30, "ADDATA"},
                    {36, "BNBCD"},     {38, "BQDP"},      {39, "BNDOF"},    {40, "BNTRCOS"},
                    {49, "GELMNT2"},   {53, "GELINT"},    {54, "GCROINT"},  {55, "GECCEN"},
                    {56, "GUNIVEC"},   {59, "GELSTRP"},   {64, "BELFIX"},   {69, "MTRSOL"},
                    {70, "MTRMEL"},    {71, "MTRSEL"},    {104, "GSLAYER"}, {105, "GSLPLATE"},
                    {106, "GSLSTIFF"}, {107, "GSEPSPEC"}, {108, "GECC"},    {109, "GSLSOLID"},
                    {111, "BRIGDI"},   {112, "BRIGVE"}});
  place(table, 22, {{35, "AME"}, {51, "BSELL"}, {72, "BNWALO"}, {73, "BEWALO1"}});
  place(table, 31, {{5, "GNODE"}, {7, "GELMNT1"}, {74, "BEMASS1"}, {114, "BEDRAG1"}});
  place(table, 40, {{3, "DATE"}, {4, "TEXT"}});
  place(table, 41,
        {{91, "TDNODE"},
         {92, "TDELEM"},
         {93, "TDRESREF"},
         {94, "TDSERIES"},
         {95, "TDSUPNAM"},
         {96, "TDSETNAM"},
         {97, "TDLOAD"},
         {98, "TDSECT"},
         {99, "TDMATER"},
         {100, "TSLAYER"},
         {131, "TDSCONC"},
         {182, "TDFATDAM"},
         {183, "TDBODNAM"},
         {184, "TDRSPNAM"},
         {185, "TDSCATTE"}});
  place(table, 51, {{37, "BLDEP"}, {48, "BNMASS"}, {61, "BGRAV"}, {113, "BRIGAC"}, {115, "BNIEQ"}});
  place(table, 52,
        {{41, "BNDISPL"},
         {42, "BNLOAD"},
         {43, "BEUSLO"},
         {45, "BEUVLO"},
         {46, "BELLO2"},
         {47, "BELOAD1"},
         {63, "BEISTE"},
         {65, "BNTEMP"},
         {66, "BNINCO"},
         {67, "BNACCLO"},
         {76, "BELLAX"},
         {77, "BNLOAX"}});
  return table;
}();

// A name as one number: its characters from the highest byte down.
constexpr std::uint64_t nameKey(std::string_view name) {
  std::uint64_t key = 0;
  for (std::size_t i = 0; i < 8; ++i) {
    // Without the cast to unsigned char, a character above 127 could be negative and set all the
    // bits above its own byte.
    key = key << 8 | (i < name.size() ? static_cast<unsigned char>(name[i]) : std::uint64_t{' '});
  }
  return key;
}

struct IndexEntry {
  std::uint64_t key;
  std::uint8_t place;
};

// The taken positions in the order of their names: every stored and every read record asks.
constexpr std::size_t taken = std::ranges::count_if(
    catalogue, [](const CataloguedGroup& group) { return !group.name.empty(); });
// `taken` counts by the same condition as the loop, so the index is filled exactly, with no unused
// entries to be sorted among the names.
constexpr std::array<IndexEntry, taken> byName = [] {
  std::array<IndexEntry, taken> index{};
  std::size_t used = 0;
  for (std::size_t i = 0; i < positions; ++i) {
    // What is kept is the index, not the position: GNODE, at position 5, gets 4.
    if (!catalogue[i].name.empty())
      index[used++] = {nameKey(catalogue[i].name), static_cast<std::uint8_t>(i)};
  }
  // The search by halving in cataloguedGroup() depends on this order.
  std::ranges::sort(index, {}, &IndexEntry::key);
  return index;
}();

}  // namespace

const CataloguedGroup* cataloguedGroup(std::string_view name) {
  const std::uint64_t key = nameKey(name);
  const auto found = std::ranges::lower_bound(byName, key, {}, &IndexEntry::key);
  // lower_bound answers the first key that is not below the wanted one, so an unknown name ends at
  // a neighbour or behind the last entry. The end must be ruled out before the key is read. The
  // pointer is into a constant table and stays valid throughout the run.
  return found != byName.end() && found->key == key ? &catalogue[found->place] : nullptr;
}

}  // namespace quandel
