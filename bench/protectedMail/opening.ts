import { sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';

const count = 7;
const paragraph =
  '<p>The berth plan for next week is ready. Please check the <b>arrival times</b> before Friday.</p>';

/** From the click on a row until the text is there, for plain and encrypted mails in turn. */
export async function measureOpening(page: Page): Promise<Figure[]> {
  for (let index = 0; index < count; index++) {
    for (const isEncrypted of [false, true]) await sendToOneself(page, index, isEncrypted);
  }
  const times: Record<'Plain' | 'Secret', number[]> = { Plain: [], Secret: [] };
  for (let index = 0; index < count; index++) {
    const kinds = ['Plain', 'Secret'] as const;
    // Neither kind always comes second, when more of the page is warm.
    for (const kind of index % 2 ? kinds : kinds.toReversed()) {
      const row = page.locator('[data-mail-id]').filter({ hasText: `${kind} ${index}.` });
      const ms = await row.first().evaluate(async (element: HTMLElement) => {
        const start = performance.now();
        element.click();
        const card = `[data-mail-card="${element.dataset.mailId}"]`;
        do await new Promise(requestAnimationFrame);
        while (
          !document
            .querySelector<HTMLIFrameElement>(`${card} iframe`)
            ?.contentDocument?.querySelector('p')
        );
        await new Promise((resolve) => setTimeout(resolve));
        return performance.now() - start;
      });
      // The first of each loads code, and unlocks the key.
      if (index > 0) times[kind].push(ms);
      await page.waitForTimeout(800);
    }
  }
  const [plain, encrypted] = [median(times.Plain), median(times.Secret)];
  return [
    {
      figure: 'click to text',
      value: `an encrypted mail ${encrypted.toFixed(0)} ms, a plain one ${plain.toFixed(0)} ms`,
    },
    duration('what an encrypted mail takes longer to load', await compareLoading(page), 30),
  ];
}

/**
 * Both kinds are shown alike, so all that sets them apart is their loading. Many loads in turn tell it
 * more exactly than clicks do.
 */
function compareLoading(page: Page): Promise<number> {
  return page.evaluate(
    async ({ accountId, rounds }) => {
      const bridge = Reflect.get(globalThis, 'NorVo');
      const findId = (subject: string) =>
        [...document.querySelectorAll<HTMLElement>('[data-mail-id]')].find((row) =>
          row.textContent?.includes(subject),
        )?.dataset.mailId;
      async function timeLoading(mailId: string | undefined) {
        const start = performance.now();
        const call = { accountId, apiKey: 'MailLoadMail', param: { mailId } };
        const { value } = await bridge.invoke('requestClient', 'request', [call]);
        if (!value.data?.body) throw new Error('A mail came without its text.');
        return performance.now() - start;
      }
      const [plainId, secretId] = [findId('Plain 1.'), findId('Secret 1.')];
      const differences: number[] = [];
      for (let round = 0; round < rounds; round++) {
        differences.push((await timeLoading(secretId)) - (await timeLoading(plainId)));
      }
      return differences.sort((a, b) => a - b)[rounds >> 1] ?? Number.NaN;
    },
    { accountId: sampleEmail, rounds: 61 },
  );
}

/** Through the main process, which encrypts the mail as it does for the user. */
async function sendToOneself(page: Page, index: number, isEncrypted: boolean): Promise<void> {
  const self = { email: sampleEmail, name: 'Clara Whitfield' };
  const mail = {
    from: self,
    to: [self],
    subject: `${isEncrypted ? 'Secret' : 'Plain'} ${index}.`,
    html: true,
    body: paragraph.repeat(20),
    extendHeaders: isEncrypted ? { 'x-tervix-p2p-encryption': '1' } : {},
  };
  const call = {
    accountId: sampleEmail,
    apiKey: 'MailSendMail',
    param: { mailJsonData: JSON.stringify(mail) },
  };
  const sent: { isErr: boolean; value: unknown } = await page.evaluate(
    `NorVo.invoke('requestClient', 'request', ${JSON.stringify([call])})`,
  );
  if (sent.isErr) throw new Error(`A mail was not sent: ${JSON.stringify(sent.value)}`);
}
