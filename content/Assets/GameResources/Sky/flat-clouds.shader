// A single thin layer of clouds, from any picture of them: its alpha is how much there is.
precision highp sampler2D;
#pragma queue 2600
#pragma depth test
#pragma property texture _CloudSampler
#pragma property texture _CloudColorSampler
#pragma property color _Color = #ffffff
// 0: the picture goes around the horizon; 1: around the zenith.
#pragma property float _Mapping = 0
// How much of the picture is there, and how soon that is opaque.
#pragma property float _Mask = 0.75
#pragma property float _AlphaSaturation = 3
// What lies on the way to the sun, so far away, takes so much of its light.
#pragma property float _StepSize = 0.002
#pragma property float _Attenuation = 1
// The shares of the sun and of the sky in their colour.
#pragma property float _LightColorMultiplier = 3
#pragma property float _SkyColorMultiplier = 4
#pragma property float _HeightOffset = 0
#pragma property float _HorizonTransparent = 0.001
#pragma property vector _SunDirSize = [0.321, 0.766, -0.557, 1]
#pragma property vector _uNimbLightColor = [1, 1, 1, 1]
#pragma property vector _DayHorizonColor = [0.75, 0.9, 1, 0.5]
#pragma property vector _NightHorizonColor = [0, 0, 0, 0]

#pragma vertex
out vec2 at;
out vec2 toSun;
out float height;
flat out int hasColors;
void main()
{
    gl_Position = (ToView * vec4(position, 0)).xyww;
    bool isAround = _Mapping > 0.5;
    at = isAround ? cornerExtra : corner;
    at.y -= _HeightOffset;
    vec3 right = normalize(vec3(position.z, 1e-4, -position.x));
    toSun = _StepSize * (isAround ? _SunDirSize.xz : vec2(dot(right, _SunDirSize.xyz), _SunDirSize.y));
    height = position.y * 2.0;
    hasColors = textureSize(_CloudColorSampler, 0).x > 1 ? 1 : 0;
}

#pragma fragment
precision highp float;
in vec2 at;
in vec2 toSun;
in float height;
flat in int hasColors;
void main()
{
    float much = clamp((texture(_CloudSampler, at).a + _Mask - 1.0) * _AlphaSaturation, 0.0, 1.0);
    float light = exp(-_Attenuation * texture(_CloudSampler, at + toSun).a);
    vec3 color = _uNimbLightColor.rgb * light * _LightColorMultiplier;
    color += (_DayHorizonColor.rgb + _NightHorizonColor.rgb) * _SkyColorMultiplier;
    color *= _Color.rgb / (_LightColorMultiplier + _SkyColorMultiplier);
    if (hasColors > 0) color *= texture(_CloudColorSampler, at).rgb;
    much *= smoothstep(0.0, 0.1 + _HorizonTransparent, height);
    result = vec4(min(color, _Color.a), _Color.a) * much;
}
