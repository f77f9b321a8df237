import { defineConfig, presetIcons } from 'unocss';

// Icons only: the lighting catalogue and the knob keys name theirs as classes, so .ts files are scanned too.
export default defineConfig({
  presets: [presetIcons({ extraProperties: { display: 'inline-block', 'vertical-align': 'middle' } })],
  content: { pipeline: { include: [/\.(vue|ts)($|\?)/] } },
});
