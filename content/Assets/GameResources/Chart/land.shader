// What lies on the chart, in the light of the hour. Each of its pictures is painted by day, and has below that the same
// place at night, half as large, where only lamps shine.
#pragma property vector _characterLightColor = [1, 1, 1, 1]
#pragma property vector _characterAmbientLightColor = [0.4, 0.4, 0.45, 1]
#pragma property float _characterDayNightFactor = 0
#pragma fragment
void main()
{
    vec4 color = texture(_MainTex, uv) * tint;
    float bright = dot(color.rgb, vec3(0.3, 0.6, 0.1)) / max(color.a, 0.01);
    color.rgb *= _characterAmbientLightColor.rgb + _characterLightColor.rgb * mix(0.35, 0.62, bright);
    if (_characterDayNightFactor > 0.0)
    {
        // Lamps are lit one after the other.
        float late = 0.35 + 0.35 * sin(37.0 * uv.x) * sin(41.0 * uv.y);
        float lit = clamp((_characterDayNightFactor - late) / 0.3, 0.0, 1.0);
        color.rgb += texture(_MainTex, 0.5 * (uv - vec2(0, 1.0 / 3.0))).rgb * (lit * tint.a);
    }
    result = color;
}
