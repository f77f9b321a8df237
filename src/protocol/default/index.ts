/** Everything a keyboard can be asked for by name. */
export { CMD, FACTORY_RESET_TYPE } from './commands';
export { getDeviceInfo, getGameMode, setGameMode } from './deviceInfo';
export {
  getDefaultFnKeyMatrix,
  getFnKeyData,
  getFnSingleKeyData,
  getKeyData,
  getSingleKeyData,
  setFnKeyData,
  setKeyData,
} from './keyLayers';
export { deviceInit } from './deviceInit';
export {
  start24GDisconnectListener,
  start24GSleepListener,
  start24GWakeListener,
  startDeviceStateListener,
  startResetListener,
} from './notices';
export {
  getCustomLEDData,
  getDotMatrixMode,
  getLEDEffect,
  getLightBox,
  getSideLight,
  setCustomLEDData,
  setDotMatrixMode,
  setLEDEffect,
  setLightBox,
  setSideLight,
} from './lighting';
export {
  getAllLightsRGB,
  getAllLightsRGB24G,
  getAllLightsRGB24G64Byte,
  setMusicData,
  setMusicDataV1,
} from './liveColors';
export { getMacroData, setMacroData } from './macros';
export {
  getMagneticAxisDKSData,
  getMagneticAxisRT,
  getTriggerConfig,
  setMagneticAxisDKSData,
  setMagneticAxisRT,
  setTriggerConfig,
} from './travel';
export {
  getMagneticAxisStatus,
  startCalibration,
  startCalibrationV2,
  startSimulationTest,
  stopCalibration,
  stopCalibrationV2,
  stopSimulationTest,
} from './calibration';
export {
  canUpload,
  hasUploadTwin,
  setGifLighting,
  setLedSyncAnimation,
  setLedUserAnimation,
  setTftBuiltInIndex,
  setTftMaterial,
  setTftUserAnimation,
} from './uploads';
export { setLedDateTime, setTftDateTime, setTftScreenInfo } from './screenStatus';
export {
  enterDeviceBoot,
  getDeviceSn,
  getDeviceSystemInfo,
  sendFirmwareInfo,
  switchAppPartition,
  verifyFirmwareInfo,
} from './firmware';
export { clearCalibration, clearLedData, factoryReset, resetAll, setProfile } from './resets';
