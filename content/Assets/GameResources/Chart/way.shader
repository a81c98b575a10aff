// Golden dashes that flow along a march line, and fade at its ends. One unit of `uv` is one of the world.
#pragma queue 3000
#pragma property color _Color = #ffcf8a
#pragma property float _Speed
#pragma property float _Fade = 0.4

#pragma vertex
out highp vec2 ends;
void main()
{
    Place();
    ends = vec2(corner.y, 1.0 - corner.y) * _MainTex_ST.y;
}

#pragma fragment
in highp vec2 ends;

void main()
{
    highp float flow = fract(uv.y + _Speed * _Time.y) - 0.5;
    float pixel = fwidth(uv.x);
    float away = length(vec2(uv.x - 0.5, max(abs(flow) - 0.2, 0.0)));
    float dash = clamp((max(0.07, pixel) - away) / pixel + 0.5, 0.0, 1.0);
    float glow = 1.0 - smoothstep(0.0, 0.3, away);
    float seen = clamp(min(ends.x, ends.y) / _Fade, 0.0, 1.0);
    result = _Color * tint * max(dash, 0.3 * glow * glow) * seen;
}
