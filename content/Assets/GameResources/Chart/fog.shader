// Fog over a map: a bank of cloud where nobody has been, a thin veil where nobody is now.
#pragma queue 3000
#pragma depth none
#pragma property float _BlendFactor = 1
#pragma fragment
void main()
{
    vec4 fog = texture(_MainTex, uv);
    vec2 seen = mix(fog.rg, fog.ba, _BlendFactor); // now, and ever
    float cover = mix(0.97, mix(0.35, 0.0, seen.x), smoothstep(0.0, 0.6, seen.y));
    result = vec4(0.16, 0.13, 0.3, 1.0) * cover;
}
