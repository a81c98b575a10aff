// Paints a Lifebar: what is left of a life, its shields and what just fell off it, one after the other.
#pragma property texture _AlphaTexture
#pragma property texture _BloodTexture
#pragma property texture _FallTexture
#pragma property texture _ShieldTexture
#pragma property texture _MagicShieldTexture
// Where those are in larger pictures: their size, and their lower left corner.
#pragma property vector _BloodTexture_ST = [1, 1, 0, 0]
#pragma property vector _FallTexture_ST = [1, 1, 0, 0]
#pragma property vector _ShieldTexture_ST = [1, 1, 0, 0]
#pragma property vector _MagicShieldTexture_ST = [1, 1, 0, 0]
#pragma property color _EmptyColor = #00000000
#pragma property color _SectionSplitColor = #00000000
#pragma property float _BloodValue = 0.4
#pragma property float _FallValue = 0.15
#pragma property float _ShieldValue = 0.2
#pragma property float _MagicShieldValue = 0.2
#pragma property float _SectionHeight = 0.8
#pragma property float _Alpha = 1
#pragma fragment
// Beside the end of a fill, a pixel shows both.
float Until(float end, highp float pixel) { return clamp((end - uv.x) / pixel + 0.5, 0.0, 1.0); }

void main()
{
    highp float pixel = max(fwidth(uv.x), 0.0001);

    // Shields that don't fit behind the life lie over its end.
    float shields = min(_ShieldValue + _MagicShieldValue, 1.0);
    float blood = min(_BloodValue, 1.0 - shields);
    float shield = blood + _ShieldValue, magic = shield + _MagicShieldValue;
    vec4 color = mix(_EmptyColor, texture(_FallTexture, uv * _FallTexture_ST.xy + _FallTexture_ST.zw),
                     Until(magic + _FallValue, pixel));
    color = mix(color, texture(_MagicShieldTexture, uv * _MagicShieldTexture_ST.xy + _MagicShieldTexture_ST.zw),
                Until(magic, pixel));
    color = mix(color, texture(_ShieldTexture, uv * _ShieldTexture_ST.xy + _ShieldTexture_ST.zw), Until(shield, pixel));
    color = mix(color, texture(_BloodTexture, uv * _BloodTexture_ST.xy + _BloodTexture_ST.zw), Until(blood, pixel));

    // A split may be thinner than a pixel: what counts is all that lies in it, and a little beyond.
    float section = 0.0;
    for (int i = 0; i < 16; ++i)
        section += texture(_AlphaTexture, vec2(uv.x + (float(i) - 7.5) / 8.0 * pixel, 0.5)).a / 16.0;
    float split = uv.y > 1.0 - _SectionHeight ? 1.0 - section : 0.0;
    result = mix(color, _SectionSplitColor, split) * tint * _Alpha;
}
