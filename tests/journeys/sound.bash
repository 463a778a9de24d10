# A sound server of the journey's own, to be read after kit.bash. The room has eight places; a
# microphone hears one of them. What the program plays goes to the headphones.
need pulseaudio pactl pacat parec sox soxi

start_sound_server() {
  in_background pulseaudio -n --daemonize=no --exit-idle-time=-1 --use-pid-file=no \
    --disable-shm=yes --realtime=no --high-priority=no \
    -L "module-native-protocol-unix socket=$home/sound auth-anonymous=1" \
    -L "module-null-sink sink_name=room rate=44100 channels=8 norewinds=1 channel_map=$(echo aux{0..7} | tr ' ' ,)" \
    -L "module-null-sink sink_name=headphones rate=44100 channels=1 norewinds=1" \
    </dev/null >"$home/sound.log" 2>&1
  sound_server=$!
  expect "the sound server" pactl set-default-sink headphones
}

microphones=()
plug_in() { # PLACE, from 0
  microphones[$1]=$(pactl load-module module-remap-source "source_name=microphone$1" \
    "source_properties=device.description=Microphone$1" master=room.monitor channels=1 \
    "master_channel_map=aux$1" channel_map=mono remix=no) || fail "microphone $1"
}
unplug() { pactl unload-module "${microphones[$1]}"; }

hum() { # PLACE HERTZ, from now on
  sox -n -r 44100 -c 1 -b 16 -t raw "$home/hum$1" synth 200 sine "$2" vol 0.5
  in_background pacat -d room --raw --rate=44100 --channels=1 "--channel-map=aux$1" --no-remix \
    --latency-msec=300 "$home/hum$1" </dev/null 2>/dev/null
}

milliseconds_of() { soxi -D "$1" | awk '{ printf "%d", $1 * 1000 }'; }
lasts() { [ "$(milliseconds_of "$1")" -ge "$2" ]; } # FILE MILLISECONDS
# Whether most of what is loud in a file, or in its last seconds, lies around a pitch.
has_pitch() { # FILE HERTZ [SECONDS]
  sox "$1" -n ${3:+trim -$3} sinc $(($2 - 100))-$(($2 + 100)) stat 2>&1 |
    awk '/^RMS +amplitude/ { found = $3 > 0.1 } END { exit !found }'
}
is_playing() { pactl list sink-inputs | grep -q 'media.name = "Playback"'; }
is_silent() { ! is_playing; }
