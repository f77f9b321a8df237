import { expect, it } from 'vitest';
import { i18nInstance, loadLocale, shownLocale, storedLocale, t } from '.';

it('shows the language chosen last, even when the texts of another one arrive later', async () => {
  await loadLocale('en');
  storedLocale.value = 'tr';
  const slow = loadLocale('tr');
  storedLocale.value = 'en';
  await loadLocale('en');
  await slow;
  expect(i18nInstance.global.locale.value).toBe('en');
});

it('shows English, and says so, where the chosen language has no texts', async () => {
  await loadLocale('en');
  storedLocale.value = 'hu';
  await loadLocale('hu');
  expect([shownLocale.value, t('cancel')]).toEqual(['en', 'Cancel']);
  expect(storedLocale.value).toBe('hu');
});
