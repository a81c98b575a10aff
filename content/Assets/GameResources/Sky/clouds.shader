// Clouds all around the horizon, infinitely far away. Of their picture, red goes from a cloud's belly to its top, green is
// where light catches its edges, and blue how soon it comes.
precision highp sampler2D;
#pragma queue 2600
#pragma depth test
#pragma property texture _CloudTexture
// Bellies, tops and edges. The alpha of the last is that of all.
#pragma property color _Darkness = #b4cbe6
#pragma property color _Bright = #ffffff
#pragma property color _CloudColor = #ffffff
// From 0, none, to 1.
#pragma property float _Covarage = 0.65
// How far they have drifted, in rounds, and how far the picture is turned, in degrees.
#pragma property float _CloudSpeed = 0
#pragma property float _CloudDirection = 0
#pragma property float _HeightOffset = 0
#pragma property float _ColorCorrection = 1
#pragma property vector _SunDirSize = [0.321, 0.766, -0.557, 1]
#pragma property vector _MoonDirSize = [0.0326, -0.9446, -0.3267, 53]
#pragma property vector _uNimbNightParams = [0, 0, 0, 0]
// Lightning: a sheet of pictures that tell where it shines, and which of them it is now.
#pragma keyword CLOUD_LIGHT
#pragma property texture _CloudMaskTexture
#pragma property float _SequenceX = 1
#pragma property float _SequenceY = 1
#pragma property float _SerialNumber = 0
#pragma property color _CloudLightColor = #e8e4ff
#pragma property color _DarkColor = #1a1c3c
#pragma property float _CloudLightStrength = 1
#pragma property float _CloudLightRangeStrength = 1
#pragma property float _CloudGrowLightStrength = 1
#pragma property float _CloudDarkStrength = 0

#pragma vertex
out vec2 at;
out float shine;
flat out vec4 belly;
flat out vec3 toTop;
flat out float few;
void main()
{
    // Above the picture there is nothing to draw: what lies there of the dome is pulled down to its edge.
    const float HIGHEST = 32.0 / 90.0;
    float height = min(corner.y, HIGHEST * (1.0 + _HeightOffset));
    at = vec2(corner.x + _CloudSpeed + _CloudDirection / 360.0, height / HIGHEST - _HeightOffset);
    vec2 angle = radians(vec2(270.0 - corner.x * 360.0, height * 90.0));
    vec3 way = vec3(cos(angle.x) * cos(angle.y), sin(angle.y), sin(angle.x) * cos(angle.y));
    gl_Position = (ToView * vec4(way, 0)).xyww;

    // Near the sun, and near the moon at night, edges shine.
    vec2 near = max(way * mat2x3(_SunDirSize.xyz, _MoonDirSize.xyz), 0.0);
    near *= near;
    shine = 0.5 + 0.9 * dot(near * near, vec2(clamp(1.0 + 3.0 * _SunDirSize.y, 0.0, 1.0), _uNimbNightParams.y));

    // Once here rather than for each pixel.
    belly = vec4(_Darkness.rgb, 1) * _CloudColor.a;
    toTop = (_Bright.rgb - _Darkness.rgb) * _CloudColor.a;
    few = 1.0 - _Covarage;
}

#pragma fragment
precision highp float;
in vec2 at;
in float shine;
flat in vec4 belly;
flat in vec3 toTop;
flat in float few;
void main()
{
    vec4 cloud = texture(_CloudTexture, vec2(at.x, max(at.y, 0.0)));
    cloud *= clamp(cloud.a * 8.0 - 3.5, 0.0, 1.0) / max(cloud.a, 0.1); // sharp edges, however near they are
    result = belly * cloud.a;
    result.rgb += toTop * cloud.r;
    result.rgb += (_CloudColor.rgb - result.rgb) * min(cloud.g * shine, 1.0);
#ifdef CLOUD_LIGHT
    vec2 size = vec2(_SequenceX, _SequenceY);
    vec2 frame = vec2(mod(_SerialNumber, size.x), size.y - 1.0 - floor(_SerialNumber / size.x));
    float light = textureLod(_CloudMaskTexture, (frame + vec2(fract(at.x), at.y)) / size, 0.0).r;
    light = min(light * _CloudLightRangeStrength, 1.0);
    result.rgb = mix(result.rgb, _DarkColor.rgb * result.a, min((1.0 - light) * _CloudDarkStrength, 1.0));
    result.rgb += _CloudLightColor.rgb * light * (_CloudLightStrength * 0.5 * cloud.a + _CloudGrowLightStrength * cloud.g);
#endif
    result.rgb = min(result.rgb * _ColorCorrection, result.a);
    result *= clamp((cloud.b - few * cloud.a) * 9.0, 0.0, 1.0) * clamp(cloud.r * 4.0 + 0.05, 0.0, 1.0); // bellies are hazy
}
