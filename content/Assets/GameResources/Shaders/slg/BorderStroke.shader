// A field with a border inside its edges. `_StrokeSize` is the border's share of the field, and the higher `_StrokePow`
// is, the harder it ends.
#pragma queue 3000
#pragma property color _FillColor = #ffffff80
#pragma property color _StrokeColor = #ffffff
#pragma property float _StrokeSize = 0.05
#pragma property float _StrokePow = 1
#pragma fragment
void main()
{
    highp vec2 inner = min(uv, 1.0 - uv), pixel = fwidth(uv);
    highp vec2 smoothly = clamp(inner / pixel, 0.0, 1.0);
    float depth = clamp(min(inner.x, inner.y) / max(_StrokeSize, 0.0001), 0.0, 1.0);
    result = mix(_StrokeColor, _FillColor, pow(depth, max(3.0 * _StrokePow, 0.01))) * smoothly.x * smoothly.y;
}
