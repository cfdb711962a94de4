// run_outcome.h: what the exit status will tell of this run.
#pragma once
#include "foundation/messages/run_outcome.h"
