#!/bin/sh
# Makes the movies of this folder.
set -eu
cd "$(dirname "$0")"

plain="-pix_fmt yuv420p -map_metadata -1 -fflags +bitexact -flags +bitexact"
theora="-c:v libtheora -q:v 10 -c:a libvorbis -q:a 0"

# 30 frames a second. Each half second has one colour: red, green, blue, yellow. The upper half is grey, four
# levels brighter in each frame. The sound is a tone in the first half of every other second.
colors() {
  name=$1 seconds=$2 soundSeconds=$3
  shift 3
  step='floor(N/15)'
  top='if(lt(Y,16),4*N,255*'
  paint="r='$top(eq($step,0)+eq($step,3)))':g='${top}mod($step,2))':b='${top}eq($step,2))'"
  ffmpeg -v error -y -f lavfi -i "color=s=32x32:r=30:d=$seconds,format=gbrp,geq=$paint" \
    -f lavfi -i "aevalsrc='0.5*sin(2*PI*500*t)*lt(mod(t,2),0.5)':s=16000:d=$soundSeconds" $plain -g 12 "$@" "$name"
}

colors colors.ogv 2 2 $theora
colors colors.mp4 2 2 -c:v libx264 -crf 10 -c:a aac -b:a 12k -movflags +faststart
colors colors.mpg 2 2 -c:v mpeg2video -q:v 2 -bf 2 -c:a mp2 -b:a 8k
colors colors.avi 2 2 -c:v mpeg4 -q:v 2 -c:a mp2 -b:a 8k
colors colors.webm 0.5 0.5 -c:v libvpx -an
colors long-sound.ogv 1 2.5 $theora
ffmpeg -v error -y -i colors.ogv -vn -c:a copy -fflags +bitexact sound-only.ogv

# Black and silent, but white with a tone in the first 0.4 seconds of every 12. The Theora encoder leaves out
# frames that repeat the one before.
minute() {
  name=$1
  shift
  ffmpeg -v error -y -f lavfi -i "color=s=16x16:r=15000/1001:d=61,format=gray,geq='255*lt(mod(T,12),0.4)'" \
    -f lavfi -i "aevalsrc='0.5*sin(2*PI*500*t)*lt(mod(t,12),0.4)':s=8000:d=61" $plain -g 100 "$@" "$name"
}

minute minute.ogv $theora
minute minute.mp4 -c:v libx264 -bf 0 -c:a aac -b:a 8k

# One frame of an odd size: red, with a blue last column and last row.
corner() {
  name=$1 layout=$2
  shift 2
  blue='max(gte(X,W-1),gte(Y,H-1))'
  paint="lum='if($blue,41,81)':cb='if($blue,240,90)':cr='if($blue,110,240)':i=nearest"
  ffmpeg -v error -y -f lavfi -i "color=s=34x24,scale=33x23,format=yuv${layout}p,geq=$paint" \
    -frames:v 1 -fflags +bitexact -flags +bitexact "$@" "$name"
}

for layout in 420 422 444; do corner odd-$layout.ogv $layout -c:v libtheora -q:v 10; done
corner odd.avi 420 -c:v ffv1

# A format that is recognised as a movie only by its contents.
ffmpeg -v error -y -i colors.mpg -t 0.3 -c copy -fflags +bitexact colors.ts

# Two frames with 8 bits a pixel, red and blue, each by its own palette.
ffmpeg -v error -y -f lavfi -i "color=s=4x4:r=2:d=1,format=rgb24,geq=r='255*not(N)':g=0:b='255*N',split[a][b];
  [a]palettegen=stats_mode=single[p];[b][p]paletteuse=new=1" \
  -c:v rawvideo -pix_fmt pal8 -fflags +bitexact -flags +bitexact palette.avi
