import { setHostMessages, translateMain } from '../../host/messages';
import { expect, test } from './journey';

const firstStarts = [
  // system language, that of the page, a text of the start view, those of the tray
  ['ja', 'ja-JP', 'キーボードのテスト', '表示ウィンドウ', '終了'],
  ['zh-TW', 'zh-TW', '鍵盤按鍵測試', '顯示窗口', '退出'],
  ['zh-HK', 'zh-CN', '键盘按键测试', '显示窗口', '退出'],
  ['ar', 'ar-SA', 'اختبار مفاتيح لوحة المفاتيح', 'نافذة العرض', 'خروج'],
  ['pt-AO', 'pt-PT', 'Teste de teclas', 'Janela de visualização', 'Sair'],
  ['sr-Latn', 'sr-RS', 'Тест тастера тастатуре', 'Прикажи прозор', 'Затвори програм'],
  ['de', 'de-DE', 'Tastaturtest', 'Anzeigefenster', 'Beenden'],
] as const;

for (const [locale, language, text, ...trayTexts] of firstStarts)
  test.describe(`on a system in ${locale}`, () => {
    test.use({ locale });

    test('the first start speaks its language, and so does the tray', async ({ page }) => {
      await page.exposeFunction('hearTexts', setHostMessages);
      await page.addInitScript(() => {
        const hearTexts: unknown = Reflect.get(window, 'hearTexts');
        if (typeof hearTexts !== 'function') return;
        window.hostBridge = { setLocale: (_, texts) => void hearTexts(texts), setTheme: () => {} };
      });
      await page.goto('?devices=');
      await expect(page.getByRole('button', { name: text })).toBeVisible();
      await expect(page.locator('html')).toHaveAttribute('lang', language);
      await expect
        .poll(() => ['tray_show_window', 'tray_quit'].map((key) => translateMain(key)))
        .toEqual(trayTexts);
    });
  });
