// The sea from above, which mirrors the sky of the hour. Each corner of a field tells where on the map it is, so the
// fields have no seams, and waves stay where they are however the map is moved. What is larger than a field is worked
// out at its corners only.
#pragma depth none
#pragma property texture _Waves
#pragma property texture _Coasts
#pragma property color _Deep = #0a4a80
#pragma property color _Light = #2487b8
#pragma property color _Shallow = #4fc4cc
#pragma property vector _characterLightColor = [1, 1, 1, 1]
#pragma property vector _characterAmbientLightColor = [0.4, 0.4, 0.45, 1]
#pragma property float _characterDayNightFactor = 0
#pragma property texture _uNimbSky
#pragma property vector _SunDirSize = [0.321, 0.766, -0.557, 1]
#pragma keyword COASTS

#pragma vertex
out highp vec2 field;
out highp vec4 waves;
out highp vec4 large;
flat out vec3 deep, bright; // the water's own colours, under the sky
flat out vec3 ahead;        // the sky low over the sea, where the sun is
void main()
{
    Place();
    vec3 above = texture(_uNimbSky, vec2(0.5)).rgb;
    vec3 shine = 0.06 + 0.5 * _characterAmbientLightColor.rgb + 0.4 * above;
    deep = (1.3 * _Deep.rgb + 0.5 * above) * shine;
    bright = (1.3 * _Light.rgb + 0.5 * above) * shine;
    ahead = texture(_uNimbSky, 0.5 + 0.26 * normalize(_SunDirSize.xz + vec2(0, 0.01))).rgb;
    // From the top clockwise.
    field = color.xy + vec2(color.z > 0.5 && color.z < 2.5 ? 0.5 : -0.5, color.z < 1.5 ? 0.5 : -0.5);
    vec2 sea = vec2((field.x + field.y) * 1.5, (field.y - field.x) * 0.75);
    float time = _Time.y;

    vec4 broad = sin(vec4(sea.x * 0.071 + sea.y * 0.09, sea.x * 0.043 - sea.y * 0.13, sea.x * 0.019 + sea.y * 0.061,
                          sea.x * 0.103 - sea.y * 0.037) + vec4(0.11, -0.07, 0.05, 0.09) * time);
    float height = 0.5 + dot(broad, vec4(0.14, 0.14, 0.14, 0.08));
    vec2 sway = sin(sea.yx * vec2(0.23, 0.17) + time * vec2(0.3, 0.2)) * 0.05;
    // Where the small waves are, and the noise. What they drift is kept small: after hours it would be coarse.
    waves = vec4(sea / vec2(17.0, 14.0) + sway, sea / vec2(47.0, 23.5));
    waves += fract(vec4(0.012, 0.004, -0.003, -0.005) * time);
    // The sun is at the upper right, wherever one looks. The lower it is, the more one sees of it.
    float sun = clamp(0.5 + 0.5 * dot(gl_Position.xy / gl_Position.w, vec2(0.75, 0.5)), 0.0, 1.0);
    float swell = dot(sea, vec2(0.2, 0.85)) + height * 9.0 + time * 0.5;
    sun *= sun * (1.0 - 0.8 * clamp(_SunDirSize.y, 0.0, 1.0));
    large = vec4(height, sun, swell, height * 14.0 + time * 0.7);
}

#pragma fragment
in highp vec2 field;
in highp vec4 waves;
in highp vec4 large;
flat in vec3 deep, bright, ahead;

void main()
{
    vec4 small = texture(_Waves, waves.xy);
    float soft = texture(_Waves, waves.zw).b, sun = large.y;

    // Slow swells, bent by what is broader.
    float swell = 0.5 + 0.5 * sin(large.z + soft * 5.0);
    vec3 around = _characterAmbientLightColor.rgb, light = _characterLightColor.rgb;
    vec3 color = mix(deep, bright, 0.5 * large.x + 0.25 * soft + 0.25 * swell);
    // From blue to gold by way of rose: grey would be shorter.
    float glow = 0.75 * sun + 0.1 * swell * swell * swell;
    color = mix(color, ahead, glow * vec3(2.0 - glow, 1, glow));

    // Small waves come and go, each in its own time, and here more than there.
    float life = sin(small.g * 6.28 + large.w) + soft * 0.8;
    float crest = small.r * clamp(life - 0.1, 0.0, 1.0);

#ifdef COASTS
    // Light water, with lines of foam that run ashore and break up.
    float near = texture(_Coasts, (field + 0.5) / vec2(textureSize(_Coasts, 0))).r;
    float shallow = smoothstep(0.05, 0.9, near * (0.75 + 0.5 * small.b));
    float line = fract(near * 2.5 + small.b * 0.8 - _Time.y * 0.1);
    float foam = smoothstep(0.0, 0.2, line) * smoothstep(0.4, 0.2, line) * smoothstep(0.2, 0.8, small.b);
    color = mix(color, _Shallow.rgb * (around + 0.5 * light), 0.7 * shallow);
    color = mix(color, light, 0.35 * foam * shallow);
    crest *= 1.0 - shallow;
#endif

    color = mix(color, mix(around, light, 0.5 + 0.5 * sun), crest * (0.45 + 0.5 * sun));
    result = vec4(color, 1.0);
}
