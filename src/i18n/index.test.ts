import { expect, it } from 'vitest';
import { i18nInstance, loadLocale, storedLocale } from '.';

it('shows the language chosen last, even when the texts of another one arrive later', async () => {
  await loadLocale('en');
  storedLocale.value = 'tr';
  const slow = loadLocale('tr');
  storedLocale.value = 'en';
  await loadLocale('en');
  await slow;
  expect(i18nInstance.global.locale.value).toBe('en');
});
