// The sea. GridSnapOcean gives it a grid and says where that lies; the eight waves are those on which Buoyancy lets
// ships ride.
#pragma property vector _GridSnapData
#pragma property float _WaveLength = 0.4
#pragma property float _Amplitude = 1.5
#pragma property float _WaveSpeed = 4
#pragma property float _WindDirection = 1
#pragma property float _tempTime = 0
#pragma property float _pauseTime = 0
#pragma keyword STOP_SEA_PLANE_ON

#pragma property texture _Ripples
#pragma property float _RippleSize = 6
#pragma property float _RippleHeight = 0.2
#pragma property color _Deep = #0c3a70
#pragma property color _Crest = #3f9fb4
#pragma property color _Foam = #ffffff
// The sky tells these.
#pragma property texture _uNimbSky
#pragma property vector _SunDirSize = [0.321, 0.766, -0.557, 1]
#pragma property vector _MoonDirSize = [0.0326, -0.9446, -0.3267, 53]
#pragma property vector _characterLightColor = [1, 1, 1, 1]
#pragma property vector _characterAmbientLightColor = [0.4, 0.4, 0.45, 1]
#pragma property float _Ocean_SpecularDayNightFactor = 1
#pragma property texture _ShadowTex
#pragma property float _ShadowSize = 0
#pragma keyword OCEAN_BATTLESHADOW
#pragma property matrix _ShadowMatrix
#pragma property texture _ShadowTexture
#pragma property float _ShadowOpacity = 0

highp float Seconds()
{
#ifdef STOP_SEA_PLANE_ON
    return _tempTime * 20.0;
#else
    return _Time.y - _pauseTime * 20.0;
#endif
}

#pragma vertex
const vec3 WAVES[8] = vec3[8]( // length, speed and height, as multiples of the properties
    vec3(100, 1.24, 15.9), vec3(70, 1.04, 11.1), vec3(130, 1.42, 20.6), vec3(85, 1.15, 13.5),
    vec3(55, 2.9, 8.7), vec3(39, 2.4, 6.2), vec3(68, 3.2, 10.8), vec3(47, 2.7, 7.4));
const vec2 WAYS[8] = vec2[8](vec2(0.7, 0.7), vec2(0.1, 0.7), vec2(0.75, 0.2), vec2(0.7, 0.15),
                             vec2(0.6, 0.8), vec2(0.75, 0.45), vec2(0.4, 0.85), vec2(0.45, 0.7));

/// How steep the sea is there along x and z, and how high between them.
vec3 Swell(vec2 at)
{
    const float ROUND = 6.283186;
    float seconds = Seconds();
    mat2 wind = mat2(cos(_WindDirection), sin(_WindDirection), -sin(_WindDirection), cos(_WindDirection));
    at = at * wind;
    vec3 sum = vec3(0);
    for (int i = 0; i < 8; ++i)
    {
        vec2 way = normalize(WAYS[i]);
        float size = WAVES[i].x * _WaveLength, height = WAVES[i].z * _Amplitude * 0.01;
        float phase = ROUND * fract((WAVES[i].y * _WaveSpeed * seconds + dot(way, at)) / size);
        sum += height * vec3(way * (cos(phase) * ROUND / size), sin(phase));
    }
    return vec3(wind * sum.xy, sum.z).xzy;
}

// Of the whole sea: its colours in the light of the hour, and what glitters on it.
flat out vec3 deep, crested, foamy, glitter;
flat out highp vec3 sun;

void TellColors()
{
    vec3 light = _characterLightColor.rgb, zenith = texture(_uNimbSky, vec2(0.5)).rgb;
    vec3 around = 1.6 * _characterAmbientLightColor.rgb + 0.5 * zenith;
    deep = (_Deep.rgb + 0.06) * around;
    crested = _Crest.rgb * around + 0.12 * (around + light);
    foamy = _Foam.rgb * min(0.5 * around + 0.6 * light, vec3(1));
    // The afterglow glitters until the moon does. However high they stand, the way to them begins at the horizon.
    const float DARK = -0.2;
    bool isDay = _SunDirSize.y > DARK;
    sun = isDay ? _SunDirSize.xyz : _MoonDirSize.xyz;
    float there = smoothstep(0.0, 0.08, abs(_SunDirSize.y - DARK)) * (isDay ? 1.0 : smoothstep(0.0, 0.1, float(sun.y)));
    glitter = light * there * (isDay ? _Ocean_SpecularDayNightFactor : 3.0 * _Ocean_SpecularDayNightFactor);
    sun = normalize(vec3(normalize(sun.xz + vec2(0, 0.2)), clamp(sun.y, 0.03, 0.35)).xzy);
}

