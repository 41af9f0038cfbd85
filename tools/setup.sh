#!/usr/bin/env bash
# Installs what the build needs on a fresh Debian machine. Quick when it is all there.
set -euo pipefail

packages=(
  clang-19 lld-19 libclang-rt-19-dev clang-format clang-tidy cmake ninja-build ccache pkg-config git python3
  libfilament-dev libfilament-tools libsdl2-dev libx11-dev libglm-dev libbullet-dev
  libraqm-dev libharfbuzz-dev libfribidi-dev libfreetype-dev libicu-dev libpcre2-dev
  libpugixml-dev nlohmann-json3-dev libcurl4-openssl-dev zlib1g-dev libzip-dev libturbojpeg0-dev libpng-dev
  libavformat-dev libavcodec-dev libswscale-dev libswresample-dev
  libtinygltf-dev libhpdf-dev libtidy-dev libssl-dev libsecret-1-dev libgtest-dev libgmock-dev libbenchmark-dev
  libcpp-httplib-dev libsqlite3-dev libassimp-dev libembree-dev
  fonts-inter fonts-noto-core fonts-noto-cjk fonts-symbola fonts-material-design-icons-iconfont
  xvfb xauth libgl1-mesa-dri xdg-utils zenity libnotify-dev
  qpdf poppler-utils libimage-exiftool-perl
)

missing=()
for package in "${packages[@]}"; do
  # One line for each architecture that it is there for.
  dpkg-query -W -f '${db:Status-Status}\n' "$package" 2>/dev/null | grep -x installed > /dev/null || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0

as_root() { if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi; }
# The installer's own share, in the form that progress.sh reads.
install() {
  echo "[0/100] looking them up"
  as_root apt-get update &&
    as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends -o APT::Status-Fd=1 "${missing[@]}" |
    sed -uE 's/^dlstatus:[^:]*:([0-9]+).*/[\1\/100] fetching/; s/^pmstatus:[^ ]*:([0-9]+)\.[0-9]+:.*/[\1\/100] unpacking/'
}
source "$(dirname "$0")/progress.sh"
with_progress "Installing ${#missing[@]} packages" install
