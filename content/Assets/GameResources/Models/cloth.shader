// Sails: the sun shines through them, and after dark the ship's own lanterns light them.
#pragma property color _Color = #ffffff
#pragma property color _Emission = #000000
#pragma property float _characterDayNightFactor = 0
#pragma fragment
void main()
{
    vec4 own = texture(_MainTex, uv) * tint * _Color;
    highp vec3 up = vec3(0, gl_FrontFacing ? 0.5 : -0.5, 0); // at noon, some of it stays in them
    vec3 shine = max(Lit(own, up + normal).rgb, 0.92 * Lit(own, up - normal).rgb);
    vec3 lanterns = own.rgb * _Emission.rgb * _characterDayNightFactor;
    result = Fogged(vec4(max(shine, 0.9 * lanterns), own.a));
}
