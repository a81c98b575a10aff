// What shines at night, such as windows and lanterns: a picture of them alone, over the one that they belong to.
#pragma property float _characterDayNightFactor = 1
#pragma fragment
void main()
{
    // One is lit after the other.
    highp float late = 0.35 + 0.35 * sin(3.0 * place.x + 5.0 * place.y);
    result = texture(_MainTex, uv) * tint * clamp((_characterDayNightFactor - late) / 0.3, 0.0, 1.0);
}
