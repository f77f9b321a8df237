/*
 * Fills in the feedback form against a `MakerService`, which notes the page's requests in `asked`
 * and the forms it accepts in `feedback`. `openForm` attaches it before the page loads and puts
 * its `query` into the address. `hold` keeps a request unanswered until the function it returns is
 * called, so a journey can add or remove files during an upload. It has to be set before the files
 * are chosen.
 */
import { expect, test, type Page } from './journey';
import { MakerService } from './makerService';

test.use({ layout: 'tech' });

/**
 * The extra byte keeps a file of 0 megabytes from being empty; 6 gives 6,291,457 bytes. Any name
 * that doesn't end in `png` is called a video, even `notes.txt`, so its type gives no reason to
 * refuse it.
 */
const file = (name: string, megabytes = 0) => ({
  name,
  mimeType: name.endsWith('png') ? 'image/png' : 'video/mp4',
  buffer: Buffer.alloc(megabytes * 2 ** 20 + 1),
});

/**
 * Without a service nothing is attached and the address names none, which is the case the last
 * journey looks at.
 */
async function openForm(page: Page, service?: MakerService, devices = '') {
  await service?.attach(page);
  await page.goto(`/index.html?devices=${devices}&${service?.query ?? ''}#/`);
  await page.getByRole('button', { name: 'Feedback', exact: true }).click();
}

async function attach(page: Page, files: ReturnType<typeof file>[]) {
  // Waiting for the file chooser starts before the click, as the event could otherwise be over
  // before anyone listens.
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '4. Upload images or videos' }).click();
  await (await choosing).setFiles(files);
}

test('feedback goes out with its pictures, once they are there; a refused one stays', async ({
  page,
  told,
}) => {
  const service = new MakerService();
  await openForm(page, service);
  const submit = page.getByRole('button', { name: 'Submit Feedback' });
  await page.getByText('Mouse', { exact: true }).click();
  await page.getByLabel('2. Please enter product model').fill('Screens 84');
  await page.getByLabel('3. Problem description').fill('The light is too good.');
  await page.getByLabel('contact info').fill('ada@example.org');
  await expect(submit).toBeEnabled();

  const letGo = service.hold('/storage/1.png');
  await attach(page, [file('one.png'), file('notes.txt'), file('two.mp4', 6)]);
  await told('Only jpg, jpeg, png, MP4, MOV, AVI formats are supported');
  await expect(page.getByRole('progressbar')).toHaveCount(2);
  await expect(submit).toBeDisabled();
  letGo();
  await expect(page.getByRole('progressbar')).toHaveCount(0);
  // The refused text file takes no number, so the video is 2. The small picture needs a single
  // PUT, while the video of just over 6 MiB goes in two parts, with a POST before and after them.
  expect(service.asked.filter((asked) => asked.includes('/storage/'))).toEqual([
    'PUT /storage/1.png',
    ...['POST', 'PUT', 'PUT', 'POST'].map((method) => `${method} /storage/2.mp4`),
  ]);

  // Whoever would rather not be asked back gives no address.
  await page.getByText('No', { exact: true }).click();
  service.refusesFeedback = true;
  await submit.click();
  await told('Failed to submit feedback');
  service.refusesFeedback = false;
  await submit.click();
  await told('Feedback submitted successfully');
  // Only the second attempt is listed. Its fields are those entered before the refusal, so the
  // form kept them, but the contact address is absent because "No" was chosen after it was typed.
  expect(service.feedback).toEqual([
    [
      ['feedback_type_id', '4'],
      ['name', 'Screens 84'],
      ['content', 'The light is too good.'],
      ['supplier_name', 'kavri'],
      ['annex[]', 'maker/storage/1.png'],
      ['annex[]', 'maker/storage/2.mp4'],
    ],
  ]);
  await expect(page.getByLabel('3. Problem description')).toHaveValue('');
  await expect(page.getByRole('button', { name: 'one.png' })).toHaveCount(0);
});

test('places are taken when files are chosen, and a failed upload gives its own back', async ({
  page,
  told,
}) => {
  const service = new MakerService();
  await openForm(page, service);
  // With the first upload held, the three files chosen first still have their places when the next
  // three come. That makes six for five places, so one is turned down and the button for more
  // disappears.
  const letGo = service.hold('/storage/1.png');
  await attach(
    page,
    ['a', 'b', 'c'].map((name) => file(`${name}.png`)),
  );
  await attach(
    page,
    ['d', 'e', 'f'].map((name) => file(`${name}.png`)),
  );
  await told('Only 5 files can be uploaded');
  await expect(page.getByRole('button', { name: '4. Upload images or videos' })).toBeHidden();
  // The service goes down before the held request is let go; the other way round, that upload
  // could still succeed and would free no place.
  service.isDown = true;
  letGo();
  await told('File upload failed');
  await expect(page.getByRole('button', { name: '4. Upload images or videos' })).toBeVisible();
});

test('a file can be taken out while it uploads or waits, and those after it go on', async ({ page }) => {
  const service = new MakerService();
  await openForm(page, service);
  const letGo = service.hold('/storage/1.png');
  await attach(
    page,
    ['a', 'b', 'c'].map((name) => file(`${name}.png`)),
  );
  // Only once this request is out is `a` really uploading while `b` waits. Taking out `b` and then
  // `a` covers both cases, and `c` has to finish although the first request is still held.
  await expect.poll(() => service.asked).toContain('PUT /storage/1.png');
  for (const name of ['b', 'a']) await page.getByRole('button', { name: `Delete: ${name}.png` }).click();
  await expect(page.getByRole('button', { name: 'c.png', exact: true })).toBeEnabled();
  await expect(page.getByRole('button', { name: /[ab]\.png/ })).toHaveCount(0);
  // Two requests for three files: one each for `a` and `c`, as `b` was taken out before its turn.
  expect(service.asked.filter((asked) => asked.includes('/cos'))).toHaveLength(2);
  letGo();
});

test('the device in use is named', async ({ page }) => {
  const service = new MakerService();
  await openForm(page, service, 'screens');
  await page.getByRole('button', { name: 'My Device' }).click();
  await page.getByRole('button', { name: 'Screens 84' }).click();
  // The link shows that the keyboard has been opened; going back sooner could leave the form
  // without a device to name.
  await page.getByRole('link', { name: 'Keyboard settings' }).waitFor();
  await page.goBack();
  await page.getByRole('button', { name: 'Feedback', exact: true }).click();
  await expect(page.getByLabel('2. Please enter product model')).toHaveValue('Screens 84');
  await page.getByLabel('3. Problem description').fill('Thanks');
  await page.getByText('No', { exact: true }).click();
  await page.getByRole('button', { name: 'Submit Feedback' }).click();
  // `feedback[0]` is undefined until the form arrives, hence the polling. This field comes with
  // the opened device and is absent from the form sent without one.
  await expect.poll(() => service.feedback[0]).toContainEqual(['vendor_id', '0x38a6']);
});

test('without a service the form says so', async ({ page }) => {
  await openForm(page);
  await expect(page.getByText('no feedback')).toBeVisible();
});
