// ordered_index.h: an ordered index of integer keys with integer records, in memory.
//
// An index is known by its handle (0: none). Equal keys, where allowed, are told apart by a
// sequence word.
#pragma once
#include <span>

namespace quandel {

void BTRINI(int& HANDLE, int NKEY, int NREC, bool UNIQUE, bool KEEPCAPACITY);
void BTRINS(int HANDLE, std::span<const int> KEY, std::span<const int> RECORD, int& INSERTED);
// SEQUENCE 0 finds the last entry of the key.
void BTRFND(int HANDLE, std::span<const int> KEY, int& SEQUENCE, std::span<int> RECORD,
            bool& FOUND);
void BTRFST(int HANDLE, std::span<int> KEY, int& SEQUENCE, std::span<int> RECORD, bool& FOUND);
void BTRNXT(int HANDLE, std::span<int> KEY, int& SEQUENCE, std::span<int> RECORD, bool& FOUND);
void BTRDEL(int HANDLE, std::span<const int> KEY, int SEQUENCE);
void BTRFRE(int& HANDLE);
// The descent to a leaf, and the order of entries.
void BTRDSC(int HANDLE, std::span<const int> KEY, int SEQUENCE, int& NODE, int& POSITION,
            bool& FOUND);
void BTRCMP(std::span<const int> ENTRYKEY, int ENTRYSEQ, std::span<const int> KEY, int SEQUENCE,
            int& RESULT);

}  // namespace quandel
