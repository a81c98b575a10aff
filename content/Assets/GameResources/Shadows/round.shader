// A soft round shadow on the ground, for a ShadowLit.
#pragma property color _Color = #1c1038
#pragma property float _Alpha = 1
#pragma queue 2900
#pragma fragment
void main()
{
    float far = length(uv * 2.0 - 1.0);
    result = _Color * _Alpha * smoothstep(1.0, 0.2, far);
}
