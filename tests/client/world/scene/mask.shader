#pragma keyword USE_TEXTURE
#pragma property color _Color = #000000
#pragma queue 4000
#pragma blend alpha
#pragma depth none
#pragma vertex
void main()
{
    Place();
    gl_Position = vec4(position.xy, 0, 1); // on the picture itself, wherever the object is
}
#pragma fragment
void main()
{
    result = _Color;
#ifdef USE_TEXTURE
    result *= texture(_MainTex, uv);
#endif
}
