#pragma property color _Color = #ffffff
#pragma property float _Alpha = 1
#pragma blend alpha
#pragma fragment
void main()
{
    result = _Color * _Alpha;
}
