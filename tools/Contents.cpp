// tool_Contents PACKAGE: writes down which files the finished package holds, so that a start needn't look.

#include "engine/resources/Resources.h"

int main(int count, char** arguments) {
    if (count != 2) return 2;
    engine::Resources::WriteContents(arguments[1]);
}
