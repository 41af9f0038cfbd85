# Compiles the materials and the light from the sky, and puts them into the engine library. Defines its target `engine`'s
# header shaders.h: a pointer and a size for each, such as SHADERS_LIT_OPAQUE_DATA.
set(folder ${CMAKE_SOURCE_DIR}/src/engine/render/shaders)
set(output ${CMAKE_BINARY_DIR}/shaders)
file(MAKE_DIRECTORY ${output})
file(GLOB includes CONFIGURE_DEPENDS ${folder}/*.glsl)
set(packages)

function(compile_shader name source)
  add_custom_command(OUTPUT ${output}/${name}.filamat DEPENDS ${source} ${includes}
    COMMAND matc -p all -a opengl -o ${output}/${name}.filamat ${source})
  set(packages ${packages} ${output}/${name}.filamat PARENT_SCOPE)
endfunction()

# A template makes one package for each way of blending.
function(compile_blendings name source IS_RICH)
  foreach(BLENDING ${ARGN})
    configure_file(${folder}/${source}.mat.in ${output}/${name}_${BLENDING}.mat @ONLY)
    compile_shader(${name}_${BLENDING} ${output}/${name}_${BLENDING}.mat)
  endforeach()
  set(packages ${packages} PARENT_SCOPE)
endfunction()

foreach(include ${includes})
  configure_file(${include} ${output} COPYONLY)
endforeach()
compile_blendings(Lit Lit 0 opaque masked fade transparent)
compile_blendings(Rich Lit 1 opaque masked fade transparent)
compile_blendings(Unlit Unlit 0 opaque masked transparent)
compile_blendings(Drawing Drawing 0 opaque transparent)
file(GLOB materials CONFIGURE_DEPENDS ${folder}/*.mat)
foreach(material ${materials})
  get_filename_component(name ${material} NAME_WE)
  compile_shader(${name} ${material})
endforeach()

find_package(Python3 REQUIRED COMPONENTS Interpreter)
add_custom_command(OUTPUT ${output}/daylight/daylight_ibl.ktx DEPENDS ${folder}/daylight.py
  COMMAND ${Python3_EXECUTABLE} ${folder}/daylight.py ${output}/daylight.hdr
  COMMAND cmgen -q --format=ktx --size=64 -x ${output}/daylight ${output}/daylight.hdr)

add_custom_command(OUTPUT ${output}/shaders.S ${output}/shaders.h ${output}/shaders.bin
  DEPENDS ${packages} ${output}/daylight/daylight_ibl.ktx
  COMMAND filament-resgen -q -x ${output} -p shaders ${packages} ${output}/daylight/daylight_ibl.ktx)
enable_language(ASM)
set_property(SOURCE ${output}/shaders.S PROPERTY OBJECT_DEPENDS ${output}/shaders.bin)
target_sources(engine PRIVATE ${output}/shaders.S ${output}/shaders.h)
target_include_directories(engine PRIVATE ${output})
