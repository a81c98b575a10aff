// Blurs a whole screen, softly and without holes. The higher _Size is, the further its colours run, whatever its pixels:
// 5 hides all letters.
#pragma property float _Size = 5
#pragma fragment
void main()
{
    // A point spreads so far. From that mipmap on, the nearest ten pixels each way are all that can be seen of it.
    highp float spread = max(_Size * float(textureSize(_MainTex, 0).y) / 300.0, 0.4);
    int level = int(ceil(log2(max(spread / 1.5, 1.0))));
    spread /= exp2(float(level));

    highp vec2 size = vec2(textureSize(_MainTex, level));
    highp vec2 at = uv * size - 0.5, first = floor(at) - 4.0;
    highp vec4 sum = vec4(0);
    for (int y = 0; y < 10; y += 2)
        for (int x = 0; x < 10; x += 2)
        {
            // Two by two at once: between them, the card mixes them by their weights.
            highp vec2 one = first + vec2(x, y), far = one - at, further = far + 1.0;
            highp vec2 weight = exp(far * far / (-2.0 * spread * spread));
            highp vec2 next = exp(further * further / (-2.0 * spread * spread)), both = weight + next;
            highp vec2 place = (one + next / both + 0.5) / size;
            sum += vec4(textureLod(_MainTex, place, float(level)).rgb, 1) * both.x * both.y;
        }
    result = vec4(sum.rgb / sum.a, 1) * tint;
}
