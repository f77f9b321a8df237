/*
 * Simulates rockets that rise, burst into coloured sparks and fade. Each frame first dims or
 * repaints an offscreen sky, then launches, moves and draws the rockets, whose bursts add to the
 * sparks that are moved and drawn next, and finally copies the sky to the visible canvas.
 * Positions, speeds and trails live in the state between frames, with speeds in pixels per second.
 */
import { color, defineLightScript, slider } from '../lightScript';

interface Rocket {
  x: number;
  y: number;
  vx: number;
  vy: number;
  targetY: number;
  flightTime: number;
  hue: number;
  age: number;
}

/**
 * Opacity starts at 1 and loses the fading value each second; at 0.35 to 0.8, a spark lives for
 * about 1.25 to 2.9 seconds.
 */
interface Spark {
  x: number;
  y: number;
  vx: number;
  vy: number;
  hue: number;
  opacity: number;
  fading: number;
}

export const rainbowFireworks = defineLightScript(
  {
    id: 'rainbow-fireworks',
    name: 'led_text78',
    icon: 'i-hugeicons:fireworks',
    description: 'light_fireworks_about',
    params: [
      slider('fireworkInterval', 'light_launch_interval', [100, 1500, 50], 450),
      slider('particleCount', 'light_spark_count', [100, 300, 10], 220),
      slider('particleSize', 'light_spark_width', [1, 8, 0.5], 3.5),
      slider('explosionPower', 'light_burst_power', [4, 15, 0.5], 9),
      slider('gravity', 'light_gravity', [0, 8, 0.5], 3),
      slider('glowSpread', 'light_glow_width', [1, 6, 0.5], 3.5),
      slider('trailDecay', 'light_trail_fading', [0.05, 0.4, 0.01], 0.09),
      color('bgColor', 'gif_text13', '#000000'),
      slider('brightness', 'mouse_param_dpi_light_brightness', [0, 100, 1], 100),
    ],
  },
  {
    /** The sky keeps the trails: it fades from frame to frame instead of being cleared. */
    initialize: ({ width, height }) => ({
      sky: new OffscreenCanvas(width, height).getContext('2d')!,
      rockets: [] as Rocket[],
      sparks: [] as Spark[],
      sinceLaunch: 0,
    }),

    // This body also has to work from its text alone, so it may use its arguments, its own locals
    // and globals, but no constant or helper from the top of the file.
    render({ canvas2d, width, height }, state, { deltaTime }, values) {
      const { sky } = state;
      const { particleSize, glowSpread } = values;
      // In seconds, and capped at 50 ms, so that a long gap between frames doesn't fling
      // everything across the sky.
      const time = Math.min(deltaTime, 50) / 1000;
      const gravity = values.gravity * 20;
      const count = Math.round(values.particleCount);
      const brightness = values.brightness / 100;

      // Only this exact black leaves trails; any other background is painted opaque and wipes the
      // previous frame.
      const hasTrails = values.bgColor === '#000000';
      // The sky still has the screen mode from the last frame, in which a black fill would darken
      // nothing.
      sky.globalCompositeOperation = 'source-over';
      sky.fillStyle = hasTrails ? `rgba(0, 0, 0, ${values.trailDecay})` : values.bgColor;
      sky.fillRect(0, 0, width, height);
      sky.globalCompositeOperation = 'screen';
      sky.lineCap = 'round';

      /** The way that something flew in the last part of a frame. */
      function streak(
        { x, y, vx, vy, hue }: Rocket | Spark,
        part: number,
        lightness: number,
        alpha: number,
        thickness: number,
      ) {
        sky.strokeStyle = `hsla(${hue % 360}, 100%, ${lightness * brightness}%, ${alpha})`;
        sky.lineWidth = thickness;
        sky.beginPath();
        sky.moveTo(x - vx * time * part, y - vy * time * part);
        sky.lineTo(x, y);
        sky.stroke();
      }

      state.sinceLaunch += time;
      if (state.sinceLaunch >= values.fireworkInterval / 1000) {
        state.sinceLaunch = 0;
        const targetX = width * (0.15 + 0.7 * Math.random());
        const targetY = height * (0.1 + 0.45 * Math.random());
        const x = targetX + (Math.random() - 0.5) * 150;
        const flightTime = 0.7 + 0.5 * Math.random();
        // The upward speed makes up for gravity, so the rocket arrives at its target when the
        // flight time ends. From 480 to 240 in 1 s with a gravity of 60 it is -240 - 30 = -270;
        // gravity gives back 30 on the way, which leaves a climb of 240.
        state.rockets.push({
          x,
          y: height,
          vx: (targetX - x) / flightTime,
          vy: (targetY - height) / flightTime - 0.5 * gravity * flightTime,
          targetY,
          flightTime,
          hue: 360 * Math.random(),
          age: 0,
        });
      }

      state.rockets = state.rockets.filter((rocket) => {
        rocket.vy += gravity * time;
        rocket.x += rocket.vx * time;
        rocket.y += rocket.vy * time;
        rocket.age += time;
        streak(rocket, 1, 65, 0.3, particleSize * glowSpread);
        streak(rocket, 0.5, 85, 1, particleSize);
        // Whichever comes first ends the flight, the target height or the flight time, so a rocket
        // can't linger if its steps miss the height.
        if (rocket.y > rocket.targetY && rocket.age < rocket.flightTime) return true;

        const hue = 360 * Math.random();
        const isRainbow = Math.random() > 0.1;
        // More would slow the picture down: such a burst is left out whole.
        if (state.sparks.length + count > 600) return false;
        // A rainbow burst spreads the hues evenly over its sparks: of 220, number 55 is 90 degrees
        // on from the first. About one burst in ten keeps a single hue.
        for (let spark = 0; spark < count; spark++) {
          const direction = 2 * Math.PI * Math.random();
          const speed = (0.3 + 0.7 * Math.random()) * values.explosionPower * 45;
          state.sparks.push({
            x: rocket.x,
            y: rocket.y,
            vx: Math.cos(direction) * speed,
            vy: Math.sin(direction) * speed,
            hue: isRainbow ? hue + (360 * spark) / count : hue,
            opacity: 1,
            fading: 0.35 + 0.45 * Math.random(),
          });
        }
        return false;
      });

      // Exponential, so the slowing doesn't depend on the frame rate: two steps of 8 ms brake as
      // much as one of 16 ms.
      const drag = Math.exp(-0.6 * time);
      state.sparks = state.sparks.filter((spark) => {
        spark.vy += 0.35 * gravity * time;
        spark.vx *= drag;
        spark.vy *= drag;
        spark.x += spark.vx * time;
        spark.y += spark.vy * time;
        spark.opacity -= spark.fading * time;
        if (spark.opacity <= 0) return false;
        // From wide and faint to narrow and bright: the three strokes together make a glow around
        // a light core.
        streak(spark, 0.8, 50, 0.15 * spark.opacity, 2 * particleSize * glowSpread);
        streak(spark, 0.5, 65, 0.4 * spark.opacity, particleSize * glowSpread);
        streak(spark, 0.3, 90, spark.opacity, particleSize);
        return true;
      });

      canvas2d.drawImage(sky.canvas, 0, 0);
    },

    shutdown() {},
  },
);
