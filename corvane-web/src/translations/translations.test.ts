import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { en } from './en/index.ts';

const root = join(import.meta.dirname, '../../..');
const read = (pattern: string) =>
  globSync(pattern, { cwd: root }).map((file) => ({
    file,
    text: readFileSync(join(root, file), 'utf8'),
  }));

it('brings every English text once', () => {
  const keys = read('corvane-web/src/translations/en/*.json').flatMap(({ text }) =>
    Object.keys(JSON.parse(text)),
  );
  expect(keys.sort()).toEqual(Object.keys(en).sort());
});

it('has all texts whose keys differ in their last part only in one file', () => {
  const files = new Map<string, Set<string>>();
  for (const { file, text } of read('corvane-web/src/translations/en/*.json')) {
    for (const key of Object.keys(JSON.parse(text))) {
      const prefix = key.slice(0, key.lastIndexOf('.'));
      files.set(prefix, (files.get(prefix) ?? new Set()).add(file));
    }
  }
  expect([...files].filter(([, { size }]) => size > 1)).toEqual([]);
});
