// Fog over a map: a bank of cloud where nobody has been, a thin mist where nobody is now. It lies over all of the
// screen, so it has to be cheap: two colours of the hour, and single numbers until the end.
#pragma queue 3000
#pragma depth none
#pragma property texture _Clouds
#pragma property vector _characterLightColor = [1, 1, 1, 1]
#pragma property vector _characterAmbientLightColor = [0.4, 0.4, 0.45, 1]
#pragma property float _characterDayNightFactor = 0
// From what it was, at 0, to what it is.
#pragma property float _BlendFactor = 1
// How large the clouds are.
#pragma property float _Ratio = 1
// How much of `_MainTex` a unit of the world is.
#pragma property vector _Unit

#pragma vertex
out highp vec2 high;
out highp vec2 low;
out vec2 wisp;
flat out vec4 shade, glow; // the colours
flat out float day;
void main()
{
    Place();
    day = 1.0 - _characterDayNightFactor;
    vec3 lit = _characterLightColor.rgb;
    shade = vec4(1.05 * _characterAmbientLightColor.rgb + day * lit * vec3(0.17, 0.22, 0.28), 1);
    shade.rgb *= mix(vec3(1), lit, day); // golden in the afternoon
    glow = min(shade + vec4(0.7 * lit, 0), 1.0);
    float size = _Ratio > 0.0 ? _Ratio : 1.0;
    vec2 at = place.xy / size;
    wisp = 2.4 * size * _Unit.xy;
    high = at / 67.0 + vec2(0.003, 0.001) * _Time.y;
    low = at / 29.0 + vec2(0.009, -0.001) * _Time.y;
}

#pragma fragment
in highp vec2 high;
in highp vec2 low;
in vec2 wisp;
flat in vec4 shade, glow;
flat in float day;
void main()
{
    vec3 clouds = texture(_Clouds, high).rgb + texture(_Clouds, low).rgb; // height, light and mist, up to 2

    // Wisps break the outline of what was seen, whose pixels are large.
    vec4 fog = texture(_MainTex, uv + (clouds.br - 1.0) * wisp);
    vec2 seen = mix(fog.rg, fog.ba, _BlendFactor); // now, and ever

    // High clouds are the last to go. Their shadow lies on the sea around them.
    float depth = 0.65 + 0.35 * clouds.r - 1.5 * seen.y;
    float bank = clamp(depth * 3.0, 0.0, 1.0);
    bank *= bank;
    float shadow = clamp(0.4 + 0.7 * depth, 0.0, 0.4);
    float mist = (1.0 - seen.x) * (0.2 + 0.17 * clouds.b);
    float light = mix(0.4 - shadow, 0.28 * clouds.g * clouds.g, bank);
    result = mix(shade, glow, light) * mix(mist + shadow, 1.0, bank);
    // By day, clouds that one doesn't see drift over land and sea.
    float dark = 0.1 * day * (1.0 - bank) * clamp(4.0 * clouds.r - 5.0, 0.0, 1.0);
    result = mix(result, vec4(0, 0, 0, 1), dark);
}
