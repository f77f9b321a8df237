import { readTftFrames } from './tftFrames';

addEventListener('message', async ({ data }) => {
  try {
    postMessage(await readTftFrames(data, (percent) => postMessage(percent)));
  } catch (error) {
    // Only what is thrown outside a promise reaches the page.
    setTimeout(() => {
      throw error;
    });
  }
});
