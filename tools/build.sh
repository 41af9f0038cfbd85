#!/usr/bin/env bash
# tools/build.sh PRESET [TARGET...]: configures when needed, then builds. Prints the compiler's words only when it fails.
set -euo pipefail
cd "$(dirname "$0")/.."
preset=$1
shift
echo "Building ($preset)"
log=$(mktemp)
trap 'rm -f "$log"' EXIT
{ [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset"; } >"$log" 2>&1 &&
  cmake --build --preset "$preset" ${JOBS:+-j "$JOBS"} ${@:+--target "$@"} >>"$log" 2>&1 || {
  grep -vE '^\[[0-9]+/[0-9]+\]' "$log" | tail -n 200 >&2
  exit 1
}
