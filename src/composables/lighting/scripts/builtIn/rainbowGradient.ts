/*
 * Fills the canvas with a linear rainbow whose hues drift, as each frame adds to the offset kept
 * in the state and shifts every colour stop by it.
 */
import { defineLightScript, slider } from '../lightScript';

export const rainbowGradient = defineLightScript(
  {
    id: 'rainbow-gradient-ambient',
    name: 'music_bg_text9',
    icon: 'i-hugeicons:rainbow',
    description: 'light_rainbow_about',
    params: [
      slider('speed', 'light_flow_speed', [0, 10, 0.1], 2),
      slider('angle', 'light_gradient_angle', [0, 360, 1], 45),
      slider('hueSegments', 'light_color_count', [2, 10, 1], 6),
      slider('brightness', 'mouse_param_dpi_light_brightness', [0, 100, 1], 100),
    ],
  },
  {
    initialize: () => ({ offset: 0 }),

    render({ canvas2d, width, height }, state, { deltaTime }, { speed, angle, hueSegments, brightness }) {
      if (brightness <= 0) return;
      state.offset += (deltaTime / 1000) * speed;
      const radians = (angle * Math.PI) / 180;
      const [cos, sin] = [Math.cos(radians), Math.sin(radians)];
      // Half the canvas's length along the gradient's direction, so that the end stops fall on
      // opposite corners: at 45 degrees, 800 by 480 gives about 452.
      const reach = (Math.abs(width * cos) + Math.abs(height * sin)) / 2;
      const [x, y] = [width / 2, height / 2];
      const gradient = canvas2d.createLinearGradient(
        x - cos * reach,
        y - sin * reach,
        x + cos * reach,
        y + sin * reach,
      );
      const last = Math.max(1, Math.round(hueSegments) - 1);
      for (let stop = 0; stop <= last; stop++) {
        // Six segments give hues 0, 72 and so on up to 360, so both ends share a colour; speed 2
        // shifts them by 100 degrees a second.
        const hue = ((stop / last) * 360 + state.offset * 50) % 360;
        gradient.addColorStop(stop / last, `hsl(${hue}, 100%, ${brightness / 2}%)`);
      }
      canvas2d.fillStyle = gradient;
      canvas2d.fillRect(0, 0, width, height);
    },

    shutdown() {},
  },
);
