import type { MouseConfig } from './deviceConfig';

/** Button callouts: `top-`, `left-` and `right-` in percent of the picture, `line-` in pixels. */
export const zemtoMouse = (mouseImg: string, routesName: string[]): MouseConfig => ({
  vendorId: 3141,
  productId: 64256,
  supplierName: '',
  name: 'ZEMTO USB Mouse',
  connectType: 'USB',
  protocol: 'mouse',
  mouseImg,
  routesName,
  buttonList: [
    { value: 1, text: 'mouse_text1', name: '左键', className: 'top-20 left-22 mouse-label-left line-100' },
    { value: 2, text: 'mouse_text3', name: '右键', className: 'top-20 right-24 mouse-label-right line-100' },
    { value: 3, text: 'mouse_text2', name: '中键', className: 'top-16 left-50 mouse-label-top line-120' },
    { value: 4, text: 'mouse_text6', name: '前进', className: 'top-38 left-3 mouse-label-left' },
    { value: 5, text: 'mouse_text7', name: '后退', className: 'top-53 left-6 mouse-label-left' },
  ],
  parameterConfig: {
    reportRateList: [1000, 2000, 4000, 8000],
    isShowReportRate: true,
    isShowMotionSync: true,
    isShowLineCorrection: true,
    isShowRippleCorrection: true,
    isShowEsportsMode: true,
    isShowDistanceBoost: true,
    isShowWheelDirection: true,
    isShowLod: true,
    isShowSleepTime: true,
    isShowKeyDelay: true,
  },
});
