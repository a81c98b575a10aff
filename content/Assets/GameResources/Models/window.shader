// Glass with a lamp behind it, which is lit when it gets dark.
#pragma property color _Emission = #ffd88a
#pragma property float _characterDayNightFactor = 1
#pragma fragment
void main()
{
    vec3 glass = Lit(vec4(0.16, 0.18, 0.28, 1)).rgb;
    vec3 lamp = mix(_Emission.rgb, vec3(1), 0.35); // brighter than an evening sky behind it
    result = Fogged(vec4(mix(glass, lamp, smoothstep(0.2, 0.6, _characterDayNightFactor)), 1));
}
