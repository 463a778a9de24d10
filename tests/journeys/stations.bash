# A session server and several people who use it, each with a home and a screen. To be read after
# kit.bash, whose words then speak of the station that was last named by `at`.
need openssl "$build/tests/session_server"

first_home=$home
certificate=$home/server.pem
server_port=0
declare -A home_of display_of running_of

start_server() { # again on the same port after `stop_server`
  rm -f "$first_home/orders" "$first_home/port"
  mkfifo "$first_home/orders" # kept open, since the server ends with it
  exec {orders}<>"$first_home/orders"
  in_background "$build/tests/session_server" "$certificate" "$server_port" \
    <"$first_home/orders" >"$first_home/port"
  server=$!
  expect "the server" grep -q . "$first_home/port"
  server_port=$(<"$first_home/port")
}
stop_server() {
  kill -9 "$server"
  wait "$server"
  return 0
} 2>/dev/null

at() { # STATION
  [ -n "${station:-}" ] && running_of[$station]=${running:-}
  station=$1
  running=${running_of[$1]:-}
  local place=${home_of[$1]}
  jobs_folder=$place/Documents/Quorvex/Jobs
  log=$place/Documents/QuorvexCAT.log
  profile=$place/.config/quorvex/Quorvex.ini
  export HOME=$place XDG_CONFIG_HOME=$place/.config XDG_RUNTIME_DIR=$place/run
  export DISPLAY=${display_of[$1]}
}

# The first one has the journey's own home and screen. The program is started as a new user.
add_station() { # NAME
  local place=$first_home/$1
  if [ -z "${station:-}" ]; then
    home_of[$1]=$first_home display_of[$1]=$DISPLAY
    at "$1"
  else
    mkdir -p -m 700 "$place/run" "$place/.config/quorvex"
    # It ends by itself with its last window, and so takes its socket away.
    Xvfb -displayfd 3 -screen 0 1280x900x24 -nolisten tcp -terminate \
      3>"$place/display" </dev/null >/dev/null 2>&1 &
    expect "a screen" grep -q . "$place/display"
    home_of[$1]=$place display_of[$1]=:$(<"$place/display")
    at "$1"
    in_background openbox --startup "touch $place/managed" </dev/null >/dev/null 2>&1
    expect "a window manager" test -e "$place/managed"
  fi
  printf '[User Info]\nServer=localhost:%s\nCertificate=%s\n' "$server_port" "$certificate" >>"$profile"
  start_program
  focus "New user"
  type_text "$1 Jones"
  answer "New user" Return Return Return
  expect_log "Connected with the session server"
  focus "Total Quorvex"
}

# To be called while realtime runs. The password is "secret".
share_job() {
  focus "Total Quorvex.*RT"
  press alt+t h
  focus "Session settings"
  press alt+p
  type_text secret
  answer "Session settings" Return
  expect "the session's window" window "^Confluxa$"
}
has_fetched() { [ "$(grep -c "have been fetched" "$log")" -ge "$1" ]; } # TIMES

# From "Edit shared doc" or a writer's session, to the first one listed.
join_listed() { # PASSWORD
  answer "^Pick" Down Return
  enter "$1"
}
enter() { # TEXT, into the box that asks for it
  focus "^Quorvex$"
  type_text "$1"
  answer "^Quorvex$" Return
}

# The reporter stops, both leave, and their transcripts are the same.
end_with_text() { # REPORTER SCOPIST TEXT
  local record copy
  at "$1"
  focus "Total Quorvex.*RT"
  screenshot reporter
  stop_realtime
  quit_program
  record=$(realtime_job)
  expect_equal "the text" "$(text_of "$record" | xargs)" "$3"

  at "$2"
  answer "^Quorvex$" Return # "Document host has disconnected."
  expect_closed "Total Quorvex.*ED-RT"
  quit_program
  copy=$jobs_folder/ED-$(basename "$record")
  expect_equal "the scopist's text" "$(text_of "$copy")" "$(text_of "$record")"
  expect_equal "its words" "$(steno_of "$copy")" "$(steno_of "$record")"
  expect_equal "its strokes" "$(strokes_of "$copy")" "$(strokes_of "$record")"
}
