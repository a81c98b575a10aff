// The sky at every hour: the colours of the day and of the night, and the sun.
#pragma property vector _DayZenithColor = [0.2, 0.5, 0.8, 1]
#pragma property vector _DayHorizonColor = [0.75, 0.9, 1, 1]
#pragma property vector _SunDirSize = [0.321, 0.766, -0.557, 1]
#pragma property vector _SunColor = [1, 0.9, 0.7, 1]
#pragma keyword UNIMB_SUNDISK
#pragma fragment
void main()
{
    highp vec3 way = normalize(place);
    float height = sqrt(abs(way.y));
    vec3 color = mix(_DayHorizonColor.rgb, _DayZenithColor.rgb, height);
    highp float near = max(dot(way, _SunDirSize.xyz), 0.0);
    color += (1.0 - color) * _SunColor.rgb * 0.6 * pow(near, 24.0) * exp(-4.0 * abs(way.y));
#ifdef UNIMB_SUNDISK
    color += _SunColor.rgb * smoothstep(0.9994, 0.9997, near);
#endif
    result = vec4(color, 1);
}
