// How much of the sun's light the air sends towards the eye: a picture with the height of the view from left to right,
// and that of the sun from bottom to top. Red, green and blue are what comes from all around, and alpha is what comes
// from where the sun is.
//
// Light is scattered once on its way, as Nishita and others have it ("Display of the Earth Taking into Account
// Atmospheric Scattering", 1993). Above that, ozone takes some orange away, without which dusk would turn green. All is
// in kilometres.
precision highp float;
#pragma property vector _uNimbRayleigh = [0.0058, 0.0135, 0.0331, 1]
#pragma fragment
const float GROUND = 6360.0, TOP = 6440.0;
const float DUST = 0.004;
const vec3 OZONE = vec3(0.00065, 0.00188, 0.00009);
const int STEPS = 16;

// Of clean air, dust and ozone, as thick as they are at that height.
vec3 Air(float height)
{
    return vec3(exp(-height / 8.0), exp(-height / 1.2), max(1.0 - abs(height - 25.0) / 15.0, 0.0));
}

// From a place that far from the earth's middle, along a way that rises so steeply.
float DistanceToTop(float from, float rise)
{
    return sqrt(max(from * from * (rise * rise - 1.0) + TOP * TOP, 0.0)) - from * rise;
}

vec3 Left(vec3 air)
{
    return exp(-(_uNimbRayleigh.rgb * air.x + DUST * 1.1 * air.y + OZONE * air.z));
}

vec3 LeftOfSun(float from, float rise)
{
    // The earth is in between, and its edge is soft, as the sun is no point.
    float edge = -sqrt(max(1.0 - GROUND * GROUND / (from * from), 0.0));
    float length = DistanceToTop(from, max(rise, edge)) / 8.0;
    vec3 air = vec3(0);
    for (float i = 0.5; i < 8.0; ++i)
    {
        float way = i * length;
        air += Air(sqrt(from * from + way * way + 2.0 * from * way * rise) - GROUND) * length;
    }
    return Left(air) * smoothstep(-0.02, 0.02, rise - edge);
}

// What comes along a view that rises so steeply, with the sun that high, and as far ahead as `towards` says from 0 to
// 1: red, green and blue from clean air, and red from dust.
vec4 Scattered(float rise, float sun, float towards)
{
    float from = GROUND + 0.1, before = 0.0, all = DistanceToTop(from, rise);
    float near = rise * sun + towards * sqrt((1.0 - rise * rise) * (1.0 - sun * sun));
    vec3 air = vec3(0), clean = vec3(0), dust = vec3(0);
    for (int i = 1; i <= STEPS; ++i)
    {
        float way = all * pow(float(i) / float(STEPS), 2.0), length = way - before, middle = way - length * 0.5;
        before = way;
        float there = sqrt(from * from + middle * middle + 2.0 * from * middle * rise);
        vec3 here = Air(there - GROUND) * length;
        vec3 light = Left(air + here * 0.5) * LeftOfSun(there, (from * sun + middle * near) / there);
        air += here;
        clean += light * here.x;
        dust += light * here.y;
    }
    return vec4(clean * _uNimbRayleigh.rgb, dust.r * DUST);
}

void main()
{
    float high = uv.x * 0.2 / (1.2 - uv.x), sun = (uv.y - 0.25) / 0.75;
    // As eyes do, it makes up for most of the dark after sunset.
    float eye = 1.2 / pow(dot(Scattered(0.3, sun, 0.5).rgb, vec3(0.333)) + 1e-6, 0.8);
    vec4 ahead = Scattered(high, sun, 1.0);
    result = sqrt(1.0 - exp(-eye * vec4(Scattered(high, sun, 0.3).rgb, ahead.a + ahead.r)));
}

