# A printer for journeys: a queue of their own, which keeps what it gets as $spool/d00001-001 and
# so on. What the program asks the desktop to open is listed in $home/opened.
PATH=$PATH:/usr/sbin
need cupsd lpadmin pdftotext pdfinfo

start_printer() {
  local cups=$home/cups
  spool=$cups/spool
  mkdir -p "$spool" "$cups/tmp" && chmod 755 "$home"
  printf '%s\n' "Listen $cups/socket" "PreserveJobFiles Yes" "Browsing No" \
    "<Policy default>" "<Limit All>" "Order deny,allow" "</Limit>" "</Policy>" >"$cups/cupsd.conf"
  printf '%s\n' "FileDevice Yes" "RequestRoot $spool" "TempDir $cups/tmp" "Printcap $cups/printcap" \
    {ServerRoot,StateDir,CacheDir}" $cups" {Access,Error,Page}"Log $cups/log" >"$cups/files.conf"
  in_background cupsd -f -c "$cups/cupsd.conf" -s "$cups/files.conf" </dev/null >/dev/null 2>&1
  export CUPS_SERVER=$cups/socket
  expect "a printer" lpadmin -p paper -E -v file:///dev/null
}

# In place of a program that shows PDF files.
mkdir "$home/bin"
printf '#!/bin/sh\necho "$1" >>"%s"\n' "$home/opened" >"$home/bin/xdg-open"
chmod +x "$home/bin/xdg-open"
PATH=$home/bin:$PATH

pages_of() { pdfinfo "$1" | sed -n 's/^Pages: *//p'; }
has_text() { pdftotext -layout "$1" - | grep -q -- "$2"; }
