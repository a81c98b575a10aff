// Makes the edges of shadows soft: first to the left and right, then up and down, where they also fade before the
// picture ends.
#pragma property float _ShadowBlur = 0.6

float Around(sampler2D shadows, highp vec2 at, highp vec2 way)
{
    highp vec2 near = way * _ShadowBlur * 2.0 / vec2(textureSize(shadows, 0)), far = near * 2.2;
    return texture(shadows, at).r * 0.3 + (texture(shadows, at + near).r + texture(shadows, at - near).r) * 0.23 +
           (texture(shadows, at + far).r + texture(shadows, at - far).r) * 0.12;
}

#pragma fragment
void main()
{
    result = vec4(Around(_MainTex, uv, vec2(1, 0)), 0, 0, 1);
}

#pragma pass
#pragma fragment
void main()
{
    vec2 side = abs(uv * 2.0 - 1.0);
    result = vec4(Around(_MainTex, uv, vec2(0, 1)) * smoothstep(1.0, 0.85, max(side.x, side.y)), 0, 0, 1);
}
