#include "database/storage/saved_backup.h"

#include <algorithm>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "database/storage/allocation_accounts.h"
#include "database/storage/change_file.h"
#include "database/storage/md_file_table.h"
#include "foundation/messages/message_library.h"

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

// The files of a data base, the first one first.
std::vector<MdFileEntry*> filesOf(std::int64_t number) {
  std::vector<MdFileEntry*> chain = {&MDFILES.entries[firstOfChain(number) - 1]};
  while (chain.back()->extensionLink > 0)
    chain.push_back(&MDFILES.entries[chain.back()->extensionLink / entryLength - 1]);
  return chain;
}

}  // namespace

void noteDataBase(std::int64_t number, const OutputFacts& facts) {
  OutputFacts output = facts;
  output.bytes = 8 * wordsInUse(firstOfChain(number));
  for (MdFileEntry* file : filesOf(number)) {
    file->saving.output = output;
    markOutput(file->saving.path, output);
  }
}

void tellFormerFiles(std::int64_t number, const OutputFacts& next) {
  for (MdFileEntry* file : filesOf(number)) {
    const std::string backup = std::exchange(file->saving.formerFile, {});
    if (!backup.empty() && !areOfOneKind(factsOfOutput(backup), next))
      say(asNews, {"NOTE: THE DATA BASE THAT HAD THIS NAME IS KEPT AS:", "{}"}, backup);
  }
}

SavedBackup backUpSaved(std::int64_t number, const OutputFacts& next) {
  const std::vector<MdFileEntry*> chain = filesOf(number);
  std::vector<FormerFile> formers;
  for (const MdFileEntry* file : chain)
    formers.push_back({file->saving.path, file->saving.output, file->saving.output.bytes});
  const int place = numberOfBackups(formers);
  const std::string ending = endingOfBackup(place);
  SavedBackup backup{.path = formers.front().path + ending,
                     .isNews = isNewsOfBackup(formers.front(), place, next)};
  const auto written = [](const MdFileEntry* file) { return newBackupName(file->saving.path); };
  for (const MdFileEntry* file : chain) {
    if (backup.failure == 0) backup.failure = copySaved(*file, written(file));
  }
  for (const MdFileEntry* file : chain) {
    const std::string path = file->saving.path + ending;
    std::error_code notRenamed, ignored;
    if (backup.failure == 0) std::filesystem::rename(written(file), path, notRenamed);
    if (backup.failure == 0) backup.failure = notRenamed.value();
    // As old as what it holds: by that it is known which backup is the newer one.
    const auto time = std::filesystem::last_write_time(file->saving.path, ignored);
    if (backup.failure == 0) std::filesystem::last_write_time(path, time, ignored);
    if (backup.failure == 0) markOutput(path, file->saving.output);
    std::filesystem::remove(backup.failure == 0 ? changeFileName(path) : written(file), ignored);
  }
  if (backup.failure == 0) backup.failure = CioCommitNames(chain.front()->saving.path);
  return backup;
}

}  // namespace quandel
