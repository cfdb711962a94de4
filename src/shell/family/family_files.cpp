/*
 * Opens, tests, deletes and closes files that are known by a kind number. FAMOPN turns a kind and
 * an optional name into a full name: default name, then extension, then letter case. It then opens
 * the file on the kind's unit or, for files by words, through a handle. openFiles holds one row
 * for each kind, which FAMOPN fills and FAMCLS uses to close the file the right way. FAMILY holds
 * the settings that steer all this, so they must be set before a file is opened.
 */
#include "shell/family/family_files.h"

#include <algorithm>

#include "foundation/messages/message_library.h"
#include "foundation/system/arguments.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/file_opening.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/replaced_files.h"
#include "platform/file_names.h"
#include "platform/io_status.h"
#include "platform/record_files.h"
#include "platform/word_files.h"

namespace quandel {

FamilySettings FAMILY;

namespace {

constexpr int lastKind = 28;
enum FamilyKind {
  plotFile = 3,
  modelFile = 6,
  indexFile,
  baseFile,
  keyFile = 15,
  startUpFile,
  synonymsFile = 19,
  keyDataFile = 23,
  modelOutput = 25,
  modelHistory = 27,
  colourMap = 28
};

// A handle of 0 or more marks a file opened by words; otherwise FAMCLS closes the unit. The output
// path is set for new files opened by words, and is reported when they close.
struct OpenFile {
  bool isOpen = false;
  std::int64_t words = -1;  // handle of a file opened by words
  std::string output = {};  // its path when it is a new one
};
// Indexed by the kind itself, so row 0 is spare.
std::array<OpenFile, lastKind + 1> openFiles;

std::string familyPrefix() { return FAMILY.mode == 2 ? "TOR" : "KAL"; }

// A file in the folder that an environment variable names, or under another name in the working
// folder.
std::string inFolderOf(std::string_view variable, std::string_view name, std::string other) {
  // With /maps in KALKEY, the key file becomes /maps/KEY; with a blank value it is KALKEY in the
  // working folder.
  std::string folder;
  ENVVAL(variable, folder);
  if (isBlank(folder)) return other;
  if (!folder.ends_with('/')) folder += '/';
  return folder.append(name);
}

std::string defaultName(int kind) {
  const std::string prefix = familyPrefix();
  const std::string ownPrefix = FAMILY.mode == 2 ? prefix : "";
  switch (kind) {
    case modelFile:
      return prefix + "MODEL";
    case indexFile:
      return prefix + "INDEX";
    case baseFile:
      return prefix + "BASE";
    case keyFile:
      return inFolderOf(prefix + "KEY", "KEY", prefix + "KEY");
    case startUpFile: {
      std::string name;
      // A COMMAND argument goes before the environment variable: "run" gives run.JNL. As that name
      // has a dot, FAMEXT does not add STR to it.
      if (GetArgValue("COMMAND", name) == 0 && !isBlank(name)) {
        return name.ends_with(".JNL") || name.ends_with(".jnl") ? name : name + ".JNL";
      }
      return inFolderOf("KALDRIN_STARTUP", ownPrefix + "STR", prefix + "STR");
    }
    case synonymsFile:
      return inFolderOf("KALDRIN_SYNONYMS", ownPrefix + "SYN", prefix + "SYN");
    case keyDataFile:
      return inFolderOf(prefix + "KEY", "HULDRAX", "HULDRAX");
    // Both kinds get the same name here; their extensions, ANL and HIS, keep the files apart.
    case modelOutput:
    case modelHistory:
      return prefix + "MODELO";
    case colourMap:
      return inFolderOf(prefix + "STR", "CMAP", prefix + "CMAP");
    default:
      return isBlank(FAMILY.baseName) ? "KALDRIN" : FAMILY.baseName;
  }
}

std::string_view plotExtension() {
  switch (FAMILY.plotOutput) {
    case PlotOutput::neutral:
      return "PLN";
    case PlotOutput::printer:
    case PlotOutput::printerFile:
      return "PS";
    case PlotOutput::pen:
      return "PLO";
    case PlotOutput::hpgl:
      return "HPGL";
    case PlotOutput::hpgl2:
      return "HPGL2";
    case PlotOutput::cgm:
      return "CGM";
    default:
      return "";
  }
}

// The table is indexed by kind, so the kind must be 0 to 28. The plot file depends on the plot
// device, and mode 2 has its own extensions for the index and base files; these are settled before
// the table is read.
std::string_view extensionOf(int kind) {
  constexpr std::array<std::string_view, lastKind + 1> extensions = {
      "",    "",    "",    "",    "LST", "JNL", "FMB", "IND", "DBS", "DMP",
      "",    "",    "ARF", "HLF", "JNL", "DAT", "STR", "PS",  "PLO", "SYN",
      "G10", "G10", "BAK", "H10", "PCK", "ANL", "PRE", "HIS", "STR"};
  if (kind == plotFile) return plotExtension();
  if (FAMILY.mode == 2 && kind == indexFile) return "M10";
  if (FAMILY.mode == 2 && kind == baseFile) return "V10";
  return extensions[kind];
}

// 0 means that no length is given to the open. With the default settings kind 12 has 1024 / 2 =
// 512.
int recordLengthOf(int kind) {
  switch (kind) {
    case indexFile:
      return 100;
    case baseFile:
      return FAMILY.recordLength8;
    case 12:
      return FAMILY.recordLength12 / 2;
    case 13:
      return FAMILY.recordLength13;
    case keyDataFile:
      return 40;
    case 24:
      return 2000;
    case 26:
      return 1000;
    default:
      return 0;
  }
}

std::string swappedCase(std::string name) {
  for (char& c : name) {
    // Flipping this one bit changes the case of an ASCII letter. Other characters must be left
    // out: a digit would become a control character.
    if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z')) c = static_cast<char>(c ^ ' ');
  }
  return name;
}

// "run1.LST" becomes run1.lst, and "Run1.lst" becomes RUN1.LST. A name with a folder in it is left
// alone, as is one without letters.
void followFirstLetter(std::string& name) {
  const auto isLetter = [](char c) { return upperCase({&c, 1}) != lowerCase({&c, 1}); };
  const auto first = std::find_if(name.begin(), name.end(), isLetter);
  if (first == name.end() || name.find('/') != name.npos) return;
  name = *first >= 'a' ? lowerCase(name) : upperCase(name);
}

std::string_view statusWord(int mode) {
  constexpr std::string_view words[] = {"UNKNOWN", "NEW", "OLD", "APPEND", "READ", "SCRATCH"};
  // familyUnknown lies above familyScratch and so falls to UNKNOWN, as does 0, which a deletion
  // with MODE 0 brings here.
  return mode >= 1 && mode <= familyScratch ? words[mode] : words[0];
}

int openSequential(int kind, const std::string& name, int form, int mode) {
  std::string formWord = form == familyUnformatted ? "UNFORMATTED" : "FORMATTED";
  // The length travels inside the form word: an unformatted index file is opened with
  // "UNFORMATTED=100".
  if (const int length = recordLengthOf(kind)) formWord += "=" + std::to_string(length);
  const int unit = familyUnit(kind);
  int status = OPNFIL(unit, "", name, "", statusWord(mode), formWord);
  if (status == ioSuccess && mode == familyAppend && FAMILY.rewindAppended)
    status = rewindUnit(unit);
  return status;
}

int openByWords(OpenFile& file, std::string name, int mode) {
  constexpr std::int64_t platformModes[] = {3, 1, 2, 2, 6, 5};  // in the order of the status words
  const std::int64_t platformMode = platformModes[mode >= 1 && mode <= familyScratch ? mode : 0];
  // Must come before the open, while the earlier file still has its contents under this name. If
  // no room can be made, nothing is opened.
  if (mode == familyNew && !makeRoomFor(name)) return ioReadOnly;
  std::int64_t errorNumber = 0, words = 0;
  CioOpen(platformMode, errorNumber, file.words, words, name);
  // The handle decides whether the open worked; errorNumber is not looked at.
  if (file.words < 0) return ioOpenFailure;
  if (mode == familyNew) file.output = name;
  return ioSuccess;
}

int deleteFile(int kind, const std::string& name, int form, int mode) {
  if (openSequential(kind, name, form, mode) != ioSuccess) return 1;
  // The unit is asked for the name it really opened, and must be asked before it is closed. A file
  // that cannot be opened counts as not deleted.
  const std::string opened = unitFileName(familyUnit(kind));
  return closeUnit(familyUnit(kind)) == ioSuccess && removeFile(opened) == 0 ? 0 : 1;
}

}  // namespace

int familyUnit(int kind) { return FAMILY.firstUnit + kind; }

int FAMOPN(int KIND, std::string_view NAME, int FORM, int MODE) {
  const bool onlyTests = KIND < 0;
  const int kind = onlyTests ? -KIND : KIND;
  // These two kinds are answered as done without a file being touched.
  if (kind == 1 || kind == 2) return 0;
  if (kind < 1 || kind > lastKind) return 1;
  OpenFile& file = openFiles[kind];
  // Kinds 10 and 11 have no file opened here: they are just marked as open, and a test clears the
  // mark.
  if (kind == 10 || kind == 11) {
    file.isOpen = !onlyTests;
    return 0;
  }
  if (isBlank(NAME) && kind == baseFile && FAMILY.mode == 2) return 2;

  std::string name = isBlank(NAME) ? defaultName(kind) : std::string(trimmedBoth(NAME));
  // Kept for the test below, which also accepts a file that lies there without the extension.
  const std::string withoutExtension = name;
  FAMEXT(name, kind);
  if (FAMILY.oneCase) followFirstLetter(name);

  if (onlyTests) {
    const auto exists = [](const std::string& one) {
      // With oneCase, a name without a folder is in one case by now, so the swapped name is the
      // same one in the other case.
      return fileExists(one) || (FAMILY.oneCase && fileExists(swappedCase(one)));
    };
    return exists(name) || exists(withoutExtension) ? 1 : 0;
  }
  if (MODE <= 0) return deleteFile(kind, name, FORM, -MODE);
  if (FAMILY.trace) {
    say(asText, "   Trying to open file: {}", name);
  }
  // A kind has one unit and one row, so the file that holds them must be closed before the next
  // one takes its place.
  if (file.isOpen) FAMCLS(kind);
  const int status =
      FORM == familyWords ? openByWords(file, name, MODE) : openSequential(kind, name, FORM, MODE);
  file.isOpen = status == ioSuccess;
  return status;
}

void FAMCLS(int KIND) {
  if (KIND == -1) {
    for (int kind = 1; kind <= lastKind; ++kind) {
      // Closing row by row lets each file go through the steps below. After the loop, -1 fails the
      // range check and returns.
      if (openFiles[kind].isOpen) FAMCLS(kind);
    }
  }
  if (KIND < 1 || KIND > lastKind) return;
  OpenFile& file = openFiles[KIND];
  if (file.words >= 0) {
    std::int64_t errorNumber = 0, status = 0;
    CioClose(file.words, errorNumber, status);
    // Reported after the close has succeeded, so a file that failed to close is not noted as an
    // output.
    if (!file.output.empty() && status == 0) noteOutput(file.output);
  } else {
    CLOSUN(familyUnit(KIND));
  }
  // Puts the handle back to -1; otherwise a later file on this kind's unit would be closed as one
  // opened by words.
  file = {};
}

void FAMEXT(std::string& NAME, int KIND) {
  const std::string_view extension = extensionOf(KIND);
  // Without a slash, rfind gives npos, and adding 1 wraps it to 0, so the whole name is searched.
  // With one, a dot in a folder name does not count as an extension.
  const std::size_t lastPart = NAME.rfind('/') + 1;
  if (!FAMILY.addExtension || extension.empty() || NAME.find('.', lastPart) != NAME.npos) return;
  (NAME += '.') += extension;
}

}  // namespace quandel
