// Sails: the sun shines through them.
#pragma property color _Color = #ffffff
#pragma fragment
void main()
{
    vec4 own = texture(_MainTex, uv) * tint * _Color;
    highp vec3 up = vec3(0, gl_FrontFacing ? 0.5 : -0.5, 0); // at noon, some of it stays in them
    result = Fogged(vec4(max(Lit(own, up + normal).rgb, 0.92 * Lit(own, up - normal).rgb), own.a));
}
