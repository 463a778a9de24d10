#!/bin/bash
# Finds what is declared and never connected: a dialog that nothing opens, a command without code, a
# service that nobody offers, a hook that the program leaves unset, a setting that nothing but its
# page reads.
#
#   bash tests/nothing_idle.sh SOURCE_FOLDER
set -u
shopt -s extglob
cd "$1" || exit 1
idle=0
report() { echo "$1"; idle=1; }

code=$(find src \( -name '*.cpp' -o -name '*.h' \) -exec cat {} +)
# Prints the names on its input that never stand between the two patterns in a text.
lacking() { # BEFORE AFTER [TEXT]
  grep -vxFf <(grep -oP -- "$1\K\w+(?=$2)" <<<"${3:-$code}" | sort -u)
}

for name in $(grep -rhoP '^(dialog|page) (\d+ )?\K\w+' resources/dialogs | lacking 'dlg::k' ''); do
  report "Nothing opens the dialog $name."
done

# Those of a family, such as Macro2, are named by their first and last.
for name in $(grep -hoP '^\d+ \| \K\w*[a-z](?= )' resources/commands.txt | lacking 'cmd::k' ''); do
  report "Nothing runs the command $name."
done

for name in $(grep -hoP '^class \K\w+(?= \{)' src/windows/frame/services/!(services).h |
  lacking 'Offer<' '>'); do
  report "Nobody offers the service $name."
done

hooks=$(perl -0ne 'print "$2\n" while /^( *)struct \w*(?:Hooks|Host|Dialogs|Links) \{(.*?)^\1\};/msg' <<<"$code" |
  perl -0ne 'print "$1\n" while /std::function<[^;]*?>\s+(\w+);/g')
for name in $(lacking '(\.|->)' ' =' <<<"$hooks"); do report "Nothing sets the hook $name."; done

readers=$(find src \( -name '*.cpp' -o -name '*.h' \) ! -path 'src/windows/settings/*' \
  ! -name settings_keys.h ! -name user_settings.h -exec cat {} +)
for name in $(grep -rhoP '\bBind\w*\((k\w+, )+[\w.()>-]*\.\K\w+(?=[,)])' src/windows/settings | sort -u |
  lacking '(\.|->|::)' '' "$readers"); do
  report "Nothing reads the setting $name."
done
exit $idle
