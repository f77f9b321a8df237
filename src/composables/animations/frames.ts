export const BLACK = '#000000';

/** The whole frames of a colour list. */
export const splitFrames = (data: string[], frameSize: number) =>
  Array.from({ length: Math.floor(data.length / frameSize) }, (_, frame) =>
    data.slice(frame * frameSize, (frame + 1) * frameSize),
  );
