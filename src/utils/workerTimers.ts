import { clearInterval, clearTimeout, setInterval, setTimeout } from 'worker-timers';

/** Timers that keep their pace while the window is hidden; ordinary ones where there is no worker thread. */
const hasWorker = typeof Worker === 'function';

type Start = <A extends unknown[]>(callback: (...args: A) => void, delay: number, ...args: A) => number;
type Stop = (id: number) => void;

export const workerSetTimeout: Start = (callback, delay, ...args) => {
  const run = () => callback(...args);
  return hasWorker ? setTimeout(run, delay) : window.setTimeout(run, delay);
};

export const workerSetInterval: Start = (callback, period, ...args) => {
  const run = () => callback(...args);
  return hasWorker ? setInterval(run, period) : window.setInterval(run, period);
};

export const workerClearTimeout: Stop = (id) => (hasWorker ? clearTimeout(id) : window.clearTimeout(id));
export const workerClearInterval: Stop = (id) => (hasWorker ? clearInterval(id) : window.clearInterval(id));
