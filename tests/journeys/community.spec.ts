/*
 * Plays what users do with the community in the browser: sign in, share, like, download and manage
 * an account. MakerService answers the page's requests. A test shares its items, attaches the
 * service to the page and then opens a view with service.query, which leads the page to it. While
 * the page runs, a test can take the service down, hold back an answer or change the valid token,
 * and look up in asked, items and files what has arrived. told waits for a message of the page.
 */
import { expect, test, testLayouts, type Page } from './journey';
import { MakerService } from './makerService';

/**
 * The number of keys of the device that open waits for.
 */
const KEYS = 84;
/**
 * What the shared animations have in common; each test adds the colours as data.
 */
const heart = { gifId: '3f1c6e2a-9d1b-4a53-8a8e-0d6b5f1c2e33', name: 'Red wave', speed: 90 };
/**
 * Two frames in one flat list, 168 colours: the first 84 are red, the other 84 blue.
 */
const frames = [...Array(KEYS).fill('#ff2040'), ...Array(KEYS).fill('#2040ff')];

/**
 * Needs the sign-in form to be open as the only dialog. It returns right after Enter without
 * waiting for the answer, so a caller can expect success or interrupt the request.
 */
async function signIn(page: Page, service: MakerService) {
  const dialog = page.getByRole('dialog');
  await dialog.getByPlaceholder('Please enter your email').fill('ada@example.org');
  await dialog.getByPlaceholder('Please enter password').fill(service.password);
  await page.keyboard.press('Enter');
}

/**
 * Expects a user who isn't signed in: Share asks for that first and then goes on to the
 * description by itself, without a second click.
 */
async function shareAsNight(page: Page, service: MakerService, told: (text: string) => Promise<void>) {
  await page.getByRole('button', { name: 'Share' }).click();
  await signIn(page, service);
  await told('Login successful!');
  // Told apart by its text, as the sign-in dialog may still be closing.
  const dialog = page.getByRole('dialog').filter({ hasText: 'File Description' });
  await dialog.getByRole('textbox').fill('Night');
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  await told('Operation successful!!!');
}

async function open(page: Page, query: string, path = 'community') {
  await page.goto(`/index.html?devices=screens&${query}#/`);
  // The device must be there before the view is entered.
  await page.getByText('Screens 84').first().waitFor();
  // Only the part after # differs from the first address, so the browser changes the view without
  // loading the page again, and the device stays connected.
  await page.goto(`/index.html?devices=screens&${query}#/${path}`);
}

