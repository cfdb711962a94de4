// interrupt.h: Ctrl-C as a request that the program looks at when it is ready.
#pragma once

namespace quandel {

// From now on Ctrl-C only raises the request, however often it is typed, and a read at the terminal
// returns. Writing to a closed pipe or past a size limit fails instead of ending the program, and a
// terminal that goes away is the end of the input.
void catchInterrupts();
bool takeInterrupt();     // true once for each request
bool interruptWaiting();  // looks without taking it
void raiseInterrupt();    // as if Ctrl-C had been typed
// Waits until something can be read there; false when Ctrl-C came first (the request is taken).
bool waitForInput(int descriptor);

}  // namespace quandel
