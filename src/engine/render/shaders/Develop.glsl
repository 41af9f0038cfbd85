  // Light becomes a picture's colours here, in each material, so that unlit surfaces, the interface and see-through
  // pictures keep their exact colours beside lit ones, and no pass over the whole screen is needed for it.
  vec3 Film(vec3 light) {
    // A little of the haze goes, which deepens colours; the brightest parts run out softly and turn white.
    float lowest = min(light.r, min(light.g, light.b));
    light -= lowest < 0.04 ? lowest - 12.5 * lowest * lowest : 0.02;
    float peak = max(light.r, max(light.g, light.b));
    const float start = 0.76;
    if (peak > start) {
      float newPeak = 1.0 - (1.0 - start) * (1.0 - start) / (peak + 1.0 - 2.0 * start);
      light = mix(vec3(newPeak), light * (newPeak / peak), 1.0 / (0.15 * (peak - newPeak) + 1.0));
    }
    return light;
  }

  // `shade` darkens what the film gave: before it, the film would press the shades on a white wall flat.
  vec4 Develop(vec4 color, float shade) {
    // Blended surfaces come multiplied by their alpha, with highlights on top, which hide what is behind them.
    float share = max(color.a, min(max(color.r, max(color.g, color.b)), 1.0));
    vec3 light = clamp(Film(color.rgb / max(share, 1e-4)), 0.0, 1.0) * shade;
    vec3 coded = mix(1.055 * pow(light, vec3(1.0 / 2.4)) - 0.055, 12.92 * light, lessThan(light, vec3(0.0031308)));
    // Less than a step of noise keeps wide soft gradients from showing bands.
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5;
    return vec4((coded + noise / 255.0) * share, share);
  }

#if defined(HAS_DIRECTIONAL_LIGHTING) && defined(HAS_SHADOWING)
  #define SeenBySun() ((frameUniforms.directionalShadows & 1u) != 0u && (frameUniforms.cascades & 0x100u) != 0u \
    ? shadow(light_shadowMap, 0u, getCascadeLightSpacePosition(0u)) : 1.0)
#else
  #define SeenBySun() 1.0
#endif

  // What is left of the light in a room: under furniture, and in corners, where white walls would show too little of it.
  // A surface that nothing shades keeps all, wherever the sun of this sample stands.
  float Shade(float depth, float seen, float facing, float openness) {
    return (1.0 - depth * (1.0 - seen) * smoothstep(0.0, 0.7, facing)) * mix(1.0, openness, 0.44);
  }

  // A sun too faint to be seen stands for a room's shade: see Lighting.cpp.
#if defined(HAS_DIRECTIONAL_LIGHTING)
  #define AddSun(pixel, light, shade) { Light sun = getDirectionalLight(); float seen = SeenBySun(); \
    if (sun.colorIntensity.w >= 0.002) light += sun.NoL > 0.0 ? surfaceShading(pixel, sun, seen) : vec3(0.0); \
    else if (sun.colorIntensity.w > 0.0) shade = Shade(sun.colorIntensity.r, seen, sun.NoL, evaluateSSAO()); }
#else
  #define AddSun(pixel, light, shade)
#endif
#if defined(HAS_DYNAMIC_LIGHTING)
  #define AddLamps(pixel, light) evaluatePunctualLights(pixel, light)
#else
  #define AddLamps(pixel, light)
#endif
#if defined(BLEND_MODE_FADE)
  #define Faded(surface, light) (light * surface.baseColor.a)
#else
  #define Faded(surface, light) light
#endif

  // The generated main() begins with this call, in the passes that draw colours and in no other. It lights the surface
  // and ends; what follows it in main() has nothing left to do.
  #define computeShadingParams() computeShadingParams(); \
    MaterialInputs surface; initMaterial(surface); material(surface); \
    PixelParams pixel; getPixelParams(surface, pixel); \
    vec3 light = vec3(0.0); float shade = 1.0; \
    evaluateIBL(surface, pixel, light); AddLamps(pixel, light); AddSun(pixel, light, shade); \
    vec4 lit = vec4(Faded(surface, light), computeDiffuseAlpha(surface.baseColor.a)); addEmissive(surface, lit); \
    fragColor = Develop(lit, shade); if (true) return