test('signing in, liking and taking over what others shared, and signing out', async ({ page, told }) => {
  const service = new MakerService();
  service.share({ type: 4, file_name: 'Red wave' }, { ...heart, data: frames });
  // This content is valid JSON, but its data holds no colour. The list must still show the row,
  // with a note in place of the picture.
  service.share({ type: 4, file_name: 'Broken' }, '{"data": ["url(x)"]}');
  // Nine likes set this one apart from the others, and its unusual id doesn't keep it from being
  // drawn.
  service.share({ type: 4, file_name: 'Blue wave', likes: 9 }, { ...heart, gifId: '../x', data: frames });
  await service.attach(page);
  await open(page, service.query);
  await page.getByText('GIF Lighting Effect').click();
  // Looks the row up by name at each use, so it is found again after the list has been sorted.
  const row = (name: string) => page.getByRole('row').filter({ hasText: name });
  await expect(row('Blue wave').locator('canvas')).toBeVisible();
  await expect(row('Broken')).toContainText("can't be shown");

  // Without a sign-in the click opens the form and counts no like; the number is still 3 further
  // down.
  await row('Red wave').getByRole('button', { name: 'Likes: 3' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByPlaceholder('Please enter your email').fill('ada@example.org');
  await dialog.getByPlaceholder('Please enter password').fill('wrong-one');
  await dialog.getByRole('button', { name: 'Login' }).click();
  await told('Wrong password');
  await dialog.getByPlaceholder('Please enter password').fill(service.password);
  await dialog.getByRole('button', { name: 'Login' }).click();
  await told('Login successful!');
  const stored = await page.evaluate(() => JSON.stringify(localStorage));
  expect(stored).toContain('ada@example.org');
  // The address may stay in localStorage, the token may not.
  expect(stored).not.toContain(service.token);

  // The clicked item takes the like, wherever the order puts it.
  await page.getByRole('columnheader', { name: 'Likes' }).click();
  // Red wave has 3 likes and Blue wave 9, so sorting can change their places.
  await row('Red wave').getByRole('button', { name: 'Likes: 3' }).click();
  await expect(row('Red wave').getByRole('button', { name: 'Likes: 4' })).toBeVisible();

  await row('Red wave').getByRole('button', { name: 'Download: Red wave' }).click();
  await told('Operation successful!!!');
  // The library has the animation from the first download and doesn't take it twice.
  await row('Red wave').getByRole('button', { name: 'Download: Red wave' }).click();
  await told('Already exists');

  await page.reload();
  await page.getByText('GIF Lighting Effect').click();
  const like = row('Red wave').getByRole('button', { name: 'Likes: 4' });
  // The sign-in and the user's own like both outlast the reload.
  await expect(like).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('button', { name: 'Ada' }).click();
  await page.getByText('Exit Login').click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByRole('button', { name: 'Not Logged In' })).toBeVisible();
  // The locator still asks for 4 likes: signing out takes away the mark, not the like.
  await expect(like).toHaveAttribute('aria-pressed', 'false');
});

test('with the service down the list says so and can be asked for again', async ({ page, told }) => {
  const service = new MakerService();
  service.isDown = true;
  await service.attach(page);
  await open(page, service.query);
  await told('Operation failed');
  service.isDown = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  // An empty list has words of its own, different from those for a failure.
  await expect(page.getByText('Nobody has shared anything')).toBeVisible();
});

test('a page that can not be had leaves the one that stands, and a lost picture is asked for again', async ({
  page,
  told,
}) => {
  const service = new MakerService();
  // A page shows 20 rows, so the 21st item is what makes a second page.
  for (let number = 1; number <= 21; number++)
    service.share({ type: 4, file_name: `Wave ${number}` }, { ...heart, data: frames });
  // A Map keeps the order of insertion, so its first file is that of Wave 1.
  const [address, content] = [...service.files][0]!;
  service.files.delete(address);
  await service.attach(page);
  await open(page, service.query);
  await page.getByText('GIF Lighting Effect').click();
  // The lookahead keeps out Wave 10 to Wave 19.
  const lost = page.getByRole('row').filter({ hasText: /Wave 1(?!\d)/ });
  const retry = lost.getByRole('button', { name: 'Try again' });
  await expect(retry).toBeVisible();
  // Twenty rows, less the one whose file is gone.
  await expect(page.getByRole('row').locator('canvas')).toHaveCount(19);
  service.isDown = true;
  await page.locator('.n-pagination').getByText('2', { exact: true }).click();
  // The second page can't be had, so the first one stays, and the row with the retry button along
  // with it.
  await told('Operation failed');
  service.isDown = false;
  service.files.set(address, content);
  // Asks for this one file again; the other 19 pictures remain, which makes 20.
  await retry.click();
  await expect(lost.locator('canvas')).toBeVisible();
  await expect(page.getByRole('row').locator('canvas')).toHaveCount(20);
});

test('a sign-in that was given up signs nobody in, and its password is gone', async ({ page, told }) => {
  const service = new MakerService();
  await service.attach(page);
  await open(page, service.query);
  // Holds back the answer to the sign-in until letGo is called.
  const letGo = service.hold('/api/user/login');
  await page.getByRole('button', { name: 'Not Logged In' }).click();
  await signIn(page, service);
  // The request must have arrived before the dialog is closed, or there would be nothing under way
  // to give up.
  await expect.poll(() => service.asked).toContain('POST /api/user/login');
  await page.getByRole('dialog').getByRole('button', { name: 'close' }).click();
  // The answer arrives after the dialog was closed. The button must go on saying that nobody is
  // signed in.
  letGo();
  await expect(page.getByRole('dialog')).toBeHidden();
  await page.getByRole('button', { name: 'Not Logged In' }).click();
  await expect(page.getByPlaceholder('Please enter password')).toHaveValue('');
  await signIn(page, service);
  await told('Login successful!');
});

test('an expired sign-in leads to signing in anew', async ({ page, told }) => {
  const service = new MakerService();
  service.share({ type: 4, file_name: 'Red wave' }, { ...heart, data: frames });
  await service.attach(page);
  await open(page, service.query);
  await page.getByText('GIF Lighting Effect').click();
  await page.getByRole('button', { name: 'Not Logged In' }).click();
  await signIn(page, service);
  await told('Login successful!');
  // The service now expects another token, so the one that the page holds has expired.
  service.token = 'another';
  await page.getByRole('button', { name: 'Likes: 3' }).click();
  await told('Not Logged In');
  // The form has opened by itself after the refusal.
  await signIn(page, service);
  await told('Login successful!');
  // The refused like isn't made up for: it takes another click to get from 3 to 4.
  await page.getByRole('button', { name: 'Likes: 3' }).click();
  await expect(page.getByRole('button', { name: 'Likes: 4' })).toBeVisible();
});

test('without an address nothing is asked', async ({ page }) => {
  const asked: string[] = [];
  // Listens before the page is opened, so that its first requests are noted, too.
  page.on('request', (request) => asked.push(request.url()));
  // With an empty query the page learns of no service.
  await open(page, '');
  await expect(page.getByText('has no web service')).toBeVisible();
  expect(asked.filter((url) => url.includes('/api/'))).toEqual([]);
});

testLayouts('a new password signs out, and the account view is left', async ({ page, told }) => {
  const service = new MakerService();
  await service.attach(page);
  await open(page, service.query);
  await page.getByRole('button', { name: 'Not Logged In' }).click();
  await signIn(page, service);
  await told('Login successful!');
  await page.getByRole('button', { name: 'Ada' }).click();
  await page.getByText('User Center').click();
  await page.getByPlaceholder('Please Enter Your Current Password').fill('wrong-one');
  await page.getByPlaceholder('Please Enter a New Password').fill('another1');
  await page.getByPlaceholder('Re-enter Your New Password').fill('another1');
  await page.getByRole('button', { name: 'Change Password' }).click();
  // In the page itself: a toast may be gone before an answer from outside.
  const headings = await page.waitForFunction(() => {
    // Without a toast this is undefined, and waitForFunction tries again. Once there is one, the
    // result says for each heading whether it ends above the toast.
    const toast = document.querySelector('.n-message')?.getBoundingClientRect();
    return (
      toast &&
      [...document.querySelectorAll('h1')].map(
        (heading) => heading.getBoundingClientRect().bottom < toast.top,
      )
    );
  });
  // Two headings, and the toast covers neither.
  expect(await headings.jsonValue()).toEqual([true, true]);
  await told('Wrong password');
  // The new password is still in its two fields after the refusal, so only the current one is
  // entered again.
  await page.getByPlaceholder('Please Enter Your Current Password').fill('secret1');
  await page.getByRole('button', { name: 'Change Password' }).click();
  await told('Password changed successfully');
  await expect(page).toHaveURL(/#\/community/);
});

test('an animation of the keys is shared, and found by others as it was', async ({ page, told }) => {
  const service = new MakerService();
  await service.attach(page);
  await open(page, service.query, 'lighting');
  await page.getByText('GIF Lighting Effect').click();
  await page.getByRole('button', { name: 'Add', exact: true }).first().click();
  await page.getByRole('button', { name: 'Share' }).click();
  await signIn(page, service);
  await told('Login successful!');
  const dialog = page.getByRole('dialog').filter({ hasText: 'File Description' });
  // An empty description is refused, and the dialog stays open for the next attempt.
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  await told('Please enter a file description');
  await dialog.getByRole('textbox').fill('All dark');
  service.isDown = true;
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  await told('Application failed');
  service.isDown = false;
  // The failed attempt has cost the user nothing: the text is still there to be sent again.
  await expect(dialog.getByRole('textbox')).toHaveValue('All dark');
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  await told('Operation successful!!!');

  // One that is given up on its way is not published.
  const letGo = service.hold('/api/common/upload');
  await page.getByRole('button', { name: 'Share' }).click();
  await dialog.getByRole('textbox').fill('Given up');
  // Counts the uploads so far. Earlier attempts are among them, so the next one is measured
  // against the count before it.
  const uploads = () => service.asked.filter((asked) => asked.endsWith('/upload')).length;
  const before = uploads();
  await dialog.getByRole('button', { name: 'Confirm' }).click();
  // Only now is the upload under way, and Cancel meets it there.
  await expect.poll(uploads).toBe(before + 1);
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  letGo();

  await page.getByText('Community').click();
  await page.locator('.community').getByText('GIF Lighting Effect').click();
  // The upload that was given up did reach the service, but no item came of it.
  expect(service.items).toHaveLength(1);
  await expect(page.getByRole('row').filter({ hasText: 'All dark' }).locator('canvas')).toBeVisible();
});

test('an animation of the dot-matrix screen is shared, and known again in the library', async ({
  page,
  told,
}) => {
  const service = new MakerService();
  await service.attach(page);
  await open(page, service.query, 'led');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await shareAsNight(page, service, told);

  await page.getByText('Community').click();
  // Searched within the community view, as the same words can stand elsewhere on the page.
  await page.locator('.community').getByText('Matrix Display Editor').click();
  const row = page.getByRole('row').filter({ hasText: 'Night' });
  await expect(row.locator('canvas')).toBeVisible();
  await row.getByRole('button', { name: /^Download/ }).click();
  // What was shared is still in the user's own library and is recognised there.
  await told('Already exists');
});

test('a picture of the colour screen is shared, and taken over as often as one likes', async ({
  page,
  told,
}) => {
  const service = new MakerService();
  await service.attach(page);
  await open(page, service.query, 'tft');
  const png = await page.evaluate(() => {
    // A small black picture, drawn in the page so that the test needs no file.
    const canvas = Object.assign(document.createElement('canvas'), { width: 24, height: 13 });
    canvas.getContext('2d')!.fillRect(0, 0, 24, 13);
    // A data URL has its Base64 content after the comma.
    return canvas.toDataURL('image/png').split(',')[1]!;
  });
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Import pictures' }).click();
  const buffer = Buffer.from(png, 'base64');
  await (await choosing).setFiles({ name: 'night.png', mimeType: 'image/png', buffer });
  await told('Pictures imported successfully');

  await shareAsNight(page, service, told);

  await page.getByText('Community').click();
  const row = page.locator('.community').getByRole('row').filter({ hasText: 'Night' });
  await expect(row.locator('img')).toBeVisible();
  // Unlike the animations, a picture can be downloaded again without being refused.
  for (const _ of [1, 2]) {
    await row.getByRole('button', { name: /^Download/ }).click();
    await told('Operation successful!!!');
  }
  await page.getByText('TFT Screen').first().click();
  await expect(page.getByRole('button', { name: '1 Frame', exact: true })).toHaveCount(4);
});

test('a player registers and asks for a new password with a code', async ({ page, told }) => {
  const service = new MakerService();
  await service.attach(page);
  await open(page, service.query);
  await page.getByRole('button', { name: 'Not Logged In' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByText('Register', { exact: true }).click();
  // The form of the tab before leaves slowly.
  const registration = dialog.locator('form').filter({ hasText: 'User Name' });
  // The only button in this form, so it needs no name.
  const register = registration.getByRole('button');
  await registration.getByLabel('User Name').fill('ada');
  // An address without a top-level domain, and below it two passwords that differ: both faults
  // must be shown after one click.
  await registration.getByPlaceholder('Please enter your email').fill('ada@example');
  await registration.getByPlaceholder('Password must be between').fill('secret1');
  await registration.getByPlaceholder('Re-enter Your New Password').fill('secret2');
  await register.click();
  await expect(dialog.getByText('Invalid email format')).toBeVisible();
  await expect(dialog.getByText('Passwords do not match')).toBeVisible();
  // The form is checked in the page, and nothing is sent while it has faults.
  expect(service.asked).not.toContain('POST /api/user/new_register');
  await registration.getByPlaceholder('Please enter your email').fill('ada@example.org');
  await registration.getByPlaceholder('Re-enter Your New Password').fill('secret1');
  await register.click();
  await told('Registration successful!');

  await dialog.getByText('Forgot Password').click();
  const reset = dialog.locator('form').filter({ hasText: 'Verification Code' });
  await reset.getByPlaceholder('Please enter your email').fill('ada@example.org');
  await reset.getByRole('button', { name: 'Get Verification Code' }).click();
  await told('Operation successful!!!');
  // The same button now counts down and can't be used until the time is over.
  await expect(reset.getByRole('button', { name: 's until you can resend' })).toBeDisabled();
  await reset.getByPlaceholder('Verification Code').fill('1234');
  await reset.getByRole('button', { name: 'Confirm' }).click();
  await told('The new password has been sent to your email');
});
