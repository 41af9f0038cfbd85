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

  vec4 Develop(vec4 color) {
    // Blended surfaces come multiplied by their alpha, with highlights on top.
    float share = max(color.a, min(max(color.r, max(color.g, color.b)), 1.0));
    vec3 light = clamp(Film(color.rgb / max(share, 1e-4)), 0.0, 1.0);
    vec3 coded = mix(1.055 * pow(light, vec3(1.0 / 2.4)) - 0.055, 12.92 * light, lessThan(light, vec3(0.0031308)));
    // Less than a step of noise keeps wide soft gradients from showing bands.
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5;
    return vec4((coded + noise / 255.0) * share, color.a);
  }

  // The generated main() begins with this call, in the passes that draw colours and in no other. It lights the surface
  // and ends; what follows it in main() has nothing left to do.
  #define computeShadingParams() computeShadingParams(); \
    MaterialInputs surface; initMaterial(surface); material(surface); \
    fragColor = Develop(evaluateMaterial(surface)); if (true) return
