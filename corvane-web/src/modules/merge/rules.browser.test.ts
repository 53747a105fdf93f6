// biome-ignore-all lint/suspicious/noTemplateCurlyInString: that is how a merge writes variables.
import { expect, it } from 'vitest';
import { resolveEntryFiles } from '#web/utils/droppedFiles.ts';
import { getMatchStatus } from './attachments/matching.ts';
import { getDuplicateFileNames, mapWithConcurrency } from './attachments/personalFiles.ts';
import { getSubjectSegments, widenDeletion } from './page/subjectVariables.ts';
import { getRecipientNameColumnData } from './sheet/mergeSheet.ts';

// The known variable fills 3 to 12, with the spaces inside its braces, yet its name is trimmed
// before the lookup. The unknown `${x}` stays a text segment of its own, 14 to 18, and isn't
// joined to the text before it.
it('marks only the known variables of a subject', () => {
  const subject = 'Hi ${ Name }, ${x}';
  expect(getSubjectSegments(subject, ['Name']).map(({ key }) => key)).toEqual([
    ...['text-0-3', 'highlight-3-12', 'text-12-14', 'text-14-18'],
  ]);
  expect(getSubjectSegments(subject, [])).toEqual([]);
});

// From 1 to 9 the first variable goes whole and the second isn't reached, so nothing widens. From
// 4 to 12 both are cut, which gives 2 to 16. From 0 to 4 the selection keeps its own start and
// only its end moves, to 8.
it.each([
  ['backward', 8, 8, { start: 2, end: 8 }],
  ['backward', 2, 2, undefined],
  ['forward', 2, 2, { start: 2, end: 8 }],
  ['forward', 8, 8, undefined],
  ['forward', 1, 9, undefined],
  ['backward', 4, 12, { start: 2, end: 16 }],
  ['backward', 0, 4, { start: 0, end: 8 }],
] as const)('deletes %s from %i to %i without cutting a variable', (way, start, end, widened) => {
  const ranges = [
    { start: 2, end: 8 },
    { start: 10, end: 16 },
  ];
  expect(widenDeletion(ranges, way, { start, end })).toEqual(widened);
});

// Each column holds its own title as data, so the result tells which column was chosen.
it('finds the name column by its whole title, in order of priority', () => {
  const find = (...names: string[]) =>
    getRecipientNameColumnData({ columns: names.map((name) => ({ name, data: [name] })) });
  expect(find('Name', ' Full name ')).toEqual([' Full name ']);
  expect(find('Name of the file')).toEqual([]);
});

// In `abbaa` the b repeats at index 2 and the a at index 3, so the list follows the first
// repetition, not the first appearance.
it('counts a row with an error as unmatched, and lists each repeated name once', () => {
  expect(getMatchStatus({ rcpt: 'a@b.example', errorMessage: 'Too large' })).toBe('unmatched');
  const files = [...'abbaa'].map((name) => new File([], name));
  expect(getDuplicateFileNames(files)).toEqual(['b', 'a']);
});

// Item 0 waits 12 turns and item 11 just one, so later items need less time than earlier ones, and
// the results must still come in input order. A peak of exactly 5 shows that the limit is both
// used and kept.
it('keeps the order of uploads and their limit', async () => {
  const items = [...Array(12).keys()];
  const running = { now: 0, most: 0 };
  const results = await mapWithConcurrency(items, 5, async (item) => {
    running.most = Math.max(running.most, ++running.now);
    for (let turn = item; turn < 12; turn++) await Promise.resolve();
    running.now--;
    return item;
  });
  expect([results, running.most]).toEqual([items, 5]);
});

it('reads every batch and every level of a dropped folder', async () => {
  const file = (name: string) => ({
    isFile: true,
    file: (resolve: (file: File) => void) => resolve(new File([], name)),
  });
  // Like the browser's directory reader, each read gives one batch, and an empty batch marks the
  // end. A caller that stopped after the first read would miss b and c. The bare object is neither
  // file nor folder and must add nothing.
  const folder = (...batches: object[][]) => ({
    isDirectory: true,
    createReader: () => ({
      readEntries: (resolve: (batch: object[]) => void) => resolve(batches.shift() ?? []),
    }),
  });
  const root: object = folder([file('a')], [folder([file('b')]), {}], [file('c')]);
  const files = await resolveEntryFiles(root as FileSystemEntry);
  expect(files.map(({ name }) => name)).toEqual(['a', 'b', 'c']);
});
