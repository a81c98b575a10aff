// Stars, which are squares on a sphere around the camera, however far that has gone, and the band behind them. They
// twinkle, and pale near the horizon and beside the moon.
#pragma property matrix _StarRotationMatrix
#pragma property vector _uNimbNightParams = [1, 0, 0.25, 0]
#pragma property vector _MoonDirSize = [0, -1, 0, 53]
#pragma property float _StarIntensity = 5
#define BESIDE_MOON(way) smoothstep(0.9997, 0.98, dot(way, _MoonDirSize.xyz))
#define LIGHT(way) (_StarIntensity * 0.2 * smoothstep(-0.02, 0.25, way.y) * BESIDE_MOON(way))
#pragma blend add
#pragma depth test
#pragma vertex
void main()
{
    Place();
    vec3 way = mat3(_StarRotationMatrix) * normalize(position);
    gl_Position = cornerExtra.x < 0.2 ? ToView * vec4(way, 0) : vec4(0); // so far that no step brings one nearer
    gl_Position.z = gl_Position.w * 0.99999;
    tint = vec4(color.rgb * LIGHT(way) * _uNimbNightParams.z * 4.0, 1);
}
#pragma fragment
void main() { result = vec4(tint.rgb, 0); }

#pragma pass
#pragma blend add
#pragma depth test
#pragma vertex
flat out float hasRays;
void main()
{
    Place();
    // Through a long lens, they are no larger than otherwise.
    float zoom = length(vec3(ToView[0][1], ToView[1][1], ToView[2][1]));
    vec3 way = mat3(_StarRotationMatrix) * mix(cornerNormal, normalize(position), min(1.7 / zoom, 1.0));
    gl_Position = cornerExtra.x > 0.2 ? ToView * vec4(way, 0) : vec4(0);
    gl_Position.z = gl_Position.w * 0.99999;
    hasRays = step(0.7, cornerExtra.x);
    float light = LIGHT(way) * _uNimbNightParams.x;
    tint = vec4(color.rgb * light * (0.8 + 0.2 * sin(_Time.y * (2.0 + cornerExtra.y) + cornerExtra.y * 99.0)), 1);
}
#pragma fragment
flat in highp float hasRays;
void main()
{
    vec2 from = abs(vec2(uv) * 2.0 - 1.0);
    float soft = max(1.0 - dot(from, from), 0.0);
    soft *= soft;
    if (hasRays > 0.5) soft = soft * soft * soft * soft + 2.0 * max(1.0 - sqrt(from.x) - sqrt(from.y), 0.0);
    result = vec4(tint.rgb * soft, 0);
}
