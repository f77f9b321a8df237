import type { KeyChar, LayoutKey, TriggerRecord, UserKey } from '@/records/deviceRecord';
import { t } from '@/i18n';
import { currentDevice } from '@/store/deviceTable';
import { getSupplierAssetUrl } from '@/utils/assets';
import { deviceKeys } from './deviceKeys';

type LegendField = keyof UserKey;

/** Layout keys and knob keys alike. */
export type Labelled = Pick<LayoutKey, 'name' | 'text' | 'userKey'> & { keyCode?: number };

/** The two lines of a legend that has a line break. */
export function splitLegend(legend: string): [string, string] | undefined {
  const at = legend.indexOf('\n');
  return at < 0 ? undefined : [legend.slice(0, at), legend.slice(at + 1)];
}

/** What stands on a key, in the language of the model's legends. */
export function useKeyLabel(triggerData: () => TriggerRecord[]) {
  const config = currentDevice.value?.keyboardConfig;
  const legend = config?.keyboardLang as LegendField | undefined;
  const isBrLang = legend?.endsWith('Br') ?? false;

  const keyboardOutlineStyle = config?.keyboardOutline
    ? {
        background: `center / 100% 100% no-repeat url("${getSupplierAssetUrl(`outline/${config.keyboardOutline}`)}")`,
      }
    : undefined;

  function resolveKeyLabel(key: Labelled): string {
    const action = key.userKey;
    if (action?.text) return t(action.text);
    if (action && legend && action[legend]) return String(action[legend]);
    if (action?.name) return action.name;
    if (key.text) return t(key.text);
    if (!key.name) return '';
    const { basicList, extendList } = deviceKeys;
    const isOwn = ({ value }: KeyChar) => value === key.keyCode;
    const own = basicList.value.find(isOwn);
    // National legends are what is printed on the keys.
    if (legend) return String((isBrLang && own?.[legend]) || key.name);
    // The name of what the key sends, so that it reads the same on both layers.
    return (own ?? extendList.value.find(isOwn))?.name ?? key.name;
  }

  const getKeyLabelLines = (key: LayoutKey) => (isBrLang ? splitLegend(resolveKeyLabel(key)) : undefined);

  function getTriggerStageLabel(key: LayoutKey): string {
    const record = triggerData()[key.value];
    if (record?.axisType !== 1) return '';
    const [press, release] = [record.triggerPoint, record.releasePoint].map((stage) =>
      stage ? `T${stage}` : '',
    );
    return record.isFastTrigger ? [press, release].filter(Boolean).join('/') : (press ?? '');
  }

  return { isBrLang, keyboardOutlineStyle, resolveKeyLabel, getKeyLabelLines, getTriggerStageLabel };
}
