#!/bin/sh
# Makes the sounds of this folder: half a second of a 500 Hz tone each, as bare MP3 frames.
set -eu
cd "$(dirname "$0")"

tone() {
  ffmpeg -v error -y -f lavfi -i "aevalsrc='0.5*sin(2*PI*500*t)':s=$2:d=0.5" -ac "$3" -b:a 32k \
    -id3v2_version 0 -write_xing 0 -fflags +bitexact -flags +bitexact "$1"
}

tone stereo-32000.mp3 32000 2
tone mono-16000.mp3 16000 1
