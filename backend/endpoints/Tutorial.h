#pragma once

#include "backend/core/Call.h"

namespace Backend {

void NoteLesson(Call& call, int lesson);
/// Notes it and gives what it brings, once; the answer has that, and is none for most lessons.
const DataObject* EndLesson(Call& call, int lesson);

}  // namespace Backend
