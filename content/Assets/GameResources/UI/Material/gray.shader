#pragma fragment
void main()
{
    vec4 picture = texture(_MainTex, uv);
    float soft = max(fwidth(picture.r) * 0.7, 0.01), flatness = 0.0;
    if (extra.x > 0.0) // its picture tells how far the letters' edges are, and this up to where they are drawn
    {
        picture = vec4(smoothstep(max(extra.x - soft, 0.0), extra.x + soft, picture.r));
        flatness = 0.5; // such letters are large, and would stay bright
    }
    vec4 color = picture * tint;
    float light = dot(color.rgb, vec3(0.299, 0.587, 0.114));
    result = vec4(vec3(mix(light, 0.5 * color.a, flatness)), color.a);
}
