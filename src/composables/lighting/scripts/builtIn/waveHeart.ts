/*
 * Plays a looping animation whose only state is the time played so far. Each frame turns that time
 * into a position on a timeline built from the sliders, paints the background, and lets one scene
 * function draw over it. The scene functions share the clock, hue and helpers of their frame
 * through closure. They are nested in the render function because it is sent to the sandbox as
 * text and can't reach anything declared outside it.
 */
import { color, defineLightScript, slider } from '../lightScript';

export const waveHeart = defineLightScript(
  {
    id: 'wave-center-heart-pulse',
    name: 'light_wave_heart',
    icon: 'i-hugeicons:heart',
    description: 'light_wave_heart_about',
    params: [
      slider('loveGlobalSpeed', 'light_total_speed', [1, 10, 1], 2),
      slider('loveScrollTime', 'light_love_slide', [0.8, 4, 0.1], 1.5),
      slider('loveHoldTime', 'light_love_hold', [0.5, 3, 0.1], 1.5),
      slider('loveFadeTime', 'light_love_fade', [0.5, 3, 0.1], 1.2),
      slider('loveOffsetRight', 'light_love_right', [0, 80, 1], 16),
      slider('loveOffsetDown', 'light_love_down', [0, 35, 1], 12),
      slider('loveFontSize', 'light_love_size', [28, 60, 1], 42),
      slider('loveVerticalStretch', 'light_love_stretch', [100, 180, 5], 135),
      slider('loveLetterSpace', 'light_love_spacing', [5, 35, 1], 22),
      slider('heartMoveRate', 'light_heart_speed', [0.8, 8, 0.2], 1.2),
      slider('heartSpawnGap', 'light_heart_gap', [1.2, 5, 0.1], 3),
      slider('heartHoldTime', 'light_heart_hold', [0.6, 3, 0.1], 1.8),
      slider('singleGroupHeartNum', 'light_heart_count', [3, 10, 1], 5),
      slider('scrollHeartSize', 'light_heart_size', [10, 55, 1], 36),
      slider('curtainOpenTime', 'light_curtain_open', [2, 8, 0.2], 4.5),
      slider('whiteScreenHold', 'light_white_hold', [0.5, 4, 0.1], 1.5),
      slider('curtainCloseTime', 'light_curtain_close', [2, 8, 0.2], 4.5),
      slider('waveLineSpeed', 'light_wave_speed', [0.5, 5, 0.1], 2.2),
      slider('waveLineAmplitude', 'light_wave_amplitude', [5, 40, 1], 18),
      slider('waveLineFrequency', 'light_wave_count', [1, 8, 0.5], 4.5),
      slider('waveLineHeight', 'light_wave_height', [35, 70, 1], 52),
      slider('centerHeartSize', 'light_center_size', [12, 48, 1], 28),
      slider('centerHeartPulse', 'light_center_pulse', [0, 18, 1], 10),
      slider('centerHeartFollowWave', 'light_center_swing', [0, 25, 1], 14),
      color('darkBgColor', 'gif_text13', '#0a0a0a'),
    ],
  },
  {
    initialize: () => ({ time: 0 }),

    /** Five scenes, one after the other: LOVE, hearts, a curtain that opens and closes, and a wave with a heart. */
    render({ canvas2d, width, height }, state, { deltaTime }, values) {
      // A frame advances the animation by 50 ms at most, so a long pause doesn't make it skip
      // scenes.
      state.time += Math.min(deltaTime, 50);
      const loveEnd = values.loveScrollTime + values.loveHoldTime + values.loveFadeTime;
      // The last heart sets out after all the gaps; 2.4 covers the 1.2 before its hold and the 1.2
      // of its fading in drawHearts. With the defaults, loveEnd is 4.2 and this is 4.2 + 4 * 3 +
      // 2.4 + 1.8 = 20.4.
      const heartsEnd =
        loveEnd + (values.singleGroupHeartNum - 1) * values.heartSpawnGap + 2.4 + values.heartHoldTime;
      const openEnd = heartsEnd + values.curtainOpenTime;
      const whiteEnd = openEnd + values.whiteScreenHold;
      const closeEnd = whiteEnd + values.curtainCloseTime;
      // The sliders' times are units of this clock, not real seconds: the default loop is 30.9 +
      // 4.5 = 35.4 units long and takes 17.7 seconds at speed 2. The added 4.5 is the length of
      // the wave scene.
      const clock = ((state.time / 1000) * values.loveGlobalSpeed) % (closeEnd + 4.5);
      const hue = (40 * clock) % 360;
      const side = Math.min(width, height);

      const hsl = (hue: number, lightness: number) => `hsl(${hue % 360}, 100%, ${lightness}%)`;
      // Slow at both ends and fastest in the middle: 0.25 gives 0.125, 0.5 gives 0.5 and 0.75
      // gives 0.875. It expects a part from 0 to 1.
      const ease = (part: number) => (part < 0.5 ? 2 * part ** 2 : 1 - (2 - 2 * part) ** 2 / 2);
      /** Where something is on a curved way that starts and ends straight. */
      const bend = (part: number) => Math.sin(Math.PI * part);

      function drawHeart(x: number, y: number, wantedSize: number, hue: number) {
        // The pulse in drawWave can take away more than the heart's own size, and
        // createRadialGradient throws on a negative radius.
        const size = Math.max(0, wantedSize);
        const fill = canvas2d.createRadialGradient(x, y, 0, x, y, size);
        fill.addColorStop(0, hsl(hue, 70));
        fill.addColorStop(0.5, hsl(hue + 60, 60));
        fill.addColorStop(1, hsl(hue + 120, 45));
        canvas2d.fillStyle = fill;
        canvas2d.beginPath();
        // The path runs from the lower tip up the left side to the notch, then down the mirrored
        // right side back to the tip.
        canvas2d.moveTo(x, y + 0.3 * size);
        canvas2d.bezierCurveTo(x - size, y - 0.6 * size, x - size, y - size, x, y - 0.4 * size);
        canvas2d.bezierCurveTo(x + size, y - size, x + size, y - 0.6 * size, x, y + 0.3 * size);
        canvas2d.fill();
      }

      function drawLove(time: number) {
        const { loveScrollTime, loveHoldTime, loveFadeTime } = values;
        const part = Math.min(1, time / loveScrollTime);
        const x =
          0.12 * width +
          values.loveOffsetRight -
          (1 - ease(part)) * 0.35 * width +
          0.035 * bend(part) * width;
        const stretch = values.loveVerticalStretch / 100;
        const baseline = height / 2 + (values.loveOffsetDown / 100) * height;
        // Fully opaque until the slide and the hold are over, then a linear fade: with the
        // defaults, time 3.6 gives 1 - 0.6 / 1.2 = 0.5. The scene ends just as this reaches 0.
        canvas2d.globalAlpha = 1 - Math.max(0, time - loveScrollTime - loveHoldTime) / loveFadeTime;
        canvas2d.textAlign = 'center';
        canvas2d.font = `bold ${(values.loveFontSize / 100) * side}px sans-serif`;
        // Stretches the letters vertically. The scale would move the baseline too, which is why
        // fillText gets it divided by the same factor. Nothing here undoes the scale or the alpha;
        // runLightScripts resets both before the next frame.
        canvas2d.scale(1, stretch);
        ['L', 'O', 'V', 'E'].forEach((letter, index) => {
          canvas2d.fillStyle = hsl(hue + 45 * index, 65);
          canvas2d.fillText(letter, x + (index * values.loveLetterSpace * width) / 100, baseline / stretch);
        });
      }

      function drawHearts(time: number) {
        const size = (values.scrollHeartSize / 100) * side;
        for (let index = 0; index < values.singleGroupHeartNum; index++) {
          const age = time - index * values.heartSpawnGap;
          // Hearts set out in order of their index, so once one has yet to start, the later ones
          // have too.
          if (age < 0) break;
          // The crossing takes 3.6 / heartMoveRate: 3 units at the default 1.2. Fading depends on
          // age alone, so a slow heart with a short hold can vanish before it is across.
          const part = Math.min(1, ((values.heartMoveRate / 3) * age) / 1.2);
          const fading = Math.min(1, Math.max(0, age - 1.2 - values.heartHoldTime) / 1.2);
          // Runs from 1.4 sizes left of the canvas to 1.4 sizes right of it, so the heart is out
          // of sight at both ends.
          const x = -1.4 * size + ease(part) * (width + 2.8 * size) + 0.035 * bend(part) * width;
          canvas2d.globalAlpha = part * (1 - fading);
          drawHeart(x, height / 2, size * (0.97 + 0.08 * bend(part)), hue + 40 * index);
        }
      }

      function drawCurtain() {
        canvas2d.fillStyle = '#ffffff';
        // Unlike the other scenes, this one reads the shared clock itself, as it has to tell its
        // phases apart. The opening part is capped at 1, which keeps the canvas white through the
        // hold until whiteEnd.
        if (clock < whiteEnd) {
          const half = (width / 2) * ease(Math.min(1, (clock - heartsEnd) / values.curtainOpenTime));
          canvas2d.fillRect(width / 2 - half, 0, 2 * half, height);
        } else {
          const half = (width / 2) * (1 - ease((clock - whiteEnd) / values.curtainCloseTime));
          canvas2d.fillRect(0, 0, width / 2 - half, height);
          canvas2d.fillRect(width / 2 + half, 0, width / 2 - half, height);
        }
      }

      function drawWave(time: number) {
        const level = (values.waveLineHeight / 100) * height;
        const amplitude = (values.waveLineAmplitude / 100) * height;
        const phase = time * values.waveLineSpeed;
        const stroke = canvas2d.createLinearGradient(0, level - amplitude, width, level + amplitude);
        [0, 0.5, 1].forEach((stop) => stroke.addColorStop(stop, hsl(hue + 180 * stop, 60)));
        canvas2d.strokeStyle = stroke;
        canvas2d.lineWidth = Math.max(3, 0.008 * width);
        canvas2d.beginPath();
        // A point every 2 pixels is enough for a smooth line, and the first lineTo of an empty
        // path only sets its start. The frequency counts half waves: 4.5 puts 2.25 full waves
        // across the width.
        for (let x = 0; x <= width; x += 2)
          canvas2d.lineTo(
            x,
            level + amplitude * Math.sin((Math.PI * values.waveLineFrequency * x) / width + phase),
          );
        canvas2d.stroke();
        const swing = Math.sin(1.5 * phase) * (values.centerHeartFollowWave / 100) * height;
        const pulse = Math.sin(4 * time) * (values.centerHeartPulse / 100) * height;
        // The heart swings around the middle of the canvas, not around the wave's level, though
        // its swing follows the wave's phase.
        drawHeart(width / 2, height / 2 + swing, (values.centerHeartSize / 100) * side + pulse, hue);
      }

      canvas2d.fillStyle = values.darkBgColor;
      canvas2d.fillRect(0, 0, width, height);
      // The tests rely on the ends being in ascending order. Except for the curtain, each scene
      // gets the time since its own start.
      if (clock < loveEnd) drawLove(clock);
      else if (clock < heartsEnd) drawHearts(clock - loveEnd);
      else if (clock < closeEnd) drawCurtain();
      else drawWave(clock - closeEnd);
    },

    shutdown() {},
  },
);
