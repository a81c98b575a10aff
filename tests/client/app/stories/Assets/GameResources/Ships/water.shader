// Red, and black where a ship's shadow falls.
#pragma property matrix _ShadowMatrix
#pragma property texture _ShadowTexture
#pragma property float _ShadowOpacity = 0
#pragma fragment
void main()
{
    result = vec4(1.0 - _ShadowOpacity * texture(_ShadowTexture, (_ShadowMatrix * vec4(place, 1)).xy).r, 0, 0, 1);
}
