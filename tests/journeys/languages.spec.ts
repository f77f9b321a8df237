/*
 * Starts the program under several system languages and checks the page, its lang attribute and
 * the tray texts, then looks for texts that don't fit in German and Russian. The page hands its
 * tray texts over a bridge to setHostMessages, which runs in the test process, and translateMain
 * reads them back there. The second half opens view after view and expects findCutTexts to return
 * an empty list.
 */
import { setHostMessages, translateMain } from '../../host/messages';
import { expect, test, testLayouts, type Page } from './journey';

/**
 * Some rows check a fallback: zh-HK starts in zh-CN, pt-AO in pt-PT, and sr-Latn in sr-RS with
 * Cyrillic letters.
 */
const firstStarts = [
  // system language, that of the page, a text of the start view, those of the tray
  ['ja', 'ja-JP', 'キーボードのテスト', 'ウィンドウを表示', '終了'],
  ['zh-TW', 'zh-TW', '鍵盤按鍵測試', '顯示窗口', '退出'],
  ['zh-HK', 'zh-CN', '键盘按键测试', '显示窗口', '退出'],
  ['ar', 'ar-SA', 'اختبار مفاتيح لوحة المفاتيح', 'إظهار النافذة', 'خروج'],
  ['pt-AO', 'pt-PT', 'Teste de teclas', 'Mostrar janela', 'Sair'],
  ['sr-Latn', 'sr-RS', 'Тест тастера тастатуре', 'Прикажи прозор', 'Затвори програм'],
  ['de', 'de-DE', 'Tastaturtest', 'Fenster anzeigen', 'Beenden'],
] as const;

// The rest element collects the last two columns, in the order in which the tray keys are asked
// for below.
for (const [locale, language, text, ...trayTexts] of firstStarts)
  test.describe(`on a system in ${locale}`, () => {
    test.use({ locale });

    test('the first start speaks its language, and so does the tray', async ({ page }) => {
      // The function and the init script have to be in place before goto, or the page would start
      // without a bridge.
      await page.exposeFunction('hearTexts', setHostMessages);
      await page.addInitScript(() => {
        // An init script runs in the page and can't reach variables of the test, so it takes the
        // exposed function from window.
        const hearTexts: unknown = Reflect.get(window, 'hearTexts');
        if (typeof hearTexts !== 'function') return;
        window.hostBridge = { setLocale: (_, texts) => void hearTexts(texts), setTheme: () => {} };
      });
      await page.goto('?devices=');
      await expect(page.getByRole('button', { name: text })).toBeVisible();
      await expect(page.locator('html')).toHaveAttribute('lang', language);
      // The texts cross from the page to the test process asynchronously, hence the poll.
      await expect
        .poll(() => ['tray_show_window', 'tray_quit'].map((key) => translateMain(key)))
        .toEqual(trayTexts);
    });
  });

/** Texts that stand out of the button, tab or pane around them, or that a box cuts off. */
const findCutTexts = (page: Page) =>
  page.evaluate(() => {
    // A range measures the text itself, which can be wider than the box of its element. One pixel
    // of excess is allowed for rounding: with a clientWidth of 100, a scrollWidth of 101 passes
    // and 102 counts as cut. Without a button, tab or pane around it, an element can be reported
    // only for its own hidden overflow.
    const isCut = (element: Element) => {
      const text = document.createRange();
      text.selectNodeContents(element);
      const { left, right, top, bottom } = text.getBoundingClientRect();
      const frame = element.closest('button, [role=tab], .pane')?.getBoundingClientRect();
      const isHidden =
        getComputedStyle(element).overflowX === 'hidden' &&
        (element.scrollWidth > element.clientWidth + 1 || element.scrollHeight > element.clientHeight + 1);
      const isTall =
        element.closest('[role=tab]') && frame && (top < frame.top - 1 || bottom > frame.bottom + 1);
      return isHidden || isTall || (frame && (left < frame.left - 1 || right > frame.right + 1));
    };
    // Asks for a text node of the element's own, so that a wrapper isn't reported for the words of
    // its children.
    const isText = (element: Element) =>
      element.checkVisibility() &&
      [...element.childNodes].some((node) => node instanceof Text && node.data.trim());
    const wide = [...document.querySelectorAll('main, .v-x-scroll')].filter(
      (element) => element.scrollWidth > element.clientWidth + 1,
    );
    const high = [...document.querySelectorAll('.menu-entry')].filter(
      (element) => element.scrollHeight > element.clientHeight + 1,
    );
    // Class and text are returned instead of elements, so a failed comparison names the culprits.
    return [
      ...wide,
      ...high,
      ...[...document.querySelectorAll('#app *')].filter((element) => isText(element) && isCut(element)),
    ].map((element) => `${element.className}: ${element.textContent}`);
  });

for (const locale of ['de', 'ru'])
  test.describe(`in ${locale}`, () => {
    test.use({ locale, viewport: { width: 1280, height: 800 } });

    testLayouts('long words have room on a small screen', async ({ page }) => {
      await page.goto('?devices=screens#/lighting');
      const tabs = page.getByRole('tab');
      // The count is awaited first because all() takes the tabs that are there at that moment.
      await expect(tabs).toHaveCount(7);
      for (const tab of await tabs.all()) {
        await tab.click();
        await expect(page.locator('.pane').last()).toBeVisible();
        expect(await findCutTexts(page)).toEqual([]);
      }
      const views = [
        ['screens', 'led', '.led'],
        ['screens', 'settings', '.settings'],
        ['magnetic', 'macro', '.macro-list'],
        ['magnetic', 'advanced-keys', '.type'],
      ];
      for (const [device, view, content] of views) {
        await page.goto(`?devices=${device}#/${view}`);
        await expect(page.locator(content!).first()).toBeVisible();
        expect(await findCutTexts(page), view).toEqual([]);
      }
    });
  });