void main()
{
    Place();
    TellColors();
    vec2 at = corner;
    float calm = 0.0;
    if (ToWorld[0].x > 1.5)
    {
        // A stretched object shows the rest, by the same grid turned inside out: its border stays where it is, and its
        // middle goes to the horizon.
        vec2 way = (corner * 2.0 - 1.0).yx;
        float border = max(abs(way.x), abs(way.y)), beyond = 0.085 * (exp(8.8 * (1.0 - border)) - 1.0);
        at = border > 0.9999 ? corner.yx : 0.5 + way / max(border, 1e-4) * (0.5 + beyond);
        calm = smoothstep(0.0, 0.5, beyond);
    }
    at = _GridSnapData.xz + at * _GridSnapData.w;
    vec3 swell = Swell(at) * (1.0 - calm);
    place = vec3(at.x, _GridSnapData.y + swell.y, at.y);
    normal = vec3(-swell.x, 1, -swell.z);
    uv = (at - ToWorld[3].xz) * vec2(1, -1); // as what looks up from below the object
    extra = vec2(swell.y / max(_Amplitude, 1e-4), calm);
    gl_Position = ToView * vec4(inverse(mat3(ToWorld)) * (place - ToWorld[3].xyz), 1);
    gl_Position.z = min(gl_Position.z, gl_Position.w * 0.99999); // the horizon is in sight wherever that ends
}

#pragma fragment
flat in vec3 deep, crested, foamy, glitter;
flat in highp vec3 sun;

/// How far away the finest ripples are too small to be seen, and the broadest begin: large screens show more of them.
highp float Reach(highp vec3 sight) { return max(0.08 / length(dFdy(sight)), 90.0); }

/// How steep the small waves are there, from -1 to 1, and how much foam lies between them.
vec3 Ripples(highp float size, highp vec2 drift)
{
    return texture(_Ripples, (place.xz + drift * Seconds()) / size).rgb * vec3(2, 2, 1) - vec3(1, 1, 0);
}

/// Whether something lies in the water there, as far from this pixel.
float Hull(highp vec2 far)
{
    highp vec2 at = (uv + far * vec2(1, -1)) / _ShadowSize;
    return max(abs(at.x), abs(at.y)) < 0.5 ? texture(_ShadowTex, at + 0.5).a : 0.0;
}

/// How much light a ShadowMapRenderer leaves there. Ripples break the edges of shadows.
float Sunlight(highp vec2 ripple)
{
#ifdef OCEAN_BATTLESHADOW
    highp vec2 at = (_ShadowMatrix * vec4(place + vec3(ripple.x, 0, ripple.y) * 2.0, 1)).xy;
    if (clamp(at, 0.0, 1.0) == at) return 1.0 - _ShadowOpacity * texture(_ShadowTexture, at).r;
#endif
    return 1.0;
}

void main()
{
    highp vec3 sight = Sight();
    highp float far = 1.0 / gl_FragCoord.w, away = far / Reach(sight);
    bool isNear = away < 1.0;
    vec3 wide = Ripples(_RippleSize * 4.7, vec2(-0.5, 0.9)),
         more = Ripples(_RippleSize * (isNear ? 1.0 : 33.0), isNear ? vec2(0.6, 0.4) : vec2(1.5, 0.8));
    vec2 ripple = (wide.xy + more.xy * clamp(abs(away - 1.0) * 1.5, 0.0, 1.0)) * _RippleHeight;
    highp vec3 facing = normalize(normal + vec3(ripple.x, 0, ripple.y));
    highp vec3 way = reflect(sight, facing);

    float crest = smoothstep(-0.2, 0.9, extra.x), through = 0.5 + 0.5 * max(dot(sight, sun), 0.0);
    vec3 color = mix(deep, crested, crest * through);
    // What looks down sees other waves in place of the sky.
    float slant = 1.0 - max(dot(facing, -sight), 0.0), square = slant * slant;
    float shine = square * square * slant * smoothstep(-0.3, 0.1, way.y);
    color = mix(color, Mirrored(facing, 0.0).rgb, 0.04 + 0.9 * shine);

    float foam = smoothstep(0.8, 1.7, extra.x + 0.7 * wide.z) * more.z;
    if (_ShadowSize > 0.0)
    {
        // Some ripples show the foam around it, and others how it is mirrored further away.
        float reach = 0.4 + 2.6 * (isNear ? more : wide).z;
        float hull = Hull(ripple * 3.0 + normalize(sight.xz) * reach);
        foam = max(foam, hull * clamp(2.4 - reach, 0.0, 1.0));
        color *= 1.0 - 0.25 * hull;
    }
    color = mix(color, foamy, foam);
    float light = Sunlight(ripple);
    color = mix(deep * 0.6, color, light);
    color += glitter * exp2(430.0 * (dot(way, sun) - 1.0)) * (1.0 - 0.5 * extra.y) * light;
    result = Fogged(vec4(color, 1));

    // Where there is a sky, far water turns into it: fog, whose colour is the same all around, would end in a line.
    vec3 sky = texture(_uNimbSky, sight.xz * 0.3 / (1.0 + 2.0 * abs(sight.y)) + 0.5).rgb; // as high as this is low
    result.rgb = mix(result.rgb, sky, textureSize(_uNimbSky, 0).x > 1 ? smoothstep(80.0, 700.0, far) : 0.0);
}
