/*
 * Drives the trigger composable against a simulated keyboard and compares the four bytes a key
 * holds there with the choices made on the page. Each case opens its own page, selects a key by
 * slot and calls the handlers. A handler resolves once the change shows, before the keyboard has
 * it, so the cases wait for changesWritten before they read bytes.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import { openKeyboard, quietConsole } from '../../../tests/openKeyboard';
import { changesWritten } from '@/store/changeQueue';
import { keysOf } from '@/composables/keys/keyBindings';
import { TWO_STAGE } from '@/composables/keys/travelRecords';
import { useProtocol } from '@/composables/useProtocol';
import type { UserKey } from '@/records/deviceRecord';
import { sendReport } from '@/protocol/sendReport';
import { holdDevice } from '@/store/heldDevice';
import { useTriggerPoints } from './useTriggerPoints';

/**
 * Slots index the trigger table at four bytes each: the record of slot 49 starts at byte 196.
 */
const [A, S, D, ESCAPE] = [49, 50, 51, 1];
/**
 * Bindings name their keys by HID usage, not by slot, so a pair of A and D holds 4 and 7.
 */
const [USAGE_A, USAGE_D] = [4, 7];

const keyOf = (slot: number) => keysOf('normal').find(({ value }) => value === slot)!;

async function openPage() {
  // The composable reads the disabled ids once, when it is set up, so the configuration has to be
  // given before the scope runs.
  const opened = await openKeyboard(undefined, {
    routesName: ['trigger', 'advancedKeys'],
    advancedKeysConfig: { advancedKeysList: ['RS', 'DKS'] },
    triggerConfig: { disabledKeyIds: [ESCAPE] },
  });
  await sendReport('deviceInit');
  const page = effectScope().run(useTriggerPoints)!;
  const select = (slot: number) => {
    const row = page.keyList.value.findIndex((keys) => keys.some(({ value }) => value === slot));
    page.selection.selectKeys([
      { row, col: page.keyList.value[row]!.findIndex(({ value }) => value === slot) },
    ]);
  };
  const { keyboard } = opened;
  // In order: fast trigger, trigger point, release point, axis type. The spread copies them, so a
  // later write can't alter a result already taken.
  const bytesOf = (slot: number) => [...keyboard.memory.triggers.subarray(slot * 4, slot * 4 + 4)];
  return { keyboard, page, select, bytesOf };
}

beforeEach(() => {
  vi.stubGlobal('$message', { error: vi.fn(), success: vi.fn(), destroyAll: vi.fn() });
});

it('sets the stages of a two-stage key; the release follows the trigger until it is set apart', async () => {
  const { page, select, bytesOf } = await openPage();
  select(S);
  expect(page.isTriggerSettingsDisabled.value).toBe(true);
  await page.handleChangeAxisType(TWO_STAGE);
  await page.handleChangeTriggerStage('T2');
  await changesWritten();
  expect(bytesOf(S)).toEqual([0, 2, 2, 1]);
  // The release still shows T2 here, because it followed the trigger until now; only the next call
  // sets it apart.
  await page.handleToggleFastTrigger(true);
  await page.handleChangeReleaseStage('T1');
  await changesWritten();
  expect(bytesOf(S)).toEqual([1, 2, 1, 1]);
  // Switching off writes the trigger's point over the release, so its 1 becomes 2 again.
  await page.handleToggleFastTrigger(false);
  await changesWritten();
  expect(bytesOf(S)).toEqual([0, 2, 2, 1]);
});

it('frees a pair also when its binding stands on the other key alone', async () => {
  const { keyboard, page, select, bytesOf } = await openPage();
  const pair: UserKey = { name: 'RS', page: 'RS', param1: 0, param2: USAGE_A, param3: USAGE_D };
  // The pair names both keys but is stored on D, so A, the key that gets selected, has no binding
  // of its own.
  keyOf(D).userKey = pair;
  // Gives the keyboard the pair too, so that the zeros expected below have to come from a later
  // write.
  await sendReport('setKeyData', '', useProtocol().keyList.value, []);
  select(A);
  await page.handleChangeAxisType(TWO_STAGE);
  await changesWritten();
  expect(keyOf(D).userKey).toBeUndefined();
  expect([...keyboard.slot(D)]).toEqual([0, 0, 0, 0]);
  expect(bytesOf(A)).toEqual([0, 1, 1, 1]);
});

it('takes a leftover pair off a two-stage key, and writes nothing for the kind that it already is', async () => {
  const { keyboard, page, select, bytesOf } = await openPage();
  select(A);
  await page.handleChangeAxisType(TWO_STAGE);
  await changesWritten();
  keyOf(A).userKey = { name: 'RS', page: 'RS', param1: 0, param2: USAGE_A, param3: USAGE_D };
  // Choosing the kind already shown returns before anything is saved, so this count must stay the
  // same.
  const writes = keyboard.received(0x2e).length;
  await page.handleChangeAxisType(TWO_STAGE);
  await changesWritten();
  expect(keyboard.received(0x2e)).toHaveLength(writes);
  await page.handleChangeTriggerStage('T2');
  await changesWritten();
  expect(bytesOf(A)).toEqual([0, 2, 2, 1]);
  expect(keyOf(A).userKey).toBeUndefined();
});

it('goes back when the keyboard refuses, and never takes a disabled key', async () => {
  quietConsole();
  const { keyboard, page, select, bytesOf } = await openPage();
  select(ESCAPE);
  expect(page.selection.selectedKeys.value).toEqual([]);
  // A disabled key doesn't count towards the whole: all can be checked while Escape stays out.
  page.selection.selectAll();
  expect(page.selection.isCheckedAll.value).toBe(true);
  select(S);
  keyboard.failSends({ command: 0x2e, count: 4 });
  await page.handleChangeAxisType(TWO_STAGE);
  // The change shows at once and is taken back only after the write has failed.
  expect(page.shown.value.axisType).toBe(TWO_STAGE);
  await changesWritten();
  expect(page.shown.value.axisType).toBe(0);
  expect(bytesOf(S)).toEqual([0, 1, 1, 0]);
});

it('sets a key that the stored table has no record of', async () => {
  const { page, select, bytesOf } = await openPage();
  const before = bytesOf(A);
  const { record } = holdDevice();
  // As text has it: the holes of a list are null, and what follows the last key is missing.
  record.value.triggerData = [...Array<never>(A).fill(null as never), record.value.triggerData![A]!];
  select(S);
  await page.handleChangeAxisType(TWO_STAGE);
  await changesWritten();
  // The list ends at index 49, so S at 50 lies past it. It still gets a full record, and A keeps
  // its bytes.
  expect([bytesOf(A), bytesOf(S)]).toEqual([before, [0, 1, 1, 1]]);
});
