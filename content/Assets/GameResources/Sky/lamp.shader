// What shines at night, such as windows and lanterns: a picture of them alone, over the one that they belong to.
#pragma property float _characterDayNightFactor = 1
#pragma fragment
void main()
{
    result = texture(_MainTex, uv) * tint * _characterDayNightFactor;
}
