// A flat figure among solid things: lamps shine on it too. It looks at the camera, and up a little.
#pragma fragment
void main()
{
    result = Lit(texture(_MainTex, uv) * tint, vec3(0, 1, 0) - Sight());
}
