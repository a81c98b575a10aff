// A flat picture in the light of the hour, seen through the air before it. Paint it as at noon: its bright parts take the
// colour of the light, its dark ones that of the surroundings.
#pragma property vector _characterLightColor = [1, 1, 1, 1]
#pragma property vector _characterAmbientLightColor = [0.4, 0.4, 0.45, 1]
#pragma fragment
void main()
{
    vec4 color = texture(_MainTex, uv) * tint;
    float bright = dot(color.rgb, vec3(0.3, 0.6, 0.1)) / max(color.a, 0.01);
    color.rgb *= _characterAmbientLightColor.rgb * (1.0 - 0.5 * bright) + _characterLightColor.rgb * (0.4 + 0.55 * bright * bright);
    result = Fogged(min(color, color.a));
}
