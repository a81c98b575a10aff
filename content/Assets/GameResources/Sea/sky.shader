// The sky at dusk: the colours of a picture from top to bottom, and the glow where the sun went down.
#pragma property texture _Colors
#pragma property vector _SunDirection = [0, 0.03, 1, 0]
#pragma property color _Glow = #ffc080
#pragma fragment
void main()
{
    vec3 way = normalize(place);
    result = texture(_Colors, vec2(0.5, 0.98 * sqrt(abs(way.y)) + 0.01));
    float near = max(dot(way * vec3(1, 2, 1), normalize(_SunDirection.xyz)), 0.0);
    result.rgb += (1.0 - result.rgb) * _Glow.rgb * pow(min(near, 1.0), 24.0) * exp(-6.0 * abs(way.y));
}
