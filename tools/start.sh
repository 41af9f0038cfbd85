#!/usr/bin/env bash
# tools/start.sh [VALUE...] [LINK]: opens the application as ./run has built it, with a backend of its own unless the
# values name one. The desktop calls this for the application's links.
set -euo pipefail
cd "$(dirname "$0")/.."
named=
for value; do case $value in --server | --server=*) named=yes ;; esac; done
if [ -z "$named" ]; then
  # The backend says where it is, the first time after publishing the designs, which takes a slow disk a while. It ends
  # with the application, which takes this process over.
  exec {backend}< <(exec build/release/bin/marbelvine-backend --with-parent --designs build/package/Designs)
  read -r -t 120 -u "$backend" server || { echo "The backend didn't start: going on without it"; server=none; }
  exec {backend}<&-
  set -- --server "${server:-none}" "$@"
  export MARBELVINE_STARTER=$PWD/tools/start.sh
fi
exec build/release/bin/marbelvine "$@"
