// The sky at every hour: what the air makes of the sun's light, under the colours that artists give to that hour. The
// more alpha those have, the more they cover. Materials may leave out sun or moon by NO_SUN and NO_MOON.
precision mediump sampler2D;
#pragma property texture _Inscatter
#pragma property texture _MoonSampler
#pragma property vector _uNimbExposure_MieG_MieScale = [1, 0.76, 1, 0]
#pragma property vector _uNimbNightParams = [0, 0, 0, 0]
#pragma property vector _SunDirSize = [0.321, 0.766, -0.557, 1]
#pragma property vector _SunColor = [1, 1, 1, 1]
#pragma property vector _DayHorizonColor = [0.75, 0.9, 1, 0.5]
#pragma property vector _DayZenithColor = [0.2, 0.5, 0.8, 0.5]
#pragma property vector _ZenithAngleColor = [1, 1, 1, 0]
#pragma property float _ZenithAngleHeight = 0
#pragma property vector _NightHorizonColor = [0, 0, 0, 0]
#pragma property vector _NightZenithColor = [0, 0, 0, 0]
#pragma property vector _MoonDirSize = [0.0326, -0.9446, -0.3267, 53]
#pragma property vector _MoonShadowRotation = [0, 1, 0, 0]
#pragma property vector _MoonInnerCorona = [0, 0, 0, 800]
#pragma property vector _MoonOuterCorona = [0, 0, 0, 8]
#pragma property float _MoonBrightness = 1
#pragma property float _MieShiness = 1
#pragma property float _ReyShiness = 1
#pragma keyword UNIMB_SUNDISK
#pragma keyword UNIMB_HDR_MODE
#pragma keyword USER_DATA
#pragma keyword NO_SUN
#pragma keyword NO_MOON

#pragma vertex
// From the horizon up, colours follow a curve of the second degree, which goes through that of the band at its height.
flat out vec4 low, more, most, away;
void main()
{
    Place();
    float at = clamp(_ZenithAngleHeight, 0.1, 0.9);
    vec4 band = mix(_DayHorizonColor, _DayZenithColor, at);
    band.rgb = mix(band.rgb, _ZenithAngleColor.rgb, _ZenithAngleHeight > 0.0 ? _ZenithAngleColor.a : 0.0);
    vec4 night = vec4(_NightHorizonColor.rgb, 0), nightUp = vec4(_NightZenithColor.rgb, 0) - night;
    low = _DayHorizonColor;
    most = (band - low - (_DayZenithColor - low) * at) / (at * at - at);
    more = _DayZenithColor - low - most;
    away = band - low;
    low += night;
    more += nightUp;
}
#pragma fragment
flat in vec4 low, more, most, away;
void main()
{
    highp vec3 way = normalize(place);
    // The far sea shows the sky once more, from higher up and in its own haze.
    float sea = clamp(way.y * -12.0, 0.0, 1.0);
    way.y = abs(way.y);
    highp float near = dot(way, _SunDirSize.xyz);
    float high = float(way.y) + 0.1 * sea;
    high = high * 1.2 / (high + 0.2); // most of what there is to see is low

    vec4 paint = low + high * (more + high * most);
    paint += away * ((1.0 - high) * (1.0 - high) * clamp(0.5 - 0.7 * float(near), 0.0, 0.8));

#ifdef NO_SUN
    vec3 color = paint.rgb;
#else
    vec4 air = texture(_Inscatter, vec2(high, _SunDirSize.y * 0.75 + 0.25));
    // Henyey and Greenstein's way in which dust spreads light, and Rayleigh's for clean air.
    highp float g = _uNimbExposure_MieG_MieScale.y;
    highp float ray = (1.0 - g) / sqrt(1.0 + g * g - 2.0 * g * near);
    float dust = air.a * float(ray * ray * ray) * _uNimbExposure_MieG_MieScale.z * _MieShiness;
    air.rgb *= (0.85 + 0.25 * float(near * near) * _ReyShiness) * _uNimbExposure_MieG_MieScale.x;
    vec3 color = mix(air.rgb, paint.rgb, paint.a);
    color += (1.0 - color) * _SunColor.rgb * _DayHorizonColor.rgb * min(dust, 1.0);
#ifdef UNIMB_SUNDISK
    highp float edge = 0.0005 * _SunDirSize.w * _SunDirSize.w;
    float disk = smoothstep(1.0 - edge, 1.0 - edge * 0.85, near) * step(sea, 0.0);
    color = mix(color, mix(_SunColor.rgb, _DayHorizonColor.rgb, 0.3), disk);
#endif
#endif
    result = vec4(color * (1.0 - 0.25 * sea), 1);
}

#pragma pass
#pragma blend alpha
#pragma vertex
// The moon is a picture where it stands, with its light around it.
out vec2 from;
void main()
{
    // The corner of a moon's picture is clear. Where there is no picture, it isn't, and there is no moon.
    bool isThere = _uNimbNightParams.y > 0.0 && textureLod(_MoonSampler, vec2(0.01), 0.0).a < 0.5;
    vec3 moon = _MoonDirSize.xyz, right = normalize(vec3(moon.z, 0.0001, -moon.x)), top = cross(moon, right);
    vec2 turned = mat2(_MoonShadowRotation.yxxy * vec4(1, -1, 1, 1)) * position.xy;
    from = position.xy * 0.8;
    vec3 way = inverse(mat3(ToWorld)) * (moon + (right * from.x + top * from.y));
    gl_Position = vec4(way.xy, way.z, way.z);
#ifdef NO_MOON
    isThere = false;
#endif
    if (!isThere) gl_Position = vec4(0);
}
#pragma fragment
in highp vec2 from;
void main()
{
    highp float far = dot(from, from) * 0.5;
    vec3 light = _MoonInnerCorona.rgb / (1.0 + _MoonInnerCorona.a * far) * 0.5 + _MoonOuterCorona.rgb / (1.0 + _MoonOuterCorona.a * far);
    light *= max(1.0 - far / 0.32, 0.0) * max(1.0 - far / 0.32, 0.0);
    vec4 moon = texture(_MoonSampler, clamp(from * _MoonDirSize.w * 0.5 + 0.5, 0.0, 1.0));
    result = moon * _uNimbNightParams.y + vec4(light, 0) * (1.0 - moon.a);
}
