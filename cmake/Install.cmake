# The program finds what comes with it in its own folder, so it goes to one below lib, and bin gets
# a link.
set(home lib/quorvex)
install(TARGETS quorvex DESTINATION ${home})
foreach(folder Documentation Spell)
  install(DIRECTORY ${PROJECT_BINARY_DIR}/${folder} DESTINATION ${home})
endforeach()
file(MAKE_DIRECTORY ${PROJECT_BINARY_DIR}/links)
file(CREATE_LINK ../${home}/quorvex ${PROJECT_BINARY_DIR}/links/quorvex SYMBOLIC)
install(FILES ${PROJECT_BINARY_DIR}/links/quorvex DESTINATION bin)

install(FILES resources/desktop/quorvex.desktop resources/desktop/quorvex_print.desktop
        DESTINATION share/applications)
install(FILES resources/desktop/quorvex.xml DESTINATION share/mime/packages)
install(FILES resources/desktop/70-quorvex-writers.rules DESTINATION lib/udev/rules.d)
# An icon has no room for the name below the emblem.
file(READ resources/emblem.svg icon)
string(REPLACE [[width="320" height="200" viewBox="0 0 320 200"]]
               [[width="136" height="136" viewBox="92 16 136 136"]] icon "${icon}")
file(WRITE ${PROJECT_BINARY_DIR}/links/quorvex.svg "${icon}")
install(FILES ${PROJECT_BINARY_DIR}/links/quorvex.svg
        DESTINATION share/icons/hicolor/scalable/apps)

# Libraries are found in the program itself; what else it needs stands last in the list of packages.
file(STRINGS scripts/packages.txt packages)
list(FIND packages "# What the program uses when it runs" first)
list(SUBLIST packages ${first} -1 packages)
list(FILTER packages INCLUDE REGEX "^[a-z]")
list(JOIN packages ", " CPACK_DEBIAN_PACKAGE_DEPENDS)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CPACK_DEBIAN_PACKAGE_SECTION editors)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_CONTACT "The Quorvex developers")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Turns steno strokes into transcripts and captions")
set(CPACK_PACKAGE_DESCRIPTION
    "For court reporters, captioners and scopists: realtime translation, editing, print and PDF.")
include(CPack)
