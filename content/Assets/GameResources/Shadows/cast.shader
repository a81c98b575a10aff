// What throws shadows on the sea, as the light sees it. ShadowMapRenderer draws ships with this in place of their own
// shaders: red is where their shadow falls.
#pragma fragment
void main()
{
    if (place.y < 0.0) discard; // what is under water shades no wave
    result = vec4(1, 0, 0, 1);
}
