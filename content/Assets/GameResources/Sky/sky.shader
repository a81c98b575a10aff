// The sky at every hour. How it looks is on a small picture that Sky/precompute.shader makes whenever that changes; sun
// and moon are squares of their own. Materials may leave them out by NO_SUN and NO_MOON.
#pragma property texture _uNimbSky
#pragma property texture _MoonSampler
#pragma property vector _uNimbNightParams = [0, 0, 0, 0]
#pragma property vector _SunDirSize = [0.321, 0.766, -0.557, 1]
#pragma property vector _SunColor = [1, 1, 1, 1]
#pragma property vector _DayHorizonColor = [1, 1, 1, 1]
#pragma property vector _MoonDirSize = [0.0326, -0.9446, -0.3267, 53]
#pragma property vector _MoonInnerCorona = [0, 0, 0, 800]
#pragma property float _MoonBrightness = 1
#pragma keyword UNIMB_SUNDISK
#pragma keyword UNIMB_HDR_MODE
#pragma keyword NO_SUN
#pragma keyword NO_MOON
// The place in the picture where one looks that way. Without perspective, there is none.
#define SEEN(way) (determinant(mat3(ToWorld)) == 0.0 ? vec4(0) : (inverse(mat3(ToWorld)) * (way)).xyzz)

#pragma fragment
void main()
{
    highp float part = 0.3 / max(length(place) + 2.0 * place.y, 0.001);
    result = texture(_uNimbSky, place.xz * part + 0.5);
    result.rgb += fract(dot(gl_FragCoord.xy, vec2(0.5, 0.25))) * 0.004; // or else, a dark sky has steps
}

#pragma pass
#pragma blend alpha
#pragma vertex
out vec2 from;
out float up;
void main()
{
    vec3 sun = _SunDirSize.xyz, right = normalize(vec3(sun.z + 0.0001, 0, -sun.x)), top = cross(sun, right);
    from = position.xy;
    vec3 way = sun + 0.035 * _SunDirSize.w * (right * from.x + top * from.y);
    up = way.y;
    gl_Position = SEEN(way);
#if !defined UNIMB_SUNDISK || defined NO_SUN
    gl_Position = vec4(0);
#endif
}
#pragma fragment
in highp vec2 from;
in highp float up;
void main()
{
    float there = smoothstep(1.0, 0.9, float(length(from))) * smoothstep(-0.001, 0.001, float(up));
    vec3 color = mix(_SunColor.rgb, _DayHorizonColor.rgb, 0.3);
#ifdef UNIMB_HDR_MODE
    color *= 4.0;
#endif
    result = vec4(color, 1) * there;
}

#pragma pass
#pragma blend alpha
#pragma vertex
out vec2 from;
void main()
{
    // The corner of a moon's picture is clear. Where there is no picture, it isn't, and there is no moon.
    bool isThere = _uNimbNightParams.y > 0.0 && textureLod(_MoonSampler, vec2(0.01), 0.0).a < 0.5;
#ifdef NO_MOON
    isThere = false;
#endif
    vec3 moon = _MoonDirSize.xyz, right = normalize(vec3(moon.z + 0.0001, 0, -moon.x)), top = cross(moon, right);
    from = position.xy * 0.25;
    gl_Position = isThere ? SEEN(moon + right * from.x + top * from.y) : vec4(0);
}
#pragma fragment
in highp vec2 from;
void main()
{
    float far = float(dot(from, from)) * 0.5, edge = max(1.0 - far / 0.031, 0.0);
    vec4 light = vec4(_MoonInnerCorona.rgb * 0.5 / (1.0 + _MoonInnerCorona.a * far) * edge * edge, 0);
    highp vec2 at = from * _MoonDirSize.w * 0.5;
    vec4 moon = texture(_MoonSampler, at + 0.5) * step(length(at), 0.5) * _uNimbNightParams.y * (2.0 - _uNimbNightParams.y);
    moon.a = max(max(moon.r, moon.g), moon.b); // the air before its dark side is as bright as beside it
    result = moon * vec4(vec3(_MoonBrightness), 1) + light * (1.0 - moon.a);
}
