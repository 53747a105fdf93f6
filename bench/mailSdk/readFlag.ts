/*
 * Measures how fast the SDK's list applies a changed read flag while a whole folder is loaded. It
 * loads the folder page by page, emits events on the SDK's event bus, and compares the published
 * rows before and after. `flipFlags` runs twice, on the rows as loaded and again after a removal,
 * and `replacedRows` adds up over both runs.
 */
import { colleagueEmail, connectTestSdk, unwrap } from 'corvane-testing/node';
import { startDevService } from '../../dev-service/index.ts';
import { atMost, duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';

const rowCount = 200_000;
const pageSize = 500;
const frameMs = 16;

/** Scrolls through a real folder of 200,000 mails, then flips read flags all over the list. */
export async function measureReadFlag(): Promise<Figure[]> {
  const service = await startDevService();
  service.control.fillMailbox({ email: colleagueEmail, mails: rowCount, folderId: '3' });
  const { sdk, dispose } = await connectTestSdk(service, colleagueEmail);
  try {
    const list = sdk.mailSDK.getMailListRMV2({ folderId: '3' }, pageSize, 'from');
    // A listener makes every change compute the published value, as a view does.
    list.onUpdate(() => undefined);
    // At 500 rows a page, the 200,000 mails take 400 loads.
    while (list.value.hasMore) unwrap(await list.loadNextPage());

    let replacedRows = 0;
    function flipFlags(): number {
      const times = Array.from({ length: 21 }, (_, round) => {
        const before = list.value.pages.flat();
        // The stride spreads the targets over the list: rounds 0, 1 and 2 take rows 0, 9,973 and
        // 19,946, and round 20 takes row 199,460. The remainder keeps the index valid in a shorter
        // list.
        const target = before[(round * 9_973) % before.length];
        if (!target) throw new Error('The list is empty.');
        const start = performance.now();
        sdk.eventBus.emit('MailReadStatusUpdate', {
          mailIds: [target.mailId],
          isRead: !target.read,
        });
        // The clock stops as soon as `emit` returns, so the list has to apply the event
        // synchronously. The check below throws if the target's row was not replaced by then.
        const elapsed = performance.now() - start;
        // Compares objects, not contents, position by position. This works because a flag change
        // leaves the order of the rows alone.
        const replaced = list.value.pages.flat().filter((row, index) => row !== before[index]);
        if (!replaced.some(({ id }) => id === target.id))
          throw new Error('The flag did not change.');
        // One replaced row is the target itself; the rest were replaced needlessly.
        replacedRows += replaced.length - 1;
        return elapsed;
      });
      return median(times);
    }

    const loaded = list.value.pages.flat();
    const asLoadedMs = flipFlags();

    // Removing the rows that two pages share makes the model store all rows as one page.
    const ids = loaded.slice(pageSize - 5, pageSize + 10).map(({ mailId }) => mailId);
    // The 15 ids are those of rows 495 to 509, the last 5 of the first page and the first 10 of
    // the second.
    const start = performance.now();
    sdk.eventBus.emit('MailFolderIdUpdate', { type: 'mail', ids, destFolderId: '6' });
    const removalMs = performance.now() - start;
    const asOnePageMs = flipFlags();

    return [
      duration(`read flag in ${loaded.length} loaded rows`, asLoadedMs, frameMs),
      duration('read flag after the rows were merged into one page', asOnePageMs, frameMs),
      {
        figure: 'other rows that lost their identity',
        value: `${replacedRows}`,
        aim: atMost(replacedRows, 0, 'rows'),
      },
      { figure: 'deleting the rows at a page boundary', value: `${removalMs.toFixed(0)} ms` },
    ];
  } finally {
    dispose();
    await service.stop();
  }
}
