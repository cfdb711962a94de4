// file_choices.h: which superelements, which kind of file, and the DATE record of the working file.
#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "kiftool/superelement_files.h"

namespace quandel {

// Asks for superelements by their keys, the places in LIST; SEL holds hierarchy references. An
// empty LIST is a file without a hierarchy, whose one superelement is 0.
void SELSUP(std::span<const int> LIST, std::vector<int>& SEL);
// The extension and the form of files of a kind, as FileKind has them.
void GETFXT(int KIND, std::string& EXT, std::string& FORM);
// Stores which program wrote the current output file. Nobody is told when that fails.
void WRDATE();

// The word under which the result data base knows files of a kind.
std::string_view resultsFileKind(int kind);
bool isInterfaceFile(int kind);  // one that KIFREA reads: .KIF, .KIU, .FEM
FileOf contentOf(int kind);      // which names its files by it

// A folder typed in front of a name belongs to the prefix, also for the files that go with this
// one.
void moveFolderToPrefix(std::string& prefix, std::string& name);
// SHIP-R5H2 goes with SHIP-R10: what stands in front of the letter and the number of the name
// belongs to the prefix when there is such a file of any superelement, chosen or not: `list` is the
// first level of the hierarchy in use. The user is told when the files of another model are there,
// too, and not read; beside those of another analysis there may well be the first one.
enum class FilesAre { Read, Merged, Written };
void moveLeadToPrefix(int kind, std::span<const int> list, std::string& prefix,
                      std::string& ownName, FilesAre files);

// Tells which file is read when others differ from its name in case alone. Whether there are any.
bool tellOtherCase(std::string_view name);
// What is offered for a new file. To somebody at a keyboard or mouse, who takes it by Return: with
// "-2", "-3" behind it when this run has read or written a file of that name.
std::string nameToOffer(std::string_view prefix, const std::string& ownName,
                        std::string_view extension);

// The names that each command offers at its next call, by the kind of file.
using NamesByKind = std::array<std::string, 15>;
struct RememberedNames {
  NamesByKind open, read, write, merge;
  RememberedNames();
};
extern RememberedNames REMEMBEREDNAMES;

}  // namespace quandel
