/*
 * Checks that the main window still opens a mail and a calendar event with extreme contents: a
 * word of 100,000 letters without a space, 5,000 guests and a span of thousands of years. The
 * records are put into the test backend before the window renders, then opened as a user would.
 */
import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';

// Each of its letters moves the next one closer, which makes it the most expensive word to wrap.
const word = 'AV'.repeat(50_000);
const timeZone = { id: 'UTC', offset: 0 };
const midnight = { hr: 0, min: 0, sec: 0 };

it('opens mails and events of any size', async () => {
  const backend = await connectTestBackend();
  const from = { name: 'Zed', email: 'zed@evil.example' };
  await backend.control.receiveMail({ email: sampleEmail, from, subject: word, body: word });
  const guests = Array.from({ length: 5000 }, (_, index) => ({
    email: `guest${index}@northmere.example`,
    displayName: `Guest ${index}`,
  }));
  // The event itself lasts 1 ms from now, while the time in its content runs from 1900 to 9999.
  const [start, end] = [Date.now(), Date.now() + 1];
  const time = {
    start: { y: 1900, m: 1, d: 1, ...midnight },
    end: { y: 9999, m: 12, d: 31, ...midnight },
    allDay: true,
    timeZone,
  };
  const content = { time, method: 'REQUEST' as const, required: guests, location: word };
  const event = { id: 'endless', subject: `Endless ${word}`, start, end, content };
  await backend.control.setEvents({ email: sampleEmail, events: [event] });

  await renderMainWindow({ backend });
  await page.getByRole('grid', { name: 'Mail list' }).getByRole('row').first().click();
  // Matching the start is enough to recognise the heading without comparing the whole word.
  await expect.element(page.getByRole('heading', { name: /^AVAV/ })).toBeVisible();

  await page.getByRole('tab', { name: 'Calendar' }).click();
  await page
    .getByRole('button', { name: /^Endless/ })
    .first()
    .click();
  await page.getByRole('button', { name: 'Show details' }).click();
  // Without exact, 'Guest 1' would also match 'Guest 10' or 'Guest 1000'.
  await expect.element(page.getByText('Guest 1', { exact: true })).toBeVisible();
});
