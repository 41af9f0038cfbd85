# with_progress STEP COMMAND...: runs the command and says how far it is, by the lines "[done/all] what" that it prints.
# A terminal shows one moving line; anything else gets a line for each quarter. The command's own words are shown only
# when it fails.
with_progress() {
  local step=$1 log status=0
  shift
  log=$(mktemp)
  "$@" 2>&1 | tee "$log" | show_progress "$step" || status=$?
  [ "$status" = 0 ] || grep -vE '^\[[0-9]+/[0-9]+\]' "$log" | tail -n 200 >&2
  rm -f "$log"
  return "$status"
}

show_progress() {
  local line text quarter said=0 before=0 counted='^\[([0-9]+)/([1-9][0-9]*)\] (.*)'
  if [ -t 1 ]; then printf '%s' "$1"; else echo "$1"; fi
  while IFS= read -r line; do
    [[ $line =~ $counted ]] || continue
    local done=${BASH_REMATCH[1]} all=${BASH_REMATCH[2]} what=${BASH_REMATCH[3]}
    # What a build says of each file is too much; our own tools say it in small letters.
    case $what in [a-z]*) text="$1, $what" ;; *) text=$1 ;; esac
    if [ "$all" = 100 ]; then text+=": $done %"; else text+=": $done of $all, $((100 * done / all)) %"; fi
    if [ -t 1 ]; then
      printf '\r\033[K%s' "$text"
      continue
    fi
    [ "$done" -ge "$before" ] || said=0 # a new count has begun
    before=$done quarter=$((4 * done / all))
    if [ "$all" -ge 20 ] && [ "$quarter" -gt "$said" ] && [ "$quarter" -lt 4 ]; then said=$quarter && echo "$text"; fi
  done
  if [ -t 1 ]; then printf '\r\033[K%s: done\n' "$1"; fi
}
