#include "database/storage/saved_backup.h"

#include <algorithm>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <vector>

#include "database/storage/change_file.h"
#include "database/storage/md_file_table.h"
#include "platform/file_names.h"

namespace quandel {

namespace {

// Words of the saved part from this address on that are moved at once. What was never written in
// any of the files is passed over, as it may be most of them; 0: nothing else follows.
std::int64_t nextPart(const MdFileEntry& file, std::initializer_list<std::int64_t> handles,
                      std::int64_t& address) {
  constexpr std::int64_t wordsAtOnce = 1 << 17;
  std::int64_t start = file.saving.savedWords;
  for (const std::int64_t handle : handles)
    start = std::min(start, CioNextWritten(handle, address));
  address = start;
  std::int64_t end = start + 1;  // one that is shorter than it was fails when it is read
  for (const std::int64_t handle : handles) end = std::max(end, CioNextHole(handle, start));
  return std::min({wordsAtOnce, end - start, file.saving.savedWords - start});
}

// The saved part of a file under another name. While a command runs, nothing of it changes.
int copySaved(const MdFileEntry& file, const std::string& name) {
  std::error_code ignored;
  std::filesystem::remove(name, ignored);  // left by a program that was killed
  std::int64_t copy = -1;
  int failure = CioOpenExact(name, ExactOpen::Create, copy);
  if (failure != 0) return failure;
  failure = CioShareLike(copy, file.packet.handle);
  std::vector<std::int64_t> words;
  for (std::int64_t address = 0; failure == 0; address += std::ssize(words)) {
    words.resize(nextPart(file, {file.packet.handle}, address));
    if (words.empty()) break;
    failure = transferWords(file.packet.handle, false, address, words);
    if (failure == 0) failure = transferWords(copy, true, address, words);
  }
  if (failure == 0) failure = CioExtend(copy, file.saving.savedWords);
  if (failure == 0) failure = commitFile(copy);
  closeWordFile(copy);
  if (failure != 0) std::filesystem::remove(name, ignored);
  return failure;
}

// Whether the saved part of a file stands under another name already, as when somebody has copied
// it: then there need be no room for it once more. A second name of the file itself is no copy.
bool isSavedAs(const MdFileEntry& file, const std::string& name) {
  std::int64_t copy = -1;
  if (CioOpenExact(name, ExactOpen::ReadOnly, copy) != 0) return false;
  std::vector<std::int64_t> words, copied;
  bool isSame =
      CioStamp(copy).bytes == 8 * file.saving.savedWords && !CioIsAt(file.packet.handle, name);
  for (std::int64_t address = 0; isSame; address += std::ssize(words)) {
    words.resize(nextPart(file, {file.packet.handle, copy}, address));
    if (words.empty()) break;
    copied.resize(words.size());
    isSame = transferWords(file.packet.handle, false, address, words) == 0 &&
             transferWords(copy, false, address, copied) == 0 && words == copied;
  }
  isSame = isSame && commitFile(copy) == 0;
  closeWordFile(copy);
  return isSame;
}

// The files of a data base, the first one first.
std::vector<const MdFileEntry*> filesOf(std::int64_t number) {
  std::vector<const MdFileEntry*> chain = {&MDFILES.entries[firstOfChain(number) - 1]};
  while (chain.back()->extensionLink > 0)
    chain.push_back(&MDFILES.entries[chain.back()->extensionLink / entryLength - 1]);
  return chain;
}

}  // namespace

OutputFacts factsOfDataBase(std::int64_t number) {
  return factsOfOutput(filesOf(number).front()->saving.path);
}

void noteDataBase(std::int64_t number, const OutputFacts& facts) {
  for (const MdFileEntry* file : filesOf(number)) noteOutput(file->saving.path, facts);
}

BackupNews newsOfBackup(const std::string& dataBase, const std::string& backup) {
  const bool isKept = !factsOfOutput(dataBase).isKnown, isNew = !fileExists(backup),
             isFirst = backup == dataBase + endingOfBackup(1);
  return {isKept, isKept || (isNew && !isFirst), isNew && isFirst && !isKept};
}

bool isKeptBackup(const std::string& backup) {
  const OutputFacts there = factsOfOutput(backup);
  return fileExists(backup) && (!there.isKnown || there.isNamed);
}

ClosingOutput::ClosingOutput(std::int64_t number) {
  const MdFileEntry* const file = mdFile(number);
  if (file == nullptr || !file->isEstablished()) return;
  facts_ = factsOfDataBase(number);
  if (!facts_.isKnown && facts_.intakes.empty()) return;
  for (const MdFileEntry* one : filesOf(number)) paths_.push_back(one->saving.path);
}

ClosingOutput::~ClosingOutput() {
  for (const std::string& path : paths_) noteOutput(path, facts_);
}

int backUpSaved(std::int64_t number, std::string& backupPath, BackupNews& news) {
  const std::vector<const MdFileEntry*> chain = filesOf(number);
  OutputFacts facts = factsOfDataBase(number);
  facts.together = static_cast<int>(chain.size());
  std::vector<std::string> paths;
  for (const MdFileEntry* file : chain) paths.push_back(file->saving.path);
  const std::string ending = backupEnding(paths);
  backupPath = paths.front() + ending;
  news = newsOfBackup(paths.front(), backupPath);
  const auto written = [](const MdFileEntry* file) { return newBackupName(file->saving.path); };
  const bool isThere = std::ranges::all_of(
      chain, [&](const MdFileEntry* file) { return isSavedAs(*file, file->saving.path + ending); });
  int failure = 0;
  for (const MdFileEntry* file : chain) {
    if (failure == 0 && !isThere) failure = copySaved(*file, written(file));
  }
  for (const MdFileEntry* file : chain) {
    const std::string backup = file->saving.path + ending;
    const bool stays = isKeptBackup(backup);
    std::error_code notRenamed, ignored;
    if (failure == 0 && !isThere) std::filesystem::rename(written(file), backup, notRenamed);
    if (failure == 0) failure = notRenamed.value();
    if (failure == 0) noteBackup(file->saving.path, backup, facts, news.isKept || stays);
    std::filesystem::remove(failure == 0 ? changeFileName(backup) : written(file), ignored);
  }
  return failure != 0 ? failure : CioCommitNames(chain.front()->saving.path);
}

}  // namespace quandel
