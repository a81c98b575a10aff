// A round mark on the ground, with a pointer that turns. As it dissolves, what fills it shrinks to its middle.
#pragma queue 2998
#pragma property color _TintColor = #ffffff
#pragma property float _Rotation
#pragma property float _Dissolve
#pragma keyword RIM
#pragma fragment

void main()
{
    vec2 way = uv * 2.0 - 1.0;
    float far = length(way), angle = radians(_Rotation), soft = 1.5 * fwidth(far);
    vec2 turned = vec2(way.x * cos(angle) - way.y * sin(angle), way.x * sin(angle) + way.y * cos(angle));
    float pointer = 1.0 - smoothstep(0.0, soft, abs(turned.x) - (0.92 - turned.y) * 0.4);
    pointer *= smoothstep(-soft, soft, turned.y - 0.55);
#ifdef RIM
    float rim = smoothstep(0.92 - soft, 0.92, far) * (1.0 - smoothstep(1.0 - soft, 1.0, far));
    result = _TintColor * max(rim, pointer);
#else
    float reach = 0.92 * sqrt(clamp(1.0 - _Dissolve, 0.0001, 1.0)), part = min(far / reach, 1.0);
    float fill = (1.0 - smoothstep(reach - soft, reach, far)) * mix(0.35, 1.0, part * part * part);
    result = _TintColor * fill * (1.0 - pointer);
#endif
}
