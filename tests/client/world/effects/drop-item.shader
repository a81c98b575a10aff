// Stretches a picture about the middle of what it is drawn on.
#pragma property float _ScaleX = 1
#pragma property float _ScaleY = 1
#pragma fragment

void main()
{
    vec2 way = (uv - 0.5) / max(vec2(_ScaleX, _ScaleY), vec2(0.0001));
    vec2 within = step(abs(way), vec2(0.5));
    result = texture(_MainTex, way + 0.5) * tint * within.x * within.y;
}
