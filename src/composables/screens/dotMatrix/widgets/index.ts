import { reorderByLedIndex, hexToRgb } from '@/utils/colors';
import { isWindows } from '@/utils/platform';
import { stripOrder, type LedScreen } from '../ledAnimation';
import { clock } from './clock';
import { hearts } from './hearts';
import { WIDGET_ROWS, type LiveWidget } from './liveWidget';
import { narrowMusic, wideMusic } from './music';
import { networkSpeed } from './networkSpeed';
import { cpu, gpu } from './processors';

const widgets = [cpu, gpu, networkSpeed, clock, hearts, wideMusic, narrowMusic];

export const isLiveWidget = (ledId: string) => widgets.some((widget) => widget.ledId === ledId);

/** The live widgets of a screen; the companion service exists for Windows only. */
export const widgetsOf = ({ cols, rows }: LedScreen) =>
  widgets.filter((widget) => widget.cols === cols && rows === WIDGET_ROWS && (!widget.source || isWindows()));

/** A live frame as the screen takes it. */
export const encodeWidget = ({ cols }: LiveWidget, frame: string[]) =>
  (cols === 63 ? reorderByLedIndex(frame, stripOrder) : frame).flatMap((color) => {
    const { r, g, b } = hexToRgb(color);
    return [r, g, b];
  });
