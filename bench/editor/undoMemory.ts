import type { Page } from 'playwright-core';

const levels = 100;
const pictureBytes = 1_000_000;

/**
 * Records 100 undo levels of a mail with 10 MB of pictures in the classic editor. Returns the memory
 * that they take, in megabytes.
 */
export async function measureUndoMemory(page: Page): Promise<number> {
  await page.evaluate(async (bytes) => {
    const words = '<p>The delivery for the <i>north pier</i> is planned for Tuesday.</p>';
    const toPicture = () => {
      const noise = Uint8Array.from({ length: bytes }, () => Math.random() * 256);
      return `${words}<img src="data:image/png;base64,${noise.toBase64()}">`;
    };
    await mountEditor(Array.from({ length: 10 }, toPicture).join(''), false, 'classic');
  }, pictureBytes);
  await page.frameLocator('iframe').first().getByText('north pier').first().click();
  // So each level differs in front of all pictures and behind them.
  await page.keyboard.press('Control+a');
  const session = await page.context().newCDPSession(page);
  const readMemory = async () => {
    await session.send('HeapProfiler.collectGarbage');
    return (await session.send('Runtime.getHeapUsage')).usedSize / 2 ** 20;
  };
  const toggleBold = async (times: number) => {
    for (let count = 0; count < times; count++) await page.keyboard.press('Control+b');
  };
  // The first levels also load and compile code.
  await toggleBold(2);
  const before = await readMemory();
  await toggleBold(levels);
  return (await readMemory()) - before;
}
