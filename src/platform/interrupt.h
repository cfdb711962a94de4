// interrupt.h: Ctrl-C as a request that the program looks at when it is ready.
#pragma once

namespace quandel {

void catchInterrupts();        // from now on Ctrl-C only raises the request; a read at the terminal returns
bool takeInterrupt();          // true once for each request
bool interruptWaiting();       // looks without taking it
void raiseInterrupt();         // as if Ctrl-C had been typed

}  // namespace quandel
