// A sprite with an outline, or grey. Around its picture there has to be room for the outline: as many clear pixels as it
// is wide, which are 3 where nobody says more.
#pragma property float _Outline = 0
#pragma property color _OutlineColor = #ffffff
#pragma property float _OutlineWidth = 0
#pragma property float _Threshold = 0.5
#pragma keyword TOGGLE_ENABLE_UI_GRAY
#pragma fragment

// How opaque the picture is at most so many pixels away.
float Near(highp vec2 pixel, float reach)
{
    float most = 0.0;
    for (int i = 0; i < 16; ++i)
    {
        highp float angle = float(i) * 0.3926991;
        most = max(most, texture(_MainTex, uv + vec2(cos(angle), sin(angle)) * pixel * reach).a);
    }
    return most;
}

void main()
{
    vec4 color = texture(_MainTex, uv);
    if (_Outline > 0.5)
    {
        highp vec2 pixel = 1.0 / vec2(textureSize(_MainTex, 0));
        float width = _OutlineWidth > 0.0 ? _OutlineWidth : 3.0;
        float near = max(Near(pixel, width), Near(pixel, width * 0.5)); // the second finds thin lines
        float line = smoothstep(_Threshold * 0.5, min(_Threshold * 1.5, 1.0), near);
        color += _OutlineColor * line * (1.0 - color.a);
    }
    color *= tint;
#ifdef TOGGLE_ENABLE_UI_GRAY
    color.rgb = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));
#endif
    result = color;
}
