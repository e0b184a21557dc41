# The libraries that the client stands on, all from the distribution (packages.txt).
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(fmt REQUIRED)
find_package(GTest REQUIRED)
find_package(Protobuf REQUIRED)

function(system_library target)
  pkg_check_modules(${target} REQUIRED IMPORTED_TARGET GLOBAL ${ARGN})
  add_library(${target} ALIAS PkgConfig::${target})
endfunction()

add_library(glm INTERFACE)
target_compile_definitions(glm INTERFACE GLM_FORCE_XYZW_ONLY GLM_FORCE_CTOR_INIT GLM_ENABLE_EXPERIMENTAL)

system_library(crypto libcrypto)
system_library(pugixml pugixml)
find_package(nlohmann_json REQUIRED)
system_library(zlib zlib)
system_library(gles egl glesv2)
system_library(sdl2 sdl2)
system_library(pictures libpng libturbojpeg)
