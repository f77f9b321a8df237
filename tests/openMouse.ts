import { mouse as simulatedMouse } from '~sim/index';
import { mouseConfig } from '@/config/mouses/kavri/0-0-dev';
import { sendReport } from '@/protocol/sendReport';
import { takeIntoUse } from '@/devices/inUse';
import { currentDeviceId, devices } from '@/store/deviceTable';
import { plugIn } from './plugIn';

/** Plugs the simulated mouse in, opens it, reads it and makes it the current device. */
export async function openMouse() {
  const mouse = simulatedMouse();
  plugIn(mouse);
  const device: HIDDevice = mouse.vendor;
  await device.open();
  devices.set('mouse', {
    device,
    isConnected: true,
    deviceType: 'mouse',
    keyboardConfig: null,
    mouseConfig,
  });
  currentDeviceId.value = 'mouse';
  takeIntoUse(device);
  await sendReport('deviceInit', 'mouse');
  return { mouse, device };
}