#pragma pass
// The sky at this hour: what comes through the air, under the colours that artists give to the hour. The more alpha
// those have, the more they cover. The zenith is in the middle, the horizon is a circle around it, and the edges are
// the sea below.
precision highp sampler2D;
#pragma property texture _Inscatter
#pragma property texture _InscatterH
#pragma property vector _uNimbExposure_MieG_MieScale = [1, 0.76, 1, 0]
#pragma property vector _SunDirSize = [0.321, 0.766, -0.557, 1]
#pragma property vector _SunColor = [1, 1, 1, 1]
#pragma property float _MieShiness = 1
#pragma property float _ReyShiness = 1
#pragma property vector _DayHorizonColor = [0.75, 0.9, 1, 0.5]
#pragma property vector _DayZenithColor = [0.2, 0.5, 0.8, 0.5]
#pragma property vector _ZenithAngleColor = [1, 1, 1, 0]
#pragma property float _ZenithAngleHeight = 0
#pragma property vector _NightHorizonColor = [0, 0, 0, 0]
#pragma property vector _NightZenithColor = [0, 0, 0, 0]
#pragma property vector _MoonDirSize = [0.0326, -0.9446, -0.3267, 53]
#pragma property vector _MoonOuterCorona = [0, 0, 0, 8]
#pragma keyword UNIMB_HDR_MODE
#pragma keyword USER_DATA
#pragma fragment
void main()
{
    vec2 from = (uv * 2.0 - 1.0) / 0.6;
    float far = min(dot(from, from), 2.7), up = (sqrt(1.0 + 3.0 * far) - 2.0 * far) / (1.0 + 4.0 * far);
    // The far sea shows the sky once more, from higher up, and darker. Farther down it is the same all around.
    float sea = clamp(up * -12.0, 0.0, 1.0), open = 1.0 - smoothstep(0.04, 0.17, -up);
    vec3 way = vec3(normalize(from + 1e-5) * sqrt(1.0 - up * up), abs(up)).xzy;
    up = way.y + 0.1 * sea;
    float near = dot(way, _SunDirSize.xyz) * open, high = up * 1.2 / (up + 0.2);

    // From the horizon up, colours follow a curve of the second degree, through that of the band at its height.
    vec4 low = _DayHorizonColor, top = _DayZenithColor - low;
    float at = clamp(_ZenithAngleHeight, 0.1, 0.9);
    vec4 band = top * at;
    if (_ZenithAngleHeight > 0.0) band.rgb = mix(band.rgb, _ZenithAngleColor.rgb - low.rgb, _ZenithAngleColor.a);
    vec4 curve = (band - top * at) / (at * at - at);
    vec4 paint = low + high * (top - curve + high * curve);
    // Away from a low sun, the horizon has the band's colour too.
    paint += band * (1.0 - high) * (1.0 - high) * clamp(0.5 - 0.7 * near, 0.0, 0.8);

    vec2 there = vec2(high, _SunDirSize.y * 0.75 + 0.25);
    vec4 air = texture(_Inscatter, there);
#ifdef USER_DATA
    air.a = texture(_InscatterH, there).r;
#endif
    if (_uNimbRayleigh.a == 0.0) paint.a = 1.0; // there is no such picture
    air.rgb *= 0.85 + 0.25 * near * near * _ReyShiness;
    vec3 color = mix(air.rgb, paint.rgb, paint.a);
    // Henyey and Greenstein's way in which dust spreads light.
    float g = _uNimbExposure_MieG_MieScale.y;
    float dust = air.a * pow((1.0 - g) / sqrt(1.0 + g * g - 2.0 * g * near), 3.0) * _uNimbExposure_MieG_MieScale.z;
    vec3 shine = _SunColor.rgb * low.rgb * dust * _MieShiness;
#ifdef UNIMB_HDR_MODE
    color += shine;
#else
    color += (1.0 - color) * min(shine, 1.0);
#endif

    color += mix(_NightHorizonColor.rgb, _NightZenithColor.rgb, high);
    color += _MoonOuterCorona.rgb / (1.0 + _MoonOuterCorona.a * (1.0 - dot(way, _MoonDirSize.xyz) * open));
    result = vec4(color * _uNimbExposure_MieG_MieScale.x * (1.0 - 0.25 * sea), 1);
}
