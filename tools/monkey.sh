#!/usr/bin/env bash
# tools/monkey.sh ACTIONS [FIRST_SEED [anything|walls|furniture|devices]]: random use under the sanitizers, on every core.
set -euo pipefail
cd "$(dirname "$0")/.."
case ${3:-anything} in  # walls and furniture do as much in each of several homes
  anything) name=test_app_monkey each=1000 GTEST_FILTER=Monkeys.* ;;
  walls) name=test_app_editor_plan2d each=200 GTEST_FILTER=WallChanges.Random* ;;
  furniture) name=test_app_editor_furnishing each=50 GTEST_FILTER=RandomMoves.* ;;
  devices) name=test_app_sync each=40 GTEST_FILTER=TwoDevicesJourney.* ;;
  *) set -- ;;
esac
[ $# -ge 1 ] || exec sed -n '2s/^# //p' tools/monkey.sh
first=${2:-1}
export PROGRAM=${PROGRAM:-} LOGS=build/monkey ACTIONS=$each GTEST_FILTER LSAN_OPTIONS=suppressions=$PWD/tests/leaks.txt
if [ -z "$PROGRAM" ]; then  # else one that is built already
  tools/setup.sh
  tools/build.sh "Making the catalog" release package
  tools/build.sh "Building with the sanitizers" sanitize $name
  PROGRAM=build/sanitize/bin/$name
fi
[ -d /dev/shm ] && export TMPDIR=/dev/shm
mkdir -p $LOGS

# Each seed has its own process, so that a crash ends only that one.
seq "$first" $((first + ($1 + each - 1) / each - 1)) | xargs -P "${JOBS:-$(nproc)}" -I{} sh -c '
  SEED={} "$PROGRAM" >$LOGS/{}.log 2>&1 && grep -q " OK " $LOGS/{}.log && echo "seed {}: passed" && exit
  echo "seed {}: FAILED, see $LOGS/{}.log" && exit 1'
