// The sea at dusk, from above. Each corner of a field tells where on the map it is, so the fields have no seams, and
// waves stay where they are however the map is moved.
#pragma depth none
#pragma property texture _Waves
#pragma property texture _Coasts
#pragma property color _Deep = #2a2661
#pragma property color _Light = #514487
#pragma property color _Glow = #a0608c
#pragma property color _Crest = #9a72a8
#pragma property color _Sun = #ffb98a
#pragma property color _Shallow = #6f79b8
#pragma property color _Foam = #ffe3cf
#pragma keyword COASTS

#pragma vertex
out highp vec2 field;
out highp vec2 sea;
out vec2 seen;
void main()
{
    Place();
    // From the top clockwise.
    vec2 corner = color.z < 0.5 ? vec2(-0.5, 0.5) : color.z < 1.5 ? vec2(0.5) : color.z < 2.5 ? vec2(0.5, -0.5) : vec2(-0.5);
    field = color.xy + corner;
    sea = vec2((field.x + field.y) * 1.5, (field.y - field.x) * 0.75);
    seen = gl_Position.xy / gl_Position.w;
}

#pragma fragment
in highp vec2 field;
in highp vec2 sea;
in vec2 seen;

void main()
{
    highp float time = _Time.y;
    // One looks at it from the side, so all is twice as wide as it is high.
    highp vec2 level = sea * vec2(1.0, 2.0);
    float broad = texture(_Waves, level / 190.0 + vec2(0.0013, 0.0007) * time).b;
    float soft = texture(_Waves, level / 47.0 - vec2(0.003, 0.005) * time).b;

    // Slow swells, bent by what is broader.
    float swell = 0.5 + 0.5 * sin(dot(sea, vec2(0.2, 0.85)) + broad * 8.0 + soft * 5.0 + time * 0.5);
    float sun = clamp(0.5 + 0.5 * dot(seen, vec2(0.75, 0.5)), 0.0, 1.0);
    sun *= sun;
    vec4 color = mix(_Deep, _Light, 0.5 * broad + 0.25 * soft + 0.25 * swell);
    color = mix(color, _Glow, 0.5 * sun + 0.12 * swell * swell * swell);

    // Small waves come and go, each in its own time, and here more than there.
    highp vec2 sway = sin(sea.yx * vec2(0.23, 0.17) + time * vec2(0.3, 0.2)) * 0.05;
    vec4 small = texture(_Waves, sea / vec2(17.0, 14.0) + sway + vec2(0.012, 0.004) * time);
    float life = sin(small.g * 6.28 + broad * 12.0 + time * 0.7) + soft * 0.8;
    float crest = small.r * smoothstep(0.1, 1.1, life);

#ifdef COASTS
    // Light water, with lines of foam that run ashore and break up.
    float near = texture(_Coasts, (field + 0.5) / vec2(textureSize(_Coasts, 0))).r;
    float shallow = smoothstep(0.05, 0.9, near * (0.75 + 0.5 * small.b));
    float line = fract(near * 2.5 + small.b * 0.8 - time * 0.1);
    float foam = smoothstep(0.0, 0.2, line) * smoothstep(0.4, 0.2, line) * smoothstep(0.2, 0.8, small.b);
    color = mix(color, _Shallow, 0.7 * shallow);
    color = mix(color, _Foam, 0.35 * foam * shallow);
    crest *= 1.0 - shallow;
#endif

    color = mix(color, mix(_Crest, _Sun, sun), crest * (0.45 + 0.5 * sun));
    result = vec4(color.rgb, 1.0);
}
