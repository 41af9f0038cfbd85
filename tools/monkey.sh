#!/usr/bin/env bash
# tools/monkey.sh ACTIONS [FIRST_SEED]: random use under the sanitizers, a thousand actions a seed, on every core.
set -euo pipefail
cd "$(dirname "$0")/.."
[ $# -ge 1 ] || exec sed -n '2s/^# //p' tools/monkey.sh
first=${2:-1}
export PROGRAM=${PROGRAM:-} LOGS=build/monkey LSAN_OPTIONS=suppressions=$PWD/tests/leaks.txt
if [ -z "$PROGRAM" ]; then  # else one that is built already
  tools/setup.sh
  tools/build.sh "Making the catalog" release package
  tools/build.sh "Building with the sanitizers" sanitize test_app_monkey
  PROGRAM=build/sanitize/bin/test_app_monkey
fi
[ -d /dev/shm ] && export TMPDIR=/dev/shm
mkdir -p $LOGS

# Each seed has its own process, so that a crash ends only that one.
seq "$first" $((first + ($1 + 999) / 1000 - 1)) | xargs -P "${JOBS:-$(nproc)}" -I{} sh -c '
  MONKEY_SEED={} MONKEY_ACTIONS=1000 "$PROGRAM" >$LOGS/{}.log 2>&1 && echo "seed {}: passed" && exit
  echo "seed {}: FAILED, see $LOGS/{}.log" && exit 1'
