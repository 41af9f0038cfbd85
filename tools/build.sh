#!/usr/bin/env bash
# tools/build.sh STEP PRESET [TARGET...]: configures when needed, then builds, and calls that STEP. Prints the compiler's
# words only when it fails.
set -euo pipefail
cd "$(dirname "$0")/.."
step=$1 preset=$2
shift 2
build() {
  { [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset"; } &&
    NINJA_STATUS='[%f/%t] ' cmake --build --preset "$preset" ${JOBS:+-j "$JOBS"} ${@:+--target "$@"}
}
source tools/progress.sh
with_progress "$step" build "$@"
