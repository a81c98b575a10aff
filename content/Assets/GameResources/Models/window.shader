// Glass with a lamp behind it, which is lit when it gets dark.
#pragma property color _Emission = #ffd88a
#pragma property float _characterDayNightFactor = 1
#pragma fragment
void main()
{
    vec3 glass = Lit(vec4(0.16, 0.18, 0.28, 1)).rgb;
    result = Fogged(vec4(mix(glass, _Emission.rgb, smoothstep(0.2, 0.6, _characterDayNightFactor)), 1));
}
