import { expect, it } from 'vitest';
import { findLateEffects } from './findLateEffects.ts';

it.each<[string, string, number[]]>([
  ['after a wait', 'async () => {\n await save();\n field.focus();\n}', [3]],
  ['in the wait itself', 'async () => {\n openDraftTab(await load());\n}', [2]],
  ['once a promise has settled', '() => {\n load().then(() => field.focus());\n}', [2]],
  ['with a reply', 'async () => {\n await load();\n replyMail({ mailId });\n}', [3]],
  ['with a dialog', 'async () => {\n await load();\n void show({ mailId });\n}', [3]],
  ['after a question', 'async () => {\n if (await confirm()) openDraftTab();\n}', []],
  [
    'after a wait that is returned',
    'async () => {\n if (id) return await load();\n show();\n}',
    [],
  ],
  ['before the wait', 'async () => {\n openDraftTab();\n await load();\n}', []],
  ['in another function', 'async () => {\n await load();\n return () => field.focus();\n}', []],
  [
    'if the user is still there',
    'async () => {\n const isAwaited = watchUser();\n await save();\n if (isAwaited()) field.focus();\n}',
    [],
  ],
  [
    'if nobody asks whether they are there',
    'async () => {\n const isAwaited = watchUser();\n await save();\n field.focus();\n}',
    [4],
  ],
  [
    'after another wait',
    'async () => {\n await save();\n if (!isAwaited()) return;\n await load();\n field.focus();\n}',
    [5],
  ],
])('finds what takes the user away %s', (_name, code, lines) => {
  expect(
    findLateEffects('src/renderer/page.tsx', `const run = ${code};`).map(({ line }) => line),
  ).toEqual(lines);
});
