// Fog over a map: a bank of cloud where nobody has been, a thin mist where nobody is now.
#pragma queue 3000
#pragma depth none
#pragma property texture _Clouds
#pragma property color _Shade = #30265a
#pragma property color _Body = #6a4c8a
#pragma property color _Glow = #d48a9c
#pragma property color _Mist = #6a5490
// From what it was, at 0, to what it is.
#pragma property float _BlendFactor = 1
// How large the clouds are.
#pragma property float _Ratio = 1
#pragma fragment
void main()
{
    highp vec2 at = place.xy / (_Ratio > 0.0 ? _Ratio : 1.0);
    highp float time = _Time.y;
    vec4 broad = texture(_Clouds, at / 67.0 + vec2(0.003, 0.0008) * time);
    vec4 small = texture(_Clouds, at / 29.0 + vec2(0.009, -0.001) * time);
    float height = 0.6 * broad.r + 0.4 * small.r;
    float light = 0.5 * broad.g + 0.5 * small.g;

    // Wisps break its outline, which is only as fine as the picture of what was seen.
    highp vec2 wisp = (vec2(small.b, broad.b) - 0.5) * 3.0 / vec2(textureSize(_MainTex, 0));
    vec4 fog = texture(_MainTex, uv + wisp);
    vec2 seen = mix(fog.rg, fog.ba, _BlendFactor); // now, and ever

    // High clouds are the last to go. Their shadow lies on the sea around them.
    float depth = 0.65 + 0.7 * height - 1.5 * seen.y;
    float bank = smoothstep(0.0, 0.35, depth);
    vec4 mist = _Mist * (1.0 - seen.x) * (0.2 + 0.35 * small.b);
    mist = mix(mist, _Shade, 0.5 * smoothstep(-0.6, 0.1, depth));
    vec4 cloud = mix(mix(_Shade, _Body, light), _Glow, light * light * light * 0.6);
    result = mix(mist, cloud, bank);
}
