#!/usr/bin/env bash
# Installs what the build needs on a fresh Debian machine. Quick when it is all there.
set -euo pipefail

packages=(
  clang-19 lld-19 libclang-rt-19-dev clang-format clang-tidy cmake ninja-build ccache pkg-config git python3
  libfilament-dev libfilament-tools libsdl2-dev libx11-dev libglm-dev libbullet-dev
  libraqm-dev libharfbuzz-dev libfribidi-dev libfreetype-dev libicu-dev libpcre2-dev
  libpugixml-dev nlohmann-json3-dev libcurl4-openssl-dev zlib1g-dev libzip-dev libturbojpeg0-dev libpng-dev
  libtinygltf-dev libhpdf-dev libtidy-dev libssl-dev libsecret-1-dev libgtest-dev libgmock-dev libbenchmark-dev
  fonts-inter fonts-noto-core fonts-noto-cjk fonts-material-design-icons-iconfont
  xvfb xauth libgl1-mesa-dri
)

missing=()
for package in "${packages[@]}"; do
  [ "$(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0

echo "Installing ${#missing[@]} packages"
as_root() { if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi; }
log=$(mktemp)
if ! { as_root apt-get update && as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"; } >"$log" 2>&1; then
  tail -n 40 "$log" >&2
  exit 1
fi
rm -f "$log"
