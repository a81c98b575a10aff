// Paints a LifebarMesh. Its corners are clear between sections; the picture has to be a whole file.
#pragma property texture _Texture
#pragma property color _BloodColor = #00ff00
#pragma property color _ShieldColor = #ffffff
#pragma property color _FallColor = #ff0000
#pragma property color _EmptyColor = #00000000
#pragma property float _BloodValue = 0.4
#pragma property float _ShieldValue = 0.2
#pragma property float _FallValue = 0.15
#pragma property float _Alpha = 1
#pragma fragment
float Until(float end, highp float pixel) { return clamp((end - uv.x) / pixel + 0.5, 0.0, 1.0); }

void main()
{
    highp float pixel = max(fwidth(uv.x), 0.0001);
    // A shield that doesn't fit behind the life lies over its end.
    float blood = min(_BloodValue, 1.0 - _ShieldValue), shield = blood + _ShieldValue;
    vec4 color = mix(_FallColor, _ShieldColor, Until(shield, pixel));
    color = mix(color, _BloodColor, Until(blood, pixel)) * texture(_Texture, vec2(uv.x, 1.0 - uv.y));
    result = mix(_EmptyColor, color, Until(shield + _FallValue, pixel)) * tint * _Alpha;
}
