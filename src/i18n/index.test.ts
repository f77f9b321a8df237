import { expect, it, vi } from 'vitest';
import { build } from '@/config/build';
import { fetchServerMessages, i18nInstance, loadLocale, shownLocale, storedLocale, t } from '.';

it('shows the language chosen last, even when the texts of another one arrive later', async () => {
  await loadLocale('en');
  storedLocale.value = 'tr';
  const slow = loadLocale('tr');
  storedLocale.value = 'en';
  await loadLocale('en');
  await slow;
  expect(i18nInstance.global.locale.value).toBe('en');
});

it('shows English, and says so, where the texts of the chosen language can not be loaded', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.doMock('@/locales/hu.json', () => Promise.reject(new Error('a broken file')));
  await loadLocale('en');
  storedLocale.value = 'hu';
  await loadLocale('hu');
  expect([shownLocale.value, t('cancel')]).toEqual(['en', 'Cancel']);
  expect(storedLocale.value).toBe('hu');
});

it("takes of the server's copy only what comes out as it is written", async () => {
  const good = { total: 'All of them', screen_text11: 'At most {0} of {name}', confirm: 'Yes!', cancel: '' };
  const bad = {
    login_input2: 'you@example',
    led_text1: 'a { b',
    led_text2: 'a } b',
    led_text3: 'a | b',
    x: 3,
  };
  build.catalogueUrl = 'https://texts.example';
  vi.stubGlobal('fetch', async () => Response.json({ ...good, ...bad }));
  expect(await fetchServerMessages('en')).toEqual(good);
  build.catalogueUrl = '';
});
