/*
 * Measures the reading pane of the desktop application: its speed on single mails, on a long
 * conversation and on a very large body, and the growth of its heap. All mails are received before
 * the first client starts, and each later step runs in a client started anew against the same
 * service. The order of the runs matters, since the memory run opens every single mail and so
 * fills the cache that the timed clicks rely on.
 */
import { sampleEmail as email } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import type { DevService } from '../../dev-service/index.ts';
import { atMost, duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';
import { withDesktop } from '../support/withDesktop.ts';
import { buildLargeBody, measureLargeBody } from './largeBody.ts';

const settleMs = 3000;
const mailCount = 500;
const warmUpCount = 30;
const sessionId = 'long-conversation';
const from = { name: 'Greta Hollin', email: 'greta@hollin.example' };
const paragraph =
  '<p>The berth plan for next week is ready. Please check the <b>arrival times</b> and the <a href="https://hollin.example/plan">crane assignments</a> before Friday, and tell me what has to move.</p>';

function addMails({ control }: DevService): string[] {
  const body = paragraph.repeat(20);
  const now = Date.now();
  for (let index = 0; index < mailCount; index++) {
    // One minute apart, with the newest first. The shared session id makes them one conversation.
    const date = now - index * 60_000;
    control.receiveMail({
      email,
      from,
      subject: 'Re: Berths',
      body,
      date,
      sessionId,
      folderId: '104',
    });
  }
  // Each mail is 1 ms older than the one before, so the ids run from newest to oldest. There are
  // 530 of them, 30 for warming up.
  return Array.from({ length: mailCount + warmUpCount }, (_, index) =>
    control.receiveMail({ email, from, subject: `Plan ${index}`, body, date: now - index }),
  );
}

/** The reading pane of the built application. */
export function measurePane(): Promise<Figure[]> {
  return withDesktop(async ({ service, inClient }) => {
    const mailIds = addMails(service);
    // The first run also leaves the bodies in the cache for the second.
    const memory = await inClient((page) => measureMemory(page, mailIds), settleMs);
    const large = { email, from, subject: 'Containers', body: buildLargeBody() };
    const largeMailId = service.control.receiveMail(large);
    // As above, the first run fills the cache.
    await inClient((page) => measureLargeBody(page, largeMailId), settleMs);
    const largeBody = await inClient((page) => measureLargeBody(page, largeMailId), settleMs);
    const times = await inClient(
      async (page) => [...(await measureClicks(page, mailIds)), await measureConversation(page)],
      settleMs,
    );
    return [...times, ...largeBody, memory];
  });
}

/** From the click on a row, or a change of route, until the frame with the body has been painted. */
function timeUntilBody(
  page: Page,
  target: { mailId: string } | { route: string },
): Promise<number> {
  return page.evaluate(async (opened) => {
    // A route names no mail, so there the first card of the conversation with a matching iframe is
    // taken.
    const card =
      'mailId' in opened ? `[data-mail-card="${opened.mailId}"]` : '[data-session-mail] article';
    const start = performance.now();
    if ('route' in opened) location.hash = opened.route;
    else document.querySelector<HTMLElement>(`[data-mail-id="${opened.mailId}"]`)?.click();
    // Waits for at least one frame, even if the body is already there.
    do await new Promise(requestAnimationFrame);
    while (
      !document
        .querySelector<HTMLIFrameElement>(`${card} iframe`)
        ?.contentDocument?.querySelector('p')
    );
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - start;
  }, target);
}

async function measureClicks(page: Page, mailIds: string[]): Promise<Figure[]> {
  const times: number[] = [];
  for (const mailId of mailIds.slice(0, 8)) {
    times.push(await timeUntilBody(page, { mailId }));
    // Outside the timed span, so it gives the page time to settle without adding to a figure.
    await page.waitForTimeout(1200);
  }
  // The first opening is reported separately, so it can't distort the median of the other seven.
  const [first = Number.NaN, ...later] = times;
  return [
    duration('Click to body, first mail', first, 70),
    duration('Click to body, later mails', median(later), 30),
  ];
}

async function measureConversation(page: Page): Promise<Figure> {
  const time = await timeUntilBody(page, { route: `/mail-detail/session/${sessionId}` });
  return duration(`Conversation of ${mailCount} mails, first card`, time, 500);
}

async function measureMemory(page: Page, mailIds: string[]): Promise<Figure> {
  const session = await page.context().newCDPSession(page);
  async function getHeapMegabytes() {
    // Pending work gets time to finish, and garbage is collected, so that the figure counts what
    // is still held.
    await page.waitForTimeout(1500);
    await session.send('HeapProfiler.collectGarbage');
    const { usedSize, embedderHeapUsedSize } = await session.send('Runtime.getHeapUsage');
    // Adds the memory that the browser holds for page objects to the script heap, and turns bytes
    // into units of 2 ** 20.
    return (usedSize + embedderHeapUsedSize) / 2 ** 20;
  }

  let before = 0;
  await page.locator(`[data-mail-id="${mailIds[0]}"]`).click();
  for (const [index, mailId] of mailIds.entries()) {
    // The click above has opened the first mail. Each key press must then open the next id, or the
    // wait below times out.
    if (index > 0) await page.keyboard.press('ArrowDown');
    await page.waitForFunction(
      (id) => document.querySelector(`[data-mail-card="${id}"][aria-busy="false"]`) !== null,
      mailId,
    );
    // By then the pane's code is loaded and compiled, which is no growth.
    if (index === warmUpCount - 1) before = await getHeapMegabytes();
  }
  const after = await getHeapMegabytes();
  await page
    .getByRole('region', { name: 'Reading pane' })
    .getByRole('button', { name: 'Close' })
    .click();

  // From 50 MB to 55 MB is a growth of 10 %.
  const growth = Math.round((after / before - 1) * 100);
  return {
    figure: `Page heap after reading ${mailCount} mails`,
    value: `${before.toFixed(1)} MB to ${after.toFixed(1)} MB, ${growth} %`,
    aim: atMost(growth, 20, '%'),
  };
}
