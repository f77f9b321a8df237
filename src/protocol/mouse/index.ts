export { CMD, DEVICE_NOTIFY_TYPE, FACTORY_RESET_TYPE } from './commands';
export { startDeviceStateListener } from './notices';
export * from './operations';
