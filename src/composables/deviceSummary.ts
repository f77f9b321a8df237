import type { DeviceInfo } from '@/records/deviceRecord';
import { t } from '@/i18n';
import type { DeviceEntry } from '@/store/deviceTable';

function batteryIconOf({ batteryLevel = 0, chargeStatus }: Partial<DeviceInfo>) {
  if (chargeStatus === 1) return 'i-carbon:battery-charging';
  if (batteryLevel > 60) return 'i-carbon:battery-full';
  if (batteryLevel > 40) return 'i-carbon:battery-half';
  if (batteryLevel > 20) return 'i-carbon:battery-quarter';
  return batteryLevel > 0 ? 'i-carbon:battery-low' : '';
}

/** A device in a few words, for the cards that stand for it. */
export function summaryOf({ device, keyboardConfig, mouseConfig }: DeviceEntry, info: Partial<DeviceInfo>) {
  const isWireless = (keyboardConfig ?? mouseConfig)?.connectType === '2.4G';
  const suffix = keyboardConfig?.nameSuffix;
  return {
    name: [device.productName, suffix && t(suffix)].filter(Boolean).join(' '),
    linkIcon: isWireless ? 'i-carbon:wifi' : 'i-carbon:usb',
    link: isWireless ? '2.4G' : t('wired-connect'),
    batteryIcon: batteryIconOf(info),
  };
}
