// A flat picture in the light of the hour, seen through the air before it. Paint it as at noon: its bright parts take the
// colour of the light, its dark ones that of the surroundings.
#pragma property vector _characterLightColor = [1, 1, 1, 1]
#pragma property vector _characterAmbientLightColor = [0.4, 0.4, 0.45, 1]
#pragma fragment
void main()
{
    vec4 color = texture(_MainTex, uv) * tint;
    vec3 light = _characterLightColor.rgb, dark = _characterAmbientLightColor.rgb;
    color.rgb *= dark + 0.35 * light + (0.55 * light - 0.5 * dark) * color.g;
    result = Fogged(color);
}
