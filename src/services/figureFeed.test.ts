/*
 * Runs the figure feed on fake timers, with the companion and the sending of reports mocked, and
 * counts rounds by advancing the clock. The feed keeps its run in module state, so each test has
 * to end with a stop; otherwise the next start would return at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sendReport } from '@/protocol/sendReport';
import { waitMs } from '@/utils/timing';
import { getHardwareInfo, hasCompanionInstaller } from './companion';
import { startGetTftInfo, stopGetTftInfo } from './figureFeed';

vi.mock('@/protocol/sendReport');
vi.mock('./companion');

const figures = {
  cpuTemp: 61.7,
  cpuUsage: 12.2,
  gpuTemp: 50,
  gpuUsage: 0,
  network_upload: 0,
  network_download: 0,
};
const warning = vi.fn();

// By default the companion answers and can be installed, on a Windows user agent; single tests
// override what they need.
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('$dialog', { warning });
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Windows NT 10.0)');
  vi.mocked(getHardwareInfo).mockResolvedValue(figures);
  vi.mocked(hasCompanionInstaller).mockReturnValue(true);
});
// Stops the feed while the fake timers are still in place.
afterEach(() => {
  stopGetTftInfo();
  vi.useRealTimers();
  vi.resetAllMocks();
});

it('sends whole figures at once and every 8 seconds, in one feed only, until it is stopped', async () => {
  startGetTftInfo();
  startGetTftInfo();
  // Covers the round at 0 s and the one at 8 s, hence two reports; a second feed would double
  // them.
  await vi.advanceTimersByTimeAsync(8000);
  stopGetTftInfo();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(sendReport).toHaveBeenCalledTimes(2);
  // Figures are rounded down, 61.7 to 61, and the weather still has its initial zeros.
  expect(sendReport).toHaveBeenLastCalledWith('setTftScreenInfo', '', {
    cpuTemp: 61,
    cpuUsage: 12,
    gpuTemp: 50,
    gpuUsage: 0,
    currentTemp: 0,
    maxTemp: 0,
    minTemp: 0,
    humidity: 0,
    weather: 0,
  });
});

it('offers a missing companion once, and asks it again after the dialog closed', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.mocked(getHardwareInfo).mockRejectedValueOnce(new Error('not running'));
  startGetTftInfo();
  // The ticks at 8 s and 16 s pass while the dialog keeps the run busy, so the companion isn't
  // asked again.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(warning).toHaveBeenCalledOnce();
  expect(getHardwareInfo).toHaveBeenCalledOnce();
  // Closing the dialog by hand frees the run; the tick at 24 s then finds the companion answering.
  warning.mock.lastCall?.[0].onAfterLeave();
  await vi.advanceTimersByTimeAsync(8000);
  expect(sendReport).toHaveBeenCalledOnce();
});

it('tells once of a missing companion that can not be had, and goes on once it runs', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const error = vi.fn();
  vi.stubGlobal('$message', { error });
  vi.mocked(hasCompanionInstaller).mockReturnValue(false);
  // The rounds at 0 s and 8 s fail and the one at 16 s succeeds: two failures, one message, one
  // report.
  vi.mocked(getHardwareInfo).mockRejectedValueOnce(new Error()).mockRejectedValueOnce(new Error());
  startGetTftInfo();
  await vi.advanceTimersByTimeAsync(16_000);
  expect(warning).not.toHaveBeenCalled();
  expect(error).toHaveBeenCalledOnce();
  expect(sendReport).toHaveBeenCalledOnce();
});

it('leaves a stopped feed silent, even when its answer arrives later', async () => {
  // The answer comes 100 ms after the stop, so only the check after the await can hold the report
  // back.
  vi.mocked(getHardwareInfo).mockImplementationOnce(async () => {
    await waitMs(100);
    return figures;
  });
  startGetTftInfo();
  stopGetTftInfo();
  await vi.advanceTimersByTimeAsync(100);
  expect(sendReport).not.toHaveBeenCalled();
});

it('runs on Windows only', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (X11; Linux x86_64)');
  startGetTftInfo();
  await vi.advanceTimersByTimeAsync(0);
  expect(getHardwareInfo).not.toHaveBeenCalled();
});
